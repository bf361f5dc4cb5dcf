// ready-in-hand.ts: makes ready what the player may hold, before it is first taken up.

import type { Object3D } from 'three';
import { compileSafe } from '../fx/compile-safe';
import { drawUnseen } from '../fx/draw-unseen';
import type { Game } from '../game';

/** What is held has a scene with lights of its own, so it needs programs of its own. */
export async function readyInHand({ renderer, vm }: Game, sample: Object3D): Promise<void> {
  sample.userData.hand = 'none'; // nobody holds it
  await compileSafe(renderer, sample, vm.camera, undefined, vm.scene);
  await drawUnseen(sample, vm.scene);
}
