// firing.ts: one pull of the trigger: where the aim sends each bullet or pellet, and what the shooter and everybody
// near notice of it.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import type { ShotGroup } from '../body/creature/shots';
import { D2R } from '../body/ragdoll/constants';
import { G } from '../core/gravity';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { ShotState } from './bullets/shot-state';
import * as muzzle from './muzzle-effects';
import type { GunProfile } from './profiles';
import type { Weapon } from './weapon';

/** s after a revolver's shot: its hammer begins to be drawn back, and is back. */
export const REV_COCK = [0.18, 0.4] as const;

const HAMMER = REV_COCK[1] - 0.3; // s: the click lies 0.3 s into the recording
const MOST_SPREAD = 10; // deg
const FREE_AIM_KICK = 1.6; // x, with the camera on the chest

/** How the gun points, all unit vectors. */
const forward = new Vector3();
const right = new Vector3();
const up = new Vector3();
const turn = new Quaternion();
const muzzlePoint = new Vector3();
const dir = new Vector3();

export function fire(w: Weapon, camera: PerspectiveCamera): void {
  const { game, W } = w;
  const { player } = game;
  const k = player.bodycam ? FREE_AIM_KICK : 1;
  const from = camera.position; // the eye: a bullet goes where the crosshair points
  spendRound(w);
  takeAim(w);
  w.vm.getMuzzleWorld(camera, muzzlePoint);
  const first = launchAll(w, from);
  if (W.scope) game.sniper?.onFire(w, first);
  w.vm.fire(w.ammo <= 0 && !S.debug.infiniteAmmo);
  muzzle.flashAndSmoke(w, muzzlePoint, forward);
  soundShot(w, muzzlePoint);
  muzzle.ejectCase(w, muzzlePoint, right, up, forward);
  if (W.round === 'dragon') muzzle.dragonBreath(w, muzzlePoint, forward);
  recoil(w, k);
  if (W.blast && !W.suppressed) muzzle.heavyBlast(w, muzzlePoint, forward, right, W.blast, k);
  if (!S.debug.noRecoil) {
    w.spread = Math.min(w.spread + W.spreadPerShot, MOST_SPREAD);
    w._aimed = Math.min(w._aimed + W.spreadPerShot, MOST_SPREAD);
  }
  game.onGunshot(from, W.alert || W.loud || 1);
}

function spendRound(w: Weapon): void {
  const { rpm, cock } = w.W;
  if (!S.debug.infiniteAmmo) w.ammo--;
  w.cooldown = Math.min(0, w.cooldown) + 60 / rpm; // by what the frame was late, the next shot comes sooner
  if (cock) w._hammerT = HAMMER;
}

function takeAim(w: Weapon): void {
  w.game.player.aimQuat(turn);
  forward.set(0, 0, -1).applyQuaternion(turn);
  right.set(1, 0, 0).applyQuaternion(turn);
  up.set(0, 1, 0).applyQuaternion(turn);
}

/** All pellets share where the gun points in this shot; each strays from there on its own. Returns the first. */
function launchAll(w: Weapon, from: Vector3): ShotState {
  const pellets = w.W.pellets || 1;
  const group: ShotGroup | undefined = pellets > 1 ? { hits: new Map() } : undefined;
  const angle = uniform(0, 2 * Math.PI);
  const off = evenlyWithin(w.spread * D2R);
  const first = launch(w, from, angle, off, group);
  for (let n = 1; n < pellets; n++) launch(w, from, angle, off, group);
  return first;
}

function launch(w: Weapon, from: Vector3, angle: number, off: number, group?: ShotGroup): ShotState {
  const { pelletSpread } = w.W;
  dir.copy(forward);
  stray(angle, off);
  if (pelletSpread) stray(uniform(0, 2 * Math.PI), evenlyWithin(pelletSpread * D2R));
  liftForZero(dir, up, w.W);
  const st = w.shot(from, dir);
  st.group = group;
  w.game.bullets.add(w, st, muzzlePoint);
  return st;
}

/** An angle from a cone's axis: the root spreads the shots evenly over the disc that they hit. */
const evenlyWithin = (cone: number) => Math.sqrt(Math.random()) * cone;

function stray(angle: number, off: number): void {
  const far = Math.tan(off);
  dir.addScaledVector(right, Math.cos(angle) * far).addScaledVector(up, Math.sin(angle) * far);
}

/** Raises the barrel by what the bullet falls on its way to the zeroing distance. `aim` becomes a unit vector. */
export function liftForZero(aim: Vector3, above: Vector3, { zero, muzzleVelocity, gravK }: GunProfile): void {
  aim.normalize();
  if (!zero) return;
  const drop = 0.5 * G * (gravK || 1) * (zero / muzzleVelocity) ** 2;
  aim.addScaledVector(above, drop / zero).normalize();
}

export function soundShot(w: Weapon, pos: Vector3): void {
  const { loud, suppressed, fireSample, gainK, snd, blast } = w.W;
  w.game.audio.gunshot(loud || 1, {
    kind: w.soundKind,
    suppressed,
    pos,
    sample: fireSample,
    gainK,
    snd,
    boom: blast,
  });
}

function recoil(w: Weapon, k: number): void {
  const { recoilKickUp, recoilKickSide, recoilPunchBack, loud } = w.W;
  const { player } = w.game;
  const { noRecoil } = S.debug;
  if (!noRecoil) {
    const pitch = recoilKickUp * uniform(0.75, 1.25) * k;
    const yaw = recoilKickSide * uniform(-1, 1) * k;
    player.addRecoil(pitch, yaw, recoilPunchBack);
  }
  player.addShake(0.22 * (loud || 1) * k ** 2 * (noRecoil ? 0.3 : 1));
}
