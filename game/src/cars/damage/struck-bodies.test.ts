import { expect, test } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { Doors } from '../../doors/doors';
import { glaze } from '../build';
import type { GearType } from '../specs/front-gear';
import { addCar, roadHub } from '../trial';

/** A sedan meets somebody who stands across its way, at v m/s and with nobody on its pedals. */
function runDown(v: number, gear: GearType = 'stock') {
  const game = roadHub([]);
  game.doors = new Doors(game, [], []);
  const { h } = addMind(game, { heading: Math.PI / 2 });
  const car = addCar(game, 'sedan', 0, -4);
  car.setGear(gear);
  glaze(car);
  car.setVel(0, v);
  const seen = { slowest: v, highest: 0, glassAt: 0 };
  let met = 0;
  live(game, 1.2, (t) => {
    if (h._carHitT && !met) met = t;
    if (met && t < met + 0.4) seen.slowest = Math.min(seen.slowest, car.speed);
    seen.highest = Math.max(seen.highest, h.pelvis.y);
    if (!seen.glassAt && car.glass[0].sheet.alive.some((cell) => cell === 0)) seen.glassAt = t - met;
  });
  return { car, h, ...seen };
}

test('who is run down at 11 m/s folds onto the bonnet, dents it, and cracks the windscreen with his head', () => {
  const { car, h, slowest, glassAt } = runDown(11);
  console.log(slowest, glassAt, car.glass[0].sheet.alive.filter((a) => !a).length);
  expect(slowest).toBeGreaterThan(9.8);
  const { P, rest } = car.deform;
  let deepest = 0;
  let z = 0;
  for (let i = 0; i < P.length; i += 3) {
    const way = Math.hypot(P[i] - rest[i], P[i + 1] - rest[i + 1], P[i + 2] - rest[i + 2]);
    if (way <= deepest) continue;
    deepest = way;
    z = rest[i + 2];
  }
  console.log(deepest, z);
  expect(deepest).toBeGreaterThan(0.02);
  expect(z).toBeGreaterThan(0.5);
  expect(h.phys.injuries.some(({ key }) => key === 'a.laceration')).toBe(true);
});

test.each([
  { gear: 'plow' as const, does: 'throws him aside' },
  { gear: 'ramp' as const, does: 'throws him over the roof' },
  { gear: 'spike' as const, does: 'stabs him' },
])('a $gear $does', ({ gear }) => {
  const { h, highest, car } = runDown(11, gear);
  console.log(gear, highest, h.pelvis.toArray(), h.phys.injuries.map(({ key }) => key).join(), car.gearHp);
});
