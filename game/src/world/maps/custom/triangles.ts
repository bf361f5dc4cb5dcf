// triangles.ts: the corners of a model's objects, in the world and in their own frames. A damaged file may hold corners
// that are nowhere; they count for nothing.

import { Box3, Mesh, type Object3D, Quaternion, Vector3 } from 'three';

/** Around an object in a frame that is turned and moved with it, and never scaled. */
export interface FrameBox {
  c: Vector3; // middle, in the world
  min: Vector3; // corners in the frame
  max: Vector3;
  size: Vector3;
  q: Quaternion; // of the frame
  pos: Vector3;
  ax: Vector3; // its x and z axes in the world
  az: Vector3;
}

/** The format allows parts without corners: there is nothing of them to be drawn or touched. */
export const hasCorners = (object: Object3D): object is Mesh =>
  object instanceof Mesh && object.geometry.hasAttribute('position');

/** Without meshes it is a point where the object is. */
export function frameBox(object: Object3D, meshes: readonly Mesh[]): FrameBox {
  const [pos, q, scale] = [new Vector3(), new Quaternion(), new Vector3()];
  object.matrixWorld.decompose(pos, q, scale);
  return boxIn(pos, q, meshes);
}

/** The same in a frame that stands upright, however the object lies: doors and bodies know no other. */
export function uprightBox(object: Object3D, meshes: readonly Mesh[]): FrameBox {
  const { pos, ax, az } = frameBox(object, []);
  const yaw = Math.abs(ax.y) < 0.7 ? yawOf(ax) : Math.atan2(az.x, az.z);
  return boxIn(pos, new Quaternion().setFromAxisAngle(UP, yaw), meshes);
}

const UP = new Vector3(0, 1, 0);

/** About +Y, of a frame whose x axis shows there. */
export const yawOf = ({ x, z }: Vector3): number => Math.atan2(-z, x);

function boxIn(pos: Vector3, q: Quaternion, meshes: readonly Mesh[]): FrameBox {
  const back = q.clone().invert();
  const box = new Box3();
  for (const mesh of meshes)
    eachCorner(mesh, (corner) => box.expandByPoint(corner.sub(pos).applyQuaternion(back)));
  if (box.isEmpty()) box.set(new Vector3(), new Vector3());
  return {
    c: box.getCenter(new Vector3()).applyQuaternion(q).add(pos),
    min: box.min,
    max: box.max,
    size: box.getSize(new Vector3()),
    q,
    pos,
    ax: new Vector3(1, 0, 0).applyQuaternion(q),
    az: new Vector3(0, 0, 1).applyQuaternion(q),
  };
}

/** Around the meshes' own boxes, square to the world's axes. */
export function worldBox(meshes: readonly Mesh[]): Box3 {
  const all = new Box3();
  const own = new Box3();
  for (const { geometry, matrixWorld } of meshes) {
    own.makeEmpty();
    const { position } = geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      corner.fromBufferAttribute(position, i);
      if (isSomewhere(corner)) own.expandByPoint(corner);
    }
    own.applyMatrix4(matrixWorld);
    if (isSomewhere(own.min) && isSomewhere(own.max)) all.union(own);
  }
  return all;
}

const corner = new Vector3();

/** Each corner of its shape in the world, for `visit` to keep a copy of. */
export function eachCorner({ geometry, matrixWorld }: Mesh, visit: (corner: Vector3) => void): void {
  const { position } = geometry.attributes;
  for (let i = 0; i < position.count; i++) {
    corner.fromBufferAttribute(position, i).applyMatrix4(matrixWorld);
    if (isSomewhere(corner)) visit(corner);
  }
}

const isSomewhere = ({ x, y, z }: Vector3): boolean => Number.isFinite(x + y + z);

/** Nine numbers for each triangle, m, in the world. Mirrored meshes keep their outside outside. */
export function triangles(meshes: readonly Mesh[]): Float32Array {
  const out = new Float32Array(3 * meshes.reduce((sum, mesh) => sum + cornersOf(mesh), 0));
  let at = 0;
  for (const mesh of meshes) {
    const { index, attributes } = mesh.geometry;
    const order = mesh.matrixWorld.determinant() < 0 ? MIRRORED : PLAIN;
    for (let i = 0; i < cornersOf(mesh); i++) {
      const nth = i + order[i % 3];
      corner.fromBufferAttribute(attributes.position, index ? index.getX(nth) : nth);
      corner.applyMatrix4(mesh.matrixWorld).toArray(out, at);
      at += 3;
    }
  }
  return out;
}

const PLAIN = [0, 0, 0];
const MIRRORED = [0, 1, -1]; // the second and the third corner change places

/** Of its triangles. */
const cornersOf = ({ geometry: { index, attributes } }: Mesh): number => {
  const count = index?.count ?? attributes.position.count;
  return count - (count % 3);
};

export const trianglesIn = (meshes: readonly Mesh[]): number =>
  meshes.reduce((sum, mesh) => sum + cornersOf(mesh) / 3, 0);
