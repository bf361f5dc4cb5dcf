// baked-geometry.ts: makes one geometry out of the many nodes of a model file. Colours lie in the vertices.

import { Box3, BufferAttribute, BufferGeometry, Color, Matrix3, type Matrix4, Vector3 } from 'three';

const mixed = new Color();

/** Three floats a vertex, three vertices a triangle. */
export interface Chunk {
  position: Float32Array;
  normal: Float32Array;
  color: Float32Array;
}

/**
 * A node's triangles in another frame and in one colour, or `bare` as far as the file says that it has worn off. Without
 * normals of its own they stay zero.
 */
export function flatten(geometry: BufferGeometry, matrix: Matrix4, color: Color, bare = color): Chunk {
  const flat = geometry.index ? geometry.toNonIndexed() : geometry;
  const from = flat.getAttribute('position');
  const normals = flat.getAttribute('normal');
  const wear = flat.hasAttribute('color') ? flat.getAttribute('color') : null;
  const chunk: Chunk = {
    position: new Float32Array(from.count * 3),
    normal: new Float32Array(from.count * 3),
    color: new Float32Array(from.count * 3),
  };
  const turn = new Matrix3().getNormalMatrix(matrix);
  const v = new Vector3();
  for (let i = 0; i < from.count; i++) {
    v.fromBufferAttribute(from, i)
      .applyMatrix4(matrix)
      .toArray(chunk.position, i * 3);
    if (normals)
      v.fromBufferAttribute(normals, i)
        .applyMatrix3(turn)
        .normalize()
        .toArray(chunk.normal, i * 3);
    (wear ? mixed.lerpColors(color, bare, wear.getX(i)) : color).toArray(chunk.color, i * 3);
  }
  return chunk;
}

export function makeGeometry(chunks: readonly Chunk[]): BufferGeometry {
  const geometry = new BufferGeometry();
  for (const name of ['position', 'normal', 'color'] as const) {
    const joined = new Float32Array(chunks.reduce((length, chunk) => length + chunk[name].length, 0));
    let at = 0;
    for (const chunk of chunks) {
      joined.set(chunk[name], at);
      at += chunk[name].length;
    }
    geometry.setAttribute(name, new BufferAttribute(joined, 3));
  }
  geometry.computeBoundingSphere();
  return geometry;
}

export function boxOf(geometry: BufferGeometry, matrix: Matrix4): Box3 {
  geometry.computeBoundingBox();
  return new Box3().copy(geometry.boundingBox ?? new Box3()).applyMatrix4(matrix);
}

export function topCentre(box: Box3, out: Vector3): Vector3 {
  box.getCenter(out).y = box.max.y;
  return out;
}
