// world.ts: the static scene of the one map a page plays: a floor plane at height 0 with holes where
// pools are, and axis-aligned boxes. A wall is a box and a box is a wall: what is drawn is what stops
// you. Built once at start-up, never rebuilt. Works without a page and a renderer, for simulations.

import * as THREE from 'three';
import type { Human } from '../body/human/human';
import { FRACTION } from '../core/maths';
import type { RenderQuality } from '../core/quality';
import type { Shader } from '../core/shader-steps';
import type { Game } from '../game';
import type { Player } from '../player/player';
import type { ContainerBody } from '../rigs/containers/body';
import { bake, hideBox } from './bake';
import { boxesIn } from './box-grid';
import type {
  BoxOptions,
  BoxSpec,
  Course,
  DoorSpec,
  FloorHoles,
  Ladder,
  Point,
  Pool,
  Rect,
  Seat,
  WalkArea,
  WindowSpec,
} from './course';
import type { Hills } from './hills';
import * as inFlight from './in-flight';
import { createLights, followShadow, setNight, setQuality } from './lights';
import { lab } from './maps/lab/lab';
import type { GameMap } from './maps/maps';
import { type Mover, Movers } from './movers';
import { isOpen, LOW, ROOM } from './open-floor';
import * as query from './queries';
import * as rays from './rays';
import { roofAt } from './roofs';
import * as spheres from './spheres';
import { floorTexture } from './surface';

/** Where a query writes a point or a normal; a three.js vector will do. */
export interface Out3 {
  set(x: number, y: number, z: number): unknown;
}

/** The map's large loose objects (containers), asked after the boxes. They never ask the World back. */
export interface DynamicSet {
  readonly lastHit: ContainerBody | null;
  readonly lastSph: ContainerBody | null;
  raycast(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    outN: Out3,
  ): number;
  sphere?(x: number, y: number, z: number, r: number, outN: Out3): number;
  groundAt(x: number, z: number, fromY: number, g: number): number;
  pushCircle(p: Point, r: number): boolean;
  blocks(x: number, z: number, r: number): boolean;
}

/** The inside of a vehicle's body, as half its width over z (64 columns) and y (32 rows): 255 is 2 m, 0 outside. */
export interface HullTable {
  readonly data: Uint8Array<ArrayBuffer>;
  readonly z0: number; // m, in the vehicle's frame
  readonly z1: number;
  readonly y0: number;
  readonly y1: number;
}

/** A vehicle, as far as ground and water go. */
export interface WorldCar {
  readonly hull?: HullTable | null; // none without a cabin
  readonly inv?: THREE.Matrix4; // from the world into its frame
  readonly cabAir?: boolean; // its cabin holds water at a level of its own:
  readonly cabWY?: number; // m
  readonly cabWet: boolean;
  readonly aboard: readonly Human[];
  cabinWaterY(x: number, y: number, z: number): number | null;
  floorAt(x: number, z: number, fromY: number, g: number): number;

  // Motorbikes have no cabin to walk in
  readonly spec?: { readonly cab: { readonly eye: number } | null };
  doorPlayer?(player: Player, r: number, dt: number): void;
  cabinPlayer?(player: Player, r: number): boolean;
}

/** Doors and panes, as far as walkers go. */
export interface WorldDoors {
  pushCircle(p: Point, r: number): boolean;
  pushPlayer(p: THREE.Vector3, vel: THREE.Vector3, r: number, height: number, dt: number): void;
  groundAt(x: number, z: number, fromY: number, g: number): number;
  blocks(x: number, z: number, r: number): boolean;
}

/** Light of a map that differs from open daylight. */
export interface LightOverride {
  sky?: number;
  ground?: number;
  hemi?: number;
  sun?: number;
  sunPos?: [x: number, y: number, z: number];
  shadows?: boolean; // false: no sun ever casts any, and no shader is made for them
}

/** What floor and boxes are covered with, in place of the plain grid. `patch` may use the fragment's `vWorldPoint` and `vUp`. */
export interface Finish {
  map: THREE.Texture;
  patch(shader: Shader): void;
}

/** Asphalt and pavement of the street maps, as distances |x| from the road's middle. */
export interface GroundFx {
  road: number;
  walk0: number;
  walk1: number;
  walkY: number;
  lanes?: [start: number, width: number, end: number];
}

/** A prop that waits for its blood layer. */
export interface BodyProp {
  mesh: THREE.Mesh;
  box: THREE.Box3 | null;
  mover: Mover | null;
  post: ((shader: THREE.WebGLProgramParametersWithUniforms) => void) | null;
}

const SKY = 0x9aa3a8;
const GRID_CELL = 2; // m

/** All pools in one shape: some begin with whole numbers, and every body asks them. See `FRACTION`. */
function withFractions(pool: Pool): Pool {
  const sides = { x0: FRACTION, x1: FRACTION, z0: FRACTION, z1: FRACTION };
  const heights = { lip: FRACTION, water: FRACTION, floor: FRACTION };
  return Object.assign({ ...sides, ...heights, ramp: undefined, ladders: undefined }, pool);
}

export class World {
  readonly scene = new THREE.Scene();
  readonly deco = new THREE.Group(); // drawn, never collided with
  readonly movers = new Movers();
  readonly map: string;
  course: Course;

  // Written by the map's builder
  half = 60; // m, half the side of the square field
  room = 16; // m, half the side of the lab's hall
  wallH = 4; // m
  floorColor = 0x7d8386;
  floorRect: Rect | null = null; // the drawn floor; null is the whole field
  bounds: readonly Rect[] | null = null; // how far the player and vehicles get, where walls alone don't hold them
  pool: Pool = { x0: 900, x1: 901, z0: 900, z1: 901, lip: 0.04, water: -0.12, floor: -2.35 }; // off the field
  pool2: Pool | null = null;
  pools: Pool[] = [this.pool]; // `pool` first
  seats: Seat[] = [];
  doorSpecs: DoorSpec[] = [];
  windowSpecs: WindowSpec[] = [];
  ladders: Ladder[] = [];
  bg?: number;
  fogNear?: number; // m
  fogFar?: number; // m; there is fog only when this is set
  far = 200; // m that the player sees
  mirroredFrom: readonly [x: number, z: number, ground?: number] = [0, 0]; // m: what polished things mirror is seen from there
  light?: LightOverride;
  waterLook?: { color: number; opacity: number };
  waterTint?: number; // sea colour in the sky's reflection
  seaExt?: [x0: number, x1: number, z0: number, z1: number][]; // open sea beyond the floor
  seaBed?: number;
  groundFx?: GroundFx;
  holes?: FloorHoles; // besides the pools
  finish?: Finish;
  playerRadiusK?: number;
  paneReset?: Point;
  visual?: THREE.Group; // a modelled look: its surfaces win over floor and boxes at the same height
  hills: Hills | null = null; // where the ground is more than the floor plane
  bodyProps?: BodyProp[];

  // Filled by other systems
  walk: WalkArea | null = null; // where people may walk
  doors: WorldDoors | null = null;
  cars: readonly WorldCar[] | null = null;
  dyn: DynamicSet | null = null;
  skyEnv: THREE.Texture | null = null;

  // The boxes, in their final order after baking: ordinary, without shadow, hidden, windows
  _boxList: BoxSpec[] = [];
  boxes = new Float32Array(0); // min x y z, max x y z of each
  boxCount = 0;
  _solid = 0; // boxes that are no windows
  mesh!: THREE.Mesh<THREE.BufferGeometry, THREE.MeshStandardMaterial>;
  quadFace = new Int32Array(0); // face of every drawn quad: 0 floor, 1 + 6 b + (+y -y +z -z +x -x) of box b
  _allIdx = new Int32Array(0); // 0 .. boxCount - 1
  _boxV0 = new Int32Array(0); // first vertex of each box, -1 when it is not drawn
  _boxV1 = new Int32Array(0); // one past its last

  // The grid that finds them: cell c lists _cellItems[_cellStart[c] .. _cellStart[c + 1] - 1]
  readonly _gridC = GRID_CELL;
  _gridN = 0; // cells on each side
  _cellStart = new Int32Array(1);
  _cellItems = new Int32Array(0);
  _segSeen = new Uint32Array(0); // stamp of the last query that met each box
  _segStamp = 0;
  readonly _near = new Int32Array(1024); // scratch for small neighbourhoods

  // Another one, of where there is only floor: see open-floor.ts
  _openN = 0; // cells on each side
  _open = new Uint8Array(0);

  // What the last query touched besides its result
  segDyn: ContainerBody | null = null;
  sphDyn: ContainerBody | null = null;
  rayDyn: ContainerBody | null = null;
  machine: Mover | null = null;
  lastTop = FRACTION; // m, of the last `nearestWall`

  // Lights
  hemi!: THREE.HemisphereLight;
  sun!: THREE.DirectionalLight; // the only light that casts shadows
  _sunOff!: THREE.Vector3; // from the shadow's focus to the sun
  readonly lamps: readonly THREE.Light[]; // the map's own, also those that are out
  dark = FRACTION; // 0 day .. 1 pitch dark
  night = false;

  constructor(
    renderer: THREE.WebGLRenderer | null,
    custom: GameMap | null = null,
    map: GameMap = custom ?? lab,
  ) {
    this.map = map.id;
    this.scene.background = new THREE.Color(SKY);
    this.course = map.build(this);
    const { pool, pool2, pools } = this;
    this.pools = pools.map(withFractions);
    this.pool = this.pools[pools.indexOf(pool)] ?? pool;
    this.pool2 = pool2 && this.pools[pools.indexOf(pool2)];
    this.lamps = this.scene.children.filter((thing) => thing instanceof THREE.Light);
    this.walk = this.course.walk ?? null;
    if (this.bg !== undefined) this.scene.background = new THREE.Color(this.bg);
    if (this.fogFar) this.scene.fog = new THREE.Fog(this.bg ?? SKY, this.fogNear || 60, this.fogFar);
    bake(this);
    createLights(this, renderer);
    this.scene.add(this.deco);
  }

  /** Adds a box by centre and full sizes. Only for builders: baking closes the list and numbers its boxes. */
  _box(
    cx: number,
    cy: number,
    cz: number,
    sx: number,
    sy: number,
    sz: number,
    color: number,
    opts: BoxOptions = {},
  ): BoxSpec {
    const box: BoxSpec = {
      min: [cx - sx / 2, cy - sy / 2, cz - sz / 2],
      max: [cx + sx / 2, cy + sy / 2, cz + sz / 2],
      color: new THREE.Color(color),
      hidden: opts.hidden ?? opts.glass ?? false,
      glass: opts.glass ?? false,
      bare: opts.bare ?? false,
      noShadow: opts.shadow === false,
      slope: opts.slope,
      index: -1,
    };
    this._boxList.push(box);
    return box;
  }

  /** Removes a box for good. False when it was gone already. */
  hideBox(i: number): boolean {
    return hideBox(this, i);
  }

  /** Moves the map's scenery. `game` only while play runs. */
  animate(dt: number, game: Game | null = null): void {
    this.course.animate?.(dt, game);
  }

  gridTexture(): THREE.Texture {
    return floorTexture();
  }

  // Queries. Normals point out of the surface and are written only on a hit.

  /** Cell row or column of a coordinate; beyond the grid it is the edge cell. */
  _cell(v: number): number {
    const c = Math.floor((v + this.half + 1) / GRID_CELL);
    return c < 0 ? 0 : c >= this._gridN ? this._gridN - 1 : c;
  }

  /** First hit on the way as a fraction 0..1; 2 when the way is clear. Starting inside a box hits at 0. */
  segment(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number, outN: Out3): number {
    return rays.segment(this, x0, y0, z0, x1, y1, z1, outN);
  }

  /** `segment` for a way that lies in a row of numbers: as arguments the engine would allocate them. See `SHARE`. */
  alongWay(way: Float64Array, outN: Out3): void {
    rays.alongWay(this, way, outN);
  }

  /** `segment`, also against the loose objects; sets `segDyn`. */
  segmentDyn(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number, outN: Out3): number {
    return rays.segmentDyn(this, x0, y0, z0, x1, y1, z1, outN);
  }

  /** Depth of a sphere in floor or boxes, m; 0 when free. */
  sphere(x: number, y: number, z: number, r: number, outN: Out3): number {
    return spheres.sphere(this, x, y, z, r, outN);
  }

  /**
   * `sphere` against the floor and the first `count` boxes of `list`. With the position of the step
   * before, a sphere that sank deep into a wall is pushed back out of the side it came from.
   */
  sphereList(
    x: number,
    y: number,
    z: number,
    r: number,
    outN: Out3,
    list: Int32Array,
    count: number,
    qx = Number.NaN,
    qy = Number.NaN,
    qz = Number.NaN,
  ): number {
    return spheres.sphereList(this, x, y, z, r, outN, list, count, qx, qy, qz);
  }

  /** `sphere`, also against the loose objects; sets `sphDyn`. */
  sphereDyn(x: number, y: number, z: number, r: number, outN: Out3): number {
    return spheres.sphereDyn(this, x, y, z, r, outN);
  }

  /** Distance to the first hit before maxT, or Infinity. Ignores a box it starts in; sets `rayDyn`. */
  raycast(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    outN: Out3,
  ): number {
    return rays.raycast(this, ox, oy, oz, dx, dy, dz, maxT, outN, this.boxCount);
  }

  /** `raycast` for a ray that lies in a row of numbers; Infinity when nothing stops it. See `FAR`. */
  alongRay(ray: Float64Array, outN: Out3): void {
    rays.alongRay(this, ray, outN, this.boxCount);
  }

  /** `raycast` for looks and blasts, which windows don't stop. */
  look(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    outN: Out3,
  ): number {
    return rays.raycast(this, ox, oy, oz, dx, dy, dz, maxT, outN, this._solid);
  }

  /** `raycast`, `segmentDyn` and `sphereDyn` for what flies: machines stop it, too, and the one met is `machine`. */
  rayInFlight(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    outN: Out3,
  ): number {
    return inFlight.rayInFlight(this, ox, oy, oz, dx, dy, dz, maxT, outN);
  }

  segmentInFlight(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    outN: Out3,
  ): number {
    return inFlight.segmentInFlight(this, x0, y0, z0, x1, y1, z1, outN);
  }

  sphereInFlight(x: number, y: number, z: number, r: number, outN: Out3): number {
    return inFlight.sphereInFlight(this, x, y, z, r, outN);
  }

  /** Writes the boxes near a rectangle to `out`, each once, and returns their number. Some lie outside. */
  boxesIn(x0: number, z0: number, x1: number, z1: number, out: Int32Array, max = out.length): number {
    return boxesIn(this, x0, z0, x1, z1, out, max);
  }

  /**
   * Horizontal distance to the nearest box side, or maxD. Skips boxes that end below minTop (too low to
   * lean on) or begin above maxBot (overhead); sets `lastTop`.
   */
  nearestWall(
    x: number,
    y: number,
    z: number,
    maxD: number,
    minTop: number,
    outP: Out3,
    outN: Out3,
    maxBot = Number.POSITIVE_INFINITY,
  ): number {
    return query.nearestWall(this, x, y, z, maxD, minTop, outP, outN, maxBot);
  }

  /** Pushes a walker's circle out of boxes higher than yStep, pools, doors and containers. */
  pushCircle(p: Point, r: number, yStep: number, pools = true): boolean {
    if (!this.dyn && r < ROOM && Math.abs(p.y) < LOW && isOpen(this, p.x, p.z)) return false;
    return query.pushCircle(this, p, r, yStep, pools);
  }

  /** Height of the ground as seen from fromY; -1000 over a pool hole with nothing in it. */
  groundAt(x: number, z: number, fromY: number): number {
    if (fromY < query.WALK_UNDER && !this.dyn && isOpen(this, x, z) && !query.isAnybodyAboard(this)) return 0;
    return query.groundAt(this, x, z, fromY);
  }

  /** The same for whoever stands or lies there: a vehicle's roof carries them. */
  footingAt(x: number, z: number, fromY: number): number {
    const ground = this.groundAt(x, z, fromY);
    return this.movers.ladens === 0 ? ground : roofAt(this.movers, x, z, fromY, ground);
  }

  /** True when a circle cannot stand there. */
  blocked(x: number, z: number, r: number): boolean {
    return query.blocked(this, x, z, r);
  }

  _onFloor(x: number, z: number): boolean {
    return query.onFloor(this, x, z);
  }

  /** True inside a pool's hole. Some maps put their own function in its place. */
  inHole(x: number, z: number): boolean {
    return query.poolAt(this, x, z) !== null;
  }

  /** True when a rectangle is plain floor, without pools. Maps with holes or water of their own are asked point by point. */
  isFloor(x0: number, z0: number, x1: number, z1: number): boolean {
    const { inHole, waterY } = World.prototype;
    return this.inHole === inHole && this.waterY === waterY && !query.poolIn(this, x0, z0, x1, z1);
  }

  poolAt(x: number, z: number): Pool | null {
    return query.poolAt(this, x, z);
  }

  nearestPool(x: number, z: number): Pool {
    return query.nearestPool(this, x, z);
  }

  /** Level of the pools over a spot, -Infinity on land. */
  openWater(x: number, z: number): number {
    return query.openWater(this, x, z);
  }

  /** Metres along a ray from above to the surface of a pool, or Infinity. */
  toWater(o: Readonly<THREE.Vector3>, d: Readonly<THREE.Vector3>, maxT: number): number {
    return query.toWater(this, o, d, maxT);
  }

  /** Height of the water that applies to a point, -Infinity outside water. Some maps replace it. */
  waterY(x: number, y: number, z: number): number {
    return query.waterY(this, x, y, z);
  }

  /** Depth below the water's surface, -1 outside water. */
  waterDepth(x: number, y: number, z: number): number {
    const surface = this.waterY(x, y, z);
    return surface === Number.NEGATIVE_INFINITY ? -1 : surface - y;
  }

  // Lights

  /** Switches to the night or the day set; false on a map without them. */
  setNight(on: boolean): boolean {
    return setNight(this, on);
  }

  setQuality(q: RenderQuality, renderer: THREE.WebGLRenderer | null): void {
    setQuality(this, q, renderer);
  }

  /** Keeps the sharp part of the shadows around the point the camera looks from. Once a frame. */
  followShadow(p: { x: number; z: number }): void {
    followShadow(this, p);
  }
}
