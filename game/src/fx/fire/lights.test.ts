import { afterEach, expect, test } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import { S } from '../../core/settings';
import { daylight } from '../sprites';
import { burn, fireHub } from './trial';

afterEach(() => {
  S.fx.muzzleLight = true;
});

test('two lights follow the two biggest fires', () => {
  const game = fireHub();
  const { fire } = game;
  const lit = () => fire.lights.map(({ intensity, position }) => (intensity > 0 ? position.x : null));
  fire.addPatch(0, 0, 0, 0, 1, 0, 5);
  burn(game, 0.02);
  expect(lit()).toEqual([0, null]);
  fire.addPatch(5, 0, 0, 0, 1, 0, 20);
  burn(game, 0.02);
  expect(lit()).toEqual([5, 0]);
  fire.addPatch(9, 0, 0, 0, 1, 0, 10);
  burn(game, 0.02);
  expect(lit()).toEqual([5, 9]);
  const h = addPerson(game, { x: -4 });
  h.burning = 20; // parts
  burn(game, 0.02);
  expect(lit()).toEqual([expect.closeTo(-4, 1), 5]);
  h.burning = 0;

  S.fx.muzzleLight = false;
  burn(game, 0.02);
  expect(lit()).toEqual([null, null]);
  S.fx.muzzleLight = true;
  burn(game, 0.02);
  fire.clear();
  expect(lit()).toEqual([null, null]);
});

test('by day a fire does not burn the wall beside it white; at night it lights the room', () => {
  const game = fireHub();
  const { fire, world } = game;
  fire.addPatch(0, 1, 0, 0, 0, 1, 20);
  const onTheWall = (sky: number, sun: number) => {
    world.hemi.intensity = sky;
    world.sun.intensity = sun;
    burn(game, 0.02);
    const [{ position, intensity }] = fire.lights;
    return intensity / position.z ** 2; // lux
  };
  expect(onTheWall(1.35, 2.3)).toBeLessThan(3 * 2.3); // three suns
  expect(onTheWall(0.07, 0.16)).toBeGreaterThan(8);
});

test('smoke and powder darken at night, not in a room that lamps light', () => {
  const game = fireHub();
  const { world } = game;
  const seen = (sky: number, dark: number) => {
    world.hemi.intensity = sky;
    world.dark = dark;
    burn(game, 0.02);
    return daylight.value;
  };
  expect(seen(0.3, 0)).toBe(1);
  expect(seen(0.07, 0.92)).toBeLessThan(0.3);
});
