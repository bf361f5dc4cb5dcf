// shoulder.ts: how the skin around the shoulder joint is shared between the chest and the upper arm. The end of the
// arm's tube and the trunk around it follow one rule, so that a raised arm draws both along and grows out of the
// body instead of standing beside it.

import { smoothstep } from '../../../core/maths';
import { P, restPoint } from '../../skeleton/particles';
import type { Vec3 } from '../vectors';

const [JOINT_X, JOINT_Y, JOINT_Z] = restPoint(P.SHO_L);

/** 1 on top of the shoulder and in the armpit, which stay with the chest; 0 on the outside of the arm. */
export function chestShare([x, y, z]: Vec3): number {
  const inwardAndUp = (JOINT_X - Math.abs(x) + y - JOINT_Y) * Math.SQRT1_2;
  const frontOrBack = 0.4 * Math.abs(z - JOINT_Z); // or an arm held forward stands up there
  return smoothstep(-0.03, 0.07, inwardAndUp + frontOrBack);
}

/** How much of the trunk's skin goes with the arm. */
export function armShare(p: Vec3): number {
  const near = smoothstep(0.1, 0.18, Math.abs(p[0])) * smoothstep(1.22, 1.42, p[1]);
  return 0.65 * near * (1 - chestShare(p));
}
