// firing.ts: a rocket or missile leaves the tube, with all that blows out behind it.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { wayOf } from '../projectile-way';
import type { Launcher } from './launcher';
import { HIT_P, lockAnew } from './lock';
import { addMissile, detonateMissile, EJECT_V, V_HEAT } from './missile';

const AHEAD = 0.5; // m
const HIP = 0.08; // m below the line of sight

/**
 * Scratch objects, reused by each launch. `fire` fills f, r and u with the directions ahead, right
 * and up, and the helpers below read them, so these may run only after that.
 */
const aim = new Quaternion();
const f = new Vector3();
const r = new Vector3();
const u = new Vector3();
const flash = new Vector3();
const start = new Vector3();
const velocity = new Vector3();

/**
 * Checks neither the load nor a running reload; the launcher does so before it calls.
 */
export function fire(launcher: Launcher, camera: PerspectiveCamera): void {
  const { game, type, lock, stage, view } = launcher;
  const { player } = game;
  const guided = type === 'stinger';
  if (!S.debug.infiniteAmmo) launcher.loaded = false;
  player.aimQuat(aim);
  f.set(0, 0, -1).applyQuaternion(aim);
  r.set(1, 0, 0).applyQuaternion(aim);
  u.set(0, 1, 0).applyQuaternion(aim);
  // Without a muzzle from the view, the flash is put 0.9 m before the camera.
  if (!view.muzzleWorld(camera, flash)) flash.copy(camera.position).addScaledVector(f, 0.9);

  const eye = camera.position;
  // From the hip it starts 0.08 m below the line of sight, half raised 0.04 m, and fully aimed
  // exactly on it.
  start
    .copy(eye)
    .addScaledVector(f, AHEAD)
    .addScaledVector(u, -HIP * (1 - player.adsBlend));
  velocity.copy(f).multiplyScalar(guided ? EJECT_V : V_HEAT);
  const missile = addMissile(launcher, type, start, velocity);
  if (guided && lock.tgt) {
    // A copy, since the lock is cleared at the end of the launch while the missile still needs its
    // target.
    missile.tgt = { ...lock.tgt };
    missile.guide = true;
    // Hit or miss is settled at launch by how long the lock was held. With a target the stage is 0
    // to 2, never -1, so it can serve as an index.
    missile.hit = Math.random() < HIT_P[stage];
    if (!missile.hit) missBy(missile.off);
  }
  // The missile starts 0.5 m ahead, so whatever stands nearer would be skipped. Met at 0.3 m, it
  // bursts at 0.25 m; the 0.05 m floor keeps it before the eye.
  const near = wayOf(game, eye, f, AHEAD, missile.skipCar);
  if (near) {
    missile.p.copy(eye).addScaledVector(f, Math.max(0.05, near.t - 0.05));
    detonateMissile(launcher, missile, null);
  }

  game.effects.muzzle(flash);
  if (guided) {
    puff(game, eye);
    player.addRecoil(1.2, uniform(-0.15, 0.15), 0.04);
    player.addShake(0.25);
  } else {
    backblast(game, eye);
    game.effects.flash(flash, 0.5);
    game.haze?.add(flash, 0.9, 0.6, 0.4);
    player.addRecoil(3.2, uniform(-0.4, 0.4), 0.12);
    player.addShake(0.9);
  }
  view.kick.speed += guided ? 3 : 7;
  game.audio.rocketLaunch(type);
  game.onGunshot(eye, guided ? 2.2 : 3.2);
  lockAnew(lock);
}

/** Beside the target, across the line of fire. */
function missBy(off: Vector3): void {
  const a = uniform(0, 2 * Math.PI);
  const far = uniform(2.5, 6);
  // An ellipse, flatter in height: with `far` at 5, a = 0 gives 5 m to the right and a quarter
  // turn 3 m up. The least miss is 0.6 x 2.5 = 1.5 m.
  off
    .copy(r)
    .multiplyScalar(far * Math.cos(a))
    .addScaledVector(u, 0.6 * far * Math.sin(a));
}

/** Pushed out by gas alone: its motor lights farther on. */
function puff({ fire: { smoke } }: Game, eye: Vector3): void {
  const aside = () => uniform(-0.1, 0.1);
  for (let i = 0; i < 8; i++) {
    const x = eye.x - 0.7 * f.x + aside();
    const z = eye.z - 0.7 * f.z + aside();
    const [vx, vz] = [-f.x * uniform(2, 5), -f.z * uniform(2, 5)];
    smoke.spawn(x, eye.y - 0.1, z, vx, 0.3 - 2 * f.y, vz, 0.2, 0.9, uniform(1.2, 2.2), 0.2, 0.2);
  }
}

/** What makes it recoilless. It is only seen. */
function backblast({ fire: { flames, smoke } }: Game, eye: Vector3): void {
  const [x, y, z] = [eye.x - 0.75 * f.x, eye.y - 0.12, eye.z - 0.75 * f.z];
  for (let i = 0; i < 22; i++) {
    const v = uniform(6, 28);
    // The scatter grows with the speed, so the flames form a cone: at v = 20 they go back at 20,
    // give or take 2.5 on each axis.
    const along = (k: number) => -k * v + uniform(-0.125, 0.125) * v;
    flames.spawn(
      x,
      y,
      z,
      along(f.x),
      along(f.y),
      along(f.z),
      uniform(0.08, 0.18),
      0.5,
      uniform(0.08, 0.18),
      1.4,
    );
  }
  for (let i = 0; i < 26; i++) {
    const v = uniform(3, 17);
    const along = (k: number, wide: number) => -k * v + uniform(-wide, wide) * v;
    // Half the sideways scatter, plus a steady rise of 0.4.
    const up = along(f.y, 0.1125) + 0.4;
    smoke.spawn(x, y, z, along(f.x, 0.225), up, along(f.z, 0.225), 0.3, 1.6, uniform(2.5, 5), 0.25, 0.15);
  }
}
