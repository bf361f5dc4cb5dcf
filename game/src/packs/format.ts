// format.ts: what a pack of weapons may hold: `mod.json`, a json file for each gun, attachment and melee weapon, their
// models and sounds. The records here are what the game makes of those files (`records.ts`): whatever a pack's author
// wrote, their numbers are finite and their names plain, short texts.

import type { NameRecord } from '../core/text';
import type { ModEffect } from '../weapons/attachments/offer';
import type { Amount } from '../weapons/profiles';

/** By path: "/" between segments, from the folder of `mod.json`. */
export type PackFiles = ReadonlyMap<string, Uint8Array>;

export const ID_RE = /^[a-z0-9._]+$/;

// ---- allowed values

export const BASES = ['pistol', 'ak', 'shotgun', 'barrett'] as const;
export const CLASSES = ['pistol', 'smg', 'rifle', 'shotgun', 'sniper'] as const;
export const ACTIONS = ['semi', 'auto', 'burst', 'pump', 'bolt', 'lever', 'revolver'] as const;
export const MAG_TYPES = ['box', 'tube', 'cylinder', 'internal'] as const;
export const AMMO = ['fmj', 'ap', 'pepper', '12ga', '20ga', 'bean', 'dragon'] as const;
export const CALIBERS = ['9mm', '45acp', '556', '762x39', '762x51', '338', '50bmg', '12ga', '20ga'] as const;
export const SOUNDS = ['pistol', 'ak', 'shotgun', 'barrett'] as const; // of the game's own guns
export const MELEE_MOVES = ['slash', 'stab', 'blunt'] as const;
export const MELEE_SOUNDS = ['knife', 'bat'] as const;

export type Base = (typeof BASES)[number];
export type GunClass = (typeof CLASSES)[number];
export type MagType = (typeof MAG_TYPES)[number];
export type Ammo = (typeof AMMO)[number];
export type MeleeMove = (typeof MELEE_MOVES)[number];

export type Span = readonly [least: number, most: number];

/** Of a gun's json, by the field's path. */
export const RANGE = {
  weightKg: [0.5, 15],
  gunScale: [0.01, 100],
  'fire.rpm': [30, 1500],
  'fire.burst': [2, 5],
  'mag.size': [1, 150],
  'mag.reloadTime': [0.8, 8],
  'mag.shellReload': [0.2, 1.5],
  'ballistics.muzzleVelocity': [80, 1500],
  'ballistics.bulletMass': [0.001, 0.06],
  'ballistics.penetrationCm': [1, 400],
  'ballistics.boneCostCm': [1, 30],
  'ballistics.pellets': [1, 20],
  'ballistics.pelletSpread': [0.5, 8],
  'ballistics.dragK': [0, 0.003],
  'handling.spreadHip': [0, 8],
  'handling.spreadAds': [0, 2],
  'handling.spreadPerShot': [0, 5],
  'handling.spreadRecover': [0.5, 15],
  'handling.recoilKickUp': [0, 12],
  'handling.recoilKickSide': [0, 5],
  'handling.recoilPunchBack': [0, 0.5],
  'handling.adsTime': [0.08, 1],
  'sound.loud': [0.3, 3],
} as const satisfies Record<string, Span>;

export const MELEE_RANGE = {
  weightKg: [0.1, 8],
  bladeLengthCm: [0, 120],
  modelScale: [0.01, 100],
} as const satisfies Record<string, Span>;

// ---- models: +X towards the muzzle or the tip, +Y up, metres

/** What a mesh belongs to: its name begins with one of these and "__". */
export const BLOCKS = [
  'body',
  'mag',
  'slide',
  'bolt',
  'pump',
  'barrel',
  'trigger',
  'hammer',
  'cylinder',
  'lever',
  'tank', // of fuel; moves with the magazine
  'dot', // lens with a reticle
  'iron',
] as const;
export type Block = (typeof BLOCKS)[number];

export const POINTS = [
  'pt_grip',
  'pt_muzzle',
  'pt_support',
  'pt_eject',
  'pt_sight_rear',
  'pt_sight_front',
  'pt_strap',
  'pt_mount',
  'pt_eye',
] as const;
export type PointKind = (typeof POINTS)[number];

/** What a model can carry: `slot_` and one of these begins the name of the place. */
export const MOUNTS = ['muzzle', 'optic', 'under', 'side'] as const;
export type MountKey = (typeof MOUNTS)[number];

export const SLOT_KEYS = [...MOUNTS, 'mag'] as const;
export type SlotKey = (typeof SLOT_KEYS)[number];

/** The game's own attachments. The first of each slot is the gun as it comes. */
export const BUILTIN: Readonly<Record<SlotKey, readonly string[]>> = {
  muzzle: ['none', 'suppressor', 'comp', 'choke'],
  optic: ['iron', 'reddot', 'holo', 'prism'],
  mag: ['std'],
  under: ['none', 'light', 'laser'],
  side: ['none', 'light', 'laser'],
};

export const SIZE_OK: Span = [0.12, 2]; // m, a gun's length
export const MELEE_SIZE_OK: Span = [0.1, 2.5]; // m
/** m: how long a gun is made whose model is in other units. */
export const CLASS_LEN: Readonly<Record<GunClass, number>> = {
  pistol: 0.2,
  smg: 0.6,
  rifle: 0.88,
  shotgun: 0.96,
  sniper: 1.3,
};

// Triangles
export const TRI_GUN = 12_000;
export const TRI_ATT = 3000;
export const TRI_MELEE = 6000;
export const TEX_MAX = 2048; // px a side

// ---- records

export interface PackJson {
  id: string; // empty when it has none; may break `ID_RE`, and such a pack is not stored
  name: NameRecord; // the id's text in both languages when it has none
  version?: string;
  author?: string;
}

/** Fields of a gun's `ballistics` that its profile has under the same names. */
export const BALLISTICS = [
  'muzzleVelocity',
  'bulletMass',
  'penetrationCm',
  'boneCostCm',
  'pellets',
  'pelletSpread',
  'dragK',
] as const;

/** Whatever is absent, the gun's base decides. `ballistics` and `handling` hold what was written, never `undefined`. */
export interface GunJson {
  id: string;
  name: NameRecord; // else the id
  base: Base | null; // null when it has none that is allowed: nothing can be built
  class?: GunClass;
  fire: { rpm?: number; auto?: boolean };
  mag: { size?: number; type?: MagType; reloadTime?: number; shellReload?: number };
  ballistics: Partial<Record<(typeof BALLISTICS)[number], number>>;
  handling: Partial<Record<Amount, number>>; // each replaces the profile's field of the same name
  sound: { fire?: string; reload?: string; reloadDone?: string; loud?: number }; // of `SOUNDS`, or a path
  ammo?: readonly Ammo[];
  pepperColor?: number; // 0xRRGGBB
  slots: Partial<Record<SlotKey, readonly string[]>>;
  variants: ReadonlyMap<string, VariantJson>;
  opticHides: readonly string[]; // beginnings of names
  travel: { bolt?: number; slide?: number }; // m, `parts` in the file
}

export interface VariantJson {
  slot?: SlotKey;
  name: NameRecord; // else the id
  hides: readonly string[]; // beginnings of names
  effect?: ModEffect;
  muzzle?: string; // a point's full name
}

export interface AttachmentJson {
  id: string;
  name: NameRecord; // else the id
  slot?: MountKey; // without one it is never offered
  fits: { guns?: readonly string[]; class?: readonly string[] }; // the first that is there decides; neither: every gun
  effect?: ModEffect;
}

export interface MeleeJson {
  type: 'melee' | null;
  id: string;
  name: NameRecord; // else the id
  attack: { left?: MeleeMove; right?: MeleeMove };
  weightKg?: number;
  bladeLengthCm: number; // 0: no edge
  sound: { hit?: string; swing?: string }; // `hit`: of `MELEE_SOUNDS`, or a path
}
