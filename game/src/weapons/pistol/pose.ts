// pose.ts: where the pistol is held: at the hip, down the sights, at a run, put away or shown.

import { Box3, Euler, Quaternion, Vector3 } from 'three';
import { approach, smooth } from '../../core/maths';
import { S } from '../../core/settings';
import { type HeldPose, shift } from '../held-pose';
import type { Holding, Viewmodel } from '../viewmodel';
import type { PistolParts } from './model';
import { steadiness } from './motion';
import { fitMagazine, type ReloadPose } from './reload';

const AHEAD = new Vector3(0, 0, -1);
const INSPECT = 9; // 1/s

const box = new Box3();
const centre = new Vector3();
const size = new Vector3();
const rear = new Vector3();
const sightLine = new Vector3();
const angles = new Euler();
const turn = new Quaternion();
const held = new Quaternion();
const pose: HeldPose = { at: new Vector3(), turn: new Vector3() };

/** Measures the pistol as it is now and fits every pose to it. */
export function computePoses(vm: Viewmodel, parts: PistolParts): void {
  const { holder, hipPos, adsPos, adsQuat, muzzleLocalRaw, magWell } = vm;
  const { viewDistance: d, adsDistance, sprintTilt: tilt, sprintLower } = S.weapon;
  const { root } = parts;
  holder.position.set(0, 0, 0);
  holder.quaternion.identity();
  holder.updateWorldMatrix(false, true);
  box.setFromObject(root);
  box.getCenter(centre);
  box.getSize(size);

  hipPos.set(0.33 * d, -0.29 * d, -d).sub(centre);
  vm.hipQuat.setFromEuler(angles.set(-0.045, -0.16, 0.035));

  rear.copy(parts.sightRear).applyMatrix4(root.matrix);
  sightLine.copy(parts.sightFront).applyMatrix4(root.matrix).sub(rear).normalize();
  adsQuat.setFromUnitVectors(sightLine, AHEAD);
  adsPos.set(0, 0, -adsDistance).sub(rear.applyQuaternion(adsQuat));

  vm.sprintQuat.setFromEuler(angles.set(-0.1 * tilt, -0.62 * tilt, 0.34 * tilt));
  vm.sprintDrop = 0.09 * sprintLower;

  muzzleLocalRaw.copy(parts.muzzle).applyMatrix4(root.matrix);
  vm.flash.position.copy(muzzleLocalRaw);
  magWell.set(centre.x, box.min.y + 0.1 * size.y, centre.z + 0.14 * size.z); // the grip is behind the middle
  fitMagazine(vm, size);
}

/** Blends the poses and lays all movement on top. */
export function placePistol(vm: Viewmodel, player: Holding, reload: ReloadPose, dt: number): void {
  const { holder, look } = vm;
  const aim = player.adsBlend * (1 - reload.blend); // a reload takes the gun out of the aim
  pose.at.lerpVectors(vm.hipPos, vm.adsPos, aim).add(reload.pos);
  pose.turn.setFromEuler(reload.rot);
  addMovement(vm, player, aim);
  vm.insp += ((vm.inspect ? 1 : 0) - vm.insp) * approach(INSPECT, dt);
  shift(pose, smooth(vm.insp), -0.08, 0.03, -0.02, 0.12, 0.95, 0);
  if (look) shift(pose, look.w, -0.12, 0.04 + look.y, look.z - 0.08, look.rx, look.ry, look.rz);
  held
    .slerpQuaternions(vm.hipQuat, vm.sprintQuat, vm.sprintBlend * (1 - aim) * (1 - reload.blend))
    .slerp(vm.adsQuat, aim)
    .multiply(turn.setFromEuler(angles.setFromVector3(pose.turn)));
  if (holder.position.equals(pose.at) && holder.quaternion.equals(held)) return; // by somebody who stands still
  holder.position.copy(pose.at);
  holder.quaternion.copy(held);
  holder.updateMatrixWorld(true);
}

/** Sway, steps, a run, recoil, and the way out of sight. */
function addMovement(vm: Viewmodel, player: Holding, aim: number): void {
  const { swayPos, lowerBlend } = vm;
  const { at, turn } = pose;
  const loose = 1 - 0.9 * aim;
  const bob = 0.022 * player.stride * steadiness(player) * S.player.bobAmount * (1 + 0.8 * vm.sprintBlend); // m
  at.x += (swayPos.x + bob * Math.cos(vm.bobT)) * loose;
  at.y += (swayPos.y - 0.85 * bob * Math.abs(Math.sin(vm.bobT))) * loose;
  at.y -= vm.sprintBlend * vm.sprintDrop * (1 - aim) + 0.4 * lowerBlend;
  at.z += vm.kickBack.off * (1 - 0.45 * aim) + 0.12 * lowerBlend;
  turn.x -= vm.kickRot.off * (1 - 0.5 * aim) + 0.5 * lowerBlend;
  turn.y += 1.4 * swayPos.x;
  turn.z += vm.kickRoll.off + 0.8 * swayPos.y;
}
