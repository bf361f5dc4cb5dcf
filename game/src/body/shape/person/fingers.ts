// fingers.ts: four fingers and a thumb, slightly curled as in a hand at rest, or closed.

import type { MeshBuilder, Ring, VertexRange } from '../mesh-builder';
import { REGION } from '../regions';
import { only } from '../ring-tables';
import { add, cross, lerp3, normalize, scale, sub, type Vec3 } from '../vectors';
import { FINGERS } from './measures';

const SEG = 7;
/** rad toward the palm, of each phalanx against the hand. */
export type Bends = readonly number[];
/** Root, knuckle, bend and tip: m toward the palm, height, and m ahead of the hand's middle. */
export type ThumbJoints = readonly (readonly [inward: number, y: number, forward: number])[];

/** What the fingers do: index to little finger, and the thumb. */
export interface HandPose {
  readonly fingers: readonly Bends[];
  readonly thumb: ThumbJoints;
}

const AT_REST: Bends = [0.24, 0.69, 0.97];
const CLOSED: Bends = [1.2, 2.65, 3.5];
const BENT = 0.8; // rad, from where on the knuckle stands out
const ROOT = 0.022; // m of a finger inside the palm
/** Of each phalanx in the finger's length. */
export const PHALANGES = [0.45, 0.31, 0.24] as const;

/**
 * Returns the thumb's nail, which only a hand seen closely has.
 * @param handAt the middle of the hand at a height
 */
export function buildFingers(
  mesh: MeshBuilder,
  side: 1 | -1,
  bone: number,
  handAt: (y: number) => Vec3,
  pose: HandPose = RELAXED,
  seg = SEG,
): VertexRange {
  // Closed at both ends: where a root stands out of the palm a little, no hole shows.
  const tube = (rings: Ring[]) =>
    mesh.tube(
      rings,
      seg,
      true,
      true,
      () => only(bone),
      () => REGION.SKIN,
    );
  for (const [i, f] of FINGERS.entries()) tube(fingerRings(f, side, handAt(f.knuckle), pose.fingers[i]));
  const middle = handAt(THUMB_Y);
  if (seg <= SEG) {
    tube(thumbRings(side, middle, pose.thumb));
    return [mesh.nv, mesh.nv];
  }
  const thumb = closeThumbRings(side, middle, pose.thumb);
  tube(thumb);
  return mesh.part(() => tube(nailRings(thumb, side * backOf(pose.thumb))));
}

function fingerRings(finger: (typeof FINGERS)[number], side: 1 | -1, middle: Vec3, bends: Bends): Ring[] {
  const { r, length, knuckle, z } = finger;
  const [d0, d1, d2] = bends.map((a): Vec3 => [-side * Math.sin(a), -Math.cos(a), 0]) as [Vec3, Vec3, Vec3];
  const arch = 0.0003 + 0.0016 * (1 - (z / 0.03) ** 2); // the back of the hand is highest in the middle
  const root: Vec3 = [middle[0] + arch * side, knuckle, middle[2] + z];
  const hidden: Vec3 = [-side * Math.sin(AT_REST[0]), -Math.cos(AT_REST[0]), 0]; // also of a bent finger
  const p0 = add(root, scale(hidden, -ROOT)); // up to the back of the hand, where the knuckle shows
  const p1 = add(root, scale(d0, length * PHALANGES[0]));
  const p2 = add(p1, scale(d1, length * PHALANGES[1]));
  const p3 = add(p2, scale(d2, length * PHALANGES[2]));
  const ring = (c: Vec3, d: Vec3, size: number): Ring => ({
    c,
    u: normalize(cross([0, 0, 1], d)),
    v: [0, 0, 1],
    ru: 0.88 * size * r,
    rv: size * r,
  });
  return [
    ring(p0, hidden, 0.55),
    ring(bends[0] > BENT ? root : lerp3(p0, p1, 0.4), halfway(hidden, d0), 1.12), // the knuckle
    ring(p1, halfway(d0, d1), 1.02),
    ring(lerp3(p1, p2, 0.5), d1, 0.94),
    ring(p2, halfway(d1, d2), 0.94),
    ring(lerp3(p2, p3, 0.6), d2, 0.86),
    ring(lerp3(p2, p3, 0.94), d2, 0.58),
  ];
}

export const THUMB_Y = 0.872; // where the thumb leaves the palm, m

const THUMB_AT_REST: ThumbJoints = [
  [0.006, THUMB_Y, 0.024],
  [0.014, 0.842, 0.047],
  [0.022, 0.815, 0.058],
  [0.029, 0.792, 0.061],
];
const THUMB_CLOSED: ThumbJoints = [
  [0.006, THUMB_Y, 0.024],
  [0.022, 0.841, 0.044],
  [0.044, 0.819, 0.036],
  [0.052, 0.803, 0.012],
];

export const RELAXED: HandPose = { fingers: FINGERS.map(() => AT_REST), thumb: THUMB_AT_REST };
export const FIST: HandPose = { fingers: FINGERS.map(() => CLOSED), thumb: THUMB_CLOSED };

const placer =
  (side: 1 | -1, middle: Vec3) =>
  ([inward, y, forward]: ThumbJoints[number]): Vec3 => [middle[0] - inward * side, y, middle[2] + forward];

/** From its ball to its knuckle, also of a thumb that lies across the palm. */
const hiddenWay = (place: ReturnType<typeof placer>): Vec3 =>
  sub(place(THUMB_AT_REST[1]), place(THUMB_AT_REST[0]));

function thumbRings(side: 1 | -1, middle: Vec3, joints: ThumbJoints): Ring[] {
  const place = placer(side, middle);
  const [root, knuckle, bend, tip] = joints.map(place);
  const hidden = hiddenWay(place);
  const [d0, d1, d2] = [sub(knuckle, root), sub(bend, knuckle), sub(tip, bend)];
  const ring = (c: Vec3, d: Vec3, ru: number, rv: number): Ring => {
    const along = normalize(d);
    const v = normalize(cross(along, [1, 0, 0]));
    return { c, u: normalize(cross(v, along)), v, ru, rv };
  };
  return [
    ring(add(root, scale(hidden, -0.8)), hidden, 0.006, 0.0055), // the ball of the thumb begins at the wrist
    ring(add(root, scale(hidden, -0.15)), halfway(normalize(hidden), normalize(d0)), 0.012, 0.011),
    ring(lerp3(root, knuckle, 0.45), d0, 0.0128, 0.0118),
    ring(knuckle, add(d0, d1), 0.0112, 0.0104),
    ring(lerp3(knuckle, bend, 0.5), d1, 0.0102, 0.0096),
    ring(bend, add(d1, d2), 0.0098, 0.0092),
    ring(lerp3(bend, tip, 0.6), d2, 0.0088, 0.0082),
    ring(lerp3(bend, tip, 0.93), d2, 0.006, 0.0056),
  ];
}

/** Share of a bone, and the radii there in mm: from the pad to the nail, and across. */
type Girth = readonly [at: number, thick: number, wide: number];

/** As the player sees it from 30 cm: narrow between joints that stand out, and broad and flat at the nail. */
const THUMB_GIRTHS: readonly (readonly Girth[])[] = [
  [
    [0.4, 13, 15],
    [0.8, 11.4, 12],
  ],
  [
    [0, 11.2, 11.4],
    [0.22, 10, 10.2],
    [0.55, 8.8, 8.8],
    [0.82, 9.4, 9.8],
  ],
  [
    [0, 9.9, 10.6],
    [0.18, 9, 9.8],
    [0.45, 8.8, 10.6],
    [0.7, 7.8, 10.2],
    [0.88, 6, 8.4],
    [0.98, 3.8, 5.6],
  ],
];

function closeThumbRings(side: 1 | -1, middle: Vec3, joints: ThumbJoints): Ring[] {
  const place = placer(side, middle);
  const points = joints.map(place);
  const hidden = hiddenWay(place);
  const ways = [1, 2, 3].map((k) => normalize(sub(points[k], points[k - 1])));
  const ring = (c: Vec3, along: Vec3, thick: number, wide: number): Ring => {
    const u = normalize(cross([0, 0, 1], along)); // it bends about the axis that points ahead
    return { c, u, v: cross(along, u), ru: thick / 1000, rv: wide / 1000 };
  };
  const [root] = points;
  return [
    ring(add(root, scale(hidden, -0.8)), normalize(hidden), 6, 8),
    ring(add(root, scale(hidden, -0.15)), halfway(normalize(hidden), ways[0]), 12, 16), // its ball
    ...THUMB_GIRTHS.flatMap((girths, k) =>
      girths.map(([at, thick, wide]) => {
        const along = at === 0 ? halfway(ways[k - 1], ways[k]) : ways[k];
        return ring(lerp3(points[k], points[k + 1], at), along, thick, wide);
      }),
    ),
  ];
}

/** On which side of its rings a thumb has its nail: it bends away from there. */
function backOf([, knuckle, bend, tip]: ThumbJoints): 1 | -1 {
  const turn = (bend[0] - knuckle[0]) * (tip[1] - bend[1]) - (bend[1] - knuckle[1]) * (tip[0] - bend[0]);
  return turn > 0 ? 1 : -1;
}

const NAIL = { rings: 4, thick: 0.0012, wide: [0.0052, 0.0068, 0.0066, 0.0046], out: 0.0004 }; // m

/** Over the thumb's last rings, a little proud of them. */
function nailRings(thumb: readonly Ring[], back: number): Ring[] {
  return thumb.slice(-NAIL.rings).map((ring, i) => ({
    ...ring,
    c: add(ring.c, scale(ring.u, back * (ring.ru + NAIL.out - NAIL.thick))),
    ru: NAIL.thick,
    rv: NAIL.wide[i],
  }));
}

const halfway = (a: Vec3, b: Vec3): Vec3 => normalize(add(a, b));
