/*
 * Paints cars in a small trial world and reads the colours back from the vertices of their shell
 * and gear. Samples are found by rest position, so a point leads to the same vertex before and
 * after painting. Time passes only through explicit updates, which lets the sweep be caught
 * halfway.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import type { Car } from '../car';
import { GEAR_TYPES } from '../specs/front-gear';
import { addCar, roadHub } from '../trial';

/** Colour of the vertex nearest to a point of the shell, as it was built. */
function at(car: Car, x: number, y: number, z: number): Color {
  const { rest, loftV, geo } = car.deform;
  let [nearest, found] = [Number.POSITIVE_INFINITY, 0];
  // Only the first loftV vertices are searched; their index serves the rest positions and the
  // colours alike.
  for (let i = 0; i < loftV; i++) {
    const away = Math.hypot(rest[3 * i] - x, rest[3 * i + 1] - y, rest[3 * i + 2] - z);
    if (away < nearest) [nearest, found] = [away, i];
  }
  return new Color().fromBufferAttribute(geo.attributes.color, found);
}

const bonnet = (car: Car) => at(car, 0.3, 0.85, 1.6);
const boot = (car: Car) => at(car, 0.3, 0.95, -1.95);
/**
 * Ratios, since a vertex holds the paint times its shade: shading scales all channels alike and
 * cancels out.
 */
const isRed = ({ r, g, b }: Color) => r > 4 * g && r > 4 * b;

test('paint runs from nose to tail, and lamps keep their colour', () => {
  const car = addCar(roadHub([]), 'sedan');
  const { aLight, color } = car.deform.geo.attributes;
  const lamp = Array.from({ length: color.count }, (_, i) => i).find((i) => aLight.getX(i) >= 0) ?? 0;
  const glass = new Color().fromBufferAttribute(color, lamp);
  car.paint(0x7a1010, true);
  expect(isRed(bonnet(car))).toBe(false);
  // A sweep takes 0.45 s. After 0.15 s its front has gone a third of the way, past the bonnet but
  // not the boot; the next 0.4 s end it.
  car.update(0.15);
  expect([isRed(bonnet(car)), isRed(boot(car))]).toEqual([true, false]);
  car.update(0.4);
  expect(isRed(boot(car))).toBe(true);
  expect(new Color().fromBufferAttribute(color, lamp)).toEqual(glass);
});

test('a car built in pure red takes another colour, too', () => {
  const { game } = addCar(roadHub([]), 'sedan');
  // Pure red leaves green and blue at zero, so shades must come from the red channel alone.
  const red = new (game.cars[0].constructor as typeof Car)(game, 'sedan', 9, 0, 0, 0xff0000);
  expect(isRed(bonnet(red))).toBe(true);
  red.paint(0x2040c0);
  expect(bonnet(red).b).toBeGreaterThan(3 * bonnet(red).r);
});

test('front gear takes the paint, makes the car longer, and fits no bus', () => {
  const { game } = addCar(roadHub([]), 'ev');
  const [ev] = game.cars;
  for (const type of GEAR_TYPES) {
    ev.setGear(type);
    expect(ev.gear === null).toBe(type === 'stock');
    ev.gear?.geometry.computeBoundingBox();
    // Stock has no mesh, so 2.4 is taken as its foremost z.
    const ahead = (ev.gear?.geometry.boundingBox?.max.z ?? 2.4) - ev.spec.len / 2;
    expect(Math.abs(ahead - (ev._ef() - ev.ext.f))).toBeLessThan(0.12);
  }
  ev.paint(0x7a1010);
  ev.setGear('plow');
  expect(isRed(new Color().fromBufferAttribute(ev.gear!.geometry.attributes.color, 0))).toBe(true);
  const bus = addCar(game, 'bus', 20);
  bus.setGear('ramp');
  expect(bus.gear).toBe(null);
});
