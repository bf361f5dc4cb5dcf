/*
 * Plays out escapes in a simulated world and checks how long they take and in what state they
 * leave people. A test sets up a vehicle, seats people in it, gives them a reason to leave, and
 * lets time run. Most then hand over to watch, which notes when all are outside, when all stand,
 * and how often the car had to put somebody out by force. Others look directly at the escape
 * record, the script and the choice of exits. Many steps are drawn at random, so times are checked
 * against wide bounds, not exact values.
 */
import { expect, test } from 'vitest';
import type { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { live } from '../../body/mind/trial';
import { LONG, P } from '../../body/skeleton/particles';
import { infect } from '../../body/zombie/infection';
import type { Game } from '../../game';
import type { VehicleKind } from '../../world/course';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, driven } from '../trial';
import { nextAttempt } from './choice';
import { enrol } from './enrol';
import { addWreck, type LIES, leaveBy, seatIn, wreckHub } from './trial';

const isOutside = (c: Human): boolean => !c.ride && !c.inCab;

/** s until all are outside, and on their feet; also how often somebody was put there when nothing else helped. */
function watch(game: Game, car: Car, people: readonly Human[], seconds: number, each?: () => void) {
  // Infinity stands for not yet: an escape that does not happen in time fails the upper bound by
  // itself.
  const seen = { out: Number.POSITIVE_INFINITY, up: Number.POSITIVE_INFINITY, forced: 0 };
  const { forceOut } = car;
  // Counts the last resort that a stuck crawl falls back on, and still carries it out. The wrapper
  // stays on the car, so each car should be watched once.
  car.forceOut = (c, door) => {
    seen.forced++;
    forceOut.call(car, c, door);
  };
  live(game, seconds, (t) => {
    // Runs before the checks, so a caller's hook sees the moment of leaving in the same callback
    // in which it is noted.
    each?.();
    if (seen.out > t && people.every(isOutside)) seen.out = t;
    // Standing counts only in a callback after the one that noted the exit, so people on their
    // feet inside the vehicle don't set it.
    if (seen.up > t && seen.out < t && people.every(({ loco }) => loco.mode === 'stand')) seen.up = t;
  });
  return seen;
}

// The numbers are the seat, then after the jam flag the soonest and latest time in s to be
// outside. The lower bound catches people who slip out without the work the case calls for.
test.each<[string, CarKind, keyof typeof LIES, number, boolean, number, number]>([
  ['steps out of a door that opens', 'sedan', 'up', 1, false, 2, 7],
  ['beats on a window behind jammed doors', 'sedan', 'up', 1, true, 6, 90],
  ['climbs up out of a car on its side', 'ev', 'left', 0, true, 5, 45],
  ['crawls out from under a roof', 'sedan', 'roof', 2, true, 4, 45],
])('after a crash somebody %s, and stands up', (_, kind, lies, seat, jam, soonest, latest) => {
  const game = wreckHub();
  const car = addWreck(game, kind, lies, jam);
  const c = seatIn(game, car, seat);
  c.setState('flee');
  // Read after the flight has begun, so it is the script that leads the escape, not the person's
  // own.
  const mind = c.script;
  // 10 s beyond the latest exit, to leave time for standing up.
  const { out, up, forced } = watch(game, car, [c], latest + 10);
  expect(out).toBeGreaterThan(soonest);
  expect(out).toBeLessThan(latest);
  expect(forced).toBe(0);
  expect(up - out).toBeLessThan(10);
  expect([c._ex ?? null, car.escapers?.size]).toEqual([null, 0]);
  expect(c.script).not.toBe(mind); // it leads itself again
  expect(c.phys.conscious).toBeGreaterThan(0.7); // broken panes may have cut it
});

// Two people share each vehicle, and the time counts for the slower one.
test.each<[string, CarKind, keyof typeof LIES, number]>([
  ['a wreck', 'sedan', 'up', 15],
  ['a car on its side', 'ev', 'left', 45],
  ['a bus with shut doors', 'bus', 'up', 30],
  ['a bus on its roof', 'bus', 'roof', 45],
])('who turns in %s gets out', (_, kind, lies, latest) => {
  const game = wreckHub();
  const car = addWreck(game, kind, lies);
  game.onHumanHit = () => {};
  const people = [0, 3].map((seat) => seatIn(game, car, seat));
  for (const c of people) infect(c, true);
  live(game, 6);
  // Both must have turned before the clock of watch starts, or the test would time the living.
  expect(people.every(isLiveZombie)).toBe(true);
  expect(watch(game, car, people, latest).out).toBeLessThan(latest);
});

test.each<{ who: string; kind: VehicleKind; lame: boolean; latest: number }>([
  { who: 'in a car between two others', kind: 'sedan', lame: false, latest: 40 },
  { who: 'lame in a bus', kind: 'bus', lame: true, latest: 20 },
  { who: 'lame on a motorbike', kind: 'moto', lame: true, latest: 3 },
])('who turns $who gets out', ({ kind, lame, latest }) => {
  const game = wreckHub();
  const car = addCar(game, kind);
  // Either neighbours 2.1 m to each side hem the car in, or a thigh is broken; no case has both.
  if (!lame) for (const x of [-2.1, 2.1]) addCar(game, 'ev', x);
  game.onHumanHit = () => {};
  const c = seatIn(game, car, 0);
  if (lame) {
    c.rag.fractured[LONG.FEMUR_L] = 1;
    c.structVer++;
  }
  infect(c, true);
  live(game, 6);
  expect(isLiveZombie(c)).toBe(true);
  expect(watch(game, car, [c], latest).out).toBeLessThan(latest);
});

test('with a broken leg nobody crawls out of a car that drives on after a crash, until it stands', () => {
  const game = wreckHub();
  const car = driven(game, 'sedan');
  const c = seatIn(game, car, 1);
  c.rag.fractured[LONG.FEMUR_L] = 1;
  c.structVer++;
  // A fresh crash alone is reason enough to get out, so what holds the passenger back here must be
  // the driving.
  car.crashT = game.simTime;
  c.setState('flee');
  // Set again at each callback, so that the car keeps its speed for the whole 6 s.
  live(game, 6, () => car.setVel(0, 12));
  expect([c.ride?.car === car, car.doorSt.every(({ latched }) => latched)]).toEqual([true, true]);
  car.setVel(0, 0);
  expect(watch(game, car, [c], 12).out).toBeLessThan(12);
});

test('with a broken leg a frightened passenger opens the door of a bus from the floor, and crawls out', () => {
  const game = wreckHub();
  const bus = addCar(game, 'bus');
  const c = seatIn(game, bus, 1);
  c.rag.fractured[LONG.FEMUR_L] = 1;
  c.structVer++;
  // Lying is not among the states in which a passenger works at a door, so they must first pass on
  // to one such as crawling.
  c.setState('fallen');
  c.brain.knowsThreat = true;
  // Puts the fear back to its full value at each callback, so that it cannot fade before the door
  // is open.
  const scare = () => {
    c.brain.fear = 1;
  };
  expect(watch(game, bus, [c], 30, scare).out).toBeLessThan(30);
});

// The last column is an exit key as in choice.ts: w and the window's index.
test.each<[string, CarKind, number, string]>([
  ['the windscreen without a struggle', 'sedan', 0, 'w0'],
  ['a side window without a caught leg', 'sedan', 1, 'w4'],
  ['the high window of a bus, and lands on the feet', 'bus', 19, 'w13'],
])('somebody climbs out through %s', (_, kind, seat, exit) => {
  const game = wreckHub();
  const car = addWreck(game, kind);
  const c = seatIn(game, car, seat);
  live(game, 0.3);
  leaveBy(car, exit);
  let headOverHips = Number.NaN; // m, when the car lets go
  const { out, forced } = watch(game, car, [c], 7, () => {
    // Taken once, in the first callback that finds the person outside. If that does not come, NaN
    // fails the comparison below.
    if (Number.isNaN(headOverHips) && isOutside(c)) headOverHips = c.rag.x[3 * P.HEAD + 1] - c.pelvis.y;
  });
  expect(out).toBeLessThan(6.5);
  expect(forced).toBe(0);
  if (kind === 'bus') expect(headOverHips).toBeGreaterThan(0.2);
});

test('only people in a wreck fight their way out, and a repair lets them sit again', () => {
  const game = wreckHub();
  const car = addWreck(game, 'sedan');
  const c = seatIn(game, car, 1);
  // Makes the crash infinitely long ago, so that it no longer counts as a reason to leave.
  car.crashT = Number.NEGATIVE_INFINITY;
  const own = () => false;
  c.script = own;
  c.setState('calm');
  expect(c._ex ?? null).toBeNull(); // waits for its own door
  // One jammed door changes the answer: the same call as before now starts an escape, without
  // panic, and the person stays seated.
  car.doorSt[3].jam = true;
  c.setState('calm');
  expect([c._ex?.panic, c.script === own, c.state]).toEqual([0, false, 'sitchair']);
  live(game, 0.3);
  car.repair(true);
  // The repair must hand back the very script that enrol had stored, and leave the person in the
  // seat.
  expect([c._ex, c.script === own, c.ride?.car === car]).toEqual([null, true, true]);

  // Passengers of an upright bus get up and walk to an exit, so fleeing must not give them the
  // escape record of a car seat.
  const bus = addWreck(game, 'bus');
  const passenger = seatIn(game, bus, 0);
  passenger.setState('flee');
  expect([passenger._ex ?? null, passenger.onBus === bus]).toEqual([null, true]);
});

test('who is held by others in a bus on its side lets them work, and goes on alone once they let go', () => {
  const game = wreckHub();
  const bus = addWreck(game, 'bus', 'right');
  const c = seatIn(game, bus, 0);
  const { x, y, z } = c.pelvis;
  // A pull without the self mark counts as help from others, and struggles leaves such a person
  // alone.
  c.extractPull = { x, y, z };
  live(game, 4);
  expect(c._ex ?? null).toBeNull();
  c.extractPull = null;
  // One second is enough, since the record is made at once and only the first move waits for its
  // delay.
  live(game, 1);
  expect(c._ex?.car).toBe(bus);
});

test('first the handle, never the same twice running, and never the seat of a player at the wheel', () => {
  const game = wreckHub();
  const car = driven(game, 'sedan');
  const c = seatIn(game, car, 1);
  const e = enrol(car, c, 1, 0);
  const keys: string[] = [];
  for (let n = 0; n < 60; n++) {
    keys.push(nextAttempt(car, e, car.seats[1])?.key ?? '');
    // Only the first draw sees no failures, and so is limited to untried handles; from then on all
    // exits but the last one compete.
    e.fails++;
  }
  expect(keys[0]).toBe('d2');
  expect(keys.some((key, n) => n > 0 && key === keys[n - 1])).toBe(false);
  expect(keys).not.toContain('sD');
  // Without the player the seat is free and weighs 0.3 + 1 = 1.3 at full panic, so 60 further
  // draws are all but certain to pick it.
  car.driver = null;
  for (let n = 0; n < 60; n++) keys.push(nextAttempt(car, e, car.seats[1])?.key ?? '');
  expect(keys).toContain('sD');
});

// The 5 s follow from the rules for a calm bus: at least 4 s of patience and 1 s at the valve. In
// a fire the wait shrinks to 0.8 s, but people first need a moment to rise.
test.each([
  { what: 'patience runs out', danger: false, people: 5, soonest: 5, latest: 30 },
  { what: 'it burns', danger: true, people: 16, soonest: 3, latest: 30 },
])('a bus whose doors stay shut is empty once $what', ({ danger, people, soonest, latest }) => {
  const game = wreckHub();
  const bus = addWreck(game, 'bus');
  // Otherwise the crash would count as an emergency and cut the patience short in the first case.
  bus.crashT = Number.NEGATIVE_INFINITY;
  bus._fuelStep = () => {}; // the flames themselves are no part of this
  const all = Array.from({ length: people }, (_, i) => seatIn(game, bus, 2 * i));
  if (danger) {
    const quiet = {
      life: 150,
      x: 0,
      z: 0,
      reach: 0,
      acc: 0,
      sacc: 0,
      dmgT: 99,
      sootT: 99,
      radT: 99,
      warnT: 99,
    };
    bus.burn = { level: 0.1, target: 1, t: 0, ...quiet };
  } else for (const c of all) c.setState('flee');
  const { out, forced } = watch(game, bus, all, latest);
  expect(out).toBeGreaterThan(soonest);
  expect(out).toBeLessThan(latest);
  expect(forced).toBe(0);
  expect(bus.busRel.size > 0 && bus.doorSt.some(({ a }) => a > 0.9)).toBe(true);
  const broken = bus.glass.filter((_, i) => bus.glassLeft(i) < 0.7).length;
  // Panes are broken in the fire and in no other case: with patience alone, everybody must have
  // used the doors.
  expect(broken > 0).toBe(danger);
  const away = all.filter((c) => c.pelvis.distanceTo(bus.pos) > 12).length;
  // Measured at the end of the 30 s: of 16 people at least 9 must be more than 12 m away.
  if (danger) expect(away).toBeGreaterThan(people / 2); // nobody waits for the tank to burst
});
