/*
 * Switches a car's wheels between kinds and checks how far their geometry reaches, which side it
 * faces, and that cars share it.
 */
import { expect, test } from 'vitest';
import { addCar, roadHub } from '../trial';

test('each kind of wheel has its look: on the outer face alone, shared by cars, and gone with it', () => {
  const car = addCar(roadHub([]), 'sedan');
  const [left, right] = car.wheels;
  const ordinary = left.spin.geometry;
  const half = car.spec.tw / 2;
  const reach = () => {
    // Measured on a copy, so that the shared geometry stays untouched.
    const box = left.spin.geometry.clone();
    box.computeBoundingBox();
    return [box.boundingBox?.min.x ?? 0, box.boundingBox?.max.x ?? 0];
  };
  car.setWheels('spike');
  expect(reach()[1]).toBeCloseTo(half + 0.248, 2);
  expect(reach()[0]).toBeGreaterThan(-half - 0.03);
  expect(right.spin.geometry).not.toBe(left.spin.geometry);
  car.setWheels('heavy');
  expect(left.spin.children).toHaveLength(1); // what is printed on its plate
  // The right wheel's outer side looks to negative x, so its plate is mirrored.
  expect(Math.sign(right.spin.children[0].position.x)).toBe(-1);
  const twin = addCar(car.game, 'sedan', 9);
  twin.setWheels('heavy');
  expect(twin.wheels[0].spin.geometry).toBe(left.spin.geometry);
  // An unknown name falls back to the stock wheel, with the very geometry it had at first.
  car.setWheels('of a game that is gone');
  expect([left.spin.geometry, left.spin.children.length, car.wheelType]).toEqual([ordinary, 0, 'stock']);
});
