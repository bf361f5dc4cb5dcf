/*
 * Checks which pages modPages offers for a given set of stores. Empty objects cast to the store
 * types are enough, because `offered` asks only whether each store is there.
 */
import { expect, test } from 'vitest';
import type { CustomMapStore, ModPackStore, ModService, PauseMaps } from './content';
import { modPages } from './mod-pages';
import type { PauseMenu } from './pause-menu';

const custom = {} as CustomMapStore;
const mods = {} as ModPackStore;
const service = {} as ModService;

test.each<[Partial<PauseMaps>, string[]]>([
  [{}, []],
  [{ service }, []], // nothing that it brings could be kept
  [{ mods, service }, ['mods', 'modio']],
  [{ custom, mods }, ['maps', 'mods']],
])('what the game can keep is offered', (maps, offered) => {
  expect(modPages({ maps } as PauseMenu).offered()).toEqual(offered);
});
