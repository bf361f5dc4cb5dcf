// hip.ts: how the skin around the hip joint is shared between the pelvis and the thigh, for the end of the leg's
// tube and for the trunk around it: whoever sits has a seat, not a step between thigh and buttock.

import { smoothstep } from '../../../core/maths';
import { P, restPoint } from '../../skeleton/particles';
import type { Vec3 } from '../vectors';

const [, JOINT_Y, JOINT_Z] = restPoint(P.HIP_L);

/** How much of the thigh's end stays with the pelvis: its top, and the fold under the buttock. */
export function pelvisShare([, y, z]: Vec3): number {
  const upAndBack = (y - JOINT_Y + JOINT_Z - z) * Math.SQRT1_2;
  return smoothstep(-0.02, 0.08, upAndBack);
}

/** How much of the trunk's skin goes with the thigh: at the outer hip, and at the seat. */
export function thighShare([x, y, z]: Vec3): number {
  const outer = smoothstep(0.07, 0.16, Math.abs(x)) * smoothstep(0.99, 0.88, y);
  const seat = smoothstep(0.02, 0.07, Math.abs(x)) * smoothstep(0.02, -0.05, z) * smoothstep(0.98, 0.87, y);
  return 0.5 * Math.max(outer, seat);
}
