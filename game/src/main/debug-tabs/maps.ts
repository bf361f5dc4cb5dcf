// maps.ts: the debug menu's tab for maps that no other menu offers.

import { tr } from '../../core/text';
import type { DebugItem } from '../../ui/debug-menu/items';
import { MAP_IDS } from '../../world/maps/maps';
import { openMap } from '../pause-content';
import { button, header } from './entries';

export function maps(): DebugItem[] {
  if (!MAP_IDS.includes('backrooms')) return [];
  return [
    header(tr('Hidden maps', '隱藏地圖')),
    button('Backrooms (Level 0)', () => openMap('backrooms', false), tr('Go', '前往')),
  ];
}
