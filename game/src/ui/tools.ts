// tools.ts: everything the player can hold or place, by category, and how one thing is chosen from it. The
// ids here are the words by which the whole game speaks of tools.

import { t } from '../core/text';
import type { Game } from '../game';

export type CategoryId = 'firearm' | 'melee' | 'thrown' | 'aid' | 'tool' | 'spawn';
export type GunGroup = 'pistol' | 'smg' | 'rifle' | 'sniper' | 'shotgun' | 'heavy' | 'other' | 'mods';

/** A tool, a mode of the drag tool, something to spawn, or a weapon of a mod pack. */
export interface WheelItem {
  tool?: string;
  mode?: string; // of the drag tool
  spawn?: string; // a kind; then there is no tool
  mod?: boolean;
  icon?: string; // of a mod item: its kind
}

export interface WheelCategory {
  readonly id: CategoryId;
  items: WheelItem[];
  sel: number; // the remembered item
  last?: Partial<Record<GunGroup, string>>; // firearms: the gun last taken from each group
}

/** The members of one group of firearms, as places in the category's items. */
export interface GunGroupItems {
  id: GunGroup;
  items: number[];
}

/** The order in which groups are stepped through. */
export const GROUPS: readonly GunGroup[] = [
  'pistol',
  'smg',
  'rifle',
  'sniper',
  'shotgun',
  'heavy',
  'other',
  'mods',
];

const GUN_GROUP: Readonly<Record<string, GunGroup>> = {
  pistol: 'pistol',
  revolver: 'pistol',
  uzi: 'smg',
  mp5: 'smg',
  ak: 'rifle',
  ar: 'rifle',
  barrett: 'sniper',
  shotgun: 'shotgun',
  flamer: 'heavy',
  rocket: 'heavy',
  taser: 'other',
  itemgun: 'other',
};

const TOOLS = {
  firearm: 'pistol revolver uzi mp5 ak ar shotgun barrett flamer taser rocket',
  melee: 'fists knife bat',
  thrown: 'rock grenade flash molotov axe c4 chip drone',
  aid: 'ems cpr aed bandage painkiller hemostat sedative zserum extinguisher',
};
const DRAG_MODES = 'grab pin weight team rope mop';
const SPAWN_KINDS = 'human animal_l animal_s';

/** Digit keys 1 to 5. */
export const HOTKEY_CATS: readonly CategoryId[] = ['firearm', 'tool', 'thrown', 'melee', 'aid'];

/** Fresh categories, each at its first item. Their order is that of the wheel, clockwise from the top. */
export function createCategories(): WheelCategory[] {
  const tools = (ids: string): WheelItem[] => ids.split(' ').map((tool) => ({ tool }));
  const category = (id: CategoryId, items: WheelItem[]): WheelCategory => ({ id, items, sel: 0 });
  return [
    category('firearm', tools(TOOLS.firearm)),
    category('melee', tools(TOOLS.melee)),
    category('thrown', tools(TOOLS.thrown)),
    category('aid', tools(TOOLS.aid)),
    category(
      'tool',
      DRAG_MODES.split(' ').map((mode) => ({ tool: 'drag', mode })),
    ),
    category(
      'spawn',
      SPAWN_KINDS.split(' ').map((spawn) => ({ spawn })),
    ),
  ];
}

export function gunGroup(item: WheelItem | undefined): GunGroup {
  if (item?.mod) return 'mods';
  return GUN_GROUP[item?.tool ?? ''] ?? 'other';
}

/** What the player chose, and how the choice becomes the held tool. The weapon wheel draws it. */
export class ToolChoice {
  readonly cats = createCategories();
  hover = -1; // category that is pointed at
  exp = false; // the ring of one group's guns is open
  outer = -1; // its cell that is pointed at

  private grouped: { items: WheelItem[]; length: number; groups: GunGroupItems[] } | null = null;

  constructor(
    protected readonly game: Game,
    private readonly built = isBuilt,
  ) {}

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
    const items = this.cats.find((c) => c.id === catId)?.items ?? [];
    return items.filter((item) => this.built(this.game, catId, item)).length;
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
  drag: 'drag',
  extinguisher: 'ext',
};
const OWNER_OF_REST: Partial<Record<CategoryId, keyof Game>> = { thrown: 'grenades', aid: 'firstAid' };

/** A key never takes up what does not exist yet. */
function isBuilt(game: Game, cat: CategoryId, { tool, spawn, mod }: WheelItem): boolean {
  if (spawn) return Boolean(game.spawner);
  if (!tool || mod || game.guns.has(tool)) return true;
  const owner = OWNER[tool] ?? OWNER_OF_REST[cat];
  return owner !== undefined && Boolean(game[owner]);
}

function groupsOf(items: readonly WheelItem[]): GunGroupItems[] {
  return GROUPS.map((id) => ({
    id,
    items: items.flatMap((item, i) => (gunGroup(item) === id ? [i] : [])),
  })).filter((group) => group.items.length > 0);
}
