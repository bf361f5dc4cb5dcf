// tiles.ts: what can be done with the scene, a square tile each.

import { t } from '../../core/text';
import { element } from '../elements';
import type { PauseTile } from './content';
import { tileDrawing } from './drawings';
import type { PauseMenu } from './pause-menu';

/**
 * The most columns, however wide the window. The stylesheet makes the grid at most columns * (tile
 * + 12px) wide: 6 * 148 = 888px, where six tiles with five gaps need 876px and a seventh would
 * need 1024px. In a narrower window auto-fill makes fewer columns by itself.
 */
const IN_A_ROW = 6;

export function drawTiles(menu: PauseMenu, items: readonly PauseTile[]): void {
  const grid = element('div', 'tiles');
  // A short list must lower the number, because auto-fill also keeps empty columns: three tiles in
  // a grid of six would stand at the left instead of in the middle.
  grid.style.setProperty('--columns', String(Math.min(items.length, IN_A_ROW)));
  grid.append(...items.map((item) => tile(menu, item)));
  menu.body.replaceChildren(grid);
}

function tile(menu: PauseMenu, { label, icon = '', pin = false, state, keep, fn }: PauseTile): HTMLElement {
  const el = element('button', 'tile');
  const panel = element('span', 'panel');
  const drawing = tileDrawing(icon, pin);
  if (drawing) panel.append(drawing);
  if (state) {
    // Read once, while the tile is built, so the text is as old as the last drawing. The red
    // colour depends on state() returning exactly the text of 'menu.on'; another wording for the
    // same state stays grey.
    const text = state();
    panel.append(element('span', text === t('menu.on') ? 'state on' : 'state', text));
  }
  panel.append(element('b', '', label));
  el.append(panel);
  el.addEventListener('click', () => {
    // The action comes first, so that a tile with `keep` is built again from the state after the
    // click. Without `keep` the game goes on, and no new drawing is needed.
    fn();
    if (keep) menu.build();
    else menu.resume();
  });
  return el;
}
