// standing.ts: an animal on its legs: whether they carry it, how fast, and what it does while nothing is wrong.

import { flat, smoothstep } from '../../../core/maths';
import { uniform } from '../../../core/random';
import { USELESS } from '../states';
import type { AnimalBrain } from './animal-brain';
import { lookAt, lookOver, turnTo } from './goals';

/** Lifts the legs that don't carry. False: it has fallen. */
export function stands({ a }: AnimalBrain): boolean {
  const { balanceErr, caps, loco, support } = a;
  let good = 0;
  let trips = false; // a leg gives way under a galloping body
  for (let leg = 0; leg < 4; leg++) {
    if (caps.leg[leg] > USELESS) good++;
    else if (loco.gait === 'gallop' && loco.carry[leg] === 0) trips = true;
  }
  if (trips || good < 3 || balanceErr > 0.5 * loco.Z.H || support < 0.3) {
    a.setState('fallen');
    return false;
  }
  for (let leg = 0; leg < 4; leg++) loco.carry[leg] = caps.leg[leg] < USELESS ? 1 : 0;
  return true;
}

const HOBBLES = 0.26; // x the speed, on three legs

/** m/s that the body still has in it. */
export function topSpeed({ a, stamina, temper }: AnimalBrain): number {
  const { caps, loco, phys } = a;
  let worst = 1;
  let carried = false;
  for (let leg = 0; leg < 4; leg++) {
    if (loco.carry[leg]) carried = true;
    else worst = Math.min(worst, caps.leg[leg]);
  }
  const legs = carried ? HOBBLES : 0.3 + 0.7 * smoothstep(USELESS, 0.95, worst);
  const pain = 1 - 0.3 * Math.min(1, phys.pain / 2);
  const fresh = stamina > 0.25 ? 1 : 0.45;
  return temper.top * Math.sqrt(loco.Z.H) * Math.min(1, phys.motor) * legs * pain * fresh;
}

const GIVES_UP = 2; // s without getting on:
const STEP = 0.3; // m that it has not moved

/** Whether something has long kept it from getting on. Asked in each frame in which it walks. */
export function isStuck(b: AnimalBrain, dt: number): boolean {
  const { root } = b.a.loco;
  b.stuckT += dt;
  if (flat(root.x - b.stuckAt.x, root.z - b.stuckAt.z) > STEP) {
    b.stuckT = 0;
    b.stuckAt.copy(root);
  }
  return b.stuckT >= GIVES_UP;
}

/** Grazes, and strolls on. */
export function calm(b: AnimalBrain, dt: number): void {
  const { a } = b;
  const { loco, phys } = a;
  if (b.lightT > 0) {
    b.lightT -= dt;
    lookAt(a, a.game.camera.position);
    return;
  }
  if (!b.hasDest) {
    b.idle -= dt;
    b.grazeT += dt;
    const hurts = loco.weak > 0.3 || phys.pain > 0.8;
    loco.headDown = !hurts && Math.sin(0.4 * b.grazeT) > -0.2 ? 0.85 : 0;
    b.stuckT = 0;
    if (b.idle <= 0) b._wander(loco.root);
    return;
  }
  const there = b._steer(b.dest, 0.7 * Math.sqrt(loco.Z.H), 0.6);
  if (!isStuck(b, dt) && !there) return;
  b.hasDest = false;
  b.idle = uniform(3, 9);
}

export function onGuard(b: AnimalBrain, dt: number): void {
  const { a, threat } = b;
  b.alertT -= dt;
  if (b.knowsThreat) {
    turnTo(a, threat);
    lookOver(a, threat, 1.2);
  }
  a.loco.crouch = b.temper.ducks;
  if (b.alertT <= 0) a.setState(b.fear > 0.3 ? 'flee' : 'calm');
}
