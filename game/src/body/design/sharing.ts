// sharing.ts: a geometry of its own on the buffers of another, for a thing of which little differs.

import { BufferGeometry } from 'three';

export function sharingBuffers(geometry: BufferGeometry): BufferGeometry {
  const own = new BufferGeometry().setIndex(geometry.index);
  for (const [name, attribute] of Object.entries(geometry.attributes)) own.setAttribute(name, attribute);
  own.boundingSphere = geometry.boundingSphere?.clone() ?? null;
  return own;
}
