/*
 * Shoots, heats, drains, hangs and submerges cars, then reads the fuel, fire and dents that
 * result. A test sets up a road hub with a car, acts on it through `shoot`, a fire patch or a
 * hand-written tank value, lets `live` pass time, and asserts on the car and the game's lists.
 * Chance plays a part in much of this, so some tests pin `Math.random`, and those that don't
 * assert bounds wide enough for the draw. Explosions are stubbed where a test needs the burst
 * without the blast.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { H } from '../../body/ragdoll/trial';
import type { ExplodeOpts, Game } from '../../game';
import { Car } from '../car';
import { rayVehicles } from '../ray-vehicles';
import { SPECS } from '../specs/kinds';
import { addCar, driven, press, roadHub, roll } from '../trial';
import { vehShot } from './vehicle';

const PISTOL = 500; // J
const RIFLE = 1800;

/** A bullet flies at a point of the car's frame, from 3 m beside it. */
function shoot(car: Car, x: number, y: number, z: number, E = PISTOL, frag = false): void {
  // An x of 0 has sign 0 and would start the bullet inside the car; `|| 1` sends it in from the +x
  // side. Since y and z are those of the target, it flies straight across the car.
  const from = new Vector3(3 * Math.sign(x || 1), y, z).applyMatrix4(car.mat);
  const dir = new Vector3(x, y, z).applyMatrix4(car.mat).sub(from).normalize();
  const hit = rayVehicles([car], from, dir, 9);
  // A shot that meets nothing must not pass for one that did no harm.
  if (!hit) throw new Error('Missed');
  vehShot(car, hit, dir, frag, E);
}

/** Cars, fire and fuel, frame by frame. */
function live(game: Game, seconds: number, each?: () => void): void {
  // Frames last two substeps of H. Oil is not among what is updated here, so a test that needs it
  // does that in `each`.
  for (let n = Math.round(seconds / (2 * H)); n > 0; n--) {
    roll(game, 2 * H);
    game.fire.update(2 * H, []);
    game.fuel.update(2 * H, []);
    each?.();
  }
}

/** No spark, and nothing that bursts by chance. */
const calmly = () => vi.spyOn(Math, 'random').mockReturnValue(0.5);

// A pinned `Math.random` would otherwise go on deciding the tests that follow.
afterEach(() => {
  vi.restoreAllMocks();
});

test('a bullet into the filler cap drains a car onto the ground below it, one into its door does not', () => {
  calmly();
  const game = roadHub([]);
  const car = driven(game, 'sedan');
  const { fuel } = car;
  if (!fuel) throw new Error('No tank');
  const full = fuel.L;
  // The door comes first, as the tank must still be whole for its level to stay exactly the same.
  shoot(car, 0.92, 0.7, 0.4);
  live(game, 1);
  expect(fuel.L).toBe(full);
  shoot(car, 0.92, 0.88, -1.62);
  live(game, 20);
  expect(full - fuel.L).toBeGreaterThan(0.5);
  expect(full - fuel.L).toBeLessThan(1.5);
  // A car at rest feeds a single pool instead of starting new ones.
  const [pool, ...others] = game.fuel.list;
  expect(others).toEqual([]);
  expect([pool.x, pool.z]).toEqual([expect.closeTo(0.83, 1), expect.closeTo(-1.62, 1)]);

  press(car, { throttle: 1 });
  live(game, 3);
  expect(game.fuel.list.length).toBeGreaterThan(20);
  // After `slice(1)`, index i of the callback is the predecessor's index in the full list, so this
  // checks that the pools form one unbroken chain.
  expect(game.fuel.list.slice(1).every(({ prev }, i) => prev === game.fuel.list[i])).toBe(true);
});

test('a tank in the open leaks down to its lowest hole', () => {
  calmly();
  const game = roadHub([]);
  const fuel = { L: 13, diesel: false, tank: { x0: -0.14, x1: 0.14, y0: 0.5, y1: 0.7, z0: 0, z1: 0.4 } };
  const car = new Car(game, { ...SPECS.sedan, fuel }, 0, 0, 0);
  game.cars.push(car);
  shoot(car, 0.92, 0.6, 0.2, RIFLE);
  // The rifle bullet goes in at one side of the 28 cm wide tank and out at the other, which makes
  // two holes at the same height.
  expect(car.fuel?.holes).toEqual([
    expect.objectContaining({ x: expect.closeTo(0.14) }),
    expect.objectContaining({ x: expect.closeTo(-0.14) }),
  ]);
  live(game, 200);
  // The holes are at y 0.6 in a tank from 0.5 to 0.7. Less 3 cm that is 0.57, and 0.07 / 0.2
  // leaves 35 % of 13 l, about 4.55.
  expect(car.fuel?.L).toBeCloseTo(13 * 0.35, 0); // 3 cm below them still slops out
});

const hangAt = (car: Car, y: number) => {
  const still = { heading: 0, pitch: 0, roll: 0, yawRate: 0 };
  car.hoist = { ...still, pos: new Vector3(0, y, 0), vel: new Vector3() };
};

test.each([
  { where: 'under it', height: 0, burns: true },
  { where: 'far below it, on a crane', height: 4, burns: false },
])('fire $where: the car burns within 3 s: $burns', ({ height, burns }) => {
  // With 3 or more units of fuel under it, `igT` gains 1 a second and passes 2.5 between the two
  // checks, for an `igK` of 1. From 4 m up the patch is beyond the 1.5 m that flames reach.
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  if (height > 0) hangAt(car, height);
  live(game, 0.1);
  game.fire.addPatch(0.3, 0, -1, 0, 1, 0, 20);
  live(game, 2);
  expect(car.burn).toBeNull();
  live(game, 1);
  expect(car.burn !== null).toBe(burns);
  if (!burns) expect(car.fuel?.heat).toBe(0);
});

test('a tank in the fire bursts once, throws fuel round the car and stops its engine for good', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const bursts: ExplodeOpts[] = [];
  // `tankBoom` empties the tank and marks it done before it calls this, so fragments that strike
  // the cap from in here must neither leave a hole nor set off a second burst.
  game.explode = (_, opts = {}) => {
    bursts.push(opts);
    for (let n = 0; n < 40; n++) shoot(car, 0.92, 0.88, -1.62, RIFLE, true); // its own fragments
  };
  live(game, 0.1);
  game.startBurn?.(car, 1);
  // At a burn level of 1 the heat grows by 1 a second, and `boomAt` is 8 to 22 times `boomK`.
  live(game, 60);
  expect(bursts).toHaveLength(1);
  expect(bursts[0].noCar).toBe(car); // or it would fly across the map
  expect(car.fuel?.holes).toEqual([]);
  expect(car.power).toBe(0);

  car.respawn(false, true);
  expect(car.burn).toBeNull();
  expect(car.power).toBe(1);
  expect(car.fuel?.L).toBeGreaterThan(19);
});

test.each([
  { kind: 'sedan', L: 5, bursts: true },
  { kind: 'sedan', L: 40, bursts: false },
  { kind: 'bus', L: 5, bursts: false }, // diesel
] as const)(
  'a bullet into the cap may burst the tank of a $kind with $L l: $bursts',
  ({ kind, L, bursts }) => {
    const game = roadHub([]);
    const car = addCar(game, kind);
    live(game, 0.1);
    Object.assign(car.fuel ?? {}, { L });
    // The burst is read from `fuel.done`, so no real explosion is needed.
    game.explode = () => {};
    vi.spyOn(Math, 'random').mockReturnValue(0); // whatever may happen, does
    const [x, y, z] = car.spec.fuel?.cap ?? [];
    shoot(car, x ?? 0, y ?? 0, z ?? 0, RIFLE);
    expect(car.fuel?.done).toBe(bursts);
    expect(car.burn).not.toBeNull();
  },
);

test('a burst tank bends its car, and its fuel burns on the ground round that, not in it', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  live(game, 0.1);
  // Far above `boomAt`, so the next substep bursts the tank without any fire before it.
  Object.assign(car.fuel ?? {}, { heat: 99 });
  game.explode = () => {};
  live(game, 3);
  const around = game.fire.patches.filter(({ x, z }) => Math.hypot(x, z) > 3);
  expect(around.length).toBeGreaterThan(6);
  // The dents are put off to a later frame; emptying the queue by hand applies them before the
  // shape is read.
  while (game.later.length > 0) game.later.shift()?.();
  const { P, rest } = car.deform;
  expect(P.some((at, i) => at - rest[i] > 0.1)).toBe(true); // m
});

test('the drier a tank runs, the more its engine cuts out', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const runs = (L: number) => {
    Object.assign(car.fuel ?? {}, { L });
    let on = 0;
    // Samples 60 s of game time in steps of 20 ms, long enough to average out the two sines that
    // decide when the engine cuts out.
    for (let n = 0; n < 3000; n++) {
      game.simTime = n / 50;
      on += car.power;
    }
    return on / 3000;
  };
  const shares = [1.3, 1.1, 0.6, 0.1, 0.02].map(runs);
  // Sorts a copy: `sort` works in place, and `shares` would then be compared with itself. From 1.2
  // l the power is full, at 0.02 l it is nil.
  expect(shares).toEqual([...shares].sort((a, b) => b - a));
  expect(shares[0]).toBe(1);
  expect(shares[1]).toBeLessThan(0.9);
  expect(shares[3]).toBeGreaterThan(0.2);
  expect(shares[4]).toBe(0);
});

test('a car made whole takes no burning fuel along', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const on = { host: car, hostKind: 'car', lp: new Vector3(0, 1.4, 0), ln: new Vector3(0, 1, 0) } as const;
  game.fire.addPatch(0, 1.4, 0, 0, 1, 0, 15, on);
  game.fire.addPatch(4, 0, 0, 0, 1, 0, 15);
  live(game, 0.1);
  car.respawn(false, true);
  // `respawn` merely sets the fuel of patches on the car to 0; it takes a fire update to drop them
  // from the list.
  live(game, 0.1);
  expect(game.fire.patches.map(({ host }) => host)).toEqual([null]);
});

test('fuel that burns on an open door goes with it when that is shut', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const [door] = car.doorSt;
  car.toggleDoor(door);
  live(game, 1.5);
  vi.spyOn(Math, 'random').mockReturnValue(0.9); // it doesn't run down
  const [x, , z] = door.hp;
  // The drop starts half a metre along z and flies back at 12 m/s, into the door that stands open
  // across its way.
  game.fire.fuelDrop(x, 0.7, z + 0.5, 0, 0, -12, 5);
  live(game, 0.1);
  const [patch] = game.fire.patches;
  expect(patch.host).toBe(car);
  // Further out than the car's flank, so it sticks to the open door, although its host is the car.
  expect(patch.x).toBeGreaterThan(1.4);
  car.toggleDoor(door);
  live(game, 1.5);
  expect(door.latched).toBe(true);
  expect(patch.x).toBeCloseTo(0.9, 1);
});

test.each([
  { where: 'over', height: 1, burns: true },
  { where: 'half in', height: -0.8, burns: true },
  { where: 'deep in', height: -1.2, burns: false },
])('a car that hangs $where a pool leaks onto its water, and goes on burning: $burns', (given) => {
  const game = roadHub();
  const { x0, x1, z0, z1, water } = game.world.pool;
  const car = addCar(game, 'sedan');
  hangAt(car, water + given.height);
  car.hoist?.pos.setX((x0 + x1) / 2).setZ((z0 + z1) / 2);
  live(game, 0.1);
  const full = car.fuel?.L ?? 0;
  // Written straight into the tank, as a shot might also light it. At 0.88 m above the origin of a
  // level car, the hole is 1.88 m over the water, 0.08 m over it, or 0.32 m below.
  car.fuel?.holes.push({ x: 0.92, y: 0.88, z: -1.62, r: 0.2 });
  game.startBurn?.(car, 0.5);
  let drowned = 0; // flames
  vi.spyOn(game.fire.flames, 'spawn').mockImplementation((x, y, z) => {
    // Replaces the real spawn, so flames are counted here but not made.
    if (game.world.waterDepth(x, y, z) > 0) drowned++;
  });
  live(game, 5, () => game.oil.update(2 * H, []));
  expect(drowned).toBe(0);
  const lost = full - (car.fuel?.L ?? 0);
  expect(lost).toBeGreaterThan(0.4);
  expect(game.oil.total / lost).toBeGreaterThan(0.3); // the rest still rises, or has dried up
  expect(game.oil.total / lost).toBeLessThan(0.71);
  expect(game.fuel.list).toEqual([]);
  expect(car.burn !== null).toBe(given.burns);
});
