// trial.ts: a small open sea with sharks and swimmers, for tests and benches.

import { PerspectiveCamera, Vector3 } from 'three';
import { addMind, live, type Minded, standPlayer } from '../body/mind/trial';
import { H, type TrialBox } from '../body/ragdoll/trial';
import { P } from '../body/skeleton/particles';
import { roadHub } from '../cars/trial';
import type { Game } from '../game';
import { emptyCourse } from '../world/course';
import { World } from '../world/world';
import { type SharkSpec, Sharks } from './sharks';

export const SEA: SharkSpec = {
  btn: { x: -55, y: 1, z: 0 },
  area: { x0: -40, x1: 40, z0: -40, z1: 40 },
  dump: { x: 38, y: -9, z: -39 },
};
const BED = -9; // m

/** 80 m of sea with boxes in it. Frames are 1/60 s. */
export function openSea(boxes: readonly TrialBox[] = []): Game {
  const game = roadHub(
    new World(null, null, {
      id: 'trial',
      build(world) {
        const { x0, x1, z0, z1 } = SEA.area;
        world.pool = { x0, x1, z0, z1, lip: 0.1, water: -0.5, floor: BED };
        world.pools = [world.pool];
        world._box(0, BED - 0.5, 0, x1 - x0, 1, z1 - z0, 0x4f4b40);
        for (const [x, y, z, sx, sy, sz] of boxes) world._box(x, y, z, sx, sy, sz, 0x9a9d9f);
        return emptyCourse();
      },
    }),
  );
  game.camera = new PerspectiveCamera();
  standPlayer(game, -55, 0, { x: 0, z: 0 });
  game.onHumanHit = () => {};
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
    c.dispose();
  };
  const sharks = new Sharks(game, SEA);
  game.shark = sharks;
  const cars = game.onSubstep;
  game.onSubstep = (h) => {
    sharks.step();
    cars?.(h);
  };
  return game;
}

/** Somebody who treads water there. */
export function addSwimmer(game: Game, x: number, z: number): Minded {
  const minded = addMind(game, { x, z, y: game.world.pool.water - 1.5 });
  minded.b.skill = minded.h.phys.skill = 0.8;
  return minded;
}

/** A cut on the left arm that bleeds 2 ml/s. */
export function cutArm({ h }: Minded): void {
  const [x, y, z] = h.rag.x.subarray(3 * P.ELB_L);
  const w = h.gash(h.nearestBone(x, y, z), x, y, z, 0, 1, 0, new Vector3(1, 0, 0), 0.03, 0.005);
  h.phys.addBleed('tissue', 'a.muscle', 2, false, w, 0.3);
}

/** Plays on until the time is over or `until`, asked after every frame, says so. Returns how long it took, s. */
export function hunt(game: Game, seconds: number, until?: () => boolean): number {
  for (let t = 0; t < seconds; t += 2 * H) {
    if (until?.()) return t;
    game.shark?.update(2 * H);
    live(game, 2 * H);
  }
  return seconds;
}
