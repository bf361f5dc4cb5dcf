// splinters.ts: a pane or a board bursts beside a table. --arg kind=glass|wood, at=X,Y,Z of the camera.

import { Vector3 } from 'three';
import { trialGame } from '../../../game/src/body/creature/trial';
import { type TrialBox, trialWorld } from '../../../game/src/body/ragdoll/trial';
import { uniform } from '../../../game/src/core/random';
import { Shards } from '../../../game/src/fx/splinters';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const TABLE: TrialBox = [0.5, 0.4, 0.9, 0.9, 0.04, 0.7];
/**
 * The sheet stands whole for this long. Steps that end before 0.1 s spawn nothing.
 */
const BURST = 0.1; // s
const CELL = 0.09; // m

/**
 * The colours hold at least one entry, since a piece picks its colour by index. A share of 1 keeps
 * every cell of the grid, and 0.6 drops about four in ten.
 */
interface Sheet {
  colours: readonly number[];
  share: number; // of its cells that throw a splinter
}

const SHEETS: Record<string, Sheet> = {
  glass: { colours: [0xbfd6d2], share: 1 },
  wood: { colours: [0xb98a58, 0xa87a4a], share: 0.6 },
};

export const show: Show = ({ scene, camera, renderer, args }) => {
  // The kind is read twice: as the raw word, which sets the glass flag, and as the key of the
  // sheet. Both defaults have to name the same kind, or the colours and the flag would disagree.
  const kind = args.get('kind') ?? 'glass';
  const sheet = choose(args, 'kind', SHEETS, 'glass');
  const world = trialWorld([TABLE]);
  const game = trialGame(world);
  showWorld(scene, world);
  const shards = new Shards(game);
  scene.add(shards.mesh);
  const [x, y, z] = (args.get('at') ?? '1.6,1.4,2.6').split(',').map(Number);
  camera.position.set(x, y, z);
  camera.lookAt(new Vector3(0.1, 0.5, 0.4));
  let time = 0;
  return {
    step(dt) {
      // True in just one step, as time only grows: with time 0.09 and dt 0.03 the end is 0.12,
      // past 0.1. Because it comes before the update, the new pieces already move in this step.
      if (time < BURST && time + dt >= BURST) burst(shards, sheet, kind === 'glass');
      time += dt;
      shards.update(dt);
    },
    caption: () => `${shards.n} pieces, ${shards.moving} move, ${renderer.info.render.calls} draws`,
  };
};

/** Struck from behind, in the middle: the farther from there, the less a piece is thrown. */
function burst(shards: Shards, { colours, share }: Sheet, glass: boolean): void {
  // The grid has 9 columns, from -0.4 to 0.32, and 15 rows, from 0.3 to 1.56, so at most 135
  // pieces.
  for (let x = -0.4; x <= 0.4; x += CELL) {
    for (let y = 0.3; y <= 1.6; y += CELL) {
      if (uniform(0, 1) > share) continue;
      // The push is 4 at the middle, x 0 and y 1, about 1.5 at 0.4 m from it and 0.2 at the lowest
      // row, where the scatter of up to 0.8 outweighs it.
      const push = 4 * Math.exp(-6 * (x * x + (y - 1) ** 2));
      const scatter = () => uniform(-0.8, 0.8);
      const colour = colours[Math.floor(uniform(0, colours.length))];
      shards.spawn(
        x,
        y,
        0,
        2 * push * x + scatter(),
        push * (y - 1) + scatter(),
        push + scatter(),
        CELL,
        colour,
        glass,
      );
    }
  }
}
