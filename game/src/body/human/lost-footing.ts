// lost-footing.ts: legs that slip off what carried them, a heap of bodies, say, and find the ground again lower down. In the
// air muscles only hold the pose; on the ground they draw the body to where the gait wants it, and half a metre at once
// would fling it up.

import { AIRBORNE } from '../ragdoll/constants';
import type { Ragdoll } from '../ragdoll/ragdoll';
import type { Human } from './human';

const SINKS = 0.05; // m: a runner leaves the ground, too
const RISES = 1.2; // m/s

/** Lowers the pose to where the body hangs. From there it pushes itself up. Once the targets are known. */
export function findFooting(h: Human, dt: number): void {
  const { loco, rag } = h;
  const inAir = rag._air > AIRBORNE;
  if (!inAir && h._sunk === 0) return;
  const upright = loco.mode === 'stand' || loco.mode === 'seq';
  const below = upright && h._dropV === 0 ? hangsBelow(rag) : 0;
  h._sunk = inAir ? below : Math.min(h._sunk - RISES * dt, below);
  if (h._sunk < SINKS) h._sunk = 0;
  else for (let o = 1; o < rag.T.length; o += 3) rag.T[o] -= h._sunk;
}

/** m by which the muscles would lift the whole body. */
function hangsBelow({ x, T, k, attached, detached, def }: Ragdoll): number {
  let strength = 0;
  let lift = 0;
  for (let i = 0, o = 1; i < k.length; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const pulls = def.MASS[i] * k[i];
    strength += pulls;
    lift += pulls * (T[o] - x[o]);
  }
  return strength > 0 ? lift / strength : 0;
}
