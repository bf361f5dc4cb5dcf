import { PerspectiveCamera } from 'three';
import { expect, test, vi } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { setLang } from '../core/text';
import { Factions } from '../factions/factions';
import type { Game } from '../game';
import { Player } from '../player/player';
import { World } from '../world/world';
import { pauseMaps, pauseTabs } from './pause-content';
import { addSpawning } from './spawn';

vi.mock('../world/maps/maps', async (original) => ({
  ...(await original<object>()),
  MAP_IDS: ['highway', 'metro', 'lab'],
}));

function lab(): Game {
  const game = trialGame(new World(null));
  game.player = new Player(new PerspectiveCamera(), game.world);
  game.factions = new Factions(game);
  Object.assign(game, { freecam: { on: false }, input: { virtual: false } });
  addSpawning(game);
  return game;
}

test('whoever builds a map finds it in the menu, in its place', () => {
  const game = lab();
  expect(pauseMaps(game, () => {})).toMatchObject({
    list: ['lab', 'metro'],
    scen: ['highway'],
    current: 'lab',
  });
  expect(pauseTabs(game).map(({ id }) => id)).toEqual(['map', 'scen', 'scene', 'freecam']);
});

test('the people of the course are replaced, not doubled, and others stay', () => {
  setLang('en');
  const game = lab();
  const guest = game.spawn(0, 0);
  game.spawnCourse();
  const { length } = game.creatures;
  const tiles = pauseTabs(game).flatMap(({ items = [] }) => items);
  tiles.find(({ label }) => label === 'Respawn course NPCs')?.fn();
  expect(length).toBeGreaterThan(1);
  expect(game.creatures).toHaveLength(length);
  expect(game.creatures).toContain(guest);
});
