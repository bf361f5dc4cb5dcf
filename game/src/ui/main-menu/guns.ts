// guns.ts: three pump shotguns that reach into the picture from the left, one for each choice.

import {
  AdditiveBlending,
  Box3,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  Quaternion,
  Scene,
  Vector3,
} from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { approach } from '../../core/maths';
import { uniform } from '../../core/random';
import { buildGlbGun } from '../../weapons/long-guns/build-gun';
import type { GunModel } from '../../weapons/long-guns/model-data';
import { GUN_W, ITEMS, ROW_STEP, ROWS } from './places';

const FOV = 18; // deg
const DISTANCE = 10; // from the eye to the guns, in units of their own scene
const HALF_HEIGHT = DISTANCE * Math.tan((FOV / 2) * (Math.PI / 180));
const SEEN = 0.64; // of a gun's length: the frame cuts off the stock
const STACK = 1.25; // rows that a gun may be high
const SLIDE_AFTER = 0.15; // s
const SLIDE_STEP = 0.12; // s from gun to gun
const PUMP_START = 0.18; // s after the shot
const PUMP_TIME = 0.42; // s
const PUMP_CYCLE = 0.65; // s until the gun fires again
const PUMP_WAY = 0.09; // m
const FLASH_LIFE = 0.07; // s

/** What the player does with the rows. */
export interface RowState {
  hover: number; // -1: none
  panelOpen: boolean; // the settings lie beside: two guns make room
  t: number; // s, the menu's clock
}

export interface MenuGun {
  pivot: Group;
  model: GunModel;
  base: Vector3; // where the pivot rests
  scale: number;
  kick: number;
  kickV: number;
  rot: number; // muzzle up
  rotV: number;
  tilt: number; // 0..1, hovered
  mx: number; // the pointer over its row, -0.5..0.5
  my: number;
  rx: number; // rad
  ry: number;
  pump: number; // s since it fired, -1 at rest
  out: number; // 0 behind the frame .. 1 in place
  delay: number; // s until it slides in
}

export class MenuGuns {
  readonly guns: MenuGun[] = []; // empty until the model has arrived
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(FOV, 1, 0.1, 50);
  private readonly flash: Mesh<PlaneGeometry, MeshBasicMaterial>;
  private flashT = -1; // s
  private halfW = 0; // half of what the camera sees of the guns' plane

  constructor() {
    this.camera.position.z = DISTANCE;
    const key = new DirectionalLight(0xffffff, 2.2);
    key.position.set(-3, 4, 6);
    const rim = new DirectionalLight(0xffe2d8, 1.4);
    rim.position.set(5, 1, -3);
    const sky = new HemisphereLight(0xd8d4d8, 0x2a2426, 1.1);
    this.flash = createFlash();
    this.scene.add(key, rim, sky, this.flash);
  }

  take(file: Object3D): void {
    for (const _ of ITEMS) this.add(buildGlbGun('shotgun', file));
  }

  add(model: GunModel): void {
    const pivot = new Group();
    model.traverse((part) => {
      part.frustumCulled = false;
    });
    pivot.add(model);
    this.scene.add(pivot);
    this.guns.push({
      pivot,
      model,
      base: new Vector3(),
      scale: 1,
      kick: 0,
      kickV: 0,
      rot: 0,
      rotV: 0,
      tilt: 0,
      mx: 0,
      my: 0,
      rx: 0,
      ry: 0,
      pump: -1,
      out: 0,
      delay: 0,
    });
  }

  layout(width: number, height: number): void {
    this.camera.aspect = width / Math.max(1, height);
    this.camera.updateProjectionMatrix();
    this.halfW = HALF_HEIGHT * this.camera.aspect;
    const muzzles = 2 * GUN_W * this.halfW; // from the left edge
    this.guns.forEach((gun, i) => {
      const { size, centre } = measure(gun);
      gun.scale = Math.min(muzzles / (size.x * SEEN), (ROW_STEP * 2 * HALF_HEIGHT * STACK) / size.y);
      gun.model.scale.setScalar(gun.scale);
      gun.model.position.copy(centre).multiplyScalar(-gun.scale);
      gun.base.set(muzzles - this.halfW - (size.x * gun.scale) / 2, (0.5 - ROWS[i]) * 2 * HALF_HEIGHT, 0);
      gun.pivot.position.copy(gun.base);
    });
  }

  slideIn(): void {
    this.guns.forEach((gun, i) => {
      gun.out = 0;
      gun.delay = SLIDE_AFTER + SLIDE_STEP * i;
    });
  }

  /** It still works its pump. */
  busy(row: number): boolean {
    return (this.guns[row]?.pump ?? -1) >= 0;
  }

  fire(row: number): void {
    const gun = this.guns[row];
    if (!gun) return;
    gun.kickV += 9;
    gun.rotV += 10;
    gun.pump = 0;
    const size = 0.42 * gun.scale;
    muzzleOf(gun, this.flash.position);
    this.flash.position.x += 0.4 * size;
    this.flash.scale.set(size, 0.8 * size, 1);
    this.flash.rotation.z = uniform(0, Math.PI);
    this.flash.visible = true;
    this.flashT = 0;
  }

  /** Where on the screen a muzzle is seen, from -1 to 1; without a model where it would be. */
  muzzleOnScreen(row: number, out: Vector3): Vector3 {
    const gun = this.guns[row];
    return gun ? muzzleOf(gun, out).project(this.camera) : out.set(-0.1, -0.4, 0);
  }

  update(dt: number, rows: RowState): void {
    this.guns.forEach((gun, i) => {
      settle(gun, dt);
      turn(gun, i, dt, rows);
      slide(gun, i, dt, rows);
      place(gun, this.halfW || 1);
      workPump(gun, dt);
      aimDot(gun);
    });
    this.fadeFlash(dt);
  }

  private fadeFlash(dt: number): void {
    if (this.flashT < 0) return;
    this.flashT += dt;
    this.flash.material.opacity = Math.max(0, 1 - this.flashT / FLASH_LIFE);
    if (this.flashT <= FLASH_LIFE) return;
    this.flash.visible = false;
    this.flashT = -1;
  }
}

/** How much of a gun is out, gently at its end. */
export const eased = ({ out }: MenuGun) => 1 - (1 - out) ** 3;

const box = new Box3();
const muzzle = new Vector3();
const facing = new Quaternion();

function measure({ pivot, model }: MenuGun): { size: Vector3; centre: Vector3 } {
  pivot.position.set(0, 0, 0);
  pivot.rotation.set(0, 0, 0);
  model.position.set(0, 0, 0);
  model.rotation.set(0, -Math.PI / 2, 0); // its barrel, -Z, to the picture's right
  model.scale.setScalar(1);
  pivot.updateMatrixWorld(true);
  box.setFromObject(model);
  return { size: box.getSize(new Vector3()), centre: box.getCenter(new Vector3()) };
}

function muzzleOf({ model }: MenuGun, out: Vector3): Vector3 {
  model.updateWorldMatrix(true, false);
  return out.copy(muzzle.copy(model.userData.muzzle)).applyMatrix4(model.matrixWorld);
}

const SPRING_STEP = 1 / 120; // s: stiffer than one frame of a slow machine can follow

function settle(gun: MenuGun, dt: number): void {
  for (let left = dt; left > 0; left -= SPRING_STEP) {
    const h = Math.min(left, SPRING_STEP);
    gun.kickV -= (260 * gun.kick + 20 * gun.kickV) * h;
    gun.kick += gun.kickV * h;
    gun.rotV -= (240 * gun.rot + 18 * gun.rotV) * h;
    gun.rot += gun.rotV * h;
  }
}

/** A hovered gun turns its muzzle a little to us and follows the pointer; all of them breathe. */
function turn(gun: MenuGun, i: number, dt: number, { hover, t }: RowState): void {
  gun.tilt += ((hover === i ? 1 : 0) - gun.tilt) * approach(10, dt);
  const { tilt, mx, my } = gun;
  gun.ry += (-0.32 * tilt + 0.18 * mx * tilt + 0.012 * Math.sin(0.9 * t + 2 * i) - gun.ry) * approach(12, dt);
  gun.rx += (0.32 * my * tilt + 0.008 * Math.sin(0.7 * t + i) - gun.rx) * approach(12, dt);
  gun.pivot.rotation.set(gun.rx, gun.ry, 0.05 * gun.rot + 0.04 * tilt);
}

function slide(gun: MenuGun, i: number, dt: number, { panelOpen }: RowState): void {
  if (gun.delay > 0) {
    gun.delay -= dt;
    gun.out = 0;
    return;
  }
  const want = panelOpen && ITEMS[i] !== 'setting' ? 0 : 1;
  gun.out += (want - gun.out) * approach(want ? 7 : 9, dt);
}

function place(gun: MenuGun, halfW: number): void {
  const { pivot, base, kick, tilt } = gun;
  pivot.position.copy(base);
  pivot.position.x += -0.06 * kick + 0.05 * tilt - (1 - eased(gun)) * halfW * 1.3;
  pivot.position.z += 0.25 * tilt;
}

function workPump(gun: MenuGun, dt: number): void {
  const { pump } = gun.model.userData;
  if (gun.pump >= 0) gun.pump += dt;
  const u = (gun.pump - PUMP_START) / PUMP_TIME;
  const back = u > 0 && u < 1 ? Math.sin(u * Math.PI) : 0;
  if (gun.pump > PUMP_CYCLE) gun.pump = -1;
  if (pump) pump.position.z = (pump.userData.home?.z ?? -0.32) + PUMP_WAY * back;
}

function aimDot({ model }: MenuGun): void {
  const { dot } = model.userData;
  if (!dot) return;
  model.getWorldQuaternion(facing);
  dot.material.uniforms.uFwd.value.set(0, 0, -1).applyQuaternion(facing);
}

function createFlash(): Mesh<PlaneGeometry, MeshBasicMaterial> {
  const material = new MeshBasicMaterial({
    map: drawnTexture(128, 128, drawFlash),
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    toneMapped: false,
  });
  const flash = new Mesh(new PlaneGeometry(1, 1), material);
  flash.visible = false;
  return flash;
}

/** A star of seven spikes. */
function drawFlash(pen: Pen): void {
  const glow = pen.createRadialGradient(64, 64, 0, 64, 64, 64);
  glow.addColorStop(0, 'rgba(255,250,225,1)');
  glow.addColorStop(0.25, 'rgba(255,200,90,0.9)');
  glow.addColorStop(0.6, 'rgba(255,110,20,0.35)');
  glow.addColorStop(1, 'rgba(255,80,0,0)');
  pen.fillStyle = glow;
  pen.beginPath();
  for (let k = 0; k < 14; k++) {
    const angle = (k * 2 * Math.PI) / 14;
    const radius = k % 2 ? 22 : 64;
    pen.lineTo(64 + radius * Math.cos(angle), 64 + radius * Math.sin(angle));
  }
  pen.fill();
}
