// firing.ts: a 40 mm grenade leaves the barrel.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { wayOf } from '../projectile-way';
import { seenThrough } from '../seen-through';
import { addRound, layDud } from './round';
import { elev, GL_V, ZERO } from './types';
import type { UnderBarrel } from './under-barrel';

const AHEAD = 0.4; // m
const HIP = 0.07; // m below the line of sight
const SMOKE = 0.5; // density: a thin puff

/**
 * Scratch objects shared by all shots. `smoke` reads `muzzle` and `f` as `fire` left them, so it
 * can only run once both are set.
 */
const aim = new Quaternion();
const f = new Vector3();
const u = new Vector3();
const muzzle = new Vector3();
const start = new Vector3();
const v = new Vector3();

export function fire(ugl: UnderBarrel, camera: PerspectiveCamera, tool: string): void {
  const { game } = ugl;
  const { player, longGuns, effects, haze, audio } = game;
  const breech = ugl.breech(tool);
  if (!S.debug.infiniteAmmo) Object.assign(breech, { loaded: false, spent: true });
  player.aimQuat(aim);
  f.set(0, 0, -1).applyQuaternion(aim);
  u.set(0, 1, 0).applyQuaternion(aim);
  const eye = camera.position;
  // The round starts below the line of sight when fired from the hip and on it when fully aimed:
  // with `adsBlend` at 0.5 it is 0.035 m lower.
  start
    .copy(eye)
    .addScaledVector(f, AHEAD)
    .addScaledVector(u, -HIP * (1 - player.adsBlend));
  // Tilts the direction up by the elevation for the range `ZERO`, then brings the length back to
  // `GL_V`, so the tilt adds no speed.
  v.copy(f)
    .addScaledVector(u, Math.tan(elev(ZERO)))
    .setLength(GL_V);
  const round = addRound(ugl, breech.type, start, v);
  // The round starts 0.4 m ahead of the eye, so this checks the stretch it would otherwise skip.
  // It needs `skipCar` of the round, which therefore has to exist already.
  const near = wayOf(game, eye, f, AHEAD, round.skipCar);
  if (near) {
    // Put 6 cm before the obstacle but at least 5 cm from the eye: a hit at 0.3 m gives 0.24, one
    // at 0.08 m gives 0.05.
    round.p.copy(eye).addScaledVector(f, Math.max(0.05, near.t - 0.06));
    layDud(ugl, round, near.body, near.car);
  }

  const model = longGuns.models.get(tool);
  muzzle.copy(model?.userData.ugl?.muzzle ?? f).applyMatrix4(model?.matrixWorld ?? camera.matrixWorld);
  seenThrough(longGuns.vm.camera, camera, 0.95, muzzle);
  effects.muzzle(muzzle);
  haze?.add(muzzle, 0.35, 0.5, 0.25);
  smoke(ugl);
  const heavy = player.bodycam ? 1.6 : 1;
  player.addRecoil(4.6 * uniform(0.85, 1.15) * heavy, 1.1 * uniform(-0.5, 0.5) * heavy, 0.22);
  player.addShake(0.45 * heavy);
  longGuns.kick.speed += 4;
  longGuns.rot.speed += 7;
  ugl.kick = 1;
  longGuns.glFlash();
  audio.glLaunch();
  game.onGunshot(eye, 1.3);
}

function smoke({ game: { fire } }: UnderBarrel): void {
  const { x, y, z } = muzzle;
  const aside = () => uniform(-0.25, 0.25);
  for (let i = 0; i < 7; i++) {
    const s = uniform(0.8, 3);
    const [vx, vy, vz] = [f.x * s + aside(), f.y * s + 0.15, f.z * s + aside()];
    fire.smoke.spawn(x, y, z, vx, vy, vz, uniform(0.06, 0.1), 0.6, uniform(1, 1.8), SMOKE);
  }
}
