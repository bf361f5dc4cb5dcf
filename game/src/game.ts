// game.ts: the hub. It names every system of the running game, so that they find each other here
// instead of importing one another. Types only: no system may pull in another through this file.

import type { Object3D, PerspectiveCamera, Vector3, WebGLRenderer } from 'three';
import type { Extinguishers } from './aid/fire/extinguishers';
import type { FirstAid } from './aid/first-aid';
import type { Airbus } from './airliner/airliner';
import type { BackroomsRun } from './backrooms/run';
import type { Animal, AnimalKind } from './body/animal/animal';
import type { LooseHats } from './body/armor/loose-hats';
import type { VrmLib } from './body/avatar/library';
import type { VrmEntry } from './body/avatar/store';
import type { Creature } from './body/creature/creature';
import type { ShotFx } from './body/creature/shots';
import type { Human } from './body/human/human';
import type { Outfit } from './body/human/outfit';
import type { Grips } from './body/motion/grips';
import type { SkinBone } from './body/shape/body-def';
import type { Car } from './cars/car';
import type { startBurn, vehExtinguish, vehFlame } from './cars/fire/ignition';
import type { rayVehicles } from './cars/ray-vehicles';
import type { Input } from './core/input';
import type { Doors } from './doors/doors';
import type { Factions } from './factions/factions';
import type { Audio } from './fx/audio/audio';
import type { BloodFX } from './fx/blood/blood-fx';
import type { BodycamPost } from './fx/bodycam/bodycam-post';
import type { Censor } from './fx/censor/censor';
import type { Effects } from './fx/effects';
import type { Excreta } from './fx/excreta/excreta';
import type { FireFX } from './fx/fire/fire-fx';
import type { Flies } from './fx/flies/flies';
import type { FuelPuddles } from './fx/fuel/fuel-puddles';
import type { HeatHaze } from './fx/haze/heat-haze';
import type { Oil } from './fx/oil/oil';
import type { Shards } from './fx/splinters';
import type { Water } from './fx/water/water';
import type { XRay } from './fx/x-ray/x-ray';
import type { DragTool } from './handling/drag-tool';
import type { Mop } from './handling/mop';
import type { Restraints } from './handling/restraints';
import type { Ropes } from './handling/rope/ropes';
import type { SpawnTool } from './handling/spawn/spawn-tool';
import type { DailyFx } from './modifiers/daily/daily-fx';
import type { FunFx } from './modifiers/fun-fx';
import type { PlayerBody } from './player/body/player-body';
import type { ChipCtl } from './player/chip/chip';
import type { FreeCam } from './player/free-cam';
import type { Interact, InteractEntry } from './player/interact';
import type { Player } from './player/player';
import type { SitDown } from './player/seats';
import type { TrailerCam } from './player/trailer-cam';
import type * as ports from './ports';
import type { BombSite } from './rigs/bomb-site';
import type { Containers } from './rigs/containers/containers';
import type { Crane } from './rigs/crane/crane';
import type { Skeet } from './rigs/skeet/skeet';
import type { Train } from './rigs/train';
import type { WaterCooler } from './rigs/water-cooler';
import type { Windmill } from './rigs/windmill';
import type { WreckingBall } from './rigs/wrecking-ball';
import type { PlayerTarget } from './scenarios/player-target';
import type { Sharks } from './sharks/sharks';
import type { CarMods } from './ui/car-mods/car-mods';
import type { Changelog } from './ui/changelog';
import type { DamageFeed } from './ui/damage-feed';
import type { DebugMenu } from './ui/debug-menu/debug-menu';
import type { GunMenu } from './ui/gun-menu';
import type { HUD } from './ui/hud';
import type { MainMenu } from './ui/main-menu/main-menu';
import type { PauseMenu } from './ui/pause-menu/pause-menu';
import type { SettingsPanel } from './ui/settings/settings-panel';
import type { Terminal } from './ui/terminal/terminal';
import type { TouchControls } from './ui/touch/touch-controls';
import type { WeaponWheel } from './ui/wheel/weapon-wheel';
import type { XRayPanel } from './ui/x-ray/panel';
import type { Flashlight } from './weapons/attachments/flashlight';
import type { GunMods } from './weapons/attachments/gun-mods';
import type { Laser } from './weapons/attachments/laser';
import type { Bullets } from './weapons/bullets/bullets';
import type { GunKind } from './weapons/carried/gun-table';
import type { NpcWeapon } from './weapons/carried/record';
import type { DroneTool } from './weapons/drone/drone';
import type { Flamer } from './weapons/flamethrower';
import type { ToolModels } from './weapons/hand-models/tool-models';
import type { ItemGun } from './weapons/item-gun/item-gun';
import type { LongGunView } from './weapons/long-guns/long-gun-view';
import type { Knife } from './weapons/melee/knife';
import type { Melee } from './weapons/melee/melee';
import type { ModMelee } from './weapons/mod-melee/mod-melee';
import type { Launcher } from './weapons/rocket/launcher';
import type { ScopePip } from './weapons/scope/scope-pip';
import type { Sniper } from './weapons/scope/sniper';
import type { Taser } from './weapons/taser/taser';
import type { GrenadeTool } from './weapons/thrown/grenade-tool';
import type { UnderBarrel } from './weapons/under-barrel/under-barrel';
import type { Viewmodel } from './weapons/viewmodel';
import type { Weapon } from './weapons/weapon';
import type { Point } from './world/course';
import type { Nav } from './world/nav';
import type { World } from './world/world';

/** Heavy work put off to a later frame. Amputations (`cut`) run before everything else. None shares a frame with one `alone`. */
export type Job = (() => void) & { cut?: boolean; alone?: boolean };

/** Who places a person: the player's avatars are marked for these. */
export type PopRole = 'map' | 'cqb' | 'traffic';

/** What was drawn for a person, so that a scenario can be played again with the same people. */
export interface PopPin {
  done?: boolean;
  id?: number; // decides what they wear
  vrm?: string | null; // avatar
  female?: boolean;
}

export interface PhotoReq {
  cam: PerspectiveCamera;
  show?: Object3D[]; // visible in this photo only
  fn(canvas: HTMLCanvasElement): void;
}

export interface ArmsHit {
  t: number; // m along the ray
  h: Creature;
  W: NpcWeapon;
  s: number; // 0 butt .. 1 muzzle
}

/** A blow against the player, where somebody plays the player as a target. */
export interface PlayerHitEvent {
  kind: 'bullet' | 'blast' | 'burn' | 'blunt' | 'stab';
  p?: Vector3;
  dir?: Vector3;
  E?: number; // J, bullets
  ap?: boolean; // armour-piercing
  less?: number; // damage cap of less-lethal rounds
  dmg?: number; // blasts and burns
  v?: number; // m/s, blunt blows
}

/** An empty record is a hand grenade. */
export interface ExplodeOpts {
  tnt?: number; // kg; 0.25
  pushK?: number; // x the push on bodies; 1
  frags?: number; // 350
  fragV?: number; // m/s; 1400
  fragK?: number; // x penetration; 1
  fragMass?: number; // kg; 0.0003
  fragDecay?: number; // m in which their speed falls to 1 / e; 6.5
  fragCap?: number; // hits worked out for each body; 18
  fragBleed?: number; // x bleeding and damage inside; 1
  rubber?: number; // balls
  rubberV?: number; // m/s; 200
  self?: Creature; // who wears what goes off
  noCar?: Car; // not told of it
}

export interface ScenarioLike {
  readonly begun?: boolean;
  hp?: number; // what the player has left
  begin(): void;
  update(dt: number, simDt: number, input: Input, showUI: boolean): void;
  /** An officer calls out. */
  say?(h: Human, what: 'taser' | 'staydown'): void;
  /** An officer has pulled somebody out of a car, */
  onExtracted?(h: Human, by: Human): void;
  /** and restrained somebody. */
  onCuffed?(h: Human, by?: Human): void;
  /** For scripts: does all that its end waits for. */
  secure?(): void;
  /** Likewise: begins a traffic stop with a given event, at a given stage. */
  rehearse?(event: string, stage?: string): void;
}

/**
 * Systems are built once, in the order written here, by main/systems.ts, main/map-objects.ts and main/menus.ts; a
 * constructor reads only what stands above it. A question mark, or null, means that a map or a test may lack it.
 */
export class Game {
  // The page
  renderer!: WebGLRenderer;
  world!: World;
  camera!: PerspectiveCamera;
  input!: Input;

  // Player, world and bodies
  player!: Player;
  blood!: BloodFX;
  water!: Water; // after the blood, whose picture of the bare world it reflects
  oil!: Oil;
  effects!: Effects;
  shards!: Shards;
  haze!: HeatHaze;
  xray!: XRay;
  nav!: Nav;
  censor?: Censor;
  excreta!: Excreta;
  xrayPanel!: XRayPanel;
  bodycamPost!: BodycamPost;
  drag!: DragTool;
  restraints!: Restraints;
  ropes!: Ropes;
  mop!: Mop;
  factions!: Factions;
  flies!: Flies;
  audio!: Audio;

  // What the player holds
  vm!: Viewmodel;
  weapon!: Weapon; // the pistol
  bullets!: Bullets;
  fire!: FireFX;
  fuel!: FuelPuddles; // on the ground
  grenades!: GrenadeTool;
  chip!: ChipCtl;
  hats!: LooseHats; // knocked off heads
  firstAid!: FirstAid;
  ext!: Extinguishers;
  flamer!: Flamer;
  knife!: Knife;
  axeMelee!: Knife; // the throwing axe, while it chops
  viewTool!: ToolModels;
  drone!: DroneTool; // before the long guns, one of which it may carry
  longGuns!: LongGunView;
  readonly _npcGuns = new Map<GunKind, Weapon>(); // through which other people fire
  guns = new Map<string, Weapon>(); // pistol, ak, shotgun, barrett, uzi, revolver, ar, mp5, then mods
  flashlight!: Flashlight; // before `mods`: saved attachments need it at once
  laser!: Laser;
  ugl!: UnderBarrel;
  mods!: GunMods;
  sniper!: Sniper;
  scopePip!: ScopePip;
  melee!: Melee;
  modMelee!: ModMelee;
  taser!: Taser;
  launcher!: Launcher;
  itemGun!: ItemGun;
  trailer?: TrailerCam;
  freecam!: FreeCam;
  playerBody?: PlayerBody;
  hud!: HUD;
  gunMenu!: GunMenu;
  damageFeed!: DamageFeed;
  interact!: Interact;

  // Map objects: null on maps without one.
  sitdown!: SitDown;
  windmill: Windmill | null = null;
  pendulum: WreckingBall | null = null; // the wrecking ball
  train: Train | null = null;
  cars: Car[] = []; // the same array as world.cars
  bareCars: Car[] | null = null; // while the page opens: their bodies follow the first picture
  carMods?: CarMods;
  skeet: Skeet | null = null;
  plane: Airbus | null = null;
  backrooms: BackroomsRun | null = null;
  machines: ports.MachinePort[] = []; // windmill, pendulum, train, skeet, plane, backrooms, seats
  containers: Containers | null = null;
  shark: Sharks | null = null;
  cooler: WaterCooler | null = null;
  bombSite: BombSite | null = null;
  crane: Crane | null = null;
  doors: Doors | null = null; // after the cars, whose glass it takes in

  // Late systems and menus
  grips!: Grips;
  scenario: ScenarioLike | null = null;
  wheel!: WeaponWheel;
  spawner!: SpawnTool;
  vrmLib?: VrmLib;
  settingsPanel!: SettingsPanel;
  changelog!: Changelog;
  mainMenu!: MainMenu;
  debugMenu?: DebugMenu;
  pauseMenu!: PauseMenu;
  terminal?: Terminal;
  funfx?: FunFx;
  daily?: DailyFx;
  touch?: TouchControls; // where there is a page

  // Hooks: null until their owner installs them.
  armsRay:
    | ((
        g: Game,
        o: Vector3,
        d: Vector3,
        maxT: number,
        skip?: Set<Creature> | null,
        self?: NpcWeapon | null,
      ) => ArmsHit | null)
    | null = null;
  armsShot:
    | ((hit: ArmsHit, p: Vector3, d: Vector3, momentum: number, by: Creature | undefined) => boolean)
    | null = null;
  armsBlast: ((g: Game, center: Vector3, OP: (d: number) => number) => void) | null = null; // kPa at d m
  armsHit: ((h: Creature) => void) | null = null;
  armsKnock: ((h: Creature, J: Vector3) => boolean) | null = null; // out of the hand, with J N s
  playerHit: ((e: PlayerHitEvent) => void) | null = null;
  playerTarget: PlayerTarget | null = null;
  rayVehicles?: typeof rayVehicles;
  startBurn?: typeof startBurn; // sets a vehicle on fire
  vehFlame?: typeof vehFlame;
  vehExtinguish?: typeof vehExtinguish;
  later: Job[] = []; // run while world time runs, at least one and up to 5 ms a frame
  snapReq: PhotoReq | null = null;
  snapReqNext: (() => void) | null = null;
  onSubstep: ((h: number) => void) | null = null; // an outside force, for automation

  // Methods of the main module.
  onGunshot!: (pos: Vector3, loud?: number, by?: Creature) => void; // heard up to 60 m x loud
  onHumanHit!: (c: Creature, fx?: ShotFx) => void;
  /** Without x at a random spot. */
  spawn!: (x?: number, z?: number, heading?: number, y?: number, outfit?: Outfit | null) => Human;
  /** Somebody with a number of their own. */
  spawnAs!: (id: number, x: number, z: number, heading: number, y: number) => Human;
  spawnPop!: (
    role: PopRole | null,
    x?: number,
    z?: number,
    heading?: number,
    y?: number,
    outfit?: Outfit | null,
    pin?: PopPin | null,
  ) => Human;
  /** The person whom the player has designed; an ordinary one where there is none. */
  spawnYoxi!: (x: number, z: number, heading: number, y?: number) => Human;
  spawnAnimal!: (kind: AnimalKind, x?: number, z?: number, heading?: number, y?: number) => Animal;
  spawnCourse!: () => void;
  remove!: (c: Creature) => void;
  /** Takes a body out of all systems, but leaves it in the picture: who asks for it disposes of it. */
  detach!: (c: Creature) => void;
  clearHumans!: () => void;
  cleanUp!: () => void; // what shots and fires have left
  clearScene!: () => void;
  resetScene!: () => void;
  resetCourse!: () => void;
  /** On foot and at rest there, whatever carried the player before. */
  placePlayer!: (at: Point, yaw: number) => void;
  enterCar!: (car: Car) => void;
  exitCar!: () => void;
  leaveCar!: InteractEntry; // offered to a driver who looks at nothing else
  leaveCrane!: InteractEntry;
  enterCrane!: (crane: Crane) => void;
  exitCrane!: () => void;
  addItemGun!: () => void; // to the wheel
  /** Asks for an avatar's file, null when it was none. Browsers allow it only while a click or key is handled. */
  pickVRM!: (onDone?: (avatar: VrmEntry | null) => void) => void;
  /** Leaves for the game's page with that query, behind the loading page's cover unless told otherwise. */
  openPage!: (query: string, covered?: boolean) => void;
  toggleFreeCam!: () => void; // from a menu
  quickFreeCam!: () => void; // from play
  toggleAcc!: () => boolean; // the held gun's light, else its laser
  accHold!: () => void; // the laser's next colour, else the light
  explode!: (pos: Vector3, opts?: ExplodeOpts) => void;
  statsText!: () => string;
  debugShootBone!: (c: Creature, bone: SkinBone, lx?: number, ly?: number, lz?: number) => void;

  // State
  SPAWN0!: Readonly<Point & { yaw: number }>; // where the player first stood, and stands again after the main menu
  readonly creatures: Creature[] = []; // one array for the life of the page, emptied in place
  courseBodies: Creature[] = []; // whom `spawnCourse` placed last; some may be gone
  _id = 0; // next creature id
  readonly _burnN = { t: Number.NEGATIVE_INFINITY, n: 0 }; // burning vehicles, as counted at that world time
  tool = 'pistol';
  gunTools = new Set<string>();
  focus: Creature | null = null; // under the crosshair
  lastTouched: Creature | null = null;
  simTime = 0; // s of world time, never reset
  physAlpha = 1; // 0..1: where between two substeps the frame is drawn
  blind = 0; // s of white-out left
  freeze = { on: false, k: 0, shown: 0 };
  live = false; // the world moves
  started = false; // play has begun: a click or a key takes the pointer
  noHands = false; // no held model is drawn
  playerDown = false;
  safeZone = false;
  accDown = false;
  bodycamOn = false;
  physMs = 0; // moving averages, ms
  stepMs = 0;
  bloodMs = 0;
}
