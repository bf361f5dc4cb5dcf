/*
 * Tests how spilled blood gathers into pools, spreads, merges and makes room in a full store. Each
 * test starts with a fresh trial world holding one table, feeds millilitres through `_feedPool`
 * and lets frames pass. It then compares the state in `fx.pools` with the marks recorded in
 * `painted`.
 */
import { beforeEach, expect, test } from 'vitest';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { type Painted, pass, trialBlood } from './trial';

const TABLE = [3, 0.35, 0, 1, 0.7, 1] as const;

let fx: BloodFX;
let painted: Painted[];

beforeEach(() => {
  ({ fx, painted } = trialBlood([TABLE]));
});

test.each([
  { ml: 100, r: 0.113 },
  { ml: 1000, r: 0.357 },
])('$ml ml spread to $r m, and are painted as they grow', ({ ml, r }) => {
  fx._feedPool(0, 0, 0, ml);
  pass(fx, 1);
  const early = fx.pools[0].r;
  pass(fx, 5);
  expect(fx.pools[0].r).toBeCloseTo(r, 3);
  expect(early).toBeLessThan(0.9 * r);
  const last = painted.findLast(({ type }) => type === BR.POOL);
  expect(last?.long).toBeGreaterThan(r - 0.005);
  painted.length = 0;
  pass(fx, 5);
  expect(painted).toEqual([]); // now it dries
  fx.pools[0].vol /= 2; // bodies soak it up
  pass(fx, 5);
  expect(fx.pools[0].r).toBeCloseTo(r, 3);
  fx._feedPool(0, 0, 0, 4 * ml); // it has come to rest, and wakes
  pass(fx, 5);
  expect(fx.pools[0].r).toBeGreaterThan(1.9 * r);
  expect(painted.findLast(({ type }) => type === BR.POOL)?.long).toBeGreaterThan(1.9 * r);
});

test('blood that comes in from the side bulges a pool, and neighbours flow together', () => {
  const pool = fx._feedPool(0, 0, 0, 200);
  pass(fx, 3);
  for (let n = 0; n < 40; n++) fx._feedPool(0.15, 0, 0, 5);
  pass(fx, 3);
  expect(pool.lobes.length).toBeGreaterThan(1);
  expect(pool.r).toBeGreaterThan(1.1 * pool.lobes[0].r);

  // Just outside the first pool's reach of 1.15 r + 0.06, about 0.355 m, so a second pool starts.
  // The next 600 ml widen the first until it swallows this one.
  const other = fx._feedPool(0.36, 0, 0, 300);
  expect(fx.pools).toHaveLength(2);
  fx._feedPool(0, 0, 0, 600);
  pass(fx, 4);
  expect(fx.pools).toEqual([pool]);
  expect(pool.vol).toBeCloseTo(1000 + other.vol);
});

test('each height has its own pools; of too many the smallest goes, never one that is bled into', () => {
  fx._feedPool(3, 0, 0, 5);
  fx._feedPool(3, 0.7, 0, 5);
  expect(fx.pools.map(({ y }) => y)).toEqual([0, 0.7]);
  fx._feedPool(-45, 0, 0, 1);
  // With the three before, these make 321 for 320 places: the last takes that of the smallest, 1
  // ml at x = -45.
  for (let n = 0; n < 318; n++) fx._feedPool(-20 + (n % 40), 0, 5 + Math.floor(n / 40), 2);
  expect(fx.pools).toHaveLength(320);
  expect(fx.pools.some(({ x }) => x === -45)).toBe(false);
  // Longer than the 1.5 s for which a fed pool is protected, so the drops below displace old pools
  // and not each other.
  pass(fx, 2);
  for (let n = 0; n < 200; n++) fx._feedPool(-45, 0, n % 2, 0.05); // drop by drop, at two places in turn
  expect(fx.pools).toHaveLength(320);
  expect(fx.pools.filter(({ x }) => x === -45).map(({ vol }) => vol.toFixed(2))).toEqual(['5.00', '5.00']);
});

test('in a full store a new pool is round and painted until it has spread, whatever lay elsewhere before', () => {
  for (let n = 0; n < 320; n++) {
    const [x, z] = [-20 + (n % 40), 5 + Math.floor(n / 40)];
    for (let k = 0; k < 30; k++) fx._feedPool(x + 0.002 * k, 0, z, 1);
  }
  pass(fx, 3);
  painted.length = 0;
  // 25 ml spread to 0.056 m, less than the 0.062 m of the 30 ml pool replaced; a painted radius
  // left from that one would hold back the later paint.
  const pool = fx._feedPool(-45, 0, 0, 25);
  expect(pool.lobes).toHaveLength(1);
  pass(fx, 5);
  expect(painted.findLast(({ p }) => p.x === -45)?.long).toBeGreaterThan(pool.r - 0.005);
});
