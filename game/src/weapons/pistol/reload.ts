// reload.ts: the pistol's change of magazines: tilted up, the old one drops, a new one is pushed in from
// below, the slide snaps forward, back to the hip.

import { BoxGeometry, Euler, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import type { Viewmodel } from '../viewmodel';

/** What the reload adds to the pistol's pose. One record, written anew each frame. */
export interface ReloadPose {
  pos: Vector3; // m
  rot: Euler;
  blend: number; // 0..1, how far it has taken the gun over
}

// Shares of the whole reload
const TILTED = 0.16;
const MAG_OUT = 0.2;
const MAG_IN_START = 0.4;
const MAG_SEATED = 0.62;
const RACK = 0.74; // the weapon plays the sound of the slide at this moment
const BACK = 0.86;

const pose: ReloadPose = { pos: new Vector3(), rot: new Euler(), blend: 0 };

export function startReload(vm: Viewmodel, duration: number): void {
  vm.reloadT = 0;
  vm.reloadDur = Math.max(0.1, duration);
  vm._racked = false;
}

export function updateReload(vm: Viewmodel, dt: number): ReloadPose {
  if (vm.reloadT >= 0) vm.reloadT += dt / vm.reloadDur;
  if (vm.reloadT >= 1) vm.reloadT = -1;
  const t = vm.reloadT;
  if (t < 0) {
    if (vm.mag) vm.mag.visible = false;
    return hold(0);
  }
  hold(smoothstep(0, TILTED, t) * (1 - smoothstep(BACK, 1, t)));
  pose.pos.y -= seatingPush(t);
  if (t >= RACK && !vm._racked) rack(vm);
  if (vm.mag) placeMagazine(vm, vm.mag, t);
  return pose;
}

/** Muzzle up, turned to the left, the magazine's well toward the other hand. */
function hold(blend: number): ReloadPose {
  pose.blend = blend;
  pose.pos.set(-0.1, -0.16, 0.09).multiplyScalar(blend);
  pose.rot.set(0.26 * blend, 0.42 * blend, -0.55 * blend);
  return pose;
}

/** m: the palm drives the new magazine home, and the gun gives way. */
function seatingPush(t: number): number {
  return 0.02 * (1 - smoothstep(MAG_SEATED, 0.69, t)) * smoothstep(0.6, MAG_SEATED, t);
}

function rack(vm: Viewmodel): void {
  vm._racked = true;
  vm.slideLocked = false;
  vm.slideT = 1;
  vm.kickBack.speed += 1.6;
  vm.kickRot.speed += 1.2;
}

function placeMagazine({ magWell, reloadDur }: Viewmodel, mag: Mesh, t: number): void {
  mag.visible = true;
  mag.position.copy(magWell);
  mag.rotation.set(0, 0, 0);
  if (t < MAG_OUT || t >= MAG_SEATED) return;
  if (t < MAG_IN_START) {
    const a = (t - MAG_OUT) * reloadDur; // s since it was let go
    mag.position.x += 0.1 * a;
    mag.position.y -= 2.2 * a * a + 0.35 * a;
    mag.position.z += 0.25 * a;
    mag.rotation.set(5.5 * a, 2 * a, 3 * a);
  } else {
    const below = 1 - smoothstep(MAG_IN_START, MAG_SEATED, t);
    mag.position.y -= 0.42 * below;
    mag.position.z += 0.05 * below;
    mag.rotation.x = 0.35 * below;
  }
}

/** `size` is the whole pistol's, in the holder. */
export function fitMagazine(vm: Viewmodel, size: Vector3): void {
  vm.mag ??= addMagazine(vm);
  vm.mag.scale.set(0.42 * size.x, 0.62 * size.y, 0.2 * size.z);
}

function addMagazine(vm: Viewmodel): Mesh {
  const material = new MeshStandardMaterial({
    color: 0x1c1d20,
    roughness: 0.55,
    metalness: 0.4,
    flatShading: true,
  });
  const mag = new Mesh(new BoxGeometry(1, 1, 1), material);
  mag.frustumCulled = false;
  mag.userData.hand = 'none'; // the hands don't change for it
  mag.visible = false;
  vm.holder.add(mag);
  return mag;
}
