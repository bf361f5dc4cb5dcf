import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { Doors } from '../doors/doors';
import type { Game } from '../game';
import { rangeHub } from '../weapons/trial';
import { WaterCooler } from './water-cooler';

const H = 1 / 120; // s
const HEIGHT = 0.42; // m, of the full bottle

afterEach(() => vi.restoreAllMocks());

/** The bottle stands from 1.06 to 1.48 m, 3 m ahead of the origin. */
function cooled(): { game: Game; cooler: WaterCooler } {
  const game = rangeHub();
  const cooler = new WaterCooler(game, { x: 0, y: 1, z: 3 });
  game.cooler = cooler;
  return { game, cooler };
}

/** Fires along Z from a height of 1.3 m, in stretches of so many metres. */
function fire(game: Game, each: number): void {
  const shot = game.weapon.shot(new Vector3(0, 1.3, 0), new Vector3(0, 0, 1));
  for (let flown = 0; flown < 6; flown += each) game.weapon.step(shot, each);
}

test.each([6, 0.1, 0.013])(
  'a bullet leaves one hole going in and one coming out, in steps of %s m',
  (each) => {
    const { game, cooler } = cooled();
    fire(game, each);
    expect(cooler.holes.map(({ nz }) => Math.round(nz))).toEqual([-1, 1]);
    expect(cooler.holes[0].y).toBeCloseTo(1.3 - 1.06);
  },
);

test.each([
  { what: 'before', z: 2, holes: 0 },
  { what: 'behind', z: 4, holes: 2 },
])('a steel door $what it', ({ z, holes }) => {
  const { game, cooler } = cooled();
  game.doors = new Doors(game, [{ kind: 'steel', x: 0.54, z, a0: Math.PI, w: 1.08, h: 2.09 }], []);
  fire(game, 6);
  expect(cooler.holes).toHaveLength(holes);
});

test.each([
  { what: 'through the dome', o: [0, 1.5, 0], d: [0, 0, 1], hit: false },
  { what: 'straight down', o: [0, 3, 3], d: [0, -1, 0], hit: false },
  { what: 'past it', o: [0.14, 1.3, 0], d: [0, 0, 1], hit: false },
  { what: 'in at the side, out through the dome', o: [0, 1.06, 2.55], d: [0, 0.6, 0.8], hit: true },
])('a ray $what', ({ o, d, hit }) => {
  const { cooler } = cooled();
  const found = cooler.ray(new Vector3(...o), new Vector3(...d), 9);
  expect(found !== null).toBe(hit);
  if (found) expect(found.t1).toBeNull();
});

test('it runs out down to its lowest hole, then all is quiet; refilled, it is whole', () => {
  const { game, cooler } = cooled();
  const spit = vi.spyOn(game.water, 'spit');
  const trickle = vi.spyOn(game.audio, 'trickle');
  for (const y of [1.06 + 0.36, 1.06 + 0.4]) cooler._hole(new Vector3(0, y, 2.9));
  cooler.step(H);
  cooler.update(H);
  expect(trickle.mock.lastCall?.[2]).toBeGreaterThan(0);
  cooler.update(0); // the game is paused
  expect(trickle.mock.lastCall?.[2]).toBe(0);
  for (let t = 0; t < 600; t += 0.05) cooler.step(0.05);
  expect(cooler.level).toBeCloseTo(0.361, 3);
  spit.mockClear();
  cooler.step(H);
  expect(spit).not.toHaveBeenCalled();
  cooler.refill();
  expect(cooler).toMatchObject({ level: HEIGHT, holes: [] });
});

test('a hole at the bottom of a full bottle loses 0.066 litres a second', () => {
  const { cooler } = cooled();
  cooler._hole(new Vector3(0, 0, 2.9));
  for (let n = 0; n < 120; n++) cooler.step(H);
  expect((HEIGHT - cooler.level) * Math.PI * 0.135 ** 2 * 1000).toBeCloseTo(0.066, 3);
});

test.each([
  [14.9, 0],
  [15, 1],
  [90, 6],
  [900, 6],
])('an explosion of %s kPa holes it %s times, and it never has more than 24 holes', (kPa, holes) => {
  const { cooler } = cooled();
  cooler.blast(cooler.c, () => kPa);
  expect(cooler.holes).toHaveLength(holes);
  for (let n = 0; n < 9; n++) cooler.blast(cooler.c, () => 90);
  expect(cooler.holeIM.count).toBe(24);
});
