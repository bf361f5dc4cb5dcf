// flash.ts: the flash before a long gun's muzzle, or before that of the launcher under it.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { LongGunView } from './long-gun-view';
import type { GunModel } from './model-data';

const LIFE = 0.05; // s

const ahead = new Vector3();

/** `size` in m. It is placed by the next frame, which draws it. */
export function lightFlash(view: LongGunView, size: number, launcher: boolean): void {
  if (!S.fx.muzzleFlash) return;
  const { flash } = view;
  view.flashT = 0;
  view.flashGl = launcher;
  flash.visible = true;
  flash.rotation.z = uniform(0, 2 * Math.PI);
  flash.scale.setScalar(size);
}

export function moveFlash(
  view: LongGunView,
  { userData, matrixWorld, quaternion }: GunModel,
  dt: number,
): void {
  if (view.flashT < 0) return;
  const { flash } = view;
  view.flashT += dt;
  if (view.flashT > LIFE) {
    flash.visible = false;
    view.flashT = -1;
    return;
  }
  const muzzle = (view.flashGl && userData.ugl?.muzzle) || userData.muzzle;
  ahead.set(0, 0, -0.42 * flash.scale.x).applyQuaternion(quaternion); // the barrel must not poke through the plane
  flash.position.copy(muzzle).applyMatrix4(matrixWorld).add(ahead);
  flash.material.opacity = 1 - view.flashT / LIFE;
}
