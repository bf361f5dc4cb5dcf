// flight.ts: one step of everything in the air: it falls, is slowed, and ends at the first thing that it meets.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { DROP, FL } from '../../body/health/fluids';
import { STAIN, type StainType } from '../../body/skin/marks';
import { pull } from '../../core/gravity';
import { setXYZ } from '../../core/maths';
import type { Mover } from '../../world/movers';
import { SHARE } from '../../world/rays';
import { meetWorld } from '../open-air';
import type { BloodFX } from './blood-fx';
import { type Drops, isShown } from './drops';
import { land, landing } from './landing';
import { BITS, firstOf, markNear, metreAt, newMetres } from './near';
import { findMovers, landOnMover, meetMovers, met, moversNear, STEP } from './on-movers';

const ON_BODY = -1;
const LOWEST = -1; // m: below it a drop is forgotten

const normal = new Vector3(); // of what the drop at hand meets
/** Of its step: see `meetMovers`. Numbers travel here: as arguments the engine would allocate them. */
const way = new Float64Array(8);

export function simulate(fx: BloodFX, dt: number, creatures: readonly Creature[]): void {
  const { drops } = fx;
  if (drops.n > 0) {
    findBodies(creatures);
    findMovers(fx, dt);
    fall(drops, dt);
  }
  for (let i = 0; i < drops.n; ) {
    if (fly(fx, i, dt, creatures)) i++;
    else drops.remove(i);
  }
  fx.pMesh?.show(drops);
}

/** False when drop i has ended. */
function fly(fx: BloodFX, i: number, dt: number, creatures: readonly Creature[]): boolean {
  const { drops, world } = fx;
  if (drops.kind[i] === DROP.DUST) return drift(fx, i, dt);
  if (!isShown(drops.kind[i])) return false;
  const { pos, life } = drops;
  aim(drops, i, dt);
  if (fx.water && fallsInWater(fx, i)) return false;
  meetWorld(world, way, normal);
  way[STEP] = dt;
  let mover: Mover | null = null;
  const movers = moversNear[metreAt(way[0], way[2])];
  if (movers !== 0 && meetMovers(way, movers)) {
    mover = met.mover;
    normal.copy(met.normal);
  }
  // Even behind a wall: a body that leans on it takes the drop
  if (stainsBody(drops, i, creatures)) way[SHARE] = ON_BODY;
  const t = way[SHARE];
  if (t > 1 && life[i] > 0 && way[4] >= LOWEST) {
    pos[3 * i] = way[3];
    pos[3 * i + 1] = way[4];
    pos[3 * i + 2] = way[5];
    return true;
  }
  if (t >= 0 && t <= 1) leaveMark(fx, i, mover);
  return false;
}

const DUST_ASKS = 4; // frames

/** The same for a grain of dust. It leaves nothing, and may vanish some frames before the wall that it flies into. */
function drift({ drops, world }: BloodFX, i: number, dt: number): boolean {
  const { pos, vel, life, free } = drops;
  if (free[i] === 0) {
    aim(drops, i, DUST_ASKS * dt);
    meetWorld(world, way, normal);
    if (way[SHARE] <= 1) return false;
    free[i] = DUST_ASKS;
  }
  free[i]--;
  for (let k = 3 * i; k < 3 * i + 3; k++) pos[k] += vel[k] * dt;
  return life[i] > 0 && pos[3 * i + 1] >= LOWEST;
}

/** Writes where it flies in dt to `way`. */
function aim({ pos, vel }: Drops, i: number, dt: number): void {
  for (let a = 0, k = 3 * i; a < 3; a++, k++) {
    way[a] = pos[k];
    way[a + 3] = pos[k] + vel[k] * dt;
  }
}

const DUST_DRAG = 3.2; // 1/s
const DUST_FALLS = 0.15; // share of gravity

/** Ages all of them, and gives them their new speeds. */
function fall({ n, vel, size, life, kind }: Drops, dt: number): void {
  const gain = pull() * dt; // m/s
  for (let i = 0, k = 0; i < n; i++, k += 3) {
    const dust = kind[i] === DROP.DUST;
    const drag = dust ? DUST_DRAG : 0.25 + 0.0008 / size[i]; // 1/s: small drops soon lose their speed
    const keep = 1 / (1 + drag * dt);
    life[i] -= dt;
    vel[k] *= keep;
    vel[k + 1] = vel[k + 1] * keep - (dust ? DUST_FALLS * gain : gain);
    vel[k + 2] *= keep;
  }
}

// ---- what it may meet

function fallsInWater({ world, water, drops }: BloodFX, i: number): boolean {
  const level = world.pool.water;
  if (way[4] >= level || !world.inHole(way[3], way[5])) return false;
  if (way[1] >= level) water?.ripple(way[3], way[5], 0.05 + 20 * drops.size[i]);
  if (drops.kind[i] < DROP.VOMIT) water?.blood(way[3], way[4], way[5], drops.vol[i]);
  return true;
}

const SKIN = 1.15; // x the particles' radius

let boxes = new Float32Array(6 * 32); // around each body with all its pieces, m: low and high corner
let bodyCount = 0;
const bodiesNear = newMetres();

function findBodies(creatures: readonly Creature[]): void {
  bodyCount = creatures.length;
  bodiesNear.fill(0);
  if (boxes.length < 6 * bodyCount) boxes = new Float32Array(12 * bodyCount);
  for (let c = 0; c < bodyCount; c++) {
    const b = 6 * c;
    measure(creatures[c], b);
    const x0 = Math.floor(boxes[b]);
    const z0 = Math.floor(boxes[b + 2]);
    markNear(bodiesNear, c, x0, z0, Math.floor(boxes[b + 3]), Math.floor(boxes[b + 5]));
  }
}

function measure({ rag: { x }, def: { RADIUS } }: Creature, b: number): void {
  let x0 = Number.POSITIVE_INFINITY;
  let y0 = x0;
  let z0 = x0;
  let x1 = Number.NEGATIVE_INFINITY;
  let y1 = x1;
  let z1 = x1;
  for (let p = 0, k = 0; p < RADIUS.length; p++, k += 3) {
    const r = SKIN * RADIUS[p];
    x0 = Math.min(x0, x[k] - r);
    y0 = Math.min(y0, x[k + 1] - r);
    z0 = Math.min(z0, x[k + 2] - r);
    x1 = Math.max(x1, x[k] + r);
    y1 = Math.max(y1, x[k + 1] + r);
    z1 = Math.max(z1, x[k + 2] + r);
  }
  boxes[b] = x0;
  boxes[b + 1] = y0;
  boxes[b + 2] = z0;
  boxes[b + 3] = x1;
  boxes[b + 4] = y1;
  boxes[b + 5] = z1;
}

/** Stains the first body that the drop has come to touch, bar the one that it comes from. */
function stainsBody(drops: Drops, i: number, creatures: readonly Creature[]): boolean {
  const x = way[3];
  const y = way[4];
  const z = way[5];
  const own = drops.own[i] - 1;
  for (let left = bodiesNear[metreAt(x, z)]; left !== 0; left &= left - 1) {
    for (let c = firstOf(left); c < bodyCount; c += BITS) {
      const b = 6 * c;
      if (x < boxes[b] || x > boxes[b + 3] || z < boxes[b + 2] || z > boxes[b + 5]) continue;
      if (y < boxes[b + 1] || y > boxes[b + 4]) continue;
      if (creatures[c].id === own || !touches(creatures[c])) continue;
      stainBody(drops, i, creatures[c]);
      return true;
    }
  }
  return false;
}

function stainBody({ vol, kind }: Drops, i: number, c: Creature): void {
  const r = Math.min(0.06, 0.012 + 0.02 * Math.cbrt(vol[i]));
  const bone = c.nearestBone(way[3], way[4], way[5]);
  c.marks.stainWorld(bone, way[3], way[4], way[5], r, Math.min(1, 0.35 + vol[i]), STAINS[kind[i]]);
}

/** How each kind marks the skin. */
const STAINS: Record<number, StainType> = {
  [DROP.BLOOD]: STAIN.BLOOD,
  [DROP.ARTERIAL]: STAIN.BLOOD,
  [DROP.VOMIT]: STAIN.VOMIT,
  [DROP.URINE]: STAIN.URINE,
  [DROP.BLOODY_VOMIT]: STAIN.BLOODY_VOMIT,
};

function touches({ rag: { x, attached }, def: { NP, RADIUS } }: Creature): boolean {
  for (let p = 0; p < NP; p++) {
    if (attached[p]) continue;
    const dx = way[3] - x[3 * p];
    const dy = way[4] - x[3 * p + 1];
    const dz = way[5] - x[3 * p + 2];
    const r = SKIN * RADIUS[p];
    if (dx * dx + dy * dy + dz * dz < r * r) return true;
  }
  return false;
}

// ---- what it leaves

/** Which puddle each kind that is not blood runs into. */
const PUDDLES: Record<number, number> = {
  [DROP.VOMIT]: FL.VOMIT,
  [DROP.URINE]: FL.URINE,
  [DROP.BLOODY_VOMIT]: FL.BVOMIT,
};

/** Where the step in `way` ended. */
function leaveMark(fx: BloodFX, i: number, mover: Mover | null): void {
  const t = way[SHARE];
  const { vel, size, vol, kind } = fx.drops;
  const x = way[0] + t * (way[3] - way[0]);
  const y = way[1] + t * (way[4] - way[1]);
  const z = way[2] + t * (way[5] - way[2]);
  const puddle = PUDDLES[kind[i]];
  if (puddle !== undefined) {
    fx.excreta?.add(x, y, z, puddle, vol[i]);
    return;
  }
  setXYZ(landing.at, x, y, z);
  landing.n.copy(normal);
  setXYZ(landing.v, vel[3 * i], vel[3 * i + 1], vel[3 * i + 2]);
  landing.size = size[i];
  landing.vol = vol[i];
  landing.arterial = kind[i] === DROP.ARTERIAL;
  if (mover) landOnMover(fx);
  else land(fx);
}
