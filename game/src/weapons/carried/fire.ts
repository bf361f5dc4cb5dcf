// fire.ts: one pull of the trigger by somebody other than the player: real bullets, which hit whoever is in the way.

import { Vector3 } from 'three';
import { chestOf } from '../../body/creature/points';
import type { ShotGroup } from '../../body/creature/shots';
import type { Human } from '../../body/human/human';
import { D2R } from '../../body/ragdoll/constants';
import { nudge } from '../../body/ragdoll/forces';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Weapon } from '../weapon';
import { GUN, type GunKind, isGun } from './gun-table';
import type { CarriedData } from './models';
import { ASTATS, type NpcWeapon } from './record';
import { gunOf } from './shared-guns';

export interface PullOptions {
  noSkip?: boolean; // it may hit whoever it belongs to
  self?: NpcWeapon; // which it doesn't hit; the shooter's own
  noRecoil?: boolean;
}

const f = new Vector3(); // ahead
const r = new Vector3();
const u = new Vector3();
const dir = new Vector3();

/** `deg`: half the cone around the way from `muzzle` to `at`. */
export function fireOnce(
  h: Human,
  kind: GunKind,
  muzzle: Vector3,
  at: Vector3,
  deg: number,
  { noSkip = false, self, noRecoil = false }: PullOptions = {},
): void {
  const gun = gunOf(h.game, kind);
  const { pellets = 1, pelletSpread = 0 } = gun.W;
  f.subVectors(at, muzzle).normalize();
  r.set(-f.z, 0, f.x);
  if (r.lengthSq() < 1e-8) r.set(1, 0, 0);
  r.normalize();
  u.crossVectors(r, f);
  const angle = uniform(0, 2 * Math.PI);
  const off = Math.sqrt(Math.random()) * deg * D2R;
  const group: ShotGroup | undefined = pellets > 1 ? { hits: new Map() } : undefined;
  for (let n = 0; n < pellets; n++) {
    dir.copy(f);
    stray(angle, off);
    if (pelletSpread) stray(uniform(0, 2 * Math.PI), Math.sqrt(Math.random()) * pelletSpread * D2R);
    const st = gun.shot(muzzle, dir.normalize());
    if (!noSkip) st.skip.add(h);
    st.skipCar = null; // the player may sit in that car
    st.npc = true;
    st.by = h;
    st.armSelf = self ?? h.wpn ?? undefined;
    st.group = group;
    h.game.bullets.add(gun, st, muzzle);
  }
  notice(h, gun, kind, muzzle);
  if (!noRecoil) kick(h, kind, gun);
}

function stray(angle: number, off: number): void {
  const far = Math.tan(off);
  dir.addScaledVector(r, Math.cos(angle) * far).addScaledVector(u, Math.sin(angle) * far);
}

const HULL = 0.4; // s until the pump throws it out

function notice(h: Human, { W }: Weapon, kind: GunKind, muzzle: Vector3): void {
  const { game } = h;
  const { effects, haze, audio } = game;
  const { sfx, shell, rifle } = GUN[kind];
  const loud = W.loud || 1;
  if (S.fx.muzzleFlash) effects.muzzle(muzzle);
  audio.gunshot(loud, { kind: sfx, suppressed: false, pos: muzzle.clone(), gainK: W.gainK, snd: W.snd });
  if (shell && S.fx.shells) effects.shell(muzzle, r, u, f, shell, { delay: shell === '12ga' ? HULL : 0 });
  haze.add(muzzle, rifle ? 0.4 : 0.3, 0.5, 0.15);
  game.onGunshot(muzzle, loud, h);
}

/** The hand goes up and back. */
function kick({ rag, def }: Human, kind: GunKind, { W }: Weapon): void {
  const k = (GUN[kind].rifle ? 0.6 : 1) * (W.recoilKickUp || 1.5) * 0.6 * def.MASS[P.HAND_R];
  nudge(rag, P.HAND_R, -f.x * k, k, -f.z * k, 1 / S.sim.physicsHz);
}

const muzzlePoint = new Vector3();

/** Of a held or dropped weapon. The next call overwrites it. */
export function muzzleOf({ mesh }: NpcWeapon): Vector3 {
  if (!mesh) return muzzlePoint;
  const { muzzle }: Partial<CarriedData> = mesh.userData;
  return muzzle
    ? muzzlePoint.copy(muzzle).applyQuaternion(mesh.quaternion).add(mesh.position)
    : muzzlePoint.copy(mesh.position);
}

export const AT_HAND = 0.45; // m: a gun that is held out reaches to somebody so near, or past them

/** Where a shot at that point begins. The next call overwrites it. */
export function shotFrom(h: Human, W: NpcWeapon, at: Vector3): Vector3 {
  const muzzle = muzzleOf(W);
  if (muzzle.distanceToSquared(at) > AT_HAND ** 2) return muzzle;
  return chestOf(h, muzzle).sub(at).setLength(AT_HAND).add(at);
}

/** A shot that a script paces. False without a gun in the hand. */
export function fireAt(h: Human, at: Vector3, deg: number): boolean {
  const { wpn: W } = h;
  if (!W?.mesh || W.dropped || !isGun(W.kind)) return false;
  fireOnce(h, W.kind, shotFrom(h, W, at), at, deg);
  W.ammo = Math.max(0, W.ammo - 1);
  ASTATS.shots++;
  return true;
}
