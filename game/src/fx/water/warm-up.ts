// warm-up.ts: makes ready what only appears once somebody gets wet.

import { Group, type Object3D } from 'three';
import type { Game } from '../../game';

export function* warmUpWater({ water, oil }: Game): Generator<Object3D> {
  const { drops, bubs, clouds, blasts } = water;
  yield new Group().add(drops.mesh.clone(), bubs.mesh.clone());
  yield new Group().add(clouds.mesh.clone(), blasts.foam.clone());
  yield new Group().add(blasts.dome.clone(), blasts.column.clone(), ...oil.samples());
}
