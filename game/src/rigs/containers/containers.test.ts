// Boxes by themselves: how they fall, pile up and rest, and what rays and walkers meet of them.

import { Euler, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { mindHub } from '../../body/mind/trial';
import { H, type TrialBox } from '../../body/ragdoll/trial';
import { addCar, roadHub } from '../../cars/trial';
import { uniform } from '../../core/random';
import type { ContainerSpec } from '../../world/course';
import type { ContainerBody } from './body';
import { Containers } from './containers';

/**
 * Height of a `c20`, standing for the box's own size in start heights and expected tops alike.
 * Half of it, 1.2955 m, is the centre of a box that stands on the floor.
 */
const HIGH = 2.591; // m
/**
 * Every raycast here writes its normal into this one vector, so read it before the next ray is
 * cast.
 */
const N = new Vector3();

/**
 * The constructor sets itself as `world.dyn`, which is how `C.game.world` comes to ask these
 * boxes. Each call has a hub of its own, so tests share no boxes.
 */
const boxes = (specs: ContainerSpec[], place: readonly TrialBox[] = []) =>
  new Containers(mindHub(place), specs);

/**
 * Centres at 1.2955, 3.8875 and 6.4795 m: 1 mm of air between neighbours, so none starts inside
 * another. A box past the end of `cargo` gets undefined.
 */
const stack = (n: number, cargo: number[] = []): ContainerSpec[] =>
  Array.from({ length: n }, (_, i) => ({
    kind: 'c20',
    x: 0,
    y: HIGH / 2 + i * (HIGH + 0.001),
    z: 0,
    cargo: cargo[i],
  }));

/** Until all sleep. `each` sees every substep; returns the seconds. */
function settle(C: Containers, each?: () => void): number {
  // Gives up after 20 simulated seconds. The infinity returned then fails any `toBeLessThan`, but
  // callers that ignore the result notice nothing.
  for (let n = 1; n < 20 / H; n++) {
    C.step(H);
    each?.();
    if (C.list.every(({ asleep }) => asleep)) return n * H;
  }
  return Number.POSITIVE_INFINITY;
}

/**
 * Height of the lowest corner. Elements 1, 4 and 7 are the upward parts of the box's three axes,
 * so the sum is its half extent along the vertical: `half.y` when upright, `half.z` when rolled
 * onto a long side. It relies on `R` matching `quat`.
 */
function lowest({ R: { elements: e }, half, pos }: ContainerBody): number {
  return pos.y - half.x * Math.abs(e[1]) - half.y * Math.abs(e[4]) - half.z * Math.abs(e[7]);
}

describe('forty falls', () => {
  test.each([
    { what: 'flat from 2 m', from: 2, tilt: 0, hop: 0.1 },
    { what: 'flat from 25 m', from: 25, tilt: 0, hop: 0.5 },
    { what: 'a little askew from 10 m', from: 10, tilt: 0.1, hop: 0.5 },
    { what: 'anyhow from 10 m', from: 10, tilt: Math.PI, hop: 1.5 },
  ])('$what: they come to rest on the floor, on one of their sides', ({ from, tilt, hop }) => {
    const C = boxes([{ kind: 'c20', x: 0, z: 0 }]);
    const [b] = C.list;
    for (let n = 0; n < 10; n++) {
      b.placeAt({ x: 0, y: from + 3, z: 0 });
      b.quat.setFromEuler(new Euler(uniform(-tilt, tilt), uniform(0, 6), uniform(-tilt, tilt)));
      // The same box is used for all ten falls and ended the last one asleep. If it still slept,
      // `settle` would return after one substep.
      C.wake(b);
      let highest = 0; // once it has landed
      let deepest = 0;
      let landed = false;
      const time = settle(C, () => {
        const low = lowest(b);
        // Latches at the first touch, so `highest` measures the bounce and not the fall. `deepest`
        // starts at 0 and thus records only how far the box sinks into the floor.
        landed ||= low < 0.02;
        if (landed) highest = Math.max(highest, low);
        deepest = Math.min(deepest, low);
      });
      expect(time).toBeLessThan(9);
      expect(highest).toBeLessThan(hop);
      expect(deepest).toBeGreaterThan(-0.07);
      expect(lowest(b)).toBeCloseTo(0.012, 1);
    }
  });
});

test.each([
  { what: 'as the dock stacks them', cargo: [] },
  { what: 'heavier from below to above', cargo: [0, 6000, 12000] },
])('three on each other, $what, stand still once they are touched', ({ cargo }) => {
  const C = boxes(stack(3, cargo));
  // Not woken yet: a map's boxes start asleep, and the gaps of 1 mm must not set them off.
  C.step(H);
  expect(C.list.every(({ asleep }) => asleep)).toBe(true);
  C.wakeAll();
  expect(settle(C)).toBeLessThan(3);
  C.list.forEach((b, i) => {
    expect(Math.hypot(b.pos.x, b.pos.z)).toBeLessThan(0.03);
    expect(b.pos.y).toBeCloseTo(HIGH * (i + 0.5), 1);
  });
});

test('what stood on a box falls when that is pushed away', () => {
  const C = boxes(stack(2));
  const [below, above] = C.list;
  C.wake(below);
  // Only the lower box is woken and pushed; the upper one has to be woken by the step itself. 3 m
  // is more than the width of 2.438 m, so nothing is left below it.
  below.vel.set(0, 0, 14);
  settle(C);
  expect(below.pos.z).toBeGreaterThan(3);
  expect(lowest(above)).toBeCloseTo(0.012, 1);
});

test('a roof 16 cm thick stops a box that falls 30 m, wherever a substep finds it', () => {
  const C = boxes([{ kind: 'c20', x: 0, z: 0 }], [[0, 5, 0, 12, 0.16, 12]]);
  const [b] = C.list;
  for (let n = 0; n < 10; n++) {
    // Steps of 2 cm shift where the substeps fall relative to the roof, whose top is at 5 + 0.16 /
    // 2 = 5.08 m. The box arrives at about 24 m/s; one that slipped through would end near 0.
    b.placeAt({ x: 0, y: 36 + 0.02 * n, z: 0 });
    C.wake(b);
    settle(C);
    expect(lowest(b)).toBeCloseTo(5.09, 1);
  }
});

test('a box that slides over blocks side by side does not catch on their seams', () => {
  // Blocks half a metre wide with their tops at 1 m, from x = -5.25 to 14.75. The slide of 36 /
  // 9.81 = 3.67 m crosses several seams.
  const floor = Array.from({ length: 40 }, (_, i): TrialBox => [i / 2 - 5, 0.5, 0, 0.5, 1, 8]);
  const C = boxes([{ kind: 'c20', x: -1, y: 1.01 + HIGH / 2, z: 0 }], floor);
  const [b] = C.list;
  C.wake(b);
  b.vel.set(6, 0, 0);
  settle(C);
  expect(b.pos.x + 1).toBeCloseTo(6 ** 2 / (2 * 0.5 * 9.81), 0); // v2 / (2 mu g)
  // The upward part of the box's own vertical axis: within 0.005 of 1 means less than 6 degrees of
  // tilt.
  expect(b.R.elements[4]).toBeCloseTo(1, 2);
});

test.each([
  { what: 'empty', cargo: 0, least: 0, most: 0.02 },
  { what: 'full', cargo: 12000, least: 0.6, most: 0.69 },
])('$what and set down on a car, a container presses its roof in by $least to $most m', (box) => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const C = new Containers(game, [{ kind: 'c20', x: 0, y: car.spec.y1 + HIGH / 2 + 0.02, z: 0.3, ...box }]);
  C.wakeAll();
  // `C.step` doesn't step the car, so the callback does, after the boxes in each substep.
  settle(C, () => car.step(H));
  expect(car.roofCrush).toBeGreaterThanOrEqual(box.least);
  expect(car.roofCrush).toBeLessThan(box.most);
  // The box must rest on the lowered roof, so the crush is a real change of height and not just a
  // number.
  expect(lowest(C.list[0])).toBeCloseTo(car.pos.y + car.spec.y1 - car.roofCrush, 1);
});

// ---- what others meet

test('rays enter from outside alone, and name the box and its side', () => {
  const C = boxes([
    { kind: 'c20', x: 5, z: 0, yaw: Math.PI / 2 },
    { kind: 'c40', x: 20, z: 0 },
  ]);
  const { world } = C.game;
  expect(world.raycast(0, 1, 0, 1, 0, 0, 50, N)).toBeCloseTo(5 - 2.438 / 2);
  expect([world.rayDyn, N.x]).toEqual([C.list[0], expect.closeTo(-1)]);
  // Starts at the centre of the first box, which therefore must not count.
  expect(world.raycast(5, 1, 0, 1, 0, 0, 50, N)).toBeCloseTo(15 - 12.192 / 2); // out of the first, into the second
  expect(world.rayDyn).toBe(C.list[1]);
  expect(world.raycast(0, 3, 0, 1, 0, 0, 50, N)).toBe(Number.POSITIVE_INFINITY);
});

test('a top can be stood on while it is level, and walkers are pushed from the side they come to', () => {
  const C = boxes([{ kind: 'c20', x: 0, z: 0 }]);
  const { world } = C.game;
  const [b] = C.list;
  expect(world.groundAt(2.9, 1.1, 2.6)).toBeCloseTo(HIGH);
  expect(world.groundAt(2.9, 1.1, 2)).toBe(0); // from below it is a roof
  expect(world.blocked(3.2, 0, 0.3)).toBe(true);
  const beside = { x: 1, y: 0, z: 1.3 };
  expect(C.pushCircle(beside, 0.3)).toBe(true);
  // The point lies 0.081 m outside the face at 1.219, less than the radius, so it is moved
  // straight out and x stays.
  expect([beside.x, beside.z]).toEqual([1, expect.closeTo(1.219 + 0.3)]);
  expect(C.pushCircle({ x: 1, y: HIGH, z: 1.3 }, 0.3)).toBe(false);

  b.quat.setFromEuler(new Euler(0.7, 0, 0));
  // `turn` brings `R` up to date after `quat` was set by hand.
  b.turn();
  expect(world.groundAt(0, 0, 5)).toBe(0);
  b.quat.setFromEuler(new Euler(Math.PI / 2, 0, 0)); // on its side, which is lower
  b.turn();
  // The centre stays at 1.2955 m while half the width, 1.219 m, now points up: 2.5145 m.
  expect(world.groundAt(0, 0, 5)).toBeCloseTo(HIGH / 2 + 2.438 / 2);
});

test('all undented boxes of a kind share their shape; dents stay on the one that was hit, until the reset', () => {
  const C = boxes([...stack(2), { kind: 'crate', D: { L: 1, W: 1, H: 1, tare: 80 }, x: 9, z: 0 }]);
  const [a, b, crate] = C.list;
  const shape = a.mesh.geometry;
  expect([b.mesh.geometry === shape, crate.mesh.geometry === shape]).toEqual([true, false]);
  const hit = new Vector3(0, 1.3, a.half.z);
  // 400 pushes of 4 cm would add up to 16 m, so the limit on a corner's way is certain to be
  // reached.
  for (let n = 0; n < 400; n++) C.dent(a, hit, new Vector3(0, 0, -1), 0.04, 1.5);
  const { P, rest } = a;
  if (!P || !rest) throw new Error('It has dents.');
  const moved = Math.max(...P.map((v, i) => Math.abs(v - rest[i])));
  expect(moved).toBeGreaterThan(0.7);
  expect(moved).toBeLessThanOrEqual(0.8501); // not through the far wall
  expect([a.mesh.geometry === shape, b.mesh.geometry === shape]).toEqual([false, true]);
  C.reset();
  expect([a.mesh.geometry === shape, a.own]).toEqual([true, false]);
});

test('a blast throws and dents what is near, less what is heavy, and not what the crane holds', () => {
  const C = boxes([
    { kind: 'c20', x: 0, z: 5, cargo: 0 },
    { kind: 'c20', x: 0, z: -5, cargo: 12000 },
    { kind: 'c20', x: 8, z: 0 },
    { kind: 'c20', x: 0, z: 40 },
  ]);
  const [light, heavy, held, far] = C.list;
  // Any holder makes `blast` pass over the box.
  held.holdBy = { vel: new Vector3() };
  C.blast(new Vector3(0, 0.3, 0), (d) => 1500 / d ** 2);
  expect(light.vel.z).toBeGreaterThan(0.5);
  // At equal distances both get the same push, so speeds go inversely with mass, cargo included:
  // about 6.2 to 1.
  expect(-light.vel.z / heavy.vel.z).toBeCloseTo(14300 / 2300, 0);
  expect([light.own, held.own, far.own, far.asleep]).toEqual([true, false, false, true]);

  const charge = (d: number) => (d < 1 ? 45_000 : 0); // kPa: C4 on their steel
  for (const b of [light, heavy]) {
    b.vel.set(0, 0, 0);
    for (let n = 0; n < 2; n++) C.blast(new Vector3(0, 1.3, b.pos.z + b.half.z), charge);
  }
  // By mass alone the light box would reach about 6.2 x 5.4 = 33 m/s; 8 shows that the speed a
  // blast gives is limited.
  expect([light.vel.length(), heavy.vel.length()]).toEqual([expect.closeTo(8), expect.closeTo(5.4, 0)]);
});
