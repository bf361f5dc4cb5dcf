// random-pose.ts: bodies bent at random in every joint, far beyond what is healthy, for tests and measurements.

import { P } from '../skeleton/particles';
import { rotPts } from './geometry';
import type { Ragdoll } from './ragdoll';

export type Random = () => number;

/** The same numbers in 0..1 on every run. */
export function seeded(seed: number): Random {
  let s = seed;
  return () => {
    s = (s * 1664525 + 1013904223) >>> 0;
    return s / 2 ** 32;
  };
}

const HEAD = [P.HEAD, P.FACE];
const arm = (s: 0 | 1) => [P.ELB_L + s, P.WRI_L + s, P.HAND_L + s];
const leg = (s: 0 | 1) => [P.KNEE_L + s, P.ANK_L + s, P.HEEL_L + s, P.TOE_L + s];
const limbs = (s: 0 | 1): [pivot: number, parts: number[]][] => [
  [P.SHO_L + s, arm(s)],
  [P.ELB_L + s, arm(s).slice(1)],
  [P.HIP_L + s, leg(s)],
  [P.KNEE_L + s, leg(s).slice(1)],
  [P.ANK_L + s, leg(s).slice(2)],
];

/** Pivots with everything that hangs on them, from the trunk outwards. */
const JOINTS: [pivot: number, parts: number[]][] = [
  [P.SPINE, [P.CHEST, P.NECK, P.SHO_L, P.SHO_R, ...arm(0), ...arm(1), ...HEAD]],
  [P.NECK, HEAD],
  ...limbs(0),
  ...limbs(1),
];

/** Turns every joint about a random axis by up to `bend` rad, from the rest pose. All lengths stay. */
export function bendAtRandom(body: Ragdoll, random: Random, bend: number): void {
  body.reset(0, 0, 0, 0);
  for (const [pivot, parts] of JOINTS) {
    const up = 2 * random() - 1;
    const around = 2 * Math.PI * random();
    const flat = Math.sqrt(1 - up * up);
    const angle = bend * random();
    for (const p of parts)
      turn(body.x, p, pivot, flat * Math.cos(around), up, flat * Math.sin(around), angle);
  }
  body.px.set(body.x);
  body._syncAttached();
  body.updateFrames();
}

/** Turns particle p about an axis of length 1 through the pivot. */
export function turn(
  x: Float32Array,
  p: number,
  pivot: number,
  ax: number,
  ay: number,
  az: number,
  angle: number,
): void {
  rotPts(x, null, p, -1, x[pivot * 3], x[pivot * 3 + 1], x[pivot * 3 + 2], ax, ay, az, angle);
}
