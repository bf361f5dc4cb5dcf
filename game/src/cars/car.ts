// car.ts: every drivable car, and with its own record a motorbike too: all fields and operations. What they do
// stands in the file of its concern.

import {
  type BufferGeometry,
  Group,
  Matrix4,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  type PerspectiveCamera,
  Vector2,
  Vector3,
} from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import type { HumanState } from '../body/human/states';
import { FRACTION } from '../core/maths';
import type { DoorRecord, GlassSpec } from '../doors/records';
import type { BloodBody } from '../fx/paint/bodies';
import type { Game } from '../game';
import type { InteractEntry } from '../player/interact';
import type { Player } from '../player/player';
import type { EvTechPort, RocketPort, SeatPoint } from '../ports';
import type { CarEntry } from '../world/course';
import type { Mover } from '../world/movers';
import type { HullTable, World } from '../world/world';
import type { Rider, WorldSeat } from './aboard/records';
import type { Airbag } from './airbags/records';
import { build } from './build';
import { type Look, placeCamera } from './camera';
import type { CharUniforms } from './charring';
import { syncMover } from './collider-poses';
import { blast } from './damage/blast';
import { moveFallen } from './damage/bumpers';
import { crash } from './damage/crash';
import { glassBlow } from './damage/dents';
import { repair, resetDamage, respawn } from './damage/reset';
import { shot } from './damage/shot';
import { hit } from './damage/struck-bodies';
import { setGear } from './details/mount-gear';
import * as painting from './details/painting';
import type { CarButton, DoorPick, DoorState } from './doors/door-state';
import type { DoorUniforms } from './doors/shader';
import { update } from './drawing/update';
import { land } from './driving/landing';
import * as outline from './driving/outline';
import * as pulls from './driving/pulls';
import { crushRoof } from './driving/rollover-harm';
import { begin, trip } from './driving/rollover-start';
import { step } from './driving/step';
import { suspension } from './driving/suspension';
import { meetWalls } from './driving/walls';
import { escapeStep } from './escape/escape';
import { exitPoint } from './exit';
import type { Battery, CarFire, FuelTank } from './fire/records';
import { fuelPower, vehStep } from './fire/vehicle';
import { gripPoint } from './grip-point';
import { honk, hornPos } from './horn';
import type {
  BumperMover,
  CabinSlice,
  CarDamage,
  Controls,
  Hoist,
  Lamp,
  LampUniforms,
  PlacedMover,
  Suspension,
  Tumble,
  Wheel,
} from './parts';
import type { CarArmor, Police } from './police/dress';
import { type DoorDecal, poseDecals } from './police/lettering';
import type { VehicleHit } from './ray-vehicles';
import type { DeformBody } from './shell/deform-body';
import type { GearEffect, GearType } from './specs/front-gear';
import { SPECS } from './specs/kinds';
import type { CarKind, CarSeat, CarSpec, SeatSlot } from './specs/spec';
import { WHEEL_EQ, type WheelEffect, type WheelType } from './specs/wheel-types';
import type { WaterExit } from './water/records';
import * as wheels from './wheels/looks';
import { blowout } from './wheels/tyres';
import { glassSpecs, type Zone, zoneAt } from './zones';

const GREY = 0xd9d6cf;

const ahead = new Vector3(); // shared by all cars

export class Car {
  readonly spec: CarSpec;
  readonly kind: CarSpec['kind'];
  home: { x: number; z: number; heading: number };

  // Where it is. `mat` takes a point of its frame to the world.
  readonly pos: Vector3; // on the ground below its middle
  heading: number; // rad
  pitch = FRACTION; // rad, nose up
  roll = FRACTION; // left side down
  readonly mat = new Matrix4();
  readonly inv = new Matrix4();

  // How it moves: along its heading, sideways (world x and z), up. `setVel`, `vy` and the spins are for whoever
  // pushes it: a car that rolls over reads them too.
  speed = FRACTION; // m/s
  readonly slide = new Vector2();
  vy = FRACTION;
  spinV = FRACTION; // rad/s that turn the body, but not its way
  pitchV = FRACTION;
  rollV = FRACTION;
  yawRate = FRACTION; // of the last substep, `spinV` included
  acc = FRACTION; // m/s2
  steer = FRACTION; // rad, of the front wheels
  readonly sp: Suspension[];
  afloat = false;
  tumble: Tumble | null = null; // it rolls over
  hoist: Hoist | null = null; // the crane holds it
  _hitCD = FRACTION; // s until a contact does damage again
  _noFloor = false; // it asks for the ground: its own cabin is none

  // At the start of the substep
  readonly prevPos: Vector3;
  prevHeading: number;
  readonly _m0 = new Matrix4();
  readonly _vPre = new Vector3(); // m/s

  // As it is drawn
  readonly rpos: Vector3;
  rheading: number;
  spin = FRACTION; // rad, of its wheels
  _airK = FRACTION; // 0 its wheels stand .. 1 hang

  // Who drives, and how
  readonly ctl: Controls = { throttle: 0, steer: 0, brake: false };
  ctlNow: Readonly<Controls> = this.ctl; // what it obeys: emergency braking may overrule the driver
  driver: Player | null = null;
  npcDrive = false; // somebody else drives
  topSpeed = 0; // m/s in place of its own, if any
  accelK = 1;
  npcLights = false; // lit while it waits
  blinker: -1 | 0 | 1 = 0; // right, by the steering, left
  noEnter = false; // not the player's to drive
  lockDoors = false;
  needDoor = false; // the player gets in and out by an open door alone
  fp = false; // seen by its driver's eyes
  modOpen = false; // the menu of its equipment is open, and looks at a part of it
  modCam: 'front' | 'wheel' | null = null;
  _modCamT = 0; // s
  _modCamWas: 'front' | 'wheel' | null = null;
  fixedPaint = false;
  paintHex: number | null = null; // since it was last painted
  launched = false;

  // Damage, fuel, fire and water
  dmg!: CarDamage;
  readonly ext = { f: 0, b: 0 }; // m from the middle to its ends, which dents draw in
  roofCrush = FRACTION; // m
  crashT = Number.NEGATIVE_INFINITY; // s of world time: the last hard crash,
  crashV = FRACTION; // and how fast it was, m/s
  shotT = Number.NEGATIVE_INFINITY; // s of world time: when it was last struck so
  blowT = Number.NEGATIVE_INFINITY; // a tyre burst
  _softLandT = -1; // s of world time: no harm from landings before
  burn: CarFire | null = null;
  char = FRACTION; // 0..1
  _charW = 0; // as its tyres show it
  flameHeat = FRACTION; // from fuel that burns on it
  radHeat = FRACTION; // from burning neighbours
  glassHeat: Float32Array | null = null; // by window
  batt: Battery | null = null;
  fuel: FuelTank | null = null;

  sub = FRACTION; // share under water
  flood = FRACTION; // share of its buoyancy, or of its cabin, that water has taken
  wLy = FRACTION; // m, water in the cabin and round it, in its frame at the cabin's middle
  oLy = -9;
  cabWet = false; // its cabin is in the water
  cabWY = Number.NEGATIVE_INFINITY; // m, the cabin's water in the world
  cabAir = false; // and has a surface of its own
  churn = FRACTION; // 0..1, how it is stirred up
  hull: HullTable | null = null;
  shorted = false; // its battery, by water

  // What it is made of
  baseColor: number;
  readonly group = new Group();
  body!: Mesh<BufferGeometry, MeshStandardMaterial>; // its outside; leans in the group, whose wheels stand upright
  deform!: DeformBody; // dents of the body, and what rays meet of it
  ideform: DeformBody | null = null; // the cabin's, which never dents
  interior: Object3D | null = null;
  doorU!: DoorUniforms;
  charU!: CharUniforms;
  wheels: Wheel[] = [];
  lights: Lamp[] = [];
  lightU: LampUniforms | null = null;
  steerSpin: Object3D | null = null;
  cabinSlices: CabinSlice[] = [];
  mover!: Mover; // the collider of its body; the others stand over or before it
  upper: PlacedMover[] = [];
  bumpers: BumperMover[] = [];
  glass: DoorRecord[] = []; // panes, by window
  intPos = new Vector3(); // where the player gets in
  doorSt: DoorState[] = []; // by `spec.doors`
  readonly winDrop: number[] = []; // 0..1, how far a window is lowered; none: shut
  buttons: CarButton[] = []; // within a driver's reach
  bags: Airbag[] = [];
  airbagsOn = false; // they are armed
  readonly doorDecals: DoorDecal[] = [];
  police: Police | null = null; // it is a patrol car
  armor: CarArmor | null = null;
  wheelType: WheelType = 'stock';
  wheelEq: WheelEffect = WHEEL_EQ.stock;
  wheelColor = 0xffffff;
  _real: wheels.WheelColours;
  _massK = 1; // x drive of what its wheels weigh
  gearType: GearType = 'stock';
  gearEq: GearEffect | null = null;
  gearHp = 1;
  gear: Mesh | null = null;
  gearBlood: BloodBody | null = null; // for whatever gear it carries
  _paintAnim: painting.PaintRun | null = null;
  rocket: RocketPort | null = null;
  tech: EvTechPort | null = null;
  _sounds = false; // heard on the road

  // Who is in it
  readonly seats: readonly CarSeat[];
  readonly riders: Rider[] = []; // in seats
  readonly aboard: Human[] = []; // in the cabin, on foot or lying
  cabinP = false; // the player walks in its cabin
  _cabHl = false;
  escapers: Set<Human> | null = null; // who fight their way out

  constructor(
    readonly game: Game,
    kind: CarKind | CarSpec,
    x: number,
    z: number,
    heading: number,
    color = GREY,
    button: CarEntry['button'] | null = null,
  ) {
    this.spec = typeof kind === 'string' ? SPECS[kind] : kind;
    this.kind = this.spec.kind;
    this._real = wheels.coloursOf(this);
    this.home = { x, z, heading };
    this.pos = new Vector3(x, 0, z);
    this.heading = this.prevHeading = this.rheading = heading;
    this.sp = this.spec.W.map(() => ({
      c: FRACTION,
      g: FRACTION,
      rel: FRACTION,
      was: FRACTION,
      ground: true,
    }));
    this.seats = this.spec.seats.map((seat) => ({ ...seat, by: null }));
    this.baseColor = color;
    this._resetDamage();
    this._build(color, button);
    this.pos.y = game.world.groundAt(x, z, 1);
    this.prevPos = this.pos.clone();
    this.rpos = this.pos.clone();
    this._syncMover();
    this.update(0);
  }

  _build(color: number, button: CarEntry['button'] | null): void {
    build(this, color, button);
  }

  // ---- motion

  /** Unit vector along its heading, in one record that all cars share: use it at once. */
  get forward(): Vector3 {
    return ahead.set(Math.sin(this.heading), 0, Math.cos(this.heading));
  }
  get mass(): number {
    return this.spec.mass;
  }
  /** Share of its power that engine and fuel still give. */
  get power(): number {
    return this.dmg.engine * fuelPower(this);
  }
  vel(out: Vector3): Vector3 {
    const { heading, speed, slide } = this;
    out.x = Math.sin(heading) * speed + slide.x;
    out.y = this.vy;
    out.z = Math.cos(heading) * speed + slide.y;
    return out;
  }
  setVel(vx: number, vz: number): void {
    const s = Math.sin(this.heading);
    const c = Math.cos(this.heading);
    this.speed = vx * s + vz * c;
    this.slide.x = vx - s * this.speed;
    this.slide.y = vz - c * this.speed;
  }

  /** One physics substep of h s. */
  step(h: number): void {
    step(this, h);
    this._debris(h);
  }
  _suspension(h: number, world: World): void {
    suspension(this, h, world);
  }
  /** Damage of a landing at v m/s. */
  _land(v: number): void {
    land(this, v);
  }
  /** Keeps it out of the map's boxes; `base` and `roof` are its lowest and highest point, m. */
  _walls(world: World, base?: number, roof?: number): void {
    meetWalls(this, world, base, roof);
  }

  /** Rolls it over the edge of its underside that is ahead on its way: `vIn`, m/s, of which only x and z count. */
  trip(vIn: Vector3): void {
    trip(this, vIn);
  }
  /** It rolls over from now on. Who then changes the record's `V` writes the car's own velocity too. */
  _tumbleInit(): Tumble {
    return begin(this);
  }
  /** The ground presses in its roof, at v m/s. */
  _roofHit(v: number): void {
    crushRoof(this, v);
  }

  // Its outline on the ground
  _ef(): number {
    return this.ext.f + (this.gearEq?.add ?? 0);
  }
  _ha(): number {
    return (this._ef() + this.ext.b) / 2;
  }
  _center(out: Vector3): Vector3 {
    return outline.center(this, out);
  }
  /** Ahead and to its left, as x and z each. */
  _axes(out: number[]): number[] {
    return outline.axes(this, out);
  }
  /** Where something at (ox, oz) touches it that lies along (nx, nz). */
  _contact(ox: number, oz: number, nx: number, nz: number, out: outline.Contact): outline.Contact {
    return outline.contact(this, ox, oz, nx, nz, out);
  }

  push(dvx: number, dvz: number): void {
    pulls.push(this, dvx, dvz);
  }
  /** An impulse of (jx, jy, jz) N s at a world point. */
  ropePull(px: number, py: number, pz: number, jx: number, jy: number, jz: number): void {
    pulls.ropePull(this, px, py, pz, jx, jy, jz);
  }
  /** How easily that point gives way along a level direction, 1/kg; 0 while something else carries the car. */
  ropeInv(px: number, pz: number, nx: number, nz: number): number {
    return pulls.ropeInv(this, px, pz, nx, nz);
  }

  /** Colliders, `mat` and interaction points follow. After whatever has moved it. */
  _syncMover(): void {
    syncMover(this);
  }

  // ---- once a frame

  update(simDt: number, alpha = 1): void {
    update(this, simDt, alpha);
  }
  camera(camera: PerspectiveCamera, look: Look, dt: number): void {
    placeCamera(this, camera, look, dt);
  }
  /** Where the player stands after leaving the driver's seat. */
  exitPoint(out: Vector3): Vector3 {
    return exitPoint(this, out);
  }
  hornPos(out: Vector3): Vector3 {
    return hornPos(this, out);
  }
  honk(): void {
    honk(this);
  }

  glassSpecs(): GlassSpec[] {
    return glassSpecs(this.spec);
  }
  /** What lies at a point of its frame. */
  zoneAt(lx: number, ly: number, lz: number): Zone {
    return zoneAt(this.spec, lx, ly, lz);
  }
  /** The nearest edge for a hand, both in the frame of its body's collider. */
  gripPoint(lx: number, ly: number, lz: number, out: Vector3): Vector3 {
    return gripPoint(this, lx, ly, lz, out);
  }

  // ---- repair and looks

  _resetDamage(): void {
    resetDamage(this);
  }
  /** Whole again where it stands, with everybody in it. */
  repair(quiet = false): void {
    repair(this, quiet);
  }
  /** Home again, as new. `bags` arms its airbags. */
  respawn(bags = false, quiet = false): void {
    respawn(this, bags, quiet);
  }
  /** `anim`: the new colour runs from its nose to its tail. */
  paint(hex: number, anim = false): void {
    painting.paint(this, hex, anim);
  }
  _paintStep(dt: number): void {
    painting.paintStep(this, dt);
  }
  /** The colour of each point of its body; `door` is 0 beside the doors. */
  livery(colourAt: painting.Livery, bumper?: number): void {
    painting.livery(this, colourAt, bumper);
  }
  setGear(type: GearType): void {
    setGear(this, type);
  }
  setWheels(type: string): void {
    wheels.setWheels(this, type);
  }
  /** In the colours of rim and tyre, its kind's own where none are given. */
  realWheels(rim?: number, tire?: number): void {
    wheels.realWheels(this, rim, tire);
  }
  _wheelGeo(): void {
    wheels.wheelGeo(this);
  }

  // ---- what strikes it, and whom it strikes

  /** A blow at a point of its frame, along d into the body: dents `depth` m deep, at `impact` m/s. */
  crash(
    lx: number,
    ly: number,
    lz: number,
    dx: number,
    dy: number,
    dz: number,
    depth: number,
    impact: number,
  ): void {
    crash(this, lx, ly, lz, dx, dy, dz, depth, impact);
  }
  /** Somebody ran into it, or the other way round. */
  _hit(c: Creature | null, speed: number, mass: number, particle: number, bumper?: BumperMover): void {
    hit(this, c, speed, mass, particle, bumper);
  }
  /** A blunt blow of E J from outside on a window, at shares of its width and height. */
  _glassBlow(window: number, fu: number, fv: number, E: number): void {
    glassBlow(this, window, fu, fv, E);
  }
  /** Metres by which bodies lift each wheel. */
  _crush(_h: number): readonly number[] {
    return NOBODY;
  }
  _spikes(_h: number): void {}
  _blowout(wheel: number): void {
    blowout(this, wheel);
  }
  _rimSparks(_wheel: number): void {}
  /** A bullet or fragment of E J strikes it. True: it passes on. */
  shot(hit: VehicleHit, p: Vector3, dir: Vector3, frag = false, E = 500, ap = false): boolean {
    return shot(this, hit, p, dir, frag, E, ap);
  }
  /** An explosion of OP(r) kPa at r m from its centre. */
  blast(centre: Readonly<Vector3>, OP: (r: number) => number): void {
    blast(this, centre, OP);
  }
  /** Metres to its screen, which notes in `_hu` and `_hv` where the ray meets it; -1 where it passes by. */
  screenRay?(o: Vector3, d: Vector3, maxT: number): number;
  declare _hu?: number;
  declare _hv?: number;
  _tireTracks(): void {}
  _debris(h: number): void {
    moveFallen(this, h);
  }

  // ---- airbags

  /** A blow at a point of its frame, at `impact` m/s, fires those that it concerns. */
  _airbags(_lx: number, _lz: number, _impact: number): void {}
  _bagStep(_dt: number): void {}
  /** x what a crash does to whoever sits there. */
  _bagK(_sl: CarSeat): number {
    return 1;
  }

  // ---- fuel and fire

  _fuelStep(h: number): void {
    vehStep(this, h);
  }

  // ---- water: no car floats yet

  /** Buoyancy, N. */
  _water(_h: number, _world: World): number {
    return 0;
  }
  /** The cabin's water over a point of the world, null outside its hull. */
  cabinWaterY(_x: number, _y: number, _z: number): number | null {
    return null;
  }
  /** m of water over the cabin's floor, where somebody stands in it. */
  floorDepth(_c: Creature): number {
    return 0;
  }
  _waterRiders(_h: number): void {}
  /** N at the handle that open a door against the water. */
  doorPushNeed(_door: DoorState): number {
    return 0;
  }
  /** Takes somebody out into the water. */
  _waterOut(_c: Human, _exit: WaterExit): void {}

  // ---- doors and windows: all are shut yet

  _initDoors(): void {}
  _doorStep(_h: number): void {}
  /** Whatever moves with a door follows it. */
  _doorPose(): void {
    poseDecals(this);
  }
  _doorMovers(): void {}
  _resetDoors(): void {}
  /** Damage to its hinges, which begin with 1. */
  _doorDamage(_door: DoorState, _damage: number): void {}
  _jamRattle(_door: DoorState): void {}
  get driverDoor(): DoorState | null {
    return null;
  }
  doorBlocksSeat(): boolean {
    return false;
  }
  doorIsOpen(_door: DoorState): boolean {
    return false;
  }
  doorJammed(_door: DoorState): boolean {
    return false;
  }
  /** Opens or shuts it with `push` N. False: water holds it shut. */
  toggleDoor(_door: DoorState, _open?: boolean, _push?: number): boolean {
    return true;
  }
  toggleAll(): void {}
  /** Both leaves of a bus' front doorway, or of its middle one. */
  toggleBusDoor(_doorway: 0 | 1): void {}
  /** Cuts it off. */
  forceDoor(_door: DoorState): void {}
  doorPlayer(_player: Player, _r: number, _dt: number): void {}
  /** The leaf that the drag tool points at, and where, on the shut door. */
  doorPick(_o: Vector3, _d: Vector3, _maxT: number): DoorPick | null {
    return null;
  }
  dragDoor(_door: DoorState, _lp: Vector3, _target: Vector3, _dt: number): void {}
  /** Lowers a window: 0 shut .. 1 down. */
  setWindow(_window: number, _k: number): void {}
  /** Share of its glass that is whole. */
  glassLeft(_window: number): number {
    return 1;
  }
  smashWindow(_window: number, _dir?: Vector3): void {}
  /** The button or inner door handle under the crosshair. */
  fpPick(_camera: PerspectiveCamera): InteractEntry | null {
    return null;
  }

  // ---- people in it: nobody but the player gets in yet

  seatWorld<T extends SeatPoint>(_sl: SeatSlot, out: T): T {
    return out;
  }
  /** The nearest free seat along a ray, but never the driver's. */
  seatOnRay(_o: Vector3, _d: Vector3, _maxT: number, _maxD = 0.4): CarSeat | null {
    return null;
  }
  /** Takes the seat for somebody who sits there already. */
  addRider(_c: Human, _sl: CarSeat, _ws: WorldSeat): void {}
  _carry(_h: number): void {}
  _escapes(h: number): void {
    escapeStep(this, h);
  }

  // The cabin's floor and openings; l is a point of the car's frame
  floorAt(_x: number, _z: number, _fromY: number, g: number): number {
    return g;
  }
  /** How deep a sphere stands in the floor. */
  floorPen(_x: number, _y: number, _z: number, _r: number, _nOut: Vector3): number {
    return 0;
  }
  _stepAt(_l: Vector3): number | null {
    return null;
  }
  _cabGap(_l: Vector3, _r: number): boolean {
    return false;
  }
  _inWin(_l: Vector3, _window: number, _r: number): boolean {
    return false;
  }

  // Ways out. `k` is an index into `riders` or `aboard`
  /** False: not yet; "walk": on foot inside a bus; true: stands outside. */
  exitRider(_c: Human, _want: HumanState | null = null): boolean | 'walk' {
    return true;
  }
  _exitDoor(_sl: SeatSlot): DoorState | null {
    return null;
  }
  /** Doors for somebody at (x, z), best first; `desperate`: also those across the car. */
  _seatDoors(_x: number, _z: number, _desperate: boolean): DoorState[] {
    return [];
  }
  /** Where one stands outside that door, in the car's frame. */
  outsideSpot(_door: DoorState, out: Vector3): Vector3 {
    return out;
  }
  _placeOutside(_c: Human, _door: DoorState): void {}
  _dropRider(_k: number, _vel: Vector3 | null = null): void {}
  _unseat(_k: number): void {}
  _board(_c: Human, _walk = true): void {}
  _unboard(_k: number): void {}
  /** Puts somebody outside that door, lying, when nothing else helps. */
  forceOut(_c: Human, _door: DoorState): void {}
  _ejectRiders(_impact: number): void {}
  /** Where somebody in a bus should go now, along the aisle unless `direct`. False: the door there is shut. */
  busExitTarget(_c: Creature, _out: Vector3, _direct = false): boolean {
    return false;
  }
  nearDoorZ(_c: Creature): number {
    return 0; // m along the bus
  }

  // The player on foot in it
  cabinPlayer(_player: Player, _r: number): boolean {
    return false;
  }
  /** m along a ray to seats, dashboard and the like, -1 past them. */
  raySolids(_o: Vector3, _d: Vector3, _maxT: number, _nOut: Vector3): number {
    return -1;
  }
}

const NOBODY = [0, 0, 0, 0] as const;
