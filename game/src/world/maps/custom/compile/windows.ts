// windows.ts: glass that only cracks. It stands square to the world's axes.

import { clamp } from '../../../../core/maths';
import type { Box } from '../bake';
import { frameBox, worldBox, yawOf } from '../triangles';
import { lookOf } from './look';
import type { Unit } from './units';

const SKEWED = 0.05; // rad
const THICK = [0.02, 0.05] as const; // m

/** Each has a box to stop people. */
export function windows(units: readonly Unit[], report: string[]): { windows: object[]; boxes: Box[] } {
  const found: object[] = [];
  const boxes: Box[] = [];
  for (const { object, name, meshes } of units) {
    const box = worldBox(meshes);
    if (box.isEmpty()) continue;
    // In quarter turns, so that the distance to the nearest whole number is the skew: 93° gives
    // 1.033, which is 0.052 rad off and gets reported, while 92° is 0.035 rad off and passes.
    const turns = yawOf(frameBox(object, []).ax) / (Math.PI / 2);
    if (Math.abs(turns - Math.round(turns)) * (Math.PI / 2) > SKEWED)
      report.push(`window ${name}: not axis-aligned, snapped (use GLASS_ for angled glass)`);
    const [c, size] = [box.min.clone().add(box.max).divideScalar(2), box.max.clone().sub(box.min)];
    const thin = size.x <= size.z ? 'x' : 'z';
    // Only the thinner horizontal side is clamped, about an unchanged centre: glass drawn 0.2 m
    // thick becomes 0.05 m. The box below is made from the clamped size, so that people are
    // stopped where the glass stands.
    size[thin] = clamp(size[thin], ...THICK);
    found.push({
      cx: c.x,
      cy: c.y,
      cz: c.z,
      sx: size.x,
      sy: size.y,
      sz: size.z,
      look: lookOf(meshes, name),
    });
    const from = c.clone().addScaledVector(size, -0.5);
    const to = c.clone().addScaledVector(size, 0.5);
    boxes.push([from.x, from.y, from.z, to.x, to.y, to.z]);
  }
  return { windows: found, boxes };
}
