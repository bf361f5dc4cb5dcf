// mod-pages.ts: the menu's pages about what players make for each other. The panel of the player's own things leads there.

import type { ExtraPages } from '../custom-gear/extra-pages';
import { renderModio } from './mod-browser';
import { drawModList, installDownload } from './mod-lists';
import type { PauseMenu } from './pause-menu';

/** Offered is what the game can keep. */
export function modPages(menu: PauseMenu): ExtraPages {
  const { maps } = menu;
  return {
    offered: () => [
      ...(maps.custom ? ['maps' as const] : []),
      ...(maps.mods ? ['mods' as const] : []),
      ...(maps.service && (maps.custom || maps.mods) ? ['modio' as const] : []),
    ],
    draw(id, container) {
      if (id !== 'modio') void drawModList(menu, container, id);
      else if (maps.service) {
        renderModio(container, {
          service: maps.service,
          install: (kind, file) => installDownload(maps, kind, file),
          again: () => menu.build(),
        });
      }
    },
  };
}
