// topple.ts: who loses consciousness on its legs comes to lie on its side. Muscles never let go all at once: those of one side
// stretch its legs for a moment more. Without that a dead animal sinks onto its chest and stays there like a sphinx.

import { flat } from '../../core/maths';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';

const LASTS = 1.2; // s
const PUSH = 9; // m/s2 of its mass, up on one side and down on the other
const ON_SIDE = 0.85; // sine of the roll at which it lies there

const PAIRS = [
  [Q.HIP_L, Q.HIP_R],
  [Q.SHO_L, Q.SHO_R],
] as const;

/** Each frame of the first second without consciousness. `side`: 1 to its left, -1 to its right. */
export function topple({ def, rag, stateT }: Animal, side: number): void {
  const { x, wet, _air } = rag;
  if (stateT > LASTS || _air > 0 || wet > 0) return;
  for (const [left, right] of PAIRS) {
    const [l, r] = [3 * left, 3 * right];
    const dx = x[l] - x[r];
    const dy = x[l + 1] - x[r + 1];
    const dz = x[l + 2] - x[r + 2];
    const level = flat(dx, dz);
    const width = flat(level, dy);
    if (-side * dy > ON_SIDE * width || rag.detached[left] || rag.detached[right]) continue;
    // Across the line between the two: it turns them and moves the body nowhere.
    const f = (0.5 * PUSH * (def.mass ?? 70) * side) / width;
    const out = (f * dy) / (level || 1);
    rag.force(left, out * dx, -f * level, out * dz);
    rag.force(right, -out * dx, f * level, -out * dz);
  }
}
