// in-hand.ts: how each thing is put in the player's hand for the scene `viewmodel`, and what it can do there.

import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { Extinguishers } from '../../game/src/aid/fire/extinguishers';
import { HeldItems } from '../../game/src/aid/held-items';
import { Input } from '../../game/src/core/input';
import { S } from '../../game/src/core/settings';
import type { Game } from '../../game/src/game';
import { paintLongGun, paintPistol } from '../../game/src/weapons/attachments/ammunition';
import type { GunMods } from '../../game/src/weapons/attachments/gun-mods';
import { mountLongGun } from '../../game/src/weapons/attachments/mounting/long-gun';
import { aimPistolReticle, mountPistol } from '../../game/src/weapons/attachments/mounting/pistol';
import { factoryChoice, GUN_OPTS, MSLOTS, type Selection } from '../../game/src/weapons/attachments/offer';
import { lightLamps, lightWindows } from '../../game/src/weapons/attachments/parts/housings';
import { loadOptics } from '../../game/src/weapons/attachments/parts/optics';
import { DroneTool } from '../../game/src/weapons/drone/drone';
import { ToolModels } from '../../game/src/weapons/hand-models/tool-models';
import { ItemGun } from '../../game/src/weapons/item-gun/item-gun';
import { buildGlbGun } from '../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS } from '../../game/src/weapons/long-guns/gun-models';
import { LongGunView } from '../../game/src/weapons/long-guns/long-gun-view';
import { Knife } from '../../game/src/weapons/melee/knife';
import { Melee } from '../../game/src/weapons/melee/melee';
import { GUNS, type GunId } from '../../game/src/weapons/profiles';
import { Launcher } from '../../game/src/weapons/rocket/launcher';
import { Taser } from '../../game/src/weapons/taser/taser';
import { rangeHub } from '../../game/src/weapons/trial';
import { buildUGL } from '../../game/src/weapons/under-barrel/model';
import { UnderBarrel } from '../../game/src/weapons/under-barrel/under-barrel';
import type { Holding, Viewmodel } from '../../game/src/weapons/viewmodel';
import { Weapon } from '../../game/src/weapons/weapon';

/**
 * What handsOn gets from a tool. Several of the actions only set a flag or a button that the next
 * `step` takes up, so nothing shows until a step has run. While `away` is true, most tools pass
 * 'none' to their view in place of their own id.
 */
export interface InHand {
  /** `last`: the magazine is empty after it. */
  fire(last: boolean): void;
  reload(): void;
  inspect(): void;
  /** Anything else that it can do: slash, stab, chop, swing, poke, throw, hold, spray, swap, turn ... */
  perform?(act: string): void;
  /** Whose fists the player's own hands follow. */
  readonly melee?: Melee;
  /** After the view itself. */
  step(dt: number, player: Holding, away: boolean): void;
}

/**
 * Asynchronous because many tools load a model first. Each call builds its own objects around the
 * given view model.
 */
type Take = (vm: Viewmodel) => Promise<InHand>;

/** By the tool's id. */
export const IN_HAND: Readonly<Record<string, Take>> = {
  pistol: takePistol,
  ak: longGun('ak'),
  shotgun: longGun('shotgun'),
  barrett: longGun('barrett'),
  uzi: longGun('uzi'),
  revolver: longGun('revolver'),
  ar: longGun('ar'),
  mp5: longGun('mp5'),
  rocket: takeRocket,
  taser: takeTaser,
  itemgun: takeItemGun,
  drone: takeDrone,
  bat: takeBat,
  fists: takeFists,
  extinguisher: takeExtinguisher,
  knife: handTool('knife'),
  flamer: handTool('flamer'),
  drag: handTool('drag'),
  rock: handTool('rock'),
  grenade: handTool('grenade'),
  flash: handTool('flash'),
  molotov: handTool('molotov'),
  axe: handTool('axe'),
  c4: handTool('c4'),
  chip: handTool('chip'),
  ems: medical('ems'),
  aed: medical('aed'),
  bandage: medical('bandage'),
  painkiller: medical('painkiller'),
  hemostat: medical('hemostat'),
  sedative: medical('sedative'),
  zserum: medical('zserum'),
};

/**
 * Keeps the scene graph alone; animations that the file lists beside it are dropped.
 */
const load = async (file: string) => (await new GLTFLoader().loadAsync(file)).scene;

/** The factory's gun with what `parts` lists: suppressor,holo,drum,light. Lamps and lasers shine. */
async function chosenParts(kind: string): Promise<Selection> {
  const offer = GUN_OPTS.get(kind);
  if (!offer) throw new Error(`${kind} takes no parts`);
  // Starts from the factory's choice, so slots that `parts` doesn't mention keep what the factory
  // put there.
  const sel = factoryChoice(offer);
  for (const id of new URLSearchParams(location.search).get('parts')?.split(',') ?? []) {
    // The address names only parts, not slots: the first slot in the order of MSLOTS that offers
    // the id gets it. Of two ids for the same slot the later one wins.
    const slot = MSLOTS.find((slot) => offer[slot]?.includes(id));
    if (!slot) throw new Error(`${kind} doesn't take ${id}`);
    sel[slot] = id;
  }
  // Awaited here, so that callers can mount the chosen parts straight away.
  await loadOptics();
  return sel;
}

function switchOn(): void {
  lightLamps(true);
  lightWindows(0xff3018);
}

async function takePistol(vm: Viewmodel): Promise<InHand> {
  vm.setWeapon(await load('models/Varnet.glb'));
  const sel = await chosenParts('pistol');
  // Read after setWeapon, which gives the view its model. Without parts nothing is mounted, and
  // `step` leaves the reticle alone.
  const mount = vm.parts && mountPistol(vm, vm.parts, null, sel);
  if (vm.parts) paintPistol(vm.parts, sel);
  switchOn();
  return {
    fire: (last) => vm.fire(last),
    reload: () => vm.startReload({ duration: S.weapon.reloadTime }),
    inspect: () => {
      vm.inspect = true;
    },
    // Only the reticle is left to do: handsOn has already updated the view model, which draws the
    // pistol, in the same step.
    step() {
      if (mount) aimPistolReticle(vm, mount);
    },
  };
}

/** With the weapon that drives it, so that its stages come when its sounds do. */
function longGun(kind: GunId): Take {
  // Nothing is loaded until the tool is taken up, so the table can name every gun at no cost.
  return async (vm) => {
    const view = new LongGunView(vm);
    const game = rangeHub();
    const weapon = new Weapon(game, view.adapter(kind), GUNS[kind]);
    const input = new Input(document.createElement('canvas')); // nobody presses anything
    // A model that can't be loaded, or a part that the gun doesn't take, ends in a warning and an
    // unfinished gun. The pistol has no such net: there the same error reaches the caller.
    try {
      const model = buildGlbGun(kind, await load(GLB_GUNS[kind].file));
      view.setModel(kind, model);
      const sel = await chosenParts(kind);
      mountLongGun(kind, model, sel);
      paintLongGun(kind, model, sel);
      switchOn();
    } catch (error) {
      console.warn(kind, error);
    }
    // From here on the launcher has the trigger: the weapon made above is no longer stepped, only
    // its view is.
    if (new URLSearchParams(location.search).get('under') === 'gl') return underBarrel(kind, view, game);
    return {
      fire: () => weapon.fire(game.camera),
      reload: () => weapon.startReload(),
      inspect: () => {
        view.inspect = true;
      },
      step(dt, player, away) {
        // The weapon moves on first, then the view shows its new state, and the reticles are aimed
        // last, at a gun that is already in its place.
        weapon.update(dt, input, game.camera, !away);
        view.update(dt, away ? 'none' : kind, player, 0, 0);
        view.aimReticles();
      },
    };
  };
}

/** The rifle's launcher, in use. */
function underBarrel(kind: GunId, view: LongGunView, game: Game): InHand {
  const model = view.models.get(kind);
  // Undefined when the gun has no model as well as when no launcher fits it, so the error below
  // covers both.
  const parts = model && buildUGL(kind, model.userData);
  if (!parts) throw new Error(`No launcher fits under ${kind}`);
  model.add(...parts);
  const ugl = new UnderBarrel(game);
  const glOf = () => true;
  // The launcher holds the same game object, so it sees these fields although they are added after
  // its construction. They have to be there before `toggle`. `glOf` says yes whichever gun it is
  // asked about.
  Object.assign(game, { tool: kind, longGuns: view, mods: { glOf } });
  view.ugl = ugl;
  ugl.toggle();
  const input = new Press(document.createElement('canvas'));
  return {
    fire: () => {
      // The click waits in `input` until the next `step`, where the launcher asks for it.
      input.button = 0;
    },
    reload: () => {
      ugl.startReload(kind);
    },
    inspect() {},
    perform(act) {
      if (act === 'rifle') ugl.mode = false;
      if (act === 'swap') ugl.cycleAmmo(kind);
    },
    step(dt, player, away) {
      ugl.update(dt, input, game.camera, !away, away ? 'none' : kind);
      view.update(dt, away ? 'none' : kind, player, 0, 0);
    },
  };
}

/**
 * Mouse buttons as the DOM numbers them: 0 is the left one, 2 the right one. An act that isn't
 * listed becomes -1, which presses nothing.
 */
const BUTTON: Readonly<Record<string, number>> = { slash: 0, stab: 2, chop: 0, swing: 0, poke: 2 };

/** Presses a button once. */
class Press extends Input {
  /**
   * -1 while none is waiting to be pressed.
   */
  button = -1;

  /**
   * Stands for the right button held down. The rocket launcher and the taser set it anew at every
   * step from `adsBlend`.
   */
  aims = false;

  override mouseDown(button: number): boolean {
    return button === 2 && this.aims;
  }

  override mouseJustPressed(button: number): boolean {
    // The first matching question uses the press up. With `button` at 0, asking for 2 gives false
    // and leaves it waiting; asking for 0 gives true, and asking for 0 again gives false.
    const pressed = button === this.button;
    if (pressed) this.button = -1;
    return pressed;
  }
}

/** What ToolModels draws. */
function handTool(tool: string): Take {
  return async (vm) => {
    const game = rangeHub();
    const models = new ToolModels(vm);
    const knife = new Knife(game);
    const axe = game.axeMelee;
    const input = new Press(document.createElement('canvas'));
    // Only this one is updated, but the models want both the knife and the axe at every update, so
    // both exist whatever the tool is.
    const blade = tool === 'axe' ? axe : knife;
    // The flamer alone needs a model from a file here, and it has to be set before the first step.
    if (tool === 'flamer') models.setFlamerModel(buildGlbGun('firegun', await load(GLB_GUNS.firegun.file)));
    let holding = false;
    let firing = false;
    let turning = 0; // rad/s
    models.dragMode = new URLSearchParams(location.search).get('mode') ?? 'grab';
    return {
      fire: () => models.throwAnim(false),
      reload: () => {
        // Counted down in `step` and stopped at 0, which takes 120 steps of 1/60 s.
        models.flamerReload = 2;
      },
      inspect() {},
      perform(act) {
        // Each act replaces the one before: a stab after a hold sets button 2 and ends both
        // holding and spraying.
        input.button = BUTTON[act] ?? -1;
        holding = act === 'hold';
        firing = act === 'spray';
        if (act === 'hold') models.dragHold = true;
        if (act === 'throw') models.throwAnim(false);
        // Goes on once begun, since no act sets it back; a full turn takes about 2.5 s.
        if (act === 'turn') turning = 2.5;
      },
      step(dt, { stride }, away) {
        const { player } = game;
        Object.assign(player, { stride });
        player.yaw += turning * dt;
        models.flamerReload = Math.max(0, models.flamerReload - dt);
        // Before the models, which are handed the blade and so show this step's stroke.
        blade.update(dt, input, game.camera, !away);
        models.update(dt, away ? 'none' : tool, player, 0, 0, holding, firing, knife, axe);
      },
    };
  };
}

/** `use`: in the middle of it. */
function medical(tool: string): Take {
  return async (vm) => {
    const items = new HeldItems(vm.scene);
    // Below 0 it is not in use. Fire and the act `use` both set it to 0, from where `step` counts
    // up, so a second call starts the use again from the beginning.
    let useT = -1; // s
    return {
      fire: () => {
        useT = 0;
      },
      reload() {},
      inspect() {},
      perform(act) {
        if (act === 'use') useT = 0;
      },
      step(dt, { speedRatio }, away) {
        if (useT >= 0) useT += dt;
        // While away the item is 'none', but the time of use runs on.
        items.update(dt, away ? 'none' : tool, { speedRatio, onGround: true }, useT);
      },
    };
  };
}

async function takeBat(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  const melee = new Melee(game, vm);
  const input = new Press(document.createElement('canvas'));
  return {
    fire: () => {
      input.button = 0;
    },
    reload() {},
    inspect() {},
    perform(act) {
      // A swing becomes the left button and a poke the right one; the next `step` hands it to
      // Melee.
      input.button = BUTTON[act] ?? -1;
    },
    step(dt, { stride }, away) {
      Object.assign(game.player, { stride });
      // Being away is told in two ways: the fight gets a false flag beside the tool's name, the
      // view gets 'none' as the tool.
      melee.update(dt, input, game.camera, !away, 'bat');
      melee.updateView(dt, away ? 'none' : 'bat', game.player);
    },
  };
}

async function takeFists(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  const melee = new Melee(game, vm);
  const input = new Press(document.createElement('canvas'));
  // Unlike the bat, this one returns its Melee: handsOn sets it on the body's game, and the
  // player's hands follow these fists.
  return {
    melee,
    fire: () => {
      input.button = 0;
    },
    reload() {},
    inspect() {},
    step(dt, { stride }, away) {
      Object.assign(game.player, { stride });
      melee.update(dt, input, game.camera, !away, 'fists');
      melee.updateView(dt, away ? 'none' : 'fists', game.player);
    },
  };
}

async function takeExtinguisher(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  // Extinguishers is given no view model of its own, so it has to find this one on the game before
  // it is constructed.
  game.vm = vm;
  const cans = new Extinguishers(game);
  return {
    fire() {},
    reload() {},
    inspect() {},
    step(dt, _, away) {
      cans.updateView(dt, away ? 'none' : 'extinguisher', game.player);
    },
  };
}

async function takeRocket(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  const rl = new URLSearchParams(location.search).get('type') ?? 'normal';
  // The cast hides that only `rl` is there; any other field that is read from these mods is
  // undefined.
  game.mods = { rl } as GunMods;
  const launcher = new Launcher(game, vm);
  launcher.setModel(buildGlbGun('rocket', await load(GLB_GUNS.rocket.file)));
  const input = new Press(document.createElement('canvas'));
  return {
    fire: () => {
      input.button = 0;
    },
    reload: () => {
      // Emptied first, so that there is something to reload even if nothing has been fired.
      launcher.loaded = false;
      launcher.startReload();
    },
    inspect() {},
    step(dt, { stride, sprintK, adsBlend }, away) {
      // Any blend above 0 counts as aiming, so the button is down from the first moment of raising
      // the sight.
      input.aims = adsBlend > 0;
      Object.assign(game.player, { stride, sprintK });
      launcher.update(dt, input, game.camera, !away);
      launcher.updateView(dt, away ? 'none' : 'rocket', game.player, 0, 0);
    },
  };
}

async function takeItemGun(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  const il = new URLSearchParams(location.search).get('type') ?? 'vehicle';
  // Kept in a variable because `inspect` opens it later; the game holds the same object and sees
  // the change.
  const mods = { il, open: false, kind: 'itemgun' } as GunMods;
  game.mods = mods;
  const gun = new ItemGun(game, vm, () => {});
  gun.setModel(buildGlbGun('itemgun', await load(GLB_GUNS.itemgun.file)));
  return {
    // Nothing is launched: the view is only given a kick. It is added to the speed, so quick shots
    // add up.
    fire: () => {
      gun.last = 'vehicle';
      gun.view.kick.speed += 5;
    },
    reload() {},
    inspect: () => {
      mods.open = true;
    },
    step(dt, { stride, sprintK, adsBlend }, away) {
      Object.assign(game.player, { stride, sprintK, adsBlend });
      gun.updateView(dt, away ? 'none' : 'itemgun', game.player, 0, 0, game.camera);
    },
  };
}

/** `kind`: kamikaze, bomber, rifle or fpv. Inspected it turns before the eyes. */
async function takeDrone(vm: Viewmodel): Promise<InHand> {
  const drone = new DroneTool(rangeHub(), vm);
  // Without `kind` in the address it is the kamikaze.
  drone.setKind(new URLSearchParams(location.search).get('kind') ?? 'kamikaze');
  return {
    fire: () => {
      drone.cool = 1;
    },
    reload() {},
    inspect: () => {
      drone.modOpen = true;
    },
    step(dt, { stride }, away) {
      Object.assign(drone.game.player, { stride });
      drone.updateView(dt, away ? 'none' : 'drone', drone.game.player);
    },
  };
}

async function takeTaser(vm: Viewmodel): Promise<InHand> {
  const game = rangeHub();
  const taser = new Taser(game, vm);
  taser.setModel(buildGlbGun('taser', await load(GLB_GUNS.taser.file)));
  const input = new Press(document.createElement('canvas'));
  let held = false;
  // Replaces the method of Press on this one object, because the taser's trigger can be held as
  // well as clicked. Button 0 answers with `held`, every other button with `aims`.
  input.mouseDown = (button) => (button === 0 ? held : input.aims);
  const key = { code: '' };
  // A key pressed once, in the way of Press: the first question that matches clears it.
  input.justPressed = (code) => {
    const pressed = code === key.code;
    if (pressed) key.code = '';
    return pressed;
  };
  return {
    fire: () => {
      input.button = 0;
      held = true;
    },
    reload: () => {
      // The trigger is let go before the key is pressed; otherwise it would still be held during
      // the reload.
      held = false;
      key.code = 'KeyR';
    },
    inspect() {},
    perform(act) {
      // Any other act is ignored. For an arc the cartridge goes first, in the state and in the
      // view, and only then is the trigger pressed and held.
      if (act !== 'arc') return;
      taser.cart = 'none'; // its electrodes are bare
      taser.view.eject();
      input.button = 0;
      held = true;
    },
    step(dt, { stride, sprintK, adsBlend }, away) {
      input.aims = adsBlend > 0;
      Object.assign(game.player, { stride, sprintK });
      // State first, view last, so that the picture shows what this step has changed.
      taser.update(dt, dt, input, game.camera, !away);
      taser.step(dt);
      taser.updateView(dt, away ? 'none' : 'taser', game.player, 0, 0, game.camera);
    },
  };
}
