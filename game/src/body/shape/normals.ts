// normals.ts: the vertex normals of a body mesh, without a seam at its cut joints.

import type { MeshBuilder } from './mesh-builder';
import { isCutFace, NO_CUT } from './regions';
import { add, cross, normalize, sub, type Vec3 } from './vectors';

/** Area-weighted unit normals, three numbers a vertex. */
export function bodyNormals(mesh: MeshBuilder): Float32Array {
  const normals = new Float32Array(3 * mesh.nv);
  addTriangles(mesh, normals, (cut) => cut === NO_CUT);
  joinSeams(mesh.pairs, normals);
  // The torn faces come last: they show their own relief and never bend the skin around them.
  addTriangles(mesh, normals, isCutFace);
  for (let v = 0; v < mesh.nv; v++) put(normals, v, normalize(at(normals, v)));
  return normals;
}

/** Adds the normals of the triangles whose vertices all have such a cut code, larger ones weighing more. */
function addTriangles(mesh: MeshBuilder, normals: Float32Array, takes: (cut: number) => boolean): void {
  const { index, cut } = mesh;
  for (let t = 0; t < index.length; t += 3) {
    const corners = [index[t], index[t + 1], index[t + 2]];
    if (!corners.every((v) => takes(cut[v]))) continue;
    const [a, b, c] = corners.map((v) => mesh.pv(v)) as [Vec3, Vec3, Vec3];
    const n = cross(sub(b, a), sub(c, a));
    for (const v of corners) put(normals, v, add(at(normals, v), n));
  }
}

/** The two tube rings of a whole cut joint and the bridge between them share their normals. */
function joinSeams(pairs: readonly number[], normals: Float32Array): void {
  for (let k = 0; k < pairs.length; k += 3) {
    const [a, b, bridge] = [pairs[k], pairs[k + 1], pairs[k + 2]];
    const n = normalize(add(at(normals, a), at(normals, b)));
    for (const v of [a, b, bridge]) put(normals, v, n);
  }
}

const at = (normals: Float32Array, v: number): Vec3 => [
  normals[3 * v],
  normals[3 * v + 1],
  normals[3 * v + 2],
];

const put = (normals: Float32Array, v: number, n: Vec3): void => normals.set(n, 3 * v);
