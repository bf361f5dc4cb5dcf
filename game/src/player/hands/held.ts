// held.ts: which model the player holds, and the hands made for it. They are kept until the model looks different.

import { type Matrix4, type Mesh, type Object3D, type Scene, Sprite, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import type { Viewmodel } from '../../weapons/viewmodel';
import { fitObject } from './fit';
import type { HandFit } from './grip';
import { type HandMesh, handGeometry, withHand } from './hand-mesh';
import { surfaceOf, touchable } from './surface';

export interface FitEntry {
  readonly sig: number;
  readonly fit: HandFit | null;
  readonly R: HandMesh | null;
  readonly L: HandMesh | null;
  readonly k: number; // x, drawn larger than life
}

export type Fits = Map<Object3D, FitEntry>;

const MOST = 24;
const REAL_SCALE = 0.0595; // of the pistol's model file

let solid = false;
const seeSolid = () => {
  solid = true;
};

/** The one that stands highest: while one tool sinks, the next rises past it. */
export function heldModel(scene: Scene, vm: Viewmodel, not: Object3D | null): Object3D | null {
  let best: Object3D | null = null;
  for (const child of scene.children) {
    if (!child.visible || child === not || child instanceof Sprite || child.userData.hand === 'none')
      continue;
    if (child === vm.holder && !vm.parts) continue;
    if (best && child.position.y <= best.position.y) continue;
    solid = false;
    touchable(child, seeSolid);
    if (solid) best = child;
  }
  return best;
}

let sum = 0;
const count = ({ geometry }: Mesh) => {
  sum += 1 + 7 * geometry.attributes.position.count;
};

/** What the other hand has meanwhile: something that says how it is held. */
export function alsoHeld(scene: Scene, first: Object3D): Object3D | null {
  for (const child of scene.children) {
    if (child !== first && child.visible && child.userData.hold) return child;
  }
  return null;
}

/** Changes with what is to be seen of the model. */
function signature(model: Object3D): number {
  sum = 0;
  touchable(model, count);
  return sum;
}

/** `size`: of the player, x a standard person. */
export function fitFor(fits: Fits, model: Object3D, vm: Viewmodel, size: number): FitEntry {
  const sig = signature(model);
  const known = fits.get(model);
  if (known?.sig === sig) return known;
  if (known) release(known);
  const made = makeFit(model, vm, size, sig);
  fits.set(model, made);
  if (fits.size > MOST) {
    const [oldest, entry] = fits.entries().next().value!;
    release(entry);
    fits.delete(oldest);
  }
  return made;
}

export function forgetFit(fits: Fits, model: Object3D): void {
  const entry = fits.get(model);
  if (entry) release(entry);
  fits.delete(model);
}

export function forgetFits(fits: Fits): void {
  for (const entry of fits.values()) release(entry);
  fits.clear();
}

function release({ R, L }: FitEntry): void {
  R?.geo.dispose();
  L?.geo.dispose();
}

const ELBOW = new Vector3(0.26, -0.5, -0.08); // m from the eye
const RAISED = -0.2; // m: a thing that still comes up is fitted as if it had
const elbow = new Vector3();

function makeFit(model: Object3D, vm: Viewmodel, size: number, sig: number): FitEntry {
  model.updateWorldMatrix(true, true);
  const low = Math.min(0, model.position.y - RAISED);
  const surface = surfaceOf(model);
  const left = model.userData.hand === 'left';
  model.worldToLocal(elbow.set(left ? -ELBOW.x : ELBOW.x, ELBOW.y + low, ELBOW.z));
  const pistol = model === vm.holder;
  const k = clamp(S.weapon.viewScale / REAL_SCALE, 1, 4);
  const right = fitObject(model, surface, elbow, pistol ? { muzzle: vm.muzzleLocalRaw, k } : undefined);
  const fit = left && right ? { ...right, R: null, L: right.R } : right;
  if (!fit) return { sig, fit, R: null, L: null, k: 1 };
  const { held } = surface;
  const unit = (size * fit.k) / (scaleOf(model.matrixWorld) || 1);
  const R = fit.R && handGeometry(held, fit.R, -1, unit);
  const around = fit.L?.over && fit.R && R ? withHand(held, fit.R, R, unit) : held;
  return { sig, fit, R, L: fit.L && handGeometry(around, fit.L, 1, unit), k: fit.k };
}

const axis = new Vector3();

const scaleOf = (m: Matrix4): number => axis.setFromMatrixColumn(m, 0).length();
