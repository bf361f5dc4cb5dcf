// hit-springs.ts: how a standing body reels from a blow. Damped springs jolt the torso along it, let the knees
// give and push the pelvis back a step; gait.ts and arms.ts lay their values over the pose.

import type { Vector3 } from 'three';
import { approach, clamp, flat } from '../../core/maths';
import type { HitRegion, Locomotion } from './locomotion';

/** One of a person's six. Their numbers lie together, and nobody looks at those of a body that nothing shakes. */
export class Spring {
  constructor(
    private readonly of: Pick<Locomotion, 'springs' | '_shaken'>,
    private readonly n: number,
  ) {}

  get x(): number {
    return this.of.springs[this.n];
  }

  /** 1/s */
  get v(): number {
    return this.of.springs[this.n + V];
  }

  set v(v: number) {
    this.of.springs[this.n + V] = v;
    this.of._shaken = true;
  }

  /** Bias: where it settles for the moment. */
  get b(): number {
    return this.of.springs[this.n + B];
  }

  set b(b: number) {
    this.of.springs[this.n + B] = b;
    this.of._shaken = true;
  }
}

/** Their places: first where each is, then V places further its speed, then its bias. */
export const SPRING = { PITCH: 0, ROLL: 1, YAW: 2, CROUCH: 3, PUSH_X: 4, PUSH_Z: 5 } as const;
const V = 6;
const B = 12;
export const SPRINGS = 18;

const STIFF = [55, 55, 45, 50, 25, 25]; // 1/s2
const DAMPED = [8, 8, 7, 9, 7, 7]; // 1/s
const FADES = [1.6, 1.4, 0.8, 1.4, 1, 1]; // s, of the bias
const RESTS = 1e-5; // rad, m, 1/s: less than this shakes nobody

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
  if (!loco._shaken) return;
  const { springs } = loco;
  let shakes = loco._bendQ > 0;
  for (let n = 0; n < V; n++) {
    // Semi-implicit Euler
    const v = springs[n + V] + (-STIFF[n] * (springs[n] - springs[n + B]) - DAMPED[n] * springs[n + V]) * dt;
    springs[n + V] = v;
    springs[n] += v * dt;
    springs[n + B] *= Math.exp(-dt / FADES[n]);
    if (Math.abs(springs[n]) + Math.abs(v) + Math.abs(springs[n + B]) > RESTS) shakes = true;
  }
  const bend = Math.min(loco._bendQ, BEND_RATE * dt);
  loco._bendQ -= bend;
  springs[SPRING.PITCH + B] += bend;
  for (let i = 0; i < 2; i++) loco.armKick[i].multiplyScalar(1 - approach(KICK_DECAY, dt));
  if (shakes) return;
  loco._shaken = false;
  springs.fill(0);
  for (let i = 0; i < 2; i++) loco.armKick[i].set(0, 0, 0);
}
