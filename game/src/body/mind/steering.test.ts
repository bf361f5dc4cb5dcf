/*
 * Checks how people find their way: round walls, vehicles and each other, down stairs, out of
 * tight spots, and what they do when there is no way. Most tests steer a person by a script that
 * asks for the same destination frame after frame, and judge by the time of arrival and by what a
 * callback saw on the way. Others steer just once and read the wanted velocity, or send single
 * rays at cars and boxes. Boxes are given as centre and size, in the order x, y, z.
 */
import { Vector3 } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { addCar, roadHub, roll } from '../../cars/trial';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import { Hills } from '../../world/hills';
import { noteWhereabouts } from '../creature/whereabouts';
import type { TrialBox } from '../ragdoll/trial';
import { inCar, obstacleRay, standOutsideCar } from './obstacles';
import { addMind, live, type Minded, mindHub } from './trial';
import { parkedCar } from './trial-car';

/** Too low to hide behind, too high to step over. */
const CELL: TrialBox[] = [
  [12, 0.4, 1, 2.4, 0.8, 0.2],
  [12, 0.4, -1, 2.4, 0.8, 0.2],
  [13.1, 0.4, 0, 0.2, 0.8, 2],
  [10.9, 0.4, 0, 0.2, 0.8, 2],
];

/** Walks to (x, z) until it is there, or for that many seconds. Returns the time, s. */
function walk(
  game: Game,
  { h, b }: Minded,
  x: number,
  z: number,
  seconds: number,
  each?: (dest: Vector3) => void,
  speed = 1.4, // m/s
): number {
  // The callback gets this very vector, so a test can move the destination while the person walks.
  const dest = new Vector3(x, 0, z);
  let arrived = Number.POSITIVE_INFINITY;
  h.script = () => {
    // Only the first arrival counts: from then on `arrived` is no longer above `seconds`. It is
    // read from the person's own clock and not from the start of the call, so the person should be
    // newly added. Without an arrival the result stays infinite and fails every upper bound.
    if (b._steer(dest, speed) && arrived > seconds) arrived = h.time;
    return true;
  };
  // Runs for the full time even after the arrival, so the callback also sees the frames that
  // follow.
  live(game, seconds, () => each?.(dest));
  return arrived;
}

/**
 * Outside an upright rectangle as soon as one axis is outside; it fits only cars that stand square
 * to the axes.
 */
const clearOf = (h: Minded['h'], car: { x: number; z: number; hw: number; hl: number }): boolean =>
  Math.abs(h.loco.root.x - car.x) > car.hw || Math.abs(h.loco.root.z - car.z) > car.hl;

describe('a walk', () => {
  test('leads round a wall, though four others find no place to run to', () => {
    const game = mindHub([[0, 1.25, 3, 5, 2.5, 0.3], ...CELL]);
    // Four people, one in each quarter of the cell. Whoever looks for cover pays with the whole
    // nav budget of the game, so if they looked in every frame, little would be left for the
    // walker.
    const trapped = [11.6, 12.4].flatMap((x) => [-0.4, 0.4].map((z) => addMind(game, { x, z })));
    for (const { b } of trapped) b.onNearMiss(new Vector3(12, 1.5, -6), 0.2);
    const looks = vi.spyOn(trapped[0].b, '_pickCover');
    live(game, 0.6); // all four look around
    const who = addMind(game);
    let cowers = 0; // frames of the first of them
    let astray = 0; // frames in which it heads for the wall
    const time = walk(game, who, 0, 6, 12, () => {
      // The wall is straight ahead, so a way round it needs a sideways part from the start. Less
      // than that means the walker has no route yet.
      if (who.h.time < 1 && Math.abs(who.h.want.x) < 0.2) astray++;
      if (trapped[0].h.state === 'cower') cowers++;
    });
    expect(time).toBeLessThan(9);
    expect(astray).toBeLessThan(3);
    // After a look without result a person waits 0.5 s for the next, and cowers for seconds in
    // between; 12 s in every frame would give 720.
    expect(looks.mock.calls.length).toBeLessThan(20); // not in every frame
    expect(cowers).toBeGreaterThan(5 * 60);
  });

  test.each([0, 4.6])('leads round a parked bus, from %d m beside its middle, to somebody who paces', (x) => {
    const game = mindHub([]);
    // A parked car stretched to 10 m; the quarter turn lays it across the way, from x = -5 to 5.
    const spec = { ...parkedCar(0, 0).spec, len: 10 };
    game.cars.push(parkedCar(0, 4, Math.PI / 2, { spec }));
    const who = addMind(game, { x });
    let touched = false;
    const time = walk(game, who, x, 8, 16, (dest) => {
      // Swings about x once in 9 s. From x = 0 it goes from -5 to 5, so the shorter way round
      // changes ends while the person walks; from 4.6 it stays between 4.2 and 5.
      dest.x = x + (5 - x) * Math.sin(0.7 * who.h.time);
      // Half the length and half the width of the bus, each with 0.1 m to spare.
      if (!clearOf(who.h, { x: 0, z: 4, hw: 5.1, hl: 1.1 })) touched = true;
    });
    expect(time).toBeLessThan(14); // without turning back
    expect(touched).toBe(false);
  });

  test('leads round the roof of a bus that lies on its side', () => {
    const game = roadHub([]);
    const car = addCar(game, 'bus');
    const { wid, len, y1 } = car.spec;
    car.roll = Math.PI / 2;
    // On its side, half the width is the height of the middle above the ground.
    car.pos.y = wid / 2;
    car._tumbleInit();
    roll(game, 2);
    const who = addMind(game, { x: 7, z: 1, heading: -Math.PI / 2 });
    const hips = new Vector3(); // in the bus's frame
    let gap = Number.POSITIVE_INFINITY; // m
    const feel = () => {
      hips.copy(who.h.pelvis).applyMatrix4(car.inv);
      const { x, y, z } = hips;
      // The farthest that the hips are outside the bus's box along one of its axes: negative
      // inside, and never more than the true distance. The height runs from 0 to `y1`, so it is
      // measured from the middle, `y1 / 2`. With a width of 2.5 m, hips at x = 1.75 are 0.5 m
      // clear.
      gap = Math.min(
        gap,
        Math.max(Math.abs(x) - wid / 2, Math.abs(y - y1 / 2) - y1 / 2, Math.abs(z) - len / 2),
      );
    };
    expect(walk(game, who, -7, -1, 8, feel, 4)).toBeLessThan(8);
    expect(gap).toBeGreaterThan(0.3);
  });

  test('takes two people past each other, both on the right', () => {
    const game = mindHub([]);
    const a = addMind(game, { z: -3 });
    const c = addMind(game, { z: 3, heading: Math.PI });
    c.h.script = () => {
      c.b._steer(new Vector3(0, 0, -4), 1.4);
      return true;
    };
    let aside = 0;
    const time = walk(game, a, 0, 4, 9, () => {
      noteWhereabouts(game.creatures);
      // Taken while they are abreast, within 0.2 m along the way. The last such frame stands.
      if (Math.abs(a.h.loco.root.z - c.h.loco.root.z) < 0.2) aside = a.h.loco.root.x - c.h.loco.root.x;
    });
    expect(time).toBeLessThan(8);
    expect(aside).toBeLessThan(-0.4); // its right, on the way to +z
    expect([a.h.state, c.h.state]).toEqual(['calm', 'calm']);
  });
});

test.each([
  { from: [-3.8, 0.6], to: [-15.4, 13.5], seconds: 9 },
  { from: [-0.4, -2.5], to: [-13, 14.3], seconds: 9.5 },
])('a runner gets into a corner room of the lab at the first try, from $from', ({ from, to, seconds }) => {
  const game = mindHub();
  const who = addMind(game, { x: from[0], z: from[1] });
  // As the crow flies it is 17.4 and 21 m, or 3.9 and 4.8 s at this speed. The rest of the time is
  // for doors and corners, but not for a second try.
  expect(walk(game, who, to[0], to[1], seconds, undefined, 4.4)).toBeLessThan(seconds);
});

test('the long way round a wall is no reason to turn aside', () => {
  // The goal is 4 m off, but the way round either end is about 16.5 m, 12 s at 1.4 m/s. At the
  // wall's end the person is 8.2 m from the goal, farther than at the start, and this must not
  // count as being stuck.
  const game = mindHub([[0, 1.25, 2, 16, 2.5, 0.3]]);
  const who = addMind(game);
  let stuck = 0;
  expect(
    walk(game, who, 0, 4, 18, () => {
      stuck = Math.max(stuck, who.b.stuckN);
    }),
  ).toBeLessThan(17);
  expect(stuck).toBe(0);
});

test('who stands long at a corner steps out and back without a detour', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game);
  const dest = new Vector3();
  h.script = () => {
    dest.x = h.time % 8 < 4 ? 0 : 0.8;
    // Between the steps it is not steered at all, for seconds. This idle time must not be taken
    // for a failure to get on.
    if (flat(dest.x - h.loco.root.x, dest.z - h.loco.root.z) > 0.3) b._steer(dest, 1.7, 0.25);
    return true;
  };
  let astray = 0; // m
  live(game, 17, () => {
    // Both places lie on z = 0, so whatever z shows is a detour.
    astray = Math.max(astray, Math.abs(h.loco.root.z));
  });
  expect(astray).toBeLessThan(0.25);
});

describe('on raised ground', () => {
  // Step n reaches up from the ground to (n + 1) * high, and its middle is at z = -n * deep. The
  // stair thus rises towards -z: of 12 steps of 0.25 and 0.9 m, the last is 3 m high at z = -9.9,
  // where the runner starts.
  const steps = (count: number, high: number, deep: number): TrialBox[] =>
    Array.from({ length: count }, (_, n) => [0, ((n + 1) * high) / 2, -n * deep, 4, (n + 1) * high, deep]);

  test('people wander about without walking over the edge', () => {
    const game = mindHub([[0, 1.25, 0, 3, 2.5, 3]]);
    const { h, b } = addMind(game, { y: 2.5 });
    let way = 0;
    let before = 0;
    live(game, 40, () => {
      // Cuts the rests, otherwise 1.5 to 5.5 s long, so that it picks many more places near the
      // edge.
      b.idle = Math.min(b.idle, 0.5);
      way += Math.abs(h.loco.root.x - before);
      before = h.loco.root.x;
    });
    // The top is at 2.5 m; after a fall the hips would be far lower.
    expect(h.pelvis.y).toBeGreaterThan(3);
    expect(way).toBeGreaterThan(1);
  });

  test('a runner gets down a stair on its feet', () => {
    const game = mindHub(steps(12, 0.25, 0.9));
    const who = addMind(game, { z: -9.9, y: 3 });
    const states = new Set<string>();
    const time = walk(game, who, 0, 4, 9, () => states.add(who.h.state), 4.4);
    expect(time).toBeLessThan(8);
    // Collected over all frames: a fall that it got up from again would still leave its state
    // here.
    expect([...states]).toEqual(['calm']);
    expect(who.h.torsoTilt()).toBeLessThan(0.5);
  });
});

describe('between a car and a guard rail', () => {
  const rail: TrialBox = [-1.85, 0.4, 0, 0.1, 0.8, 30];

  test('a walk leads round the other side', () => {
    const game = mindHub([rail]);
    game.cars.push(parkedCar(0, 0));
    const who = addMind(game, { x: -0.8, z: -5 });
    // The straight line at x = -0.8 runs through the car, which reaches to x = -1, and the rail
    // leaves a gap of 0.8 m beside it. Straight on, 10 m would take 7.1 s; the rest is for the way
    // round.
    expect(walk(game, who, -0.8, 5, 14)).toBeLessThan(12);
  });

  test('who is shut in by open doors shuts the one behind, and gets out', () => {
    const game = roadHub([rail]);
    const car = addCar(game, 'sedan');
    const doors = car.doorSt.filter(({ d }) => d.sg < 0);
    for (const door of doors) car.toggleDoor(door, true);
    roll(game, 1.5);
    // In the narrow strip between the rail, whose face is at x = -1.8, and the side of the car.
    const who = addMind(game, { x: -1.25, z: 0.2 });
    expect(walk(game, who, -0.8, 12, 30)).toBeLessThan(28);
  });
});

describe('a person that cannot get there', () => {
  let game: Game;
  let who: Minded;
  beforeEach(() => {
    // A car fills the only gate.
    game = mindHub([-16.5, 16.5].map((x): TrialBox => [x, 1.25, 3, 30, 2.5, 0.3]));
    game.cars.push(parkedCar(0.2, 3, Math.PI / 2));
    who = addMind(game);
    who.b.dest.set(0, 0, 6);
    who.b.hasDest = true;
  });

  test('gives up its own destination after a while', () => {
    who.h.script = () => {
      if (who.b.hasDest) who.b._steer(who.b.dest, 1.3);
      return true;
    };
    live(game, 13);
    expect(who.b.hasDest).toBe(false);
  });

  test('never gives up an order, even to the same point', () => {
    // The same numbers in another vector: what counts is whether the person is steered to its own
    // `dest` object, not where that lies.
    const order = who.b.dest.clone();
    who.h.script = () => {
      who.b._steer(order, 1.3);
      return true;
    };
    live(game, 16);
    expect(who.b.hasDest).toBe(true);
    // It did notice that it was stuck, and more than twice, but kept the order.
    expect(who.b.stuckN).toBeGreaterThan(2);
  });
});

test('a person in a closet does not run against its door', () => {
  // Four walls about a free square of 0.8 m.
  const closet: TrialBox[] = [-0.5, 0.5].flatMap((d) => [
    [0, 1, d, 1.2, 2, 0.2],
    [d, 1, 0, 0.2, 2, 1.2],
  ]);
  const game = mindHub(closet);
  // Without the route finder, only what is felt close by can turn the person.
  game.nav.off = true;
  const { b } = addMind(game);
  b._steer(new Vector3(0, 0, 6), 1.4);
  // No time passes here: a single call must already leave hardly any wish to go forward.
  expect(b.h.want.z).toBeLessThan(0.1);
});

test('a person steered against a wall feels no more than 11 times for the way', () => {
  const game = mindHub([[0, 1, 1.2, 30, 2, 0.2]]);
  game.nav.off = true;
  const { b } = addMind(game);
  const feel = vi.spyOn(b, '_obstacle');
  b._steer(new Vector3(0, 0, 6), 1.4);
  // Each feeler costs a search through the obstacles, so their number in one call is bounded, even
  // where the wall is wide and many directions are blocked.
  expect(feel.mock.calls.length).toBeLessThanOrEqual(11);
  expect(flat(b.h.want.x, b.h.want.z)).toBeGreaterThan(0.5);
  expect(b.h.want.x).toBeGreaterThan(0.1); // to its left first
});

describe('vehicles in the way', () => {
  const normal = new Vector3();
  const game = mindHub([]);
  game.cars.push(parkedCar(0, 5, Math.PI / 2));

  // The car covers x from -2 to 2 and z from 4 to 6, and the ray meets it 0.35 m earlier, about
  // half a person's width: 5 - 1 - 0.35 = 3.65 to the side and 5 - 2 - 0.35 = 2.65 to the end.
  // From inside, the distance is 0 and the normal points out through the nearest side. At x = 3
  // the ray passes.
  test.each([
    { what: 'its side', from: [0, 0], dir: [0, 1], t: 3.65, n: [0, -1] },
    { what: 'its end', from: [-5, 5], dir: [1, 0], t: 2.65, n: [-1, 0] },
    { what: 'from inside', from: [0, 4.5], dir: [0, 1], t: 0, n: [0, -1] },
    { what: 'past it', from: [3, 0], dir: [0, 1], t: Number.POSITIVE_INFINITY, n: null },
  ])('a ray meets $what', ({ from, dir, t, n }) => {
    expect(obstacleRay(game, from[0], from[1], dir[0], dir[1], 4, normal)).toBeCloseTo(t);
    if (!n) return;
    expect(normal.x).toBeCloseTo(n[0]);
    expect(normal.z).toBeCloseTo(n[1]);
  });

  test('a ray along a car meets a door of it that stands open', () => {
    const road = roadHub([]);
    const car = addCar(road, 'sedan');
    const [door] = car.doorSt;
    // On the side of this door, far enough out to miss the car itself while the door is shut.
    const beside = 1.6 * Math.sign(door.d.box.c[0]);
    const way = () => obstacleRay(road, beside, 4, 0, -1, 4, normal);
    expect(way()).toBe(Number.POSITIVE_INFINITY);
    car.toggleDoor(door, true);
    roll(road, 2);
    expect(way()).toBeLessThan(3.5);
    expect(normal.z).toBeGreaterThan(0.5);
  });

  test('places on them are moved to the nearer side', () => {
    const out = new Vector3();
    expect(inCar(game, 1, 5.4)).toBe(true);
    expect(standOutsideCar(game, 1, 5.4, 0.5, out)).toBe(true);
    expect(out.x).toBeCloseTo(1);
    // The side at z = 6 is the nearest, 0.6 m away; with 0.5 m of room that makes 6.5, and x stays
    // as it was. The point at z = 7 below is already outside, so nothing is moved.
    expect(out.z).toBeCloseTo(6.5);
    expect(standOutsideCar(game, 1, 7, 0.5, out)).toBe(false);
  });
});

test('whoever walks up or down a hill feels what stands on it, and not the hill', () => {
  const STEP = 0.14; // m for 5 cm upwards: 20 degrees
  const slope = Array.from({ length: 40 }, (_, i): TrialBox => {
    const high = 0.05 * (i + 1);
    return [(i + 0.5) * STEP, high / 2, 0, STEP, high, 8];
  });
  // The steps climb to 2 m at x = 5.6, where a level top follows. The pillar at x = 3.5 stands
  // beside the first two rays, in the way of the last two.
  const game = mindHub([...slope, [6.6, 1, 0, 2, 2, 8], [3.5, 2, 2, 0.3, 2.5, 0.3]]);
  // Has to come after the boxes are in the world, since the hills are worked out from them.
  game.world.hills = Hills.under(game.world.boxes, game.world.half);
  const way = (x: number, z: number, dx: number) => obstacleRay(game, x, z, dx, 0, 2.5, new Vector3());
  expect([way(0.5, 0, 1), way(5, 0, -1)]).toEqual([Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]);
  // The pillar's faces are at x = 3.35 and 3.65, so 1.35 m from both starting points, uphill and
  // downhill.
  expect([way(2, 2, 1), way(5, 2, -1)]).toEqual([expect.closeTo(1.35, 1), expect.closeTo(1.35, 1)]);
});
