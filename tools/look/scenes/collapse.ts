// collapse.ts: a body that loses its muscles after half a second and falls: onto the floor, or with --arg over=box
// from a box 1 m high.

import { play, TrialCreature, trialGame } from '../../../game/src/body/creature/trial';
import { trialWorld } from '../../../game/src/body/ragdoll/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

export const show: Show = ({ scene, camera, args }) => {
  const high = args.get('over') === 'box';
  const game = trialGame(trialWorld(high ? [[0, 0.5, -0.6, 1.6, 1, 1.6]] : []));
  showWorld(scene, game.world);
  const body = new TrialCreature(game, 0, 0, 0.4, high ? 1 : 0);
  camera.position.set(2.6, 1.8, 3.4);
  camera.lookAt(0, high ? 1.1 : 0.7, 0);
  game.world.followShadow(camera.position);

  return {
    step(dt) {
      if (body.state === 'calm' && body.time >= 0.5) body.setState('fallen');
      play(game, dt);
    },
    caption: () => `${body.state}, head at ${body.rag.x[3 * P.HEAD + 1].toFixed(2)} m`,
  };
};
