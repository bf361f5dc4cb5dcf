// blood.ts: lets a stretch of the cabin take blood. Each has a layer of its own: one for a whole bus would repeat a stain
// on every row of seats.

import { type Mesh, Quaternion, Vector3 } from 'three';
import type { BloodBody, PreciseRay } from '../../fx/paint/bodies';
import type { Car } from '../car';
import type { CabinSlice, PlacedMover } from '../parts';

const AROUND = 0.02; // m

/** `ray`: of the whole cabin. What it meets beyond z0..z1 belongs to another stretch. */
export function coatSlice(
  car: Car,
  mesh: Mesh,
  z0: number,
  z1: number,
  ray: PreciseRay,
): Pick<CabinSlice, 'blood' | 'mv'> {
  const blood = car.game.blood?.surf.addBody(mesh) ?? null;
  if (!blood) return { blood, mv: null };
  blood.matrixFn = (out) => out.copy(car.mat);
  blood.precise = (ox, oy, oz, dx, dy, dz, maxT, out) => {
    const t = ray(ox, oy, oz, dx, dy, dz, maxT, out);
    const elsewhere = out.tri >= 0 && (out.rest.z < z0 || out.rest.z >= z1);
    return t >= 0 && elsewhere ? -1 : t;
  };
  return { blood, mv: collider(car, mesh, blood) };
}

/**
 * It meets nothing but drops, and moves with the car. As wide and high as the whole body: a drop that flies from a seat
 * to the roof or to a pane must not leave it on its way.
 */
function collider(car: Car, { geometry }: Mesh, blood: BloodBody): PlacedMover {
  const box = car.deform.box.clone();
  const { min, max } = geometry.boundingBox!;
  box.min.z = min.z - AROUND;
  box.max.z = max.z + AROUND;
  const { x, y, z } = box.getSize(new Vector3()).multiplyScalar(0.5);
  const place = { lc: box.getCenter(new Vector3()), lq: new Quaternion() };
  const mv = car.game.world.movers.add({ half: [x, y, z], owner: car, ghost: true }, place);
  mv.blood = blood;
  return mv;
}
