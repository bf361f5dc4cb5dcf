// airliner.ts: the airliner in flight. It never moves: what moves is the sky outside, and all that is loose in it.
// The work stands in the rooms around this file.

import { type InstancedMesh, type LineSegments, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import { clamp, FRACTION } from '../core/maths';
import { Sprites } from '../fx/sprites';
import type { Game } from '../game';
import type { InteractPoint } from '../player/interact';
import type { MachinePort, MapHitTarget } from '../ports';
import type { Seat } from '../world/course';
import { Loose, type LooseItem } from '../world/loose/loose';
import type { AirlinerSpec, PassengerSeat, PilotSeat } from '../world/maps/airliner/model/records';
import { AB } from '../world/maps/airliner/outline';
import * as bins from './air/bins';
import * as breathing from './air/breathing';
import * as masks from './air/masks';
import * as boarding from './boarding';
import * as buttons from './cockpit/buttons';
import * as controls from './cockpit/controls';
import * as prompts from './cockpit/prompts';
import * as warnings from './cockpit/warnings';
import * as damage from './engines/damage';
import * as engines from './engines/engines';
import * as trail from './engines/trail';
import * as cracks from './fittings/cracks';
import * as hanging from './fittings/hanging';
import * as label from './fittings/label';
import { Overlay } from './fittings/overlay';
import * as panels from './fittings/panels';
import * as panes from './fittings/panes';
import * as flight from './flight/flight';
import * as sideStick from './flight/side-stick';
import * as belt from './forces/belt';
import * as forces from './forces/step';
import * as suction from './forces/suction';
import * as blast from './hits/blast';
import * as drag from './hits/drag';
import * as punch from './hits/punch';
import * as ray from './hits/ray';
import * as shot from './hits/shot';
import { aisleBetween, bin, opening, seatPassenger, seatPilot, standingPost } from './openings';
import * as fall from './outside/fall';
import * as flyers from './outside/flyers';
import * as ingestion from './outside/ingestion';
import * as thrown from './outside/thrown';
import { blowAstern } from './outside/wind';
import { fear } from './people/fear';
import * as pilots from './people/pilots';
import * as seats from './people/seats';
import * as wayBack from './people/way-back';
import * as player from './player';
import * as breach from './pressure/breach';
import * as cabin from './pressure/cabin';
import type {
  Bin,
  CabinDoor,
  CabinWindow,
  CockpitGlass,
  DoorPanel,
  Engine,
  FlightData,
  Flyer,
  Mask,
  Opening,
  Pane,
  PlaneGrab,
  PlaneHit,
  Post,
  PushButton,
  SideStick,
  TestCamera,
  ThrustLever,
} from './records';
import * as rehearse from './rehearse';
import * as reset from './reset';
import { blankData, tellScreens } from './screens/flight-data';
import { Screens } from './screens/screens';
import { cues, followShake } from './sounds/cues';
import { PlaneSounds } from './sounds/plane-sounds';
import { AirlinerState } from './state';
import * as lights from './visuals/lights';
import * as poses from './visuals/poses';
import * as scenery from './visuals/scenery';

const FLIGHT_STEP = 0.02; // s
const LONGEST = 0.1; // s of world time in one frame

export class Airbus extends AirlinerState implements MachinePort, MapHitTarget {
  readonly AB = AB;

  // What the model has, with a state of its own
  readonly windows: readonly CabinWindow[];
  readonly panesList: readonly Pane[]; // the windows, then the cockpit's glass
  readonly openings: readonly Opening[]; // these, then doors and emergency exits
  readonly bins: readonly Bin[];
  readonly seats: readonly PassengerSeat[];
  readonly pilotSeats: readonly PilotSeat[];
  readonly posts: readonly Post[]; // where pilots stand whose seat is taken
  readonly noseX: number; // m, outer face of the cockpit's glass
  readonly ckPos = new Vector3(12.9, 1.5, 0); // where the cockpit's sounds come from

  // The cockpit
  sticks: SideStick[] = [];
  levers: ThrustLever[] = [];
  buttons: PushButton[] = [];
  readonly screens: Screens;
  readonly st: FlightData = blankData(); // what they show

  // Fittings
  panes: InstancedMesh | null = null; // three layers of glass for each window
  cracks: InstancedMesh | null = null;
  _ncrack = 0; // ever made since the reset
  maskList: Mask[] = [];
  tubes: LineSegments | null = null;
  doorPanels: DoorPanel[] = [];
  readonly ov = new Overlay(); // over the player's view
  _maskI: InteractPoint | null = null; // moves to the mask that the player can take,
  _cartI: InteractPoint | null = null; // and to the trolley

  // Loose things, sounds, particles
  readonly loose: Loose;
  cart: LooseItem | null = null;
  readonly snd: PlaneSounds;
  readonly flame: Sprites;
  readonly smoke: Sprites;
  readonly gore: Sprites; // what an engine leaves of somebody
  readonly mist: Sprites;
  readonly flyers: Flyer[] = []; // outside

  // Kept by the parts that work them out, never reset
  readonly acc = new Vector3(); // m/s2 that everything aboard feels besides gravity
  leafRec = FRACTION; // s that the recovery from a stall has been held
  _simAcc = FRACTION; // s of substeps since the last frame
  _pullOn = false; // air or things are pulled out somewhere
  _shakeA = FRACTION; // m/s2, `acc` as the hull's rattle follows it
  _homeT = FRACTION; // s until people next look for their seats
  pulseT: number | null = null; // s until a silenced warning sounds again
  _crc = false; // the master warning sounds
  _pullUp = false;
  _bankWarn = false;
  _overspeed = false;
  _nearMask: Mask | null = null;
  _flown: SideStick | null = null; // in the player's hand
  _runs = false; // world time does. At 144 frames/s or in slow motion not every frame has a substep
  _swallows = -1; // engine in which an explosive goes off right now
  private simTime = FRACTION; // s, the game's at the last frame
  _endTo = 'airbus'; // the map after the end
  _endFlash = false; // it began with a white flash
  _went = false; // has been left for it
  wentTo: string | null = null; // for automation, which stays
  debugCam: TestCamera | null = null;

  /** `pax`: passengers that the page asks for; 0 or NaN leaves it to the airline. */
  constructor(
    readonly game: Game,
    readonly spec: AirlinerSpec,
    readonly pax = 0,
  ) {
    super();
    const { world, audio, nav } = game;
    const { scene } = world;
    this.windows = spec.windows.map((o) => opening(o));
    const glass: CockpitGlass[] = spec.windshields.map((o) => opening(o));
    const doors: CabinDoor[] = [...spec.doors, ...spec.exits].map((o) => opening(o));
    this.panesList = [...this.windows, ...glass];
    this.openings = [...this.panesList, ...doors];
    this.bins = spec.bins.map(bin);
    this.loose = new Loose(game, spec.tpls);
    this.screens = new Screens(scene, spec.screens);
    this.snd = new PlaneSounds(audio);
    const floor = Number.NEGATIVE_INFINITY; // the engines hang below the cabin
    this.flame = new Sprites(scene, 600, 'flame', { floor });
    this.smoke = new Sprites(scene, 500, 'smoke', { floor });
    this.gore = new Sprites(scene, 200, 'smoke', { floor, tint: [5.2, 0.55, 0.5] });
    this.mist = new Sprites(scene, 360, 'mist', { floor });
    this.seats = spec.seats.map(seatPassenger);
    if (nav) {
      nav.off = true;
      nav.aisle = aisleBetween(this.seats);
    }
    this.pilotSeats = spec.pilotSeats.map(seatPilot);
    this.posts = this.pilotSeats.map(standingPost);
    const front = glass.filter(({ ax }) => ax === 'x').map(({ outer }) => outer);
    this.noseX = Math.max(AB.NOSE - 0.3, ...front);
    this._buildCockpit();
    this._buildWindows();
    this._buildCabin();
    this._buildDoors(doors);
    this._interact();
    this._initState();
    game.plane = this;
  }

  // ---- the flight of time

  /** Everybody and everything comes aboard. */
  populate(): void {
    boarding.populate(this);
  }

  /** After the people have left. */
  reset(): void {
    reset.reset(this);
  }

  step(h: number): void {
    forces.step(this, h);
  }

  /** Once a frame of dt s, also in a pause. */
  update(dt: number, eye: Vector3): void {
    const sdt = Math.min(LONGEST, this._simAcc);
    this._simAcc = 0;
    const passed = clamp(this.game.simTime - this.simTime, 0, LONGEST); // smooth in slow motion, too
    this._runs = passed > 0;
    this.simTime = this.game.simTime;
    this._playerFly(dt);
    if (sdt > 0) this.fly(sdt);
    if (passed > 0) {
      this._flyers(passed);
      this._outsideObjects(passed);
      blowAstern(this, passed);
    }
    this._player(dt, sdt);
    this._scenery(eye);
    this._visuals(dt, sdt);
    this._warnings(dt);
    this.loose.update();
    for (const pool of [this.flame, this.smoke, this.gore, this.mist]) pool.update(passed);
    this.sound(dt);
    rehearse.carryOn(this, dt);
  }

  private fly(sdt: number): void {
    this.time += sdt;
    for (let r = sdt; r > 1e-6; r -= FLIGHT_STEP) this._flight(Math.min(FLIGHT_STEP, r));
    this._engines(sdt);
    this._cabin(sdt);
    this._people(sdt);
    fear(this, sdt);
    this._pilots(sdt);
    this._homes(sdt);
    this._bins(sdt);
    this._masks(sdt);
  }

  /** A point that no drone comes back from. */
  outside({ x, y, z }: Vector3): boolean {
    if (Math.abs(z) > AB.SKIN + 0.05 || x > this.noseX + 0.1 || x < AB.X0 - 0.6) return true;
    return y < -1.5 || y > AB.CEIL + 1.2;
  }

  _initState(): void {
    reset.initState(this);
  }

  _placeLoose(): void {
    boarding.placeLoose(this);
  }

  // ---- fittings

  _buildWindows(): void {
    panes.buildWindows(this);
    cracks.buildCracks(this);
  }

  _buildCabin(): void {
    hanging.buildMasks(this);
  }

  _buildDoors(doors: readonly CabinDoor[]): void {
    panels.buildDoors(this, doors);
  }

  /** Lays out the windows' glass. */
  _paneSync(): void {
    panes.paneSync(this);
  }

  /** Where glass layer L (0 the inner one) lies along the opening's axis, m. */
  _layerC(o: Pane, L: number): number {
    return panes.layerC(o, L);
  }

  /** Marks a crack of `size` m on a layer. */
  _crack(o: Pane, L: number, p: Vector3, size = 0.12): void {
    cracks.crack(this, o, L, p, size);
  }

  _clearCracks(o: Opening): void {
    cracks.clearCracks(this, o);
  }

  /** How black the view is, and its edges, 0..1; `blur` in pixels. */
  _ovSet(black: number, vig: number, blur: number): void {
    this.ov.set(black, vig, blur);
  }

  // ---- the cockpit

  _buildCockpit(): void {
    controls.buildCockpit(this);
    label.drawLabel(this.spec.label, this.spec.labelTexts, this.buttons);
  }

  _interact(): void {
    prompts.addPrompts(this);
  }

  press(b: PushButton, who: 'player' | 'pilot'): void {
    buttons.press(this, b, who);
  }

  /** False when it can't be engaged. */
  apOn(): boolean {
    return controls.apOn(this);
  }

  /** `involuntary`: not by its button. */
  apOff(involuntary = true): void {
    controls.apOff(this, involuntary);
  }

  _warnings(dt: number): void {
    warnings.warnings(this, dt);
  }

  _ckDoorOpen(): boolean {
    return wayBack.cockpitDoorOpen(this);
  }

  // ---- the flight

  _flight(dt: number): void {
    flight.flight(this, dt);
  }

  _playerFly(dt: number): void {
    sideStick.playerFly(this, dt);
  }

  /** It meets the ground. */
  _crash(): void {
    flight.crash(this);
  }

  // ---- what everything aboard feels

  _belt(c: Creature, h: number): void {
    belt.holdInSeat(c, h);
  }

  /** Keeps a particle inside the broken windows `wins`. */
  _winStop(rag: Ragdoll, i: number, wins: readonly CabinWindow[]): void {
    belt.stopAtWindow(rag, i, wins);
  }

  /** Pull of the air at a point, m/s2. `k`: m2/kg of what it pulls; `fk`: how much it feels close to the hole. */
  _suckAt(x: number, y: number, z: number, out: Vector3, rhoC: number, k: number, fk = 1): Vector3 {
    return suction.suckAt(this, x, y, z, out, rhoC, k, fk);
  }

  _suckItem(p: Vector3, out: Vector3, it: LooseItem): boolean {
    return suction.suckItem(this, p, out, it);
  }

  _nearHole(x: number, y: number, z: number, r: number): boolean {
    return suction.nearHole(this, x, y, z, r);
  }

  // ---- engines

  _engines(dt: number): void {
    engines.engines(this, dt);
  }

  engHit(i: number, dmg: number, kind: 'bullet' | 'blast' | 'ingest' = 'bullet'): void {
    damage.engHit(this, i, dmg, kind);
  }

  /** It flames out. */
  _engFail(e: Engine): void {
    engines.engFail(this, e);
  }

  /** Somebody shuts it down. */
  _engCut(e: Engine, who: 'player' | 'pilot'): void {
    engines.engCut(this, e, who);
  }

  _engDestroy(e: Engine): void {
    damage.engDestroy(this, e);
  }

  _engFx(e: Engine, dt: number): void {
    trail.engFx(this, e, dt);
  }

  _engPos(i: number, out: Vector3): Vector3 {
    return out.copy(AB.ENG[i]);
  }

  // ---- the cabin's air

  _cabin(dt: number): void {
    cabin.cabin(this, dt);
  }

  _decompStart(): void {
    cabin.decompStart(this);
  }

  /** Opens a hole of `area` m2. What hung there flies off with v m/s. */
  _breach(o: Opening, area: number, v?: Vector3): void {
    breach.breach(this, o, area, v);
  }

  /** Throws a door out at v m/s. */
  _blowPanel(o: CabinDoor, v: number): void {
    breach.blowPanel(this, o, v);
  }

  _people(dt: number): void {
    breathing.people(this, dt);
  }

  _npcMask(h: Human): void {
    breathing.takeMask(this, h);
  }

  _crewSeat(h: Human): void {
    breathing.crewSeat(this, h);
  }

  _breath(p: Vector3): void {
    breathing.breath(this, p);
  }

  _masks(dt: number): void {
    masks.masks(this, dt);
  }

  _faceMask(c: Creature, out: Vector3): Vector3 {
    return masks.faceMask(c, out);
  }

  _bins(dt: number): void {
    bins.bins(this, dt);
  }

  _binToggle(b: Bin): void {
    bins.binToggle(this, b);
  }

  _binSolid(b: Bin, on: boolean): void {
    bins.binSolid(this, b, on);
  }

  // ---- outside

  _eject(c: Creature): void {
    flyers.eject(this, c);
  }

  _ejectItem(it: LooseItem): void {
    flyers.ejectItem(this, it);
  }

  _detach(c: Creature): void {
    flyers.detach(this, c);
  }

  _flyers(dt: number): void {
    flyers.flyers(this, dt);
  }

  _flyerPose(f: Flyer, dt: number): void {
    flyers.flyerPose(f, dt);
  }

  _flyerEnd(f: Flyer): void {
    flyers.flyerEnd(this, f);
  }

  /** An engine swallows it. */
  _ingest(f: Flyer, i: number): void {
    ingestion.ingest(this, f, i);
  }

  _outsideObjects(dt: number): void {
    thrown.outsideObjects(this, dt);
  }

  // ---- the player

  _player(dt: number, sdt: number): void {
    player.player(this, dt, sdt);
  }

  _wearMask(): void {
    player.wearMask(this);
  }

  _startFall(): void {
    fall.startFall(this);
  }

  _fallTick(dt: number): void {
    fall.fallTick(this, dt);
  }

  /** Leaves for a map. */
  _goto(map: string): void {
    fall.goTo(this, map);
  }

  // ---- what is seen and heard

  _scenery(eye: Vector3): void {
    scenery.scenery(this, eye);
  }

  _visuals(dt: number, sdt: number): void {
    scenery.drift(this, sdt);
    lights.lights(this, dt);
    poses.poses(this, dt);
    tellScreens(this);
    this.screens.update(dt, this.st);
  }

  private sound(dt: number): void {
    followShake(this, dt);
    this.snd.tick(dt, cues(this, this._runs));
  }

  // ---- people

  _pilots(dt: number): void {
    pilots.pilots(this, dt);
  }

  _pilotFly(h: Human | null, dt: number): void {
    pilots.pilotFly(this, h, dt);
  }

  _homes(dt: number): void {
    seats.homes(this, dt);
  }

  _pilotHome(h: Human): void {
    wayBack.pilotHome(this, h);
  }

  _ckDoorFor(h: Human): void {
    wayBack.openCockpitDoor(this, h);
  }

  _atPost(h: Human): boolean {
    return seats.atPost(this, h);
  }

  _seatFree(s: Seat, c: Human): boolean {
    return seats.seatFree(s, c);
  }

  /** The nearest free one within r m. */
  _freeSeat(c: Human, x: number, z: number, r: number, pilot = false): Seat | null {
    return seats.freeSeat(this, c, x, z, r, pilot);
  }

  // ---- what hits and holds things aboard

  ray(o: Vector3, d: Vector3, maxT: number): PlaneHit | null {
    return ray.ray(this, o, d, maxT);
  }

  /** Share of the bullet's speed that is left. */
  shot(hit: PlaneHit, p: Vector3, dir: Vector3, E: number): number {
    return shot.shot(this, hit, p, dir, E);
  }

  wallShot(p: Vector3, n: Vector3): void {
    shot.wallShot(this, p, n);
  }

  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    blast.blast(this, centre, OP);
  }

  punch(o: Vector3, d: Vector3, reach: number, bat: boolean): boolean {
    return punch.punch(this, o, d, reach, bat);
  }

  dragPick(o: Vector3, d: Vector3, reach: number): PlaneGrab | null {
    return drag.dragPick(this, o, d, reach);
  }

  dragPull(g: PlaneGrab, target: Vector3, dt: number): Vector3 {
    return drag.dragPull(this, g, target, dt);
  }

  dragRelease(g: PlaneGrab): void {
    drag.dragRelease(g);
  }

  // ---- for automation

  debugAct(act: string, params: { get(name: string): string | null }): void {
    rehearse.debugAct(this, act, params);
  }

  debugLine(): string {
    return rehearse.debugLine(this);
  }

  debugState(): object {
    return rehearse.debugState(this);
  }
}
