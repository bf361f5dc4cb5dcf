// warm-up.ts: makes ready what the first flight, the first change of drones and the lens will draw.

import { Group, type Object3D } from 'three';
import { compileSafe } from '../../fx/compile-safe';
import { drawUnseen } from '../../fx/draw-unseen';
import type { Game } from '../../game';
import { droneModel } from './models/drone-model';
import { Tablet } from './models/tablet';
import { fpvRig } from './rig';

/** Never disposed, as the drones themselves are: the last of them would take its programs along. */
export function* warmUpDrones({ renderer, vm, drone }: Game): Generator<Object3D | Promise<unknown>> {
  yield new Group().add(droneModel(), fpvRig());
  const held = new Group().add(droneModel(), new Tablet());
  yield compileSafe(renderer, held, vm.camera, undefined, vm.scene).then(() => drawUnseen(held, vm.scene));
  yield drone.post.compile(renderer);
}
