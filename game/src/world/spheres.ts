// spheres.ts: how deep a sphere is in the static world, and which way is out.

import { Vector3 } from 'three';
import { clamp } from '../core/maths';
import { boxesIn } from './box-grid';
import type { Out3, World } from './world';

const NONE = -1;
const around = new Int32Array(1024); // boxes near the sphere; with more of them, all are tested
const held = new Vector3(); // a loose object's normal until it is known to win

export function sphere(W: World, x: number, y: number, z: number, r: number, outN: Out3): number {
  const count = boxesIn(W, x - r, z - r, x + r, z + r, around, around.length);
  return count < around.length
    ? sphereList(W, x, y, z, r, outN, around, count, Number.NaN, Number.NaN, Number.NaN)
    : sphereList(W, x, y, z, r, outN, W._allIdx, W.boxCount, Number.NaN, Number.NaN, Number.NaN);
}

export function sphereDyn(W: World, x: number, y: number, z: number, r: number, outN: Out3): number {
  const depth = sphere(W, x, y, z, r, outN);
  W.sphDyn = null;
  const loose = W.dyn?.sphere?.(x, y, z, r, held) ?? 0;
  if (!W.dyn || loose <= depth) return depth;
  outN.set(held.x, held.y, held.z);
  W.sphDyn = W.dyn.lastSph;
  return loose;
}

/**
 * Writes the sphere's contact with the box at offset k into `touch` (the normal, then the depth in m) when it is deeper
 * than the one there. True when the centre is inside the box: only the way it came tells which way is out.
 */
export function touchBox(
  boxes: Float32Array,
  k: number,
  x: number,
  y: number,
  z: number,
  r: number,
  touch: Float64Array,
): boolean {
  const dx = x - clamp(x, boxes[k], boxes[k + 3]);
  const dy = y - clamp(y, boxes[k + 1], boxes[k + 4]);
  const dz = z - clamp(z, boxes[k + 2], boxes[k + 5]);
  const d2 = dx * dx + dy * dy + dz * dz;
  if (d2 >= r * r) return false;
  if (d2 <= 1e-10) return true;
  const d = Math.sqrt(d2);
  if (r - d <= touch[3]) return false;
  touch[0] = dx / d;
  touch[1] = dy / d;
  touch[2] = dz / d;
  touch[3] = r - d;
  return false;
}

const deepest = new Float64Array(4);

/** (qx, qy, qz) is the position one step earlier; NaN when there is none. */
export function sphereList(
  W: World,
  x: number,
  y: number,
  z: number,
  r: number,
  outN: Out3,
  list: Int32Array,
  count: number,
  qx: number,
  qy: number,
  qz: number,
): number {
  deepest.fill(0);
  // Who was in a pool has run into its wall, and is not metres deep in the floor.
  const swam = qy < 0 && W.inHole(qx, qz);
  if (y < r && !swam && !W.inHole(x, z)) {
    deepest[1] = 1;
    deepest[3] = r - y;
  }
  const boxes = W.boxes;
  for (let i = 0; i < count; i++) {
    const k = list[i] * 6;
    if (!touchBox(boxes, k, x, y, z, r, deepest)) continue;
    const came = faceEntered(boxes, k, x, y, z, qx, qy, qz);
    const face = came === NONE ? nearestFace(boxes, k, x, y, z) : came;
    const depth = behindFace(boxes, k, face, x, y, z) + r;
    if (depth <= deepest[3]) continue;
    deepest[0] = FACE_X[face];
    deepest[1] = FACE_Y[face];
    deepest[2] = FACE_Z[face];
    deepest[3] = depth;
  }
  if (deepest[3] > 0) outN.set(deepest[0], deepest[1], deepest[2]);
  return deepest[3];
}

// Faces of a box here: min x, max x, min y, max y, min z, max z
export const FACE_X = [-1, 1, 0, 0, 0, 0];
export const FACE_Y = [0, 0, -1, 1, 0, 0];
export const FACE_Z = [0, 0, 0, 0, -1, 1];

export function behindFace(
  boxes: Float32Array,
  k: number,
  face: number,
  x: number,
  y: number,
  z: number,
): number {
  const v = face < 2 ? x : face < 4 ? y : z;
  const axis = face >> 1;
  return face & 1 ? boxes[k + 3 + axis] - v : v - boxes[k + axis];
}

/** `never`: a face that is no way out. */
export function nearestFace(
  boxes: Float32Array,
  k: number,
  x: number,
  y: number,
  z: number,
  never = NONE,
): number {
  let face = 0;
  let best = Number.POSITIVE_INFINITY;
  for (let f = 0; f < 6; f++) {
    const m = behindFace(boxes, k, f, x, y, z);
    if (m >= best || f === never) continue;
    best = m;
    face = f;
  }
  return face;
}

/** The face through which a point came in from (qx, qy, qz): the one it crossed last. -1 when it was inside. */
export function faceEntered(
  boxes: Float32Array,
  k: number,
  x: number,
  y: number,
  z: number,
  qx: number,
  qy: number,
  qz: number,
  never = NONE,
): number {
  let face = NONE;
  let last = Number.NEGATIVE_INFINITY;
  for (let axis = 0; axis < 3; axis++) {
    const q = axis === 0 ? qx : axis === 1 ? qy : qz;
    const move = (axis === 0 ? x : axis === 1 ? y : z) - q;
    const min = boxes[k + axis];
    const max = boxes[k + 3 + axis];
    const side = q < min && move > 1e-9 ? 0 : q > max && move < -1e-9 ? 1 : NONE;
    if (side === NONE || axis * 2 + side === never) continue;
    const t = ((side ? max : min) - q) / move;
    if (t <= last) continue;
    last = t;
    face = axis * 2 + side;
  }
  return face;
}
