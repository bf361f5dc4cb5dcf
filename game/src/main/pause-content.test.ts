/*
 * Checks what the pause menu offers, on a trial game built by lab(). One test puts the id of each
 * card into a stubbed address and expects the map of that id back, with its texts. The other
 * presses a tile as the menu would and compares the creatures before and after.
 */
import { PerspectiveCamera } from 'three';
import { expect, test, vi } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { setLang, t } from '../core/text';
import { Factions } from '../factions/factions';
import type { Game } from '../game';
import { Player } from '../player/player';
import { mapOfPage } from '../world/maps/maps';
import { World } from '../world/world';
import { pauseMaps, pauseTabs } from './pause-content';
import { addSpawning } from './spawn';

function lab(): Game {
  const game = trialGame(new World(null));
  game.player = new Player(new PerspectiveCamera(), game.world);
  game.factions = new Factions(game);
  Object.assign(game, { freecam: { on: false }, input: { virtual: false } });
  addSpawning(game);
  return game;
}

test('every card of a map or scenario says what it is, and opens what it names', () => {
  const { list, scen = [], current } = pauseMaps(lab(), () => {});
  expect(current).toBe('lab');
  for (const map of [...list, ...scen]) {
    vi.stubGlobal('location', { search: `?map=${map}` });
    expect(mapOfPage(null).id).toBe(map);
    // A key that comes back unchanged counts as a text that is missing.
    for (const key of [`map.${map}`, `map.${map}.d`]) expect(t(key)).not.toBe(key);
  }
  vi.unstubAllGlobals();
});

test('the people of the course are replaced, not doubled, and others stay', () => {
  setLang('en');
  const game = lab();
  const guest = game.spawn(0, 0);
  game.spawnCourse();
  const { length } = game.creatures;
  const tiles = pauseTabs(game).flatMap(({ items = [] }) => items);
  // The tile is found by its English label, hence the language set at the start.
  tiles.find(({ label }) => label === 'Respawn course NPCs')?.fn();
  // With the guest alone, the equal lengths would prove nothing.
  expect(length).toBeGreaterThan(1);
  expect(game.creatures).toHaveLength(length);
  expect(game.creatures).toContain(guest);
});
