// clearances.ts: room that organs without a field of their own leave for their neighbours. Rest pose, m.

import { smoothstep } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import type { Vec3 } from '../../shape/vectors';
import { type Field, length } from './distances';
import { pelvis } from './flat-bones';
import { bladder, duodenum, stomach, wholeColon } from './neighbours';

const EYE: RestPoint = [0.031, 1.66, 0.08]; // the left one
const ORBIT = 0.021; // eyeball, fat and wall

/** Moves a point of the brain's surface out of the skull's base, the eyes' sockets and the muscles of the temples. */
export function brainClear([x, y, z]: Vec3): Vec3 {
  const floor = 1.633 + 0.04 * smoothstep(0.02, 0.05, z); // higher over the eyes
  if (y < floor) y = floor - (floor - y) * 0.12;
  for (const side of [1, -1]) {
    const ex = x - side * EYE[0];
    const ey = y - EYE[1];
    const ez = z - EYE[2];
    const away = length(ex, ey, ez);
    if (away > 1e-6 && away < ORBIT) {
      const k = ORBIT / away;
      x = side * EYE[0] + ex * k;
      y = EYE[1] + ey * k;
      z = EYE[2] + ez * k;
    }
    const temple = 0.054 + 0.03 * smoothstep(1.645, 1.69, y) + 0.03 * smoothstep(-0.005, -0.03, z);
    if (side * x > temple && y < 1.69 && z > -0.03) x = side * temple;
  }
  return [x, y, z];
}

const aroundSmallBowel: Field = (x, y, z) =>
  Math.min(
    wholeColon(x, y, z),
    stomach(x, y, z),
    duodenum(x, y, z),
    bladder(x, y, z),
    pelvis(x, y, z) - 0.002,
  );

/** What packed loops of bowel may not pierce, by the name that their structure gives it. */
export const gutAvoid = (name: string | undefined): Field | null =>
  name === 'small' ? aroundSmallBowel : null;
