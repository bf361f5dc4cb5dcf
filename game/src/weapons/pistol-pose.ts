// pistol-pose.ts: where the pistol is held: at the hip, down the sights, at a run, put away or shown.
// Turns are Euler angles X, Y, Z: muzzle up, muzzle left, top to the left.

import { Box3, Euler, MathUtils, Quaternion, Vector3 } from 'three';
import { S } from '../core/settings';
import type { PistolParts } from './pistol-model';
import { steadiness } from './pistol-motion';
import { fitMagazine, type ReloadPose } from './pistol-reload';
import type { Holding, Viewmodel } from './viewmodel';

const AHEAD = new Vector3(0, 0, -1);
const INSPECT = 9; // 1/s

const box = new Box3();
const centre = new Vector3();
const size = new Vector3();
const rear = new Vector3();
const sightLine = new Vector3();
const angles = new Euler();
const turn = new Quaternion();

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
  const { holder, swayPos, look } = vm;
  const aim = player.adsBlend * (1 - reload.blend); // a reload takes the gun out of the aim
  const loose = 1 - 0.9 * aim;
  const bob = bobSize(vm, player);
  vm.insp += ((vm.inspect ? 1 : 0) - vm.insp) * (1 - Math.exp(-INSPECT * dt));
  const shown = MathUtils.smoothstep(vm.insp, 0, 1);
  const looked = look && look.w > 0.001 ? look : null;

  const { position } = holder;
  position.lerpVectors(vm.hipPos, vm.adsPos, aim);
  position.x += (swayPos.x + bob * Math.cos(vm.bobT)) * loose;
  position.y += (swayPos.y - 0.85 * bob * Math.abs(Math.sin(vm.bobT))) * loose;
  position.y -= vm.sprintBlend * vm.sprintDrop * (1 - aim) + 0.4 * vm.lowerBlend;
  position.z += vm.kickBack * (1 - 0.45 * aim) + 0.12 * vm.lowerBlend;
  position.add(reload.pos);
  position.x -= 0.08 * shown;
  position.y += 0.03 * shown;
  position.z -= 0.02 * shown;

  angles.set(
    -vm.kickRot * (1 - 0.5 * aim) + reload.rot.x - 0.5 * vm.lowerBlend + 0.12 * shown,
    1.4 * swayPos.x + reload.rot.y + 0.95 * shown,
    vm.kickRoll + 0.8 * swayPos.y + reload.rot.z,
  );
  if (looked) {
    const { w } = looked;
    position.x -= 0.12 * w;
    position.y += (0.04 + looked.y) * w;
    position.z += (looked.z - 0.08) * w;
    angles.x += looked.rx * w;
    angles.y += looked.ry * w;
    angles.z += looked.rz * w;
  }
  holder.quaternion
    .slerpQuaternions(vm.hipQuat, vm.sprintQuat, vm.sprintBlend * (1 - aim) * (1 - reload.blend))
    .slerp(vm.adsQuat, aim)
    .multiply(turn.setFromEuler(angles));
  holder.updateMatrixWorld(true);
}

/** m, the reach of the walking bob. */
function bobSize(vm: Viewmodel, player: Holding): number {
  return 0.022 * player.stride * steadiness(player) * S.player.bobAmount * (1 + 0.8 * vm.sprintBlend);
}
