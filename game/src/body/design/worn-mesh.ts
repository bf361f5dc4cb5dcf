// worn-mesh.ts: something that moves with a person's bones.

import { type BufferGeometry, type Material, Matrix4, SkinnedMesh } from 'three';
import type { Creature } from '../creature/creature';

const AT_REST = new Matrix4();

/** Puts it into the scene. `place`: where it is in the rest pose, if not where it was built. */
export function wornMesh(
  { mesh, world, game }: Creature,
  geometry: BufferGeometry,
  material: Material,
  place = AT_REST,
): SkinnedMesh {
  const worn = new SkinnedMesh(geometry, material);
  worn.bind(mesh.skeleton, place); // without a matrix the shared skeleton would take its present pose for rest
  worn.matrixAutoUpdate = false;
  worn.castShadow = mesh.castShadow;
  worn.receiveShadow = true;
  worn.boundingSphere = mesh.boundingSphere;
  worn.frustumCulled = mesh.frustumCulled;
  worn.layers.mask = mesh.layers.mask;
  worn.visible = !game.xray?.enabled;
  world.scene.add(worn);
  return worn;
}
