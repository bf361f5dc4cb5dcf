// trial.ts: a basin whose walls stand as high over the water as those of a dock, with one ladder: for tests and scenes.

import { emptyCourse, type PoolLadder } from '../../../world/course';
import { block, type Span } from '../../../world/maps/blocks';
import { World } from '../../../world/world';

const STONE = 0x8e9396;

export const LADDER: PoolLadder = {
  x: -3,
  z: 0,
  dx: -1,
  dz: 0,
  top: -0.25,
  step: 0.3,
  lip: 0,
  rail: 0.9,
};

/** `half`: m, half the side of the basin. */
export function quayWorld(half = 3, ladders = [LADDER]): World {
  return new World(null, null, {
    id: 'trial',
    build(W) {
      const [x0, x1, z0, z1] = [-half, half, -half, half];
      W.pool = { x0, x1, z0, z1, lip: LADDER.lip, water: -1.72, floor: -5, ladders };
      W.pools = [W.pool];
      const depth: Span = [W.pool.floor - 0.3, 0];
      block(W, [x0, x1], [depth[0], W.pool.floor], [z0, z1], STONE);
      block(W, [x0 - 0.5, x0], depth, [z0, z1], STONE);
      block(W, [x1, x1 + 0.5], depth, [z0, z1], STONE);
      block(W, [x0 - 0.5, x1 + 0.5], depth, [z0 - 0.5, z0], STONE);
      block(W, [x0 - 0.5, x1 + 0.5], depth, [z1, z1 + 0.5], STONE);
      for (const ladder of ladders) drawLadder(W, ladder);
      return emptyCourse();
    },
  });
}

/** Only to be seen: bodies hold on to the ladder's record. Flat on the wall, or whoever is over a rung would stand on it. */
function drawLadder(W: World, { x, z, top, step, rail }: PoolLadder): void {
  const steel = 0x3c4347;
  for (let y = top; y > -3.5; y -= step)
    block(W, [x, x + 0.005], [y - 0.01, y + 0.01], [z - 0.25, z + 0.25], steel);
  for (const side of [-0.25, 0.25])
    block(W, [x - 0.16, x - 0.13], [0, rail], [z + side - 0.015, z + side + 0.015], steel);
}
