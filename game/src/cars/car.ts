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
import type { Normal } from '../body/ragdoll/ragdoll';
import { FRACTION } from '../core/maths';
import type { DoorRecord, GlassSpec } from '../doors/records';
import type { BloodBody } from '../fx/paint/bodies';
import type { Game } from '../game';
import type { InteractEntry } from '../player/interact';
import type { Player } from '../player/player';
import type { SeatPoint } from '../ports';
import type { CarEntry, Point } from '../world/course';
import { groundUnder } from '../world/floor';
import type { Mover } from '../world/movers';
import type { HullTable, World } from '../world/world';
import * as busExits from './aboard/bus-exits';
import { carry } from './aboard/carry';
import * as exitDoors from './aboard/doors';
import { exitPoint } from './aboard/driver-exit';
import * as exits from './aboard/exits';
import * as floor from './aboard/floor';
import * as gaps from './aboard/gaps';
import * as lists from './aboard/lists';
import { cabinPlayer } from './aboard/player';
import { raySolids } from './aboard/rays';
import type { Rider, WorldSeat } from './aboard/records';
import * as seats from './aboard/seats';
import { ejectRiders } from './aboard/thrown';
import type { Upholstery } from './aboard/upholstery';
import { moveBags, softening } from './airbags/bags';
import { fireAirbags } from './airbags/firing';
import type { Airbag } from './airbags/records';
import { build, dress, dressNow } from './build';
import { type Look, placeCamera } from './camera';
import type { CharUniforms } from './charring';
import { syncMover } from './collider-poses';
import { blast } from './damage/blast';
import { moveFallen } from './damage/bumpers';
import { crash } from './damage/crash';
import { checkMirror, type InnerMirror } from './damage/inner-mirror';
import { addLoose, dropLoose, type LoosePart, moveLoose } from './damage/loose-parts';
import { type CarSurfaceHit, raycast, screenRay } from './damage/ray';
import { repair, resetDamage, respawn } from './damage/reset';
import { shot } from './damage/shot';
import { hit } from './damage/struck-bodies';
import { setGear } from './details/mount-gear';
import * as painting from './details/painting';
import { fpPick } from './doors/buttons';
import { colliders } from './doors/colliders';
import type { CarButton, DoorPick, DoorState } from './doors/door-state';
import { doorPick, dragDoor } from './doors/dragging';
import { doorDamage } from './doors/hinges';
import { doorPose } from './doors/pose';
import { doorPlayer } from './doors/pushing';
import * as requests from './doors/requests';
import { resetDoors } from './doors/reset';
import { initDoors } from './doors/set-up';
import type { DoorUniforms } from './doors/shader';
import { jamRattle } from './doors/sounds';
import { doorStep } from './doors/swing';
import * as windows from './doors/windows';
import { update } from './drawing/update';
import { land } from './driving/landing';
import * as outline from './driving/outline';
import { stir } from './driving/parked';
import { placeAt } from './driving/place';
import * as pulls from './driving/pulls';
import { crushRoof } from './driving/rollover-harm';
import { begin, trip } from './driving/rollover-start';
import { step } from './driving/step';
import { suspension } from './driving/suspension';
import { meetWalls } from './driving/walls';
import type { EvTech } from './electric/ev-tech';
import { escapeStep } from './escape/escape';
import type { Battery, CarFire, FuelTank } from './fire/records';
import { fuelPower } from './fire/tank';
import { vehStep } from './fire/vehicle';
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
import type { DoorDecal } from './police/lettering';
import type { VehicleHit } from './ray-vehicles';
import { type KIT_TYPES, type Rocket, setKit } from './rocket-kit/rocket';
import type { DeformBody } from './shell/deform-body';
import { glassBlow } from './shell/dents';
import type { GearEffect, GearType } from './specs/front-gear';
import { SPECS } from './specs/kinds';
import type { CarKind, CarSeat, CarSpec, SeatSlot } from './specs/spec';
import { WHEEL_EQ, type WheelEffect, type WheelType } from './specs/wheel-types';
import { water } from './water/floating';
import { cabinWaterY } from './water/hull';
import { hasSurface } from './water/levels';
import { doorPushNeed } from './water/pressure';
import { Bilge, type WaterExit } from './water/records';
import { waterRiders } from './water/trapped';
import { waterOut } from './water/way-out';
import { crush } from './wheels/crush';
import * as wheels from './wheels/looks';
import { spikes } from './wheels/spikes';
import { tyreTracks } from './wheels/tyre-blood';
import { blowout, rimSparks } from './wheels/tyres';
import { glassSpecs, type Zone, zoneAt } from './zones';

const GREY = 0xd9d6cf;

const ahead = new Vector3(); // shared by all cars
const leafPose = new Matrix4();

export class Car {
  readonly spec: CarSpec;
  readonly kind: CarSpec['kind'];
  // m around its place in which all of it is, open doors too, but for those that were torn off. Worked out once: each
  // kind's `spec` has a shape of its own, and a fraction read of many shapes is allocated anew.
  readonly reach: number = FRACTION;
  readonly rolledReach: number = FRACTION; // on its side or roof
  home: { x: number; z: number; heading: number };

  // Where it is. `mat` takes a point of its frame to the world.
  readonly pos: Vector3; // on the ground below its middle
  heading: number = FRACTION; // rad
  pitch = FRACTION; // rad, nose up
  roll = FRACTION; // left side down
  readonly mat = new Matrix4();
  readonly inv = new Matrix4();
  poses = 0; // that it and its doors have had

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
  readonly _lifts = new Float64Array(4); // m by which bodies lift each wheel
  afloat = false;
  tumble: Tumble | null = null; // it rolls over
  hoist: Hoist | null = null; // the crane holds it
  _hitCD = FRACTION; // s until a contact does damage again
  _noFloor = false; // it asks for the ground: its own cabin is none
  _still = FRACTION; // s for which it has stood still on its wheels
  _looks = 0; // substeps until it makes sure, once it is parked

  // At the start of the substep
  readonly prevPos: Vector3;
  prevHeading: number = FRACTION;
  _steer0 = FRACTION; // rad
  readonly _m0 = new Matrix4();
  readonly _vPre = new Vector3(); // m/s

  // As it is drawn
  readonly rpos: Vector3;
  rheading: number = FRACTION;
  rsteer = FRACTION; // rad
  spin = FRACTION; // rad, of its wheels
  _drawn = false; // as it stands parked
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
  _fpWas = false; // and its driver looks out of it otherwise
  _camAway = Number.POSITIVE_INFINITY; // m to which a wall has driven the camera behind it
  _modCamWas: 'front' | 'wheel' | null = null;
  fixedPaint = false;
  paintHex: number | null = null; // since it was last painted

  // Damage, fuel, fire and water
  dmg!: CarDamage;
  readonly ext = { f: 0, b: 0 }; // m from the middle to its ends, which dents draw in
  roofCrush = FRACTION; // m,
  _roofAcc = FRACTION; // and what of it is no dent yet
  crashT = Number.NEGATIVE_INFINITY; // s of world time: the last hard crash,
  crashV = FRACTION; // and how fast it was, m/s
  shotT = Number.NEGATIVE_INFINITY; // s of world time: when it was last struck so
  blowT = Number.NEGATIVE_INFINITY; // a tyre burst
  _softLandT = -1; // s of world time: no harm from landings before
  burn: CarFire | null = null;
  char = FRACTION; // 0..1
  _charW = FRACTION; // as its tyres show it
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
  churn = FRACTION; // 0..1, how it is stirred up
  readonly bilge: Bilge;
  hull: HullTable | null = null;
  shorted = false; // its battery, by water

  // What it is made of
  bare = true; // it has no body yet: nothing is drawn of it, and rays pass through
  first = false; // the start needs it: it has its body before the cover lifts
  readonly _onDressed: (() => void)[] = [];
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
  needles: Object3D | null = null; // of its gauges
  cabinSlices: CabinSlice[] = [];
  mover!: Mover; // the collider of its body; the others stand over or before it
  upper: PlacedMover[] = [];
  bumpers: BumperMover[] = [];
  glass: DoorRecord[] = []; // panes, by window
  intPos = new Vector3(); // where the player gets in
  doorSt: DoorState[] = []; // by `spec.doors`
  lostDoors = 0; // that were torn off
  readonly _doorVel = new Vector3(Number.NaN, 0, 0); // m/s a substep ago, as its doors feel it; x NaN: nothing yet
  _chimes = false; // an open door is heard
  readonly winDrop: number[] = []; // 0..1, how far a window is lowered; none: shut
  buttons: CarButton[] = []; // within a driver's reach
  readonly loose: LoosePart[] = []; // what may come off, besides doors and bumpers
  _litter = false; // some of it, or a bumper, has come off since it was last whole
  mirror: InnerMirror | null = null;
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
  kitType: (typeof KIT_TYPES)[number] = 'stock';
  rocket: Rocket | null = null;
  tech: EvTech | null = null; // of an electric car, once it has its body
  _sounds = false; // heard on the road

  // Who is in it
  readonly seats: readonly CarSeat[];
  readonly riders: Rider[] = []; // in seats
  readonly aboard: Human[] = []; // in the cabin, on foot or lying
  _padding: Upholstery | null = null; // what people lie on who are off their seats, once there are any
  cabinP = false; // the player walks in its cabin
  _cabHl = false;
  _thrownT = Number.NEGATIVE_INFINITY; // s of world time: when a crash last threw them
  escapers: Set<Human> | null = null; // who fight their way out
  readonly _escPt: { readonly u: number; readonly v: number }[] = []; // by window: where all of them strike it
  readonly busRel = new Set<number>(); // doorways whose emergency valve was pulled
  readonly busWin = new Map<number, Human>(); // who climbs out of a window first
  readonly _busCnt = new Map<string, number>(); // how many make for each exit

  constructor(
    readonly game: Game,
    kind: CarKind | CarSpec,
    x: number,
    z: number,
    heading: number,
    color = GREY,
    button: CarEntry['button'] | null = null,
    /** Its body, which takes frames to make, comes by `dressSoon`; while the page opens, with those of the map. */
    bare = game.bareCars !== null,
  ) {
    this.spec = typeof kind === 'string' ? SPECS[kind] : kind;
    const { len, wid, y1 } = this.spec;
    this.reach = len / 2 + wid;
    this.rolledReach = len + wid + y1;
    this.kind = this.spec.kind;
    this.bilge = new Bilge(this.spec);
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
    this.pos.y = groundUnder(game.world, x, z, 1);
    this.prevPos = this.pos.clone();
    this.rpos = this.pos.clone();
    this._syncMover();
    if (bare) game.bareCars?.push(this);
    else dressNow(this);
    this.update(0);
  }

  _build(color: number, button: CarEntry['button'] | null): void {
    build(this, color, button);
  }
  /** Makes what is drawn of it, in steps of which each may take as long as a frame. */
  _dress(): Iterable<void> {
    return dress(this);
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

  /** Puts it there, upright and with everybody in it, to drive on at `speed` m/s. `pos` is the ground below its middle. */
  placeAt(pos: Readonly<Point>, heading: number, speed = 0): void {
    placeAt(this, pos, heading, speed);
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
    stir(this);
    setGear(this, type);
  }
  setKit(type: string): void {
    stir(this);
    setKit(this, type);
  }
  setWheels(type: string): void {
    stir(this);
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

  /** From its frame to the world, or from that in which a door of it is shut. The record is shared. */
  poseOf(leaf: Matrix4 | null): Readonly<Matrix4> {
    return leaf ? leafPose.multiplyMatrices(this.mat, leaf) : this.mat;
  }
  /** Metres along the unit vector d to what it is made of now, with `out` written; -1 where the ray passes by. */
  raycast(o: Vector3, d: Vector3, maxT: number, out: CarSurfaceHit, screen = false): number {
    return raycast(this, o, d, maxT, out, screen);
  }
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
    stir(this);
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
  _crush(h: number): ArrayLike<number> {
    return crush(this, h);
  }
  _spikes(_h: number): void {
    spikes(this);
  }
  _blowout(wheel: number): void {
    blowout(this, wheel);
  }
  _rimSparks(wheel: number): void {
    rimSparks(this, wheel);
  }
  /** A bullet or fragment of E J strikes it. True: it passes on. */
  shot(hit: VehicleHit, p: Vector3, dir: Vector3, frag = false, E = 500, ap = false): boolean {
    stir(this);
    return shot(this, hit, p, dir, frag, E, ap);
  }
  /** An explosion of OP(r) kPa at r m from its centre. */
  blast(centre: Readonly<Vector3>, OP: (r: number) => number): void {
    stir(this);
    blast(this, centre, OP);
  }
  /** Metres to its screen, which notes where the ray meets it; -1 where it passes by. */
  screenRay(o: Vector3, d: Vector3, maxT: number): number {
    return screenRay(this, o, d, maxT);
  }
  /** A part that hangs on it already, and lies `r` m high on the ground when it has come off. */
  addLoose(mesh: Object3D, r: number): LoosePart {
    return addLoose(this, mesh, r);
  }
  /** False: it is off already. */
  dropLoose(part: LoosePart | null, kick = 1): boolean {
    return dropLoose(this, part, kick);
  }
  _tireTracks(): void {
    tyreTracks(this);
  }
  _debris(h: number): void {
    if (this._litter) {
      moveFallen(this, h);
      moveLoose(this, h);
    }
    checkMirror(this, h);
  }

  // ---- airbags

  /** A blow at a point of its frame, at `impact` m/s, fires those that it concerns. */
  _airbags(lx: number, lz: number, impact: number): void {
    fireAirbags(this, lx, lz, impact);
  }
  _bagStep(dt: number): void {
    moveBags(this, dt);
  }
  /** x what a crash does to whoever sits there. */
  _bagK(sl: CarSeat): number {
    return softening(this, sl);
  }

  // ---- fuel and fire

  _fuelStep(h: number): void {
    vehStep(this, h);
  }

  // ---- water

  /** Buoyancy, N. */
  _water(h: number, world: World): number {
    return water(this, h, world);
  }
  /** Whether the water in its cabin has a surface of its own. */
  get cabAir(): boolean {
    return this.bilge.wet && hasSurface(this);
  }
  /** The cabin's water over a point of the world, null outside its hull. */
  cabinWaterY(x: number, y: number, z: number): number | null {
    return cabinWaterY(this, x, y, z);
  }
  _waterRiders(h: number): void {
    waterRiders(this, h);
  }
  /** N at the handle that open a door against the water. */
  doorPushNeed(door: DoorState): number {
    return doorPushNeed(this, door);
  }
  /** Takes somebody out into the water. */
  _waterOut(c: Human, exit: WaterExit): void {
    waterOut(this, c, exit);
  }

  // ---- doors and windows

  _initDoors(): void {
    initDoors(this);
  }
  _doorStep(h: number): void {
    doorStep(this, h);
  }
  /** Whatever moves with a door follows it. */
  _doorPose(): void {
    doorPose(this);
  }
  _doorMovers(): void {
    colliders(this);
  }
  _resetDoors(): void {
    resetDoors(this);
  }
  /** Damage to its hinges, which begin with 1. */
  _doorDamage(door: DoorState, damage: number): void {
    doorDamage(this, door, damage);
  }
  _jamRattle(door: DoorState): void {
    jamRattle(this, door);
  }
  get driverDoor(): DoorState | null {
    return requests.driverDoor(this);
  }
  doorBlocksSeat(): boolean {
    return requests.doorBlocksSeat(this);
  }
  doorIsOpen(door: DoorState): boolean {
    return requests.doorIsOpen(door);
  }
  doorJammed(door: DoorState): boolean {
    return requests.doorJammed(door);
  }
  /** Opens or shuts it with `push` N. False: water holds it shut. */
  toggleDoor(door: DoorState, open?: boolean, push?: number): boolean {
    return requests.toggleDoor(this, door, open, push);
  }
  toggleAll(): void {
    requests.toggleAll(this);
  }
  /** Both leaves of a bus' front doorway, or of its middle one. */
  toggleBusDoor(doorway: 0 | 1): void {
    requests.toggleBusDoor(this, doorway);
  }
  /** Cuts it off. */
  forceDoor(door: DoorState): void {
    requests.forceDoor(this, door);
  }
  doorPlayer(player: Player, r: number, dt: number): void {
    doorPlayer(this, player, r, dt);
  }
  /** The leaf that the drag tool points at, and where, on the shut door. */
  doorPick(o: Vector3, d: Vector3, maxT: number): DoorPick | null {
    return doorPick(this, o, d, maxT);
  }
  dragDoor(door: DoorState, lp: Vector3, target: Vector3, dt: number): void {
    dragDoor(this, door, lp, target, dt);
  }
  /** Lowers a window: 0 shut .. 1 down. */
  setWindow(window: number, k: number): void {
    windows.setWindow(this, window, k);
  }
  /** Share of its glass that is whole. */
  glassLeft(window: number): number {
    return windows.glassLeft(this, window);
  }
  smashWindow(window: number, dir: Vector3 | null = null): void {
    windows.smashWindow(this, window, dir);
  }
  /** The button or inner door handle under the crosshair. */
  fpPick(camera: PerspectiveCamera): InteractEntry | null {
    return fpPick(this, camera);
  }

  // ---- people in it

  seatWorld<T extends SeatPoint>(sl: SeatSlot, out: T): T {
    return seats.seatWorld(this, sl, out);
  }
  /** The nearest free seat along a ray, but never the driver's. */
  seatOnRay(o: Vector3, d: Vector3, maxT: number, maxD = 0.4): CarSeat | null {
    return seats.seatOnRay(this, o, d, maxT, maxD);
  }
  /** Whoever gets on a motorbike that lies stands it up first. */
  _standUp(): void {}
  /** Takes the seat for somebody who sits there already. */
  addRider(c: Human, sl: CarSeat, ws: WorldSeat): void {
    seats.addRider(this, c, sl, ws);
  }
  _carry(h: number): void {
    carry(this, h);
  }
  _escapes(h: number): void {
    escapeStep(this, h);
  }

  // The cabin's floor and openings; l is a point of the car's frame
  floorAt(x: number, z: number, fromY: number, g: number): number {
    return floor.floorAt(this, x, z, fromY, g);
  }
  /** How deep a sphere stands in the floor. */
  floorPen(x: number, y: number, z: number, r: number, nOut: Normal): number {
    return floor.floorPen(this, x, y, z, r, nOut);
  }
  _stepAt(l: Vector3): number | null {
    return floor.stepAt(this, l);
  }
  _cabGap(l: Vector3, r: number): boolean {
    return gaps.cabGap(this, l, r);
  }
  _inWin(l: Vector3, window: number, r: number): boolean {
    return gaps.inWin(this, l, window, r);
  }

  // Ways out. `k` is an index into `riders` or `aboard`
  /** False: not yet; "walk": on foot inside a bus; true: stands outside. */
  exitRider(c: Human, want: HumanState | null = null): boolean | 'walk' {
    return exits.exitRider(this, c, want);
  }
  _exitDoor(sl: SeatSlot): DoorState | null {
    return exitDoors.exitDoor(this, sl);
  }
  /** Doors for somebody at (x, z), best first; `desperate`: also those across the car. */
  _seatDoors(x: number, z: number, desperate: boolean): DoorState[] {
    return exitDoors.seatDoors(this, x, z, desperate);
  }
  /** Where one stands outside that door, in the car's frame. */
  outsideSpot(door: DoorState, out: Vector3): Vector3 {
    return exitDoors.outsideSpot(this, door, out);
  }
  _placeOutside(c: Human, door: DoorState): void {
    exits.placeOutside(this, c, door);
  }
  /** `vel`: m/s with which the body flies on; without it, it keeps the speed that it has in the car. */
  _dropRider(k: number, vel: Vector3 | null = null): void {
    lists.dropRider(this, k, vel);
  }
  /** Off the seat, but still in the car. */
  _unseat(k: number): void {
    lists.unseat(this, k);
  }
  /** `walk`: in a bus it makes for a door by itself. */
  _board(c: Human, walk = true): void {
    lists.board(this, c, walk);
  }
  _unboard(k: number): void {
    lists.unboard(this, k);
  }
  /** Puts somebody outside that door, lying, when nothing else helps. */
  forceOut(c: Human, door: DoorState | null): void {
    exits.forceOut(this, c, door);
  }
  /** Throws them about, at `impact` m/s. */
  _ejectRiders(impact: number): void {
    ejectRiders(this, impact);
  }
  /** Where somebody in a bus should go now, along the aisle unless `direct`. False: the door there is shut. */
  busExitTarget(c: Creature, out: Vector3, direct = false): boolean {
    return busExits.busExitTarget(this, c, out, direct);
  }
  /** m along the bus. */
  nearDoorZ(c: Creature): number {
    return busExits.nearDoorZ(this, c);
  }

  // The player on foot in it
  cabinPlayer(player: Player, r: number): boolean {
    return cabinPlayer(this, player, r);
  }
  /** m along a ray to seats, dashboard and the like, -1 past them. */
  raySolids(o: Vector3, d: Vector3, maxT: number, nOut: Vector3): number {
    return raySolids(this, o, d, maxT, nOut);
  }
}
