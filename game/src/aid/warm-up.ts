// warm-up.ts: makes ready what first aid puts into the player's hand and onto patients.

import { Group, type Object3D } from 'three';
import type { Game } from '../game';

export function* warmUpAid({ firstAid }: Game): Generator<Object3D> {
  for (const thing of firstAid.samples()) yield new Group().add(thing);
}
