// on-skeleton.ts: a mesh in rest coordinates that moves with a creature's bones.

import { type BufferGeometry, type Material, Matrix4, SkinnedMesh } from 'three';

export function onSkeleton<M extends Material>(
  skin: SkinnedMesh,
  geometry: BufferGeometry,
  material: M,
): SkinnedMesh<BufferGeometry, M> {
  const inner = new SkinnedMesh(geometry, material);
  inner.matrixAutoUpdate = false;
  inner.bind(skin.skeleton, new Matrix4());
  inner.boundingSphere = skin.boundingSphere; // or the renderer would skin every vertex to find out where it is
  inner.receiveShadow = true;
  return inner;
}

/** Shown where the skin is. */
export function followSkin(inner: SkinnedMesh, skin: SkinnedMesh, visible: boolean): void {
  inner.visible = visible && skin.visible;
  inner.layers.mask = skin.layers.mask;
}
