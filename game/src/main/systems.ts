// systems.ts: builds the game's systems in the order of the hub, and links those that know only what they use.

import type { PerspectiveCamera, Vector3, WebGLRenderer } from 'three';
import { Extinguishers } from '../aid/fire/extinguishers';
import { FirstAid } from '../aid/first-aid';
import { LooseHats } from '../body/armor/loose-hats';
import { Grips } from '../body/motion/grips';
import { makeSpare } from '../cars/spare';
import { DynRes } from '../core/dynamic-resolution';
import { Input } from '../core/input';
import { applyPrefs, touchOn } from '../core/prefs';
import { Factions } from '../factions/factions';
import { Audio } from '../fx/audio/audio';
import { BloodFX } from '../fx/blood/blood-fx';
import { BodycamPost } from '../fx/bodycam/bodycam-post';
import { Censor } from '../fx/censor/censor';
import { Effects } from '../fx/effects';
import { Excreta } from '../fx/excreta/excreta';
import { FireFX } from '../fx/fire/fire-fx';
import { Flies } from '../fx/flies/flies';
import { FuelPuddles } from '../fx/fuel/fuel-puddles';
import { HeatHaze } from '../fx/haze/heat-haze';
import { Oil } from '../fx/oil/oil';
import { Shards } from '../fx/splinters';
import { Water } from '../fx/water/water';
import { XRay } from '../fx/x-ray/x-ray';
import type { Game } from '../game';
import { DragTool } from '../handling/drag-tool';
import { Mop } from '../handling/mop';
import { Restraints } from '../handling/restraints';
import { Ropes } from '../handling/rope/ropes';
import { SpawnTool } from '../handling/spawn/spawn-tool';
import { PlayerBody } from '../player/body/player-body';
import { ChipCtl } from '../player/chip/chip';
import { FreeCam } from '../player/free-cam';
import { Interact } from '../player/interact';
import { Player } from '../player/player';
import { TrailerCam } from '../player/trailer-cam';
import { createScenario } from '../scenarios/create';
import { ChipOverlays } from '../ui/chip-screen';
import { DamageFeed } from '../ui/damage-feed';
import { GunMenu } from '../ui/gun-menu';
import { HUD } from '../ui/hud';
import { TeamPanel } from '../ui/team-panel';
import { WeaponWheel } from '../ui/wheel/weapon-wheel';
import { XRayPanel } from '../ui/x-ray/panel';
import { Flashlight } from '../weapons/attachments/flashlight';
import { GunMods } from '../weapons/attachments/gun-mods';
import { Laser } from '../weapons/attachments/laser';
import { explode } from '../weapons/blast/explosion';
import { Bullets } from '../weapons/bullets/bullets';
import { charmModel } from '../weapons/carried/charms';
import { DroneTool } from '../weapons/drone/drone';
import { Flamer } from '../weapons/flamethrower';
import { ToolModels } from '../weapons/hand-models/tool-models';
import { ItemGun } from '../weapons/item-gun/item-gun';
import { LongGunView } from '../weapons/long-guns/long-gun-view';
import { AXE, Knife } from '../weapons/melee/knife';
import { Melee } from '../weapons/melee/melee';
import { ModMelee } from '../weapons/mod-melee/mod-melee';
import { GUNS } from '../weapons/profiles';
import { Launcher } from '../weapons/rocket/launcher';
import { ScopePip } from '../weapons/scope/scope-pip';
import { Sniper } from '../weapons/scope/sniper';
import { seenThrough } from '../weapons/seen-through';
import { Taser } from '../weapons/taser/taser';
import { GrenadeTool } from '../weapons/thrown/grenade-tool';
import { GUN_TOOLS } from '../weapons/tools';
import { UnderBarrel } from '../weapons/under-barrel/under-barrel';
import { Viewmodel } from '../weapons/viewmodel';
import { Weapon } from '../weapons/weapon';
import { firstHit } from '../world/first-hit';
import { castsShadows } from '../world/lights';
import { customMap, giveUp } from '../world/maps/custom/map';
import type { GameMap } from '../world/maps/maps';
import { Nav } from '../world/nav';
import { World } from '../world/world';
import { createCamera, createRenderer, fitWindow, flags } from './page';

/** The picture, the world in it and the hands on the keys. Returns what keeps the picture fluent. */
export function buildPage(game: Game, map: GameMap): DynRes {
  // The order is fixed by what each needs: the world is built with the renderer, and the camera
  // takes its far distance from the world.
  game.renderer = createRenderer();
  game.world = buildWorld(game.renderer, map);
  game.camera = createCamera(game.world.far);
  // One function serves both the window's event and the dynamic resolution. It looks the game up
  // at each call, so it must not run before renderer, world and camera are set.
  const resize = () => fitWindow(game);
  const dynRes = new DynRes(resize);
  applyPreferences(game);
  resize();
  window.addEventListener('resize', resize);
  game.input = new Input(game.renderer.domElement);
  return dynRes;
}

/** A file that the player has brought along may still hold what nobody has thought of. */
function buildWorld(renderer: WebGLRenderer, map: GameMap): World {
  try {
    return new World(renderer, null, map);
  } catch (error) {
    // Only the player's own map may fail. An error in any other map is thrown on and stops the
    // start.
    if (map !== customMap) throw error;
    console.error(giveUp(error));
    // Without a map argument the world falls back to its default, so the game still opens.
    return new World(renderer);
  }
}

/** Again after every change of the settings. */
export function applyPreferences(game: Game): void {
  // Needs only world and renderer, so it can run before the other systems exist. Audio and touch
  // are left out as long as they are absent.
  const { world, renderer } = game;
  applyPrefs({
    resize: () => fitWindow(game),
    shadows(on) {
      // The wish alone doesn't decide: `castsShadows` also looks at the world.
      world.sun.castShadow = castsShadows(world, on);
    },
    quality: (q) => world.setQuality(q, renderer),
  });
  game.audio?.syncVolume(); // the first time there is none
  game.touch?.setEnabled(touchOn());
}

/**
 * Runs after `buildPage`, whose world, renderer and camera it hands out. A constructor that reads
 * another system from the game finds only those set above it, so moving a line can break one
 * further down. Links that would point downwards are set afterwards or wrapped in functions that
 * look the system up when called.
 */
export function buildSystems(game: Game): void {
  const { world, renderer, camera } = game;
  game.player = new Player(camera, world);
  game.blood = new BloodFX(world, renderer);
  // Taken once and shared by water, cartridge cases and the scene of the viewmodel. Null if the
  // blood surface has no such target.
  const reflections = game.blood.surf.envRT?.texture ?? null;
  game.water = new Water(world, reflections);
  game.blood.water = game.water;
  // The blood effects get only world and renderer, so this lends them a ray test against the rest
  // of the game. A door, a car or a machine as first hit screens; a ray that meets none of these
  // counts as open.
  game.blood.isScreened = (o, d, maxT) => {
    const { door, car, machine } = firstHit(game, o, d, maxT);
    return door || car !== null || machine !== null;
  };
  game.oil = new Oil(game);
  game.effects = new Effects(world);
  game.effects.cases.reflect(reflections);
  game.shards = new Shards(game);
  game.haze = new HeatHaze(game);
  game.xray = new XRay(world.scene);
  game.nav = new Nav(world);
  game.censor = new Censor(world.scene);
  game.excreta = new Excreta(world);
  // Excreta are made after the blood, hence a link set here and not a constructor argument.
  game.blood.excreta = game.excreta;
  game.xrayPanel = new XRayPanel(renderer);
  game.bodycamPost = new BodycamPost(renderer);
  game.drag = new DragTool(game);
  game.restraints = new Restraints(game);
  game.ropes = new Ropes(game);
  game.mop = new Mop(game);
  game.factions = new Factions(game, new TeamPanel());
  game.flies = new Flies(game);
  game.audio = new Audio();
  game.audio.world = world;
  // With `k` = 0.5 a step sounds at 0.4.
  game.player.onStep = (run, k) => game.audio.footstep(null, run, 0.8 * k); // quieter than others'
  game.effects.onTink = (...hit) => game.audio.tink(...hit);
  unlockOnGestures(game.audio);
  game.vm = new Viewmodel();
  game.vm.scene.environment = reflections;
  game.weapon = new Weapon(game, game.vm);
  // The same object as `game.weapon`, not a second pistol: both names share one state.
  game.guns.set('pistol', game.weapon);
  game.bullets = new Bullets(game);
  game.fire = new FireFX(game);
  game.fuel = new FuelPuddles(game);
  game.explode = (pos, opts) => explode(game, pos, opts);
  game.grenades = new GrenadeTool(game);
  game.chip = new ChipCtl(game, new ChipOverlays());
  game.hats = new LooseHats(game);
  game.firstAid = new FirstAid(game);
  game.ext = new Extinguishers(game);
  game.flamer = new Flamer(game);
  game.knife = new Knife(game);
  // The axe is a second `Knife` with other data, so the two keep separate state.
  game.axeMelee = new Knife(game, AXE);
  game.viewTool = new ToolModels(game.vm);
  // The drag tool is older than the tool models, so the wand is looked up at each call.
  game.drag.tipFn = (out, eye) => wandTip(game, out, eye);
  game.viewTool.charmOf = (kind) => charmModel(game, kind);
  game.drone = new DroneTool(game, game.vm);
  game.longGuns = new LongGunView(game.vm);
  // Each kind gets a `Weapon` of its own, which draws through an adapter of the long gun view
  // instead of the viewmodel itself. The view must therefore exist before this loop.
  for (const [kind, profile] of Object.entries(GUNS)) {
    game.guns.set(kind, new Weapon(game, game.longGuns.adapter(kind), profile));
  }
  game.flashlight = new Flashlight(game);
  game.laser = new Laser(game);
  game.ugl = new UnderBarrel(game);
  // The long gun view had to come first, for the adapters above, so it learns of the under-barrel
  // only now.
  game.longGuns.ugl = game.ugl;
  game.mods = new GunMods(game, game.vm, game.longGuns);
  game.sniper = new Sniper(game);
  game.scopePip = new ScopePip();
  game.melee = new Melee(game, game.vm);
  game.modMelee = new ModMelee(game, game.vm);
  game.taser = new Taser(game, game.vm);
  game.launcher = new Launcher(game, game.vm);
  game.itemGun = new ItemGun(game, game.vm, (looks, then) => makeSpare(game, looks, flags.test !== '', then));
  // The set itself and not a copy: a tool added later through either name counts for both.
  game.gunTools = GUN_TOOLS;
  game.trailer = new TrailerCam(game, camera);
  game.freecam = new FreeCam(game, camera);
  // The laser gets its turn only if the flashlight's `toggle` returns false, so one press never
  // switches both.
  game.toggleAcc = () => game.flashlight.toggle() || game.laser.toggle();
  game.accHold = () => {
    // Holding asks in the opposite order: laser first, and the flashlight only if there was
    // nothing to cycle.
    if (!game.laser.cycle()) game.flashlight.toggle();
  };
  game.playerBody = new PlayerBody(game, game.vm, flags.test !== '');
  game.hud = new HUD();
  game.gunMenu = new GunMenu();
  game.damageFeed = new DamageFeed();
  // `prepend` keeps the order of its arguments: the x-ray panel comes first, then the damage feed,
  // then what the column already held.
  game.hud.left.prepend(game.xrayPanel.el, game.damageFeed.el);
  game.interact = new Interact();
}

/** Where the world shows the wand's tip. False while it isn't in the hand. */
function wandTip({ viewTool, vm }: Game, out: Vector3, eye: PerspectiveCamera): boolean {
  // Visibility is asked first, so a hidden tool leaves `out` untouched. After false the caller
  // must not use `out`.
  if (!viewTool.visible || !viewTool.wand.tip(out)) return false;
  // The hands are drawn with a camera of their own, so the tip has to be carried over to the eye's
  // view. The length is read before the call, while `out` still holds the wand's own point.
  seenThrough(vm.camera, eye, out.length(), out);
  return true;
}

/** What needs the map's objects. */
export function buildLateSystems(game: Game): void {
  // Runs after `buildSystems`. Until then grips, scenario, wheel and spawner are missing, so code
  // that may run earlier has to check for them, as `enterCar` does with the spawner.
  game.grips = new Grips(game);
  game.scenario = createScenario(game, game.world.course);
  game.wheel = new WeaponWheel(game);
  game.addItemGun = () => game.wheel.addItemGun();
  // Called once right away, so that the wheel offers the item gun from the start.
  game.addItemGun();
  game.spawner = new SpawnTool(game);
}

/** Every time: a browser also falls silent while its page is hidden. */
function unlockOnGestures(audio: Audio): void {
  // One tap can raise several of these events, so `unlock` must bear being called repeatedly in a
  // row.
  for (const gesture of ['mousedown', 'keydown', 'touchend', 'pointerup']) {
    // `capture` on the window comes before handlers further down, which could otherwise stop the
    // event. `passive` promises not to cancel it, so scrolling needn't wait for this listener.
    window.addEventListener(gesture, () => audio.unlock(), { capture: true, passive: true });
  }
}
