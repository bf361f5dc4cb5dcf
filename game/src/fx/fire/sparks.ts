// sparks.ts: what flies off steel that something fast has struck.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { FireFX } from './fire-fx';

const away = new Vector3();

/** At p on a face with the normal n, struck along d. */
export function sparks(
  { flames }: FireFX,
  { x, y, z }: Readonly<Vector3>,
  n: Readonly<Vector3>,
  d: Readonly<Vector3>,
  count: number,
): void {
  away.copy(n).multiplyScalar(2).addScaledVector(d, -1.5);
  for (let i = 0; i < count; i++) {
    const vx = away.x + uniform(-1.5, 1.5);
    const vy = away.y + uniform(0, 2);
    const vz = away.z + uniform(-1.5, 1.5);
    flames.spawn(x, y, z, vx, vy, vz, uniform(0.012, 0.024), 0, uniform(0.06, 0.14), 1.5);
  }
}
