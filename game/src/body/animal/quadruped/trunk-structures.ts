// trunk-structures.ts: the inside of an animal's head, neck and trunk. Rates in ml/s are those of the large kind.

import { artery, bone, cord, INSIDE, nerve, organ, shell, vein } from '../../anatomy/authoring';
import { COLORS, type StructSource } from '../../anatomy/structures';
import type { RestPoint } from '../../shape/body-def';
import { lerp3, type Vec3 } from '../../shape/vectors';
import { bleedScale, QB } from './bones';
import { legRoots } from './leg-structures';
import { Q, type QuadPose } from './particles';
import { chain, type Place, type Placement } from './placement';

/**
 * Lays out bones, organs, vessels and nerves as flat lists of structures, in three parts that can
 * be built in any order: head with neck, chest, and abdomen. Positions come from the placement
 * functions, which turn shares of the body into points; radii are shares of the trunk, head or leg
 * size, and many bleeding rates are multiplied by one scale taken from the pose. Tubes that should
 * meet take their common point from one helper or one local constant, also where two exported
 * functions build the two halves. Paired structures are written once and mirrored by a side of 1
 * or -1.
 */
type Side = 1 | -1;
const SIDES: readonly Side[] = [1, -1];
/**
 * The left side is 1, so a factor s on a sideways coordinate mirrors it, and this suffix keeps the
 * two names apart: s = -1 gives jaw_r.
 */
const end = (s: Side) => (s === 1 ? 'l' : 'r');

const GUT = { ...INSIDE, shape: 'gut' } as const;

/**
 * The eye comes in as a finished point, not as shares of the head: it goes into the list without
 * passing through H, with only its x mirrored. The caller must therefore give it for the left side
 * and in rest coordinates.
 */
export function headAndNeck(pose: QuadPose, places: Placement, [ex, ey, ez]: Vec3): StructSource[] {
  const { size } = pose;
  const { rt, hs } = size;
  const { at, H, S, N, T } = places;
  const Sz = bleedScale(pose);
  const nape = H(0, 0, -0.8);
  // Both halves of the neck's cord use this point, the low one as its end and the high one as its
  // start. So they meet without a gap wherever it is moved.
  const midNeck = lerp3(at(Q.NECK), at(Q.HEAD), 0.55);
  return [
    ...shell('skull', QB.HEAD, [H(0, 0.2, -0.25), H(0, 0.12, 0.1)], 0.64 * hs, 1),
    ...organ('brain', QB.HEAD, [H(0, 0.22, -0.35), H(0, 0.2, 0.15)], 0.42 * hs, COLORS.brain, {
      shape: 'brain',
    }),
    ...organ('brainstem', QB.HEAD, [H(0, 0.05, -0.55), H(0, -0.05, -0.85)], 0.1 * hs, COLORS.brainstem),
    ...organ(
      'cerebellum',
      QB.HEAD,
      [H(-0.14, 0.06, -0.72), H(0.14, 0.06, -0.72)],
      0.17 * hs,
      COLORS.cerebellum,
      { shape: 'cerebellum' },
    ),
    ...bone('snout', QB.HEAD, [H(0, -0.2, 0.4), S(0, -0.05, 0)], 0.18 * hs, 0.5),
    ...SIDES.flatMap((s) => [
      ...bone(`jaw_${end(s)}`, QB.HEAD, [H(0.4 * s, -0.3, -0.2), S(0.12 * s, -0.2, -0.15)], 0.07 * hs, 0.4),
      ...organ(`eye_${end(s)}`, QB.HEAD, [[s * ex, ey, ez]], 0.1 * hs, COLORS.eye),
    ]),
    ...bone('spine_c', QB.NECK, [at(Q.NECK), nape], 0.1 * rt, 0.6, { spine: 'c', shape: 'vert' }),
    ...cord('cord_c_high', QB.NECK, [midNeck, nape], 0.035 * rt, 'c_high'),
    ...cord('cord_c_low', QB.NECK, [at(Q.NECK), midNeck], 0.035 * rt, 'c_low'),
    ...organ(
      'trachea',
      ...chain(N(0.93, 0, 0.42), N(0.6, 0, 0.5), N(0.3, 0, 0.52), N(0, 0, 0.45), carina(places)),
      0.06 * rt,
      COLORS.trachea,
      { shape: 'gut', ringed: true },
    ),
    ...organ(
      'esophagus',
      ...chain(
        N(0.93, 0, 0.2),
        N(0.6, 0.1, 0.22),
        N(0.3, 0.14, 0.25),
        N(0, 0.1, 0.2),
        T(0.86, 0.04, 0.38),
        T(0.72, 0.06, 0.32),
        T(0.63, 0.14, 0.24),
        cardia(places),
      ),
      0.045 * rt,
      0xc98c76,
      { bleed: 2 * Sz, ...GUT },
    ),
  ];
}

/**
 * The trachea ends here and both bronchi start here. They are built by different functions, so the
 * point is derived anew from the same placement instead of being handed over.
 */
const carina = ({ T }: Placement): Place => T(0.86, 0, 0.12);
/**
 * Last place of the esophagus and first of the stomach; a change here moves both ends together.
 */
const cardia = ({ T }: Placement): Place => T(0.6, 0.18, 0.22);
/**
 * Joins the stomach's end to the start of the duodenum.
 */
const pylorus = ({ T }: Placement): Place => T(0.56, -0.36, -0.18);

/** Where the aorta ends in the chest. */
const midAorta = ({ T }: Placement): Place => T(0.66, 0.02, 0.52);

/**
 * A bare rest point doesn't say which bone carries it, but a chain is made of places that do. This
 * ties points taken from the neck to the chest.
 */
const onChest = (p: RestPoint): Place => ({ p, on: QB.CHEST });

/**
 * The arch and the two neck points are worked out once and handed on to neckAndShoulder, so that
 * the vessels of both sides branch from the very places where the great ones pass or end.
 */
export function chest(pose: QuadPose, places: Placement): StructSource[] {
  const { rt } = pose.size;
  // TP gives bare points, for parts whose bone is named in the call. T gives places that bring
  // their bone along, for use in a chain.
  const { at, TP, T, CORD, NK } = places;
  const Sz = bleedScale(pose);
  const arch = T(0.89, 0.02, 0.3);
  const brachio = onChest(NK(0, -0.04, 0.25));
  const cava = onChest(NK(0, -0.12, 0.38));
  const spineTop = onChest(at(Q.NECK, [0, -0.1 * rt, -0.1 * rt]));
  // Half as far below the neck particle as the top of the spine, so the cord starts 0.05 rt above
  // the line of the bones.
  const cordTop = onChest(at(Q.NECK, [0, -0.05 * rt, -0.1 * rt]));
  return [
    ...bone(
      'spine_t',
      ...chain(spineTop, T(0.8, 0, 0.76), T(0.66, 0, 0.76), T(0.55, 0, 0.76)),
      0.09 * rt,
      0.7,
      {
        spine: 't',
        shape: 'vert',
      },
    ),
    ...cord('cord_t', ...chain(cordTop, CORD(0.8), CORD(0.66), CORD(0.55)), 0.03 * rt, 't'),
    ...organ('heart', QB.CHEST, [TP(0.86, 0.06, -0.1), TP(0.79, 0.1, -0.6)], 0.234 * rt, COLORS.heart, {
      bleed: 70 * Sz,
      internal: true,
      shape: 'heart',
    }),
    ...bone('sternum', QB.CHEST, [TP(0.9, 0, -0.84), TP(0.68, 0, -0.86)], 0.05 * rt, 0.5, { shape: 'flat' }),
    ...SIDES.flatMap((s) => ribCage(pose, places, s)),
    ...artery(
      'aorta',
      ...chain(T(0.85, 0.04, -0.05), arch, T(0.85, 0.02, 0.52), midAorta(places)),
      0.06 * rt,
      90 * Sz,
      INSIDE,
    ),
    ...artery('brachio_tr', ...chain(arch, brachio), 0.04 * rt, 40 * Sz, INSIDE),
    ...vein('cava_cr', ...chain(T(0.83, -0.1, -0.15), cava), 0.06 * rt, 30 * Sz, INSIDE),
    ...SIDES.flatMap((s) => neckAndShoulder(pose, places, s, { arch, brachio, cava })),
  ];
}

const RIBS = 11;
const TRUE_RIBS = 8; // the others end free

/**
 * The placement is taken apart for its functions and put together again for carina, which wants a
 * whole one.
 */
function ribCage(pose: QuadPose, { at, TP, T, ...rest }: Placement, s: Side): StructSource[] {
  const { rt, legR } = pose.size;
  const Sz = bleedScale(pose);
  // The bronchus gives this same name as its organ, so the two must stay equal.
  const lung = `lung_${end(s)}`;
  const ribs = Array.from({ length: RIBS }, (_, i) => {
    // The share of a half turn that a rib covers. From 0.12 a true rib goes on to 0.92, which ends
    // it at a height of about -0.85, level with the sternum; a free one stops at 0.67, at about
    // -0.45 and still far out on the flank.
    const span = i < TRUE_RIBS ? 0.8 : 0.55;
    const points = [0, 1, 2, 3].map((q) => {
      const turn = Math.PI * (0.12 + (span * q) / 3);
      // Each rib starts 0.025 further back than the one before and slants back by 0.036 on its way
      // down: the first runs from 0.9 to 0.864, the eighth from 0.725 to 0.689, still over the
      // sternum, which reaches back to 0.68.
      return T(0.9 - 0.025 * i - 0.012 * q, 0.88 * s * Math.sin(turn), 0.88 * Math.cos(turn));
    });
    return bone(`rib${i + 1}_${end(s)}`, ...chain(...points), 0.032 * rt, 0.25, { rib: i + 1, side: s });
  });
  // The factor s makes the sideways shift point inwards on both sides.
  const shoulder = at(s === 1 ? Q.SHO_L : Q.SHO_R, [-0.2 * s * legR, 0.8 * legR, 0]);
  return [
    ...organ(lung, QB.CHEST, [TP(0.95, 0.3 * s, 0.3), TP(0.68, 0.42 * s, 0.12)], 0.3 * rt, COLORS.lung, {
      bleed: 4 * Sz,
      internal: true,
      shape: 'lung',
      side: s,
    }),
    ...organ(
      `bronchus_${end(s)}`,
      ...chain(carina({ at, TP, T, ...rest }), T(0.8, 0.22 * s, 0.1), T(0.74, 0.36 * s, 0.08)),
      0.04 * rt,
      COLORS.trachea,
      { organ: lung, bleed: 3 * Sz, ...GUT, ringed: true },
    ),
    ...ribs.flat(),
    ...bone(`scapula_${end(s)}`, QB.CHEST, [TP(0.84, 0.72 * s, 0.6), shoulder], 0.1 * rt, 0.35, {
      shape: 'flat',
    }),
  ];
}

/**
 * The sides differ at one spot: the left subclavian artery leaves the arch itself, the right one
 * the brachiocephalic trunk.
 */
function neckAndShoulder(
  pose: QuadPose,
  places: Placement,
  s: Side,
  { arch, brachio, cava }: Record<'arch' | 'brachio' | 'cava', Place>,
): StructSource[] {
  const { rt, legR } = pose.size;
  const { N, T, CORD } = places;
  const Sz = bleedScale(pose);
  // Legs 0 and 1 are the fore ones, left before right. The vessels and the nerve end at the roots
  // given here.
  const leg = legRoots(pose, places, s === 1 ? 0 : 1);
  // The subclavian artery ends and the axillary one begins here.
  const under = T(0.92, 0.4 * s, 0);
  return [
    ...artery(
      `carotid_${end(s)}`,
      ...chain(brachio, N(0.3, 0.24 * s, 0.32), N(0.6, 0.24 * s, 0.32), N(0.93, 0.24 * s, 0.3)),
      0.025 * rt,
      22 * Sz,
    ),
    ...vein(
      `jugular_${end(s)}`,
      ...chain(cava, N(0.3, 0.44 * s, 0.42), N(0.6, 0.44 * s, 0.42), N(0.93, 0.38 * s, 0.35)),
      0.035 * rt,
      10 * Sz,
    ),
    ...artery(`subclavian_${end(s)}`, ...chain(s === 1 ? arch : brachio, under), 0.032 * rt, 10 * Sz, INSIDE),
    ...artery(`axillary_${end(s)}`, ...chain(under, leg.artery), 0.09 * legR, 9 * Sz),
    ...vein(`subclavian_v_${end(s)}`, ...chain(cava, T(0.91, 0.44 * s, -0.05), leg.vein), 0.1 * legR, 6 * Sz),
    ...nerve(
      `plexus_${end(s)}`,
      ...chain(CORD(0.86), T(0.9, 0.35 * s, 0.25), leg.nerve),
      0.08 * legR,
      'plexus',
      s,
    ),
  ];
}

export function abdomen(pose: QuadPose, places: Placement): StructSource[] {
  const { rt } = pose.size;
  const { TP, T } = places;
  const Sz = bleedScale(pose);
  // Takes its radius as a share of rt. All three lobes carry the name liver, and each has the full
  // rate of 12.
  const lobe = (a: RestPoint, b: RestPoint, r: number) =>
    organ('liver', QB.SPINE, [a, b], r * rt, COLORS.liver, {
      bleed: 12 * Sz,
      internal: true,
      shape: 'liver',
    });
  // The chest's aorta ends at this same place, so the two parts join although separate calls build
  // them.
  const flank = midAorta(places);
  // A waypoint of the aorta as well as the root of the mesenteric artery; moving it bends the one
  // and carries the other along.
  const gutRoot = T(0.52, 0.02, 0.5);
  // The great vessels pass through these places, and the renal ones start from them.
  const kidneys: Kidneys = { artery: T(0.45, 0.02, 0.5), vein: T(0.46, -0.14, 0.46) };
  const forks: Forks = { artery: T(0.15, 0, 0.42), vein: T(0.16, -0.08, 0.42) };
  return [
    ...lobe(TP(0.62, 0.5, -0.05), TP(0.57, 0.35, -0.6), 0.17),
    ...lobe(TP(0.63, 0, 0), TP(0.58, 0.02, -0.7), 0.19),
    ...lobe(TP(0.62, -0.48, -0.05), TP(0.56, -0.38, -0.55), 0.17),
    ...organ('gallbladder', QB.SPINE, [TP(0.58, -0.2, -0.45), TP(0.56, -0.22, -0.6)], 0.05 * rt, 0x4d7a3a, {
      bleed: 1,
      internal: true,
    }),
    ...guts(pose, places),
    ...organ('bladder', QB.PELVIS, [TP(0.12, 0, -0.35), TP(0.19, 0, -0.48)], 0.11 * rt, COLORS.bladder, {
      bleed: 1.5 * Sz,
      internal: true,
    }),
    ...artery(
      'aorta_abd',
      ...chain(flank, gutRoot, kidneys.artery, T(0.3, 0.02, 0.48), forks.artery),
      0.05 * rt,
      60 * Sz,
      INSIDE,
    ),
    ...artery(
      'mesenteric',
      ...chain(gutRoot, T(0.47, 0.05, 0.1), T(0.38, 0, -0.2)),
      0.025 * rt,
      15 * Sz,
      INSIDE,
    ),
    ...vein(
      'vena_cava',
      ...chain(
        T(0.8, -0.1, -0.2),
        T(0.7, -0.14, 0.38),
        T(0.6, -0.14, 0.44),
        kidneys.vein,
        T(0.3, -0.12, 0.46),
        forks.vein,
      ),
      0.055 * rt,
      30 * Sz,
      INSIDE,
    ),
    ...SIDES.flatMap((s) => kidneyAndLoin(pose, places, s, kidneys, forks)),
    ...spineAndPelvis(pose, places),
  ];
}

/** From the stomach to the rectum, with the glands between them. */
function guts(pose: QuadPose, places: Placement): StructSource[] {
  const { rt } = pose.size;
  const { TP, T } = places;
  const Sz = bleedScale(pose);
  // Later keys win in a spread. The stomach's own bleed and the intestine's coil shape must
  // therefore follow it, or these defaults would replace them.
  const gut = { bleed: 2 * Sz, ...GUT };
  // Takes the smaller of a share of the trunk and 0.6 of the height from its middle to its top,
  // measured at the coil's rear end. The second wins where that height is below about 0.92 rt: at
  // 0.8 rt the radius is 0.48 rt, not 0.55 rt.
  const gutR = Math.min(0.55 * rt, 0.6 * (TP(0.24, 0, 1)[1] - TP(0.24, 0, 0)[1])); // a tucked belly holds less
  return [
    ...organ(
      'stomach',
      ...chain(
        cardia(places),
        T(0.57, 0.45, 0.22),
        T(0.52, 0.42, -0.18),
        T(0.5, 0.08, -0.45),
        T(0.53, -0.25, -0.38),
        pylorus(places),
      ),
      [0.13, 0.3, 0.3, 0.22, 0.11].map((r) => r * rt),
      COLORS.stomach,
      { ...gut, bleed: 3 * Sz },
    ),
    ...organ('spleen', QB.SPINE, [TP(0.56, 0.66, 0.05), TP(0.44, 0.58, -0.45)], 0.07 * rt, COLORS.spleen, {
      bleed: 10 * Sz,
      internal: true,
    }),
    ...organ('pancreas', QB.SPINE, [TP(0.53, -0.32, -0.05), TP(0.5, 0.3, 0.05)], 0.05 * rt, COLORS.pancreas, {
      bleed: 5 * Sz,
      internal: true,
    }),
    ...organ(
      'duodenum',
      ...chain(
        pylorus(places),
        T(0.52, -0.5, -0.05),
        T(0.42, -0.52, 0),
        T(0.34, -0.4, -0.15),
        T(0.36, -0.15, -0.25),
      ),
      0.07 * rt,
      0xd39a78,
      { ...gut, organ: 'intestine' },
    ),
    ...organ('intestine', QB.SPINE, [TP(0.46, 0, -0.38), TP(0.24, 0, -0.38)], gutR, COLORS.intestine, {
      ...gut,
      shape: 'coil',
      packed: true,
    }),
    // From the caecum on the right, up, across behind the stomach, down the left, to the rectum
    ...organ(
      'colon',
      ...chain(
        T(0.3, -0.42, -0.35),
        T(0.38, -0.45, -0.05),
        T(0.46, -0.3, 0.15),
        T(0.47, 0.1, 0.2),
        T(0.44, 0.4, 0.1),
        T(0.32, 0.42, 0.05),
        T(0.2, 0.3, 0.1),
        T(0.12, 0.1, 0.2),
        T(0.07, 0, 0.28),
      ),
      0.085 * rt,
      0xc98f6e,
      gut,
    ),
  ];
}

/** Where the kidneys' vessels leave the great ones, and where those part into the hind legs. */
type Kidneys = Record<'artery' | 'vein', Place>;
/**
 * The same type under another name, so the compiler won't notice if the two arguments of
 * kidneyAndLoin are swapped.
 */
type Forks = Kidneys;

function kidneyAndLoin(
  pose: QuadPose,
  places: Placement,
  s: Side,
  kidneys: Kidneys,
  forks: Forks,
): StructSource[] {
  const { rt, legR } = pose.size;
  const { TP, T, CORD } = places;
  const Sz = bleedScale(pose);
  // The kidney reaches from u to u - 0.07, and its vessels and ureter meet it at the middle, u -
  // 0.035: 0.405 on the left and 0.465 on the right.
  const u = s === 1 ? 0.44 : 0.5; // the right one lies further forward
  // Legs 2 and 3 are the hind ones.
  const leg = legRoots(pose, places, s === 1 ? 2 : 3);
  return [
    ...organ(
      `kidney_${end(s)}`,
      QB.SPINE,
      [TP(u, 0.33 * s, 0.44), TP(u - 0.07, 0.34 * s, 0.42)],
      0.11 * rt,
      COLORS.kidney,
      { bleed: 7 * Sz, internal: true, shape: 'bean', side: s },
    ),
    ...artery(
      `renal_${end(s)}`,
      ...chain(kidneys.artery, T(u - 0.035, 0.2 * s, 0.42)),
      0.022 * rt,
      12 * Sz,
      INSIDE,
    ),
    ...vein(
      `renal_v_${end(s)}`,
      ...chain(kidneys.vein, T(u - 0.035, 0.2 * s, 0.38)),
      0.026 * rt,
      8 * Sz,
      INSIDE,
    ),
    ...organ(
      `ureter_${end(s)}`,
      ...chain(T(u - 0.035, 0.2 * s, 0.34), T(0.3, 0.18 * s, 0.1), T(0.16, 0.08 * s, -0.3)),
      0.012 * rt,
      0xd8c27a,
      { ...GUT, organ: 'ureter', bleed: 0.5 },
    ),
    ...artery(`iliac_${end(s)}`, ...chain(forks.artery, leg.artery), 0.035 * rt, 25 * Sz, INSIDE),
    ...vein(`iliac_v_${end(s)}`, ...chain(forks.vein, leg.vein), 0.04 * rt, 12 * Sz, INSIDE),
    ...nerve(
      `sciatic_${end(s)}`,
      ...chain(CORD(0.2), T(0.15, 0.3 * s, 0.4), leg.nerve),
      0.09 * legR,
      'sciatic',
      s,
    ),
  ];
}

/**
 * Spine and cord go on from 0.55, where the chest's parts stop. That number stands in both
 * functions and must change in both.
 */
function spineAndPelvis({ size: { rt, legR } }: QuadPose, { at, TP, T, CORD }: Placement): StructSource[] {
  const sacrum: Place = { p: TP(0.116, 0, 0.72), on: QB.PELVIS };
  // The pelvis is two bars under one name: one from hip to hip, the other from the sacrum to this
  // midpoint.
  const hips = lerp3(at(Q.HIP_L), at(Q.HIP_R), 0.5);
  const pelvis = { pelvis: true, shape: 'flat' } as const;
  return [
    ...bone('spine_l', ...chain(T(0.55, 0, 0.76), T(0.32, 0, 0.76), sacrum), 0.1 * rt, 0.8, {
      spine: 'l',
      shape: 'vert',
    }),
    ...cord('cord_l', ...chain(CORD(0.55), CORD(0.32), CORD(0.15)), 0.03 * rt, 'l'),
    ...bone('pelvis', QB.PELVIS, [at(Q.HIP_L), at(Q.HIP_R)], 0.12 * rt, 0.8, pelvis),
    ...bone('pelvis', QB.PELVIS, [sacrum.p, hips], 0.12 * rt, 0.8, pelvis),
    ...bone('tail', QB.TAIL, [sacrum.p, at(Q.TAIL)], 0.25 * legR, 0.2, { shape: 'vert' }),
  ];
}
