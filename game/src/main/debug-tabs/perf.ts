// perf.ts: the debug menu's tab with the game's figures.

import { BODY_TRIS, BODY_VERTS } from '../../body/shape/human-mesh';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { info } from './entries';

export function perf(game: Game): DebugItem[] {
  const text = () =>
    `${game.statsText()}\nbody ${BODY_VERTS} verts / ${BODY_TRIS} tris\nhumans ${game.creatures.length}`;
  return [info(text)];
}
