/*
 * Checks that two lights serve the biggest fires, do not jump between them, and dim by day. Tests
 * lay patches or set people alight, step the game with burn() and read fire.lights. Order matters:
 * a light's glow and hold on its fire carry over from one burn() to the next.
 */
import { afterEach, expect, test } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import { S } from '../../core/settings';
import { burn, fireHub } from './trial';

/**
 * A glow of at most 40 cd falls by 50 cd/s, so it is dark within 0.8 s and then starts right at
 * its new fire.
 */
const FADED = 1.5; // s after which every light is at its fire

afterEach(() => {
  S.fx.muzzleLight = true;
});

test('two lights follow the two biggest fires', () => {
  const game = fireHub();
  const { fire } = game;
  const lit = () =>
    fire.lights
      .filter(({ intensity }) => intensity > 0)
      .map(({ position }) => Math.round(position.x))
      .sort((a, b) => a - b);
  fire.addPatch(0, 0, 0, 0, 1, 0, 5);
  burn(game, 0.1);
  expect(lit()).toEqual([0]);
  fire.addPatch(5, 0, 0, 0, 1, 0, 20);
  burn(game, 0.1);
  expect(lit()).toEqual([0, 5]);
  // Having a light counts 1.5 times, but the first fire's 1.5 x 0.35 = 0.53 is still less than the
  // 0.64 of this one.
  fire.addPatch(9, 0, 0, 0, 1, 0, 30);
  burn(game, FADED);
  expect(lit()).toEqual([5, 9]);
  const h = addPerson(game, { x: -4 });
  h.burning = 20; // parts
  burn(game, FADED);
  expect(lit()).toEqual([-4, 9]);
  h.burning = 0;

  S.fx.muzzleLight = false;
  burn(game, 0.02);
  expect(lit()).toEqual([]);
  S.fx.muzzleLight = true;
  burn(game, 0.1);
  expect(lit()).toHaveLength(2);
  fire.clear();
  expect(lit()).toEqual([]);
});

test('a fire that breaks out where another has just been put out has its light at once', () => {
  const game = fireHub();
  const { fire } = game;
  fire.addPatch(0, 0, 0, 0, 1, 0, 20);
  burn(game, 1);
  fire.patches.length = 0;
  fire.addPatch(5, 0, 0, 0, 1, 0, 20);
  // In 0.1 s the old light loses only 5 cd and still glows, so the dark one has to take the new
  // fire.
  burn(game, 0.1);
  expect(fire.lights.some(({ position, intensity }) => intensity > 0 && position.x === 5)).toBe(true);
});

test('what burns keeps its light at full speed, however slow the frames are', () => {
  const game = fireHub();
  const { lights } = game.fire;
  const { rag, def } = Object.assign(addPerson(game), { burning: 20 });
  burn(game, 1);
  for (let n = 0; n < 30; n++) {
    // At 20 fps a fire is looked for within 1 + 25 x 0.05 = 2.25 m, so 1.2 m a frame does not lose
    // it. Gliding alone would trail by 3 m; the light is held to 2.25 m.
    for (let k = 0; k < rag.x.length; k += 3) rag.x[k] += 1.2; // 24 m/s
    burn(game, 0.05, 20);
  }
  const [{ position, glow }] = lights;
  expect(Math.abs(rag.x[3 * def.CORE] - position.x)).toBeLessThan(2.5);
  expect(glow).toBeGreaterThan(30);
});

test('the light in a room never jumps while fires outgrow each other', () => {
  const game = fireHub();
  const { fire, world } = game;
  world.hemi.intensity = world.sun.intensity = 0;
  const people = [-4, 0, 4].map((x) => addPerson(game, { x }));
  const onTheWall = () =>
    fire.lights
      .map(({ position: { x }, intensity }) => intensity / (1 + (x - 4) ** 2))
      .reduce((a, b) => a + b);
  let steepest = 0; // lux in one frame, the flicker included
  for (let frame = 0, before = 0; frame < 600; frame++) {
    people.forEach((h, i) => {
      h.burning = Math.round(12 + 10 * Math.sin(0.02 * frame + 2 * i));
    });
    burn(game, 1 / 60);
    const now = onTheWall();
    steepest = Math.max(steepest, Math.abs(now - before));
    before = now;
  }
  // Flicker alone can take 10 of 40 cd in a frame, and fading less than 1 cd per light. Leaving at
  // full glow would show as 30 or more.
  expect(steepest).toBeLessThan(12);
});

test('by day a fire does not burn the wall beside it white; at night it lights the room', () => {
  const game = fireHub();
  const { fire, world } = game;
  fire.addPatch(0, 1, 0, 0, 0, 1, 20);
  const onTheWall = (sky: number, sun: number) => {
    world.hemi.intensity = sky;
    world.sun.intensity = sun;
    burn(game, FADED);
    const [{ position, intensity }] = fire.lights;
    return intensity / position.z ** 2; // lux
  };
  expect(onTheWall(1.35, 2.3)).toBeLessThan(3 * 2.3); // three suns
  expect(onTheWall(0.07, 0.16)).toBeGreaterThan(8);
});
