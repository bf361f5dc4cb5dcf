// record.ts: what people other than the player carry: the kinds of weapons, and the record of one of them.

import { type Object3D, Vector3 } from 'three';
import type { CoverSpot } from '../../body/mind/cover';
import type { Particle } from '../../body/shape/body-def';
import { P } from '../../body/skeleton/particles';
import { FRACTION } from '../../core/maths';
import type { GunKind } from './gun-table';
import type { LooseWeapon } from './loose';

export type ItemKind = 'frag' | 'molotov' | 'rock';
export type ArmKind = 'fists' | 'knife' | 'bat' | GunKind | 'thrown';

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

export type Choice = Loadout | HandItem;

/** kg; 1 of any other */
const MASS: Partial<Record<ArmKind, number>> = {
  ...{ glock: 0.7, revolver: 1.2, uzi: 1.6, mp5: 2.5, shotgun: 3.4, ak: 3.6, ar: 3.1 },
  ...{ knife: 0.25, bat: 0.9 },
};

export const massOf = ({ kind }: NpcWeapon): number => MASS[kind] ?? 1;

export type CoverPhase = 'go' | 'hide' | 'up' | 'peek' | 'blind';

/** Seconds of world time. */
export interface NpcWeapon {
  kind: ArmKind;
  readonly base: Choice; // as it was asked for: who has this gets nothing new
  own: boolean; // chosen when its holder was placed: no fight takes it away
  mesh: Object3D | null; // in the world's scene

  // Throwables
  readonly fixed: ItemKind | null; // there is only this one
  item: ItemKind | null; // in the hand
  left: number; // with that one
  pending: boolean; // lost the one in the hand: takes the next as soon as it can

  // A gun
  ammo: number; // rounds
  reload: number; // left
  reloadCue: number; // since its last sound; below 0: it has not begun
  cd: number; // until the next shot or throw
  burst: number; // shots left in this one
  spreadAdd: number; // deg
  part: Particle; // of the foe, aimed at
  aimT: number; // of steady aim
  los: boolean; // sees what it aims at
  losT: number; // until it looks again
  noLosT: number; // since it saw it

  // Behind cover
  cov: CoverSpot | null;
  covT: number; // until it may look for another
  coverTried: boolean;
  cs: CoverPhase;
  csT: number; // left
  dry: number; // looks in a row that met nobody
  saw: boolean; // somebody, in this look
  hl: number; // place in LEVELS that hides it now, -1 none
  hlT: number;
  blindK: 'up' | 'side';
  blindN: number; // shots
  blind0: number; // until the first

  // A bat, a throw
  swing: number; // 0..1, below 0 none
  hitDone: boolean;
  readonly prevTip: Vector3;
  throwT: number; // 0..1, below 0 none

  // The grip
  dropped: boolean;
  readonly dropAt: Vector3;
  gs: number | null; // 0..1, of somebody awake on the ground
  gripT: number | null; // until somebody who isn't lets go
  gripCls: -1 | 0 | 1 | 2; // on its feet, awake, unconscious, dead
  readonly hv: Vector3; // m/s, of the hand; not a number before it was measured
  readonly hp: Vector3; // where the hand was
  hvT: number; // since that was measured
  wasDown: boolean;
  pickT: number; // of bending down to it
  why: string; // it fell

  // Shots that nobody meant
  nd: number; // still to come
  ndT: number; // until the next
  refT: number; // when a hit last made the finger move

  loose: LooseWeapon | null; // its motion since it fell
}

export function newRecord(kind: ArmKind, base: Choice): NpcWeapon {
  return {
    ...{ kind, base, own: false, mesh: null },
    ...{ fixed: base === 'frag' || base === 'molotov' ? base : null, item: null, left: 0, pending: false },
    ...{ ammo: 0, reload: FRACTION, reloadCue: -1, cd: 0.5, burst: 0, spreadAdd: FRACTION },
    ...{ part: P.CHEST, aimT: FRACTION, los: false, losT: FRACTION, noLosT: FRACTION },
    ...{ cov: null, covT: FRACTION, coverTried: false, cs: 'go', csT: FRACTION, dry: 0, saw: false },
    ...{ hl: 0, hlT: FRACTION, blindK: 'up', blindN: 0, blind0: FRACTION },
    ...{ swing: -1, hitDone: false, prevTip: new Vector3(), throwT: -1 },
    ...{ dropped: false, dropAt: new Vector3(), gs: null, gripT: null, gripCls: -1 },
    ...{ hv: new Vector3(Number.NaN, 0, 0), hp: new Vector3(), hvT: FRACTION, wasDown: false },
    ...{ pickT: FRACTION, why: '', nd: 0, ndT: FRACTION, refT: -9, loose: null },
  };
}

/** For whoever looks how fights go. */
export const ASTATS = {
  ...{ shots: 0, stabHits: 0, swings: 0, batHits: 0, throws: 0, reflex: 0, armHits: 0, dropFire: 0 },
};
