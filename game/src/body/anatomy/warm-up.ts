// warm-up.ts: builds the anatomy while the game already runs. Until then the views show skin alone.

import { QUAD } from '../animal/quadruped/definition';
import { HUMAN } from '../shape/human-def';
import { loadBake } from './meshing/load-bake';
import { anatomyInPieces, buildAnatomyGeometry } from './shapes/geometry';

const SLICE = 4; // ms of work between two pictures

const kinds = () => [HUMAN, QUAD.animal_l, QUAD.animal_s];

export function* warmUpAnatomy(): Generator<Promise<void> | undefined> {
  yield loadBake();
  let began = performance.now();
  for (const def of kinds()) {
    for (const _ of anatomyInPieces(def)) {
      if (performance.now() - began < SLICE) continue;
      yield;
      began = performance.now();
    }
  }
}

/** All of it at once, for pages that programs drive: they expect a finished game. */
export async function finishAnatomy(): Promise<void> {
  await loadBake();
  for (const def of kinds()) buildAnatomyGeometry(def);
}
