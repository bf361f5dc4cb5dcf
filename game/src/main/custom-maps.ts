// custom-maps.ts: the maps that the player has brought along, as the menus list, load and delete them.

import { pickFiles } from '../core/file-picker';
import { tr } from '../core/text';
import type { Game } from '../game';
import type { CustomMapStore } from '../ui/pause-menu/content';
import { messageOf, nameOf } from '../ui/pause-menu/mod-texts';
import { whyNot } from '../world/maps/custom/map';
import { type CustomMapRecord, deleteMap, importMap, listMaps } from '../world/maps/custom/store';
import { openPage } from './page';

/** What the debug menu shows of them. */
export const mapUI: { maps: CustomMapRecord[]; msg: string } = { maps: [], msg: '' };

const READ_IN = 10; // s

/** Once, when the page has opened. A map that could not be played has left the player in the lab, who wonders why. */
export function openShelf(game: Game): void {
  if (whyNot) {
    mapUI.msg = unreadable(whyNot);
    game.firstAid.msg(mapUI.msg, READ_IN);
  }
  void refreshMaps(game);
}

/** After every change of the stored maps. */
async function refreshMaps(game: Game): Promise<void> {
  mapUI.maps = await listMaps();
  redraw(game);
}

/** Works only inside a click. */
export function pickMap(game: Game): void {
  pickFiles({ accept: '.quvmap,.zip,.glb' }, async ([file]) => {
    if (!file) return;
    say(game, tr('Reading…', '讀取中…'));
    try {
      const map = await importMap(file);
      mapUI.msg = tr('Imported ', '已匯入 ') + nameOf(map);
    } catch (error) {
      console.warn('[quvmap]', error);
      mapUI.msg = unreadable(messageOf(error));
    }
    await refreshMaps(game);
  });
}

export async function removeMap(game: Game, id: string): Promise<void> {
  try {
    await customMaps(game).del(id);
    say(game, tr('Deleted ', '已刪除 ') + id);
  } catch (error) {
    say(game, messageOf(error));
  }
}

/** The pause menu's shelf. */
export function customMaps(game: Game): CustomMapStore {
  return {
    list: listMaps,
    async add(file) {
      const map = await importMap(file);
      await refreshMaps(game);
      return map;
    },
    async del(id) {
      await deleteMap(id);
      game.pauseMenu.maps.service?.forget('map', id);
      await refreshMaps(game);
    },
    current: currentMap(game),
    load: loadMap,
  };
}

/** The id of the stored map that is played. */
export const currentMap = ({ world }: Game): string | undefined =>
  world.map === 'custom' ? (new URLSearchParams(location.search).get('cm') ?? undefined) : undefined;

/** To play there. All else that the page's address asks for stays, but for the file that a maker was trying. */
export function loadMap(id: string): void {
  const query = new URLSearchParams(location.search);
  query.set('map', 'custom');
  query.set('cm', id);
  query.delete('src');
  query.set('npc', '1');
  query.set('play', '1');
  openPage(query.toString());
}

const unreadable = (why: string): string => tr('Could not read it: ', '讀不出來：') + why;

function say(game: Game, line: string): void {
  mapUI.msg = line;
  redraw(game);
}

function redraw({ debugMenu }: Game): void {
  if (debugMenu?.open) debugMenu.rebuild();
}
