// ladder.ts: the player takes hold of a ladder, climbs it, and leaves it at the top, at the foot or by a jump.

import { MathUtils } from 'three';
import type { Input } from '../core/input';
import { clamp } from '../core/maths';
import type { Ladder } from '../world/course';
import { leaveGround, startClimb } from './climb-move';
import { ahead } from './keys';
import type { LadderGrip, Player } from './player';

const CLIMB_SPEED = 1.45; // m/s
const HANG = 0.32; // m from the ladder to the climber's axis
const STEP_OFF = 0.7; // s from the top onto the platform

/** True while the player is on a ladder. Takes hold of one by walking at its foot, or backwards off its top. */
export function ladderGrab(P: Player, input: Input): boolean {
  if (P.onLadder) return true;
  if (!P.onGround) return false;
  const fx = -Math.sin(P.yaw);
  const fz = -Math.cos(P.yaw);
  const { ladders } = P.world;
  for (let i = 0; i < ladders.length; i++) {
    const L = ladders[i];
    const facing = fx * L.nx + fz * L.nz; // 1 looks away from the ladder
    if (input.down('KeyW') && atFoot(P, L) && -facing > 0.64) {
      P.onLadder = { L, y: P.position.y, ph: 0 };
    } else if (atTop(P, L) && ahead(input) * facing > 0.6) {
      P.onLadder = { L, y: L.y1 - 0.35, ph: 0 };
      P.yaw = Math.atan2(L.nx, L.nz);
    } else continue;
    P._size = Math.min(P._size, 1); // a giant has no more room up there than others
    return true;
  }
  return false;
}

function atFoot(P: Player, L: Ladder): boolean {
  const { position: p } = P;
  const off = Math.hypot(p.x - L.x - 0.38 * L.nx, p.z - L.z - 0.38 * L.nz);
  return Math.abs(p.y - L.y0) < 0.35 && off < 0.6 + P.wider;
}

function atTop({ position: p }: Player, L: Ladder): boolean {
  return Math.abs(p.y - L.y1) < 0.3 && Math.hypot(p.x - L.tx, p.z - L.tz) < 0.7;
}

export function ladderStep(P: Player, dt: number, input: Input): void {
  const grip = P.onLadder;
  if (!grip) return;
  const { L } = grip;
  const up = ahead(input);
  hang(P, grip, up, dt);
  if (grip.y >= L.y1 - 0.02 && up > 0) {
    P.letGo();
    startClimb(P, L.tx, L.y1, L.tz, STEP_OFF);
  } else if (grip.y <= L.y0 + 0.01 && up < 0) {
    P.letGo();
    P.onGround = true;
    P.position.set(L.x + 0.55 * L.nx, L.y0, L.z + 0.55 * L.nz);
  } else if (input.justPressed('Space')) {
    P.letGo();
    P.velocity.set(2.2 * L.nx, 1.5, 2.2 * L.nz);
  }
}

function hang(P: Player, grip: LadderGrip, up: number, dt: number): void {
  const { L } = grip;
  grip.y = clamp(grip.y + CLIMB_SPEED * up * dt, L.y0, L.y1);
  grip.ph += 3.2 * Math.abs(up) * dt;
  P.position.set(L.x + HANG * L.nx, grip.y, L.z + HANG * L.nz);
  P.velocity.set(0, 0, 0);
  P.crouch = MathUtils.damp(P.crouch, 0, 10, dt);
  P.climbBob = 0.035 * Math.sin(Math.PI * grip.ph);
  leaveGround(P);
}
