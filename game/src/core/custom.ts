// custom.ts: the one bullet, grenade and vest that the player has made. Kept from visit to visit; what they do is
// worked out in custom-stats.ts.

import { fieldsOf } from './fields';
import { clamp, clamp01 } from './maths';
import { store } from './stored';

export const TIP_IDS = ['wood', 'plastic', 'lead', 'steel', 'tungsten'] as const;
export const POWDERS = ['smokeless', 'black'] as const;
export const CHARGES = ['low', 'mid', 'high'] as const;
export const FILLERS = ['none', 'nails', 'rubber'] as const;
export const VEST_MATS = ['kevlar', 'ceramic', 'steel', 'foam'] as const;

export type TipId = (typeof TIP_IDS)[number];
export type Powder = (typeof POWDERS)[number];
export type Charge = (typeof CHARGES)[number];
export type Filler = (typeof FILLERS)[number];
export type VestMat = (typeof VEST_MATS)[number];

export interface CustomBullet {
  mat: TipId | 'custom'; // `custom` once a slider was moved
  dens: number; // 0..1: 0.5 to 19.3 g/cm3
  hard: number; // 0..1
  exp: number; // 0..1: how far it opens in the body
  powder: Powder;
  charge: Charge;
}

export interface CustomGrenade {
  core: number; // radius of the charge, as a share of the shell's inner radius
  filler: Filler; // in the ring around it
}

export interface CustomVest {
  layers: readonly [outer: VestMat, middle: VestMat, inner: VestMat];
}

export interface CustomGear {
  bullet: CustomBullet | null; // null: not made
  grenade: CustomGrenade | null;
  vest: CustomVest | null;
}

export type GearKey = keyof CustomGear;

export interface TipMat {
  dens: number;
  hard: number;
  exp: number;
  colour: string;
}

export const TIP_MATS: Readonly<Record<TipId, TipMat>> = {
  wood: { dens: 0.03, hard: 0.18, exp: 0.12, colour: '#9a6a3a' },
  plastic: { dens: 0.06, hard: 0.1, exp: 0.35, colour: '#d8d4c8' },
  lead: { dens: 0.58, hard: 0.15, exp: 0.6, colour: '#7c8088' },
  steel: { dens: 0.4, hard: 0.72, exp: 0.08, colour: '#a9adb3' },
  tungsten: { dens: 1, hard: 0.95, exp: 0.02, colour: '#4c4f55' },
};

const BULLET: CustomBullet = {
  mat: 'lead',
  dens: 0.58,
  hard: 0.15,
  exp: 0.6,
  powder: 'smokeless',
  charge: 'mid',
};
const GRENADE: CustomGrenade = { core: 0.42, filler: 'none' };
const VEST: CustomVest = { layers: ['kevlar', 'ceramic', 'kevlar'] };

const CORE = { least: 0.12, most: 0.92 };

const STORE_KEY = 'quv.custom';

let stored: CustomGear | null = null; // read when first asked for
const all = (): CustomGear => {
  stored ??= load();
  return stored;
};
const listeners: ((key: GearKey) => void)[] = [];

/** The stored record itself: never to be changed. Null while the player hasn't made one. */
export function getCustom<K extends GearKey>(key: K): CustomGear[K] {
  return all()[key];
}

/** Makes the default one where there is none. */
export function ensureCustom<K extends GearKey>(key: K): NonNullable<CustomGear[K]> {
  return all()[key] ?? setCustom(key, {});
}

/** Lays `patch` over it. A value that makes no sense becomes the default, not what stood there before. */
export function setCustom<K extends GearKey>(
  key: K,
  patch: Partial<NonNullable<CustomGear[K]>>,
): NonNullable<CustomGear[K]> {
  const made = CLEAN[key]({ ...all()[key], ...patch });
  all()[key] = made;
  changed(key);
  return made;
}

export function deleteCustom(key: GearKey): void {
  all()[key] = null;
  changed(key);
}

/** Called after each change, in the order of these calls. */
export function onCustomChange(fn: (key: GearKey) => void): void {
  listeners.push(fn);
}

/** A sound record out of whatever storage or a panel holds; null for what is none. */
export function sanitize(key: string, v: unknown): CustomGear[GearKey] {
  return isGear(key) && typeof v === 'object' && v !== null ? CLEAN[key](v) : null;
}

const isGear = (key: string): key is GearKey => Object.hasOwn(CLEAN, key);

function changed(key: GearKey): void {
  store(STORE_KEY, JSON.stringify(all()));
  for (const fn of listeners) fn(key);
}

function load(): CustomGear {
  let text: unknown = null;
  try {
    text = JSON.parse(localStorage.getItem(STORE_KEY) ?? 'null');
  } catch {
    // No storage or a damaged record: nothing is made.
  }
  const clean = <K extends GearKey>(key: K): NonNullable<CustomGear[K]> | null => {
    const v = fieldsOf(text)[key];
    return typeof v === 'object' && v !== null ? CLEAN[key](v) : null;
  };
  return { bullet: clean('bullet'), grenade: clean('grenade'), vest: clean('vest') };
}

// ---- field by field

/** As a list knows it: anything else, a name that every object has included, is the fallback. */
const oneOf = <T extends string>(list: readonly T[], v: unknown, or: T): T =>
  list.find((id) => id === v) ?? or;

/** A text that reads as a number counts. */
function numberOf(v: unknown): number {
  const n = typeof v === 'number' || typeof v === 'string' ? Number(v) : 0;
  return Number.isNaN(n) ? 0 : n;
}

const CLEAN: { [K in GearKey]: (v: object) => NonNullable<CustomGear[K]> } = {
  bullet(v) {
    const f = fieldsOf(v);
    const slider = (key: 'dens' | 'hard' | 'exp') => clamp01(numberOf(f[key] ?? BULLET[key]));
    return {
      mat: oneOf([...TIP_IDS, 'custom'], f.mat, BULLET.mat),
      dens: slider('dens'),
      hard: slider('hard'),
      exp: slider('exp'),
      powder: oneOf(POWDERS, f.powder, BULLET.powder),
      charge: oneOf(CHARGES, f.charge, BULLET.charge),
    };
  },
  grenade(v) {
    const f = fieldsOf(v);
    return {
      core: clamp(numberOf(f.core) || GRENADE.core, CORE.least, CORE.most),
      filler: oneOf(FILLERS, f.filler, GRENADE.filler),
    };
  },
  vest(v) {
    const { layers } = fieldsOf(v);
    const given: unknown[] = Array.isArray(layers) ? layers : [];
    const layer = (i: 0 | 1 | 2) => oneOf(VEST_MATS, given[i], VEST.layers[i]);
    return { layers: [layer(0), layer(1), layer(2)] };
  },
};
