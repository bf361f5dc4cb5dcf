/*
 * Tests the grid by which creatures find their way, on small fields drawn in letters and on the
 * lab map. field() turns letters into a World with walls, pools and doors and puts a Nav on it;
 * walk() then plays frames, asking for a waypoint, stepping towards it and letting the world push
 * back. Other tests call path(), frame() or waypoint() directly, to pin down when a grid is laid
 * and a search is made. A Nav lays its grid at the first question, so a door unlocked before that
 * needs no notice, while a later change needs ready = false.
 */
import { expect, test, vi } from 'vitest';
import { beginFrame } from '../core/frame-time';
import { emptyCourse } from './course';
import { Nav, type NavWalker } from './nav';
import { World } from './world';

// A field drawn with one letter for each square metre: # wall, ~ pool, D closed door, the rest is free.
function field(...rows: string[]) {
  // One half serves both axes, so a field needs as many rows as letters in a row. With 12 rows,
  // the letter in column 3 of row 10 covers the square metre from x = -3, z = 4.
  const half = rows.length / 2;
  const tiles = (letter: string) =>
    rows.flatMap((row, j) =>
      [...row].flatMap((c, i) => (c === letter ? [{ x: i - half, z: j - half }] : [])),
    );
  const world = new World(null, null, {
    id: 'test',
    build(W) {
      W.half = half;
      for (const { x, z } of tiles('#')) W._box(x + 0.5, 1, z + 0.5, 1, 2, 1, 0xffffff);
      W.pools = tiles('~').map(({ x, z }) => ({ ...W.pool, x0: x, x1: x + 1, z0: z, z1: z + 1 }));
      return emptyCourse();
    },
  });
  const door = { locked: true };
  const doors = tiles('D');
  world.doors = {
    // True for a circle of radius r that touches the square of a door, while the flag is set.
    // Changing the flag alone does not reach a grid that is already laid.
    blocks: (x, z, r) =>
      door.locked && doors.some((d) => x > d.x - r && x < d.x + 1 + r && z > d.z - r && z < d.z + 1 + r),
    pushCircle: () => false,
    pushPlayer() {},
    groundAt: (_x, _z, _fromY, g) => g,
  };
  // The middle of the first tile with that letter. A field without an a or a b throws here.
  const spot = (letter: string) => ({ x: tiles(letter)[0].x + 0.5, z: tiles(letter)[0].z + 0.5 });
  return { world, door, nav: new Nav(world), a: spot('a'), b: spot('b') };
}

const ROOM = [
  '            ',
  '  ########  ',
  '  # b    #  ',
  '  #      #  ',
  '  ##D#####  ',
  '            ',
  '            ',
  '  ~~~~      ',
  '  ~~~~      ',
  '            ',
  '   a        ',
  '            ',
];

/**
 * Every waypoint() call in these tests writes to this one object, so its numbers must be copied
 * before the next call.
 */
const out = {
  x: 0,
  z: 0,
  set(x: number, _y: number, z: number) {
    out.x = x;
    out.z = z;
  },
};

/** Walks by the grid's advice at 1.5 m/s, and returns how far it went, or Infinity. */
function walk({ nav, world, a, b }: Pick<ReturnType<typeof field>, 'nav' | 'world' | 'a' | 'b'>): number {
  const walker = { time: 0, _nav: null };
  const p = { ...a, y: 0 };
  const step = 0.05;
  // Each turn is one frame: 0.05 m at 1.5 m/s puts the walker's clock on by 1/30 s. The count is
  // of steps taken, not of ground gained, so being held up makes the way longer.
  for (let way = 0; way < 100; way += step) {
    if (Math.hypot(b.x - p.x, b.z - p.z) < 0.3) return way;
    nav.frame();
    nav.waypoint(walker, p, b, out);
    const d = Math.hypot(out.x - p.x, out.z - p.z);
    p.x += ((out.x - p.x) / d) * step;
    p.z += ((out.z - p.z) / d) * step;
    walker.time += step / 1.5;
    world.pushCircle(p, 0.25, 0.3);
    expect(world.inHole(p.x, p.z)).toBe(false);
  }
  return Infinity;
}

test.each([
  {
    what: 'out of a dead end',
    rows: [
      '          ',
      '    b     ',
      '          ',
      '  ######  ',
      '  #    #  ',
      '  # a  #  ',
      '          ',
      '          ',
      '          ',
      '          ',
    ],
    atMost: 13,
  },
  {
    what: 'around a pool',
    rows: [
      '          ',
      '    b     ',
      '          ',
      '          ',
      '  ~~~~~   ',
      '  ~~~~~   ',
      '          ',
      '          ',
      '    a     ',
      '          ',
    ],
    atMost: 10.5,
  },
  {
    what: 'around crates that touch at their corners',
    rows: [
      '          ',
      '          ',
      '####  a   ',
      '    ##    ',
      '      ##  ',
      '    b     ',
      '          ',
      '          ',
      '          ',
      '          ',
    ],
    atMost: 9,
  },
])('a walker finds the way $what', ({ rows, atMost }) => {
  // A walk that never arrives gives Infinity and fails here too.
  expect(walk(field(...rows))).toBeLessThan(atMost);
});

test('a locked door is a wall until it is broken and the grid is told', () => {
  const map = field(...ROOM);
  const { nav, door, a, b } = map;
  expect(nav.path(a.x, a.z, b.x, b.z)).toBeNull();
  door.locked = false;
  // Without this the grid would keep the door as a wall; the frame() calls inside walk() lay the
  // new one.
  nav.ready = false;
  expect(walk(map)).toBeLessThan(11.5);
});

test('a reset scene has its first ways at once, without another look at the world', () => {
  const { nav, door, world, a, b } = field(...ROOM);
  const way = () => nav.path(a.x, a.z, b.x, b.z);
  // This first question also lays the grid that Nav keeps as that of the new scene, since no
  // change has been announced yet. forget() goes back to it below.
  expect(way()).toBeNull();
  door.locked = false;
  nav.ready = false;
  while (!nav.ready) nav.frame();
  expect(way()).not.toBeNull();
  door.locked = true;
  nav.forget();
  // Spied on only now, so that the looks needed for the two earlier grids do not count.
  const looks = vi.spyOn(world, 'blocked');
  expect(way()).toBeNull();
  expect(looks).not.toHaveBeenCalled();
});

test('a destination inside a wall or just off the field is reached as near as can be', () => {
  const { nav, a } = field(...ROOM);
  expect(nav.path(a.x, a.z, -3.5, -0.5)?.slice(-2)).toEqual([-3.5, -0.5]);
  expect(nav.path(a.x, a.z, 7, 0)?.slice(-2)).toEqual([7, 0]);
  expect(nav.path(a.x, a.z, 20, 0)).toBeNull();
  expect(nav.path(a.x, a.z, a.x + 0.1, a.z)).toEqual([a.x + 0.1, a.z]); // the same cell
});

test('who has left the ways through a door, to a place beyond them, is not led back in', () => {
  const { nav, world, door } = field(...ROOM);
  door.locked = false;
  world.walk = { x0: -3, x1: 3, z0: -4, z1: -2 }; // the room, without its doorway
  const wayFrom = (z: number) => nav.path(-1.5, z, -1.5, 0);
  expect(wayFrom(-3.5)).toEqual([-1.75, -2.75, -1.5, 0]);
  // From the doorway, b is 1.5 m away, but about 2.8 m from the cell where the ways end, so the
  // answer is b alone.
  expect(wayFrom(-1.5)).toEqual([-1.5, 0]);
});

test('who leans on a thin wall sets off on its own side of it', () => {
  // Moves the wall in small steps, because which cells it blocks depends on where it lies between
  // their borders.
  for (let at = 0; at < 0.5; at += 0.05) {
    const world = new World(null, null, {
      id: 'test',
      build(W) {
        W.half = 5;
        W._box(-1, 1, at, 8, 2, 0.1, 0xffffff);
        return emptyCourse();
      },
    });
    const nav = new Nav(world);
    for (const side of [-1, 1]) {
      // The destination is on the other side, so the way must go round the open end of the wall.
      // The second number of a path is the z of its first point.
      const [, first] = nav.path(0, at + 0.3 * side, 0, -4 * side) ?? [];
      expect(Math.sign(first - at), `${side} of ${at}`).toBe(side);
    }
  }
});

test('four searches a frame; the fifth creature heads straight on and searches in the next', () => {
  const { nav, door, a, b } = field(...ROOM);
  door.locked = false;
  const walkers: NavWalker[] = Array.from({ length: 5 }, () => ({ time: 1 }));
  // waypoint() returns the shared point, which is always truthy, so && goes on to copy its
  // numbers.
  const ask = () => walkers.map((w) => nav.waypoint(w, a, b, out) && [out.x, out.z]);
  const first = ask();
  expect(walkers.map((w) => !!w._nav)).toEqual([true, true, true, true, false]);
  expect(first[4]).toEqual([b.x, b.z]);
  nav.frame();
  expect(ask()[4]).toEqual(first[0]);
  // Four walkers still have fresh plans, so only the fifth takes from the new frame's budget of 4.
  expect(nav.budget).toBe(3);
});

test('where frames are always full, somebody who asks in every second one still gets to look for cover', () => {
  const { nav } = field(...ROOM);
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  beginFrame();
  clock.mockReturnValue(20);
  let looks = 0;
  // Frames 0 and 2 refuse the look, and each refusal is counted at the start of the next frame.
  // With two counted, frame 4 allows it, and the count starts again: looks come at 4, 10, 16 ...
  // 58, ten in all.
  for (let frame = 0; frame < 60; frame++) {
    nav.frame();
    if (frame % 2 || !nav.mayLook()) continue;
    nav.pay(nav.budget);
    looks++;
  }
  clock.mockReturnValue(Number.POSITIVE_INFINITY);
  beginFrame();
  clock.mockRestore();
  expect(looks).toBe(10);
});

test('a failed search is repeated only when 2.5 s are over or the destination moved', () => {
  const { nav, a, b } = field(...ROOM);
  const walker: NavWalker = { time: 0 };
  const searches = (time: number, x: number): number => {
    walker.time = time;
    nav.frame();
    nav.waypoint(walker, a, { x, z: b.z }, out);
    expect([out.x, out.z]).toEqual([x, b.z]);
    return 4 - nav.budget;
  };
  // At 2.4 s the plan is young enough and 0.7 m is within the allowed 0.8 m, so nothing is
  // searched. At 2.6 s its age is over 2.5 s; at 2.7 s the plan is new, but 0.9 m is too far.
  expect([searches(0, b.x), searches(2.4, b.x + 0.7), searches(2.6, b.x), searches(2.7, b.x + 0.9)]).toEqual([
    1, 0, 1, 1,
  ]);
  // In plain sight the plan is dropped.
  nav.waypoint(walker, a, { x: a.x + 2, z: a.z }, out);
  expect(walker._nav).toBeNull();
});

test('the open list grows when a search needs more room than it has', () => {
  const { nav, door, a, b } = field(...ROOM);
  door.locked = false;
  const way = nav.path(a.x, a.z, b.x, b.z);
  // Swapped only after the first path, because laying the grid allocates both arrays anew at full
  // size.
  nav.heap = new Int32Array(2);
  nav.hf = new Float32Array(2);
  expect(way).not.toBeNull();
  expect(nav.path(a.x, a.z, b.x, b.z)).toEqual(way);
});

test('a map can switch the grid off', () => {
  const { nav, a, b } = field(...ROOM);
  nav.off = true;
  nav.waypoint({}, a, b, out);
  expect([out.x, out.z, nav.ready]).toEqual([b.x, b.z, false]);
});

/**
 * Shared by the tests below, so that the big grid need not be laid for each place.
 */
const lab = new World(null);
const labNav = new Nav(lab);

test.each([
  { place: 'the office chair', b: { x: 14.6, z: 14 } },
  { place: 'the glass room', b: { x: -13, z: 14.5 } },
  { place: 'a school desk', b: { x: 10.4, z: -3 } },
  { place: 'the car park', b: { x: -22, z: 0 } },
  { place: 'the far side of the railway platform', b: { x: 0, z: 45 } },
  { place: 'the cover yard', b: { x: 33, z: -25 } },
])('on the lab, the way from the start to $place', ({ b }) => {
  const a = { x: 0, z: -9 };
  const straight = Math.hypot(b.x - a.x, b.z - a.z);
  // For the school desk, 12 m as the crow flies, this allows 20 m. The farthest place, at 54 m,
  // gets 83 m, still below the 100 m at which walk() gives up.
  expect(walk({ world: lab, nav: labNav, a, b })).toBeLessThan(straight * 1.5 + 2);
});

test('a door that is shot at without a pause keeps nobody from the new ways', () => {
  labNav.path(0, 0, 1, 0);
  const before = labNav.walk;
  for (let frame = 0; frame < 100; frame++) {
    // The lab's grid takes more than ten frames, so each one is outdated before it is done. It
    // must be put to use all the same, or no new one would ever arrive.
    if (frame % 10 === 0) labNav.ready = false;
    labNav.frame();
  }
  expect(labNav.walk).not.toBe(before);
});
