// hit-springs.ts: how a standing body reels from a blow. Damped springs jolt the torso along it, let the knees
// give and push the pelvis back a step; gait.ts and arms.ts lay their values over the pose.

import type { Vector3 } from 'three';
import { approach, clamp, flat } from '../../core/maths';
import type { HitRegion, Locomotion } from './locomotion';

export class Spring {
  x = 0;
  v = 0; // 1/s
  b = 0; // bias: where it settles for the moment

  /** Stiffness k (1/s2), damping c (1/s); the bias fades within `decay` seconds. Semi-implicit Euler. */
  step(dt: number, k: number, c: number, decay: number): void {
    this.v += (-k * (this.x - this.b) - c * this.v) * dt;
    this.x += this.v * dt;
    this.b *= Math.exp(-dt / decay);
  }
}

const BEND_RATE = 2.2; // rad/s, at which a body blow folds the torso
const KICK_DECAY = 5; // 1/s, of a flung hand
export const UPPER_BODY = 40; // kg that a blow pushes

/** See Locomotion.hit. */
export function hit(
  loco: Locomotion,
  fwd: number,
  lat: number,
  region: HitRegion,
  off: number,
  k: number,
  dirWorld: Vector3 | undefined,
  J: number,
): void {
  const { rPitch, rRoll, rYaw } = loco;
  const r = 0.6 + 0.6 * k;
  rPitch.v += 2.4 * r * fwd;
  rRoll.v -= 2 * r * lat;
  rYaw.v += 3.2 * r * off;
  if (dirWorld) push(loco, region, r, dirWorld, J);
  strike(loco, region, r, dirWorld);
  limit(loco);
}

/** Shoves the pelvis. A bullet that passes through leaves little momentum, but the jolt still moves it a bit. */
function push(loco: Locomotion, region: HitRegion, r: number, dir: Vector3, J: number): void {
  const level = flat(dir.x, dir.z);
  if (level <= 0.001) return;
  const share = region === 'armL' || region === 'armR' ? 0.35 : region === 'head' ? 0.5 : 1;
  const dv = (Math.min(1.4, Math.max(J / UPPER_BODY, 0.4 * r)) * share) / level;
  loco.rPushX.v = clamp(loco.rPushX.v + dir.x * dv, -1.8, 1.8);
  loco.rPushZ.v = clamp(loco.rPushZ.v + dir.z * dv, -1.8, 1.8);
}

function strike(loco: Locomotion, region: HitRegion, r: number, dir: Vector3 | undefined): void {
  const { rPitch, rRoll, rYaw, rCrouch } = loco;
  switch (region) {
    case 'torso':
    case 'abdomen':
      // Bending at once would cancel the jolt of a frontal blow and fold the body toward who struck it.
      loco._bendQ += region === 'abdomen' ? 0.42 : 0.22;
      rCrouch.v += 1.2 * r;
      rCrouch.b += 0.08;
      break;
    case 'legL':
    case 'legR':
      rCrouch.v += 2.2 * r;
      rCrouch.b += 0.14;
      rRoll.b += region === 'legL' ? 0.12 : -0.12;
      rPitch.b += 0.1;
      break;
    case 'armL':
    case 'armR': {
      const arm = region === 'armL' ? 0 : 1;
      if (dir) loco.armKick[arm].addScaledVector(dir, 0.35 * r);
      rYaw.v += arm === 0 ? 1.5 * r : -1.5 * r;
      break;
    }
    case 'head':
      rPitch.v -= 3 * r;
      break;
  }
}

/** After every single blow: nine pellets in one frame must not fold the body up. */
function limit(loco: Locomotion): void {
  const { rPitch, rRoll, rYaw, rCrouch } = loco;
  rPitch.v = clamp(rPitch.v, -4.5, 4.5);
  rRoll.v = clamp(rRoll.v, -4, 4);
  rYaw.v = clamp(rYaw.v, -5, 5);
  rCrouch.v = Math.min(rCrouch.v, 2.6);
  rCrouch.b = Math.min(rCrouch.b, 0.22);
  rRoll.b = clamp(rRoll.b, -0.2, 0.2);
  loco._bendQ = Math.min(loco._bendQ, Math.max(0, 0.5 - rPitch.b));
}

/** One frame of dt seconds, in every mode. */
export function settle(loco: Locomotion, dt: number): void {
  loco.rPitch.step(dt, 55, 8, 1.6);
  loco.rRoll.step(dt, 55, 8, 1.4);
  loco.rYaw.step(dt, 45, 7, 0.8);
  loco.rCrouch.step(dt, 50, 9, 1.4);

  const bend = Math.min(loco._bendQ, BEND_RATE * dt);
  loco._bendQ -= bend;
  loco.rPitch.b += bend;

  loco.rPushX.step(dt, 25, 7, 1);
  loco.rPushZ.step(dt, 25, 7, 1);
  const left = 1 - approach(KICK_DECAY, dt);
  for (const kick of loco.armKick) kick.multiplyScalar(left);
}
