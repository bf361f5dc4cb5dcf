// people.ts: feet and hands push small things aside. People count as fixed: nobody stumbles over a can. What is heavy
// enough to push them startles them.

import { Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';
import type { Mover } from '../movers';
import type { LooseItem } from './loose';

const BODY = 0.075; // m, radius of a body's particle
const TALL = 1.2; // m from the root to the outermost
const FLIES = 2; // m/s: a bag that somebody walks into scares nobody
const SCARES = 1; // m, at which a bullet that passes the head is as bad

const particle = new Vector3();
const least = new Vector3();
const nearest = new Vector3(); // on the thing, in its frame
const normal = new Vector3(); // from there to the particle
const back = new Quaternion();

export function meetPeople({ creatures }: Game, it: LooseItem): void {
  const { p, half } = it;
  const reach = half.length() + 2 * BODY;
  const far = reach + TALL;
  for (const { rag, def } of creatures) {
    const { x } = rag;
    const root = 3 * def.ROOT;
    if (Math.abs(x[root] - p.x) > far || Math.abs(x[root + 2] - p.z) > far) continue;
    for (let k = 0; k < 3 * def.NP; k += 3) {
      particle.set(x[k], x[k + 1], x[k + 2]);
      if (particle.distanceToSquared(p) < reach * reach) giveWay(it);
    }
  }
}

function giveWay({ p, q, v, half }: LooseItem): void {
  back.copy(q).conjugate();
  normal.subVectors(particle, p).applyQuaternion(back);
  nearest.copy(normal).clamp(least.copy(half).negate(), half);
  const d = normal.sub(nearest).length();
  if (d >= BODY || d <= 1e-6) return;
  normal.divideScalar(d).applyQuaternion(q);
  p.addScaledVector(normal, d - BODY);
  const towards = v.dot(normal);
  if (towards > 0) v.addScaledVector(normal, -1.2 * towards);
}

/** It came flying: they duck away from it, and are on their guard. */
export function startle(c: Creature | null, { pos, vel }: Mover): void {
  if (!c || c.flinch > 0 || vel.lengthSq() < FLIES * FLIES) return;
  c.flinch = 0.3;
  c.brain?.onNearMiss?.(pos, SCARES);
}
