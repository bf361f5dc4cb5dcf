// swimming.ts: the player in deep water: afloat, diving, and out again over a bank.

import { MathUtils, Vector3 } from 'three';
import type { Input } from '../core/input';
import { clamp, clamp01 } from '../core/maths';
import { S } from '../core/settings';
import type { Pool } from '../world/course';
import { STEP } from '../world/floor';
import { leaveGround, startClimb } from './climb-move';
import { heightOf, radiusOf } from './collision';
import type { Player } from './player';

const { damp } = MathUtils;

const SWIM_SPEED = 1.7; // m/s
const DEEP = 1.3; // m of water in which the player begins to swim,
const SHALLOW = 1.15; // and in which the feet find the bottom again
const AFLOAT = 0.5; // m over the bottom: swims whatever the depth
const WADES = 0.5; // m of water in which everybody walks
const ASHORE = 0.6; // m over the feet: what is lower is walked onto
const EYE_OVER_WATER = 0.08; // m
const BUOYANCY = 2.2; // 1/s: speed upwards for each metre under the floating height
const STRETCH = 0.25; // m by which a swimmer who strives upwards comes out of the water
const HIGHEST_BANK = 2; // m over the water
const BANK_AHEAD = [0.3, 0.55, 0.85] as const; // m

const way = new Vector3(); // scratch: a unit direction over the ground

/** x: the small float and swim in less water. Giants lie in it like everybody else, or no bank would be in their reach. */
const size = (): number => Math.min(1, S.debug.playerSize);

/** Swimming starts deeper than it ends, so that treading at the boundary does not flicker. */
export function swimming(P: Player): boolean {
  const { position: p, world } = P;
  const pool = world.poolAt(p.x, p.z);
  P._pool = pool;
  if (!pool || p.y >= pool.water - WADES * size()) {
    P._swim = false;
    return false;
  }
  const ground = world.groundAt(p.x, p.z, p.y + STEP);
  const depth = pool.water - Math.max(ground, pool.floor);
  P._swim = depth > (P._swim ? SHALLOW : DEEP) * size() || p.y > ground + AFLOAT * size();
  return P._swim;
}

export function wade({ position: p, world }: Player): number {
  const pool = world.poolAt(p.x, p.z);
  return pool ? clamp01((pool.water - p.y) / (DEEP * size())) : 0;
}

/** `wish` is the unit direction that the movement keys ask for, or zero. */
export function swim(P: Player, dt: number, input: Input, wish: Vector3, crouching: boolean): void {
  const pool = P._pool;
  if (!pool) return;
  P._size = Math.min(P._size, 1);
  const floatY = pool.water - S.player.eyeHeight * size() + EYE_OVER_WATER;
  const sunk = floatY - P.position.y; // m
  let rise = BUOYANCY * sunk; // m/s
  if (input.down('Space')) rise = Math.min(1.6, BUOYANCY * (sunk + STRETCH * size())); // nobody hovers over the water
  if (crouching) rise = -1.3;
  stroke(P, dt, wish, rise);
  if (climbOut(P, pool, floatY, input, wish)) P._swim = false;
  else holdInPool(P, pool);
  leaveGround(P);
}

function stroke({ position: p, velocity: v }: Player, dt: number, wish: Vector3, rise: number): void {
  v.x = damp(v.x, wish.x * SWIM_SPEED, 3, dt);
  v.z = damp(v.z, wish.z * SWIM_SPEED, 3, dt);
  v.y += (rise - v.y) * Math.min(1, 3 * dt);
  p.addScaledVector(v, dt);
}

const ONTO = 0.2; // m
const ASIDE = [0, 0.35, -0.35, 0.7, -0.7]; // m: past a bollard on the edge

/** Whether somebody gets over the edge there, and stands behind it. */
function hasRoom(P: Player, x: number, top: number, z: number): boolean {
  const r = radiusOf(P);
  const lx = x + way.x * (r + ONTO);
  const lz = z + way.z * (r + ONTO);
  if (Math.abs(P.world.groundAt(lx, lz, top + 0.1) - top) > 0.15) return false;
  return P._roomAt(x, top, z, r / 2) && P._roomAt(lx, top, lz, r);
}

/** Finds a bank by its actual surfaces, so that piers and quay walls in the water can be climbed too. */
function climbOut(P: Player, { water }: Pool, floatY: number, input: Input, wish: Vector3): boolean {
  const { position: p, world } = P;
  const r = radiusOf(P);
  if (wish.x || wish.z) way.copy(wish);
  else if (input.down('Space')) way.set(-Math.sin(P.yaw), 0, -Math.cos(P.yaw));
  else return false;
  if (p.y <= floatY - 1) return false;
  for (const d of BANK_AHEAD) {
    const x = p.x + way.x * d;
    const z = p.z + way.z * d;
    const top = world.groundAt(x, z, water + HIGHEST_BANK);
    // The bottom or a ramp: the player swims on and stands up by walking.
    if (top < water - 0.3 || top > water + HIGHEST_BANK || top < p.y + ASHORE * size()) continue;
    const aside = ASIDE.find((m) => hasRoom(P, x + m * way.z, top, z - m * way.x));
    if (aside === undefined) return false;
    const lx = x + way.x * (r + ONTO) + aside * way.z;
    const lz = z + way.z * (r + ONTO) - aside * way.x;
    startClimb(P, lx, top, lz, 0.6 + Math.min(0.6, 0.35 * (top - p.y)));
    return true;
  }
  return false;
}

/** The pool's walls, blocks in the water, its bottom, and sunken vehicles. */
function holdInPool(P: Player, pool: Pool): void {
  const { position: p, velocity: v, world } = P;
  const r = radiusOf(P);
  const height = heightOf(P);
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
