// fit.ts: where both hands hold a model, worked out from its shape, so that nobody has to say it for a new tool.

import { type Object3D, Vector3 } from 'three';
import type { GunModelData } from '../../weapons/long-guns/model-data';
import { fitGun } from './fit-gun';
import { fitOther } from './fit-other';
import { type GripHint, grip, type HandFit, type HandGrip, type Hold } from './grip';
import { centroid, collectVerts, crossSection, range, type Surface } from './surface';

/** Of a pistol, which says nothing of itself. */
export interface PistolHint {
  muzzle: Vector3; // in the model
  k: number; // x, drawn larger than life
}

/** @param elbow where the right one is, in the model's frame: wrists turn toward it */
export function fitObject(
  model: Object3D,
  surface: Surface,
  elbow: Vector3,
  pistol?: PistolHint,
): HandFit | null {
  const V = collectVerts(surface);
  if (V.length < 9) return null;
  const all = Array.from({ length: V.length / 3 }, (_, i) => 3 * i);
  const data = model.userData as Partial<GunModelData> & { hold?: Hold };
  const fit = pistol
    ? fitPistol(V, all, pistol)
    : data.muzzle
      ? fitGun(V, all, { ...data, muzzle: data.muzzle })
      : fitOther(V, all, elbow);
  const { hold } = data;
  if (!hold) return fit;
  const told = (hint: GripHint | null | undefined, found: HandGrip | null = null) =>
    hint ? asTold(V, all, hint) : hint === null ? null : found;
  return { k: 1, R: told(hold.R, fit?.R), L: told(hold.L, fit?.L) };
}

function asTold(V: Float32Array, all: readonly number[], { c, a, o, points, reach }: GripHint): HandGrip {
  const made = grip(new Vector3(...c), new Vector3(...a), new Vector3(...o), 0, 0);
  const near = all.filter((i) => at.fromArray(V, i).distanceTo(made.c) < 0.05);
  const [r1, r2] = crossSection(V, near, made.c, made.a, made.o);
  return { ...made, r1, r2, points, reach };
}

const at = new Vector3();

/** In a gun's own coordinates at real size: the origin at the top of its grip. */
function fitPistol(V: Float32Array, all: readonly number[], { muzzle, k }: PistolHint): HandFit {
  const top = gripTop(V, all, k);
  const real = Float32Array.from(V);
  for (const i of all) at.fromArray(V, i).sub(top).divideScalar(k).toArray(real, i);
  const fit = fitGun(real, all, { muzzle: muzzle.clone().sub(top).divideScalar(k), handgun: true });
  for (const hand of [fit.R, fit.L]) {
    if (!hand) continue;
    hand.c.multiplyScalar(k).add(top);
    hand.r1 *= k;
    hand.r2 *= k;
  }
  return { ...fit, k };
}

/** Under the frame, behind the middle. */
function gripTop(V: Float32Array, all: readonly number[], k: number): Vector3 {
  const [z0, z1] = range(V, all, 2);
  const long = z1 - z0;
  const [under] = range(
    V,
    all.filter((i) => V[i + 2] < z0 + 0.3 * long),
    1,
  );
  const band = all.filter(
    (i) => V[i + 2] > z0 + 0.45 * long && V[i + 1] < under - 0.008 * k && V[i + 1] > under - 0.035 * k,
  );
  if (band.length === 0) return new Vector3(0, under, z0 + 0.7 * long);
  return centroid(V, band).setY(under);
}
