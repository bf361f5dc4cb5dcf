// drops.ts: burning fuel in the air. What it meets on its way, it sets alight: somebody, a vehicle, a door, the ground.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Particle } from '../../body/shape/body-def';
import { G } from '../../core/gravity';
import { setXYZ } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { type FirstHit, firstHit } from '../../world/first-hit';
import { isThere, lookInto } from './body-boxes';
import type { FireFX } from './fire-fx';
import { stickCar, stickDoor, stickMachine } from './hosts';
import { spill } from './patches';

export const MAXD = 400;

const DRAG = 0.35; // 1/s
const LASTS = 3; // s
const PIECE = 0.2; // m: a piece that lies beside somebody is met that much earlier
const OFF_WALL = 0.02; // m: on its face the ground below might be the wall's own top

const from = new Vector3();
const way = new Vector3(); // unit
const n = new Vector3();
let struck: Creature | null = null;
let part: Particle = 0;

/** Where all are in use, it takes the place of any of them. */
export function launchDrop(
  fire: FireFX,
  x: number,
  y: number,
  z: number,
  vx: number,
  vy: number,
  vz: number,
  fuel: number,
): void {
  const { dp, dv } = fire;
  const i = fire.dn < MAXD ? fire.dn++ : Math.floor(MAXD * Math.random());
  const o = 3 * i;
  dp[o] = x;
  dp[o + 1] = y;
  dp[o + 2] = z;
  dv[o] = vx;
  dv[o + 1] = vy;
  dv[o + 2] = vz;
  fire.dl[i] = 0;
  fire.dFuel[i] = fuel;
}

export function stepDrops(fire: FireFX, dt: number, creatures: readonly Creature[]): void {
  for (let i = 0; i < fire.dn; ) {
    if (fly(fire, i, dt, creatures)) i++;
    else remove(fire, i);
  }
}

/** The last one takes its slot. */
function remove(fire: FireFX, i: number): void {
  const { dp, dv, dl, dFuel } = fire;
  const last = --fire.dn;
  dp.copyWithin(3 * i, 3 * last, 3 * last + 3);
  dv.copyWithin(3 * i, 3 * last, 3 * last + 3);
  dl[i] = dl[last];
  dFuel[i] = dFuel[last];
}

/** False once it has landed or burnt out. */
function fly(fire: FireFX, i: number, dt: number, creatures: readonly Creature[]): boolean {
  const { game, dp, dv, dl } = fire;
  const o = 3 * i;
  dl[i] += dt;
  if (dl[i] > LASTS) return false;
  const keep = Math.exp(-DRAG * dt);
  dv[o] *= keep;
  dv[o + 1] = keep * dv[o + 1] - G * dt;
  dv[o + 2] *= keep;

  setXYZ(from, dp[o], dp[o + 1], dp[o + 2]);
  setXYZ(way, dv[o], dv[o + 1], dv[o + 2]);
  const reach = way.length() * dt;
  way.normalize();
  const hit = firstHit(game, from, way, reach);
  const solid = Math.min(hit.t, reach);
  const t = firstBody(creatures, solid);
  const fuel = fire.dFuel[i];
  if (meetsWater(fire, t, reach / dt, fuel)) return false;
  from.addScaledVector(way, t);
  if (struck) {
    lightBody(struck, part, fuel);
    return false;
  }
  if (hit.t <= reach) {
    strike(fire, hit, fuel);
    return false;
  }
  dp[o] = from.x;
  dp[o + 1] = from.y;
  dp[o + 2] = from.z;
  if (chance(40 * dt)) trail(fire, i);
  return true;
}

function trail({ flames, dv, dl }: FireFX, i: number): void {
  const o = 3 * i;
  flames.spawn(
    from.x,
    from.y,
    from.z,
    0.35 * dv[o],
    0.35 * dv[o + 1],
    0.35 * dv[o + 2],
    0.12 + 0.25 * dl[i],
    0.9,
    uniform(0.22, 0.37),
    1.1,
    1.5,
  );
}

/** Writes who is struck within `reach` m, and where; returns how far the drop comes. */
function firstBody(creatures: readonly Creature[], reach: number): number {
  const { x, y, z } = from;
  const x1 = x + reach * way.x;
  const y1 = y + reach * way.y;
  const z1 = z + reach * way.z;
  lookInto(
    Math.min(x, x1) - PIECE,
    Math.min(y, y1) - PIECE,
    Math.min(z, z1) - PIECE,
    Math.max(x, x1) + PIECE,
    Math.max(y, y1) + PIECE,
    Math.max(z, z1) + PIECE,
  );
  struck = null;
  let t = reach;
  for (let n = 0; n < creatures.length; n++) {
    if (!isThere(n)) continue;
    const pick = creatures[n].pick(from, way, t);
    if (!pick) continue;
    struck = creatures[n];
    part = pick.particle;
    t = pick.t;
  }
  return t;
}

/** `from` is where it strikes. */
function strike(fire: FireFX, { car, door, machine, normal }: Readonly<FirstHit>, fuel: number): void {
  n.copy(normal);
  if (machine) stickMachine(fire, machine, from, n, fuel);
  else if (car) stickCar(fire, from, way, fuel);
  else if (door) stickDoor(fire, from, way, fuel);
  else if (n.y > 0.7) fire.addPatch(from.x, from.y, from.z, 0, 1, 0, fuel);
  else runDown(fire, fuel);
}

/** Most of what strikes a wall runs down to its foot. */
function runDown(fire: FireFX, fuel: number): void {
  from.addScaledVector(n, OFF_WALL);
  spill(fire, from.x, from.y, from.z, 0.7 * fuel, n.x, n.z);
  fire.addPatch(from.x, from.y, from.z, n.x, n.y, n.z, 0.3 * fuel);
}

function lightBody(c: Creature, i: Particle, fuel: number): void {
  if (c.invuln) return;
  const part = c.rag.attached[i] ? nearerEnd(c, i) : i;
  c.ignite(part, 3 * fuel);
  c.marks.addHeat(part, 0.04);
  c.brain?.onTrauma(0.4);
}

/** A mid-shaft rides on its bone and never burns: the fire takes the end of the bone that is nearer to `from`. */
function nearerEnd({ def, rag: { x } }: Creature, mid: Particle): Particle {
  for (const bone of def.LONG_BONES) {
    if (bone.mid !== mid) continue;
    return squaredGap(x, bone.prox) < squaredGap(x, bone.dist) ? bone.prox : bone.dist;
  }
  return mid;
}

function squaredGap(x: Float32Array, i: Particle): number {
  const o = 3 * i;
  return (x[o] - from.x) ** 2 + (x[o + 1] - from.y) ** 2 + (x[o + 2] - from.z) ** 2;
}

/**
 * Within t m from `from`, burning fuel spreads on a pool as a burning film. What starts under water rises, put out.
 * True when it was one of them.
 */
function meetsWater(
  { game: { oil, water }, world }: FireFX,
  t: number,
  speed: number,
  fuel: number,
): boolean {
  const surface = world.pool.water;
  const end = from.y + t * way.y;
  if (end >= surface || !world.inHole(from.x + t * way.x, from.z + t * way.z)) return false;
  if (from.y <= surface) {
    const v = 0.2 * speed;
    oil.emit(from.x, end, from.z, v * way.x, v * way.y, v * way.z, 0.04 * fuel);
    return true;
  }
  const s = (surface - from.y) / way.y;
  const x = from.x + s * way.x;
  const z = from.z + s * way.z;
  oil.add(x, z, 0.04 * fuel, 0.15);
  oil.ignite(x, z, 0.12);
  water.ripple(x, z, 0.3);
  return true;
}
