// maps.ts: the debug menu's tab for the player's own maps, and for those that no other menu offers.

import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { nameOf } from '../../ui/pause-menu/mod-texts';
import type { CustomMapRecord } from '../../world/maps/custom/store';
import { currentMap, loadMap, mapUI, pickMap, removeMap } from '../custom-maps';
import { openMap } from '../pause-content';
import { button, header, info } from './entries';

/**
 * Builds the rows for importing maps, opening a hidden one, and loading or deleting those that are
 * stored. The number in the heading and the rows per map are taken from mapUI.maps when the list
 * is built, whereas the status text is put together on every call.
 */
export function maps(game: Game): DebugItem[] {
  return [
    button(
      tr('Import a map (.quvmap / .zip / .glb)', '匯入地圖（.quvmap / .zip / .glb）'),
      () => pickMap(game),
      tr('File', '選檔案'),
    ),
    info(() => status(game)),
    header(tr('Hidden maps', '隱藏地圖')),
    button('Backrooms (Level 0)', () => openMap('backrooms', false), tr('Go', '前往')),
    header(tr(`Stored maps (${mapUI.maps.length})`, `存著的地圖（${mapUI.maps.length}）`)),
    ...mapUI.maps.flatMap((map) => rows(game, map)),
  ];
}

/**
 * A message or map name that is absent adds an empty list rather than an empty string, so join
 * leaves no blank line.
 */
function status(game: Game): string {
  const playing = currentMap(game);
  return [
    ...(mapUI.msg ? [mapUI.msg] : []),
    tr(
      'Maps are kept in this browser. Make them with the Quilvane Map Editor.',
      '地圖存在這個瀏覽器裡。用 Quilvane 地圖編輯器做。',
    ),
    ...(playing ? [tr('Playing: ', '目前：') + playing] : []),
  ].join('\n');
}

function rows(game: Game, map: CustomMapRecord): DebugItem[] {
  const by = map.author && `  ·  ${map.author}`;
  // Bytes to whole kilobytes, but at least 1: 300 bytes would round to 0 and show as 1 KB, while
  // 5000 bytes show as 5 KB.
  const size = `${Math.max(1, Math.round(map.size / 1024))} KB`;
  // The rows hold on to the record's id, which is what both loading and deleting go by.
  return [
    info(() => `${nameOf(map)}${by}\n${map.id}  ·  ${size}`),
    button(tr('Load', '載入'), () => loadMap(map.id), tr('Load', '載入')),
    button(tr('Delete', '刪除'), () => void removeMap(game, map.id), tr('Delete', '刪除')),
  ];
}
