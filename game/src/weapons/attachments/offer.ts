// offer.ts: which parts each gun can be fitted with. The factory's choice comes first.

import type { Mesh, Object3D, Vector3 } from 'three';
import type { AttachmentJson } from '../../packs/format';
import type { ModelInspection } from '../../packs/inspect/inspection';
import type { GunId } from '../profiles';

/** In the order of the menu. */
export const MSLOTS = ['muzzle', 'optic', 'under', 'side', 'mag', 'ammo'] as const;
export type Slot = (typeof MSLOTS)[number];

/** What is chosen: a part's id, or null where the gun offers nothing. */
export type Selection = Record<Slot, string | null>;

export interface GunOffer extends Partial<Record<Slot, string[] | null>> {
  bore: number; // m, radius: sizes what is screwed on
  mod?: boolean; // brought by a pack
  base?: GunId | 'pistol'; // as which it behaves
  ammoAdded?: boolean; // its list of ammunition is there for the player's own bullet alone
}

const LAMPS = () => ['none', 'light', 'laser'];
const MUZZLES = () => ['none', 'suppressor', 'comp'];
const ROUNDS = () => ['fmj', 'ap', 'pepper'];
const DOTS = () => ['iron', 'reddot', 'holo'];

/** Lives with the game: packs add guns, and the player's own bullet comes and goes. */
export const GUN_OPTS = new Map<string, GunOffer>([
  ['pistol', { bore: 0.0075, muzzle: MUZZLES(), optic: ['iron', 'reddot'], under: LAMPS(), ammo: ROUNDS() }],
  ['ak', rifle(0.0095)],
  [
    'shotgun',
    {
      bore: 0.0115,
      muzzle: ['none', 'suppressor', 'choke'],
      side: LAMPS(),
      mag: ['std', 'ext'],
      ammo: ['12ga', '20ga', 'bean', 'dragon'],
    },
  ],
  ['barrett', { bore: 0.016, muzzle: ['none', 'suppressor'], mag: ['std', 'ext'], ammo: ROUNDS() }],
  ['uzi', { bore: 0.0075, muzzle: MUZZLES(), optic: DOTS(), under: LAMPS(), ammo: ROUNDS() }],
  ['revolver', { bore: 0.0085, optic: DOTS(), under: LAMPS(), ammo: ['fmj', 'ap'] }],
  ['ar', rifle(0.0085)],
  [
    'mp5',
    { bore: 0.0075, muzzle: MUZZLES(), optic: DOTS(), side: LAMPS(), mag: ['std', 'ext'], ammo: ROUNDS() },
  ],
]);

/** Its lower rail is long enough for the grenade launcher. */
function rifle(bore: number): GunOffer {
  return {
    bore,
    muzzle: MUZZLES(),
    optic: [...DOTS(), 'prism'],
    under: ['none', 'gl'],
    side: LAMPS(),
    mag: ['std', 'ext', 'drum'],
    ammo: ROUNDS(),
  };
}

const BUILTIN_IDS: ReadonlySet<string> = new Set([
  'custom',
  ...[...GUN_OPTS.values()].flatMap((offer) => MSLOTS.flatMap((slot) => offer[slot] ?? [])),
]);

/** A part that a pack has brought. A gun's own variants may bear any name: ask `variantOf` for them first. */
export const isModPart = (id: string | null): id is string => Boolean(id) && !BUILTIN_IDS.has(id ?? '');

export const slotsOf = (kind: string): Slot[] => MSLOTS.filter((slot) => GUN_OPTS.get(kind)?.[slot]);

/** The first of every list. */
export function factoryChoice(offer: GunOffer): Selection {
  const first = (slot: Slot) => offer[slot]?.[0] ?? null;
  return {
    muzzle: first('muzzle'),
    optic: first('optic'),
    under: first('under'),
    side: first('side'),
    mag: first('mag'),
    ammo: first('ammo'),
  };
}

// ---- what packs bring

/** What a pack's part changes: factors, seconds that it adds, and what it is. */
export interface ModEffect {
  loud?: number;
  recoilKickUp?: number;
  recoilKickSide?: number;
  spreadHip?: number;
  spreadAds?: number;
  spreadPerShot?: number;
  pelletSpread?: number;
  muzzleVelocity?: number;
  adsTime?: number; // s
  reloadTime?: number; // s
  suppressed?: boolean;
  magSize?: number; // rounds
  zoom?: number; // x
}

/** What a pack's gun says of itself. */
export interface ModGun {
  vars: Readonly<Record<string, ModVariant>>; // by id
  slots: Partial<Record<Slot, { p: Vector3 }>>; // in the gun's frame
  ironRear: readonly Object3D[];
  opticHide: readonly Object3D[]; // under any optic
  bore: number; // m
  pepper?: { meshes: readonly Mesh[]; color: number }; // painted for ammunition that doesn't kill
}

/** A part of a gun's own model that takes the place of another. */
export interface ModVariant {
  slot?: Slot; // without one it is never offered
  show: readonly Object3D[];
  hide: readonly Object3D[];
  muzzle?: Vector3;
  effect?: ModEffect;
}

/** What is chosen in that slot, if it is a variant of the gun itself. It may be called like a built-in part. */
export function variantOf(
  gun: Pick<ModGun, 'vars'> | undefined,
  slot: Slot,
  id: string | null,
): ModVariant | null {
  const named = gun && id && Object.hasOwn(gun.vars, id) ? gun.vars[id] : null;
  return named?.slot === slot ? named : null;
}

export interface ModAttachment {
  json: AttachmentJson;
  info: Pick<ModelInspection, 'scene' | 'points'>; // +X forward
}

/** By their full id. */
export const MOD_ATT = new Map<string, ModAttachment>();
