// pools.ts: blood that flows together on a floor. A pool is a few round lobes, one in the middle and others where blood
// came in from the side. It draws nothing by itself: it is painted again whenever it has grown by a pixel, and paint of
// this kind keeps the greater thickness, so that only its outline moves.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import { mark, UP } from './mark';

export interface BloodPool {
  x: number; // centre, m
  y: number;
  z: number;
  vol: number; // ml now
  volMax: number; // the most that it ever held: bodies that soak it up make it thinner, not smaller
  r: number; // m, how far its lobes reach
  born: number; // s, last fed
  fx: number; // unit vector, turns its outline
  fz: number;
  painted: number; // m, radius of the middle lobe when it was last painted
  paintT: number; // s, when that was
  rests: boolean; // spread out and painted; whoever changes it wakes it
  readonly lobes: PoolLobe[]; // the middle one first
}

export interface PoolLobe {
  readonly ox: number; // m from the centre: where its blood came in
  readonly oz: number;
  readonly share: number; // 0..1, weight
  r: number; // m
  seed: number;
}

const POOL_THICK = 0.0025; // m, of blood on a smooth floor
const MOST_POOLS = 320;
const LEVEL = 0.05; // m: what differs more in height lies on another floor
const SIDE = 0.62; // x the middle lobe's radius, to the centres of the others

export const SPOT = 6; // numbers for each pool: x, y, z, r, vol, born

/** What drops ask of all pools, in a row: hundreds a second look for theirs, and need another where there is none. */
export class PoolSpots {
  private readonly at = new Float32Array(SPOT * MOST_POOLS);
  private count = 0; // pools that it has

  /** Those of a list, from which some may have gone. */
  of(pools: readonly BloodPool[]): Float32Array {
    if (this.count !== pools.length) {
      this.count = pools.length;
      for (let i = 0; i < pools.length; i++) this.put(i, pools[i]);
    }
    return this.at;
  }

  put(i: number, { x, y, z, r, vol, born }: BloodPool): void {
    const { at } = this;
    const k = SPOT * i;
    at[k] = x;
    at[k + 1] = y;
    at[k + 2] = z;
    at[k + 3] = r;
    at[k + 4] = vol;
    at[k + 5] = born;
    if (i >= this.count) this.count = i + 1;
  }
}

/** Adds `vol` ml on a floor, to the nearest pool in reach or a new one. */
export function feedPool(fx: BloodFX, x: number, y: number, z: number, vol: number): BloodPool {
  const { pools, _spots } = fx;
  const spots = _spots.of(pools);
  const end = SPOT * pools.length;
  let found = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let k = 0; k < end; k += SPOT) {
    const reach = 1.15 * spots[k + 3] + 0.06;
    const dx = x - spots[k];
    const dz = z - spots[k + 2];
    if (Math.abs(dx) > reach || Math.abs(dz) > reach || Math.abs(y - spots[k + 1]) > LEVEL) continue;
    const d = Math.sqrt(dx * dx + dz * dz);
    if (d >= reach || d >= least) continue;
    least = d;
    found = k / SPOT;
  }
  const isNew = found < 0;
  if (isNew) found = addPool(fx, x, y, z);
  const pool = pools[found];
  if (!isNew && least > 0.55 * pool.r && pool.lobes.length < 7 && rnd() < 0.35) {
    pool.lobes.push({ ox: x - pool.x, oz: z - pool.z, share: 0.25, r: 0.005, seed: rnd() });
  }
  pool.vol += vol;
  pool.volMax = Math.max(pool.volMax, pool.vol);
  pool.born = fx.time;
  pool.rests = false;
  _spots.put(found, pool);
  return pool;
}

/** Returns which one it is. In a full store, where five pools a frame give way in a fight, it takes another's place. */
function addPool({ pools, time, _spots }: BloodFX, x: number, y: number, z: number): number {
  const isFull = pools.length === MOST_POOLS;
  const i = isFull ? leastWanted(_spots.of(pools), time) : pools.push(emptyPool()) - 1;
  const pool = pools[i];
  if (isFull) empty(pool);
  const middle = pool.lobes[0];
  const a = anyWay();
  pool.x = x;
  pool.y = y;
  pool.z = z;
  pool.r = 0.01;
  pool.born = time;
  pool.fx = Math.cos(a);
  pool.fz = Math.sin(a);
  middle.r = 0.005;
  middle.seed = rnd();
  return i;
}

const emptyPool = (): BloodPool => ({
  x: FRACTION,
  y: FRACTION,
  z: FRACTION,
  vol: FRACTION,
  volMax: FRACTION,
  r: FRACTION,
  born: FRACTION,
  fx: FRACTION,
  fz: FRACTION,
  painted: FRACTION,
  paintT: Number.NEGATIVE_INFINITY,
  rests: false,
  lobes: [{ ox: FRACTION, oz: FRACTION, share: 1, r: FRACTION, seed: FRACTION }],
});

function empty(pool: BloodPool): void {
  pool.vol = pool.volMax = pool.painted = 0;
  pool.paintT = Number.NEGATIVE_INFINITY;
  pool.lobes.length = 1;
}

const GROWS = 1e6; // ml: more than any pool holds

/**
 * The smallest of those that nobody bleeds into. The newest is always the smallest of all: behind the long trail of a
 * runner, no pool would ever gather where they fall.
 */
function leastWanted(spots: Float32Array, time: number): number {
  let least = 0;
  let lowest = Number.POSITIVE_INFINITY;
  for (let i = 0, k = 4; i < MOST_POOLS; i++, k += SPOT) {
    const worth = time - spots[k + 1] < FRESH ? spots[k] + GROWS : spots[k];
    if (worth >= lowest) continue;
    lowest = worth;
    least = i;
  }
  return least;
}

const TURNS = 4; // frames in which all pools have grown once: they take seconds
const SPECK = 3; // ml, 4 cm across: smaller ones ...
const SPECK_TURNS = 4; // ... grow only every fourth time

export function updatePools(fx: BloodFX, dt: number): void {
  fx._mergeT -= dt;
  if (fx._mergeT <= 0 && fx.pools.length > 1) mergePair(fx);
  const spots = fx._spots.of(fx.pools);
  const specksGrow = fx.frame % (SPECK_TURNS * TURNS) < TURNS;
  for (let i = fx.frame % TURNS; i < fx.pools.length; i += TURNS) {
    const isSpeck = spots[SPOT * i + 4] < SPECK;
    if (isSpeck && !specksGrow) continue;
    const pool = fx.pools[i];
    if (pool.rests) continue;
    const more = grow(pool, (isSpeck ? SPECK_TURNS : 1) * TURNS * dt);
    fx._spots.put(i, pool);
    if (isDue(pool, fx.time)) paintPool(fx, pool);
    pool.rests = more < SPREAD && fx.time - pool.born >= FRESH;
  }
}

// ---- two become one

const MERGE_EVERY = 0.5; // s

const PAIRS = 2000; // looked at in a frame: a full store has 51,000

/** The first two that overlap far enough. In a full store it takes some frames to find them. */
function mergePair(fx: BloodFX): void {
  const { pools } = fx;
  const spots = fx._spots.of(pools);
  for (let left = PAIRS; fx._mergeI < pools.length; fx._mergeI++) {
    if (left <= 0) return;
    left -= pools.length - fx._mergeI;
    if (mergeWith(pools, spots, fx._mergeI)) break;
  }
  fx._mergeI = 0;
  fx._mergeT = Math.max(-MERGE_EVERY, fx._mergeT) + MERGE_EVERY; // the search counts
}

/** With one that comes after pool i. */
function mergeWith(pools: BloodPool[], spots: Float32Array, i: number): boolean {
  const a = pools[i];
  const p = SPOT * i;
  for (let j = i + 1, q = p + SPOT; j < pools.length; j++, q += SPOT) {
    const reach = 0.75 * (spots[p + 3] + spots[q + 3]);
    const dx = spots[p] - spots[q];
    const dz = spots[p + 2] - spots[q + 2];
    if (dx * dx + dz * dz > reach * reach || Math.abs(spots[p + 1] - spots[q + 1]) > LEVEL) continue;
    const b = pools[j];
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
    const { x, z, r } = small;
    const { seed } = small.lobes[0];
    big.lobes.push({ ox: x - big.x, oz: z - big.z, share: small.vol / Math.max(0.001, vol), r, seed });
  }
  big.vol = vol;
  big.volMax = Math.max(big.volMax, vol);
  big.born = Math.max(big.born, small.born);
  big.rests = false;
}

// ---- growth

const SPREADS = 1.6; // 1/s
const M3_PER_ML = 1e-6;
const SPREAD = 3e-4; // m: less is no growth that anybody sees

/** Returns how far it still has to grow, m. */
function grow(pool: BloodPool, dt: number): number {
  const { lobes } = pool;
  const k = 1 - Math.exp(-SPREADS * dt);
  const held = Math.max(pool.vol, pool.volMax);
  const middle = lobes[0];
  const wanted = Math.sqrt((held * M3_PER_ML) / (POOL_THICK * Math.PI));
  let most = Math.abs(wanted - middle.r); // left to grow
  middle.r += (wanted - middle.r) * k;
  pool.r = middle.r;
  for (let i = 1; i < lobes.length; i++) {
    const lobe = lobes[i];
    const more = middle.r * (0.35 + 0.35 * Math.min(1, 2 * lobe.share)) - lobe.r;
    most = Math.max(most, Math.abs(more));
    lobe.r += more * k;
    pool.r = Math.max(pool.r, SIDE * middle.r + lobe.r);
  }
  return most;
}

// ---- paint

const PIXEL = 0.004; // m
const FRESH = 1.5; // s after the last drop
const KEEP_WET = 0.6; // s: paint that is renewed does not dry

function isDue({ lobes, painted, born, paintT }: BloodPool, time: number): boolean {
  return lobes[0].r >= painted + PIXEL || (time - born < FRESH && time - paintT > KEEP_WET);
}

const at = new Vector3();
const way = new Vector3();

function paintPool({ surf, time }: BloodFX, pool: BloodPool): void {
  const { x, y, z, lobes } = pool;
  const middle = lobes[0];
  pool.painted = middle.r;
  pool.paintT = time;
  at.x = x;
  at.y = y;
  at.z = z;
  const face = surf.faceOf(at, UP);
  if (face < 0) return;
  const thick = Math.min(2.6, 0.7 + 0.012 * Math.max(pool.vol, pool.volMax)); // mm
  for (let i = 0; i < lobes.length; i++) {
    const lobe = lobes[i];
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
