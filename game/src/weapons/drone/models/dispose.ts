// dispose.ts: gives back what a drone's model holds of the graphics card.

import { type Material, Mesh, MeshBasicMaterial, MeshStandardMaterial, type Object3D } from 'three';

/** These parts belong to somebody else. */
export function borrow<T extends Object3D>(model: T): T {
  model.traverse((part) => {
    part.userData = { ...part.userData, noDispose: true };
  });
  return model;
}

export function disposeTree(model: Object3D): void {
  model.traverse((part) => {
    if (!(part instanceof Mesh) || part.userData.noDispose) return;
    part.geometry.dispose();
    for (const material of [part.material].flat() as Material[]) {
      if (material instanceof MeshBasicMaterial || material instanceof MeshStandardMaterial)
        material.map?.dispose();
      material.dispose();
    }
  });
}
