// tools.ts: everything the player can hold or place, by category and by what behaves alike. The ids here are the
// words by which the whole game speaks of tools.

import type { ThrownKind } from './thrown/kinds';

// ---- what behaves alike

const GUNS = ['pistol', 'revolver', 'uzi', 'mp5', 'ak', 'ar', 'shotgun', 'barrett'];

/** Guns of mod packs join the set. */
export const GUN_TOOLS = new Set(GUNS);

/** What the grenade tool throws. */
export const THROWN: Readonly<Record<string, ThrownKind | undefined>> = {
  rock: 'rock',
  grenade: 'frag',
  flash: 'flash',
  molotov: 'molotov',
  axe: 'axe',
  c4: 'c4',
  chip: 'chip',
};

/** What aims by the right button besides the guns. */
export const AIMED: ReadonlySet<string> = new Set(['taser', 'rocket', 'itemgun']);

export const MELEE: ReadonlySet<string> = new Set(['fists', 'bat']);

/** What treats people. */
export const AID: ReadonlySet<string> = new Set(
  'ems cpr aed bandage painkiller hemostat sedative zserum'.split(' '),
);

/** Modes of the drag tool. Shift with the digit keys 1 to 6. */
export const DRAG_MODES = ['grab', 'pin', 'weight', 'team', 'rope', 'mop'];

// ---- by category, as on the weapon wheel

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
const GROUPS: readonly GunGroup[] = ['pistol', 'smg', 'rifle', 'sniper', 'shotgun', 'heavy', 'other', 'mods'];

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

const SPAWN_KINDS = ['human', 'animal_l', 'animal_s'];

/** Digit keys 1 to 5. */
export const HOTKEY_CATS: readonly CategoryId[] = ['firearm', 'tool', 'thrown', 'melee', 'aid'];

/** Fresh categories, each at its first item. Their order is that of the wheel, clockwise from the top. */
export function createCategories(): WheelCategory[] {
  const category = (id: CategoryId, items: WheelItem[]): WheelCategory => ({ id, items, sel: 0 });
  const tools = (...ids: string[]) => ids.map((tool) => ({ tool }));
  return [
    category('firearm', tools(...GUNS, 'flamer', 'taser', 'rocket')),
    category('melee', tools('fists', 'knife', 'bat')),
    category('thrown', tools(...Object.keys(THROWN), 'drone')),
    category('aid', tools(...AID, 'extinguisher')),
    category(
      'tool',
      DRAG_MODES.map((mode) => ({ tool: 'drag', mode })),
    ),
    category(
      'spawn',
      SPAWN_KINDS.map((spawn) => ({ spawn })),
    ),
  ];
}

export function gunGroup(item: WheelItem | undefined): GunGroup {
  if (item?.mod) return 'mods';
  return GUN_GROUP[item?.tool ?? ''] ?? 'other';
}

/** Groups without members are left out. */
export function groupsOf(items: readonly WheelItem[]): GunGroupItems[] {
  return GROUPS.map((id) => ({
    id,
    items: items.flatMap((item, i) => (gunGroup(item) === id ? i : [])),
  })).filter((group) => group.items.length > 0);
}
