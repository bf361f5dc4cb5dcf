// topple.ts: who loses its legs or consciousness comes to lie on its side. Muscles never let go all at once: those of one side
// stretch its legs for a moment more. Without that a dead animal sinks onto its chest and stays there like a sphinx.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { either } from '../../core/random';
import { S } from '../../core/settings';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';

const LASTS = 1.8; // s
const PUSH = 4.5; // m/s2 of its mass, up on one side and down on the other
const SLACKER = 1.7; // x: the looser joints of small steps would fold instead
const ON_SIDE = 0.85; // sine of the roll at which it lies there

const PAIRS = [
  [Q.HIP_L, Q.HIP_R],
  [Q.SHO_L, Q.SHO_R],
] as const;

/** In each physics substep of the first two seconds. `side`: 1 to its left, -1 to its right. */
export function topple({ def, rag, stateT }: Animal, side: number): void {
  const { x, wet, _air } = rag;
  if (stateT > LASTS || _air > 0 || wet > 0) return;
  const push = S.body.ragdollV2 ? SLACKER * PUSH : PUSH;
  for (const [left, right] of PAIRS) {
    const [l, r] = [3 * left, 3 * right];
    const dx = x[l] - x[r];
    const dy = x[l + 1] - x[r + 1];
    const dz = x[l + 2] - x[r + 2];
    const level = flat(dx, dz);
    const width = flat(level, dy);
    if (-side * dy > ON_SIDE * width || rag.detached[left] || rag.detached[right]) continue;
    // Across the line between the two: it turns them and moves the body nowhere.
    const f = (0.5 * push * (def.mass ?? 70) * side) / width;
    const out = (f * dy) / (level || 1);
    rag.force(left, out * dx, -f * level, out * dz);
    rag.force(right, -out * dx, f * level, -out * dz);
  }
}

const speed = new Vector3(); // m/s

const UPRIGHT = 0.6; // x the standing height of the loins: lower down nothing is left to fall
const LEANS = 0.15; // sine of the roll
const DRIFTS = 0.7; // m/s, sideways

/** The side to which a body falls that stands now: 1 to its left, -1 to its right; 0: it lies already. */
export function fallsTo({ def, loco, rag, world }: Animal): number {
  const { x } = rag;
  const loins = 3 * Q.LUMBAR;
  const high = x[loins + 1] - world.footingAt(x[loins], x[loins + 2], x[loins + 1]);
  if (high < UPRIGHT * def.REST[loins + 1]) return 0;
  const lean = (x[3 * Q.HIP_L + 1] - x[3 * Q.HIP_R + 1]) / (2 * loco.Z.w);
  if (Math.abs(lean) > LEANS) return -Math.sign(lean);
  rag.comVel(speed);
  const drift = speed.x * Math.cos(loco.heading) - speed.z * Math.sin(loco.heading);
  return Math.abs(drift) > DRIFTS ? Math.sign(drift) : either(1, -1);
}
