// warm-up.ts: makes ready what the first flight, the first change of drones and the lens will draw.

import { Group, type Object3D } from 'three';
import type { Game } from '../../game';
import { readyInHand } from '../ready-in-hand';
import { droneModel } from './models/drone-model';
import { Tablet } from './models/tablet';
import { fpvRig } from './rig';

/** Never disposed, as the drones themselves are: the last of them would take its programs along. */
export function* warmUpDrones(game: Game): Generator<Object3D | Promise<unknown>> {
  yield new Group().add(droneModel(), fpvRig());
  yield readyInHand(game, new Group().add(droneModel(), new Tablet()));
  yield game.drone.post.compile(game.renderer);
}
