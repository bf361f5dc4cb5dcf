// warm-up.ts: makes ready what hand tools and thrown things are drawn with, before the first of them is taken up.

import { Group, type Object3D } from 'three';
import { compileSafe } from '../fx/compile-safe';
import { drawUnseen } from '../fx/draw-unseen';
import type { Game } from '../game';
import type { ThrownKind } from './thrown/kinds';
import { throwableModel } from './thrown/models/throwable-model';

/** All of them are made first, one a frame. Their scene has lights of its own, so it needs programs of its own. */
export function* warmUpHandTools({
  renderer,
  vm,
  viewTool,
  melee,
  taser,
}: Game): Generator<Promise<void> | undefined> {
  for (const _ of viewTool.makeAll()) yield undefined;
  const samples = new Group().add(...viewTool.samples(), melee.bat.clone(), taser.view.sparks.clone());
  yield compileSafe(renderer, samples, vm.camera, undefined, vm.scene).then(() =>
    drawUnseen(samples, vm.scene),
  );
}

/** As they lie in the world. The others look like these to the renderer. */
const KINDS: readonly ThrownKind[] = ['frag', 'rock', 'molotov', 'axe', 'c4', 'chip'];

export function* warmUpThrown({ taser }: Game): Generator<Object3D> {
  for (const kind of KINDS) yield throwableModel(kind, true);
  yield taser.samples();
}
