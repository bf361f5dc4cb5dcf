/*
 * Builds the highway once, with its navigation grid, and checks the finished world by asking it
 * for collisions, ground heights and walking connections. All tests read the same world and grid,
 * so none of them may change either.
 */
import { expect, test } from 'vitest';
import { Nav } from '../../nav';
import { World } from '../../world';
import { highway } from './highway';

const W = new World(null, null, highway);
const nav = new Nav(W);
nav._build();

test('people get from the paths beside the road onto its hard shoulders, and no further than the fog', () => {
  for (const side of [-1, 1]) {
    for (const x of [13.6, 24]) {
      for (const z of [-149, 149])
        expect(nav.joined(24 * side, 0, x * side, z), `to ${x * side}, ${z}`).toBe(true);
    }
  }
  expect(W.blocked(24, 151, 0.3) && W.blocked(-24, -151, 0.3)).toBe(true);
});

/** Whether somebody of that width walks straight from one side of x to the other. */
const opens = (x: number, z: number) => [-0.3, 0, 0.3].every((dx) => !W.blocked(x + dx, z, 0.3));

test('fences and guard rails open at four gates only', () => {
  for (const side of [-1, 1]) {
    // 22 is the fence and 15.45 the guard rail; a gate counts only if both are open at the same z.
    for (const z of [-75, -18, 18, 75]) expect(opens(22 * side, z) && opens(15.45 * side, z)).toBe(true);
    for (const z of [-149, -60, -15, 0, 40, 100]) {
      expect(opens(22 * side, z) || opens(15.45 * side, z), `at ${side}, ${z}`).toBe(false);
    }
  }
});

test('two stairs lead to the footbridge in steps, and a bus passes below it', () => {
  for (const side of [-1, 1]) {
    let y = 0;
    for (let out = 11; out > 1; out -= 0.1) {
      // Looking no more than 0.35 m above the height reached so far makes the walk climb tread by
      // tread, instead of finding the deck at once.
      const next = W.groundAt(24.5 * side, -side * out, y + 0.35);
      expect(next - y, `${out} m beside the middle`).toBeLessThan(0.21);
      y = next;
    }
    expect(y).toBe(6);
  }
  // Looking from 4.5 m leaves out the deck at 6 m, so 0 means that nothing lower stands over these
  // lanes.
  for (const x of [-10.2, -3, 3, 10.2]) expect(W.groundAt(x, 0, 4.5)).toBe(0);
});

test('every vehicle waits out of sight, at the place that the traffic knows', () => {
  const { cars, highway: spec } = W.course;
  expect(spec?.pool.map(({ index, home }) => [cars[index].x, cars[index].z].join() === home.join())).toEqual(
    Array(18).fill(true),
  );
  for (const { x } of cars) expect(x).toBeGreaterThan(38);
});
