// mod-packs.ts: the weapon packs that the player has brought along, as the menus list, load and unload them. After every
// change all their weapons are installed anew.

import { pickFiles } from '../core/file-picker';
import { getLang, tr } from '../core/text';
import type { Game } from '../game';
import { ID_RE } from '../packs/format';
import { readSource } from '../packs/read';
import { deletePack, filesOf, listPacks, type PackRecord, savePack } from '../packs/store';
import { type PackValidation, validatePack } from '../packs/validate';
import { ModPreview } from '../ui/pack-report/pack-report';
import type { Imported, ModPackStore } from '../ui/pause-menu/content';
import { messageOf } from '../ui/pause-menu/mod-texts';
import { installModGuns } from '../weapons/mod-guns/install';

/** What the menus show of them. `guns`: what is installed, blades and bats too. */
export const modUI: { packs: PackRecord[]; guns: string[]; msg: string } = { packs: [], guns: [], msg: '' };

let installed: Promise<void> = Promise.resolve();

/** One refresh after the other: two at once would install everything twice. */
export function refreshMods(game: Game): Promise<void> {
  installed = installed.then(() => install(game));
  return installed;
}

async function install(game: Game): Promise<void> {
  try {
    modUI.packs = await listPacks();
    const checked: PackValidation[] = [];
    for (const pack of modUI.packs) {
      try {
        checked.push(await validatePack(await filesOf(pack)));
      } catch (error) {
        console.warn('mod pack', pack.id, error); // the others are installed
      }
    }
    const { guns, melee, skipped } = await installModGuns(game, checked);
    if (skipped.length) console.warn('mod guns skipped', skipped);
    modUI.guns = [...guns, ...melee];
  } catch (error) {
    console.warn('mods', error);
  }
  redraw(game);
}

/** One zip, or all files of a folder. Whatever becomes of them, their report opens if there is one. */
async function loadModFiles(game: Game, files: readonly File[]): Promise<Imported> {
  const { id, line } = await keep(files);
  modUI.msg = line;
  await refreshMods(game);
  if (!id) throw new Error(line);
  return { id, line };
}

/** Without an id nothing was stored, and the line says why. */
async function keep(files: readonly File[]): Promise<{ id?: string; line: string }> {
  try {
    const checked = await validatePack(await readSource(files));
    const { pack, report } = checked;
    const id = pack && ID_RE.test(pack.id) ? pack.id : undefined;
    if (pack && id) await savePack(pack, checked.files);
    new ModPreview(checked, getLang() === 'zh');
    return { id, line: id ? loaded(id, report) : NOT_SAVED() };
  } catch (error) {
    console.warn('mods', error);
    return { line: tr('Could not read it: ', '讀不出來：') + messageOf(error) };
  }
}

const loaded = (id: string, { errors, warnings }: PackValidation['report']) =>
  tr(
    `Loaded ${id}: ${errors} errors, ${warnings} warnings`,
    `已載入 ${id}：${errors} 個錯誤、${warnings} 個警告`,
  );

const NOT_SAVED = () =>
  tr(
    'Not saved: mod.json is missing or its id is invalid. See the report.',
    '沒有存：缺 mod.json 或 id 不合法，看報告。',
  );

/** For automation: a pack that lies beside the game, and that the browser doesn't keep. */
export async function trySample(game: Game, report: boolean): Promise<void> {
  const answer = await fetch('sample.zip');
  const pack = await validatePack(await readSource([new File([await answer.blob()], 'sample.zip')]));
  if (report) {
    new ModPreview(pack, getLang() === 'zh');
    return;
  }
  const { skipped } = await installModGuns(game, [pack]);
  if (skipped.length) throw new Error(skipped.join('\n'));
}

/** Works only inside a click. */
export function pickMod(game: Game, folder: boolean): void {
  pickFiles(folder ? { folder } : { accept: '.zip' }, (files) => {
    if (!files.length) return;
    say(game, tr('Reading…', '讀取中…'));
    loadModFiles(game, files).catch(() => {}); // the line says it
  });
}

export async function previewMod(game: Game, pack: Pick<PackRecord, 'id'>): Promise<void> {
  try {
    new ModPreview(await validatePack(await filesOf(pack)), getLang() === 'zh');
  } catch (error) {
    console.warn('mods', error);
    say(game, messageOf(error));
  }
}

/** For the debug menu, whose line also says why it failed. */
export const dropMod = (game: Game, id: string) =>
  unloadMod(game, id).catch((error) => say(game, messageOf(error)));

async function unloadMod(game: Game, id: string): Promise<void> {
  await deletePack(id);
  game.pauseMenu.maps.service?.forget('pack', id);
  modUI.msg = tr('Unloaded ', '已卸載 ') + id;
  await refreshMods(game);
}

/** The pause menu's shelf. */
export const modPacks = (game: Game): ModPackStore => ({
  list: () => modUI.packs,
  guns: () => modUI.guns,
  add: (files) => loadModFiles(game, files),
  preview: (pack) => void previewMod(game, pack),
  del: (id) => unloadMod(game, id),
});

function say(game: Game, line: string): void {
  modUI.msg = line;
  redraw(game);
}

function redraw({ debugMenu }: Game): void {
  if (debugMenu?.open) debugMenu.rebuild();
}
