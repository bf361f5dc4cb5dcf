// pools.ts: blood that flows together on a floor. A pool is a few round lobes, one in the middle and others where blood
// came in from the side. It draws nothing by itself: it is painted again whenever it has grown by a pixel, and paint of
// this kind keeps the greater thickness, so that only its outline moves.

import { FRACTION } from '../../core/maths';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import { mark, UP } from './mark';

export interface BloodPool {
  readonly x: number; // centre, m
  readonly y: number;
  readonly z: number;
  vol: number; // ml now
  volMax: number; // the most that it ever held: bodies that soak it up make it thinner, not smaller
  r: number; // m, how far its lobes reach
  born: number; // s, last fed
  readonly fx: number; // unit vector, turns its outline
  readonly fz: number;
  readonly seed: number;
  painted: number; // m, radius of the middle lobe when it was last painted
  paintT: number; // s, when that was
  readonly lobes: PoolLobe[]; // the middle one first
}

export interface PoolLobe {
  readonly ox: number; // m from the centre: where its blood came in
  readonly oz: number;
  readonly share: number; // 0..1, weight
  r: number; // m
  readonly seed: number;
}

const POOL_THICK = 0.0025; // m, of blood on a smooth floor
const MOST_POOLS = 320;
const LEVEL = 0.05; // m: what differs more in height lies on another floor
const SIDE = 0.62; // x the middle lobe's radius, to the centres of the others

/** Adds `vol` ml on a floor, to the nearest pool in reach or a new one. */
export function feedPool(fx: BloodFX, x: number, y: number, z: number, vol: number): BloodPool {
  let pool: BloodPool | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const p of fx.pools) {
    const reach = 1.15 * p.r + 0.06;
    const dx = x - p.x;
    const dz = z - p.z;
    if (Math.abs(dx) > reach || Math.abs(dz) > reach || Math.abs(y - p.y) > LEVEL) continue;
    const d = Math.sqrt(dx * dx + dz * dz);
    if (d >= reach || d >= least) continue;
    least = d;
    pool = p;
  }
  if (!pool) pool = addPool(fx, x, y, z);
  else if (least > 0.55 * pool.r && pool.lobes.length < 7 && rnd() < 0.35) {
    pool.lobes.push({ ox: x - pool.x, oz: z - pool.z, share: 0.25, r: 0.005, seed: rnd() });
  }
  pool.vol += vol;
  pool.volMax = Math.max(pool.volMax, pool.vol);
  pool.born = fx.time;
  return pool;
}

function addPool({ pools, time }: BloodFX, x: number, y: number, z: number): BloodPool {
  if (pools.length >= MOST_POOLS) pools.splice(leastWanted(pools, time), 1);
  const a = anyWay();
  const seed = rnd();
  const pool: BloodPool = {
    x,
    y,
    z,
    vol: FRACTION,
    volMax: FRACTION,
    r: 0.01,
    born: time,
    fx: Math.cos(a),
    fz: Math.sin(a),
    seed,
    painted: FRACTION,
    paintT: -1,
    lobes: [{ ox: FRACTION, oz: FRACTION, share: 1, r: 0.005, seed }],
  };
  pools.push(pool);
  return pool;
}

const GROWS = 1e6; // ml: more than any pool holds

/**
 * The smallest of those that nobody bleeds into. The newest is always the smallest of all: behind the long trail of a
 * runner, no pool would ever gather where they fall.
 */
function leastWanted(pools: readonly BloodPool[], time: number): number {
  let least = 0;
  let lowest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < pools.length; i++) {
    const { vol, born } = pools[i];
    const worth = time - born < FRESH ? vol + GROWS : vol;
    if (worth >= lowest) continue;
    lowest = worth;
    least = i;
  }
  return least;
}

export function updatePools(fx: BloodFX, dt: number): void {
  fx._mergeT -= dt;
  if (fx._mergeT <= 0 && fx.pools.length > 1) mergePair(fx);
  for (const pool of fx.pools) {
    grow(pool, dt);
    if (isDue(pool, fx.time)) paintPool(fx, pool);
  }
}

// ---- two become one

const MERGE_EVERY = 0.5; // s

const PAIRS = 2000; // looked at in a frame: a full store has 51,000

/** The first two that overlap far enough. In a full store it takes some frames to find them. */
function mergePair(fx: BloodFX): void {
  const { pools } = fx;
  for (let left = PAIRS; fx._mergeI < pools.length; fx._mergeI++) {
    if (left <= 0) return;
    left -= pools.length - fx._mergeI;
    if (mergeWith(pools, fx._mergeI)) break;
  }
  fx._mergeI = 0;
  fx._mergeT = Math.max(-MERGE_EVERY, fx._mergeT) + MERGE_EVERY; // the search counts
}

/** With one that comes after pool i. */
function mergeWith(pools: BloodPool[], i: number): boolean {
  const a = pools[i];
  for (let j = i + 1; j < pools.length; j++) {
    const b = pools[j];
    const reach = 0.75 * (a.r + b.r);
    const dx = a.x - b.x;
    const dz = a.z - b.z;
    if (dx * dx + dz * dz > reach * reach || Math.abs(a.y - b.y) > LEVEL) continue;
    const bIsBigger = b.vol > a.vol;
    swallow(bIsBigger ? b : a, bIsBigger ? a : b);
    pools.splice(bIsBigger ? i : j, 1);
    return true;
  }
  return false;
}

function swallow(big: BloodPool, small: BloodPool): void {
  const vol = big.vol + small.vol;
  if (big.lobes.length < 8) {
    const { x, z, r, seed } = small;
    big.lobes.push({ ox: x - big.x, oz: z - big.z, share: small.vol / Math.max(0.001, vol), r, seed });
  }
  big.vol = vol;
  big.volMax = Math.max(big.volMax, vol);
  big.born = Math.max(big.born, small.born);
}

// ---- growth

const SPREADS = 1.6; // 1/s
const M3_PER_ML = 1e-6;

function grow(pool: BloodPool, dt: number): void {
  const k = Math.min(1, SPREADS * dt);
  const [middle] = pool.lobes;
  const area = (Math.max(pool.vol, pool.volMax) * M3_PER_ML) / POOL_THICK;
  middle.r += (Math.sqrt(area / Math.PI) - middle.r) * k;
  pool.r = middle.r;
  for (let i = 1; i < pool.lobes.length; i++) {
    const lobe = pool.lobes[i];
    lobe.r += (middle.r * (0.35 + 0.35 * Math.min(1, 2 * lobe.share)) - lobe.r) * k;
    pool.r = Math.max(pool.r, SIDE * middle.r + lobe.r);
  }
}

// ---- paint

const PIXEL = 0.004; // m
const FRESH = 1.5; // s after the last drop
const KEEP_WET = 0.6; // s: paint that is renewed does not dry

function isDue({ lobes, painted, born, paintT }: BloodPool, time: number): boolean {
  return lobes[0].r >= painted + PIXEL || (time - born < FRESH && time - paintT > KEEP_WET);
}

const at = { x: 0, y: 0, z: 0 };
const way = { x: 1, y: 0, z: 0 };

function paintPool({ surf, time }: BloodFX, pool: BloodPool): void {
  const { x, y, z, lobes } = pool;
  const [middle] = lobes;
  pool.painted = middle.r;
  pool.paintT = time;
  const face = surf.faceAt(x, y, z, 0, 1, 0);
  if (face < 0) return;
  const thick = Math.min(2.6, 0.7 + 0.012 * Math.max(pool.vol, pool.volMax)); // mm
  at.y = y;
  for (const lobe of lobes) {
    const off = Math.sqrt(lobe.ox ** 2 + lobe.oz ** 2);
    const isMiddle = lobe === middle;
    way.x = isMiddle ? pool.fx : lobe.ox;
    way.z = isMiddle ? pool.fz : lobe.oz;
    const far = off > 0 ? (SIDE * middle.r) / off : 0;
    at.x = x + far * lobe.ox;
    at.z = z + far * lobe.oz;
    mark(surf, face, BR.POOL, at, UP, way, lobe.r, lobe.r, isMiddle ? thick : 0.95 * thick, lobe.seed);
  }
}
