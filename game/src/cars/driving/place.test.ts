/*
 * Puts a moving car with a passenger somewhere else and checks both sides of the jump: what is
 * drawn right after it, and how car and passenger go on a second later.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../car';
import { addCar, press, roadHub } from '../trial';

const PLACE = { x: 30, y: 0, z: -20 };

test('a car put elsewhere is drawn there at once, drives on, and its people sit in it as before', () => {
  const car = addCar(roadHub([]), 'sedan');
  const { game } = car;
  const { h } = addMind(game, { x: 20 });
  h.sitInCar(car, car.seats[1]);
  // In the car's frame, so that the head can be compared before and after although the car has
  // moved and turned.
  const head = ({ inv }: Car) => new Vector3().fromArray(h.rag.x, 3 * P.HEAD).applyMatrix4(inv);
  const near = () => game.camera.position.copy(car.pos); // nobody far away moves
  live(game, 1, near);
  const before = head(car);
  // A leftover tilt, which being placed has to clear.
  car.pitch = 0.1;
  car.placeAt(PLACE, 2, 10);
  car.update(0.016, 0.3);
  expect(car.group.position.toArray()).toEqual([30, 0, -20]);
  expect(car.group.rotation.y).toBeCloseTo(2);
  expect(head(car).distanceTo(before)).toBeLessThan(0.05);
  expect(car.vel(new Vector3()).length()).toBeCloseTo(10);
  // Spares it the extra resistance of a car with nobody at the wheel, which would eat up the 10
  // m/s.
  car.npcDrive = true;
  press(car, { throttle: 1 });
  live(game, 1, near);
  expect(car.pos.distanceTo(new Vector3(30, 0, -20))).toBeGreaterThan(9);
  expect([h.ride?.car, h.state]).toEqual([car, 'sitchair']);
});
