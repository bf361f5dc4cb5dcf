// spheres.ts: how deep a sphere is in the static world, and which way is out.

import { Vector3 } from 'three';
import { boxesIn } from './queries';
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
  let best = 0;
  if (y < r && !W.inHole(x, z)) {
    best = r - y;
    outN.set(0, 1, 0);
  }
  const boxes = W.boxes;
  for (let i = 0; i < count; i++) {
    const k = list[i] * 6;
    const x0 = boxes[k];
    const y0 = boxes[k + 1];
    const z0 = boxes[k + 2];
    const x1 = boxes[k + 3];
    const y1 = boxes[k + 4];
    const z1 = boxes[k + 5];
    if (x < x0 - r || x > x1 + r || y < y0 - r || y > y1 + r || z < z0 - r || z > z1 + r) continue;
    const dx = x < x0 ? x - x0 : x > x1 ? x - x1 : 0;
    const dy = y < y0 ? y - y0 : y > y1 ? y - y1 : 0;
    const dz = z < z0 ? z - z0 : z > z1 ? z - z1 : 0;
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 > 1e-10) {
      const d = Math.sqrt(d2);
      const depth = r - d;
      if (depth <= best) continue;
      best = depth;
      outN.set(dx / d, dy / d, dz / d);
      continue;
    }
    const came = faceEntered(boxes, k, x, y, z, qx, qy, qz);
    const face = came === NONE ? nearestFace(boxes, k, x, y, z) : came;
    const depth = behindFace(boxes, k, face, x, y, z) + r;
    if (depth <= best) continue;
    best = depth;
    outN.set(FACE_X[face], FACE_Y[face], FACE_Z[face]);
  }
  return best;
}

// Faces of a box here: min x, max x, min y, max y, min z, max z
const FACE_X = [-1, 1, 0, 0, 0, 0];
const FACE_Y = [0, 0, -1, 1, 0, 0];
const FACE_Z = [0, 0, 0, 0, -1, 1];

function behindFace(boxes: Float32Array, k: number, face: number, x: number, y: number, z: number): number {
  const v = face < 2 ? x : face < 4 ? y : z;
  const axis = face >> 1;
  return face & 1 ? boxes[k + 3 + axis] - v : v - boxes[k + axis];
}

function nearestFace(boxes: Float32Array, k: number, x: number, y: number, z: number): number {
  let face = 0;
  let best = Number.POSITIVE_INFINITY;
  for (let f = 0; f < 6; f++) {
    const m = behindFace(boxes, k, f, x, y, z);
    if (m >= best) continue;
    best = m;
    face = f;
  }
  return face;
}

/** The face through which a point came in from (qx, qy, qz): the one it crossed last. -1 when it was inside. */
function faceEntered(
  boxes: Float32Array,
  k: number,
  x: number,
  y: number,
  z: number,
  qx: number,
  qy: number,
  qz: number,
): number {
  let face = NONE;
  let last = Number.NEGATIVE_INFINITY;
  for (let axis = 0; axis < 3; axis++) {
    const q = axis === 0 ? qx : axis === 1 ? qy : qz;
    const move = (axis === 0 ? x : axis === 1 ? y : z) - q;
    const min = boxes[k + axis];
    const max = boxes[k + 3 + axis];
    const side = q < min && move > 1e-9 ? 0 : q > max && move < -1e-9 ? 1 : NONE;
    if (side === NONE) continue;
    const t = ((side ? max : min) - q) / move;
    if (t <= last) continue;
    last = t;
    face = axis * 2 + side;
  }
  return face;
}
