// mods.ts: the debug menu's tab for weapons that players have made.

import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { PackRecord } from '../../packs/store';
import type { DebugItem } from '../../ui/debug-menu/items';
import { nameOf } from '../../ui/pause-menu/mod-texts';
import { dropMod, modUI, pickMod, previewMod } from '../mod-packs';
import { button, header, info } from './entries';

/**
 * Builds the rows for loading weapon packs from a zip or a folder and for previewing or unloading
 * each loaded one. The heading's count and the rows per pack are taken from modUI.packs when the
 * list is built. The status text is a function and reads the latest message and gun names on every
 * call.
 */
export const mods = (game: Game): DebugItem[] => [
  button(tr('Load a mod zip', '載入模組 zip'), () => pickMod(game, false), tr('File', '選檔案')),
  button(tr('Load a pack folder', '載入模組包資料夾'), () => pickMod(game, true), tr('Folder', '選資料夾')),
  info(status),
  header(tr(`Loaded packs (${modUI.packs.length})`, `已載入的模組包（${modUI.packs.length}）`)),
  ...modUI.packs.flatMap((pack) => rows(game, pack)),
];

/**
 * The message takes up a line only while there is one; without guns a dash stands in for their
 * names.
 */
function status(): string {
  return [
    ...(modUI.msg ? [modUI.msg] : []),
    tr(
      'Packs are checked against the Weapon Mod Spec v1 and kept in this browser.',
      '載入時會照《武器模組規範 v1》檢查，存在這個瀏覽器裡。',
    ),
    tr(
      'Mod guns are in the Firearms slot of the weapon wheel (Q), shown in orange.',
      '模組槍在武器輪盤（Q）的槍械格，選到時是橘色。',
    ),
    tr('Mod guns: ', '模組槍：') + (modUI.guns.join(', ') || '-'),
  ].join('\n');
}

/**
 * Preview needs the whole record, unloading only its id. A pack without a version is shown with a
 * question mark.
 */
const rows = (game: Game, pack: PackRecord): DebugItem[] => [
  info(() => {
    const count = `${pack.files} ${tr('files', '個檔案')}`;
    return `${nameOf(pack)}  v${pack.version || '?'}\n${pack.id}  ·  ${count}`;
  }),
  button(tr('Preview', '預覽'), () => void previewMod(game, pack), tr('Open', '開啟')),
  button(tr('Unload', '卸載'), () => void dropMod(game, pack.id), tr('Unload', '卸載')),
];
