// instances.ts: puts one of the copies of a mesh that is drawn many times in its place.

import type { InstancedMesh, Matrix4 } from 'three';

/** As `setMatrixAt` does, whose `toArray` serves arrays of every kind and is slow for it. */
export function placeCopy({ instanceMatrix }: InstancedMesh, i: number, { elements }: Matrix4): void {
  const { array } = instanceMatrix;
  const o = 16 * i;
  for (let k = 0; k < 16; k++) array[o + k] = elements[k];
}
