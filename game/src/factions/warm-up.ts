// warm-up.ts: makes ready what fighters wear and carry, before the first fight.

import type { Object3D } from 'three';
import { skinOf } from '../body/shape/closed-hands';
import type { Game } from '../game';
import { weaponModel } from '../weapons/carried/models';
import { LOADOUTS } from '../weapons/carried/record';
import { bandOf } from './team-marks';

/**
 * Hands out one object at a time, and makes the next only when the caller asks for it. The band
 * comes from bandOf(), so it is neither put into the scene nor worn.
 */
export function* warmUpFights(game: Game): Generator<Object3D> {
  const [somebody] = game.creatures;
  if (somebody?.def.kind === 'human') {
    yield bandOf(somebody, 'red');
    for (const hands of [2, 3]) skinOf(somebody.def.BODY, hands);
  }
  for (const kind of LOADOUTS) {
    // 'random' is a choice among loadouts and has no model of its own.
    const model = kind === 'random' ? null : weaponModel(game, kind);
    if (model) yield model;
  }
}
