// overlay.ts: what the chosen parts make of a gun's numbers. Only what they change is written: everything else is read
// from the gun's own profile at the moment of use, so that the debug menu still tunes a gun that has parts on it.

import { bulletOver, type GunOverlay } from '../../core/custom-stats';
import type { Amount, GunProfile } from '../profiles';
import { GUN_OPTS, MOD_ATT, type ModEffect, type ModGun, MSLOTS, type Selection, variantOf } from './offer';

type Amounts = Partial<Record<Amount, number>>;

/**
 * `apply` works through it as factors, then sums, then fixed values, so `set` has the last word
 * within one change.
 */
interface Change {
  times?: Amounts;
  plus?: Amounts;
  set?: GunOverlay;
}

const HEARD = 0.65; // of the range at which an open shot is heard

/**
 * Ids without an entry, such as `none`, change nothing. The same holds for the tables below.
 */
const MUZZLE: Readonly<Record<string, Change>> = {
  suppressor: {
    times: { loud: 0.3, recoilKickUp: 0.9, muzzleVelocity: 1.03 },
    plus: { adsTime: 0.03 },
    set: { suppressed: true },
  },
  comp: { times: { recoilKickUp: 0.68, recoilKickSide: 0.6, spreadPerShot: 0.8, loud: 1.1 } },
  choke: { times: { pelletSpread: 0.55 } },
};

const OPTIC: Readonly<Record<string, Change>> = {
  reddot: { times: { spreadAds: 0.85 }, plus: { adsTime: 0.02 } },
  holo: { times: { spreadAds: 0.8 }, plus: { adsTime: 0.03 } },
  prism: { times: { spreadAds: 0.6 }, plus: { adsTime: 0.07 } },
};

const UNDER: Readonly<Record<string, Change>> = {
  gl: { times: { recoilKickUp: 0.88, recoilKickSide: 0.9 }, plus: { adsTime: 0.06 } }, // 1.4 kg at the front
};

/**
 * What is under `set` replaces the work of earlier slots: pepper's 90 m/s stands even behind a
 * suppressor that multiplies the speed by 1.03.
 */
const AMMO: Readonly<Record<string, Change>> = {
  '20ga': {
    set: { round: '20ga', pellets: 20, bulletMass: 0.0016, penetrationCm: 24 },
    times: { pelletSpread: 1.15, recoilKickUp: 0.75, loud: 0.9 },
  },
  bean: {
    set: {
      round: 'bean',
      pellets: 1,
      pelletSpread: 0.4,
      bulletMass: 0.04,
      muzzleVelocity: 85,
      penetrationCm: 2,
      maxRange: 90,
    },
    times: { recoilKickUp: 0.7, loud: 0.75 },
  },
  dragon: {
    set: {
      round: 'dragon',
      pellets: 14,
      bulletMass: 0.0011,
      muzzleVelocity: 320,
      penetrationCm: 5,
      maxRange: 45,
    },
    times: { pelletSpread: 2.4, recoilKickUp: 0.8 },
  },
  ap: {
    set: { round: 'ap' },
    times: { penetrationCm: 1.7, boneCostCm: 0.55, bulletMass: 0.9, muzzleVelocity: 1.06 },
  },
  pepper: {
    set: {
      round: 'pepper',
      bulletMass: 0.0032,
      muzzleVelocity: 90,
      penetrationCm: 1,
      maxRange: 70,
      gravK: 1,
      dragK: 0.006,
      zero: 0,
      suppressed: true,
    },
    times: { recoilKickUp: 0.3, recoilKickSide: 0.4, loud: 0.3 },
  },
};

/** The profile with which the gun fires: what its parts change, laid over `B`. Replaced whole, never edited. */
export function overlayOf(
  kind: string,
  sel: Selection,
  B: GunProfile,
  gun?: Pick<ModGun, 'vars'>, // out of a pack
): GunProfile {
  // A copy in which slots held by the gun's own variants are emptied. Otherwise a variant called
  // `suppressor` would get the built-in numbers on top of its own.
  const builtin = { ...sel };
  const effects: (ModEffect | undefined)[] = [];
  for (const slot of MSLOTS) {
    const variant = variantOf(gun, slot, sel[slot]);
    if (variant) builtin[slot] = null;
    effects.push(variant ? variant.effect : MOD_ATT.get(sel[slot] ?? '')?.json.effect);
  }
  const changed = overrides(kind, builtin, B);
  // Packs come after all built-in parts, so their factors work on the results of those.
  for (const effect of effects) if (effect) addEffect(changed, effect, B);
  // `B` becomes the prototype: unchanged fields are looked up in it at each read. Spreading the
  // result or listing its keys would lose them.
  const over: GunProfile = Object.create(B);
  return Object.assign(over, changed);
}

/** The fields that the built-in parts change. Later parts build on what earlier ones have made. */
export function overrides(kind: string, sel: Selection, B: Readonly<GunProfile>): GunOverlay {
  const o: GunOverlay = {};
  const lay = (table: Readonly<Record<string, Change>>, id: string | null) => {
    // `hasOwn` keeps an id such as `constructor` from matching something every object inherits.
    if (id && Object.hasOwn(table, id)) apply(o, table[id], B);
  };
  lay(MUZZLE, sel.muzzle);
  lay(OPTIC, sel.optic);
  const magazine = magazineOf(kind, sel.mag, B);
  if (magazine) apply(o, magazine, B);
  lay(UNDER, sel.under);
  lay(AMMO, sel.ammo);
  if (sel.muzzle === 'suppressor' || sel.ammo === 'bean' || sel.ammo === 'pepper') {
    // Taken from the gun's own loudness, not from `o.loud`, and assigned once. A suppressor with
    // pepper on a gun of 1.5 gives 0.975 rather than 0.65 applied twice.
    o.alert = (B.loud ?? 1) * HEARD;
  }
  // Must stay last, since it builds on the `alert` set just above.
  if (sel.ammo === 'custom') bulletOver(o, B);
  return o;
}

function magazineOf(kind: string, id: string | null, B: Readonly<GunProfile>): Change | null {
  if (id === 'drum') return { set: { magSize: 75 }, plus: { reloadTime: 0.9, adsTime: 0.08 } };
  if (id !== 'ext') return null;
  // Without a reload time the key is left out altogether: `apply` would count the missing value as
  // 0 and give the gun one of 0.25 s.
  const slower = B.reloadTime ? { reloadTime: 0.25 } : {}; // shells go in one by one
  return { set: { magSize: extended(kind, B) }, plus: { ...slower, adsTime: 0.02 } };
}

function extended(kind: string, { magSize }: Readonly<GunProfile>): number {
  // A pack's gun is sized like the gun it behaves as. In the usual case 30 rounds become 45.
  const base = GUN_OPTS.get(kind)?.base ?? kind;
  if (base === 'shotgun') return magSize + 2;
  return base === 'mp5' ? 40 : Math.round(magSize * 1.5);
}

/**
 * Each step starts from what earlier parts left in `o`, then from the gun's own value. A factor is
 * skipped where the gun has no such number, except for `loud`, which then counts as 1. Sums start
 * from 0 instead.
 */
function apply(o: GunOverlay, { set, times = {}, plus = {} }: Change, B: Readonly<GunProfile>): void {
  for (const [key, f] of amounts(times)) {
    if (key === 'loud' || B[key] !== undefined) o[key] = (o[key] ?? B[key] ?? 1) * f;
  }
  for (const [key, v] of amounts(plus)) o[key] = (o[key] ?? B[key] ?? 0) + v;
  Object.assign(o, set);
}

const amounts = (of: Amounts) => Object.entries(of) as [Amount, number][];

// ---- parts out of packs

const FACTORS = [
  'loud',
  'recoilKickUp',
  'recoilKickSide',
  'spreadHip',
  'spreadAds',
  'spreadPerShot',
  'pelletSpread',
  'muzzleVelocity',
] as const;
const SECONDS = ['adsTime', 'reloadTime'] as const;

/**
 * Lays a pack's effect on the same running numbers. Unlike in `apply`, any missing factor counts
 * as 1, and seconds are skipped where neither the gun nor an earlier part has a time.
 */
function addEffect(o: GunOverlay, effect: ModEffect, B: Readonly<GunProfile>): void {
  for (const key of FACTORS) {
    const f = effect[key];
    if (typeof f === 'number') o[key] = (o[key] ?? B[key] ?? 1) * f;
  }
  for (const key of SECONDS) {
    const v = effect[key];
    const now = o[key] ?? B[key];
    if (typeof v === 'number' && now !== undefined) o[key] = now + v;
  }
  if (effect.suppressed) {
    o.suppressed = true;
    // The same figure as in `overrides`, so two silencing parts do not multiply.
    o.alert = (B.loud ?? 1) * HEARD;
  }
  // Replaces the size, even that of an extended magazine. Rounding could give 0, for instance from
  // 0.4, hence the floor of one round.
  if (typeof effect.magSize === 'number') o.magSize = Math.max(1, Math.round(effect.magSize));
}
