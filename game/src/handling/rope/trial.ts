// trial.ts: people and ropes in a game without a page: for tests and scenes.

import { Vector3 } from 'three';
import { newBallisticsFrame } from '../../body/health/posed-skin';
import { mindHub } from '../../body/mind/trial';
import { Grips } from '../../body/motion/grips';
import type { TrialBox } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import { runParts } from '../../main/frame-parts';
import { FrameState } from '../../main/frame-state';
import { WORLD } from '../../main/step-world';
import { DragTool } from '../drag-tool';
import type { WorldEnd } from './ends';
import { Ropes } from './ropes';

const FRAME = 1 / 60; // s

export function ropeHub(boxes: readonly TrialBox[] = []): Game {
  const game = mindHub(boxes);
  game.grips = new Grips(game);
  game.drag = new DragTool(game);
  game.ropes = new Ropes(game);
  return game;
}

/** Runs the world in the order of the main loop. `each` sees every frame's end. */
export function runRopes(game: Game, seconds: number, each?: (time: number) => void): void {
  const f = new FrameState();
  f.simDt = FRAME;
  for (let n = 1; n <= Math.round(seconds / FRAME); n++) {
    runParts(WORLD, game, f);
    game.simTime += FRAME;
    game.nav.frame();
    newBallisticsFrame();
    game.ropes.draw(FRAME);
    each?.(n * FRAME);
  }
}

/** A nail in a ceiling. */
export const nail = (x: number, y: number, z: number): WorldEnd => ({
  k: 'world',
  p: new Vector3(x, y, z),
  n: new Vector3(0, -1, 0),
});
