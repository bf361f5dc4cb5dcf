// rifle.ts: one shot of the rifle under a drone: the player's own AK, with whatever is mounted on it.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { soundShot } from '../firing';
import { ejectCase, flashAndSmoke } from '../muzzle-effects';
import type { DroneTool } from './drone';

const RPM = 600;
const STRAYS = 0.012; // rad: a frame in the air is no bench
const KICK = 0.45; // m/s
const FLASH = 0.04; // s
const LIT_AHEAD = 1; // m: nearer, its light would bleach the barrel before the camera

const dir = new Vector3();
const right = new Vector3();
const up = new Vector3();
const muzzle = new Vector3();
const flash = new Vector3();

export function shoot(d: DroneTool): void {
  const { game } = d;
  const gun = game.guns.get('ak');
  if (!gun) return;
  if (!S.debug.infiniteAmmo) d.ammo--;
  d.fireCd = 60 / RPM;
  aim(d);
  muzzle.copy(d.pos).addScaledVector(d.lookDir, 0.5);
  muzzle.y -= 0.07;
  const st = gun.shot(muzzle, dir);
  st.skipCar = null; // the player's own car is in the way like any other
  game.bullets.add(gun, st, muzzle);
  flashAndSmoke(gun, flash.copy(muzzle).addScaledVector(dir, LIT_AHEAD), dir);
  soundShot(gun, muzzle);
  ejectCase(gun, muzzle, right, up, dir);
  const { alert, loud, suppressed } = gun.W;
  game.onGunshot(muzzle, alert || loud || 1);
  d.vel.addScaledVector(dir, -KICK);
  d.look = clamp(d.look + uniform(0.01, 0.022), -1.45, 1.2);
  d.yaw += uniform(-0.006, 0.006);
  d.flashT = suppressed ? 0 : FLASH;
}

/** Evenly over a small disc about the look. */
function aim({ lookDir, yaw }: DroneTool): void {
  right.set(Math.cos(yaw), 0, -Math.sin(yaw));
  up.crossVectors(right, lookDir);
  const a = uniform(0, 2 * Math.PI);
  const off = STRAYS * Math.sqrt(Math.random());
  dir.copy(lookDir).addScaledVector(right, Math.cos(a) * off);
  dir.addScaledVector(up, Math.sin(a) * off).normalize();
}
