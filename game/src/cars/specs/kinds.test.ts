/*
 * Holds the finished specs of the three kinds against known numbers and points. Window frames are
 * checked for place and direction, then door zones are probed with points on the body, then seats
 * and crash zones. The specs are only read, so the tests don't depend on each other's order.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { glassSpecs, zoneAt } from '../zones';
import { beltOf, SPECS } from './kinds';

describe('windows', () => {
  test.each([
    { kind: 'sedan', windows: 6, cuts: undefined, belt: 1, o: [0, 1.2285, 0.78], out: [0, 0.8187, 0.5743] },
    { kind: 'ev', windows: 8, cuts: undefined, belt: 1.07, o: [0, 1.3075, 0.75], out: [0, 0.8512, 0.5249] },
    { kind: 'bus', windows: 22, cuts: 20, belt: 0.6, o: [0, 1.86, 6], out: [0, 0, 1] },
  ] as const)('of a $kind look outwards, the windscreen first', ({ kind, windows, cuts, belt, o, out }) => {
    const spec = SPECS[kind];
    expect(spec.windows).toHaveLength(windows);
    expect(spec.cuts?.length).toBe(cuts);
    expect(beltOf(spec)).toBeCloseTo(belt);
    const [screen] = spec.windows;
    expect(screen.o.distanceTo(new Vector3(...o))).toBeLessThan(0.001);
    expect(screen.Z.distanceTo(new Vector3(...out))).toBeLessThan(0.001);
    for (const { o: at, X, Y, Z } of spec.windows) {
      // 1 only for a right-handed frame of perpendicular unit axes; a mirrored one would give -1.
      expect(X.clone().cross(Y).dot(Z)).toBeCloseTo(1);
      if (Math.abs(Z.x) > 0.5) expect(Math.sign(Z.x)).toBe(Math.sign(at.x));
    }
    expect(glassSpecs(spec)[0].w).toBeCloseTo(screen.u1 - screen.u0 + 0.04);
  });
});

test('each part of a body belongs to its door, and the mirror to none', () => {
  // Lists every door that claims the point, so a single id also proves that no two zones overlap
  // there.
  const at = (kind: 'sedan' | 'ev' | 'bus', x: number, y: number, z: number, inner = false) =>
    SPECS[kind].doors.filter((door) => door.zone(x, y, z, inner)).map(({ id }) => id);
  expect(at('sedan', 0.9, 0.8, 0.4)).toEqual([1]);
  expect(at('sedan', -0.9, 0.8, -0.6)).toEqual([4]);
  expect(at('sedan', 0.9, 0.8, -0.18)).toEqual([]); // the pillar between them
  expect(at('sedan', 0.92, 0.975, 0.93)).toEqual([]);
  // Inside parts must lie beyond 0.755 m to go with the door; as an outer part, the same point
  // would belong to door 1.
  expect(at('sedan', 0.7, 0.8, 0.4, true)).toEqual([]);
  expect(at('ev', -0.95, 1, -0.8)).toEqual([4]);
  expect(at('bus', -1.27, 1.5, 5)).toEqual([1]);
  expect(SPECS.ev.doorRegions.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6]);
  expect(SPECS.ev.doors.flatMap(({ id2 }) => id2 ?? [])).toEqual([5, 6]);
  expect(SPECS.bus.doorRegions).toEqual([]);
  // The last four of the 22 windows are the door leaves' panes, so adding a side window shifts
  // these numbers.
  expect(SPECS.bus.doors.map(({ win }) => win[0])).toEqual([18, 19, 20, 21]);
});

test('the driver sits on the left', () => {
  for (const { seats } of Object.values(SPECS)) {
    const drivers = seats.filter(({ driver }) => driver);
    expect(drivers).toHaveLength(1);
    expect(drivers[0].x).toBeGreaterThan(0.3);
  }
  // 16 seats on the left, 12 on the right and 5 on the bench come before it.
  expect(SPECS.bus.seats[33].driver).toBe(true);
});

test.each([
  { at: [0.92, 0.3, 1.3], is: 'tire' },
  { at: [0, 0.4, 2.1], is: 'bumper' },
  { at: [0, 1.25, 0.8], is: 'glass' },
  { at: [0, 0.85, 1.6], is: 'panel' },
] as const)('at $at a sedan has a $is', ({ at: [x, y, z], is }) => {
  expect(zoneAt(SPECS.sedan, x, y, z)).toBe(is);
});
