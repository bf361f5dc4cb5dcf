// warm-up.ts: makes ready what the first wound will need of a body.

import { BufferGeometry, type Object3D, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import type { Creature } from '../creature/creature';
import { posedSkin } from '../health/posed-skin';
import { markSkin, releaseMarks } from './marked';
import { createCreatureMaterials } from './materials';
import { trialCuts } from './trial-cuts';

/** Until the skins are ready, everybody is drawn without wounds. */
export function* warmUpWounds({ creatures }: Game): Generator<Object3D | undefined> {
  const [model] = creatures;
  try {
    if (model) yield* sampleSkins(model);
  } finally {
    releaseMarks();
  }
  yield;
  if (model) posedSkin(model); // sorts the triangles that every shot asks for: 20 ms
}

export function* warmUpCuts({ creatures }: Game): Generator<undefined> {
  const model = creatures.find(({ cutMask, BD }) => cutMask === 0 && !BD); // nobody has cut it yet
  if (model) yield* trialCuts(model.def, sameArrays(model.mesh.geometry)); // its first cut disposes of what it was given
}

/** As the first wounds will need them. The model may leave meanwhile, which empties its own. */
export function sampleSkins(model: Creature): Object3D[] {
  const skin = sameArrays(model.mesh.geometry);
  return [markedSkin(model, skin, false), markedSkin(model, skin, true)]; // the second with a hole in it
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
