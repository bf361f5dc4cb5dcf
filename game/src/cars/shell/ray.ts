// ray.ts: what a ray met on a car's body or in its cabin.

import { Vector3 } from 'three';
import type { MeshHit } from '../../fx/paint/bodies';

/** A record to hand to queries. Each caller has its own, and a miss leaves it as it was. */
export const rayHit = (): MeshHit => ({
  p: new Vector3(),
  rest: new Vector3(),
  n: new Vector3(),
  rn: new Vector3(),
  tri: -1,
  on: null,
});
