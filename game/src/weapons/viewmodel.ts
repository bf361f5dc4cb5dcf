// viewmodel.ts: what the player holds, in a scene of its own that is drawn over the finished world, so that nothing
// held ever cuts into a wall. Things stand in it larger than life and farther away than a hand would hold them. The
// pistol is posed here; every other tool adds its own group to the scene.

import {
  DirectionalLight,
  Group,
  HemisphereLight,
  type Mesh,
  type MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  type PlaneGeometry,
  Quaternion,
  Scene,
  Vector3,
} from 'three';
import { approach } from '../core/maths';
import { S } from '../core/settings';
import type { Player } from '../player/player';
import { KickSpring } from './kick-spring';
import { createFlash, fadeFlash, showFlash } from './muzzle-flash';
import { createGunModel, type PistolParts } from './pistol/model';
import { kick, moveSlide, sway } from './pistol/motion';
import { computePoses, placePistol } from './pistol/pose';
import { type ReloadPose, startReload, updateReload } from './pistol/reload';
import type { Reload } from './reloading';
import { seenThrough } from './seen-through';
import type { GunView } from './weapon';

/** m from the eye to the point at which the world shows what leaves the muzzle. */
export const MUZZLE_WORLD_DIST = 0.95;

const SKYLIGHT = 1.4;
const BODYCAM_WIDER = 20; // degrees
const PUT_AWAY = 9; // 1/s
const OUT_OF_SIGHT = 0.98; // of the way down

/** How a gun is held up and turned when the player looks it over. */
export interface GunLook {
  w: number; // 0..1, weight
  rx: number; // rad
  ry: number;
  rz: number;
  y: number; // m
  z: number;
}

/** What the pose needs to know of the player. */
export type Holding = Pick<Player, 'speedRatio' | 'stride' | 'sprintK' | 'adsBlend' | 'vehicle'>;

/** The scene's coordinates are the eye's own: it stands at the origin and looks along -Z. Metres. */
export class Viewmodel implements GunView {
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(S.weapon.viewFov, 1, 0.01, 24);
  readonly key = new DirectionalLight(0xfff0d8, 2.6);
  readonly fill = new HemisphereLight(0x9dbcd8, 0x2a2620, SKYLIGHT);
  readonly holder = new Group(); // its place and turn are the pistol's pose
  parts: PistolParts | null = null; // until the model has loaded

  // Poses of the holder, from `_computePoses`
  readonly hipPos = new Vector3();
  readonly hipQuat = new Quaternion();
  readonly adsPos = new Vector3(); // sights on the view axis
  readonly adsQuat = new Quaternion();
  readonly sprintQuat = new Quaternion();
  sprintDrop = 0.05; // m
  readonly muzzleLocalRaw = new Vector3(0, 0, -0.5); // in the holder
  readonly magWell = new Vector3(); // in the holder

  // What moves it
  readonly swayPos = new Vector3(); // after the mouse; x and y
  readonly swayVel = new Vector3();
  readonly kickBack = new KickSpring(460, 30); // m toward the eye
  readonly kickRot = new KickSpring(420, 28); // rad, muzzle down
  readonly kickRoll = new KickSpring(380, 26); // rad
  bobT = 0; // rad
  slideT = 0; // 1 just fired .. 0 home
  slideLocked = false; // held back after the last round
  sprintBlend = 0; // 0..1
  lowerBlend = 0; // 0 drawn .. 1 put away

  // Written by the attachments
  inspect = false; // their menu is open for the pistol
  insp = 0; // 0..1, eased
  look: GunLook | null = null;
  noFlash = false; // a suppressor is mounted

  // The reload
  reloadT = -1; // 0..1 while it runs
  reloadDur = 1; // s
  _racked = false; // the slide has been let go in this reload
  mag: Mesh | null = null; // made with the first poses

  readonly flash: Mesh<PlaneGeometry, MeshBasicMaterial>;
  flashTime = -1; // s since it was lit

  constructor() {
    this.key.position.set(-0.6, 1, 0.7);
    this.flash = this._makeFlash();
    this.holder.add(this.flash);
    this.scene.add(this.key, this.fill, this.holder);
  }

  /** Takes the scene of the loaded model file. */
  setWeapon(gltfScene: Object3D): void {
    this.parts = createGunModel(gltfScene);
    const { root, lower, slide } = this.parts;
    root.rotation.y = Math.PI / 2; // the barrel from +X to -Z
    root.scale.setScalar(S.weapon.viewScale);
    for (const mesh of [lower, slide]) mesh.frustumCulled = false; // the eye is among them
    this.holder.add(root);
    this._computePoses();
  }

  /** Again after whatever changed the pistol's sights or muzzle. */
  _computePoses(): void {
    if (this.parts) computePoses(this, this.parts);
  }

  startReload({ duration }: Pick<Reload, 'duration'>): void {
    startReload(this, duration);
  }

  /** `empty`: this was the last round. */
  fire(empty: boolean): void {
    this.slideT = 1;
    this.slideLocked = empty;
    kick(this);
    if (S.fx.muzzleFlash && !this.noFlash) showFlash(this);
  }

  /** Where the world shows the drawn muzzle: bullets, tracers and smoke begin there. */
  getMuzzleWorld(mainCamera: PerspectiveCamera, out: Vector3): Vector3 {
    if (!this.parts) return out.copy(mainCamera.position);
    out.copy(this.muzzleLocalRaw).applyMatrix4(this.holder.matrixWorld);
    return seenThrough(this.camera, mainCamera, MUZZLE_WORLD_DIST, out);
  }

  /** Once a frame, on real time. `lowered`: the pistol is not in the hand. */
  update(
    dt: number,
    player: Holding,
    mouseDX: number,
    mouseDY: number,
    sunDirection: Vector3 | null,
    mainCamera: PerspectiveCamera,
    lowered: boolean,
  ): void {
    fitCamera(this.camera, mainCamera.aspect, Boolean(player.vehicle)); // other tools rely on it
    if (!this.parts) return;
    this.lowerBlend += ((lowered ? 1 : 0) - this.lowerBlend) * approach(PUT_AWAY, dt);
    this.holder.visible = this.lowerBlend < OUT_OF_SIGHT;
    if (sunDirection) lightAsInWorld(this, sunDirection, mainCamera);
    sway(this, player, mouseDX, mouseDY, dt);
    this.kickBack.settle(dt);
    this.kickRot.settle(dt);
    this.kickRoll.settle(dt);
    const reload = this._updateReload(dt);
    moveSlide(this, this.parts, dt);
    if (this.holder.visible || this.insp > 0) placePistol(this, player, reload, dt);
    fadeFlash(this, dt);
  }

  _updateReload(dt: number): ReloadPose {
    return updateReload(this, dt);
  }

  _makeFlash(): Mesh<PlaneGeometry, MeshBasicMaterial> {
    return createFlash();
  }
}

function fitCamera(camera: PerspectiveCamera, aspect: number, driving: boolean): void {
  const fov = S.weapon.viewFov + (S.player.bodycam && !driving ? BODYCAM_WIDER : 0);
  if (camera.fov === fov && camera.aspect === aspect) return;
  camera.fov = fov;
  camera.aspect = aspect;
  camera.updateProjectionMatrix();
}

const eyeTurn = new Quaternion();

/** Sun and surroundings stand around held things as they stand around the eye. */
function lightAsInWorld({ key, fill, scene }: Viewmodel, sun: Vector3, eye: PerspectiveCamera): void {
  eyeTurn.copy(eye.quaternion).invert();
  key.position.copy(sun).applyQuaternion(eyeTurn).multiplyScalar(3);
  scene.environmentRotation.setFromQuaternion(eyeTurn);
  scene.environmentIntensity = fill.intensity / SKYLIGHT; // what dims the one at night dims the other
}
