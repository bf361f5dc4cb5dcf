// undead.ts: one who has turned, and somebody near. --arg from=side|near  --arg away=3: m between them  --arg legs=broken

import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { LONG } from '../../../game/src/body/skeleton/particles';
import { infect } from '../../../game/src/body/zombie/infection';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const RISES = 11; // s after the serum it stands

/**
 * The order matters: the first person is infected and given time to rise, then its legs are broken
 * if asked, and only then does the prey arrive, so none of the wait falls on the prey.
 */
export const show: Show = ({ scene, camera, args }) => {
  const game = mindHub([]);
  game.camera = camera;
  game.onHumanHit = () => {};
  showWorld(scene, game.world);
  standPlayer(game, 0, 30, { x: 0, z: 0 });
  const { h } = addMind(game);
  infect(h, true);
  live(game, RISES);
  if (args.get('legs') === 'broken')
    for (const bone of [LONG.FEMUR_L, LONG.FEMUR_R]) h.rag.fracture(bone, 0.5);
  // Read after the wait, as the body may have moved meanwhile. The prey stands the asked distance
  // along x: a root at 0.2 and away=3 put it at 3.2.
  const { x, z } = h.loco.root;
  const { h: prey } = addMind(game, { x: x + Number(args.get('away') ?? 3), z, heading: -Math.PI / 2 });
  prey.stayPut = true;
  const far = args.get('from') === 'near' ? 1.5 : 4;
  return {
    step(dt) {
      live(game, dt);
      const at = h.pelvis.clone();
      camera.position.set(at.x + 0.35 * far, 1 + 0.12 * far, at.z + far);
      // The camera keeps its own height, and its aim never drops below 0.3 m, even when the pelvis
      // is on the floor.
      camera.lookAt(at.x + 0.3, Math.max(0.3, at.y), at.z);
      game.world.followShadow(camera.position);
    },
    caption: () => game.creatures.map((c) => `${c.state}${c.zInf ? ` ${c.zInf.stage}` : ''}`).join(', '),
  };
};
