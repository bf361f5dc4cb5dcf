// crowd.ts: ten people in the lab, as the player sees them: after 5 s a shot into the floor, after 20 s one is hit.
// --arg from=player|above|victim  --arg people=N  --arg hit=KNEE_L: the particle that is struck

import type { PerspectiveCamera } from 'three';
import type { Minded } from '../../../game/src/body/mind/trial';
import { stageShooting } from '../../observe/shooting';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

export const show: Show = ({ scene, camera, args }) => {
  const { game, crowd, play } = stageShooting(Number(args.get('people') ?? 10), args.get('hit') ?? undefined);
  const { world, player } = game;
  showWorld(scene, world);

  const from = args.get('from') ?? 'player';
  const victim = () => crowd.find(({ h }) => h.lastHitT > 0) ?? crowd[0];
  const view = () => {
    if (from === 'victim') follow(camera, victim());
    else if (from === 'above') {
      camera.position.set(0, 24, 14);
      camera.lookAt(0, 0, 1);
    } else {
      camera.position.copy(player.eyePos);
      camera.lookAt(0, 1, 0);
    }
    world.followShadow(camera.position);
  };
  view();
  return {
    step(dt) {
      play(dt);
      view();
    },
    caption: () => victim().h.state,
  };
};

function follow(camera: PerspectiveCamera, { h }: Minded): void {
  const { x, y, z } = h.pelvis;
  camera.position.set(x + 2.4, y + 0.9, z + 2.4);
  camera.lookAt(x, y, z);
}
