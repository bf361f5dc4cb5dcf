// instances.ts: what many small things that fly share: their vectors lie in rows of numbers, and each is one of the copies
// of a mesh.

import type { InstancedMesh, Matrix4, Vector3 } from 'three';

/** In place of `Vector3.fromArray`, as `toRow` is in place of `toArray`. */
export function fromRow(v: Vector3, row: Float32Array, at: number): Vector3 {
  v.x = row[at];
  v.y = row[at + 1];
  v.z = row[at + 2];
  return v;
}

/** As `setMatrixAt` does, whose `toArray` serves arrays of every kind and is slow for it. */
export function placeCopy({ instanceMatrix }: InstancedMesh, i: number, { elements }: Matrix4): void {
  const { array } = instanceMatrix;
  const o = 16 * i;
  for (let k = 0; k < 16; k++) array[o + k] = elements[k];
}
