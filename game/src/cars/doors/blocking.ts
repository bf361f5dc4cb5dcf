// blocking.ts: walls, the ground and other cars stand in the way of an open door.

import { Matrix4, Vector3 } from 'three';
import type { Car } from '../car';
import type { DoorState } from './door-state';
import { leafPose } from './pose';

const leaf = new Matrix4();
const roof = new Matrix4();
const point = new Vector3();
const normal = new Vector3();

const R = 0.05; // m

/** Whether the leaf would stand in the map or in another car, open by `a` rad. */
export function doorBlocked(car: Car, door: DoorState, a: number): boolean {
  const { d } = door;
  if (d.gull) {
    leafPose(door, a, leaf, roof);
    for (const end of [-0.9, 0.9]) {
      const z = d.zc + end * d.box.h[2];
      if (touches(car, 0.92, 0.45, z, d.sg)) return true;
      if (touches(car, 0.9, 0.95, z, d.sg)) return true;
      if (touches(car, 0.7, 1.45, z, d.sg)) return true;
    }
    return false;
  }
  const [x, z] = d.hinge;
  const s = 2 * (d.zc - z) * Math.sin(door.k * a);
  const c = 2 * (d.zc - z) * Math.cos(door.k * a);
  leaf.identity();
  return (
    touches(car, x + 0.5 * s, 0.5, z + 0.5 * c) ||
    touches(car, x + 0.97 * s, 0.5, z + 0.97 * c) ||
    touches(car, x + 0.5 * s, 0.95, z + 0.5 * c) ||
    touches(car, x + 0.97 * s, 0.95, z + 0.97 * c)
  );
}

function touches(car: Car, x: number, y: number, z: number, sg = 1): boolean {
  const { mat, game } = car;
  point
    .set(sg * x, y, z)
    .applyMatrix4(leaf)
    .applyMatrix4(mat);
  return game.world.sphere(point.x, point.y, point.z, R, normal) > 0 || isInOther(car);
}

/** Whether `point` lies in the body of another car. */
function isInOther(car: Car): boolean {
  for (const other of car.game.cars) if (other !== car && holds(other)) return true;
  return false;
}

function holds({ spec, ext, inv, pos }: Car): boolean {
  if (pos.distanceToSquared(point) > spec.len ** 2) return false;
  const { x, y, z } = normal.copy(point).applyMatrix4(inv);
  const { wid, y0, y1, hoodY = y1 } = spec;
  return Math.abs(x) < wid / 2 && y > y0 && y < hoodY && z < ext.f && z > -ext.b;
}
