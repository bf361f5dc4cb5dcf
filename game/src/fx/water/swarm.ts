// swarm.ts: many small things of one kind in one draw.

import { type BufferGeometry, DynamicDrawUsage, InstancedMesh, type Material, type Scene } from 'three';

export type Swarm = InstancedMesh<BufferGeometry, Material>;

/** It enters the scene with the first of them: nothing of it is compiled for the first picture. */
export function swarm(geometry: BufferGeometry, material: Material, most: number): Swarm {
  const mesh: Swarm = new InstancedMesh(geometry, material, most);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  mesh.frustumCulled = false;
  mesh.count = 0;
  return mesh;
}

/** Draws the first n. */
export function show(mesh: Swarm, n: number, scene: Scene): void {
  mesh.count = n;
  mesh.visible = n > 0;
  if (n === 0) return;
  if (!mesh.parent) scene.add(mesh);
  mesh.instanceMatrix.clearUpdateRanges();
  mesh.instanceMatrix.addUpdateRange(0, 16 * n);
  mesh.instanceMatrix.needsUpdate = true;
}

/** Places the i-th without turning it: x, y, z in `pos` at 3i. */
export function writeBall(mesh: Swarm, i: number, pos: Float32Array, r: number, high: number): void {
  const m = mesh.instanceMatrix.array;
  const j = 16 * i;
  m[j] = m[j + 10] = r;
  m[j + 5] = high;
  m[j + 12] = pos[3 * i];
  m[j + 13] = pos[3 * i + 1];
  m[j + 14] = pos[3 * i + 2];
}
