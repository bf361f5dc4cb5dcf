// shared-guns.ts: all who hold the same kind of gun fire through one. Magazine, rhythm and reload are each holder's own.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import type { Game } from '../../game';
import { GUNS } from '../profiles';
import { RELOAD_SEQ } from '../reloading';
import { type GunView, Weapon } from '../weapon';
import { GUN, type GunKind, isGun } from './gun-table';
import type { NpcWeapon } from './record';

const UNSEEN: GunView = {
  getMuzzleWorld: (_camera, out) => out,
  fire() {},
  startReload() {},
};

export function gunOf(game: Game, kind: GunKind): Weapon {
  const known = game._npcGuns.get(kind);
  if (known) return known;
  const { prof } = GUN[kind];
  const gun = new Weapon(game, UNSEEN, prof && GUNS[prof]);
  game._npcGuns.set(kind, gun);
  return gun;
}

export const magOf = (game: Game, kind: GunKind): number => gunOf(game, kind).W.magSize;

/** To fill a magazine, or a tube round by round. */
export function reloadTime({ W }: Weapon, { ammo }: NpcWeapon): number {
  return W.shellReload ? (W.magSize - ammo) * W.shellReload : (W.reloadTime ?? 0);
}

const hand = new Vector3();

/** True once the magazine is full. */
export function npcReload({ game, rag }: Human, W: NpcWeapon, dt: number): boolean {
  if (W.reload <= 0 || !isGun(W.kind)) {
    W.reloadCue = -1;
    return false;
  }
  const gun = gunOf(game, W.kind);
  const { magSize, shellReload = 0 } = gun.W;
  hand.fromArray(rag.x, 3 * P.HAND_R);
  W.reload -= dt;
  const first = W.reloadCue < 0;
  W.reloadCue = first ? 0 : W.reloadCue + dt;
  const nextShell = shellReload > 0 && W.reloadCue >= shellReload && W.reload > shellReload / 2;
  if (first || nextShell) {
    W.reloadCue = 0;
    game.audio.reload(gun.sfx, cuesOf(gun).first, gun.W.reloadSample, hand);
  }
  if (W.reload > 0) return false;
  W.reload = 0;
  W.reloadCue = -1;
  W.ammo = magSize;
  game.audio.reload(gun.sfx, cuesOf(gun).last, gun.W.doneSample, hand);
  return true;
}

const WHOLE = { first: 'reload', last: 'done' };

/** Of the recordings of its reload those that begin and end it. */
function cuesOf({ W: { rlSeq } }: Weapon): typeof WHOLE {
  if (!rlSeq) return WHOLE;
  const stages = RELOAD_SEQ[rlSeq];
  return { first: stages[0][1], last: stages[stages.length - 1][1] };
}
