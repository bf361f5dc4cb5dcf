// warm-up.ts: makes ready what is seen of locks and iron weights, before the first of them is put on.

import type { Group } from 'three';
import type { Game } from '../game';

export function* warmUpRestraints({ restraints }: Game): Generator<Group> {
  yield restraints.drawing.samples();
}
