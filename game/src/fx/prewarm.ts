// prewarm.ts: makes ready what the first shots and wounds will need. Made only then, the driver's part alone would hold
// the picture for up to a second.

import { DoubleSide, FrontSide, type Side, SkinnedMesh } from 'three';
import type { Creature } from '../body/creature/creature';
import { posedSkin } from '../body/health/posed-skin';
import { showMarks } from '../body/skin/marked';
import { createCreatureMaterials } from '../body/skin/materials';
import type { Game } from '../game';

const COMPILING = 1500; // ms that the driver takes while the game goes on

/** Once a page; false while there is nobody to draw it on. What it made stays in the scene, unseen. */
export async function prewarm({ renderer, world, camera, creatures }: Game): Promise<boolean> {
  const [model] = creatures;
  if (!model) return false;
  posedSkin(model); // sorts the triangles that every shot asks for: 20 ms
  const skins = [FrontSide, DoubleSide].map((side) => markedSkin(model, side));
  world.scene.add(...skins);
  renderer.compile(world.scene, camera);
  for (const skin of skins) skin.visible = false;
  await new Promise((done) => setTimeout(done, COMPILING));
  for (const skin of skins) {
    skin.visible = true;
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    skin.visible = false;
  }
  return true;
}

/** The same body once more, in the same place, which leaves nothing in the picture. */
function markedSkin({ mesh }: Creature, side: Side): SkinnedMesh {
  const { normal } = createCreatureMaterials();
  showMarks(normal);
  normal.side = side;
  normal.colorWrite = false;
  normal.depthWrite = false;
  const skin = new SkinnedMesh(mesh.geometry, normal);
  skin.bind(mesh.skeleton, mesh.bindMatrix);
  skin.matrixAutoUpdate = false;
  skin.frustumCulled = false;
  skin.boundingSphere = mesh.boundingSphere; // or the renderer reads every vertex, also of a body that has left
  skin.receiveShadow = true;
  return skin;
}
