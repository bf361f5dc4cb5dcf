// warm-up.ts: makes ready what first aid puts into the player's hand and onto patients.

import { Group, type Object3D } from 'three';
import type { Game } from '../game';
import { readyInHand } from '../weapons/ready-in-hand';
import { heldByMedics } from './crew/hand-props';
import { extinguisherModel } from './fire/model';

export function* warmUpAid(game: Game): Generator<Object3D | Promise<void>> {
  const { firstAid, ext } = game;
  yield new Group().add(extinguisherModel(), ext.powder.mist.mesh.clone());
  for (const thing of firstAid.held.samples()) {
    const sample = new Group().add(thing);
    yield sample; // others use it, too
    yield readyInHand(game, sample);
  }
  for (const thing of heldByMedics()) yield new Group().add(thing);
}
