/*
 * Lets single drops fall on a sedan and checks which layer each one stains, and where. `drop`
 * builds a fresh world each time, poses the car, syncs the colliders and lets the drop fly for
 * half a second. Marks are given where they lie on the undented car with its doors shut, so a dent
 * or a swinging door carries them along.
 */
import { expect, test } from 'vitest';
import { BloodFX } from '../fx/blood/blood-fx';
import { pass, watchPaint } from '../fx/blood/trial';
import type { GearType } from './specs/front-gear';
import { addCar, roadHub } from './trial';

/** A drop of 4 mm radius at a point of the car, moving at (x, y, z) m/s. What it paints. `open`: the driver's door, rad. */
function drop(
  from: readonly [number, number, number],
  way: readonly [number, number, number],
  dent = false,
  gear: GearType = 'stock',
  open = 0,
) {
  const game = roadHub([]);
  // This must precede `addCar`: the car's layers are asked of `game.blood`, and without it they
  // are null.
  game.blood = new BloodFX(game.world, null);
  const car = addCar(game, 'sedan');
  if (dent) car.deform.dent(0.3, 0.9, 1.7, 0, -1, 0, 0.2, 0.5);
  if (open > 0) {
    Object.assign(car.doorSt[0], { latched: false, a: open });
    car._doorPose();
    car._doorMovers();
  }
  car.setGear(gear);
  car._syncMover();
  game.world.movers.sync();
  game.blood.surf.syncBodies();
  const painted = watchPaint(game.blood);
  game.blood.spawn(...from, ...way, 0.004, 0.05);
  pass(game.blood, 0.5);
  const first = car.mover.blood?.face0 ?? Number.NaN;
  // A layer owns six faces in a row from `face0`. Shell, doors and upper parts share one, so `on`
  // holds what shows on the outside; without a layer, NaN leaves it empty.
  return { car, on: painted.filter(({ face }) => face >= first && face < first + 6), painted };
}

test('a drop lands on the bonnet, and on a dented one it stays with the metal', () => {
  const [mark] = drop([0.3, 1.6, 1.7], [0, -5, 0]).on;
  expect(mark.n.y).toBeGreaterThan(0.9);
  expect(mark.p.y).toBeCloseTo(0.92, 1);
  const [dented] = drop([0.3, 1.6, 1.7], [0, -5, 0], true).on;
  expect(dented.p.y).toBeCloseTo(mark.p.y, 1);
});

test('what flies about in the cabin never shows on the outside', () => {
  // The roof is met from within, its normal pointing along the flight, so the shell doesn't count
  // it as a hit.
  expect(drop([0, 1.2, 0], [0, 9, 0]).on).toEqual([]); // at the roof
  expect(drop([0.2, 0.9, 0.1], [9, 0, 0]).on).toEqual([]); // at a door
});

test('on an open door it lands on the paint or the trim, and stays there when that is shut', () => {
  const square = Math.PI / 2; // it stands out to the left, over z = 0.9
  const outside = drop([1.4, 0.7, 1.6], [0, 0, -5], false, 'stock', square).on;
  // The drop meets the door 0.5 m out from its hinge, at 1.4 - 0.9. Shut, that spot lies 0.5 m
  // behind the hinge, at z 0.9 - 0.5 = 0.4.
  expect(outside[0]?.p).toMatchObject({ x: expect.closeTo(0.9, 1), z: expect.closeTo(0.4, 1) });
  const inside = drop([1.4, 0.7, 0.2], [0, 0, 5], false, 'stock', square);
  expect(inside.on).toEqual([]);
  expect(inside.painted[0]?.p).toMatchObject({ x: expect.closeTo(0.85, 1), z: expect.closeTo(0.4, 1) });
});

test('inside it lands on seats, each stain in one stretch of the cabin, and at the roof it ends', () => {
  const { car, painted } = drop([0.37, 1, 0.1], [0, -3, 0]);
  const stretch = car.cabinSlices.find(({ z0, z1 }) => z0 <= 0.1 && z1 > 0.1);
  expect(painted.length).toBeGreaterThan(0);
  for (const { face, p } of painted) {
    expect(face - (stretch?.blood?.face0 ?? 0)).toBeLessThan(6);
    expect(p.y).toBeCloseTo(0.5, 1); // the cushion
  }
  const soared = drop([0.1, 1.25, -0.3], [0, 9, 0]).painted;
  expect(soared.filter(({ p }) => p.y > 0)).toEqual([]); // nowhere on the car
});

test('the plough takes the blood of who is struck, and the bumper takes it again without', () => {
  // The drop starts far ahead and above and flies upwards, as only the car is wanted here.
  const { car } = drop([0, 5, 9], [0, 1, 0], false, 'plow');
  const [front] = car.bumpers;
  expect(front.blood).toBe(car.gearBlood);
  const layer = front.blood;
  car.setGear('ramp');
  // Changing gear keeps the same layer and only points it at the new mesh.
  expect([front.blood, layer?.mesh]).toEqual([layer, car.gear]);
  car.setGear('stock');
  expect(front.blood).toBe(front.part.blood);
});
