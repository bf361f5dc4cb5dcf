// culling.ts: what lies behind the fog isn't drawn.

import { type Mesh, type Object3D, Vector3 } from 'three';

const EVERY = 0.25; // s
const FAR = 34; // m

const at = new Vector3();

export class Culling {
  private wait = 0; // s

  constructor(private readonly meshes: readonly Mesh[]) {}

  update(dt: number, { x, z }: Readonly<Vector3>, items: { readonly groups: readonly Object3D[] }): void {
    this.wait -= dt;
    if (this.wait > 0) return;
    this.wait = EVERY;
    for (const mesh of this.meshes) {
      // Taken as world coordinates, as the mesh's own transform is ignored; the sphere must be
      // computed beforehand. With a radius of 10 m, a mesh goes at 44 m.
      const { center, radius } = mesh.geometry.boundingSphere!;
      mesh.visible = Math.hypot(center.x - x, center.z - z) < FAR + radius;
    }
    for (const thing of items.groups) {
      // Its `position` isn't read, and its size doesn't count.
      at.setFromMatrixPosition(thing.matrix);
      thing.visible = Math.hypot(at.x - x, at.z - z) < FAR;
    }
  }
}
