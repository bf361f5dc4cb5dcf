// warm-up.ts: makes ready what first aid puts into the player's hand and onto patients.

import { Group, type Object3D } from 'three';
import type { Game } from '../game';
import { extinguisherModel } from './fire/model';

export function* warmUpAid({ firstAid, ext }: Game): Generator<Object3D> {
  yield new Group().add(extinguisherModel(), ext.powder.mist.mesh.clone());
  for (const thing of firstAid.samples()) yield new Group().add(thing);
}
