// player.ts: the debug menu's tab for how the player moves and sees.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { range, toggle } from './entries';

/**
 * Zoom is read from and written to the live player, the other sliders S.player, which the inner
 * `player` names; both switches belong to S.debug. The triples are lowest value, highest value and
 * step: zoom goes from 1 to 30 by 0.1.
 */
export function player(game: Game): DebugItem[] {
  const { player, debug } = S;
  return [
    toggle(tr('Noclip', '穿牆飛行'), debug, 'noClip'),
    range(tr('Zoom', '放大倍率'), game.player, 'zoom', [1, 30, 0.1]),
    toggle(tr('Hide UI', '隱藏介面'), debug, 'hideUI'),
    range(tr('Walk speed', '步行速度'), player, 'walkSpeed', [1, 8, 0.1]),
    range(tr('Sprint speed', '衝刺速度'), player, 'sprintSpeed', [2, 14, 0.1]),
    range(tr('Mouse sensitivity', '滑鼠靈敏度'), player, 'sensitivity', [0.0005, 0.006, 0.0001]),
    range(tr('Field of view', '視野'), player, 'fov', [50, 110, 1]),
    range(tr('Head bob', '走路晃動'), player, 'bobAmount', [0, 2, 0.05]),
  ];
}
