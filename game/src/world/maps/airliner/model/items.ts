// items.ts: what lies loose in the cabin. Things that look alike share a template.

import { Matrix4, Mesh, type Object3D, Quaternion, Vector3 } from 'three';
import { merged, piece } from '../../../model/merge';
import { geoKey } from './batch';
import { boxOf, type Part } from './nodes';
import { placeOf } from './places';
import type { ItemMark, ItemTemplate } from './records';

const THIN = 0.01; // m, the least half size

export function looseItems(parts: readonly Part[]): { items: ItemMark[]; tpls: ItemTemplate[] } {
  const tpls = new Map<string, ItemTemplate>();
  // A node without a mesh has no shape to merge and no size, so it can't become an item.
  const shaped = parts.filter(({ node }) => !boxOf(node).isEmpty());
  const items = shaped.map(({ id, node }) => {
    const [kind] = id.split('_');
    const size = node.getWorldScale(new Vector3());
    // Same meshes at the same size, to three decimals, share a template. Place and turn don't
    // matter, and the template's kind is that of the first item to need it.
    const key = `${geoKey(node)} ${size.toArray().map((s) => s.toFixed(3))}`;
    const tpl = tpls.get(key) ?? template(kind, key, node);
    tpls.set(key, tpl);
    const q = node.getWorldQuaternion(new Quaternion());
    // The template's shape is centred on its middle, not on the node's origin. A centre of (0,
    // 0.2, 0) on an unturned node at (1, 0, 0) puts the item at (1, 0.2, 0).
    const p = tpl.center.clone().applyQuaternion(q).add(placeOf(node));
    return { kind, tpl, p, q, brake: Boolean(node.userData.brake) };
  });
  // After all are measured, since one item may hang from another. Nodes without a shape go too.
  for (const { node } of parts) node.removeFromParent();
  return { items, tpls: [...tpls.values()] };
}

/** In the node's place and turn; its size stays in the shape. */
function template(kind: string, key: string, node: Object3D): ItemTemplate {
  // Scale is left out of the frame, so it stays in the vertices and an item needs only its place
  // and turn.
  const frame = new Matrix4()
    .compose(placeOf(node), node.getWorldQuaternion(new Quaternion()), new Vector3(1, 1, 1))
    .invert();
  const pieces: ReturnType<typeof piece>[] = [];
  node.traverse((mesh) => {
    if (!(mesh instanceof Mesh)) return;
    pieces.push(piece(mesh, frame.clone().multiply(mesh.matrixWorld), 'color'));
  });
  const geo = merged(pieces)!;
  geo.computeBoundingBox();
  const box = geo.boundingBox!;
  const center = box.getCenter(new Vector3());
  // A sheet 0.002 thick still gets a half size of 0.01, so no item is flat.
  const half = box
    .getSize(new Vector3())
    .divideScalar(2)
    .max(new Vector3(THIN, THIN, THIN));
  // Moves the middle to the origin, so that items turn about it. `center` keeps the old offset for
  // placing them.
  geo.translate(-center.x, -center.y, -center.z);
  return { kind, key, geo, center, half };
}
