// normals.ts: the vertex normals of a body mesh, without a seam at its cut joints.

import type { MeshBuilder } from './mesh-builder';
import { isCutFace, NO_CUT } from './regions';
import { add, normalize, type Vec3 } from './vectors';

/** Area-weighted unit normals, three numbers a vertex. */
export function bodyNormals(mesh: MeshBuilder): Float32Array {
  const normals = new Float32Array(3 * mesh.nv);
  addTriangles(mesh, normals, (cut) => cut === NO_CUT);
  joinSeams(mesh.pairs, normals);
  // The torn faces come last: they show their own relief and never bend the skin around them.
  addTriangles(mesh, normals, isCutFace);
  for (let o = 0; o < normals.length; o += 3) {
    const share = 1 / (Math.hypot(normals[o], normals[o + 1], normals[o + 2]) || 1);
    for (let axis = 0; axis < 3; axis++) normals[o + axis] *= share;
  }
  return normals;
}

/** Adds the normals of the triangles whose vertices all have such a cut code, larger ones weighing more. */
function addTriangles(mesh: MeshBuilder, normals: Float32Array, takes: (cut: number) => boolean): void {
  const { index, cut, pos } = mesh;
  const taken = cut.map(takes);
  for (let t = 0; t < index.length; t += 3) {
    const a = 3 * index[t];
    const b = 3 * index[t + 1];
    const c = 3 * index[t + 2];
    if (!taken[a / 3] || !taken[b / 3] || !taken[c / 3]) continue;
    const ux = pos[b] - pos[a];
    const uy = pos[b + 1] - pos[a + 1];
    const uz = pos[b + 2] - pos[a + 2];
    const vx = pos[c] - pos[a];
    const vy = pos[c + 1] - pos[a + 1];
    const vz = pos[c + 2] - pos[a + 2];
    const nx = uy * vz - uz * vy;
    const ny = uz * vx - ux * vz;
    const nz = ux * vy - uy * vx;
    // Not in a loop over the three: cuts are too rare for this to be compiled, and each would cost half a millisecond more.
    normals[a] += nx;
    normals[a + 1] += ny;
    normals[a + 2] += nz;
    normals[b] += nx;
    normals[b + 1] += ny;
    normals[b + 2] += nz;
    normals[c] += nx;
    normals[c + 1] += ny;
    normals[c + 2] += nz;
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
