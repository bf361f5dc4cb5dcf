// touch.ts: the touch controls over the HUD. --arg tool=knife  --arg state=foot|tray|drawer|spawn|freecam|ask|pedals|sticks  --arg lang=zh

import { Input } from '../../../game/src/core/input';
import { prefs } from '../../../game/src/core/prefs';
import { setLang } from '../../../game/src/core/text';
import type { Game } from '../../../game/src/game';
import { DragTool } from '../../../game/src/handling/drag-tool';
import { Ropes } from '../../../game/src/handling/rope/ropes';
import { SpawnTool } from '../../../game/src/handling/spawn/spawn-tool';
import { ChipCtl } from '../../../game/src/player/chip/chip';
import { Interact } from '../../../game/src/player/interact';
import { HUD } from '../../../game/src/ui/hud';
import { TouchControls } from '../../../game/src/ui/touch/touch-controls';
import { WeaponWheel } from '../../../game/src/ui/wheel/weapon-wheel';
import { rangeHub } from '../../../game/src/weapons/trial';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/** What the buttons ask about, at rest. */
function atRest(game: Game): void {
  // These answers stand in for the real gear: nothing is owned, nothing is switched on and nothing
  // is busy.
  const off = {
    has: () => false,
    on: false,
    mode: false,
    busy: false,
    open: false,
    enabled: false,
    scoped: false,
  };
  for (const name of ['sniper', 'mods', 'ugl', 'flashlight', 'laser', 'xray', 'freecam'] as const) {
    // The spread gives each name an object of its own. With one shared object, switching on
    // freecam further down would switch on the sniper, the laser and the rest too.
    Object.assign(game, { [name]: { ...off } });
  }
}

/**
 * Sets up a hub with the parts that the controls and the HUD read, then bends one of them to fit
 * the asked state. The resting gear has to be in place before that, because freecam only flips one
 * field of it. The states are set once; each step just updates the controls and the HUD.
 */
export const show: Show = ({ renderer, scene, camera, args }) => {
  setLang(args.get('lang') ?? 'en');
  const state = args.get('state') ?? 'foot';
  const game = rangeHub([]);
  atRest(game);
  game.input = new Input(renderer.domElement);
  game.camera = camera;
  game.wheel = new WeaponWheel(game);
  game.drag = new DragTool(game);
  game.ropes = new Ropes(game);
  game.chip = new ChipCtl(game);
  game.interact = new Interact();
  game.spawner = new SpawnTool(game);
  game.hud = new HUD();
  game.tool = args.get('tool') ?? 'pistol';
  showWorld(scene, game.world);
  const touch = new TouchControls(game, game.input);
  touch.setEnabled(true);
  if (state === 'freecam') Object.assign(game.freecam, { on: true });
  if (state === 'spawn') game.spawner.activate('human');
  if (state === 'drawer') touch.more = true;
  // Both sit the player in the same bare vehicle and differ only in the stored choice of car
  // controls.
  if (state === 'ask' || state === 'pedals') {
    prefs.touchCar = state === 'ask' ? '' : 'pedals';
    // Object.assign lets an object with just these few fields stand in for a full vehicle, which a
    // plain assignment would have to satisfy by type.
    Object.assign(game.player, { vehicle: { fp: true, speed: 9, rocket: null, tech: null } });
  }
  if (state === 'sticks') {
    // The preference and the drone go together: the choice of sticks is made for a drone that is
    // already flying.
    prefs.touchDrone = 'dual';
    Object.assign(game, { drone: { state: 'fly', busy: true, kind: 'rifle', canRecall: true, hintKey: '' } });
  }
  let opened = false;
  return {
    step(dt) {
      touch.update(true);
      game.hud.update(dt, game);
      // The tray is opened by a press, once, after both updates of the first step have run. The
      // flag is set before the cell is looked up, so if no cell is found there is no second try.
      if (state !== 'tray' || opened) return;
      opened = true;
      const cell = document.querySelector('[data-k=bar0]');
      // It bubbles, so a listener on a parent of the cell hears it as well. No release follows, so
      // the pointer counts as still down.
      cell?.dispatchEvent(new PointerEvent('pointerdown', { pointerId: 7, bubbles: true }));
    },
  };
};
