// list.ts: the game's recordings and the module that makes each.

import { BODIES } from './bodies';
import { CABIN } from './cabin';
import { DEBRIS } from './debris';
import { ELEMENTS } from './elements';
import { LAUNCHERS } from './launchers';
import { fileOf, type Recipes } from './recording';
import { RELOADS } from './reloads';
import { SHOTS } from './shots';
import { SIGNALS } from './signals';
import { VOICES } from './voices';

/**
 * Each key must be the name of its module in sound/, because SOUNDS builds the module's path from
 * it.
 */
export const FAMILIES: Readonly<Record<string, Recipes>> = {
  shots: SHOTS,
  reloads: RELOADS,
  launchers: LAUNCHERS,
  elements: ELEMENTS,
  bodies: BODIES,
  debris: DEBRIS,
  signals: SIGNALS,
  voices: VOICES,
  cabin: CABIN,
};

/**
 * Maps each output file to its module: ugl_load, for one, leads to sound/launchers.ts. If two
 * families yield the same file name, the later one wins.
 */
export const SOUNDS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(FAMILIES).flatMap(([family, recipes]) =>
    Object.keys(recipes).map((key) => [`sound/${fileOf(key)}`, `sound/${family}.ts`]),
  ),
);
