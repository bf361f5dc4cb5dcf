// records.ts: what the airliner's model holds. Its nodes say by their names what they are; each kind becomes a list of
// records here. Metres and radians, in the world. The game adds the state of its own to them: airliner/records.ts.

import type {
  BufferGeometry,
  Group,
  Material,
  Matrix4,
  MeshBasicMaterial,
  MeshStandardMaterial,
  Object3D,
  PointLight,
  Quaternion,
  Vector3,
} from 'three';
import type { BoxSpec, Point, Seat } from '../../../course';
import type { LooseTemplate } from '../../../loose/loose';
import type { SkyDome } from '../sky-dome';
import type { Batch } from './batch';

export type Side = -1 | 1; // left and right

// ---- places

/** Everybody looks to the nose. */
export interface PassengerSeat extends Seat {
  id: string; // row and letter: 12C
  row: number; // from 0, the foremost; -1 for an id of another form
  side: Side;
  col: number; // 0 at the aisle, 1 in the middle, 2 at the window
}

export interface PilotSeat extends Seat {
  id: string;
  pilot: number; // 0 the captain's on the left, 1 the first officer's
}

/** Where somebody of the cabin crew stands. */
export interface CrewPost {
  x: number;
  z: number;
  heading: number;
}

export interface LampMark {
  id: string; // "ck" is the cockpit's
  p: Vector3;
}

// ---- openings

/** A hole in the hull that something closes. Its plane is square to `ax`. */
interface OpeningRecord {
  id: string;
  ax: 'x' | 'z';
  sgn: Side; // outwards along it
  inner: number; // where the inner face and the skin are on it
  outer: number;
  cu: number; // its centre along the other horizontal axis
  cx: number;
  cy: number;
  x0: number;
  x1: number;
  y0: number;
  y1: number;
  w: number; // along the wall
  h: number;
  boxRef: BoxSpec; // hidden, blocks the hole
}

export interface WindowRecord extends OpeningRecord {
  kind: 'win';
  side: Side;
  row: number; // from 0, the foremost; -1 without a number
  shape: 'oval';
  node: Object3D; // its mesh is the pane's shape
  ox: number; // the node's place, turn and size
  oy: number;
  q: Quaternion;
  sc: Vector3;
  perLayer?: undefined;
}

/** A pane of the cockpit. */
export interface WindshieldRecord extends OpeningRecord {
  kind: 'ws';
  side: -1 | 0 | 1; // 0 at the front
  z0: number;
  z1: number;
  cz: number;
  shape: 'rect';
  node: Object3D; // drawn as it is
  perLayer: number; // hits that each layer of its glass takes
}

export interface DoorRecord extends OpeningRecord {
  kind: 'door' | 'exit';
  side: Side;
  pivot: Group; // holds the leaf
}

/** Between cabin and cockpit. */
export interface CockpitDoorRecord {
  x: number;
  z: number; // at its hinges, the smallest
  w: number; // along Z
  h: number;
}

// ---- fittings of the cabin, drawn in batches

interface BatchMember {
  batch: Batch;
  i: number; // its place in it
}

/** The door of an overhead bin. It turns about its own X axis. */
export interface BinRecord extends BatchMember {
  id: string;
  side: Side;
  x0: number;
  x1: number;
  y0: number;
  y1: number;
  cx: number;
  cy: number;
  face: number; // |z| of the side to the aisle
  base: Matrix4; // shut
  openRad: number;
  boxRef: BoxSpec; // keeps the bags in while it is shut
  open: number; // 0 shut .. 1.05
  latch: number; // 1 latched, 0 free
}

/** The lid above a row, behind which its masks hang. */
export interface ServiceUnitRecord extends BatchMember {
  id: string;
  x: number;
  y: number;
  z: number;
  side: Side;
  row: number;
  base: Matrix4; // shut
  openRad: number;
  open: number; // 0..1
}

export interface MaskRecord extends BatchMember {
  id: string;
  psuId: string; // whose lid it hangs from
  pilot: number; // 0 or 1 for a pilot's own, -1 in the cabin
  anchor: Vector3;
  rest: Quaternion;
  scale: Vector3;
}

// ---- the cockpit

/** Turns about the pivot `g`. */
export interface HandleRecord {
  i: number; // stick 0 the captain's; lever 0 of the left engine
  x: number; // the pivot
  y: number;
  z: number;
  g: Group;
  rest: Quaternion; // of the pivot
  v0: Vector3; // from there to the grip, at rest
  L: number; // its length
}

export type StickRecord = HandleRecord;

export interface LeverRecord extends HandleRecord {
  ang: number; // forwards from upright; 0.32 is the climb detent, in which it was modelled
  min: number;
  max: number;
}

export interface ButtonRecord {
  id: string;
  kind: string; // fire, agent, mw, ap
  x: number;
  y: number;
  z: number;
  m: Group;
  mat: MeshBasicMaterial; // its own, unlit
  eng?: number; // engine, 0 or 1: of fire and agent
  n?: number; // bottle, 0 or 1: of agent
}

export interface ScreenRecord {
  id: string; // pfd1, nd1, ewd, sd, nd2, pfd2
  x: number;
  y: number;
  z: number;
  w: number;
  h: number;
  mat: Matrix4; // X to its right, Y up, Z to the pilots; 1 mm before the surface
}

/** What is painted on the overhead panel. */
export interface LabelText {
  t: string;
  x: number;
  z: number;
  s?: number; // height of the letters
}

// ---- engines and loose things

export interface NacelleRecord {
  group: Group;
  x: number; // the pod's centre
  y: number;
  z: number;
  R: number;
  L: number; // along X
}

export interface ItemTemplate extends LooseTemplate {
  key: string; // its look
  geo: BufferGeometry; // in colours of its own, the middle of its box at the origin
  center: Vector3; // of that box, in the node's frame
}

export interface ItemMark {
  kind: string; // bag, can, cup, bottle, tray, cart
  tpl: ItemTemplate;
  p: Vector3; // centre of its box
  q: Quaternion;
  brake: boolean;
}

// ---- all of it

export interface CabinModel {
  seats: PassengerSeat[];
  pilotSeats: PilotSeat[]; // the captain's first
  crew: CrewPost[];
  spawn: (Point & { yaw: number }) | null;
  lamps: LampMark[];
  windows: WindowRecord[];
  windshields: WindshieldRecord[];
  doors: DoorRecord[];
  exits: DoorRecord[];
  bins: BinRecord[];
  psu: ServiceUnitRecord[];
  masks: MaskRecord[];
  sticks: StickRecord[];
  levers: LeverRecord[];
  buttons: ButtonRecord[];
  screens: ScreenRecord[];
  label: Object3D | null;
  labelTexts: LabelText[];
  cockpitDoor: CockpitDoorRecord | null;
  nacelles: NacelleRecord[]; // the left engine's first
  fans: Group[];
  items: ItemMark[];
  tpls: ItemTemplate[];
  glowMats: MeshStandardMaterial[]; // what shines by itself
}

/** What the map hands to the airliner that plays on it. */
export interface AirlinerSpec
  extends Omit<CabinModel, 'spawn' | 'lamps' | 'cockpitDoor' | 'nacelles' | 'fans'> {
  lamps: PointLight[]; // of the cabin, not of the cockpit
  pathMat: Material & { color: MeshBasicMaterial['color'] }; // the lights along the aisle's floor
  sky: SkyDome;
  ext: { fans: Group[]; nacelles: NacelleRecord[] };
}
