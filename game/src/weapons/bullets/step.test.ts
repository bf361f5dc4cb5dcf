/*
 * Flies single bullets through a small test world and checks where they end, how fast they still
 * are and what they struck. `bullet` makes the shot, and stubs for doors and cars are laid over
 * the hub's own fields, so that each obstacle stands at a known z. One call of `step` is mostly
 * long enough for the whole flight. The later cases turn to containers, water, bodies, armour and
 * the player as a target.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { equipArmor } from '../../body/armor/wear';
import { addPerson } from '../../body/human/test-hub';
import type { Car } from '../../cars/car';
import { carSurfaceHit } from '../../cars/damage/ray';
import { S } from '../../core/settings';
import type { Doors } from '../../doors/doors';
import type { Game, PlayerHitEvent } from '../../game';
import { Containers } from '../../rigs/containers/containers';
import { PlayerTarget } from '../../scenarios/player-target';
import type { Round } from '../profiles';
import { rangeHub } from '../trial';
import type { Weapon } from '../weapon';
import { rayPlayer } from './player-hit';
import type { ShotState } from './shot-state';

const AHEAD = new Vector3(0, 0, 1);

// `S.debug` is shared by all tests here, so what one case switches on would change the flight in
// the next.
afterEach(() => {
  vi.restoreAllMocks();
  S.debug.wallShot = false;
  S.debug.bulletFx = 'none';
});

/** A bullet that starts at the origin, 1.3 m high, and flies along Z. */
function bullet(game: Game, gun = 'pistol', round: Round | null = null): { w: Weapon; st: ShotState } {
  const w = game.guns.get(gun) as Weapon;
  const st = w.shot(new Vector3(0, 1.3, 0), AHEAD);
  st.round = round;
  return { w, st };
}

/**
 * A door across the path at z = `t`, 4 cm thick, which leaves a bullet the share `k` of its speed;
 * 0 stops it. The distance is measured from where the bullet is now, so once past the front it
 * gets null and doesn't meet the door again.
 */
const door = (k: number, t = 2): Doors =>
  ({
    raycast: (o: Vector3, _d: Vector3, maxT: number) => {
      const at = t - o.z;
      return at >= 0 && at <= maxT ? { t: at, t1: at + 0.04 } : null;
    },
    shot: () => k,
    dragon() {},
  }) as unknown as Doors;

/**
 * One car whose surface is at z = 2. `passes` is its answer to the shot: whether the bullet goes
 * on or ends there, as in a tyre.
 */
const car = (passes: boolean): Partial<Game> => ({
  cars: [{ shot: () => passes } as unknown as Car],
  rayVehicles: (cars, o, _d, maxT) =>
    o.z < 2 && 2 - o.z <= maxT ? { ...carSurfaceHit(), car: cars[0], t: 2 - o.z } : null,
});

const WALL = { z: 5 };

// Stopping leaves `speed` as it was on impact, so a plain wall shows the pistol's full 375 m/s.
// The losses multiply: a pane keeps 0.9 and a car 0.85, so both together give 375 * 0.9 * 0.85 =
// 286.9. With 0.1 only 37.5 m/s are left, below the 40 at which a bullet is spent, and it ends
// just behind the pane, at 2.045 m.
test.each<{ what: string; game?: Partial<Game>; round?: Round; gun?: string; z: number; speed: number }>([
  { what: 'a wall', z: WALL.z, speed: 375 },
  { what: 'a pane', game: { doors: door(0.9) }, z: WALL.z, speed: 337.5 },
  { what: 'a steel door', game: { doors: door(0) }, z: 2, speed: 375 },
  { what: 'a steel door, as a beanbag', game: { doors: door(0) }, round: 'bean', z: 2, speed: 375 },
  { what: 'a wooden door, as a beanbag', game: { doors: door(0.1) }, round: 'bean', z: WALL.z, speed: 187.5 },
  { what: 'a pane that leaves it hardly any speed', game: { doors: door(0.1) }, z: 2.045, speed: 37.5 },
  { what: 'a car', game: car(true), z: WALL.z, speed: 318.75 },
  { what: 'a tyre', game: car(false), z: 2, speed: 375 },
  { what: 'a car behind its window', game: { ...car(true), doors: door(0.9, 1.9) }, z: WALL.z, speed: 286.9 },
])('a bullet and $what', ({ game: with_, round, gun, z, speed }) => {
  // The box is given by its centre and size: 1 m deep around z = 5.5, its front is at 5.
  const game = Object.assign(rangeHub([[0, 1.5, WALL.z + 0.5, 9, 3, 1]]), with_);
  const { w, st } = bullet(game, gun, round);
  w.step(st, 10);
  expect(st.alive).toBe(false);
  expect(st.o.z).toBeCloseTo(z, 3);
  expect(st.speed).toBeCloseTo(speed, 1);
});

test.each<{ what: string; door?: number; charge?: number; car?: boolean; met: string[] }>([
  { what: 'a charge behind a steel door', door: 2, charge: 3, met: ['door'] },
  { what: 'a charge before a steel door', door: 3, charge: 2, met: ['charge'] },
  { what: 'a charge behind a tyre', car: true, charge: 3, met: ['car'] },
  { what: 'a steel door before a car', car: true, door: 1, met: ['door'] },
])('of $what only the nearest takes the bullet, once', ({ door: atDoor, charge, car: parked, met }) => {
  const game = rangeHub();
  const seen: string[] = [];
  // Notes who was struck and answers 0, which stops the bullet at a door or a car. A second name
  // in `seen` would mean that it was also handed to something farther on.
  const note = (what: string) => () => {
    seen.push(what);
    return 0;
  };
  // The later source wins: the ray comes from `car(false)`, the car that it finds is the one that
  // takes notes.
  if (parked) Object.assign(game, car(false), { cars: [{ shot: note('car') }] });
  if (atDoor) game.doors = Object.assign(door(0, atDoor), { shot: note('door') });
  if (charge) game.grenades.spawn(new Vector3(0, 1.3, charge), new Vector3(), Number.POSITIVE_INFINITY, 'c4');
  vi.spyOn(game.grenades, 'shotC4').mockImplementation(note('charge'));
  const { w, st } = bullet(game);
  w.step(st, 10);
  expect(seen).toEqual(met);
});

test('a pane at the very end of a step is holed once', () => {
  const game = rangeHub();
  game.doors = door(0.9);
  const shot = vi.spyOn(game.doors, 'shot');
  const { w, st } = bullet(game);
  // The step ends inside the pane, which reaches from 2 to 2.04 m. Crossing it carries the bullet
  // beyond the length of the step, so `left` falls below zero and the next step starts behind the
  // pane.
  w.step(st, 2.01);
  w.step(st, 2);
  expect(shot).toHaveBeenCalledOnce();
});

test.each([
  { gun: 'pistol', through: false },
  { gun: 'ak', through: true },
])('a container and a bullet of the $gun', ({ gun, through }) => {
  const game = rangeHub();
  game.containers = new Containers(game, [{ kind: 'c20', x: 0, z: 4 }]);
  const { w, st } = bullet(game, gun);
  w.step(st, 10);
  expect(game.containers.list[0].own).toBe(true); // dented
  expect(st.alive).toBe(through);
  // Getting through takes more than 600 m/s and more than 20 cm of budget. The pistol's 375 fails
  // that; the rifle's 715 passes and keeps 0.7 of it, 500.5.
  expect(st.speed).toBeCloseTo(through ? 0.7 * 715 : 375);
});

test('in a pool a bullet splashes, then comes to rest within two metres', () => {
  const game = rangeHub();
  vi.spyOn(game.water, 'splash');
  game.world.inHole = () => true;
  const { w, st } = bullet(game);
  st.dir.set(0, -1, 0);
  w.step(st, 6);
  // The first step ends 0.6 m below the surface however much of its 6 m is left, and that way
  // divides the speed by e. The stretch through the air costs nothing.
  expect(game.water.splash).toHaveBeenCalledOnce();
  expect(st.o.y).toBeCloseTo(game.world.pool.water - 0.6);
  expect(st.speed).toBeCloseTo(375 / Math.E);
  w.step(st, 2);
  expect(st.o.y).toBeCloseTo(game.world.pool.water - 0.85);
  // Under water a step covers at most 0.25 m. The speed goes from 138 to 91 m/s, then to just
  // under 60, where the bullet is spent: 1.1 m down, after the first round of this loop.
  for (let n = 0; n < 5; n++) if (st.alive) w.step(st, 2);
  expect(st.alive).toBe(false);
});

test.each([
  { what: 'somebody', setUp() {}, wounded: true },
  {
    what: 'somebody behind a wall, shooting through walls',
    setUp() {
      S.debug.wallShot = true;
    },
    wall: true,
    wounded: true,
  },
  { what: 'somebody behind a wall', setUp() {}, wall: true, wounded: false },
  {
    what: 'somebody with explosive bullets, which stop in the first body',
    setUp() {
      S.debug.bulletFx = 'explosive' as const;
    },
    wounded: true,
    stops: true,
  },
])('a bullet and $what', ({ setUp, wall, wounded, stops = false }) => {
  setUp();
  const game = rangeHub(wall ? [[0, 1.5, 1.5, 4, 3, 0.2]] : []);
  // One behind the other, so that the second shows whether the bullet left the first.
  const people = [3, 4].map((z) => addPerson(game, { z }));
  const { w, st } = bullet(game, 'ak');
  w.step(st, 10);
  expect(people.map((h) => h.wounds.length > 0)).toEqual([wounded, wounded && !stops]);
  expect(st.alive).toBe(wounded && !stops);
});

test('armour stops a pistol and slows a rifle; the invulnerable stop it', () => {
  // Fixes each random draw at its middle, so that the armour's answer is the same in every run.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const game = rangeHub();
  const h = addPerson(game, { z: 3 });
  equipArmor(h, 'none', 'police');
  const pistol = bullet(game);
  pistol.w.step(pistol.st, 4);
  expect([pistol.st.alive, h.channels.length, h.wounds.length]).toEqual([false, 0, 0]);
  const rifle = bullet(game, 'ak');
  // Taken before the step, which lowers the speed in the same record.
  const { speed } = rifle.st;
  rifle.w.step(rifle.st, 4);
  const slowed = h.channels[0].info.speed / speed;
  expect(slowed).toBeGreaterThan(0.6);
  expect(slowed).toBeLessThan(0.9);
  h.invuln = true;
  const stopped = bullet(game, 'ak');
  stopped.w.step(stopped.st, 4);
  expect(stopped.st.alive).toBe(false);
  // Still the rifle's channel from before: the last bullet added none.
  expect(h.channels).toHaveLength(1);
});

/**
 * Stands the player at `z` as an upright line from 0.2 to 1.6 m with some thickness around it, and
 * collects the hits instead of letting them act.
 */
function asTarget(game: Game, z: number): PlayerHitEvent[] {
  const target = new PlayerTarget(game);
  target.a.set(0, 0.2, z);
  target.b.set(0, 1.6, z);
  target.active = true;
  game.playerTarget = target;
  const events: PlayerHitEvent[] = [];
  game.playerHit = (e) => events.push(e);
  return events;
}

test.each([
  { what: 'of somebody else', npc: true, from: 0, hits: 1 },
  { what: 'of their own, fired from where they stand', npc: false, from: 2, hits: 0 },
  { what: 'of their own that they walked in front of', npc: false, from: 0, hits: 1 },
])('the player and a bullet $what', ({ npc, from, hits }) => {
  const game = rangeHub();
  const events = asTarget(game, 2);
  const { w, st } = bullet(game, 'pistol', 'bean');
  st.npc = npc;
  st.o.z = from;
  w.step(st, 10);
  expect(events).toHaveLength(hits);
  // The energy is that of the pistol, 0.5 * 0.008 kg * 375² = 562.5 J: setting `round` changes
  // neither mass nor speed.
  if (hits) expect(events[0]).toMatchObject({ kind: 'bullet', less: 14, E: 562.5 });
});

// The distances give a radius of 0.24 m: from z = -3 the skin is met after 2.76 m, and from 5 m up
// after 3.16, at 1.6 + 0.24. So a ray 0.3 m to the side misses. Infinity stands for no hit.
test.each([
  { what: 'across the middle', from: [0, 1, -3], to: [0, 0, 1], t: 2.76 },
  { what: 'past it', from: [0.3, 1, -3], to: [0, 0, 1], t: Number.POSITIVE_INFINITY },
  { what: 'away from it', from: [0, 1, -3], to: [0, 0, -1], t: Number.POSITIVE_INFINITY },
  { what: 'down on the head', from: [0, 5, 0], to: [0, -1, 0], t: 3.16 },
  { what: 'beyond its reach', from: [0, 1, -30], to: [0, 0, 1], t: Number.POSITIVE_INFINITY },
])('a ray $what of the player', ({ from, to, t }) => {
  const game = rangeHub();
  asTarget(game, 0);
  const [o, d] = [new Vector3().fromArray(from), new Vector3().fromArray(to)];
  expect(rayPlayer(game, o, d, 10)).toBeCloseTo(t);
});
