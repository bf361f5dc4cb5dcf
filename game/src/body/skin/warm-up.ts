// warm-up.ts: makes ready what the first wound will need of a body.

import { BufferGeometry, DoubleSide, FrontSide, type Object3D, type Side, SkinnedMesh } from 'three';
import type { Game } from '../../game';
import type { Creature } from '../creature/creature';
import { posedSkin } from '../health/posed-skin';
import { showMarks } from './marked';
import { createCreatureMaterials } from './materials';
import { trialCuts } from './trial-cuts';

export function* warmUpBodies({ creatures }: Game): Generator<Object3D | undefined> {
  const [model] = creatures;
  if (!model) return;
  const skin = sameArrays(model.mesh.geometry); // the model may leave meanwhile, which empties its own
  yield markedSkin(model, skin, DoubleSide); // with a hole in it
  yield markedSkin(model, skin, FrontSide);
  posedSkin(model); // sorts the triangles that every shot asks for: 20 ms
  yield* trialCuts(model.def, sameArrays(skin)); // its first cut disposes of what it was given
}

function sameArrays(geometry: BufferGeometry): BufferGeometry {
  const other = new BufferGeometry().setIndex(geometry.index);
  for (const [name, attribute] of Object.entries(geometry.attributes)) other.setAttribute(name, attribute);
  return other;
}

/** The same body once more, in the same place. */
function markedSkin({ mesh }: Creature, geometry: BufferGeometry, side: Side): SkinnedMesh {
  const { normal } = createCreatureMaterials();
  showMarks(normal);
  normal.side = side;
  const skin = new SkinnedMesh(geometry, normal);
  skin.bind(mesh.skeleton, mesh.bindMatrix);
  skin.boundingSphere = mesh.boundingSphere; // or the renderer reads every vertex, also of a body that has left
  skin.receiveShadow = true;
  return skin;
}
