// possessed.ts: the weapon of somebody whom the player leads: it goes where the player points.

import { Vector3 } from 'three';
import type { Human } from '../body/human/human';
import { clamp, flat } from '../core/maths';
import { fireOnce, muzzleOf } from '../weapons/carried/fire';
import { GUN, isGun } from '../weapons/carried/gun-table';
import { lowReady } from '../weapons/carried/holding';
import { ASTATS, type NpcWeapon } from '../weapons/carried/record';
import { gunOf } from '../weapons/carried/shared-guns';
import type { Weapon } from '../weapons/weapon';
import { aimAt, armSteady, tickGun } from './gunfight';
import { launch, moveThrow, releasePoint } from './throws';

/** What the player presses. */
export interface GunButtons {
  aiming: boolean;
  trigger: boolean;
  /**
   * Guns that aren't automatic fire on this alone, so holding the trigger gives them one shot.
   */
  triggerJust: boolean; // in this frame
  reload: boolean;
}

const RAISED = 0.18; // s
const muzzle = new Vector3();

/** True while the gun is raised. */
export function possessGun(h: Human, dt: number, at: Vector3, press: GunButtons): boolean {
  const { wpn: W, game, loco } = h;
  if (!W || !isGun(W.kind)) return false;
  const K = GUN[W.kind];
  const gun = gunOf(game, W.kind).W;
  tickGun(h, W, dt);
  if (press.reload) reload(W, gun);
  // The trigger alone raises the gun too. During a reload it stays down and aimT starts from zero
  // afterwards.
  if (!(press.aiming || press.trigger) || W.reload > 0) {
    lowReady(h, at);
    W.aimT = 0;
    return false;
  }
  aimAt(h, K, at);
  W.aimT += dt;
  // Still true when no shot is due, because the gun stays raised while it waits.
  if (!press.trigger || W.aimT < RAISED || W.cd > 0 || !(gun.auto || press.triggerJust)) return true;
  // An empty gun clicks and starts its own reload; from the next frame the branch above lowers it.
  if (W.ammo <= 0) {
    game.audio.dryFire();
    reload(W, gun);
    return true;
  }
  const moves = flat(loco.vel.x, loco.vel.z) > 0.6 ? 1.6 : 1;
  // Half the spread that others get, 1.6 times as much when moving faster than 0.6 m/s, and more
  // with hurt arms.
  fireOnce(h, W.kind, muzzle.copy(muzzleOf(W)), at, (0.5 * K.spread * moves) / armSteady(h) + W.spreadAdd);
  ASTATS.shots++;
  W.ammo--;
  W.cd = 60 / gun.rpm;
  W.spreadAdd += K.burst ? 0.45 : W.kind === 'shotgun' ? 1.5 : 0.7;
  return true;
}

function reload(W: NpcWeapon, { magSize, shellReload, reloadTime = 0 }: Weapon['W']): void {
  // A second press can't restart a running reload, and a full magazine needs none.
  if (W.reload > 0 || W.ammo >= magSize) return;
  // Shells are paid for one by one: 5 of 8 left at 0.5 s each gives 3 * 0.5 + 0.3 = 1.8 s.
  W.reload = shellReload ? (magSize - W.ammo) * shellReload + 0.3 : reloadTime;
}

/** `pressed`: in this frame. True while it throws. */
export function possessThrow(h: Human, dt: number, at: Vector3, pressed: boolean): boolean {
  const { wpn: W, game } = h;
  if (W?.kind !== 'thrown') return false;
  W.cd = Math.max(0, W.cd - dt);
  // From 0 upward a throw is running, and it goes on whatever is pressed.
  if (W.throwT >= 0) {
    if (moveThrow(h, W, dt)) {
      const p = releasePoint(h, muzzle);
      const far = flat(at.x - p.x, at.z - p.z);
      // Grows with the distance within limits: a rock thrown 8 m gets 0.5, one thrown 4 m the
      // least value, 0.4.
      launch(h, W, p, at, clamp(far / (W.item === 'rock' ? 16 : 11), 0.4, 1.6));
    }
    // When moveThrow has ended the throw, the next has to wait 0.4 s.
    if (W.throwT < 0) W.cd = 0.4;
    return true;
  }
  if (!pressed || W.cd > 0 || !W.mesh) return false;
  // Only starts the throw; the arm moves from the next frame on, hence false here.
  W.throwT = 0;
  if (W.item === 'frag') game.audio.pin();
  return false;
}
