// box-overlap.ts: how deep two oriented boxes are in each other, and which way is out: the separating-axis test.

import { type Quaternion, Vector3 } from 'three';

const SHORT = 0.001; // a cross product below that: the edges are parallel
const EDGES = 1.1; // an edge against an edge has to win clearly: the normal of a face is steadier
const DOWN = 0.7; // of a unit direction

/** The axes of a box in the world: X, Y and Z of each in turn. */
export type Axes = Float64Array;

export const UPRIGHT: Axes = Float64Array.of(1, 0, 0, 0, 1, 0, 0, 0, 1);

export function axesOf({ x, y, z, w }: Quaternion, out: Axes): Axes {
  out[0] = 1 - 2 * (y * y + z * z);
  out[1] = 2 * (x * y + w * z);
  out[2] = 2 * (x * z - w * y);
  out[3] = 2 * (x * y - w * z);
  out[4] = 1 - 2 * (x * x + z * z);
  out[5] = 2 * (y * z + w * x);
  out[6] = 2 * (x * z + w * y);
  out[7] = 2 * (y * z - w * x);
  out[8] = 1 - 2 * (x * x + y * y);
  return out;
}

const apart = new Vector3(); // from box A to box B
const tried = new Float64Array(3);
const best = new Float64Array(4); // the way out for A, then how far it is, m
let least = 0.5; // its weight, m

/**
 * How far box A has to go to leave box B, m; 0 when they are apart. Writes the unit direction. `noDown`: never downwards.
 */
export function overlap(
  pA: Vector3,
  A: Axes,
  hA: Vector3,
  pB: Vector3,
  B: Axes,
  hB: Vector3,
  noDown: boolean,
  outN: Vector3,
): number {
  apart.subVectors(pB, pA);
  least = Number.POSITIVE_INFINITY;
  best[3] = 0;
  for (let i = 0; i < 9; i += 3) if (!along(A[i], A[i + 1], A[i + 2], 1, A, hA, B, hB, noDown)) return 0;
  for (let i = 0; i < 9; i += 3) if (!along(B[i], B[i + 1], B[i + 2], 1, A, hA, B, hB, noDown)) return 0;
  for (let i = 0; i < 9; i += 3) {
    for (let j = 0; j < 9; j += 3) {
      const x = A[i + 1] * B[j + 2] - A[i + 2] * B[j + 1];
      const y = A[i + 2] * B[j] - A[i] * B[j + 2];
      const z = A[i] * B[j + 1] - A[i + 1] * B[j];
      const length = Math.sqrt(x * x + y * y + z * z);
      if (length < SHORT) continue;
      if (!along(x / length, y / length, z / length, EDGES, A, hA, B, hB, noDown)) return 0;
    }
  }
  if (best[3] > 0) outN.set(best[0], best[1], best[2]);
  return best[3];
}

/** Tries one direction. False when the boxes are apart along it. */
function along(
  x: number,
  y: number,
  z: number,
  weight: number,
  A: Axes,
  hA: Vector3,
  B: Axes,
  hB: Vector3,
  noDown: boolean,
): boolean {
  tried[0] = x;
  tried[1] = y;
  tried[2] = z;
  const d = apart.x * x + apart.y * y + apart.z * z;
  const deep = extent(A, hA) + extent(B, hB) - Math.abs(d);
  if (deep <= 0) return false;
  const s = d > 0 ? -1 : 1;
  if (weight * deep >= least || (noDown && s * y < -DOWN)) return true;
  least = weight * deep;
  best[0] = s * x;
  best[1] = s * y;
  best[2] = s * z;
  best[3] = deep;
  return true;
}

/** Half a box's length along the direction that is tried. */
function extent(A: Axes, h: Vector3): number {
  const x = tried[0];
  const y = tried[1];
  const z = tried[2];
  return (
    h.x * Math.abs(A[0] * x + A[1] * y + A[2] * z) +
    h.y * Math.abs(A[3] * x + A[4] * y + A[5] * z) +
    h.z * Math.abs(A[6] * x + A[7] * y + A[8] * z)
  );
}
