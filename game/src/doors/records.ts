// records.ts: what the doors keep: a record for each door, pane and car window, and one for each piece of it.

import {
  type BufferGeometry,
  Color,
  type Group,
  type IUniform,
  type Material,
  Matrix4,
  type Mesh,
  type Object3D,
  type Quaternion,
  Vector3,
  type Vector4,
} from 'three';
import { FRACTION } from '../core/maths';
import type { BloodBody } from '../fx/paint/bodies';
import type { InteractPoint } from '../player/interact';
import type { DoorSpec, PaneLook } from '../world/course';
import type { Mover } from '../world/movers';
import type { KindSpec, PanelKind } from './kinds';
import type { LeafShape } from './leaves/shape';
import { CrackPicture } from './sheet/cracks';
import type { PieceUniforms } from './sheet/shader';
import type { SheetRect } from './sheet/shapes';
import type { Sheet } from './sheet/sheet';

/** What carries panes of its own: a vehicle. */
export interface Carrier {
  readonly mat: Matrix4; // to the world, in the physics
  readonly poses?: number; // how often it or one of its doors has moved: while this stays, its panes do
  readonly body: Object3D; // holds its panes; drawn between two poses of the physics
  readonly mover?: { readonly vel: Vector3 } | null;
  readonly glass?: readonly DoorRecord[]; // the windscreen first
  readonly armor?: { readonly glass?: number } | null; // how much more its panes take
}

/** All panes of one vehicle: what misses its sphere misses them. */
export interface Glazing {
  readonly car: Carrier;
  readonly r: number; // m around the vehicle's origin
  readonly panes: readonly DoorRecord[];
  rode?: number; // the vehicle's `poses` when its panes last followed it
}

/** An opening of a vehicle, in its own plane: u across, v up. */
export interface GlassSpec {
  local: Matrix4; // to the vehicle
  w: number; // m
  h: number;
  cell?: number;
  poly: readonly (readonly [u: number, v: number])[]; // convex
}

/** What a door was built from. */
export type Home = Omit<DoorSpec, 'kind'> & { kind: PanelKind };

/** Where glass is hot. */
export interface GlassHeatSpot {
  u: number;
  v: number;
  h: number; // heat taken
  st: number; // cracks it has given so far, 0..4
}

/** Where wood burns, or will soon. */
export interface CharSpot {
  u: number;
  v: number;
  h: number; // heat taken
  cracks: number; // 0..5
  lit: boolean; // burns by itself
  kids: number; // spots that it has set alight, 0..3
}

/** Where a leaf glows, or the rim of a hole is black. */
export interface HotSpot {
  u: number;
  v: number;
  h: number; // stored heat
  T: number; // glow, 0..1
  R: number; // m, of the hole; 0: none
}

/** A door, pane or car window: the sheet that it is made of, and what holds that. */
export class DoorRecord {
  readonly ents: DoorPiece[] = [];
  main: DoorPiece | null = null; // the first piece ever; a reset brings it back
  hp: [lower: number, upper: number]; // hit points of the hinges
  lockHP: number = FRACTION;
  lo = FRACTION; // rad, how far it opens: lo <= 0 <= hi
  hi = FRACTION;
  glassGeo: BufferGeometry | null = null;
  readonly spareGlass = new Map<number, Mesh>(); // of pieces that are gone: the next with the same id shows it again
  readonly crackCol: IUniform<Color>;
  body: BloodBody | null = null; // of the leaf's paint
  point: InteractPoint | null = null; // at the handle

  // For cars
  attach: Carrier | null = null;
  local = new Matrix4(); // to the car, which moves the panes in its doors
  local0: Matrix4 | null = null; // the same as it was built

  // Heat
  readonly hot: HotSpot[] | null; // null: never glows
  readonly hotU: IUniform<Vector4[]> | null; // the same for the shaders: u, v, R, T
  readonly edgeMat: Material | null; // of broken edges that glow

  // Between blow and regrouping
  pending: { kick: Vector3 | null; v: number } | null = null; // m/s
  web: { u: number; v: number; length: number } | null = null; // m, cracks that a blast will leave in a car's window
  glassSndT = Number.NEGATIVE_INFINITY; // s of world time, of the last burst
  chopN = 0; // blows of an axe
  blastN: Vector3 | null = null; // push of the blast that is under way, for pieces that it breaks off
  blastJ = FRACTION; // N s
  wrench = FRACTION; // s until it creaks again under the drag tool

  constructor(
    readonly kind: PanelKind,
    readonly sp: KindSpec,
    readonly home: Home,
    readonly hinge: Readonly<Vector3> | null, // axis at the leaf's bottom; panes have none
    readonly M0: Matrix4, // of panes: where they were built
    readonly sheet: Sheet,
    readonly shape: LeafShape,
    heat: { hot: HotSpot[]; hotU: IUniform<Vector4[]>; edgeMat: Material } | null,
  ) {
    this.crackCol = { value: new Color(sp.crackCol) };
    this.hp = [sp.hinge, sp.hinge];
    this.lockHP = sp.lock;
    this.hot = heat?.hot ?? null;
    this.hotU = heat?.hotU ?? null;
    this.edgeMat = heat?.edgeMat ?? null;
  }

  get a0(): number {
    return this.home.a0 ?? 0;
  }
}

/** A piece that has come loose. */
export interface FreeBody {
  readonly pos: Vector3; // of its centre of mass
  readonly q: Quaternion;
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s, world
  rest: number; // s that it has lain still
}

/** A collider of a piece; `lc` is its centre on the panel. */
export type LeafMover = Mover & { readonly lc: Vector3 };

/** What pieces and windows have in common. */
class Pane {
  readonly M = new Matrix4(); // panel to world, in the physics
  readonly inv = new Matrix4();
  bx0 = FRACTION; // m, bounds of its cells on the panel
  by0 = FRACTION;
  bx1 = FRACTION;
  by1 = FRACTION;
  mesh: Mesh | null = null; // its leaf, or its glass where it has none
  rayR = FRACTION; // m around the panel's origin: rays that pass farther off miss it
  removed = false;
  heat: GlassHeatSpot[] = [];

  constructor(
    readonly w: number, // m, of the whole panel
    readonly h: number,
    readonly t: number,
  ) {}
}

/** One connected piece of a door's sheet: on its hinges, held by a frame, or loose. */
export class DoorPiece extends Pane {
  readonly window = false;
  readonly kind: PanelKind;
  readonly sheet: Sheet;
  readonly sp: KindSpec;
  cells: readonly number[] = [];

  // On its hinges
  th = FRACTION; // rad from closed; positive turns away from the closed leaf's normal
  om = FRACTION; // rad/s
  latched = false;
  target: number | null = null; // rad, where F turns it
  dL = FRACTION; // N m s about the hinge, gathered since the last substep
  sag = FRACTION; // rad about the panel's normal, on one hinge
  sagPivot = FRACTION; // m
  hingeMask = 3; // 1 lower, 2 upper
  hasLock = true;
  pushSide = 0; // the face towards which it was last pushed: 1 or -1
  openT = FRACTION; // s until it may latch again
  runFrom = FRACTION; // rad, where this swing began
  runDir = FRACTION;
  sndT = Number.NEGATIVE_INFINITY; // s of world time, of its last slam
  reactT = Number.NEGATIVE_INFINITY; // the same of the last body thrown into it,
  flungT = Number.NEGATIVE_INFINITY; // and of the last blow, or of the player who slammed it

  // Off them
  fixed = false;
  free: FreeBody | null = null;

  // From its cells
  mass = FRACTION; // kg
  glassFrac = FRACTION;
  readonly com = new Vector3(); // on the panel
  readonly ext = new Vector3(); // m, box of its bounds
  I = FRACTION; // kg m2 about the hinge
  rects: readonly SheetRect[] = [];
  pts = new Float32Array(0); // x, y from `com`: where a loose piece meets the world
  prad = FRACTION; // m, radius of each
  brad = FRACTION; // m, how far out they lie

  still = false; // at rest: costs nothing and wakes nobody
  readonly handle = new Vector3();
  readonly movers: LeafMover[] = []; // one for each of `rects`
  body: BloodBody | null = null;
  readonly before = new Matrix4(); // `M` a substep ago,
  moved = false; // since which it has moved
  drawn = false; // where it stands
  glassMesh: Mesh | null = null;
  edge: Mesh | null = null;
  showMarks: (() => void) | null = null; // of a leaf that has had none
  char: CharSpot[] = [];

  // While a blast is under way
  blastN: Vector3 | null = null;
  blastJ = FRACTION; // N s
  blastP: Vector3 | null = null;

  constructor(
    readonly door: DoorRecord,
    readonly pid: number, // 1..255, owns its cells of the sheet
    readonly group: Group,
  ) {
    super(door.sheet.w, door.sheet.h, door.sheet.t);
    this.kind = door.kind;
    this.sheet = door.sheet;
    this.sp = door.sp;
  }
}

/** m that a window is thicker than its glass: rays meet it before the unseen box that stops bodies. */
const BEFORE_ITS_BOX = 0.004;

/** Glass in a map's walls: it cracks and never breaks. */
export class MapWindow extends Pane {
  readonly kind = 'window';
  readonly window = true;
  readonly fixed = true;
  readonly free = null;
  readonly door = null;
  readonly sheet = null;
  readonly pid = 1;
  readonly body = null;
  readonly cv: CrackPicture;

  constructor(
    w: number,
    h: number,
    readonly glassT: number, // m
    readonly U: PieceUniforms,
    readonly look: PaneLook | null,
  ) {
    super(w, h, glassT + BEFORE_ITS_BOX);
    this.cv = new CrackPicture(w, h, U);
    this.bx1 = w;
    this.by1 = h;
    this.rayR = Math.hypot(w, h) + this.t;
  }
}

/** Whatever a ray can meet. */
export type Panel = DoorPiece | MapWindow;

/** What a ray meets. One shared record: copy what you keep, the next ray overwrites it. */
export interface DoorHit {
  door: Panel;
  t: number; // m, entry
  t1: number; // m, exit
  readonly lp: Vector3; // point and normal on the panel
  readonly ln: Vector3;
  readonly wn: Vector3; // normal in the world
  cell: number; // of its sheet; -1 for windows
  mat: number; // of that cell
}
