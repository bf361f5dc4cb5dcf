// ammunition.ts: the player's own bullet among the others, and the colours that training guns are painted in for
// ammunition that doesn't kill.

import { getCustom } from '../../core/custom';
import type { GunModel } from '../long-guns/model-data';
import { tintParts } from '../long-guns/tint';
import { type PistolParts, tintLower } from '../pistol/model';
import { GUN_OPTS, type Selection } from './offer';

/** `custom` is offered as long as there is such a bullet. */
export function offerCustom(kind: string, sel: Selection | undefined): void {
  const offer = GUN_OPTS.get(kind);
  if (!offer) return;
  if (getCustom('bullet')) {
    if (!offer.ammo) {
      offer.ammo = [offer.base === 'shotgun' ? '12ga' : 'fmj'];
      offer.ammoAdded = true;
    }
    if (sel) sel.ammo ??= offer.ammo[0];
    if (!offer.ammo.includes('custom')) offer.ammo.push('custom');
    return;
  }
  offer.ammo = offer.ammoAdded ? null : (offer.ammo?.filter((id) => id !== 'custom') ?? null);
  offer.ammoAdded = undefined;
  if (sel?.ammo && !offer.ammo?.includes(sel.ammo)) sel.ammo = offer.ammo?.[0] ?? null;
}

// ---- colours

const GREEN = 0x4f993f;
const GREEN_D = 0x3f7f33;
const ORANGE = 0xe0661c;
const ORANGE_D = 0xc85614;
const BLUE = 0x2e66c4;

/** By gun and ammunition, the parts of its model. */
const PAINT: Readonly<Record<string, Readonly<Record<string, number>>>> = {
  'shotgun bean': { pump: GREEN },
  'ak pepper': { handguard: ORANGE, stock: ORANGE, grip: ORANGE_D },
  'ar pepper': { furniture: GREEN, grip: GREEN_D },
  'mp5 pepper': { handguard: ORANGE, stock: ORANGE, lower: ORANGE_D },
};

export function paintLongGun(kind: string, model: GunModel, { ammo, mag }: Selection): void {
  const paint = PAINT[`${kind} ${ammo}`] ?? null;
  const withMagazine = paint && kind === 'ar' && mag === 'std'; // others keep their own colour
  tintParts(model, withMagazine ? { ...paint, magazine: GREEN } : paint);
}

export function paintPistol(parts: PistolParts, { ammo }: Selection): void {
  tintLower(parts, ammo === 'pepper' ? BLUE : null);
}
