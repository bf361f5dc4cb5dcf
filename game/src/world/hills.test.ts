/*
 * Builds small worlds from boxes and checks where people can stand and walk in them. The same
 * corners give both the boxes of the world and the heights from which its hills are read. One
 * world with a plateau, a ramp, a crate and a hut serves the table and the path test, which only
 * question it; the last test builds its own.
 */
import { expect, test } from 'vitest';
import { emptyCourse } from './course';
import { floorAt, groundUnder } from './floor';
import { Hills } from './hills';
import { Nav } from './nav';
import { World } from './world';

type Corners = readonly [x0: number, y0: number, z0: number, x1: number, y1: number, z1: number];

function world(boxes: readonly Corners[], half = 12): World {
  return new World(null, null, {
    id: 'test',
    build(W) {
      W.half = half;
      for (const [x0, y0, z0, x1, y1, z1] of boxes) {
        W._box((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2, x1 - x0, y1 - y0, z1 - z0, 0xffffff);
      }
      W.hills = Hills.under(boxes.flat(), half);
      return emptyCourse();
    },
  });
}

/** A plateau of 2 m in the north, a ramp of 5 cm steps up to it, a crate on top, a hut with a roof below. */
const PLATEAU: Corners = [-10, 0, 2, 10, 2, 10];
/**
 * The steps overlap and all end at z = 2, so the highest one over a point counts: at z = 0.125
 * that is i = 21, 1.1 m. Points 0.25 m apart along the ramp differ by 0.15 m at most, well under
 * the 0.32 m that makes an edge.
 */
const RAMP = Array.from({ length: 40 }, (_, i): Corners => [-1, 0, 2 - 0.1 * (40 - i), 1, 0.05 * (i + 1), 2]);
const CRATE: Corners = [4, 2, 5, 5, 3, 6];
/**
 * Walls 0.1 m thick fall between the height points, which lie at -8.125 and -7.875 on either side
 * of the first ones, so they leave no trace in the heights.
 */
const WALLS: Corners[] = [
  [-8, 0, -8, -4, 2.5, -7.9],
  [-8, 0, -8, -7.9, 2.5, -4],
  [-4.1, 0, -8, -4, 2.5, -4],
  [-8, 0, -4.1, -6.5, 2.5, -4],
  [-5.5, 0, -4.1, -4, 2.5, -4],
  [-8, 2.5, -8, -4, 2.6, -4],
];
const W = world([PLATEAU, ...RAMP, CRATE, ...WALLS]);

test.each([
  { what: 'the floor', at: [8, -8], ground: 0, blocked: false },
  { what: 'the plateau', at: [-6, 6], ground: 2, blocked: false },
  { what: 'half-way up the ramp', at: [0, 0], ground: 1, blocked: false },
  { what: 'the edge of the plateau', at: [-6, 2.1], ground: 2, blocked: true },
  { what: 'the ground before it', at: [-6, 1.9], ground: 0, blocked: true },
  { what: 'beside the ramp', at: [1.2, 1], ground: 0, blocked: true },
  { what: 'under a crate', at: [4.5, 5.5], ground: 2, blocked: true },
  { what: 'inside the hut', at: [-6, -6], ground: 0, blocked: false },
  { what: 'a wall of the hut', at: [-7.95, -6], ground: 0, blocked: true },
])('$what', ({ at: [x, z], ground, blocked }) => {
  expect(floorAt(W, x, z)).toBeCloseTo(ground, 0);
  expect(W.blocked(x, z, 0.3)).toBe(blocked);
});

test('people are put on top of a hill, and find their way up by the ramp alone', () => {
  expect(groundUnder(W, -6, 6)).toBe(2);
  const nav = new Nav(W);
  const way = nav.path(-8, 0, -8, 6);
  // The path is a flat list of x and z in turn, so x stands at the even places. Without a path
  // `past` is undefined, which fails as well.
  const past = way?.some((x, i) => i % 2 === 0 && Math.abs(x) < 1 && Math.abs(way[i + 1]) < 3);
  expect(past).toBe(true);
  expect(nav.joined(-8, 0, -6, -6)).toBe(true); // through the hut's doorway
});

test('a map whose boxes all stand about on the floor is flat', () => {
  // The slab's 36 m2 are enough for ground, but it rises 0.1 m, less than the 0.25 m allowed on a
  // flat map. The roof's 16 m2 stay below the 20 m2 that ground needs.
  expect(world([CRATE, ...WALLS, [-3, 0, -3, 3, 0.1, 3]]).hills).toBeNull();
});
