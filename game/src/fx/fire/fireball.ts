// fireball.ts: the ball of fire of an explosion, and the ring of smoke that it leaves.

import type { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { FireFX } from './fire-fx';

const FLAMES = 26;
const PUFFS = 18;

/** The plastic number: steps of 1 / P and 1 / P^2 fill a square evenly, so that few flames leave no side bare. */
const P = 1.324718;

/** r in m. */
export function fireball({ flames, smoke }: FireFX, { x, y, z }: Vector3, r: number): void {
  const [turn, rise] = [Math.random(), Math.random()];
  for (let i = 0; i < FLAMES; i++) {
    const share = (i + Math.random()) / FLAMES; // the slow ones fill the middle
    const a = 2 * Math.PI * (turn + i / P);
    const e = -0.2 + 1.2 * ((rise + i / P ** 2) % 1);
    const v = 3 + 9 * share;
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
