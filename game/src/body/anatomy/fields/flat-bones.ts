// flat-bones.ts: the bones that capsules would show as sticks, as fields. Rest pose, m. Those of two sides are modelled
// on the left. Side: 1 left, -1 right.

import { clamp, flat, smoothstep } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import { sternumZ } from '../centrelines';
import { cap, carve, chainCap, ell, ell2, type Field, smax, smin, tri2 } from './distances';

type Side = 1 | -1;

// ---- breastbone

const ANGLE = 1.4; // height of its transverse ridge
const RIDGE_R: RestPoint = [-0.013, ANGLE, sternumZ(ANGLE) - 0.002];
const RIDGE_L: RestPoint = [0.013, ANGLE, sternumZ(ANGLE) - 0.002];

/** The broad upper part with its notch, the slender body, and the narrow tip. */
export const sternum: Field = (x, y, z) => {
  let w: number; // half width
  let t: number; // half thickness
  if (y > ANGLE) {
    w = 0.016 + 0.011 * smoothstep(1.4, 1.448, y);
    t = 0.0058;
  } else if (y > 1.238) {
    w = 0.0145 + 0.0035 * smoothstep(1.4, 1.275, y) - 0.0045 * smoothstep(1.258, 1.238, y);
    t = 0.0048;
  } else {
    w = 0.0072 * (1 - 0.55 * smoothstep(1.238, 1.2, y));
    t = 0.003;
  }
  let d = Math.max(Math.abs(x) - w, y - 1.452, 1.2 - y);
  d = carve(d, flat(x, y - 1.458) - 0.009, 0.002);
  d = smax(d, Math.abs(z - (sternumZ(y) - t)) - t, 0.002);
  return smin(d, cap(x, y, z, RIDGE_R, RIDGE_L, 0.0026), 0.003);
};

// ---- shoulder blade

/** Depth of its plane, which follows the ribs. */
const bladeZ = (x: number) => -0.104 + 0.3 * (x - 0.07);
const onBlade = (x: number, y: number, behind = 0): RestPoint => [x, y, bladeZ(x) - behind];

const BLADE = [
  [0.068, 1.432],
  [0.096, 1.292],
  [0.15, 1.402],
] as const;
const BORDER_A = onBlade(0.098, 1.296);
const BORDER_B = onBlade(0.146, 1.392);
/** The ridge across its back, which stands out further towards the shoulder. */
const SPINE = [
  { out: 0.004, ra: 0.0028, rb: 0.0032 },
  { out: 0.008, ra: 0.0026, rb: 0.0036 },
  { out: 0.013, ra: 0.0032, rb: 0.0048 },
].map(({ out, ...radii }) => ({
  ...radii,
  a: onBlade(0.072, 1.396, 0.6 * out),
  b: onBlade(0.152, 1.432, out),
}));
const ACROMION_A = onBlade(0.15, 1.433, 0.012);
const ACROMION_B: RestPoint = [0.166, 1.447, -0.05];
const ACROMION: RestPoint = [0.165, 1.449, -0.032];
const ACROMION_R: RestPoint = [0.014, 0.0045, 0.02];
const CORACOID_A: RestPoint = [0.128, 1.42, -0.072];
const CORACOID_B: RestPoint = [0.14, 1.428, -0.03];
const GLENOID: RestPoint = [0.152, 1.404, -0.074];
const GLENOID_R: RestPoint = [0.01, 0.017, 0.013];
const SOCKET: RestPoint = [0.172, 1.404, -0.072];
const SOCKET_R: RestPoint = [0.014, 0.02, 0.015];

export const scapula =
  (side: Side): Field =>
  (sideways, y, z) => {
    const x = side * sideways;
    const t = tri2(x, y, ...BLADE);
    const thick = 0.0026 + 0.002 * Math.exp((-t * t) / 0.00003); // more at the borders
    let d = Math.max(t - 0.001, Math.abs(z - bladeZ(x)) - thick);
    d = smin(d, cap(x, y, z, BORDER_A, BORDER_B, 0.0042, 0.0058), 0.004);
    for (const { a, b, ra, rb } of SPINE) d = smin(d, cap(x, y, z, a, b, ra, rb), 0.004);
    d = smin(d, cap(x, y, z, ACROMION_A, ACROMION_B, 0.005, 0.0045), 0.006);
    d = smin(d, ell(x, y, z, ACROMION, ACROMION_R), 0.008);
    d = smin(d, cap(x, y, z, CORACOID_A, CORACOID_B, 0.005, 0.0045), 0.006);
    d = smin(d, ell(x, y, z, GLENOID, GLENOID_R), 0.008);
    return carve(d, ell(x, y, z, SOCKET, SOCKET_R), 0.003);
  };

// ---- pelvis

const COCCYX_A: RestPoint = [0, 0.897, -0.098];
const COCCYX_B: RestPoint = [0, 0.872, -0.088];
const SACROILIAC_A: RestPoint = [0.047, 1, -0.062];
const SACROILIAC_B: RestPoint = [0.072, 1.02, -0.056];
const HIP: RestPoint = [0.083, 0.927, 0.016];
const HIP_R: RestPoint = [0.028, 0.03, 0.03];
const FEMORAL_HEAD: RestPoint = [0.093, 0.925, 0.022];
const FEMORAL_HEAD_R: RestPoint = [0.0255, 0.0255, 0.0255];

/** Pubis and ischium, around the opening below the hip joint. */
const LOWER_RING: readonly { a: RestPoint; b: RestPoint; ra: number; rb: number; k: number }[] = [
  { a: [0.072, 0.921, 0.022], b: [0.012, 0.906, 0.06], ra: 0.0085, rb: 0.008, k: 0.006 },
  { a: [0.012, 0.89, 0.062], b: [0.052, 0.86, 0.01], ra: 0.0065, rb: 0.007, k: 0.006 },
  { a: [0.078, 0.908, 0], b: [0.066, 0.862, -0.022], ra: 0.011, rb: 0.012, k: 0.008 },
  { a: [0.052, 0.86, 0.01], b: [0.066, 0.858, -0.022], ra: 0.009, rb: 0.013, k: 0.006 },
  { a: [0.008, 0.912, 0.066], b: [0.008, 0.888, 0.062], ra: 0.007, rb: 0.007, k: 0.004 },
];

export const pelvis: Field = (sideways, y, z) => {
  const x = Math.abs(sideways);
  const down = clamp((0.99 - y) / 0.097, 0, 1);
  const sacrumZ = -0.07 - 0.028 * down * down;
  const sacrum = ell2(x, z - sacrumZ, 0.052 * (1 - 0.72 * down) + 0.006, 0.02 * (1 - 0.55 * down) + 0.004);
  let d = Math.max(sacrum, y - 0.988, 0.893 - y);
  d = smin(d, cap(x, y, z, COCCYX_A, COCCYX_B, 0.006, 0.004), 0.004);
  d = smin(d, iliacWing(x, y, z), 0.006);
  d = smin(d, cap(x, y, z, SACROILIAC_A, SACROILIAC_B, 0.007), 0.008);
  d = smin(d, ell(x, y, z, HIP, HIP_R), 0.012);
  d = carve(d, ell(x, y, z, FEMORAL_HEAD, FEMORAL_HEAD_R), 0.003);
  for (const { a, b, ra, rb, k } of LOWER_RING) d = smin(d, cap(x, y, z, a, b, ra, rb), k);
  return d;
};

/** A band of a bowl, narrow above the hip joint and wide at its thick crest. */
function iliacWing(x: number, y: number, z: number): number {
  const forward = z + 0.004;
  const bowl = 0.072 + 0.06 * smoothstep(0.93, 1.05, y);
  const angle = Math.atan2(forward, x); // 0 straight out, positive forward
  const crest =
    1.043 +
    0.012 * Math.cos(1.4 * angle) -
    0.03 * smoothstep(0.7, 1.05, angle) -
    0.02 * smoothstep(-0.9, -1.25, angle);
  const thick = 0.0034 + 0.004 * smoothstep(crest - 0.012, crest, y);
  const fan = smoothstep(0.935, crest, y);
  const wing = Math.max(
    Math.abs(flat(x, forward * 1.25) - bowl) - thick,
    y - crest,
    0.93 - y,
    angle - (0.45 + 0.55 * fan),
    -0.45 - 0.85 * fan - angle,
  );
  return Math.max(wing, 0.04 - x); // the joint with the sacrum
}

// ---- cheekbone

const CHEEK: RestPoint = [0.046, 1.64, 0.06];
const CHEEK_R: RestPoint = [0.016, 0.011, 0.008];
const ARCH_A: RestPoint = [0.054, 1.638, 0.05];
const ARCH_B: RestPoint = [0.07, 1.641, 0.03];
const ARCH_C: RestPoint = [0.071, 1.64, 0.004];
const RIM_A: RestPoint = [0.04, 1.648, 0.064];
const RIM_B: RestPoint = [0.048, 1.672, 0.066];

/** With its arch back to the ear and the outer rim of the eye's socket. */
export const zygoma =
  (side: Side): Field =>
  (sideways, y, z) => {
    const x = side * sideways;
    let d = ell(x, y, z, CHEEK, CHEEK_R);
    d = smin(d, cap(x, y, z, ARCH_A, ARCH_B, 0.0045, 0.0035), 0.005);
    d = smin(d, cap(x, y, z, ARCH_B, ARCH_C, 0.0035, 0.004), 0.004);
    return smin(d, cap(x, y, z, RIM_A, RIM_B, 0.004, 0.003), 0.005);
  };

// ---- lower jaw

/** From the joint before the ear down to the angle, and along the teeth to the chin. */
const JAW: readonly RestPoint[] = [
  [0.056, 1.63, 0],
  [0.054, 1.598, -0.004],
  [0.05, 1.566, 0],
  [0.044, 1.556, 0.024],
  [0.034, 1.552, 0.046],
  [0.017, 1.55, 0.064],
  [-0.002, 1.551, 0.071],
];
const JAW_R = [0.006, 0.0055, 0.0065, 0.0072, 0.0075, 0.0078, 0.008];
const RAMUS = [
  [-0.008, 1.566],
  [0.018, 1.566],
  [0.012, 1.622],
] as const;
const CORONOID_A: RestPoint = [0.052, 1.6, 0.012];
const CORONOID_B: RestPoint = [0.05, 1.625, 0.016];
const ROOTS: readonly RestPoint[] = [
  [0.046, 1.57, 0.01],
  [0.04, 1.57, 0.034],
  [0.026, 1.568, 0.054],
  [0, 1.568, 0.068],
];
const ROOTS_R = [0.006, 0.0062, 0.0065, 0.0068];

/** One half: both end flat where they meet at the chin. */
export const jaw =
  (side: Side): Field =>
  (sideways, y, z) => {
    const x = side * sideways;
    let d = chainCap(x, y, z, JAW, JAW_R, 0.006);
    d = smin(d, Math.max(Math.abs(x - 0.053) - 0.0032, tri2(z, y, ...RAMUS) - 0.002), 0.004);
    d = smin(d, cap(x, y, z, CORONOID_A, CORONOID_B, 0.003, 0.002), 0.004);
    d = smin(d, chainCap(x, y, z, ROOTS, ROOTS_R, 0.006), 0.008);
    return Math.max(d, -x);
  };

// ---- kneecap

const ORIGIN: RestPoint = [0, 0, 0];
const PATELLA_R: RestPoint = [0.0215, 0.0245, 0.0095];
const RIDGE_TOP: RestPoint = [0, 0.014, -0.009];
const RIDGE_LOW: RestPoint = [0, -0.014, -0.007];

/** A disc that narrows downwards, with a ridge on the side of the joint. */
export const patella =
  (side: Side): Field =>
  (sideways, height, depth) => {
    const x = side * sideways - 0.1;
    const y = height - 0.52;
    const z = depth - 0.071;
    const narrow = 1 - 0.38 * smoothstep(0.004, -0.024, y);
    const bowed = z - 0.002 * (1 - (x * x) / 0.0005);
    const d = ell(x / narrow, y, bowed, ORIGIN, PATELLA_R) * Math.min(1, narrow + 0.2);
    return smin(d, cap(x, y, z, RIDGE_TOP, RIDGE_LOW, 0.0035), 0.004);
  };
