// record.ts: what people other than the player carry: the kinds of weapons, and the record of one of them.

import { type Object3D, Vector3 } from 'three';
import type { CoverSpot } from '../../body/mind/cover';
import type { Particle } from '../../body/shape/body-def';
import { P } from '../../body/skeleton/particles';
import { FRACTION } from '../../core/maths';
import type { GunKind } from './gun-table';
import type { LooseWeapon } from './loose';

export type ItemKind = 'frag' | 'molotov' | 'rock';
export type ArmKind = 'fists' | 'knife' | 'bat' | GunKind | 'thrown' | 'taser';

/** What a fight hands out, in the order of the wheel. */
export const LOADOUTS = [
  ...(['fists', 'knife', 'bat', 'glock', 'revolver', 'uzi', 'mp5', 'shotgun', 'ak', 'ar', 'thrown'] as const),
  'random',
] as const;
export type Loadout = (typeof LOADOUTS)[number];

/** What people get in the hand when they are placed. */
export const HAND_ITEMS = [
  ...(['none', 'knife', 'bat', 'glock', 'revolver', 'uzi', 'mp5', 'shotgun', 'ak', 'ar'] as const),
  ...(['frag', 'molotov'] as const),
] as const;
export type HandItem = (typeof HAND_ITEMS)[number];

export type Choice = Loadout | HandItem | 'taser'; // that one is for the police

/** kg; 1 of any other */
const MASS: Partial<Record<ArmKind, number>> = {
  ...{ glock: 0.7, revolver: 1.2, uzi: 1.6, mp5: 2.5, shotgun: 3.4, ak: 3.6, ar: 3.1 },
  ...{ knife: 0.25, bat: 0.9 },
};

export const massOf = ({ kind }: NpcWeapon): number => MASS[kind] ?? 1;

export type CoverPhase = 'go' | 'hide' | 'up' | 'peek' | 'blind';

/**
 * Seconds of world time. A class, as `Fighter` is: as literals that were spread together, each record had a hidden class
 * of its own, and the minds of gunmen cost half as much again.
 */
export class NpcWeapon {
  own = false; // chosen when its holder was placed: no fight takes it away
  mesh: Object3D | null = null; // in the world's scene

  // Throwables
  readonly fixed: ItemKind | null; // there is only this one
  item: ItemKind | null = null; // in the hand
  left = 0; // with that one
  pending = false; // the one in the hand is gone: takes the next as soon as it can

  // A gun
  ammo = 0; // rounds
  reload = FRACTION; // left
  reloadCue = FRACTION; // since its last sound; below 0: it has not begun
  cd = 0.5; // until the next shot or throw
  burst = 0; // shots left in this one
  spreadAdd = FRACTION; // deg
  part: Particle = P.CHEST; // of the foe, aimed at
  aimT = FRACTION; // of steady aim
  los = false; // sees what it aims at
  losT = FRACTION; // until it looks again
  noLosT = FRACTION; // since it saw it

  // Behind cover
  cov: CoverSpot | null = null;
  readonly way = new Vector3(); // m/s, the way to it, or to a foe out of sight
  wayT = -0.5; // s of the holder's clock, when it was found
  covT = FRACTION; // until it may look for another
  coverTried = false;
  cs: CoverPhase = 'go';
  csT = FRACTION; // left
  dry = 0; // looks in a row that met nobody
  saw = false; // somebody, in this look
  hl = 0; // place in LEVELS that hides it now, -1 none
  hlT = FRACTION;
  blindK: 'up' | 'side' = 'up';
  blindN = 0; // shots
  blind0 = FRACTION; // until the first

  // A bat, a throw
  swing = -1; // 0..1, below 0 none
  hitDone = false;
  readonly prevTip = new Vector3();
  throwT = -1; // 0..1, below 0 none

  // The grip
  worn = false; // in the holster at the right hip
  dropped = false;
  readonly dropAt = new Vector3();
  gs: number | null = null; // 0..1, of somebody awake on the ground
  gripT: number | null = null; // until somebody who isn't lets go
  gripCls: -1 | 0 | 1 | 2 = -1; // on its feet, awake, unconscious, dead
  readonly hv = new Vector3(Number.NaN, 0, 0); // m/s, of the hand; not a number before it was measured
  readonly hp = new Vector3(); // where the hand was
  hvT = FRACTION; // since that was measured
  wasDown = false;
  pickT = FRACTION; // of bending down to it
  why = ''; // it fell

  // Shots that nobody meant
  nd = 0; // still to come
  ndT = FRACTION; // until the next
  refT = FRACTION; // when a hit last made the finger move

  loose: LooseWeapon | null = null; // its motion since it fell

  frames = 0; // that it has been placed
  readonly room = new Float64Array(3); // that its muzzle has before a wall, see muzzle-room.ts

  constructor(
    public kind: ArmKind,
    readonly base: Choice, // as it was asked for: who has this gets nothing new
  ) {
    this.reloadCue = -1;
    this.refT = -9;
    this.fixed = base === 'frag' || base === 'molotov' ? base : null;
  }
}

/** For whoever looks how fights go. */
export const ASTATS = {
  ...{ shots: 0, stabHits: 0, swings: 0, batHits: 0, throws: 0, reflex: 0, armHits: 0, dropFire: 0 },
};
