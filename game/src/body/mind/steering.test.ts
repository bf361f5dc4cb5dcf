import { Vector3 } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import type { TrialBox } from '../ragdoll/trial';
import { inCar, obstacleRay, standOutsideCar } from './obstacles';
import { addMind, live, type Minded, mindHub } from './trial';
import { parkedCar } from './trial-car';

/** Walks to (x, z) until it is there, or for that many seconds. Returns the time, s. */
function walk(
  game: Game,
  { h, b }: Minded,
  x: number,
  z: number,
  seconds: number,
  each?: () => void,
  speed = 1.4, // m/s
): number {
  const dest = new Vector3(x, 0, z);
  let arrived = Number.POSITIVE_INFINITY;
  h.script = () => {
    if (b._steer(dest, speed) && arrived > seconds) arrived = h.time;
    return true;
  };
  live(game, seconds, each);
  return arrived;
}

const clearOf = (h: Minded['h'], car: { x: number; z: number; hw: number; hl: number }): boolean =>
  Math.abs(h.loco.root.x - car.x) > car.hw || Math.abs(h.loco.root.z - car.z) > car.hl;

describe('a walk', () => {
  test('leads round a wall', () => {
    const game = mindHub([[0, 1.25, 3, 5, 2.5, 0.3]]);
    expect(walk(game, addMind(game), 0, 6, 12)).toBeLessThan(9);
  });

  test('goes round a parked car without touching it', () => {
    const game = mindHub([]);
    game.cars.push(parkedCar(0.2, 4, Math.PI / 2));
    const who = addMind(game);
    let touched = false;
    const time = walk(game, who, 0, 8, 12, () => {
      if (!clearOf(who.h, { x: 0.2, z: 4, hw: 2.1, hl: 1.1 })) touched = true;
    });
    expect(time).toBeLessThan(10);
    expect(touched).toBe(false);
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
  expect(walk(game, who, to[0], to[1], seconds, undefined, 4.4)).toBeLessThan(seconds);
});

test('the long way round a wall is no reason to turn aside', () => {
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

describe('on raised ground', () => {
  const steps = (count: number, high: number, deep: number): TrialBox[] =>
    Array.from({ length: count }, (_, n) => [0, ((n + 1) * high) / 2, -n * deep, 4, (n + 1) * high, deep]);

  test('people wander about without walking over the edge', () => {
    const game = mindHub([[0, 1.25, 0, 3, 2.5, 3]]);
    const { h, b } = addMind(game, { y: 2.5 });
    let way = 0;
    let before = 0;
    live(game, 40, () => {
      b.idle = Math.min(b.idle, 0.5);
      way += Math.abs(h.loco.root.x - before);
      before = h.loco.root.x;
    });
    expect(h.pelvis.y).toBeGreaterThan(3);
    expect(way).toBeGreaterThan(1);
  });

  test('a runner gets down a stair on its feet', () => {
    const game = mindHub(steps(12, 0.25, 0.9));
    const who = addMind(game, { z: -9.9, y: 3 });
    const states = new Set<string>();
    const time = walk(game, who, 0, 4, 9, () => states.add(who.h.state), 4.4);
    expect(time).toBeLessThan(8);
    expect([...states]).toEqual(['calm']);
    expect(who.h.torsoTilt()).toBeLessThan(0.5);
  });
});

describe('a person that cannot get there', () => {
  const CELL: TrialBox[] = [
    [0, 1, 1, 2.4, 2, 0.2],
    [0, 1, -1, 2.4, 2, 0.2],
    [1.1, 1, 0, 0.2, 2, 2],
    [-1.1, 1, 0, 0.2, 2, 2],
  ];
  let game: Game;
  let who: Minded;
  beforeEach(() => {
    game = mindHub(CELL);
    who = addMind(game);
    who.b.dest.set(0, 0, 6);
    who.b.hasDest = true;
  });

  test('gives up its own destination after a while', () => {
    who.h.script = () => {
      if (who.b.hasDest) who.b._steer(who.b.dest, 1.3);
      return true;
    };
    live(game, 16);
    expect(who.b.hasDest).toBe(false);
  });

  test('never gives up an order, even to the same point', () => {
    const order = who.b.dest.clone();
    who.h.script = () => {
      who.b._steer(order, 1.3);
      return true;
    };
    live(game, 16);
    expect(who.b.hasDest).toBe(true);
    expect(who.b.stuckN).toBeGreaterThan(2);
  });
});

test('a person steered against a wall feels no more than 11 times for the way', () => {
  const game = mindHub([[0, 1, 1.2, 30, 2, 0.2]]);
  game.nav.off = true;
  const { b } = addMind(game);
  const feel = vi.spyOn(b, '_obstacle');
  b._steer(new Vector3(0, 0, 6), 1.4);
  expect(feel.mock.calls.length).toBeLessThanOrEqual(11);
  expect(flat(b.h.want.x, b.h.want.z)).toBeGreaterThan(0.5);
  expect(b.h.want.x).toBeGreaterThan(0.1); // to its left first
});

describe('vehicles in the way', () => {
  const normal = new Vector3();
  const game = mindHub([]);
  game.cars.push(parkedCar(0, 5, Math.PI / 2));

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

  test('places on them are moved to the nearer side', () => {
    const out = new Vector3();
    expect(inCar(game, 1, 5.4)).toBe(true);
    expect(standOutsideCar(game, 1, 5.4, 0.5, out)).toBe(true);
    expect(out.x).toBeCloseTo(1);
    expect(out.z).toBeCloseTo(6.5);
    expect(standOutsideCar(game, 1, 7, 0.5, out)).toBe(false);
  });
});
