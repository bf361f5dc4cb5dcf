// records.ts: the state of everything aboard that works, breaks or flies off. What the model says of it stands in
// world/maps/airliner/model/records.ts.

import type { CanvasTexture, Group, Matrix4, Quaternion, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Pen } from '../core/drawn-texture';
import type { Seat } from '../world/course';
import type { LooseItem } from '../world/loose/loose';
import type {
  BinRecord,
  ButtonRecord,
  DoorRecord,
  LeverRecord,
  MaskRecord,
  ScreenRecord,
  ServiceUnitRecord,
  StickRecord,
  WindowRecord,
  WindshieldRecord,
} from '../world/maps/airliner/model/records';

export type Box0 = readonly [x0: number, y0: number, z0: number, x1: number, y1: number, z1: number];

/** A hidden box of the world that can be taken away and put back. */
interface Blocked {
  bi: number; // among the world's boxes
  box0: Box0; // where it belongs
}

export interface OpeningState extends Blocked {
  n: Vector3; // outwards
  pc: Vector3; // its centre on the inner face
  layers: number; // of glass that are whole, 3 down to 0
  hits: number; // on the layer that is met now
  broken: boolean; // air flows through
  crackIdx: number[]; // places of its cracks
}

export type CabinWindow = WindowRecord & OpeningState;
export type CockpitGlass = WindshieldRecord & OpeningState;
export type Pane = CabinWindow | CockpitGlass;
export type CabinDoor = DoorRecord & OpeningState & { panel?: DoorPanel };
export type Opening = Pane | CabinDoor;

/** The leaf of a door or an emergency exit. */
export interface DoorPanel {
  o: CabinDoor;
  g: Group;
  home: Vector3;
  rest: Quaternion;
  gone: boolean; // has left the aircraft
}

export type Bin = BinRecord &
  Blocked & {
    solid: boolean; // its box is in place
    vel: number; // 1/s, of `open`
    hp: number; // 3 down to 0
    bent: number; // rad that its lid hangs open for good
    bags: LooseItem[]; // inside
  };

export type ServiceUnit = ServiceUnitRecord;

/** An oxygen mask on its tube. */
export interface Mask {
  rec: MaskRecord;
  quick: boolean; // a pilot's own, put on with one hand
  pilot: number; // 0 or 1, whose; -1 in the cabin
  psu: ServiceUnit | null; // the lid that it hangs behind
  anchor: Vector3;
  p: Vector3;
  v: Vector3; // m/s
  drop: number; // 0..1, how far its tube has paid out
  len: number; // m, of the tube
  worn: Creature | 'player' | null;
}

// ---- the cockpit

export type SideStick = StickRecord & {
  ix: number; // -1..1, right
  iy: number; // -1..1, pulled back: nose up
  vx: number; // 1/s, while it springs back
  vy: number;
  held: boolean;
  pilot: boolean; // by one of the crew
  top: Vector3; // its head, in the world
};

export type ThrustLever = LeverRecord & { top: Vector3 };

export type PushButton = ButtonRecord;

/** A place for a pilot whose seat is taken. */
export type Post = Seat & { pilot: number };

// ---- engines and air

export interface Engine {
  i: number; // 0 the left one
  n1: number; // fan speed, 1 is full
  state: 'run' | 'fail' | 'off' | 'destroyed';
  hp: number; // 100 down to 0
  fire: number; // 0..1
  bottles: [number, number]; // 1 full, 0 discharged
  egt: number; // degrees C, of the exhaust
  pushed: boolean; // its fire button
  surge: number; // 0..1
}

/** The air in the cabin. */
export interface CabinAir {
  P: number; // kPa
  alt: number; // m, at which the air outside has that pressure
  vs: number; // m/s
  leak: number; // m2, small holes in the hull
  holes: Breach[];
  flow: number; // 0..1.2, outwards
  howl: number; // 0..1
}

export interface Breach {
  o: Opening;
  p: Vector3;
  n: Vector3; // outwards
  area: number; // m2
  uH: number; // m/s in the opening
  Q: number; // m3/s
  pull: number; // 0..1 close to it
  r0: number; // m
}

// ---- outside

interface Flying {
  p: Vector3;
  v: Vector3; // m/s
  w: Vector3; // rad/s
  t: number; // s since it left
  k: number; // m2/kg, drag
  done: boolean;
}

/** What has left the aircraft. The player who falls into an engine is a person without a body. */
export type Flyer = Flying &
  ({ kind: 'c'; c: Creature | null } | { kind: 'item'; it: LooseItem } | { kind: 'panel'; d: DoorPanel });

/** The player outside. */
export interface Fall {
  t: number; // s
  p: Vector3; // m, the feet
  v: Vector3; // m/s
  yaw0: number; // rad, as it began
  pitch0: number;
  roll: number;
  thud: boolean; // the ground has been heard
  eaten: boolean; // by an engine
}

// ---- people

/** What thin air does to somebody. */
export interface Symptoms {
  vomit: boolean; // will
  done: boolean; // has
  breathT: number; // s until the next breath is heard
}

// ---- the cockpit's warnings and screens

export interface WarningLine {
  t: string;
  c: 'r' | 'a' | 'c' | 'g'; // red, amber, cyan, green
}

/** What the cockpit's screens show. One record, filled anew in every frame. */
export interface FlightData {
  power: boolean;
  pitch: number; // rad
  bank: number;
  hdg: number;
  ias: number; // m/s
  alt: number; // m
  vs: number; // m/s
  gs: number;
  tas: number;
  trk: number; // rad off the heading
  ap: boolean;
  athr: boolean;
  mode: FlightMode;
  law: FlightLaw;
  stall: boolean;
  dp: number; // kPa
  cabAlt: number; // m
  cabVs: number; // m/s
  tat: number; // degrees C
  gw: number; // kg
  eng: [EngineData, EngineData];
  ecam: WarningLine[];
}

export interface EngineData {
  n1: number;
  egt: number;
  state: Engine['state'];
  fire: boolean;
}

export type CockpitScreen = ScreenRecord & {
  dmg: ScreenDamage;
  pen: Pen | null; // none without a page
  map: CanvasTexture | null; // what it shows, in light
  inv: Matrix4; // from the world to its plane
  shown: string; // what it was last drawn for
};

/** In pixels of the screen's picture. */
export interface ScreenDamage {
  cracks: { x: number; y: number; r: number; hole: boolean; seed: number }[];
  lines: { y: number; w: number; a: number; g: boolean }[]; // of the picture that have failed
  blots: { x: number; y: number; r: number }[];
  hits: number;
  dead: boolean;
}

export interface ScreenHit {
  s: CockpitScreen;
  t: number; // m
  u: number; // from the left and the top, 0..1
  v: number;
}

export type FlightMode = 'crz' | 'emer';
export type FlightLaw = 'normal' | 'alt';

// ---- what hits and holds things aboard

export type PlaneHit = { t: number } & (
  | { kind: 'win'; o: Pane; layer: number }
  | { kind: 'screen'; s: CockpitScreen; u: number; v: number }
  | { kind: 'eng'; e: number }
  | { kind: 'item'; it: LooseItem }
  | { kind: 'bin'; b: Bin }
);

export type PlaneGrab = { t: number } & (
  | { kind: 'stick'; s: SideStick }
  | { kind: 'lever'; L: ThrustLever }
  | { kind: 'item'; it: LooseItem; lp: Vector3; yaw0?: number }
);

export type TestCamera = readonly [x: number, y: number, z: number, yaw: number, pitch: number];
