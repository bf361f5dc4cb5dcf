// xray.ts: the debug menu's tab for what x-rays show.

import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { DebugItem } from '../../ui/debug-menu/items';
import { range, toggle } from './entries';

/**
 * Needs nothing of the game, since its rows only touch S.xray; a function with fewer parameters
 * still fits the table of tabs. Opacity ends at 0.6, so the skin can't be made fully opaque here.
 */
export function xray(): DebugItem[] {
  const { xray } = S;
  return [
    range(tr('Skin opacity', '皮膚透明度'), xray, 'skinOpacity', [0, 0.6, 0.01]),
    toggle(tr('Bones', '骨骼'), xray, 'showBones'),
    toggle(tr('Organs', '器官'), xray, 'showOrgans'),
    toggle(tr('Vessels', '血管'), xray, 'showVessels'),
    toggle(tr('Nerves', '神經'), xray, 'showNerves'),
    toggle(tr('Vitals panel', '生命徵象面板'), xray, 'showVitals'),
    toggle(tr('Blood pulse', '血流脈動'), xray, 'pulse'),
  ];
}
