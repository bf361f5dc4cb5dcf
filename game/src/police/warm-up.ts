// warm-up.ts: makes ready what an arrest shows for the first time.

import type { Object3D } from 'three';
import { isPerson } from '../body/human/person';
import type { Game } from '../game';
import { weaponModel } from '../weapons/carried/models';
import { cuffSamples } from './cuff-models';

export function* warmUpArrests(game: Game): Generator<Object3D> {
  const somebody = game.creatures.find(isPerson);
  if (somebody) yield* cuffSamples(somebody);
  const taser = weaponModel(game, 'taser');
  if (taser) yield taser;
}
