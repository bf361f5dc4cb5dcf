/*
 * Drives cars into a wall or strikes them directly, and checks how far the damage goes and that a
 * repair or respawn undoes it. `intoWall` covers the whole path from motion through contact to
 * dents, while the direct calls of `car.crash` fix place, depth and speed for one blow. The two
 * measuring helpers read the vertex array `P`, three numbers a vertex with z last, against the
 * collider's front or against the shape at rest. Bumper 0 is the front one and 1 the rear.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { H } from '../../body/ragdoll/trial';
import type { Car } from '../car';
import { rayHit } from '../shell/ray';
import { SPECS } from '../specs/kinds';
import type { CarKind } from '../specs/spec';
import { addCar, driven, roadHub, roll } from '../trial';

/** Straight into a wall at v m/s, its bumper 1 m before it. */
function intoWall(kind: CarKind, v: number): Car {
  const game = roadHub([[0, 2, 10, 5, 4, 1]]);
  const car = addCar(game, kind, 0, 8.5 - SPECS[kind].len / 2);
  car.setVel(0, v);
  roll(game, 1);
  car.update(1);
  return car;
}

/** How far its metal stands out beyond its collider, which is what the wall stops, m. */
function standsOut({ deform: { P, loftV }, ext }: Car): number {
  // Starts at 0, so metal that ends behind the collider's front counts as not standing out at all.
  let most = 0;
  for (let i = 2; i < 3 * loftV; i += 3) most = Math.max(most, P[i] - ext.f);
  return most;
}

/** How deep its nose is dented, m. */
function pushedIn({ deform: { P, rest } }: Car): number {
  let most = 0;
  // Only a move backwards is positive; metal pushed ahead from the tail does not count.
  for (let i = 2; i < P.length; i += 3) most = Math.max(most, rest[i] - P[i]);
  return most;
}

describe('a wall', () => {
  test('at 10.5 m/s pushes a nose in by a third of a metre, darkens its lamps and loosens the bumper', () => {
    const car = intoWall('sedan', 10.5);
    const { len } = car.spec;
    expect(len / 2 - car.ext.f).toBeGreaterThan(0.05);
    expect(pushedIn(car)).toBeGreaterThan(0.25);
    expect(pushedIn(car)).toBeLessThan(0.45);
    expect(car.lights.filter(({ broken, type }) => broken && type === 'head').length).toBeGreaterThan(0);
    expect(car.lights.filter(({ broken, type }) => broken && type === 'tail')).toEqual([]);
    expect(car.bumpers[0].part).toMatchObject({ deb: null });
    // Not 0 once its strength is below 0.55, while `deb` stays null as long as some is left. A
    // single blow above 7 m/s does that with a dent of about 0.14 to 0.36 m, at 2.4 for each metre
    // plus 0.12.
    expect(car.bumpers[0].part.hinge).not.toBe(0);
    expect(car.bumpers[1].part.hp).toBe(1);
    expect(car.dmg.engine).toBeLessThan(0.8);
    expect(car.ext.b).toBeCloseTo(len / 2, 1);
  });

  test('presses the whole nose flat, so that its corners never stand in the wall', () => {
    // Worth its own test because the collider follows the middle one of five bands: corners that
    // lag behind the rest would not lengthen it.
    for (const v of [10.5, 12]) expect(standsOut(intoWall('sedan', v))).toBeLessThan(0.07);
  });

  test('at 15 m/s throws the bumper onto the road, where it lies still, and a respawn makes all whole', () => {
    const car = intoWall('sedan', 15);
    // `active` is copied here as a plain value, so it is read anew after the respawn; `part` is
    // the live object and shows later changes itself.
    const { part, active } = car.bumpers[0];
    expect(part.deb).not.toBeNull();
    expect(active).toBe(false);
    roll(car.game, 4);
    const lies = part.mesh.position.clone();
    expect(lies.y).toBeCloseTo(car.spec.bumperDim[1] / 2, 1);
    roll(car.game, 1);
    // After more than 1 s nearly still, `fall` returns at once, so it must not creep any more.
    expect(part.mesh.position.distanceTo(lies)).toBeLessThan(0.01);
    const half = car.spec.bumperDim[0] / 2;
    // Both ends are measured, since a long part can have its middle clear of the wall and one end
    // inside it.
    const ends = [half, -half].map((x) => part.mesh.localToWorld(new Vector3(x, 0, 0)).z);
    expect(Math.max(...ends)).toBeLessThan(9.5); // the wall's face
    car.respawn(false, true);
    expect(part.mesh.parent).toBe(car.body);
    expect(part).toMatchObject({ hp: 1, hinge: 0, deb: null });
    expect(car.bumpers[0].active).toBe(true);
    expect(car.lights.some(({ broken }) => broken)).toBe(false);
    expect(car.dmg.engine).toBe(1);
    expect(pushedIn(car)).toBeCloseTo(0, 5);
  });

  test('at 2 m/s leaves no trace', () => {
    const car = intoWall('sedan', 2);
    expect(car.ext.f).toBe(car.spec.len / 2);
    // Exactly 1: a blow at this end that got past the 0.004 m limit in `crash` would have cost the
    // bumper some strength.
    expect(car.bumpers[0].part.hp).toBe(1);
  });
});

test('gear takes the blow first, and bends', () => {
  const [bare, guarded] = (['stock', 'bullbar'] as const).map((type) => {
    const car = addCar(roadHub([]), 'sedan');
    car.setGear(type);
    car.crash(0, car.spec.hitY, car.spec.len / 2, 0, 0, -1, 0.2, 9);
    return car;
  });
  expect(pushedIn(guarded)).toBeLessThan(0.5 * pushedIn(bare));
  expect(guarded.gearHp).toBeLessThan(0.6);
  expect(guarded.lights.some(({ broken }) => broken)).toBe(false);
});

test('a dented corner bends its wheel and shortens nothing; a dented roof neither', () => {
  const car = addCar(roadHub([]), 'sedan');
  const { len, wid, y1 } = car.spec;
  car.crash(wid / 2, 0.6, len / 2, -0.5, 0, -0.87, 0.4, 4);
  expect(car.ext.f).toBeCloseTo(len / 2, 2);
  // The reach is 0.9 + 0.4 = 1.3 m if the full depth counts, which takes in just one wheel. The
  // sign is random, hence the absolute value.
  expect(car.dmg.w.map(({ camber }) => Math.abs(camber) > 0.03)).toEqual([true, false, false, false]);
  car.crash(0, y1, 0, 0, -1, 0, 0.2, 4);
  expect(car.ext.b).toBeCloseTo(len / 2, 1);
});

test('a repair leaves the driver at the wheel and the car in motion', () => {
  const game = roadHub([]);
  const car = driven(game, 'sedan');
  car.setVel(0, 9);
  car.crash(0, 0.6, 2.2, 0, 0, -1, 0.3, 12);
  car.dmg.w[0].flat = 1;
  car.repair(true);
  expect(car.dmg.w[0].flat).toBe(0);
  expect(car.speed).toBe(9);
  expect(car.driver).toBe(game.player);
});

test('four dents of one landing share one pass over the mesh', () => {
  const car = addCar(roadHub([]), 'sedan');
  // Stands for one pass over the mesh, and has to be watched before the landing makes its dents.
  const pass = vi.spyOn(car.deform.geo, 'computeBoundingSphere');
  car._land(9);
  roll(car.game, H);
  car.update(H);
  expect(pass).toHaveBeenCalledTimes(1);
  // The dented mesh must still be found by a ray from below after that single pass.
  expect(car.deform.raycast(0, -1, 1.3, 0, 1, 0, 9, rayHit())).toBeGreaterThan(0);
});
