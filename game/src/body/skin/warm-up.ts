// warm-up.ts: makes ready what the first wound will need of a body.

import { BufferGeometry, Float32BufferAttribute, type Object3D, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import { QUAD } from '../animal/quadruped/definition';
import type { Creature } from '../creature/creature';
import { posedSkin } from '../health/posed-skin';
import { patchesOf } from '../health/skin-patches';
import { HUMAN } from '../shape/human-def';
import { markSkin, releaseMarks } from './marked';
import { createCreatureMaterials } from './materials';
import { keepSpare } from './skin-draft';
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
  for (const { BODY } of [HUMAN, ...Object.values(QUAD)]) {
    yield;
    patchesOf(BODY); // the same for each kind, whenever its first one comes
  }
}

export function* warmUpCuts({ creatures }: Game): Generator<undefined> {
  const model = creatures.find(({ cutMask, BD }) => cutMask === 0 && !BD); // nobody has cut it yet
  if (model) yield* trialCuts(model.def, sameArrays(model.mesh.geometry)); // its first cut disposes of what it was given
  do yield;
  while (keepSpare(creatures));
}

/** As everybody is drawn who has no wound: for its shader alone. */
export function bareSkin(): SkinnedMesh {
  const geometry = new BufferGeometry(); // it has what the shader is chosen by
  for (const name of ['position', 'normal']) geometry.setAttribute(name, new Float32BufferAttribute(3, 3));
  const skin = new SkinnedMesh(geometry, createCreatureMaterials().normal);
  skin.receiveShadow = true;
  return skin;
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
