// tool-bar.ts: a cell for each category of tools, and the tray of all that is in one.

import { t } from '../../core/text';
import type { Game } from '../../game';
import type { CategoryId, WheelCategory, WheelItem } from '../../weapons/tools';
import { element } from '../elements';
import { ICON, NONZERO } from '../wheel/icons';
import { touchButton } from './layout';
import { canSwitch } from './situation';

/**
 * The place in this list is the cell's number, used in its key and, plus one, in its text
 * 'tc.cat.1' to 'tc.cat.6'. Reordering it means reordering those texts.
 */
const BAR: readonly CategoryId[] = ['firearm', 'tool', 'thrown', 'melee', 'aid', 'spawn'];

/**
 * Cells and trays lead to the game's wheel, which holds the selection; this class keeps just what
 * is open and what was last drawn. update() redraws from the wheel, so a choice made elsewhere
 * shows up here too.
 */
export class ToolBar {
  readonly cells = BAR.map((_, i) => touchButton(`bar${i}`, ''));
  readonly row = element('div', 'qv-tray');
  tray = -1; // whose tray is open
  private open: string | null = null; // the unfolded group of guns
  private shown = '';

  constructor(private readonly game: Game) {
    this.cells.forEach((cell, i) => {
      cell.classList.add('qv-cell');
      // A step of 12.6vmin is a cell's 12 plus a gap of 0.6, and 2.5 is the middle of six. The
      // first cell starts at 12.6 * -2.5 - 6 = -37.5vmin and the last ends at +37.5, so a seventh
      // category needs another middle.
      cell.style.left = `calc(50% + ${12.6 * (i - 2.5) - 6}vmin)`;
    });
  }

  /** As the digit key of a keyboard. */
  tap(i: number): void {
    if (!canSwitch(this.game)) return;
    const { wheel, spawner } = this.game;
    if (BAR[i] !== 'spawn') {
      wheel.hotkey(BAR[i]); // the key itself means something else to who runs with the wand
      return;
    }
    const cat = this.cat(i);
    const step = spawner.active ? 1 : 0;
    // The first tap takes the selected item, further taps while the spawner is active go to the
    // next. The remainder wraps round: from the last of three, (2 + 1) % 3 = 0.
    wheel.choose(wheel.cats.indexOf(cat), (cat.sel + step) % cat.items.length);
  }

  /** Draws what has changed. */
  update(): void {
    const { game } = this;
    const { wheel, tool, drag } = game;
    const held = wheel.cats[wheel._equippedCat()]?.id ?? '';
    const now = [held, tool, drag.mode, ...wheel.cats.map(({ sel }) => sel)].join();
    // Skips building the cells anew while the joined state is the same. Whatever else should
    // change the picture has to go through redraw(), which empties the string.
    if (now === this.shown) return;
    this.shown = now;
    this.cells.forEach((cell, i) => {
      const cat = this.cat(i);
      // The thing in hand may differ from the category's selection, so it is searched for first;
      // without a match the icon is that of cat.sel.
      const own =
        cat.id === held && held !== 'spawn' ? cat.items.find((item) => this.inHand(item)) : undefined;
      cell.replaceChildren(element('span', '', t(`tc.cat.${i + 1}`)), icon(own ?? cat.items[cat.sel]));
      cell.classList.toggle('eq', cat.id === held);
    });
    if (this.tray >= 0) this.openTray(this.tray);
  }

  redraw(): void {
    this.shown = '';
  }

  openTray(i: number): void {
    this.tray = i;
    const cat = this.cat(i);
    const groups = this.game.wheel.groups(cat);
    const columns = groups
      ? groups.map((group, gi) => {
          const inGroup = group.items.map((place) => cat.items[place]);
          // A group's items are places in cat.items, not items. Its top tile shows the gun last
          // used from it, or the first if there is none.
          const last = inGroup.find(({ tool }) => tool === cat.last?.[group.id]) ?? inGroup[0];
          const count = group.items.length > 1 ? ` ${group.items.length}` : '';
          const top = tile(`group${gi}`, last, `${t(`wheel.g.${group.id}`)}${count}`);
          const unfolded = this.open === group.id;
          top.classList.toggle('on', unfolded || inGroup.some((item) => this.inHand(item)));
          const column = element('div', 'qv-col');
          column.append(top, ...(unfolded ? group.items.map((place) => this.tile(cat, place)) : []));
          return column;
        })
      : cat.items.map((_, place) => this.tile(cat, place));
    this.row.replaceChildren(...columns);
    this.row.style.display = 'flex';
    for (const [k, cell] of this.cells.entries()) cell.classList.toggle('on', k === i);
  }

  close(): void {
    this.open = null;
    if (this.tray < 0) return;
    this.tray = -1;
    this.row.style.display = 'none';
    this.row.replaceChildren();
    for (const cell of this.cells) cell.classList.remove('on');
  }

  take(place: number): void {
    const cat = this.cat(this.tray);
    // The category has to be read before this, since close() sets the tray to -1, for which cat()
    // falls back to the first category.
    this.close();
    if (canSwitch(this.game)) this.game.wheel.choose(this.game.wheel.cats.indexOf(cat), place);
  }

  /** `long`: unfolds it, or folds it again. */
  group(gi: number, long: boolean): void {
    const { wheel } = this.game;
    const cat = this.cat(this.tray);
    const group = wheel.groups(cat)?.[gi];
    if (!group) return;
    if (long) {
      this.open = this.open === group.id ? null : group.id;
      this.openTray(this.tray);
      return;
    }
    this.close();
    if (!canSwitch(this.game)) return;
    wheel.setGroup(cat, group);
    // cat.sel is read after setGroup has run, so the two calls must keep this order.
    wheel.choose(wheel.cats.indexOf(cat), cat.sel);
  }

  private cat(i: number): WheelCategory {
    const { cats } = this.game.wheel;
    return cats.find(({ id }) => id === BAR[i]) ?? cats[0];
  }

  private inHand({ tool, mode, spawn }: WheelItem): boolean {
    const { game } = this;
    if (spawn) return game.spawner.active && game.spawner.kind === spawn;
    // An item without a mode matches in every drag mode; one with a mode lights up just in its
    // own.
    return !game.spawner.active && tool === game.tool && (!mode || mode === game.drag.mode);
  }

  private tile(cat: WheelCategory, place: number): HTMLElement {
    const item = cat.items[place];
    const one = tile(`item${place}`, item, this.game.wheel._itemName(item));
    one.classList.toggle('on', this.inHand(item));
    return one;
  }
}

function tile(key: string, item: WheelItem, name: string): HTMLElement {
  const el = touchButton(key, '');
  el.classList.add('qv-tile');
  el.append(icon(item), element('span', '', name));
  return el;
}

const SVG = 'http://www.w3.org/2000/svg';

function icon(item: WheelItem | undefined): Element {
  // From the most specific to the least: what it spawns, its drag mode, an icon of its own, the
  // tool. A key that ICON lacks leaves the path empty.
  const key = item?.spawn ?? (item?.mode ? `drag.${item.mode}` : (item?.icon ?? item?.tool ?? ''));
  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('viewBox', '0 0 100 50');
  const path = document.createElementNS(SVG, 'path');
  path.setAttribute('d', ICON[key] ?? '');
  path.setAttribute('fill-rule', NONZERO.has(key) ? 'nonzero' : 'evenodd');
  svg.append(path);
  return svg;
}
