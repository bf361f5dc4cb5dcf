// heavy-arms.ts: the arms of a heavy person hang beside the belly, not in it.

import { clamp01 } from '../../core/maths';
import { LONG, LONG_BONES, P } from '../skeleton/particles';
import type { Human } from './human';

/** How far out they hang, rad. */
export const armsOff = (weight: number): number => 0.175 * clamp01(2 * weight - 1);

const HANGS = [0.5, 0.7] as const; // m that a hand is below its shoulder, at size 1: from when on, and fully
const MIDS = [
  [LONG_BONES[LONG.HUMERUS_L].mid, LONG_BONES[LONG.FOREARM_L].mid],
  [LONG_BONES[LONG.HUMERUS_R].mid, LONG_BONES[LONG.FOREARM_R].mid],
];
const ARMS = [0, 1].map((s) => [P.ELB_L + s, P.WRI_L + s, P.HAND_L + s, ...MIDS[s]]);

/** Turns hanging arms outward about their shoulders. */
export function holdArmsOff(
  { loco: { heading }, def: { scale = 1 } }: Human,
  T: Float32Array,
  weight: number,
): void {
  const most = armsOff(weight);
  for (let s = 0; s < 2; s++) {
    const shoulder = 3 * (P.SHO_L + s);
    const drop = (T[shoulder + 1] - T[3 * (P.HAND_L + s) + 1]) / scale;
    const angle = most * clamp01((drop - HANGS[0]) / (HANGS[1] - HANGS[0]));
    if (angle <= 0) continue;
    const outX = s === 0 ? Math.cos(heading) : -Math.cos(heading);
    const outZ = s === 0 ? -Math.sin(heading) : Math.sin(heading);
    const sin = Math.sin(angle);
    const cos = Math.cos(angle);
    for (const i of ARMS[s]) {
      const o = 3 * i;
      const out = (T[o] - T[shoulder]) * outX + (T[o + 2] - T[shoulder + 2]) * outZ;
      const up = T[o + 1] - T[shoulder + 1];
      const further = out * cos - up * sin - out;
      T[o] += further * outX;
      T[o + 2] += further * outZ;
      T[o + 1] = T[shoulder + 1] + out * sin + up * cos;
    }
  }
}
