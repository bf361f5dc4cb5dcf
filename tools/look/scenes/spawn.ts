// spawn.ts: the ghost of the spawn tool in its gear, with the piece that turns beside it.
// --arg head=steel --arg body=police --arg hand=bat: what is chosen  --arg slot=head|body|hand: what the line points at
// --arg from=side: of the ghost

import { Input } from '../../../game/src/core/input';
import { SpawnTool } from '../../../game/src/handling/spawn/spawn-tool';
import { LongGunView } from '../../../game/src/weapons/long-guns/long-gun-view';
import { rangeHub } from '../../../game/src/weapons/trial';
import { Viewmodel } from '../../../game/src/weapons/viewmodel';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const SLOTS = { head: 'head', body: 'body', hand: 'hand' } as const;
const EYES = { front: [0, 0], side: [-2.2, -2.5] } as const; // m, x and z

export const show: Show = ({ renderer, scene, camera, args }) => {
  const { head = 'none', body = 'none', hand = 'none' } = Object.fromEntries(args);
  localStorage.setItem('quv.spawnGear', JSON.stringify({ head, body, hand }));
  const game = rangeHub([]);
  game.vm = new Viewmodel();
  game.longGuns = new LongGunView(game.vm);
  game.spawner = new SpawnTool(game);
  showWorld(scene, game.world);
  const input = new Input(renderer.domElement);
  const aim = camera.clone();
  aim.position.set(0, 1.6, 0);
  aim.lookAt(0, 0, -2.6);
  const [x, z] = choose(args, 'from', EYES, 'front');
  camera.position.set(x, 1.2, z);
  camera.lookAt(0, 1, -2.6);
  game.spawner.activate('human');
  game.spawner.gear.slot = choose(args, 'slot', SLOTS, 'hand');
  return {
    step(dt) {
      game.spawner.update(dt, input, aim);
      game.spawner.panel.hide();
    },
  };
};
