/*
 * Puts whole cars on a simulated road and checks how their doors swing, latch, bend, fall off and
 * meet what is beside them. A test sets up a car, changes its controls or its doors, and lets time
 * pass with `roll` or, with a body about, `live`. The outcome is then read from `car.doorSt`,
 * whose order is fixed for a kind of car, so the tests pick doors by index. What is drawn comes
 * from `car.doorU` instead, and needs a call of `car.update` first.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, driven, press, roadHub, roll } from '../trial';

const EMPTY = { half: 500 }; // m: room to reach any speed

/**
 * The two seconds let doors that were just opened reach their ends, so a test starts from rest.
 */
function onRoad(kind: CarKind, open = false): Car {
  const game = roadHub([]);
  Object.assign(game.world, EMPTY);
  const car = driven(game, kind);
  if (open) car.toggleAll();
  roll(game, 2);
  return car;
}

const angles = ({ doorSt }: Car) => doorSt.map(({ a }) => a);
const shut = ({ doorSt }: Car) => doorSt.map(({ latched }) => latched);
/**
 * Measured against each door's own limit, as a wing, a hinged door and a bus leaf needn't share
 * one.
 */
const wide = ({ doorSt }: Car) => doorSt.map(({ a, d }) => a > 0.97 * d.max);

// `swings` holds the indices of the doors that the car's own acceleration moves; the others must
// stay where they are.
describe.each([
  { kind: 'sedan', swings: [0, 1, 2, 3] },
  { kind: 'ev', swings: [0, 2] }, // wings weigh on struts
  { kind: 'bus', swings: [] },
] as const)('the doors of a $kind', ({ kind, swings }) => {
  test('stay as they are left while it stands', () => {
    const car = onRoad(kind, true);
    expect(wide(car)).not.toContain(false);
    const before = angles(car);
    roll(car.game, 1);
    // Compared exactly: an open door at rest may not creep even by a rounding error.
    expect(angles(car)).toEqual(before);
    car.toggleAll();
    roll(car.game, 1.5);
    expect(shut(car)).not.toContain(false);
  });

  test('are slammed within a second by pulling away, and flung open by hard braking', () => {
    const car = onRoad(kind, true);
    press(car, { throttle: 1 });
    roll(car.game, 1);
    // Doors outside `swings` must still be unlatched, so for a bus this expects four times false.
    expect(shut(car)).toEqual(car.doorSt.map((_, i) => swings.some((k) => k === i)));
    press(car, {});
    for (const door of car.doorSt) {
      car.toggleDoor(door, true);
      // Without a target a hinged door swings freely from 0.5 rad, and only the braking can carry
      // it past 1. Bus leaves keep theirs, as they are driven.
      door.target = door.d.bus === undefined ? null : door.target;
      door.a = 0.5;
    }
    press(car, { throttle: -1 });
    roll(car.game, 0.5);
    for (const i of swings) expect(car.doorSt[i].a).toBeGreaterThan(1);
  });
});

test('a wing that is let go falls shut below its half, and rises above it', () => {
  const car = onRoad('ev');
  const wings = car.doorSt.filter(({ d }) => d.gull);
  // The two wings start at 0.5 and 0.6. The one exactly at its half counts as falling and ends at
  // 0, the other ends at 1.
  wings.forEach((wing, i) => {
    wing.latched = false;
    wing.a = 0.5 + 0.1 * i;
  });
  roll(car.game, 3);
  expect(wings.map(({ a }) => a)).toEqual([0, 1]);
});

test('a car that is put elsewhere swings no door, nor do shut ones open by a blow', () => {
  const car = onRoad('sedan', true);
  const before = angles(car);
  // The speed jumps by 40 m/s between two substeps. Taken for an acceleration over 1/120 s that
  // would be 4800 m/s2, enough to slam every door.
  car.setVel(40, 0);
  car._doorStep(1 / 120);
  expect(angles(car)).toEqual(before);
  const other = onRoad('sedan');
  other.setVel(0, -20);
  roll(other.game, 0.2);
  expect(shut(other)).not.toContain(false);
});

test.each([
  { life: 0.76, sag: 0, minA: 0 },
  { life: 0.6, sag: 0.0075, minA: 0 },
  { life: 0.4, sag: 0.0375, minA: 0.04 },
  { life: 0.05, sag: 0.09, minA: 0.18 },
])('hinges with $life of their life left', ({ life, sag, minA }) => {
  const car = onRoad('sedan');
  const [door] = car.doorSt;
  car._doorDamage(door, 1 - life);
  // The angle equals the gap at once: damage that bends a latched door also springs it ajar.
  expect([door.sag, door.minA, door.a]).toEqual([sag, minA, minA].map((x) => expect.closeTo(x, 6)));
  car.toggleDoor(door, true);
  roll(car.game, 1.5);
  car.toggleDoor(door, false);
  roll(car.game, 2);
  // A bent door comes back only as far as its gap, so it never latches again.
  expect(door.latched).toBe(minA === 0);
  expect(door.a).toBeGreaterThanOrEqual(minA);
});

test('torn off it comes to lie flat beside the car, is drawn there when the car drives away, and is mended', () => {
  const car = onRoad('sedan', true);
  const [door] = car.doorSt;
  const clank = vi.spyOn(car.game.audio, 'clank');
  car.setVel(-3, 0); // a blast from its left
  // More than the whole life of 1, so the hinges give way in one blow.
  car._doorDamage(door, 1.1);
  expect(clank).toHaveBeenCalled();
  roll(car.game, 5);
  const { off } = door;
  if (!off) throw new Error('It is still on.');
  // The leaf's own x axis runs through its thickness. Upright or upside down are both flat, hence
  // the absolute value.
  expect(Math.abs(new Vector3(1, 0, 0).applyQuaternion(off.q).y)).toBeGreaterThan(0.999);
  // Lying flat, its middle is half its thickness above the ground.
  expect(off.pos.y).toBeCloseTo(door.d.box.h[0], 2);
  expect(off.pos.x - car.pos.x).toBeGreaterThan(1.2);

  // A copy, because the leaf's own vector is changed in place while it falls.
  const there = off.pos.clone();
  press(car, { throttle: 1 });
  roll(car.game, 2);
  car.update(1 / 60, 0.3);
  const drawn = new Vector3(...door.d.box.c).applyMatrix4(car.doorU.uDoor.value[0]);
  // The car's mesh still draws the lost leaf, so its matrix is in the car's frame and has to make
  // up for all that the car has driven since.
  expect(car.body.localToWorld(drawn).distanceTo(there)).toBeLessThan(0.001);

  car._resetDoors();
  expect([door.off, door.latched, door.life, door.mv.active]).toEqual([null, true, 1, false]);
  // Tearing a door off turns culling off, as the leaf may be in view when the car isn't; mending
  // has to turn it on again.
  expect(car.body.frustumCulled).toBe(true);
});

test('no blow takes a leaf off a bus', () => {
  const car = onRoad('bus');
  // Five times a whole life, yet bus leaves are left out of damage altogether.
  car._doorDamage(car.doorSt[0], 5);
  expect(car.doorSt[0]).toMatchObject({ off: null, latched: true, life: 1 });
});

test('a wall beside the car stops its doors, and a wing falls shut again', () => {
  const game = roadHub([[1.7, 1, 0, 0.3, 3, 12]]);
  const car = addCar(game, 'ev');
  car.toggleAll();
  roll(game, 3);
  // The first door and the wing are on the wall's side, the third is on the free side. The wall
  // keeps the wing from passing its half, so it drops back to 0.
  const [beside, wing, free] = angles(car);
  expect(beside).toBeGreaterThan(0.1);
  expect(beside).toBeLessThan(0.6);
  expect(wing).toBe(0);
  expect(free).toBeGreaterThan(1);
});

test('another car beside it stops its doors, too', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  addCar(game, 'sedan', 2.5);
  car.toggleAll();
  roll(game, 3);
  // The second door is skipped: the first faces the other car, the third opens on the far side.
  const [beside, , free] = angles(car);
  expect(beside).toBeGreaterThan(0.1);
  expect(beside).toBeLessThan(0.7);
  expect(free).toBeGreaterThan(0.9);
});

test('who stands in its way stops a door unhurt, and who falls against it swings it', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const { h } = addMind(game, { x: 1.4, z: 0.1 });
  live(game, 1);
  car.toggleDoor(car.doorSt[0]);
  live(game, 1);
  expect(car.doorSt[0].a).toBeLessThan(0.7);
  expect(h.state).toBe('calm');

  const other = addCar(roadHub([]), 'sedan');
  other.toggleAll();
  roll(other.game, 2);
  const { rag } = addMind(other.game, { x: 1.5, z: 1.1 }).h;
  // Every third value from index 2 is a z; 8/120 m is the way of one substep at 8 m/s.
  for (let o = 2; o < rag.px.length; o += 3) rag.px[o] += 8 / 120; // thrown towards its tail
  live(other.game, 1);
  expect(other.doorSt[0].a).toBeLessThan(0.8);
});

test('who stands beside a gull wing is pushed aside by it, and stays on his feet', () => {
  const game = roadHub([]);
  const car = addCar(game, 'ev');
  const { h } = addMind(game, { x: 1.6, z: -0.8 });
  live(game, 1);
  car.toggleDoor(car.doorSt[1]);
  live(game, 1.5);
  // Unlike a hinged door, the wing isn't stopped by the person and must get fully open.
  expect(wide(car)[1]).toBe(true);
  expect(h.state).toBe('calm');
});

test('in slow motion a door moves on in every frame, and the glass in it', () => {
  const car = onRoad('sedan');
  car.toggleDoor(car.doorSt[0]);
  // After 0.3 s the door is still on its way, so its angles before and after the last substep
  // differ.
  roll(car.game, 0.3);
  const edge = () => new Vector3(...car.doorSt[0].d.box.c).applyMatrix4(car.doorU.uDoor.value[0]).x;
  // No substep runs between these frames: only `alpha` changes, and the drawn leaf has to move by
  // over 1 mm for each quarter.
  const seen = [0, 0.25, 0.5, 0.75, 1].map((alpha) => {
    car.update(1 / 600, alpha);
    return edge();
  });
  for (let n = 1; n < seen.length; n++) expect(seen[n] - seen[n - 1]).toBeGreaterThan(0.001);
});

test('an open door chimes, in an electric car only while somebody drives it so', () => {
  const rings = (kind: CarKind, throttle: number) => {
    const car = onRoad(kind, true);
    const bell = vi.spyOn(car.game.audio, 'carBell');
    press(car, { throttle });
    roll(car.game, 0.1);
    // The second argument of the latest call tells whether it rings; a bell that was never called
    // counts as silent.
    const on = bell.mock.lastCall?.[1] ?? false;
    car._resetDoors();
    roll(car.game, 0.1);
    // Closing the doors must also end a chime that has begun.
    expect(bell.mock.lastCall?.[1] ?? false).toBe(false);
    return on;
  };
  expect([rings('sedan', 0), rings('ev', 0), rings('ev', 1), rings('bus', 1)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
});

test.each(['sedan', 'ev', 'bus'] as const)('the colliders of a %s move as fast as they say', (kind) => {
  const car = onRoad(kind);
  car.toggleAll();
  press(car, { throttle: 1, steer: 1 });
  roll(car.game, 0.35);
  for (const { mv, d } of car.doorSt) {
    // Gull wings are left out; only leaves on upright hinges are compared.
    if (d.gull) continue;
    const before = mv.pos.clone();
    // Both are copied before the step, which may write to the same vectors.
    const said = mv.vel.clone();
    roll(car.game, 1 / 120);
    const went = mv.pos.clone().sub(before).multiplyScalar(120);
    // The speed told before the substep is held against the way really gone in it. The slack is 15
    // percent and 0.05 m/s, as the leaf speeds up or slows down meanwhile.
    expect(went.distanceTo(said)).toBeLessThan(0.15 * said.length() + 0.05);
  }
});
