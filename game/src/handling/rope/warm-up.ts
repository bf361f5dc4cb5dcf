// warm-up.ts: makes ready what the first rope is drawn with.

import { Group } from 'three';
import type { Game } from '../../game';

export function* warmUpRopes({ ropes }: Game): Generator<Group> {
  const { strands, nails } = ropes.meshes; // the loops share the strands' program
  yield new Group().add(strands.clone(), nails.clone());
}
