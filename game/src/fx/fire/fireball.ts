// fireball.ts: the ball of fire of an explosion, and the ring of smoke that it leaves.

import type { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { FireFX } from './fire-fx';

const FLAMES = 26;
const PUFFS = 18;

/** r in m. */
export function fireball({ flames, smoke }: FireFX, { x, y, z }: Vector3, r: number): void {
  for (let i = 0; i < FLAMES; i++) {
    const a = uniform(0, 2 * Math.PI);
    const e = uniform(-0.2, 1);
    const v = uniform(3, 12);
    const flat = Math.cos(e) * v;
    const up = Math.sin(e) * v + 1;
    const life = uniform(0.18, 0.38);
    flames.spawn(x, y + 0.1, z, Math.cos(a) * flat, up, Math.sin(a) * flat, 0.5 * r, 2.5 * r, life, 1.4, 2);
  }
  for (let i = 0; i < PUFFS; i++) {
    const a = uniform(0, 2 * Math.PI);
    const [ax, az] = [Math.cos(a), Math.sin(a)];
    const v = uniform(1, 5);
    const up = uniform(0.8, 2.3);
    smoke.spawn(x + 0.3 * ax, y + 0.3, z + 0.3 * az, ax * v, up, az * v, 0.6, 1.2, uniform(4, 8), 1, 0.25);
  }
}
