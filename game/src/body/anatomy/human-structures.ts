// human-structures.ts: everything inside a person that a bullet, a blade or an x-ray can meet. The x-ray view keeps
// one entry a record in a texture of 512: the list may not outgrow that.

import { B } from '../skeleton/bones';
import { REST_INV } from '../skeleton/frames';
import { bone, mirrored, p } from './authoring';
import { RIB_TABLE, type Rib, ribPoints, sternumZ } from './centrelines';
import { ARMS, LEGS } from './human-limbs';
import { ABDOMEN, CHEEKBONES, CHEST, GUT_AND_GLANDS, HEAD, NECK, PELVIS } from './human-trunk';
import { buildStructs, COLORS, type StructSource } from './structures';

export const STRUCTS = buildStructs(
  [
    ...HEAD,
    ...NECK,
    ...CHEST,
    ...RIB_TABLE.flatMap(ribPair),
    ...ABDOMEN,
    ...PELVIS,
    ...LEGS,
    ...ARMS,
    ...GUT_AND_GLANDS,
    ...CHEEKBONES,
    ...teeth(),
    ...mirrored([...fingers(), ...thumb()]),
    ...mirrored(toes()),
  ],
  REST_INV,
);

export const NSTRUCT = STRUCTS.length;

/** Ribs 1 to 7 reach the breastbone, 8 to 10 the cartilage above them, the last two end free. */
function ribPair(rib: Rib, row: number): StructSource[] {
  const n = row + 1;
  const points = ribPoints(rib, 1);
  const [x, y, z] = points.at(-1)!;
  const traits = { rib: n, side: 1 } as const;
  const ribs = bone(`rib${n}_l`, B.CHEST, points, n <= 10 ? 0.0055 : 0.0048, 0.25, traits);
  if (n > 10) return mirrored(ribs);
  const meets =
    n <= 7
      ? p(0.014, y - 0.012, sternumZ(y - 0.012) - 0.003)
      : p(0.7 * x, y + 0.03, Math.min(0.105, z + 0.015));
  const cartilage = bone('costal_l', B.CHEST, [p(x, y, z), meets], n <= 7 ? 0.0042 : 0.004, 0.12, {
    ...traits,
    color: COLORS.cartilage,
  });
  return mirrored([...ribs, ...cartilage]);
}

/** Two arches of eight pieces, upper then lower, from the right back teeth round the front to the left. */
function teeth(): StructSource[] {
  const arch = (y: number, radius: number, centre: number) => {
    const points = Array.from({ length: 9 }, (_, q) => {
      const angle = -1.25 + (2.5 * q) / 8;
      return p(radius * Math.sin(angle), y, centre + radius * Math.cos(angle));
    });
    return bone('teeth', B.HEAD, points, 0.0042, 0.2, { color: 0xf0ead8 });
  };
  return [...arch(1.598, 0.03, 0.042), ...arch(1.578, 0.027, 0.04)];
}

/** The left hand hangs with its palm to the body, the fingers slightly curled: metacarpal and three phalanges. */
function fingers(): StructSource[] {
  const finger = (offset: number, length: number) => {
    const points = [0, 0.055, 0.085, 0.105, 0.122].map((down, k) => {
      const t = k / 4;
      return p(0.215 - 0.012 * t * t, 0.858 - down * length, 0.014 + offset - 0.004 * t);
    });
    return bone('finger_l', B.HAND_L, points, [0.0042, 0.0032, 0.0028, 0.0024], 0.12);
  };
  return [...finger(0.03, 0.95), ...finger(0.012, 1), ...finger(-0.006, 0.97), ...finger(-0.024, 0.85)];
}

function thumb(): StructSource[] {
  const points = [
    p(0.212, 0.862, 0.028),
    p(0.207, 0.832, 0.048),
    p(0.203, 0.812, 0.056),
    p(0.2, 0.797, 0.06),
  ];
  return bone('finger_l', B.HAND_L, points, [0.0045, 0.004, 0.0035], 0.12);
}

/** Left foot, from the big toe outwards: a metatarsal each, which fans out from the instep, and the toe. */
function toes(): StructSource[] {
  const toe = (x: number, length: number, r: number) => {
    const root = 0.045;
    const ball = p(x, 0.022, root + 0.075 * length);
    const tip = p(x + 0.002, 0.014, ball[2] + 0.035 * length);
    const instep = p(0.105 + (x - 0.105) * 0.4, 0.032, root);
    return [
      ...bone('toe_l', B.FOOT_L, [instep, ball], r, 0.12),
      ...bone('toe_l', B.FOOT_L, [ball, tip], 0.85 * r, 0.1),
    ];
  };
  return [
    ...toe(0.084, 1, 0.0065),
    ...toe(0.097, 0.95, 0.005),
    ...toe(0.108, 0.9, 0.0045),
    ...toe(0.118, 0.85, 0.0042),
    ...toe(0.128, 0.78, 0.004),
  ];
}
