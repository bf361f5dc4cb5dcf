// sprayer.ts: the flamethrower in the hand: built of simple shapes until its model has loaded, with a pilot flame at the
// nozzle in either case.

import {
  AdditiveBlending,
  DataTexture,
  Group,
  LinearFilter,
  type Object3D,
  type PerspectiveCamera,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  TorusGeometry,
  Vector3,
} from 'three';
import { clamp01 } from '../../core/maths';
import { uniform } from '../../core/random';
import { Kit } from '../../world/kit';
import type { GunModel } from '../long-guns/model-data';
import { seenThrough } from '../seen-through';
import type { ToolModels } from './tool-models';

export interface Sprayer {
  model: Object3D;
  pilot: Sprite;
  /**
   * In the model's own coordinates; nozzleWorld takes it through the model's matrix.
   */
  muzzle: Vector3;
  /**
   * Null on the built one, which therefore skips the swap.
   */
  tank: Object3D | null; // comes out for a new canister
  home: Vector3;
  back: number; // m along Z at which it is held
}

const NOZZLE = new Vector3(0, -0.012, -0.63);

/** The built one. It lies along Z, its nozzle at -Z. */
export function sprayer(): Sprayer {
  const [steel, dark, olive] = [0x7a7e82, 0x2a2c2e, 0x4a4c3a];
  const along = Math.PI / 2;
  const kit = new Kit()
    .cone(0.022, 0.018, 0.62, steel, 0, 0, -0.28, along, 0, 0, 20)
    .cyl(0.032, 0.3, dark, 0, 0, -0.42, along, 0, 0, 20)
    .cone(0.018, 0.012, 0.05, dark, 0, 0, -0.6, along, 0, 0, 16)
    .box(0.03, 0.11, 0.04, olive, 0, -0.06, 0, 0.25)
    .box(0.03, 0.09, 0.035, olive, 0, -0.05, -0.3)
    .cyl(0.02, 0.05, steel, 0, 0.02, 0.02)
    .add(
      new TorusGeometry(0.12, 0.012, 8, 24, 0.9 * Math.PI),
      olive,
      0.02,
      -0.02,
      0.14,
      0,
      along,
      0.55 * Math.PI,
    );
  const pilot = pilotFlame();
  pilot.position.copy(NOZZLE);
  const model = new Group().add(kit.mesh({ roughness: 0.5, metalness: 0.55 }), pilot);
  // A clone, so that changing this sprayer's muzzle can't shift the shared constant.
  return { model, pilot, muzzle: NOZZLE.clone(), tank: null, home: new Vector3(), back: -0.12 };
}

/** Out of its model file. */
export function loadedSprayer(model: GunModel, pilot = pilotFlame()): Sprayer {
  const { muzzle, tank } = model.userData;
  pilot.position.copy(muzzle);
  pilot.position.y -= 0.004;
  pilot.position.z -= 0.012;
  // A pilot handed over from the built sprayer leaves its old parent here, since an object in
  // three has only one; its texture needn't be made again.
  model.add(pilot);
  const home = tank?.userData.home?.clone() ?? new Vector3();
  return { model, pilot, muzzle, tank: tank ?? null, home, back: -0.36 };
}

const SIZE = 32; // texels

function pilotFlame(): Sprite {
  const data = new Uint8Array(4 * SIZE * SIZE);
  const stops: [r: number, rgba: number[]][] = [
    [0, [210, 230, 255, 255]],
    [0.4, [80, 140, 255, 178]],
    [1, [40, 60, 255, 0]],
  ];
  for (let i = 0; i < SIZE * SIZE; i++) {
    // Distance of the texel's middle from the centre, in half-widths. The corners come to about
    // 1.37 and are cut to 1, where the flame is fully transparent.
    const r = Math.hypot((i % SIZE) + 0.5 - SIZE / 2, Math.floor(i / SIZE) + 0.5 - SIZE / 2) / (SIZE / 2);
    const k = Math.min(1, r);
    const [[r0, c0], [r1, c1]] = k < 0.4 ? [stops[0], stops[1]] : [stops[1], stops[2]];
    // How far k lies between its two stops: k = 0.7 gives u = 0.5, and so an alpha of 89, halfway
    // from 178 to 0.
    const u = (k - r0) / (r1 - r0);
    for (let c = 0; c < 4; c++) data[4 * i + c] = Math.round(c0[c] + (c1[c] - c0[c]) * u);
  }
  const map = new DataTexture(data, SIZE, SIZE);
  map.colorSpace = SRGBColorSpace;
  map.magFilter = map.minFilter = LinearFilter;
  map.needsUpdate = true;
  // Without depth writing, the sprite's transparent corners don't hide what is drawn behind them.
  const paint = new SpriteMaterial({ map, blending: AdditiveBlending, transparent: true, depthWrite: false });
  return new Sprite(paint);
}

const SHAKE = 0.0015; // m
const SWAP = 2; // s

export function poseSprayer(
  { flamer, show, sway, flamerReload }: ToolModels,
  dt: number,
  firing: boolean,
): void {
  const { model, pilot, tank, home, back } = flamer;
  if (!model.visible) return;
  // Each call draws a new value, so x and y shake apart; while no time passes the gun keeps still.
  const jitter = () => (firing && dt > 0 ? uniform(-SHAKE, SHAKE) : 0);
  model.position.set(0.17 + sway.x + jitter(), -0.2 - 0.35 * (1 - show.flamer) + sway.y + jitter(), back);
  model.rotation.set(firing ? 0.01 : 0.03, -0.06, 0.02);
  const k = uniform(0.85, 1.15);
  pilot.scale.set(0.03 * k, 0.045 * k, 1);
  // After the pose has been set, because swapTank adds its tilt to it.
  if (tank) swapTank(model, tank, home, flamerReload);
}

/** It drops out, and another comes in. */
function swapTank(model: Object3D, tank: Object3D, home: Vector3, left: number): void {
  // Back home first, in every frame: the offsets below are added to this, so they don't pile up,
  // and the tank sits right once the reload is over.
  tank.position.copy(home);
  tank.rotation.z = 0;
  tank.visible = true;
  if (left <= 0) return;
  // Share of the swap that is done: 0 with 2 s left, 0.5 with 1 s left, 1 at the end.
  const r = 1 - left / SWAP;
  // Rises from 0 at r = 0.1 to 1 at about 0.27, and falls from about 0.63 back to 0 at 0.8. The
  // tank is thus fully out during the whole time it is hidden.
  const out = clamp01((r - 0.1) * 6) * clamp01((0.8 - r) * 6);
  tank.position.x += 0.04 * out;
  tank.position.y -= 0.3 * out;
  tank.position.z += 0.02 * out;
  tank.rotation.z = 0.6 * out;
  tank.visible = r <= 0.3 || r >= 0.5; // the empty one is gone, the new one not yet there
  // The gun tips over within the first eighth of the swap, a quarter of a second, stays so, and
  // comes back within the last eighth.
  const b = Math.min(1, 8 * r, 8 * (1 - r));
  model.rotation.z += 0.35 * b;
  model.rotation.x += 0.12 * b;
  model.position.y -= 0.04 * b;
}

/**
 * Puts the nozzle into `out` and returns true; while the model is hidden it returns false and
 * leaves `out` as it was.
 */
export function nozzleWorld(
  { flamer, vm }: ToolModels,
  camera: PerspectiveCamera,
  out: Vector3,
  far: number,
): boolean {
  const { model, muzzle } = flamer;
  if (!model.visible) return false;
  // The pose may have changed since the last drawing, and matrixWorld would still hold the old
  // one.
  model.updateMatrixWorld(true);
  seenThrough(vm.camera, camera, far, out.copy(muzzle).applyMatrix4(model.matrixWorld));
  return true;
}
