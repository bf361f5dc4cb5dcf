// footing.ts: where a car's underside lies on one of the map's boxes.

import { FRACTION } from '../../core/maths';
import type { Car } from '../car';

/** The middle of what touches first, m to the car's left and ahead; and how high that is over its base as it leans, m. */
export const footing = { x: FRACTION, z: FRACTION, over: FRACTION };

const NEAR = 0.02; // m: what is so little higher bears a share, or the car would rock from corner to corner

// The part of its outline over the box: corners as pairs of x and z. Each side of a box adds one at most.
let corners = new Float64Array(16);
let kept = new Float64Array(16);
let length = 0;

/** Fills `footing`. False where no part of the car is over the box. */
export function findFooting(car: Car, boxes: Float32Array, k: number): boolean {
  outline(car);
  cut(0, 1, boxes, k + 3);
  cut(0, -1, boxes, k);
  cut(1, 1, boxes, k + 5);
  cut(1, -1, boxes, k + 2);
  if (length === 0) return false;
  const { pos, heading, pitch, spec } = car;
  const roll = spec.moto ? 0 : car.roll; // it leans about its tyres
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  let lowest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < length; i += 2) {
    const x = corners[i] - pos.x;
    const z = corners[i + 1] - pos.z;
    corners[i] = x * c - z * s;
    corners[i + 1] = x * s + z * c;
    lowest = Math.min(lowest, pitch * corners[i + 1] - roll * corners[i]);
  }
  let bears = 0;
  let left = 0;
  let ahead = 0;
  for (let i = 0; i < length; i += 2) {
    const share = Math.max(0, NEAR + lowest - pitch * corners[i + 1] + roll * corners[i]);
    bears += share;
    left += share * corners[i];
    ahead += share * corners[i + 1];
  }
  footing.x = left / bears;
  footing.z = ahead / bears;
  footing.over = lowest;
  return true;
}

function outline(car: Car): void {
  const { pos, heading, ext, spec } = car;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const front = car._ef();
  length = 8;
  for (let i = 0; i < length; i += 2) {
    const x = i === 0 || i === 6 ? spec.wid / 2 : -spec.wid / 2;
    const z = i < 4 ? front : -ext.b;
    corners[i] = pos.x + x * c + z * s;
    corners[i + 1] = pos.z + z * c - x * s;
  }
}

/** Leaves what lies on the box's side of one of its faces: across x (0) or z (1), below it (1) or above (-1). */
function cut(axis: number, way: number, boxes: Float32Array, face: number): void {
  let n = 0;
  for (let a = 0; a < length; a += 2) {
    const b = a + 2 < length ? a + 2 : 0;
    const inA = way * (boxes[face] - corners[a + axis]);
    const inB = way * (boxes[face] - corners[b + axis]);
    if (inA >= 0) {
      kept[n++] = corners[a];
      kept[n++] = corners[a + 1];
    }
    if (inA * inB >= 0) continue;
    const t = inA / (inA - inB);
    kept[n++] = corners[a] + t * (corners[b] - corners[a]);
    kept[n++] = corners[a + 1] + t * (corners[b + 1] - corners[a + 1]);
  }
  const before = corners;
  corners = kept;
  kept = before;
  length = n;
}
