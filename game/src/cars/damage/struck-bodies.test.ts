import { expect, test, vi } from 'vitest';
import { offFeet } from '../../body/human/states';
import { addMind, live } from '../../body/mind/trial';
import { Doors } from '../../doors/doors';
import { Shards } from '../../fx/splinters';
import type { GearType } from '../specs/front-gear';
import { driven, press, roadHub } from '../trial';

/** A sedan meets somebody who stands across its way, at 11 m/s. */
function runDown(gear: GearType = 'stock') {
  const game = roadHub([]);
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  const { h } = addMind(game, { heading: Math.PI / 2 });
  const car = driven(game, 'sedan', 0, -4);
  car.setGear(gear);
  car.setVel(0, 11);
  press(car, { throttle: 1 });
  const glass = vi.spyOn(game.doors, 'hitCarGlass');
  const most = { lost: 0, up: 0, aside: 0 };
  let before = car.speed;
  live(game, 0.7, () => {
    most.lost += Math.max(0, before - car.speed);
    most.up = Math.max(most.up, h.pelvis.y);
    most.aside = Math.max(most.aside, Math.abs(h.pelvis.x));
    before = car.speed;
  });
  return { car, h, glass, ...most };
}

test('who is run down folds onto the bonnet, dents it, and strikes the windscreen with his head', () => {
  const run = runDown();
  const { car, h, lost, up } = run;
  expect(lost).toBeGreaterThan(0.02 * 11);
  expect(lost).toBeLessThan(0.07 * 11);
  expect(up).toBeLessThan(1.7);
  const broke = ({ glass }: typeof run) => glass.mock.results.some(({ value }) => value);
  expect([run, runDown(), runDown()].some(broke)).toBe(true); // one in four meets its frame
  const { P, rest } = car.deform;
  let deepest = 0;
  let ahead = 0; // m, where that is
  for (let i = 0; i < P.length; i += 3) {
    const way = Math.hypot(P[i] - rest[i], P[i + 1] - rest[i + 1], P[i + 2] - rest[i + 2]);
    if (way <= deepest) continue;
    deepest = way;
    ahead = rest[i + 2];
  }
  expect(deepest).toBeGreaterThan(0.02);
  expect(ahead).toBeGreaterThan(1);
  expect(h.phys.injuries.some(({ key }) => key === 'a.laceration')).toBe(true);
  expect(h.dmgLog.some(({ zone }) => zone === 'bumper' || zone === 'panel')).toBe(true);
});

test('whom a bus strikes at 90 km/h it hurts in the trunk or head; at 20 km/h they get up', () => {
  const struck = (kmh: number, seconds: number) =>
    [0, 1.5, 3, 4.5].map((heading) => {
      const game = roadHub([]);
      const { h } = addMind(game, { heading });
      driven(game, 'bus', 0, -7).setVel(0, kmh / 3.6);
      live(game, 0.4);
      press(game.cars[0], { brake: true });
      live(game, seconds);
      return h;
    });
  const grave = new Set(['a.liver', 'a.spleen', 'a.aorta', 'a.skull']);
  const struckHard = struck(90, 0.1);
  for (const { phys } of struckHard) expect(phys.injuries.some(({ key }) => grave.has(key))).toBe(true);
  for (const h of struck(20, 9)) expect(offFeet(h)).toBe(false);
});

test('a plough throws people aside, a ramp over the roof, spikes stab', () => {
  expect(runDown('plow').aside).toBeGreaterThan(1);
  expect(runDown('ramp').up).toBeGreaterThan(2.5);
  const { phys } = runDown('spike').h;
  expect(phys.injuries.filter(({ key }) => key === 'a.muscle').length).toBeGreaterThan(0);
});
