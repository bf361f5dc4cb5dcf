// climb-swim.ts: what replaces walking on a ladder and in deep water, and the scripted move that lifts the
// player onto a bank or off a ladder's top.

import { MathUtils, Vector3 } from 'three';
import type { Input } from '../core/input';
import { S } from '../core/settings';
import type { Ladder, Pool } from '../world/course';
import { STEP } from './collision';
import type { ClimbMove, LadderGrip, Player } from './player';

const { clamp, damp, smoothstep } = MathUtils;

const CLIMB_SPEED = 1.45; // m/s
const HANG = 0.32; // m from the ladder to the climber's axis
const STEP_OFF = 0.7; // s from a ladder's top onto its platform

const SWIM_SPEED = 1.7; // m/s
const DEEP = 1.3; // m of water in which the player begins to swim,
const SHALLOW = 1.15; // and in which the feet find the bottom again
const AFLOAT = 0.5; // m over the bottom: swims whatever the depth
const EYE_OVER_WATER = 0.08; // m
const HIGHEST_BANK = 2; // m over the water
const BANK_AHEAD = [0.3, 0.55, 0.85] as const; // m

const way = new Vector3(); // scratch: a unit direction over the ground

// ---- ladders

export function ladderGrab(P: Player, input: Input): boolean {
  if (P.onLadder) return true;
  if (!P.onGround) return false;
  const ahead = Number(input.down('KeyW')) - Number(input.down('KeyS'));
  const fx = -Math.sin(P.yaw);
  const fz = -Math.cos(P.yaw);
  for (const L of P.world.ladders) {
    const facing = fx * L.nx + fz * L.nz; // 1 looks away from the ladder
    if (input.down('KeyW') && atFoot(P, L) && -facing > 0.64) {
      P.onLadder = { L, y: P.position.y, ph: 0 };
    } else if (atTop(P, L) && ahead * facing > 0.6) {
      P.onLadder = { L, y: L.y1 - 0.35, ph: 0 };
      P.yaw = Math.atan2(L.nx, L.nz);
    } else continue;
    return true;
  }
  return false;
}

function atFoot({ position: p }: Player, L: Ladder): boolean {
  return Math.abs(p.y - L.y0) < 0.35 && Math.hypot(p.x - L.x - 0.38 * L.nx, p.z - L.z - 0.38 * L.nz) < 0.6;
}

function atTop({ position: p }: Player, L: Ladder): boolean {
  return Math.abs(p.y - L.y1) < 0.3 && Math.hypot(p.x - L.tx, p.z - L.tz) < 0.7;
}

export function ladderStep(P: Player, dt: number, input: Input): void {
  const grip = P.onLadder;
  if (!grip) return;
  const { L } = grip;
  const up = Number(input.down('KeyW')) - Number(input.down('KeyS'));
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
  P.crouch = damp(P.crouch, 0, 10, dt);
  P.climbBob = 0.035 * Math.sin(Math.PI * grip.ph);
  leaveGround(P);
}

// ---- the scripted move

function startClimb(P: Player, x1: number, y1: number, z1: number, T: number): void {
  const { x, y, z } = P.position;
  P._climb = { x0: x, y0: y, z0: z, x1, y1, z1, t: 0, T };
  P.velocity.set(0, 0, 0);
}

/** The body rises first and steps forward at the end, bent low. */
export function advanceClimb(P: Player, c: ClimbMove, dt: number): void {
  c.t = Math.min(1, c.t + dt / c.T);
  const up = smoothstep(c.t, 0, 0.75);
  const ahead = smoothstep(c.t, 0.45, 1);
  P.position.set(c.x0 + (c.x1 - c.x0) * ahead, c.y0 + (c.y1 - c.y0) * up, c.z0 + (c.z1 - c.z0) * ahead);
  P.velocity.set(0, 0, 0);
  P.crouch = Math.max(P.crouch, 0.8 * Math.sin(Math.PI * c.t));
  leaveGround(P);
  if (c.t < 1) return;
  P.onGround = true;
  P._climb = null;
}

/** Moves without collision leave no ceiling behind: a stale one would press the player down later. */
function leaveGround(P: Player): void {
  P.onGround = false;
  P._lowCeil = false;
  P._prevHead = null;
}

// ---- water

/** Swimming starts deeper than it ends, so that treading at the boundary does not flicker. */
export function swimming(P: Player): boolean {
  const { position: p, world } = P;
  const pool = world.poolAt(p.x, p.z);
  P._pool = pool;
  if (!pool || p.y >= pool.water - 0.5) {
    P._swim = false;
    return false;
  }
  const ground = world.groundAt(p.x, p.z, p.y + STEP);
  const depth = pool.water - Math.max(ground, pool.floor);
  P._swim = depth > (P._swim ? SHALLOW : DEEP) || p.y > ground + AFLOAT;
  return P._swim;
}

export function wade({ position: p, world }: Player): number {
  const pool = world.poolAt(p.x, p.z);
  return pool ? clamp((pool.water - p.y) / DEEP, 0, 1) : 0;
}

/** `wish` is the unit direction that the movement keys ask for, or zero. */
export function swim(P: Player, dt: number, input: Input, wish: Vector3, crouching: boolean): void {
  const pool = P._pool;
  if (!pool) return;
  const floatY = pool.water - S.player.eyeHeight + EYE_OVER_WATER;
  stroke(P, dt, input, wish, crouching, floatY);
  if (climbOut(P, pool, floatY, input, wish)) P._swim = false;
  else holdInPool(P, pool);
  leaveGround(P);
}

function stroke(
  P: Player,
  dt: number,
  input: Input,
  wish: Vector3,
  crouching: boolean,
  floatY: number,
): void {
  const { position: p, velocity: v } = P;
  let rise = 2.2 * (floatY - p.y);
  if (input.down('Space')) rise = 1.6;
  if (crouching) rise = -1.3;
  v.x = damp(v.x, wish.x * SWIM_SPEED, 3, dt);
  v.z = damp(v.z, wish.z * SWIM_SPEED, 3, dt);
  v.y += (rise - v.y) * Math.min(1, 3 * dt);
  p.addScaledVector(v, dt);
}

/** Finds a bank by its actual surfaces, so that piers and quay walls in the water can be climbed too. */
function climbOut(P: Player, { water }: Pool, floatY: number, input: Input, wish: Vector3): boolean {
  const { position: p, world } = P;
  const { radius: r } = S.player;
  if (wish.x || wish.z) way.copy(wish);
  else if (input.down('Space')) way.set(-Math.sin(P.yaw), 0, -Math.cos(P.yaw));
  else return false;
  if (p.y <= floatY - 1) return false;
  for (const d of BANK_AHEAD) {
    const x = p.x + way.x * d;
    const z = p.z + way.z * d;
    const top = world.groundAt(x, z, water + HIGHEST_BANK);
    // The bottom or a ramp: the player swims on and stands up by walking.
    if (top < water - 0.3 || top > water + HIGHEST_BANK || top < p.y + 0.6) continue;
    if (!P._roomAt(x, top, z, r / 2)) return false;
    const lx = x + way.x * (r + 0.2);
    const lz = z + way.z * (r + 0.2);
    if (Math.abs(world.groundAt(lx, lz, top + 0.1) - top) > 0.15) return false;
    if (!P._roomAt(lx, top, lz, r)) return false;
    startClimb(P, lx, top, lz, 0.6 + Math.min(0.6, 0.35 * (top - p.y)));
    return true;
  }
  return false;
}

/** The pool's walls, blocks in the water, its bottom, and sunken vehicles. */
function holdInPool(P: Player, pool: Pool): void {
  const { position: p, velocity: v, world } = P;
  const { radius: r, height } = S.player;
  p.x = clamp(p.x, pool.x0 + r, pool.x1 - r);
  p.z = clamp(p.z, pool.z0 + r, pool.z1 - r);
  P._pushBoxes(p, r, p.y + STEP, p.y + height);
  const bottom = Math.max(pool.floor, world.groundAt(p.x, p.z, p.y + STEP));
  if (p.y < bottom) {
    p.y = bottom;
    v.y = Math.max(0, v.y);
  }
  world.movers.pushPlayer(p, v, r, height, 0);
}
