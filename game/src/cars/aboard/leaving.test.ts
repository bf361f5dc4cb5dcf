/*
 * Puts people into the seats of a car, lets the world run for some seconds and checks by which way
 * and in what posture they come out. People get out in two ways: a change of state such as `calm`
 * or `flee` makes them leave by themselves, while `_placeOutside`, `forceOut` and `_dropRider` put
 * them out directly. Checks made with no run of `live` in between see only what the call itself
 * has done. Points that are compared with a cabin are first taken into the car's frame with
 * `car.inv`.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import type { TrialBox } from '../../body/ragdoll/trial';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, press, roadHub } from '../trial';

const l = new Vector3();

/**
 * `seats` holds indices into `car.seats`, and `people` keeps their order. Everybody is created 20
 * m or more aside and then seated, so that no body starts inside the car's shell.
 */
function parked(kind: CarKind, seats: number[], boxes: TrialBox[] = []) {
  const car = addCar(roadHub(boxes), kind);
  const people = seats.map((n) => {
    const { h } = addMind(car.game, { x: 20 + n });
    h.sitInCar(car, car.seats[n]);
    return h;
  });
  live(car.game, 0.2);
  return { car, game: car.game, people };
}

/**
 * An angle of 1 rad counts as open for cars and buses alike, as `isOpen` asks for more than 0.6 or
 * 0.9.
 */
const open = (car: Car, n: number) => Object.assign(car.doorSt[n], { a: 1, latched: false });

test('a passenger opens the own door, then stands outside it with the back to the car', () => {
  const { car, game, people } = parked('sedan', [1]);
  const [h] = people;
  h.setState('calm');
  expect(h.state).toBe('sitchair');
  live(game, 2.5);
  expect(h.ride).toBeNull();
  // The front passenger's door is on the side of negative x, so the pelvis has to be more than 1.2
  // m out on that side.
  expect(h.pelvis.x).toBeLessThan(-1.2);
  expect(h.phys.pain).toBe(0);
  expect(car.riders).toHaveLength(0);
  expect(car.seats[1].by).toBeNull();
});

test('with a broken thigh somebody crawls out of a wreck, but never stands up', () => {
  const { car, game, people } = parked('sedan', [1]);
  const [h] = people;
  h.rag.fracture(4, 0.5);
  car.crashT = game.simTime;
  h.setState('fallen');
  live(game, 16);
  expect(h.ride).toBeNull();
  expect(h.inCab).toBeFalsy();
  expect(h.state).toBe('fallen');
});

test.each<{ kind: CarKind; speed: number; out: boolean }>([
  { kind: 'sedan', speed: 0, out: true },
  { kind: 'bus', speed: 0, out: true },
  { kind: 'sedan', speed: 10, out: false },
])('a passenger in flames leaps up in a $kind at $speed m/s: $out', ({ kind, speed, out }) => {
  const { car, game, people } = parked(kind, [1]);
  const [h] = people;
  for (const i of [P.PELVIS, P.CHEST, P.SPINE]) h.ignite(i, 8);
  // The speed is set again throughout the run, or the car could slow down and the passenger would
  // be free to leap up after all.
  live(game, 2, () => {
    if (speed) car.setVel(speed, 0);
  });
  expect(h.ride === null).toBe(out);
  expect(h.brain.fear).toBeGreaterThan(1); // also in the aisle of a bus
});

test.each([
  { what: 'while it slides at 2.6 m/s', speed: 2.6, out: false },
  { what: 'at 6 m/s once it burns', speed: 6, burns: true, out: true },
  { what: 'while it hangs from the crane', hangs: 5, out: false },
  { what: 'once the crane has set it down', hangs: 0.1, out: true },
])('$what, out: $out', ({ speed = 0, burns, hangs, out }) => {
  const { car, people } = parked('bus', [0]);
  car.setVel(speed, 0);
  if (burns) car.burn = {} as typeof car.burn;
  if (hangs) {
    // `setY` lifts the car itself and returns its own vector; the clone gives the hoist a position
    // of the same height that doesn't change along with the car's.
    const pos = car.pos.setY(hangs).clone();
    car.hoist = { pos, heading: 0, pitch: 0, roll: 0, vel: new Vector3(), yawRate: 0 };
  }
  people[0].setState('flee');
  expect(people[0].onBus === car).toBe(out);
  // Whoever may leave is off the list of riders at once, so there is no `want` to read and the
  // result is null. Whoever may not stays a rider, with the wish kept for later.
  expect(car.riders[0]?.want ?? null).toBe(out ? null : 'flee');
});

test('nobody is put into a wall or into others', () => {
  // A wall along the left side, and somebody before the right door
  const { car, game, people } = parked('sedan', [0], [[1.7, 1, 0, 0.6, 2, 6]]);
  const { h: other } = addMind(game, { x: -1.45, z: 0.05 });
  const [h] = people;
  car._placeOutside(h, car.doorSt[0]);
  // Door 0 is on the left, where the wall leaves no room, so the body has to end up on the right,
  // at negative x, and still keep clear of the person there.
  expect(h.pelvis.x).toBeLessThan(-1);
  expect(h.pelvis.distanceTo(l.fromArray(other.rag.x, 0))).toBeGreaterThan(0.4);
  car.forceOut(h, car.doorSt[0]);
  expect(h.state).toBe('fallen');
  expect(l.fromArray(h.rag.x, 3 * P.HEAD).y).toBeLessThan(0.6);
});

test.each([-1, 1])('who is put out of a bus on its side (%i) lies beside it, never in it', (side) => {
  const { car, game, people } = parked('bus', [5]);
  // After a quarter turn half the bus' width points down from its origin, so it is raised before
  // it is rolled.
  car.pos.y += 0.95;
  car.roll = (side * Math.PI) / 2;
  car._tumbleInit();
  live(game, 3);
  for (const door of car.doorSt) {
    car.forceOut(people[0], door);
    live(game, 1);
    // In the frame of a bus on its side, y runs level with the ground: below 0 is beyond its
    // underside, above `y1` beyond its roof. Either way the body is beside it.
    const { y } = l.copy(people[0].pelvis).applyMatrix4(car.inv);
    expect(y < 0 || y > car.spec.y1).toBe(true);
    expect(people[0].pelvis.y).toBeGreaterThan(0);
  }
});

describe('people leave by', () => {
  test.each([
    { seat: 1, jams: [], opens: [], door: 2, what: 'their own door' },
    { seat: 1, jams: [2], opens: [1], door: 1, what: 'any open one when theirs is jammed' },
    { seat: 1, jams: [2], opens: [], door: 0, what: 'the first that opens' },
    { seat: 3, jams: [], opens: [3], door: 3, what: 'the open rear door, from the middle' },
    { seat: 3, jams: [], opens: [], door: 1, what: 'the left rear door, from the middle' },
  ])('$what', ({ seat, jams, opens, door }) => {
    // Nobody needs to sit there, as the door is chosen from the seat and the state of the doors
    // alone.
    const { car } = parked('sedan', []);
    for (const n of jams) car.doorSt[n].jam = true;
    for (const n of opens) open(car, n);
    expect(car._exitDoor(car.seats[seat])).toBe(car.doorSt[door]);
  });
});

test('passengers of a bus wait at its shut doors, also while it drives, and walk out when they open', () => {
  const { car, game, people } = parked('bus', [0, 1, 2, 3, 4, 5, 6, 7, 16, 17, 18, 20, 21]);
  for (const h of people) h.setState('flee');
  car.npcDrive = true;
  press(car, { throttle: 1, steer: 0.4 });
  live(game, 9, () => {
    for (const { rag, brain } of people) {
      brain.fear = 1; // they run, and press on those who stand at the door
      const { x } = l.fromArray(rag.x, 3 * P.PELVIS).applyMatrix4(car.inv);
      expect(Math.abs(x)).toBeLessThan(1.25);
    }
  });
  for (const h of people) expect(h.inCab).toBe(car);
  for (const h of people) {
    const { z } = l.fromArray(h.rag.x, 3 * P.PELVIS).applyMatrix4(car.inv);
    // The two doorways are around z = 5 and z = 0.26 in the bus' frame; everybody has to wait
    // within 1.6 m of one of them.
    expect(Math.min(Math.abs(z - 5), Math.abs(z - 0.26))).toBeLessThan(1.6);
  }
  press(car, { brake: true });
  live(game, 3);
  car.toggleBusDoor(0);
  car.toggleBusDoor(1);
  live(game, 9);
  expect(people.filter(({ inCab }) => inCab)).toHaveLength(0);
});

test('dropped with a velocity, a body moves at exactly that', () => {
  const { car, people } = parked('sedan', [0]);
  const { rag } = people[0];
  car._dropRider(0, new Vector3(3, 1, -2));
  // A particle's velocity is the way since its previous position times the 120 substeps of a
  // second: for 3 m/s, `px` lies 0.025 m behind `x`, and 120 * 0.025 gives 3 again. No substep may
  // run before this, or gravity would change it.
  const off = [3, 1, -2].map((v, k) => 120 * (rag.x[k] - rag.px[k]) - v);
  expect(Math.hypot(...off)).toBeLessThan(0.01);
});
