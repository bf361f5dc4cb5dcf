// tabs.ts: all tabs of the debug menu, in the order in which the player finds them again.

import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem, DebugTab } from '../../ui/debug-menu/items';
import { animals } from './animals';
import { avatars } from './avatars';
import { body } from './body';
import { boom } from './boom';
import { course } from './course';
import { fx } from './fx';
import { lang } from './lang';
import { maps } from './maps';
import { mods } from './mods';
import { npc } from './npc';
import { perf } from './perf';
import { physio } from './physio';
import { player } from './player';
import { sim } from './sim';
import { sound } from './sound';
import { trailer } from './trailer';
import { view } from './view';
import { weapon } from './weapon';
import { xray } from './xray';

/**
 * The id stays the same in every language and is what scripts and tests open a tab by. Labels are
 * functions because this table is made once, at loading: a plain string would keep the language of
 * that moment. The place in the table is the place in the menu.
 */
const TABS: readonly [id: string, label: () => string, items: (game: Game) => DebugItem[]][] = [
  ['sim', () => t('dbg.tab.sim'), sim],
  ['npc', () => t('dbg.tab.npc'), npc],
  ['animals', () => t('dbg.tab.animals'), animals],
  ['vrm', () => 'VRM', avatars],
  ['trailer', () => tr('Trailer', '預告片'), trailer],
  ['course', () => t('dbg.tab.course'), course],
  ['boom', () => t('dbg.tab.explosives'), boom],
  ['body', () => t('dbg.tab.body'), body],
  ['physio', () => t('dbg.tab.physio'), physio],
  ['weapon', () => t('dbg.tab.weapon'), weapon],
  ['player', () => t('dbg.tab.player'), player],
  ['fx', () => t('dbg.tab.fx'), fx],
  ['xray', () => t('dbg.tab.xray'), xray],
  ['view', () => t('dbg.tab.view'), view],
  ['sound', () => tr('Sound', '聲音'), sound],
  ['perf', () => t('dbg.tab.perf'), perf],
  ['mods', () => t('dbg.tab.mods'), mods],
  ['maps', () => t('dbg.tab.maps'), maps],
  ['lang', () => t('dbg.tab.lang'), lang],
];

/** As things are now: what this map lacks has no row, and a tab without rows is left out. */
export function debugTabs(game: Game): DebugTab[] {
  // The rows of every tab are built on each call, even for tabs nobody looks at, so building rows
  // should be cheap and change nothing in the game. Without a film camera, for example, `trailer`
  // returns an empty list and its tab drops out. The tabs after it then move up by one, so an
  // index is no lasting name for a tab; the id is.
  const tabs = TABS.map(([id, label, items]) => ({ id, label: label(), items: items(game) }));
  return tabs.filter(({ items }) => items.length > 0);
}
