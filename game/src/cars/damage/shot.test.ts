import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { BloodFX } from '../../fx/blood/blood-fx';
import { watchPaint } from '../../fx/blood/trial';
import { BR } from '../../fx/paint/brushes';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { CarKind } from '../specs/spec';
import { addCar, driven, roadHub, roll } from '../trial';

interface DoorCase {
  readonly kind: CarKind;
  readonly i: number;
  readonly how: string;
  moves(car: Car, door: DoorState): void;
}

const FROM_LEFT = new Vector3(-1, 0, 0);

/** A bullet from 5 m to the car's left, at a height and so far ahead of its middle. */
function shoot(car: Car, y: number, z: number, { E = 500, ap = false } = {}) {
  const { game } = car;
  const o = new Vector3(5, y, z);
  const hit = game.rayVehicles?.(game.cars, o, FROM_LEFT, 20);
  if (!hit) throw new Error('missed');
  const passes = hit.car.shot(hit, o.clone().addScaledVector(FROM_LEFT, hit.t), FROM_LEFT, false, E, ap);
  return { hit, passes };
}

describe('rays', () => {
  test('find the nearest car, and pass through the one that somebody sits in', () => {
    const game = roadHub([]);
    const near = addCar(game, 'sedan');
    const far = addCar(game, 'bus', -5);
    const ray = (o: Vector3, skip: Car | null = null, reach = 20) => {
      const hit = game.rayVehicles?.(game.cars, o, FROM_LEFT, reach, skip);
      return hit ? { car: hit.car.kind, part: hit.part, wi: hit.wi } : null;
    };
    const side = new Vector3(5, 0.75, 0);
    expect(ray(side)).toEqual({ car: near.kind, part: 'body', wi: -1 });
    expect(ray(side, near)).toMatchObject({ car: far.kind });
    expect(ray(side, null, 3)).toBeNull();
    expect(ray(new Vector3(0, 0.75, 0), near)).toMatchObject({ car: far.kind }); // from the driver's seat
    const [[, front], , [, rear]] = near.spec.W;
    expect(ray(new Vector3(5, 0.25, front))).toEqual({ car: near.kind, part: 'wheel', wi: 0 });
    expect(ray(new Vector3(5, 0.25, rear))).toEqual({ car: near.kind, part: 'wheel', wi: 2 });
  });

  test('meet the wheels of a car that lies on its side', () => {
    const game = roadHub([]);
    const car = addCar(game, 'sedan');
    const tumble = car._tumbleInit();
    tumble.Q.setFromAxisAngle(new Vector3(0, 0, 1), Math.PI / 2); // its left side up
    tumble.C.set(0, 1, 0);
    car.setVel(0, 0);
    for (let n = 0; n < 30; n++) {
      roll(game, 0.1);
      car.update(0.1);
    }
    const wheel = car.wheels[0].pivot.getWorldPosition(new Vector3());
    car.group.updateWorldMatrix(true, true);
    wheel.setFromMatrixPosition(car.wheels[0].pivot.matrixWorld);
    const hit = game.rayVehicles?.(game.cars, wheel.clone().setY(5), new Vector3(0, -1, 0), 20);
    expect(hit).toMatchObject({ part: 'wheel', wi: 0 });
  });
});

describe('a bullet', () => {
  test('leaves its hole on the metal, wherever that is pushed later', () => {
    const game = roadHub([]);
    game.blood = new BloodFX(game.world, null);
    const car = addCar(game, 'sedan');
    const painted = watchPaint(game.blood);
    expect(shoot(car, 0.7, 0.3).passes).toBe(true);
    car.deform.dent(0.85, 0.7, 0.3, -1, 0, 0, 0.2, 0.6);
    const dented = shoot(car, 0.7, 0.3).hit.hit.p.x;
    const [first, second] = painted.filter(({ type }) => type === BR.HOLE);
    expect(dented).toBeLessThan(first.p.x - 0.1);
    expect(second.p.x).toBeCloseTo(first.p.x, 1);
  });

  test.each([
    { kind: 'sedan', i: 0, how: 'stands open', moves: (car, door) => car.toggleDoor(door) },
    { kind: 'sedan', i: 3, how: 'hangs on bent hinges', moves: (car, door) => car._doorDamage(door, 0.9) },
    { kind: 'sedan', i: 1, how: 'was torn off', moves: (car, door) => car.forceDoor(door) },
    { kind: 'ev', i: 3, how: 'is a raised wing', moves: (car, door) => car.toggleDoor(door) },
  ] satisfies DoorCase[])('meets a $kind’s door that $how as if it were shut', ({ kind, i, moves }) => {
    const game = roadHub([]);
    game.blood = new BloodFX(game.world, null);
    const car = addCar(game, kind);
    car.armor = { stop: 1100, glass: 1.6 };
    const door = car.doorSt[i];
    moves(car, door);
    roll(game, 2);
    const { c } = door.d.box;
    const mark = new Vector3(c[0], 0.7, c[2]); // below its window
    const { sg } = door.d;
    const pose = car.mat.clone().multiply(door.M);
    const painted = watchPaint(game.blood);
    for (const from of [1, -1]) {
      const o = mark
        .clone()
        .setX(mark.x + 0.5 * sg * from)
        .applyMatrix4(pose);
      const way = new Vector3(-sg * from, 0, 0).transformDirection(pose);
      const hit = game.rayVehicles?.(game.cars, o, way, 1.5);
      expect(hit?.part).toBe('door');
      expect(hit?.car.shot(hit, o.addScaledVector(way, hit.t), way)).toBe(false); // its plates hold
    }
    const holes = painted.filter(({ type }) => type === BR.HOLE);
    expect(holes).toHaveLength(3); // from the inside also one in its trim
    for (const { p } of holes) expect(p.distanceTo(mark)).toBeLessThan(0.15);
  });

  test('opens any tyre that still holds air, which pulls the car to that side', () => {
    const game = roadHub([]);
    const car = driven(game, 'sedan');
    const { z } = car.wheels[0];
    expect(shoot(car, 0.25, z).passes).toBe(false);
    roll(game, 1.5);
    expect(car.dmg.w[0].flat).toBeCloseTo(0.5, 1);
    car.dmg.w[0].leak = 0;
    shoot(car, 0.25, z);
    roll(game, 2);
    expect(car.dmg.w.map(({ flat }) => flat)).toEqual([1, 0, 0, 0]);
    car.setVel(0, 12);
    car.ctl.throttle = 1;
    roll(game, 1);
    expect(car.heading).toBeGreaterThan(0.02);
  });

  test('puts out the lamp that it strikes, and no other', () => {
    const game = roadHub([]);
    const car = addCar(game, 'sedan');
    const { c } = car.lights[0];
    const o = new Vector3(c.x, c.y, 9);
    const ahead = new Vector3(0, 0, -1);
    const hit = game.rayVehicles?.(game.cars, o, ahead, 20);
    if (hit) car.shot(hit, o, ahead);
    expect(car.lights.map(({ broken }) => broken).indexOf(true)).toBe(0);
    expect(car.lights.filter(({ broken }) => broken)).toHaveLength(1);
  });

  test.each([
    { what: 'of a pistol stops', E: 500, ap: false, slow: 0 },
    { what: 'that pierces armour goes on, slowly', E: 500, ap: true, slow: 0.346 },
  ])('$what at the plates of a patrol car', ({ E, ap, slow }) => {
    const car = addCar(roadHub([]), 'sedan');
    car.armor = { stop: 1100, glass: 1.6 };
    const { passes, hit } = shoot(car, 0.7, 0.3, { E, ap });
    expect(passes).toBe(slow > 0);
    expect(hit.slow).toBeCloseTo(slow, 3);
  });
});
