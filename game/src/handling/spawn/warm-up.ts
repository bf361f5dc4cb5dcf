// warm-up.ts: makes ready the ghost that the first opening of the tool will show.

import type { Object3D } from 'three';
import { HUMAN } from '../../body/shape/human-def';
import type { Game } from '../../game';

export function* warmUpGhosts({ spawner: { ghosts } }: Game): Generator<Object3D | undefined> {
  const standing = ghosts.shape(HUMAN, 'stands');
  yield;
  yield standing.clone();
  ghosts.shape(HUMAN, 'sits'); // the same programs
}
