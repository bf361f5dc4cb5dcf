/*
 * Runs whole vehicle fires in simulated time and checks how they grow, spread, scorch people and
 * go out. A test gets its car from `parked`, lights it with `startBurn` or leaves that to a
 * neighbour or burning fuel, and lets `burnOn` step the cars while a callback watches and may stop
 * the run early. Cars meant to affect each other have to be parked in the same game, since
 * `parked` makes a new one by default. Timings are mostly checked against bounds rather than exact
 * values.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { Doors } from '../../doors/doors';
import { BloodFX } from '../../fx/blood/blood-fx';
import { watchPaint } from '../../fx/blood/trial';
import { BR } from '../../fx/paint/brushes';
import { Shards } from '../../fx/splinters';
import type { Game } from '../../game';
import { glaze } from '../build';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, roadHub } from '../trial';
import { startBurn, vehExtinguish, vehFlame } from './ignition';
import { vehStep } from './vehicle';

const FRAME = 1 / 30; // s: long enough for what takes minutes

/** Fire alone, until `seconds` have passed or `each` has seen enough. */
function burnOn(game: Game, seconds: number, each?: (t: number) => boolean | undefined): void {
  for (let t = FRAME; t < seconds; t += FRAME) {
    // Every car takes its step before the clock moves and before `each` looks, so the callback
    // sees them all at the same moment.
    for (const car of game.cars) vehStep(car, FRAME);
    // The flames count the burning cars anew only when `simTime` has moved on by more than half a
    // second; with the clock standing still, the old count would stay.
    game.simTime += FRAME;
    if (each?.(t)) return;
  }
}

/** One whose tank holds too little to burst. */
function parked(kind: CarKind, x = 0, game = roadHub([])): Car {
  game.explode = vi.fn();
  const car = addCar(game, kind, x);
  if (car.fuel) car.fuel.L = 1;
  return car;
}

test('a sedan burns from its first flame to a black wreck, and then goes out', () => {
  const car = parked('sedan');
  startBurn(car, 0.7);
  // `startBurn` keeps the larger target and the longer life, so 0.7 and the default 150 s stand.
  startBurn(car, 0.3, 20); // a smaller one changes nothing
  const seen: Record<number, number> = {};
  let out = 0;
  burnOn(car.game, 400, (t) => {
    const s = Math.round(t);
    // Picks the one step nearest to each whole second.
    if (car.burn && Math.abs(t - s) < FRAME / 2) seen[s] = car.burn.level;
    if (s === 25) expect(car.dmg.w.every(({ flat }) => flat === 0)).toBe(true);
    if (!car.burn) out = t;
    return !car.burn;
  });
  // The level closes in on 0.7 from 0.04 at 0.09/s: after 10 s it is 0.7 - 0.66 * e^-0.9 = 0.43,
  // after 30 s 0.66.
  expect([seen[10], seen[30]]).toEqual([expect.closeTo(0.43, 1), expect.closeTo(0.66, 1)]);
  // The fire lives 150 s, then falls from 0.7 to 0.03 at 0.03/s, which takes about 105 s more: out
  // at some 255 s.
  expect(out).toBeGreaterThan(200);
  expect(out).toBeLessThan(300);
  expect(car.char).toBeGreaterThan(0.7);
  expect(car.charU.uChar.value).toBe(car.char);
  expect([car.dmg.engine, car.dmg.w.filter(({ flat }) => flat === 1).length]).toEqual([0, 4]);
  expect(car.lights.filter(({ broken }) => broken).length).toBeGreaterThan(5);
});

describe('neighbours', () => {
  test.each([
    { what: 'side by side', row: ['sedan', 'ev'], apart: 2.8 },
    { what: 'with a lane between', row: ['ev', 'sedan'], apart: 4.6 },
    { what: 'in a full car park', row: ['sedan', 'ev', 'sedan', 'sedan', 'ev', 'sedan'], apart: 2.8 },
  ] as const)('$what set each other alight once, and not for ever', ({ row, apart }) => {
    const game = roadHub([]);
    const cars = row.map((kind, i) => parked(kind, apart * i, game));
    // A car without a fire gets a new record when it catches, so one that burned twice would make
    // this set larger than the row.
    const fires = new Set<object>();
    startBurn(cars[0], 0.7);
    burnOn(game, 1200, () => {
      for (const { burn } of cars) if (burn) fires.add(burn);
      return cars.every(({ burn }) => !burn);
    });
    expect(fires.size).toBe(cars.length);
    for (const { burn, batt, char } of cars) {
      // A sedan has no battery and counts as done; an ev must have burned its own out.
      expect([burn, char > 0.7, batt?.dead ?? true]).toEqual([null, true, true]);
    }
  });

  test('out of reach, deep in water or put away stay cold', () => {
    const game = roadHub([]);
    const fire = parked('sedan', 0, game);
    // The first stands too far off. The other two are near enough to be heated, so only the water
    // and the hidden group can keep them cold.
    const [far, wet, away] = [9, 3, -3].map((x) => parked('sedan', x, game));
    wet.sub = 0.8;
    away.group.visible = false;
    startBurn(fire, 1);
    burnOn(game, 90);
    expect([far, wet, away].map(({ radHeat }) => radHeat)).toEqual([0, 0, 0]);
  });
});

describe('put out', () => {
  test('by powder, for good; what the neighbour gave before does not light it again', () => {
    const game = roadHub([]);
    const car = parked('sedan', 0, game);
    startBurn(parked('sedan', 3, game), 0.7);
    burnOn(game, 100, () => Boolean(car.burn));
    expect(car.burn).not.toBeNull();
    burnOn(game, 20);
    // Taken away directly, so that from here on nothing but heat received earlier could light the
    // car again.
    game.cars[1].burn = null;
    let puffs = 0;
    // Each puff takes 0.01 off the level and 0.014 off the target. No time passes between puffs,
    // so the fire cannot grow back meanwhile.
    while (vehExtinguish(car, 0.01) > 0) puffs++;
    expect(puffs).toBeGreaterThan(10);
    burnOn(game, 60);
    expect(car.burn).toBeNull();
    expect(vehExtinguish(car, 0.01)).toBe(0);
  });

  test('by deep water', () => {
    const car = parked('sedan');
    startBurn(car, 1);
    burnOn(car.game, 5);
    // Just over the share of 0.66 from which nothing burns on a car.
    car.sub = 0.7;
    burnOn(car.game, 1);
    expect(car.burn).toBeNull();
    startBurn(car, 1);
    expect(car.burn).toBeNull(); // nor does it catch fire down there
  });
});

test('a bus is black first where it began to burn', () => {
  const game = roadHub([]);
  game.blood = new BloodFX(game.world, null);
  const car = parked('bus', 0, game);
  const painted = watchPaint(game.blood);
  const soot = () => painted.filter(({ type }) => type === BR.SOOT).map(({ p }) => p.z);
  startBurn(car, 0.7);
  burnOn(game, 40);
  expect(soot().length).toBeGreaterThan(5);
  // A bus fire starts with a reach of 0.6 m and creeps at 0.15 m/s times its level, so in 40 s it
  // gets no further than 0.6 + 0.15 * 0.7 * 40 = 4.8 m.
  expect(Math.min(...soot())).toBeGreaterThan(-2.5);
  // These 80 s come on top of the first 40: the rear is checked at two minutes.
  burnOn(game, 80);
  expect(Math.min(...soot())).toBeLessThan(-4);
});

test('its windows burst within two minutes, and its windscreen burns through', () => {
  const car = parked('ev');
  const { game } = car;
  game.shards = new Shards(game);
  const doors = new Doors(game, [], []);
  game.doors = doors;
  glaze(car);
  startBurn(car, 0.7);
  burnOn(game, 130, () => {
    doors.step(FRAME);
    // Never stops early: the glass is judged after the full 130 s.
    return false;
  });
  const [windscreen, ...others] = car.spec.windows.map((_, i) => car.glassLeft(i));
  expect(others.every((left) => left === 0)).toBe(true);
  // Holed but still standing: more than half of it is left, yet not all.
  expect(windscreen).toBeGreaterThan(0.5);
  expect(windscreen).toBeLessThan(1);
});

test('burning fuel on its roof sets it alight after a while', () => {
  const car = parked('sedan');
  const at = new Vector3(0, 1.4, 0);
  const up = new Vector3(0, 1, 0);
  // Each call adds 1 to the flame heat, and the car catches only above 55. The 55th just reaches
  // that, the 56th passes it.
  for (let n = 0; n < 55; n++) vehFlame(car, at, up, 1);
  expect(car.burn).toBeNull();
  vehFlame(car, at, up, 1);
  expect(car.burn).toMatchObject({ target: 0.6, life: 120 });
});

describe('people', () => {
  /** s until their clothes burn, and how hot their skin gets; with the car itself at height y. */
  function scorched(at: { x?: number; z?: number; y?: number }, kind: CarKind = 'sedan', invuln = false) {
    const game = roadHub([]);
    const car = parked(kind, 0, game);
    const { h } = addMind(game, at);
    h.invuln = invuln;
    startBurn(car, 0.7);
    // Stays infinite if the clothes never catch; then the run lasts its full 60 s.
    let alight = Number.POSITIVE_INFINITY;
    burnOn(game, 60, (t) => {
      if (h.fuel.some((s) => s > 0)) alight = t;
      return alight < t + 1;
    });
    return { alight, heat: Math.max(...h.marks.heat) };
  }

  test('in a car have six seconds before their clothes catch', () => {
    const { alight, heat } = scorched({});
    expect(alight).toBeGreaterThan(5.5);
    expect(alight).toBeLessThan(9);
    expect(heat).toBeGreaterThan(0);
  });

  test('in a bus have time to get to the doors, more the further from the tank they are', () => {
    const [beside, across, ahead] = [
      { x: 0.9, z: 1.5 },
      { x: -0.9, z: 1.5 }, // at the doorway
      { x: 0, z: 4.5 },
    ].map((at) => scorched(at, 'bus').alight);
    expect(beside).toBeLessThan(13);
    expect(across).toBeGreaterThan(18);
    // `ahead` may never catch, as infinity passes here. `across` has to, for nothing is greater
    // than infinity.
    expect(ahead).toBeGreaterThan(across + 8);
  });

  test('who is invulnerable, stands apart or passes far below is not even warmed', () => {
    const cold = { alight: Number.POSITIVE_INFINITY, heat: 0 };
    expect(scorched({}, 'sedan', true)).toEqual(cold);
    expect(scorched({ x: 2.4 })).toEqual(cold);
    expect(scorched({ y: -4 })).toEqual(cold);
    // The counterpart: at 1.3 m the same fire does warm the skin, so it is the distance that
    // spares the one at 2.4 m.
    expect(scorched({ x: 1.3 }).heat).toBeGreaterThan(0);
  });
});

test('sixteen burning cars throw about half the flames each', () => {
  const thrown = (n: number) => {
    const game = roadHub([]);
    // 20 m apart, out of reach of each other's heat.
    for (let i = 0; i < n; i++) startBurn(parked('sedan', 20 * i, game), 0.7);
    const spawn = vi.spyOn(game.fire.flames, 'spawn');
    const { flames } = game.fire;
    game.camera.position.set(0, 1.7, 0);
    // Sixteen cars stretch over 300 m, and far ones throw fewer flames. One fixed distance leaves
    // the number of fires as the only difference.
    vi.spyOn(game.camera.position, 'distanceTo').mockReturnValue(10);
    burnOn(game, 20);
    expect(flames.n).toBeGreaterThan(0);
    return spawn.mock.calls.length / n;
  };
  // The share is 2.2 / sqrt(n), at most 1: 0.55 for sixteen cars, and for four 1.1, cut to 1.
  expect(thrown(16) / thrown(4)).toBeCloseTo(0.55, 1);
});
