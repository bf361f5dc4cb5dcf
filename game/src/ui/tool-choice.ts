// tool-choice.ts: how one of all the tools is chosen, by key or on the weapon wheel, and comes into the hand.

import { t } from '../core/text';
import type { Game } from '../game';
import {
  createCategories,
  type GunGroupItems,
  groupsOf,
  gunGroup,
  type WheelCategory,
  type WheelItem,
} from '../weapons/tools';

/** What the player chose, and how the choice becomes the held tool. The weapon wheel draws it. */
export class ToolChoice {
  readonly cats = createCategories();
  hover = -1; // category that is pointed at
  exp = false; // the ring of one group's guns is open
  outer = -1; // its cell that is pointed at

  private grouped: { items: WheelItem[]; length: number; groups: GunGroupItems[] } | null = null;

  constructor(readonly game: Game) {}

  /** The groups of firearms that have members; null for every other category. */
  groups(cat: WheelCategory | null | undefined): GunGroupItems[] | null {
    if (cat?.id !== 'firearm') return null;
    const { items } = cat;
    if (this.grouped?.items !== items || this.grouped.length !== items.length) {
      this.grouped = { items, length: items.length, groups: groupsOf(items) };
    }
    return this.grouped.groups;
  }

  /** The place in G of the remembered item's group. */
  gIndex(cat: WheelCategory, G: readonly GunGroupItems[]): number {
    const group = gunGroup(cat.items[cat.sel]);
    return Math.max(
      0,
      G.findIndex((g) => g.id === group),
    );
  }

  /** Remembers the gun last taken from a group, or its first. */
  setGroup(cat: WheelCategory, group: GunGroupItems): void {
    const last = cat.last?.[group.id];
    const found = group.items.find((i) => last !== undefined && cat.items[i].tool === last);
    cat.sel = found ?? group.items[0];
  }

  /** A digit key: the next item of the category that is in hand, else the one remembered there. */
  hotkey(catId: string): void {
    const cat = this.cats.find((c) => c.id === catId);
    if (!cat) return;
    const { tool, drag, spawner } = this.game;
    const held = (it: WheelItem): boolean => it.tool === tool && (!it.mode || it.mode === drag?.mode);
    const at = spawner?.active ? -1 : cat.items.findIndex(held);
    if (at >= 0) cat.sel = (at + 1) % cat.items.length;
    this.take(cat);
  }

  /** Remembers a tool that somebody else puts into the player's hand. */
  select(tool: string): void {
    for (const cat of this.cats) {
      const i = cat.items.findIndex((it) => it.tool === tool);
      if (i < 0) continue;
      cat.sel = i;
      this._note(cat, cat.items[i]);
      return;
    }
  }

  /** Puts the gun that fires things on the wheel, once, after the rocket launcher. */
  addItemGun(): void {
    const items = this.cats.find(({ id }) => id === 'firearm')?.items ?? [];
    if (items.some(({ tool }) => tool === 'itemgun')) return;
    items.splice(items.findIndex(({ tool }) => tool === 'rocket') + 1, 0, { tool: 'itemgun' });
  }

  /** Takes item `ii` of category `ci` at once. */
  choose(ci: number, ii: number): void {
    const cat = this.cats[ci];
    if (!cat?.items[ii]) return;
    cat.sel = ii;
    this.hover = ci;
    this._apply();
  }

  /** Takes what is pointed at. */
  _apply(): void {
    const cat = this.cats[this.hover];
    if (!cat) return;
    const groups = this.groups(cat);
    if (groups && this.exp && this.outer >= 0) {
      cat.sel = groups[this.gIndex(cat, groups)].items[this.outer] ?? cat.sel;
    }
    this.take(cat);
  }

  _note(cat: WheelCategory, item: WheelItem): void {
    if (cat.id !== 'firearm' || !item.tool) return;
    cat.last ??= {};
    cat.last[gunGroup(item)] = item.tool;
  }

  /** The category of what is in hand, -1 for none. */
  _equippedCat(): number {
    const { tool, spawner } = this.game;
    return this.cats.findIndex((c) =>
      spawner?.active ? c.id === 'spawn' : c.items.some((it) => it.tool === tool),
    );
  }

  _itemName(item: WheelItem): string {
    if (item.spawn) return t(`c.${item.spawn}`);
    return t(item.mode ? `drag.${item.mode}` : `tool.${item.tool}`);
  }

  /** Something to spawn leaves the tool in hand as it is: it returns when the spawner closes. */
  private take(cat: WheelCategory): void {
    const { game } = this;
    const item = cat.items[cat.sel];
    if (!item) return;
    this._note(cat, item);
    if (item.spawn) {
      game.spawner?.activate(item.spawn);
      return;
    }
    game.spawner?.deactivate();
    if (item.tool) game.tool = item.tool;
    if (item.mode && game.drag) game.drag.mode = item.mode;
  }
}
