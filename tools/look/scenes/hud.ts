// hud.ts: the HUD over a room of the lab. --arg state=hip|aim|folded|slow|pause|prompt  --arg lang=zh

import { Vector3 } from 'three';
import { Input } from '../../../game/src/core/input';
import { S } from '../../../game/src/core/settings';
import { setLang } from '../../../game/src/core/text';
import { Game } from '../../../game/src/game';
import { Interact } from '../../../game/src/player/interact';
import { Player } from '../../../game/src/player/player';
import { HUD } from '../../../game/src/ui/hud';
import { WeaponWheel } from '../../../game/src/ui/wheel/weapon-wheel';
import { UNSEEN } from '../../../game/src/weapons/trial';
import { Weapon } from '../../../game/src/weapons/weapon';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

export const show: Show = ({ renderer, scene, camera, args }) => {
  const state = args.get('state') ?? 'hip';
  setLang(args.get('lang') ?? 'en');
  const game = new Game();
  // Object.assign overwrites the two fields and returns the same weapon, so the pistol in
  // game.guns is the one with 12 rounds.
  const pistol = Object.assign(new Weapon(game, UNSEEN), { spread: 1.2, ammo: 12 });
  game.guns.set('pistol', pistol);
  game.wheel = new WeaponWheel(game);
  game.world = new World(renderer);
  game.input = new Input(renderer.domElement);
  game.player = new Player(camera, game.world);
  game.interact = new Interact();
  game.hud = new HUD();
  showWorld(scene, game.world);

  // Written for every state, not just for slow, because S is shared: any other state switches slow
  // motion off.
  S.sim.slowMo = state === 'slow';
  game.hud.showResume(state === 'pause');
  // This is a toggle, so the folded state relies on a new HUD that starts with its keys unfolded.
  if (state === 'folded') game.hud.toggleKeys();
  if (state === 'aim') game.player.adsBlend = 1;
  if (state === 'prompt') {
    // The label is there to be seen; fn is empty, so using it opens nothing.
    game.interact.add({ pos: new Vector3(0, 1.5, -7.5), range: 3, label: () => 'Open the door', fn() {} });
  }
  return {
    step(dt) {
      // The player holds the camera and goes first, interact then works from that camera, and the
      // HUD comes last to draw what both have left in the game.
      game.player.update(dt, game.input, []);
      game.interact.update(dt, camera, game.input);
      game.hud.update(dt, game);
    },
  };
};
