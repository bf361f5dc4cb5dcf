// spawn.ts: the ghost of the spawn tool in its gear, with the piece that turns beside it.
// --arg head=steel --arg body=police --arg hand=ak: what is chosen  --arg slot=head|body|hand|none: what the line points at

import { Input } from '../../../game/src/core/input';
import { SpawnTool } from '../../../game/src/handling/spawn/spawn-tool';
import { rangeHub } from '../../../game/src/weapons/trial';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const SLOTS = { hand: 'hand', head: 'head', body: 'body', none: null } as const;

export const show: Show = ({ renderer, scene, camera, args }) => {
  const { head = 'none', body = 'none', hand = 'ak' } = Object.fromEntries(args);
  localStorage.setItem('quv.spawnGear', JSON.stringify({ head, body, hand }));
  const game = rangeHub([]);
  game.camera = camera;
  game.spawner = new SpawnTool(game);
  showWorld(scene, game.world);
  const input = new Input(renderer.domElement);
  camera.position.set(0, 1.6, 0);
  camera.lookAt(0, 0, -2.6);
  game.spawner.activate('human');
  game.spawner.gear.slot = choose(args, 'slot', SLOTS, 'hand');
  return {
    step(dt) {
      game.spawner.update(dt, input, camera);
    },
  };
};
