// trial.ts: doors in a game without a page: for tests, benches and scenes.

import { Vector3 } from 'three';
import { mindHub, standPlayer } from '../body/mind/trial';
import { H, type TrialBox } from '../body/ragdoll/trial';
import { Shards } from '../fx/splinters';
import type { Game } from '../game';
import { Interact } from '../player/interact';
import { type DoorSpec, emptyCourse, type WindowSpec } from '../world/course';
import { World } from '../world/world';
import { Doors } from './doors';
import type { DoorHit, DoorPiece } from './records';

/** A leaf of 0.9 by 2 m along +X from the origin: its face looks along +Z. */
export const LEAF = { x: 0, z: 0, a0: 0, w: 0.9, h: 2 } as const;

export interface DoorTrial {
  game: Game;
  doors: Doors;
  /** The first door's main piece. */
  leaf: DoorPiece;
  /** Runs the doors alone for so many seconds. */
  run(seconds: number): void;
}

export function doorHub(
  specs: readonly DoorSpec[],
  boxes: readonly TrialBox[] = [],
  windows: readonly WindowSpec[] = [],
): DoorTrial {
  const world = new World(null, null, {
    id: 'trial',
    build(w) {
      for (const [cx, cy, cz, sx, sy, sz] of boxes) w._box(cx, cy, cz, sx, sy, sz, 0x9a948a);
      w.doorSpecs = [...specs];
      w.windowSpecs = [...windows];
      return emptyCourse();
    },
  });
  return withDoors(mindHub(world));
}

/** Builds those of its world. People meet them when it is played. */
export function withDoors(game: Game): DoorTrial {
  const { world } = game;
  game.shards = new Shards(game);
  game.interact = new Interact();
  const doors = new Doors(game, world.doorSpecs, world.windowSpecs);
  game.doors = world.doors = doors;
  game.onSubstep = (h) => {
    doors.step(h);
    world.movers.sync();
  };
  const leaf = doors.doors[0]?.main;
  if (!leaf) throw new Error('no door');
  standPlayer(game, 0.5, 1, { x: 0.5, z: 0 });
  return {
    ...{ game, doors, leaf },
    run(seconds) {
      for (let n = Math.round(seconds / H); n > 0; n--) {
        doors.step(H);
        game.simTime += H;
      }
    },
  };
}

/** The ray that a bullet takes through a point of the first door, from 2 m in front of it. */
export function aim(
  { doors }: DoorTrial,
  x: number,
  y: number,
): { hit: DoorHit; p: Vector3; dir: Vector3 } | null {
  const dir = new Vector3(0, 0, -1);
  const p = new Vector3(x, y, 2);
  const hit = doors.raycast(p, dir, 5);
  return hit && { hit, p: p.addScaledVector(dir, hit.t), dir };
}

/** The number of cells that it has lost. */
export const lost = ({ doors: { doors } }: DoorTrial, n = 0): number => {
  const { alive, inShape } = doors[n].sheet;
  return inShape.reduce((sum, whole, c) => sum + whole - alive[c], 0);
};
