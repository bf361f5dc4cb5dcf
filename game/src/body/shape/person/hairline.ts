// hairline.ts: where the hair of the head begins, for its vertices and, drawn finer than those stand, for its pixels.

import { smoothstep } from '../../../core/maths';
import type { Vec3 } from '../vectors';

const NAPE = 1.588; // m, height at the back

/**
 * How much it rises on the way to the brow, m. The way is the cosine of the angle around the head's axis: -1 behind,
 * 0 at the ears, 1 in front.
 */
const RISES = [
  { from: -0.8, to: -0.2, by: 0.044 },
  { from: 0.22, to: 0.52, by: 0.082 }, // sideburns and temples
  { from: 0.55, to: 0.75, by: 0.01 },
  { from: 0.75, to: 1, by: -0.006 },
];

/** m above the hairline; negative on bare skin. */
export function aboveHairline([x, y, z]: Vec3): number {
  const way = z / Math.hypot(x, z);
  return RISES.reduce((above, { from, to, by }) => above - by * smoothstep(from, to, way), y - NAPE);
}

/** The same in a shader. */
export const ABOVE_HAIRLINE = /* glsl */ `
float aboveHairline(vec3 p) {
  float way = p.z / length(p.xz);
  float above = p.y - ${NAPE};
  ${RISES.map(({ from, to, by }) => `above -= ${by.toFixed(3)} * smoothstep(${from.toFixed(2)}, ${to.toFixed(2)}, way);`).join('\n  ')}
  return above;
}`;
