// nearest-part.ts: which part of a body a point belongs to.

import type { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

/** The particle nearest to a point, on what is still attached. */
export function nearestPart({ rag: { x, detached } }: Creature, at: Vector3): Particle {
  let nearest = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < detached.length; i++) {
    if (detached[i]) continue;
    const d2 = (x[3 * i] - at.x) ** 2 + (x[3 * i + 1] - at.y) ** 2 + (x[3 * i + 2] - at.z) ** 2;
    if (d2 >= least) continue;
    least = d2;
    nearest = i;
  }
  return nearest;
}
