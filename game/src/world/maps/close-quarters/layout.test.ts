/*
 * Rolls random houses and checks that people can walk, see and lay things in them as the layout
 * promises. Four of the five tests build a world from a rolled layout with `worldOf`, then ask it,
 * or the `Nav` made from it, about points taken from that same layout. The furniture test needs no
 * world and hands plain rectangles to `areJoined`. Houses differ from run to run, so the walking
 * tests take many, and their messages say which house failed.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { emptyCourse } from '../../course';
import { Kit } from '../../kit';
import { Nav } from '../../nav';
import { SignAtlas } from '../../street/sign-atlas';
import { World } from '../../world';
import { buildCover } from './cover';
import { type Layout, rollLayout } from './layout';
import { Plywood } from './plywood';
import { hallAround } from './site';
import { buildWalls } from './walls';
import { areJoined } from './ways';

const CHAIR = 0.475; // m: its box is as high as its back

/** The house alone: its hall takes ten times as long. */
function worldOf(house: Layout): World {
  return new World(null, null, {
    id: 'house',
    build(W) {
      const kits = { things: new Kit(), marked: new Kit(), plywood: new Plywood(), signs: new SignAtlas() };
      const site = { W, house, hall: hallAround(house), ...kits };
      buildWalls(site);
      buildCover(site);
      return emptyCourse();
    },
  });
}

test('200 houses: from the front door people get to both sides of every doorway, whatever stands in the rooms', () => {
  const cutOff: string[] = [];
  for (let n = 0; n < 200; n++) {
    const house = rollLayout();
    const nav = new Nav(worldOf(house));
    const front = { x: house.entryX, z: house.z0 - 2 };
    for (const { axis, c, holes } of house.walls) {
      for (const { a, b, kind, sill } of holes) {
        // Windows and half-high openings have a sill above 0, so nobody walks through them.
        if (sill > 0) continue;
        const u = (a + b) / 2;
        for (const side of [-0.7, 0.7]) {
          const [x, z] = axis === 'x' ? [u, c + side] : [c + side, u];
          if (!nav.joined(front.x, front.z, x, z, 1)) cutOff.push(`${kind} of house ${n}`);
        }
      }
    }
  }
  expect(cutOff).toEqual([]);
});

test('40 houses: no way from room to room leads through a wall', () => {
  for (let n = 0; n < 40; n++) {
    const house = rollLayout();
    const W = worldOf(house);
    const nav = new Nav(W);
    const middles = house.rooms.map(({ x0, x1, z0, z1 }) => new Vector3((x0 + x1) / 2, 0, (z0 + z1) / 2));
    // A middle on which furniture stands can be neither start nor goal, so it is left out.
    const rooms = middles.filter(({ x, z }) => !W.blocked(x, z, 0.3));
    for (const from of rooms) {
      for (const to of rooms) {
        // Where no path is found the list holds the start alone, and `wallOn` returns '' for it.
        // Whether places are joined is for the test above.
        const way = nav.path(from.x, from.z, to.x, to.z) ?? [];
        expect(wallOn(W, [from.x, from.z, ...way]), `house ${n}`).toBe('');
      }
    }
  }
});

/** Where a way (x, z, x, z ...) meets something solid. */
function wallOn(W: World, way: readonly number[]): string {
  for (let k = 2; k < way.length; k += 2) {
    const [ax, az, bx, bz] = way.slice(k - 2);
    // Samples lie at most 0.04 m apart: a stretch of 1 m gets 25. The end is left out, as the next
    // stretch starts there.
    const steps = Math.ceil(Math.hypot(bx - ax, bz - az) / 0.04);
    for (let s = 0; s < steps; s++) {
      const [x, z] = [ax + ((bx - ax) * s) / steps, az + ((bz - az) * s) / steps];
      if (W.blocked(x, z, 0.03)) return `${x.toFixed(2)}, ${z.toFixed(2)}`;
    }
  }
  return '';
}

test.each([
  { gap: 0.5, joined: false },
  { gap: 1.2, joined: true },
])('furniture across a room that leaves $gap m', ({ gap, joined }) => {
  // The room is 5 m wide. A gap of 0.5 m ends the row at x = 2, one of 1.2 m at x = 1.3, both
  // against the east wall.
  const room = { x0: -2.5, x1: 2.5, z0: 2, z1: 7 };
  const row = { x0: -2.5, x1: 2.5 - gap, z0: 4, z1: 4.8 };
  const wall = { x0: 2.5, x1: 2.6, z0: 2, z1: 7 };
  expect(areJoined(room, [row, wall], { x: 0, z: 2.7 }, [{ x: 0, z: 7 }])).toBe(joined);
});

test('things can be laid on every spot, and it names its room', () => {
  for (let n = 0; n < 10; n++) {
    const house = rollLayout();
    const W = worldOf(house);
    for (const { x, y, z, hx, hz, room } of house.spots) {
      const { x0, x1, z0, z1 } = house.rooms[room];
      expect([x - hx > x0, x + hx < x1, z - hz > z0, z + hz < z1]).toEqual([true, true, true, true]);
      for (const dx of [-hx, hx]) {
        // Probed at two corners of the spot. Chairs are excepted by exact height, since their box
        // reaches above the seat.
        const top = W.groundAt(x + dx, z + hz, 1.2);
        if (y !== CHAIR) expect(Math.abs(top - y), `${y} m`).toBeLessThan(0.03);
      }
    }
  }
});

test('people see through a glazed window, and nobody gets through it', () => {
  const house = rollLayout();
  const window = house.walls.flatMap(({ axis, c, holes }) =>
    holes.filter(({ glazed }) => glazed).map(({ a, b }) => ({ axis, c, u: (a + b) / 2 })),
  )[0];
  const W = worldOf(house);
  const [from, along] =
    window.axis === 'x'
      ? [
          [window.u, window.c - 0.4],
          [0, 1],
        ]
      : [
          [window.c - 0.4, window.u],
          [1, 0],
        ];
  // At 1.4 m the ray passes between the sill at 1 m and the top at 1.95 m. It starts 0.4 m before
  // the wall's line, so 0.39 means the pane stops it 1 cm short of that line.
  const ray = [from[0], 1.4, from[1], along[0], 0, along[1], 0.8, new Vector3()] as const;
  expect(W.look(...ray)).toBe(Number.POSITIVE_INFINITY);
  expect(W.raycast(...ray)).toBeCloseTo(0.39);
});
