// pose.ts: how a long gun is held: at the hip, down the sights, at a run, shown; and how it sways and kicks.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { approach, smooth } from '../../core/maths';
import { type HeldPose, shift } from '../held-pose';
import type { Holding } from '../viewmodel';
import { pumpBack } from './action';
import type { LongGunView } from './long-gun-view';
import type { GunModel, GunModelData } from './model-data';
import { moveReload } from './reload';

const KICK_BACK = 0.12; // m for each unit of `kick`: 8 mm for a rifle's shot, 34 for the revolver's
const KICK_UP = 0.15; // rad for each unit of `rot`: half a degree, and six
export const SWAY = { perPixel: 0.0005, most: 0.04, follows: 9, bob: 0.014, standing: 6, running: 7 };
/** x a rifle's: a heavy gun swings wider at every step and follows the hands later. */
const HEFT: Readonly<Record<string, number>> = {
  barrett: 1.5,
  shotgun: 1.15,
  mp5: 0.85,
  uzi: 0.7,
  pistol: 0.7,
  revolver: 0.7,
};
const INSPECT = 9; // 1/s
const GLB_HIP = [0.15, -0.17, -0.34] as const; // m
const HIP = [0.14, -0.15, -0.22] as const;
const GLB_AIM = 0.21; // m from the eye to the rear sight: models out of files have larger sights
const AIM = 0.12;
const SIGHTLESS = new Vector3(0, 0.06, 0);

const pose: HeldPose = { at: new Vector3(), turn: new Vector3() };
const hip = new Vector3();
const aimPoint = new Vector3();
const held = new Vector3();
const turned = new Quaternion();

export function poseGun(view: LongGunView, model: GunModel, player: Holding, dt: number): void {
  const { userData } = model;
  const aim = player.adsBlend;
  hip.fromArray(hipOf(userData));
  aimPointOf(userData, aimPoint);
  pose.at.lerpVectors(hip, aimPoint, aim);
  pose.turn.set(0, -0.05, 0.03).multiplyScalar(1 - aim);
  addMovement(view, player);
  tipToPump(view, aim);
  showAround(view, dt);
  moveReload(view, userData, pose);
  if (userData.ugl) view.ugl?.pose(view.kind, userData, aim, aimPoint, pose);
  place(model, pose);
}

/** Where a gun waits that isn't held: what it fires in the frame in which it is taken must not come from the floor. */
export function restAtHip(model: GunModel): void {
  pose.at.fromArray(hipOf(model.userData));
  pose.turn.set(0, -0.05, 0.03);
  place(model, pose);
  model.updateWorldMatrix(false, false);
}

function hipOf({ hip: own, glb }: GunModelData): readonly [number, number, number] {
  return own ?? (glb ? GLB_HIP : HIP);
}

/** The gun's origin while the rear sight lies on the view's axis. */
function aimPointOf({ sightRear, aimBack, glb }: GunModelData, out: Vector3): void {
  const { x, y, z } = sightRear ?? SIGHTLESS;
  out.set(-x, -y, -(aimBack ?? (glb ? GLB_AIM : AIM)) - z);
}

/** Sway, steps, a run, recoil, and the way up into the picture. */
function addMovement(view: LongGunView, { adsBlend: aim, sprintK }: Holding): void {
  const { at, turn } = pose;
  const run = sprintK * (1 - aim);
  at.x += view.sway.x;
  at.y += view.sway.y - 0.35 * (1 - view.show) - 0.05 * run;
  at.z += KICK_BACK * view.kick.off;
  turn.x += KICK_UP * view.rot.off * (1 - 0.5 * aim) - 0.28 * run;
  turn.y += 0.22 * run;
  turn.z += 0.12 * run;
}

/** The arm that works the pump turns the gun's underside to the eye, less so with the eye at the sights. */
function tipToPump(view: LongGunView, aim: number): void {
  const k = pumpBack(view) * (1 - 0.85 * aim);
  shift(pose, k, -0.02, 0.03, 0, 0.06, 0.26, -0.35);
}

/** The player looks the gun over. */
function showAround(view: LongGunView, dt: number): void {
  const { at } = pose;
  const { look } = view;
  view.insp += ((view.inspect ? 1 : 0) - view.insp) * approach(INSPECT, dt);
  if (view.insp > 0.001) {
    const k = smooth(view.insp);
    at.lerp(held.set(-0.07, -0.11, -0.56), k);
    shift(pose, k, 0, 0, 0, 0.16, 0.88, -0.12);
  }
  if (look && look.w > 0.001) {
    at.lerp(held.set(-0.07, look.y - 0.11, look.z - 0.5), look.w);
    shift(pose, look.w, 0, 0, 0, look.rx, look.ry, look.rz);
  }
}

function place(model: GunModel, { at, turn }: HeldPose): void {
  model.position.copy(at);
  model.rotation.set(turn.x, turn.y, turn.z);
}

// ---- what moves by itself

/** The gun lags behind the mouse, and its walking bob moves on. */
export function sway(view: LongGunView, player: Holding, mouseDX: number, mouseDY: number, dt: number): void {
  const heft = HEFT[view.base(view.kind)] ?? 1;
  view.sway.update(dt, player, mouseDX, mouseDY, player.adsBlend, heft);
}

// ---- optics

/** A reticle lies where the gun points, as the camera sees it. */
export function aimReticles({ quaternion, userData }: GunModel, camera: PerspectiveCamera): void {
  const { dot, optLens } = userData;
  if (!dot && !optLens) return;
  turned.copy(camera.quaternion).invert().multiply(quaternion);
  dot?.material.uniforms.uFwd.value.set(0, 0, -1).applyQuaternion(turned);
  optLens?.material.uniforms.uFwd.value.set(0, 0, -1).applyQuaternion(turned);
}

/**
 * From the hip a masked eyepiece would look like a hole. The mask stays visible and only stops writing depth, so that
 * its shader is there before the first aim.
 */
export function maskEyepiece({ ugl }: LongGunView, { optMask }: GunModelData, { adsBlend }: Holding): void {
  if (optMask) optMask.material.depthWrite = adsBlend > 0.5 && !(ugl && ugl.w > 0.5);
}
