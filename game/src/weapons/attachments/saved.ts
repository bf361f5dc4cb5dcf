// saved.ts: the chosen parts, kept from visit to visit.

import { getCustom } from '../../core/custom';
import { type Fields, fieldsOf } from '../../core/fields';
import { store } from '../../core/stored';
import { RL_TYPES } from '../rocket/kinds';
import type { GunMods } from './gun-mods';
import { GUN_OPTS, MSLOTS } from './offer';

const STORE_KEY = 'quv.gunmods';

/** What the item launcher fires. */
export const IL_TYPES = ['vehicle', 'human', 'animal', 'random'] as const;
export type Payload = (typeof IL_TYPES)[number];

/** Guns whose pack isn't there now keep what was chosen for them. */
export function save({ sel, gren, rl, il }: GunMods): void {
  const text = JSON.stringify({
    ...read(),
    ...Object.fromEntries(sel),
    grenade: gren,
    rocket: rl,
    itemgun: il,
  });
  store(STORE_KEY, text);
}

/** All built-in guns and launchers. */
export function restore(mods: GunMods): void {
  const saved = read();
  for (const kind of mods.sel.keys()) restoreGun(mods, kind, saved);
  if (saved.grenade === 'custom' && getCustom('grenade')) mods.gren = 'custom';
  mods.rl = RL_TYPES.find((type) => type === saved.rocket) ?? mods.rl;
  mods.il = IL_TYPES.find((type) => type === saved.itemgun) ?? mods.il;
}

/** Parts that the gun no longer offers stay at the factory's choice. */
export function restoreGun({ sel }: GunMods, kind: string, saved = read()): void {
  const [chosen, offer, choice] = [sel.get(kind), GUN_OPTS.get(kind), fieldsOf(saved[kind])];
  if (!chosen || !offer) return;
  for (const slot of MSLOTS) {
    const id = offer[slot]?.find((offered) => offered === choice[slot]);
    if (id) chosen[slot] = id;
  }
}

function read(): Fields {
  try {
    return fieldsOf(JSON.parse(localStorage.getItem(STORE_KEY) ?? 'null'));
  } catch {
    return {}; // no storage, or a damaged record
  }
}
