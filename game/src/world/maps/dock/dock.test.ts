/*
 * Measures the finished dock to check that its parts fit together for walkers, cars, containers
 * and the sea. One world is built when the module loads and is shared by the tests, which ask it
 * for ground heights, rays and blocked places. A ray that meets nothing answers infinity, so an
 * expected minimum is also met by open space, while an expected maximum demands that something is
 * hit.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Nav } from '../../nav';
import { World } from '../../world';
import { dock } from './dock';
import { CRANE } from './portal';
import { BED, PIER, SHORE } from './site';

const W = new World(null, null, dock);
const { course } = W;
const normal = new Vector3();

/** Height of the sea's bottom, or of what stands on it. */
const bottom = (x: number, z: number) => W.groundAt(x, z, 0.1);

// `step` is the most that the bottom may fall within 0.1 m: 0.051 is a slope of about one in two,
// 0.401 of about four in one.
test.each([
  { way: 'over the beach', z: 30, x: [0, 42], step: 0.051 },
  { way: 'from the beach to the deep', z: 35, x: [42, 99], step: 0.401 },
  { way: 'along the pier', z: 20.4, x: [8, 99], step: 0.401 },
])('the sea gets deeper without a cliff $way', ({ z, x, step }) => {
  for (let at = x[0]; at < x[1]; at += 0.1) {
    // Positive where the bottom falls, so the lower limit below allows a rise of 2 cm.
    const down = bottom(at, z) - bottom(at + 0.1, z);
    expect(down, `at ${at}`).toBeLessThan(step);
    expect(down).toBeGreaterThan(-0.021); // onto the sand
  }
  expect(bottom(x[1], z)).toBeLessThan(-3.5);
});

test('north of the pier its foot meets the harbour floor', () => {
  // Precision 0 accepts anything less than 0.5 m from BED.
  for (let x = 56; x < 99; x++) expect(bottom(x, PIER.z[1] + 0.5)).toBeCloseTo(BED, 0);
  for (let z = 20.5; z < 40; z += 0.1)
    expect(Math.abs(bottom(58, z) - bottom(58, z + 0.1))).toBeLessThan(0.41);
});

test('nobody leaves by land, and nothing leaves by sea', () => {
  for (const { x, y, z } of [{ x: -15, y: 0, z: -12 }, { x: -12, y: 0, z: 34 }, course.spawn!]) {
    for (const up of [0.5, 2, 3.5]) {
      for (let a = 0; a < 360; a += 0.7) {
        const [dx, dz] = [Math.sin(a), Math.cos(a)];
        expect(W.raycast(x, y + up, z, dx, 0, dz, 200, normal), `from ${x}, ${z} at ${a}`).toBeLessThan(200);
      }
    }
  }
  // The western wall is at x -36, six metres from the start, and has to be there even at a height
  // of 7.5 m.
  expect(W.raycast(-30, 7.5, -20, -1, 0, 0, 20, normal)).toBeCloseTo(6); // over which a car with thrusters hops
});

test('people reach every part of the land, the guard house too, and stay out of the water', () => {
  const nav = new Nav(W);
  nav._build();
  for (const [x, z] of [
    ...course.plan!.map(({ x, z }) => [x, z]),
    [-27, 18],
    [-7, -6],
    [4, 30],
    [-10, -20],
  ]) {
    expect(W.blocked(x, z, 0.3), `at ${x}, ${z}`).toBe(false);
    expect(nav.joined(-15, -12, x, z), `to ${x}, ${z}`).toBe(true);
  }
  for (const [x, z] of [
    [10, 30],
    [20, 17],
    [20, -10],
  ])
    expect(W.blocked(x, z, 0.3)).toBe(true);
});

test('stairs lead up to the deck in steps that one walks', () => {
  // Carried from one flight to the next: the second climb starts at the height where the first
  // ended, so their order matters.
  let y = 0;
  const climb = (x: number, from: number, to: number): void => {
    const way = Math.sign(to - from);
    for (let z = from; way * (to - z) > 0; z += 0.05 * way) {
      // Looks from only 0.25 m above the last height, so that a flight or deck overhead isn't
      // taken for the next step.
      const next = W.groundAt(x, z, y + 0.25);
      expect(Math.abs(next - y), `at ${x}, ${z}`).toBeLessThan(0.21);
      expect(W.raycast(x, next + 0.05, z, 0, 1, 0, 1.9, normal), `over ${x}, ${z}`).toBeGreaterThan(1.85);
      y = next;
    }
  };
  climb(-2, -10.5, -3.5);
  climb(-0.85, -3.5, -10.4);
  expect(y).toBeCloseTo(CRANE.deckY, 3);
  const [, dx, dy, dz] = course.places!.find(([id]) => id === 'cranedeck')!;
  expect(W.groundAt(dx, dz, dy + 0.1)).toBeCloseTo(CRANE.deckY, 3);
  expect(W.raycast(dx, dy + 0.5, dz, 1, 0, 0, 1.5, normal)).toBe(Number.POSITIVE_INFINITY); // through its railing
});

test('containers stand free of everything, where the boom reaches them', () => {
  // Filled anew for each container: only as many entries as `boxesIn` returns belong to the
  // current one, and the rest may be left from an earlier one.
  const near = new Int32Array(256);
  expect(course.containers).toHaveLength(18);
  for (const { kind, x, y = 0, z } of course.containers ?? []) {
    const away = Math.hypot(x - CRANE.x, z - CRANE.z);
    expect(away).toBeGreaterThan(7);
    expect(away).toBeLessThan(33);
    const [hx, hz] = [kind === 'c40' ? 6.15 : 3.1, 1.4];
    const touched = [...near.subarray(0, W.boxesIn(x - hx, z - hz, x + hx, z + hz, near))].filter((i) => {
      const { min, max } = W._boxList[i];
      // A box that `boxesIn` finds counts only if it reaches into the container's outline, and
      // then only within 1.2 m above or below y.
      const besides = min[0] > x + hx || max[0] < x - hx || min[2] > z + hz || max[2] < z - hz;
      return !besides && max[1] > y - 1.2 && min[1] < y + 1.2;
    });
    expect(touched, `at ${x}, ${z}`).toEqual([]);
  }
});

test('a car gets out of the hall and through under the crane', () => {
  for (const { x, z, kind } of course.cars) {
    const wide = kind === 'moto' ? 0.5 : 1;
    // Two rays along the car's sides stand for its width: 1 m from its middle, or 0.5 m for a
    // moto.
    for (const side of [-wide, wide])
      expect(W.raycast(x, 0.6, z + side, 1, 0, 0, 20, normal)).toBeGreaterThan(15);
  }
  for (const x of [1.1, 6.7])
    expect(W.raycast(x, 1, -20, 0, 0, 1, 30, normal)).toBe(Number.POSITIVE_INFINITY);
  // Straight up from 4 m inland: whatever hangs there must be more than 5 m above the start.
  expect(W.raycast(SHORE - 4, 0.5, -11.6, 0, 1, 0, 20, normal)).toBeGreaterThan(5);
});
