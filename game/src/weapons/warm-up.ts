// warm-up.ts: makes ready what hand tools and thrown things are drawn with, before the first of them is taken up.

import { Group, type Object3D } from 'three';
import type { Game } from '../game';
import { readyInHand } from './ready-in-hand';
import type { ThrownKind } from './thrown/kinds';
import { throwableModel } from './thrown/models/throwable-model';

/** All of them are made first, one a frame. */
export function* warmUpHandTools(game: Game): Generator<Promise<void> | undefined> {
  const { viewTool, melee, taser } = game;
  for (const _ of viewTool.makeAll()) yield undefined;
  const sparks = taser.view.sparks.clone();
  yield readyInHand(game, new Group().add(...viewTool.samples(), melee.bat.clone(), sparks));
}

/** As they lie in the world. The others look like these to the renderer. */
const KINDS: readonly ThrownKind[] = ['frag', 'rock', 'molotov', 'axe', 'c4', 'chip'];

export function* warmUpThrown({ taser }: Game): Generator<Object3D> {
  for (const kind of KINDS) yield throwableModel(kind, true);
  yield taser.samples();
}
