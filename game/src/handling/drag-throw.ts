// drag-throw.ts: a held body part is flung, and what hangs on it goes along.

import type { Vector3 } from 'three';
import { S } from '../core/settings';
import type { BodyGrab } from './drag-tool';

const FELLS = 6; // m/s from which nobody stays on his feet
const HELD_BOOST = 1.6; // the hand gives the held part more than the rest

/** `speed` along the unit direction, `lift` upwards, m/s. */
export function fling({ h, i }: BodyGrab, direction: Vector3, speed: number, lift: number): void {
  const { rag, def } = h;
  const piece = rag.detached[i];
  const step = 1 / S.sim.physicsHz;
  for (let p = 0; p < def.NP; p++) {
    if (rag.detached[p] !== piece || rag.attached[p]) continue; // who rides on a bone flies with it
    const push = def.MASS[p] * (p === i ? HELD_BOOST : 1);
    const up = direction.y * speed + 1.5 * lift;
    rag.impulse(p, push * direction.x * speed, push * up, push * direction.z * speed, step);
  }
  if (speed > FELLS && h.alive && piece === 0) h.setState('fallen');
}

/** `charge` 0..1: gently at first, then quickly stronger. `power`: of the wand. */
export function chargedThrow(grab: BodyGrab, direction: Vector3, charge: number, power: number): void {
  const speed = 3 + 10 * charge ** 2 * (3 - 2 * charge);
  fling(grab, direction, speed * Math.sqrt(power), 1 + 0.6 * charge);
}
