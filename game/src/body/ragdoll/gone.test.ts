// What is left of a body after a part of it was taken out of the world, and put on the bottom of a pool 30 m away.

import { expect, test } from 'vitest';
import { emptyCourse } from '../../world/course';
import { World } from '../../world/world';
import { play, TrialCreature, trialGame } from '../creature/trial';
import { HUMAN } from '../shape/human-def';
import { LONG, P } from '../skeleton/particles';

/** A pool in the east, and a row of boxes on the way there. */
function harbour(): World {
  return new World(null, null, {
    id: 'trial',
    build(world) {
      world.pool = { x0: 20, x1: 50, z0: -20, z1: 20, lip: 0.1, water: -0.5, floor: -9 };
      world.pools = [world.pool];
      for (let x = 5; x < 15; x++) world._box(x, 0.5, 0, 0.3, 1, 0.3, 0x9a948a);
      return emptyCourse();
    },
  });
}

test.each([
  { lost: 'a forearm', cut: LONG.FOREARM_L, taken: P.WRI_L, left: P.PELVIS },
  { lost: 'its hips and legs', cut: HUMAN.CUT_TORSO!, taken: P.PELVIS, left: P.CHEST },
])(
  'a corpse on land that lost $lost sleeps soon, and meets nothing on the way there',
  ({ cut, taken, left }) => {
    const game = trialGame(harbour());
    const body = new TrialCreature(game);
    body.phys.kill('brain');
    body.setState('dead');
    play(game, 3);
    const { rag } = body;
    body.sever(cut, null);
    expect(body.erasePiece(rag.detached[taken], 45, -8.5, 0)).toBe(false);
    play(game, 4);
    expect([rag.sleeping, rag.wet, rag.nearCount]).toEqual([true, 0, 0]);
    expect(Math.abs(rag.x[3 * left])).toBeLessThan(2);
    expect(rag.x[3 * taken]).toBeGreaterThan(40);
  },
);
