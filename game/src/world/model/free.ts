// free.ts: gives back what a model out of a file holds of the graphics card, and its pictures.

import { type Material, Mesh, type Object3D, Texture } from 'three';

/** Nobody else may show its shapes, materials or textures. */
export function freeModel(model: Object3D): void {
  const materials = new Set<Material>();
  model.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    part.geometry.dispose();
    for (const material of [part.material].flat() as Material[]) materials.add(material);
  });
  for (const material of materials) freeMaterial(material);
}

function freeMaterial(material: Material): void {
  for (const value of Object.values(material)) if (value instanceof Texture) freeTexture(value);
  material.dispose();
}

/** The loader decodes pictures into bitmaps, which stay in memory until they are closed. */
function freeTexture(texture: Texture): void {
  texture.dispose();
  const { data } = texture.source;
  if (typeof ImageBitmap !== 'undefined' && data instanceof ImageBitmap) data.close();
}
