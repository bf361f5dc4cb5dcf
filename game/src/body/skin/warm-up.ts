// warm-up.ts: makes ready what the first wound will need of a body.

import { BufferGeometry, type Object3D, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import type { Creature } from '../creature/creature';
import { posedSkin } from '../health/posed-skin';
import { markSkin, releaseMarks } from './marked';
import { createCreatureMaterials } from './materials';
import { trialCuts } from './trial-cuts';

export function* warmUpBodies({ creatures }: Game): Generator<Object3D | undefined> {
  const [model] = creatures;
  if (!model) {
    releaseMarks();
    return;
  }
  const skin = sameArrays(model.mesh.geometry); // the model may leave meanwhile, which empties its own
  yield* markedSkins(model, skin);
  posedSkin(model); // sorts the triangles that every shot asks for: 20 ms
  yield* trialCuts(model.def, sameArrays(skin)); // its first cut disposes of what it was given
}

/** As the first wound will need it. */
export const sampleSkin = (model: Creature) => markedSkin(model, sameArrays(model.mesh.geometry), false);

/** Until they are ready, everybody is drawn without wounds. */
function* markedSkins(model: Creature, skin: BufferGeometry): Generator<Object3D> {
  try {
    yield markedSkin(model, skin, false);
    yield markedSkin(model, skin, true); // with a hole in it
  } finally {
    releaseMarks();
  }
}

function sameArrays(geometry: BufferGeometry): BufferGeometry {
  const other = new BufferGeometry().setIndex(geometry.index);
  for (const [name, attribute] of Object.entries(geometry.attributes)) other.setAttribute(name, attribute);
  return other;
}

/** The same body once more, in the same place. */
function markedSkin({ mesh }: Creature, geometry: BufferGeometry, open: boolean): SkinnedMesh {
  const { normal } = createCreatureMaterials();
  markSkin(normal, open);
  const skin = new SkinnedMesh(geometry, normal);
  skin.bind(mesh.skeleton, mesh.bindMatrix);
  skin.boundingSphere = mesh.boundingSphere; // or the renderer reads every vertex, also of a body that has left
  skin.receiveShadow = true;
  return skin;
}
