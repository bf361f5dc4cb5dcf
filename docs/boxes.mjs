// boxes.mjs: writes a model out of boxes and points, for the examples in these pages. Metres, +Y up.

import { Document, NodeIO } from '@gltf-transform/core';

/**
 * @param {string} file - "guns/plank.glb"
 * @param {{
 *   name: string,
 *   box?: number[], // [x0, y0, z0, x1, y1, z1], the lower corner first
 *   at?: number[], // [x, y, z], for a point instead of a box
 *   turn?: number, // degrees to the left, of a point; without it, it looks along -Z
 *   color?: number[], // [red, green, blue], each 0 to 1
 *   material?: string,
 *   opacity?: number,
 * }[]} parts
 */
export async function writeModel(file, parts) {
  const document = new Document();
  const buffer = document.createBuffer();
  const scene = document.createScene();
  for (const { name, box, at, turn = 0, color = [0.5, 0.5, 0.5], material = '', opacity = 1 } of parts) {
    const node = document.createNode(name);
    scene.addChild(node);
    if (!box) {
      const half = (turn * Math.PI) / 360;
      node.setTranslation(at).setRotation([0, Math.sin(half), 0, Math.cos(half)]);
      continue;
    }
    const { corners, normals, triangles } = shapeOf(box);
    const accessor = (type, array) =>
      document.createAccessor().setType(type).setArray(array).setBuffer(buffer);
    const look = document
      .createMaterial(material)
      .setBaseColorFactor([...color, opacity])
      .setAlphaMode(opacity < 1 ? 'BLEND' : 'OPAQUE')
      .setRoughnessFactor(0.8)
      .setMetallicFactor(0);
    const faces = document
      .createPrimitive()
      .setAttribute('POSITION', accessor('VEC3', new Float32Array(corners)))
      .setAttribute('NORMAL', accessor('VEC3', new Float32Array(normals)))
      .setIndices(accessor('SCALAR', new Uint16Array(triangles)))
      .setMaterial(look);
    node.setMesh(document.createMesh(name).addPrimitive(faces));
  }
  await new NodeIO().write(file, document);
}

/** Six faces of four corners each. */
function shapeOf(box) {
  const [corners, normals, triangles] = [[], [], []];
  for (const axis of [0, 1, 2]) {
    for (const side of [0, 1]) {
      const first = corners.length / 3;
      for (const [u, v] of [
        [0, 0],
        [1, 0],
        [1, 1],
        [0, 1],
      ]) {
        const ends = [];
        ends[axis] = side;
        ends[(axis + 1) % 3] = side ? u : v; // seen from outside, against the clock
        ends[(axis + 2) % 3] = side ? v : u;
        corners.push(...ends.map((end, i) => box[3 * end + i]));
        normals.push(...[0, 1, 2].map((i) => (i === axis ? 2 * side - 1 : 0)));
      }
      triangles.push(first, first + 1, first + 2, first, first + 2, first + 3);
    }
  }
  return { corners, normals, triangles };
}
