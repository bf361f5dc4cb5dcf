// view.ts: the debug menu's tab for what is otherwise unseen.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { toggle } from './entries';

export function view({ cars }: Game): DebugItem[] {
  const { debug } = S;
  const rows = [
    toggle(tr('Collision capsules', '碰撞膠囊'), debug, 'showColliders'),
    toggle(tr('Pose targets', '目標姿勢點'), debug, 'showTargets'),
    toggle(tr('Stats overlay', '統計資訊'), debug, 'showStats'),
  ];
  // Asked when the rows are built: an electric car that arrives later gets its row at the next
  // build. One such car is enough, and the switch then holds for the whole game.
  if (cars.some(({ kind }) => kind === 'ev')) {
    rows.push(toggle(tr('EV AEB detection range', '電動車 AEB 偵測範圍'), debug, 'showAeb'));
  }
  return rows;
}
