// tool-choice.ts: how one of all the tools is chosen, by key or on the weapon wheel, and comes into the hand.

import { t } from '../core/text';
import type { Game } from '../game';
import {
  type CategoryId,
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

  constructor(
    readonly game: Game,
    private readonly built = isBuilt,
  ) {}

  /** The places of what can be taken up: what is not built yet is never offered. */
  places(cat: WheelCategory): number[] {
    return cat.items.flatMap((item, i) => (this.built(this.game, cat.id, item) ? i : []));
  }

  /** Of the drag tool. */
  offersMode(mode: string): boolean {
    return this.cats.some((cat) => this.places(cat).some((i) => cat.items[i].mode === mode));
  }

  /** The groups of firearms that have members; null for every other category. */
  groups(cat: WheelCategory | null | undefined): GunGroupItems[] | null {
    if (cat?.id !== 'firearm') return null;
    const { items } = cat;
    if (this.grouped?.items !== items || this.grouped.length !== items.length) {
      this.grouped = { items, length: items.length, groups: groupsOf(items, this.places(cat)) };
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
    for (let tries = 0; tries < cat.items.length; tries++) {
      if (this.built(this.game, cat.id, cat.items[cat.sel])) {
        this.take(cat);
        return;
      }
      cat.sel = (cat.sel + 1) % cat.items.length;
    }
  }

  /** How many things a digit key can take up. */
  choices(catId: CategoryId): number {
    const cat = this.cats.find((c) => c.id === catId);
    return cat ? this.places(cat).length : 0;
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
    if (!item || !this.built(game, cat.id, item)) return;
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

/** Which system answers for a tool that is no gun of the hub's list. */
const OWNER: Readonly<Record<string, keyof Game>> = {
  flamer: 'flamer',
  taser: 'taser',
  rocket: 'launcher',
  itemgun: 'itemGun',
  fists: 'melee',
  bat: 'melee',
  knife: 'knife',
  drone: 'drone',
  chip: 'chip',
  drag: 'drag',
  extinguisher: 'ext',
};
/** Which system does the work of a mode of the drag tool. It grabs by itself. */
const OWNER_OF_MODE: Readonly<Record<string, (game: Game) => unknown>> = {
  pin: (game) => game.restraints,
  weight: (game) => game.restraints,
  team: (game) => game.factions,
  rope: (game) => game.ropes,
  mop: (game) => game.mop,
};
const OWNER_OF_REST: Partial<Record<CategoryId, keyof Game>> = { thrown: 'grenades' };

/** A key never takes up what does not exist yet. */
function isBuilt(game: Game, cat: CategoryId, { tool, mode, spawn, mod }: WheelItem): boolean {
  if (mode && OWNER_OF_MODE[mode] && !OWNER_OF_MODE[mode](game)) return false;
  if (spawn) return game.spawner?.offers(spawn) ?? false;
  if (!tool || mod || game.guns.has(tool)) return true;
  if (cat === 'aid' && !OWNER[tool]) return game.firstAid?.offers(tool) ?? false;
  const owner = OWNER[tool] ?? OWNER_OF_REST[cat];
  return owner !== undefined && Boolean(game[owner]);
}
