// caught-arms.ts: frees an arm that has hooked behind a thin wall, a post or a door while the body goes on. By itself it
// never comes back: the wall pushes the elbow out on the far side, step after step.

import { wasHandled } from '../ragdoll/pace';
import type { Ragdoll } from '../ragdoll/ragdoll';
import type { Particle } from '../shape/body-def';
import { LONG, P } from '../skeleton/particles';
import type { Human } from './human';

const OVERLONG = 1.2; // x its length: no muscle stretches a bone so far
const CAUGHT = 0.3; // s until the wall lets the arm through,
const COMES = 0.25; // s in which the muscles bring it back

const ARMS = [0, 1].map((s) => [P.HUM_L, P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L].map((i) => i + s));

/** Once a frame. Whose arm is pulled by a hand or a rope would lose it to the far side. */
export function freeArms({ loco, rag, _caught }: Human, dt: number): void {
  const byMuscles = loco.mode !== 'hold' && !wasHandled(rag) && rag.tethers.length === 0;
  for (let s = 0; s < 2; s++) {
    const comes = _caught[s] > CAUGHT;
    const lasts = comes ? _caught[s] < CAUGHT + COMES : isOverlong(rag, s);
    _caught[s] = lasts && byMuscles ? _caught[s] + dt : 0;
    if (_caught[s] > CAUGHT !== comes) letThrough(rag, ARMS[s], comes ? 0 : 1);
  }
}

function letThrough({ through, reachable }: Ragdoll, arm: readonly Particle[], go: 0 | 1): void {
  for (const i of arm) through[i] = go;
  reachable.known = false;
}

/** What is cut off lies as far away as it likes. */
function isOverlong({ x, detached, def: { LONG_LEN } }: Ragdoll, s: number): boolean {
  const elbow = P.ELB_L + s;
  const wrist = P.WRI_L + s;
  if (detached[elbow] || detached[wrist]) return false;
  return (
    isFarther(x, P.SHO_L + s, elbow, OVERLONG * LONG_LEN[LONG.HUMERUS_L + s]) ||
    isFarther(x, elbow, wrist, OVERLONG * LONG_LEN[LONG.FOREARM_L + s])
  );
}

function isFarther(x: Float32Array, a: Particle, b: Particle, d: number): boolean {
  const dx = x[3 * a] - x[3 * b];
  const dy = x[3 * a + 1] - x[3 * b + 1];
  const dz = x[3 * a + 2] - x[3 * b + 2];
  return dx * dx + dy * dy + dz * dz > d * d;
}
