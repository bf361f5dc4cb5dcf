// tool-tables.ts: which tools behave alike, and the modes of the drag tool.

/** Guns of mod packs join the set. */
export const GUN_TOOLS = new Set(['pistol', 'revolver', 'uzi', 'mp5', 'ak', 'ar', 'shotgun', 'barrett']);

/** What the grenade tool throws. */
export const THROWN: Readonly<Record<string, string>> = {
  rock: 'rock',
  grenade: 'frag',
  flash: 'flash',
  molotov: 'molotov',
  axe: 'axe',
  c4: 'c4',
  chip: 'chip',
};

export const MELEE: ReadonlySet<string> = new Set(['fists', 'bat']);

export const AID: ReadonlySet<string> = new Set([
  'ems',
  'cpr',
  'aed',
  'bandage',
  'painkiller',
  'hemostat',
  'sedative',
  'zserum',
  'extinguisher',
]);

/** Shift with the digit keys 1 to 6. */
export const DRAG_MODES = ['grab', 'pin', 'weight', 'team', 'rope', 'mop'];
