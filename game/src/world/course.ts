// course.ts: the records in which a map tells the rest of the game what it holds.
// Metres, radians, +Y up. A `heading` h faces (sin h, 0, cos h); a `yaw` is the player's and faces
// (-sin yaw, 0, -cos yaw). An absent key means that the map has no such thing.

import type {
  BufferGeometry,
  Color,
  ColorRepresentation,
  Mesh,
  MeshStandardMaterial,
  PointLight,
  Quaternion,
  Texture,
} from 'three';
import type { Creature } from '../body/creature/creature';
import type { Pen } from '../core/drawn-texture';
import type { Game } from '../game';
import type { AirlinerSpec } from './maps/airliner/model/records';
import type { MazeSpec } from './maps/backrooms/spec';

export interface Point {
  x: number;
  y: number;
  z: number;
}

export interface FloorPoint {
  x: number;
  z: number;
}

export interface Rect {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

export interface WalkArea extends Rect {
  y?: number; // height of its floor, 0 when absent
}

/** A static box: the wall that is drawn and the wall that stops you. */
export interface BoxSpec {
  min: [number, number, number];
  max: [number, number, number];
  color: Color;
  hidden: boolean; // collides, is never drawn
  noShadow: boolean; // drawn, casts no shadow (ceilings, roofs)
  glass: boolean; // hidden, and no shelter from looks and blasts
  slope?: BoxOptions['slope'];
  bare: boolean; // never takes paint: such faces need no room for it
  index: number; // among the world's boxes once they are baked, -1 before
}

export interface BoxOptions {
  hidden?: boolean;
  shadow?: boolean; // true when absent
  glass?: boolean; // stands behind a window
  bare?: boolean;
  /** Height of its top as it is drawn, m: steps that a body hardly feels look like one slope. */
  slope?: (x: number, z: number) => number;
}

/** Openings in the floor plane that repeat with the period, m, along x and along z. */
export interface FloorHoles {
  period: number;
  rects: Rect[]; // of the period that begins at 0, 0
}

/** A rectangular hole in the floor plane with water in it. */
export interface Pool extends Rect {
  lip: number; // rim above the floor plane
  water: number; // surface height; all pools of a map share it
  floor: number; // height of the bottom
  /** A sloped way in at the x0 end; z0..z1 is the open stretch of that edge, the whole edge when absent. */
  ramp?: { x0: number; x1: number; z0?: number; z1?: number };
  /** With ladders, swimmers get out by them alone. */
  ladders?: PoolLadder[];
}

/** Rungs in a quay wall, from `top` down into the water. */
export interface PoolLadder {
  x: number; // where its centre line meets the wall
  z: number;
  dx: number; // unit direction from the water to the land
  dz: number;
  top: number; // highest rung
  step: number; // between rungs
  lip: number; // quay edge
  rail: number; // top of the hand rails
}

/** How a vehicle holds who sits in it. */
export interface SeatHold {
  readonly lean: Quaternion; // the vehicle's, but for its heading
  roof: number; // m over the seat's top
  readonly size: number; // of the person: 1 is 1.75 m tall
  slide: number; // m that somebody tall has slid down on the seat,
  back: number; // and rad that they lean back for it
  wheel: SteeringWheel | null; // before the driver
}

/** From the seat's top, m: `y` up, `z` ahead. */
export interface SteeringWheel {
  readonly y: number;
  readonly z: number;
  readonly r: number;
  readonly tilt: number; // rad, 0 upright
  turn: number; // rad, to the left
  k: number; // 0..1, hands on it
}

/** A place to sit: for people, who claim it, and for the player. */
export interface Seat {
  x: number;
  y: number; // seat top
  z: number;
  fx: number; // unit horizontal direction a sitter faces
  fz: number;
  by: Creature | null; // who sits there or walks there to sit
  player?: boolean;
  ex?: number; // offset to where a sitter stands up, when not in front of the seat
  ez?: number;
  out?: FloorPoint; // where one stands afterwards, when there is no room before the seat
  room?: string | number; // a map's own grouping
  fly?: boolean; // a pilot's seat: the movement keys fly
  eye?: number; // m over the seat, for who looks out of it
  via?: FloorPoint; // aisle point on the way to the seat
  snap?: number; // sits down at once within this distance
  snapLate?: boolean; // after 5 s of walking sits down at once within 1.2 m
  stand?: boolean; // a post to stand at, not a seat
  belt?: boolean;
  brace?: { d: number; top: number } | null; // the seat back in front
  lean?: number; // rad that sitters lean back against it
  hold?: SeatHold; // in a vehicle
  low?: number; // 0 chair, 1 car front, 2 car rear, 3 motorbike
  ride?: boolean; // rides the motorbike
  rail?: boolean; // on the motorbike's rear seat with nobody in front
}

export interface PaneLook {
  color: ColorRepresentation;
  opacity: number;
  map?: Texture | null;
}

export type DoorKind = 'wood' | 'class' | 'steel' | 'glass' | 'pane';

/** A door leaf on its hinge, or a free-standing pane of glass. */
export interface DoorSpec {
  kind: DoorKind;
  x: number; // a door's hinge axis; a pane's lower left corner
  z: number;
  y?: number; // 0 when absent
  a0?: number; // door: direction of the closed leaf from the hinge, about +Y
  yaw?: number; // pane: about +Y
  w: number;
  h: number;
  color?: number;
  style?: 'cockpit' | 'ply';
  glass?: [left: number, bottom: number, right: number, top: number]; // in the leaf
  locked?: boolean; // a steel door is locked unless this is false, any other only when it is true
  open?: [negative: number, positive: number]; // largest opening angles in degrees, at most 98
  egg?: string; // a door with a special reaction
  cockpit?: boolean; // the airliner's, which looks for it
  cell?: number; // m, pane: of its sheet
  hold?: string; // pane: the edges in the frame, letters of "lrbt"
  look?: PaneLook;
}

/** Fixed glass that cracks and never breaks. The thinnest axis is its normal. */
export interface WindowSpec {
  cx: number;
  cy: number;
  cz: number;
  sx: number;
  sy: number;
  sz: number;
  look?: PaneLook;
}

/** A ladder that the player climbs. */
export interface Ladder {
  x: number; // foot
  z: number;
  nx: number; // unit normal to the climber's side
  nz: number;
  y0: number;
  y1: number; // platform
  tx: number; // where the climber steps off
  tz: number;
}

export type VehicleKind = 'sedan' | 'ev' | 'bus' | 'moto';

export interface CarEntry {
  kind: VehicleKind;
  x: number;
  z: number;
  heading: number;
  color: number;
  button?: Point & { bags?: [number, number, number] }; // respawn posts: plain, with armed airbags
  fixed?: boolean; // keeps the map's paint
  wreck?: number; // seed of the damage it starts with
}

/** A person who waits for the player. */
export interface PlanEntry {
  x: number;
  z: number;
  y?: number; // ground under the feet, 0 when absent
  heading: number;
  mode: 'stand' | 'walk' | 'sit' | 'chair' | 'dev';
  seat?: Seat; // of mode `chair`
}

export type Place = [id: string, x: number, y: number, z: number, yaw: number, icon: string];

export interface LightSet {
  hemi: number; // intensities
  sun: number;
  sky: ColorRepresentation;
  ground: ColorRepresentation;
  sunCol: ColorRepresentation;
  bg: ColorRepresentation | null; // background and fog; null leaves them
  dark: number; // 0 day .. 1 pitch dark
}

export interface DayNight {
  btn: Point;
  night: LightSet;
  day?: LightSet; // taken from the lights at the first switch
  lamps: { color: Color }[]; // materials that glow by day
  sky: { color: Color };
  skyNight: ColorRepresentation;
}

export type ScenarioSpec = StopSpec | { kind: 'cqb' | 'highway' };

/** A street on which the police stop cars. Numbers are places in `cars`. */
export interface StopSpec {
  kind: 'traffic';
  police: number;
  backup: number;
  civ: number[];
  spots: [x: number, z: number, heading: number][]; // whoever is stopped stands in the first
  garage: [x: number, z: number];
  backupIn: [x: number, z: number];
  traffic?: number[]; // pass by
  trafficGarage?: [x: number, z: number][];
  lamps?: PointLight[]; // of the patrol cars: in the scene before any shader is made
}

export interface ContainerSpec {
  kind: 'c20' | 'c40' | 'crate' | `mesh${number}`;
  x: number; // its centre
  y?: number; // on the floor when absent
  z: number;
  yaw?: number;
  color?: ColorRepresentation;
  cargo?: number; // kg; by chance when absent
  dent?: boolean; // false: it never dents
  sound?: 'metal' | 'wood' | 'plastic';
  D?: BoxSize; // of a crate or a thing with meshes of its own
  meshes?: Mesh<BufferGeometry, MeshStandardMaterial>[]; // in its own frame; only the first one dents
}

/** A container or a crate, m and kg. */
export interface BoxSize {
  readonly L: number; // along its x
  readonly W: number; // along its z
  readonly H: number;
  readonly tare: number;
}

/** The plywood house of the close-quarters map, new at every load. North is +z, the front door looks south. */
export interface HouseSpec {
  rooms: HouseRoom[]; // 12, row by row from the south-west corner
  spots: HouseSpot[];
  briefing: Briefing;
  plan: HousePlan;
}

/** Between the inner faces of its walls. */
export interface HouseRoom extends Rect {
  entry: boolean; // behind the front door
}

/** A piece of furniture on which things can lie. */
export interface HouseSpot extends Point {
  hx: number; // m from its middle that a thing's centre may lie
  hz: number;
  room: number; // among the rooms
}

/** The whiteboard and the table of the assembly area. */
export interface Briefing {
  cv: Pen | null; // what the board shows; null without a page
  tex: Texture | null;
  table: Point & { slots: Point[] }; // middle of its top, and where things are handed in
  stand: FloorPoint; // 2.3 m before the board
}

/** What the whiteboard shows of the house. */
export interface HousePlan extends Rect {
  walls: PlanWall[];
  entryX: number; // middle of the front door
  catZ: number; // line of the catwalk
  rooms: (FloorPoint & { n: number })[]; // their middles and numbers, from 1
}

/** A straight piece of wall along `axis`, from u0 to u1, at `c` on the other axis. */
export interface PlanWall {
  axis: 'x' | 'z';
  c: number;
  u0: number;
  u1: number;
  holes: PlanHole[];
}

export interface PlanHole {
  a: number; // from and to along the axis
  b: number;
  kind: HoleKind;
  sill: number; // 0: people can walk through
}

/** `open` is where two rooms are one; `half` a wall to shoot over. */
export type HoleKind = 'open' | 'door' | 'doorway' | 'wide' | 'window' | 'half' | 'front';

export interface HighwaySpec {
  pool: { index: number; home: [x: number, z: number] }[];
  lanes: number[];
  pillars: Record<'flow' | 'speed' | 'reset', Point & { face: number }>;
  spawnZ: number;
  goneZ: number;
  zone: number;
  full: number;
  walk: number;
}

/** What a map builder returns: everything on the map that is not static geometry. */
export interface Course {
  // People, animals and vehicles
  stairs: (Point & { h?: number; heading: number })[]; // one person on each step of the fall test
  npcs: (Point & { heading: number })[]; // stay at their posts
  animals: { kind: 'animal_l' | 'animal_s'; x: number; z: number; heading: number }[];
  cars: CarEntry[];
  plan?: PlanEntry[];
  ems?: FloorPoint & { out: FloorPoint }; // where paramedics enter and leave a small indoor map

  // The player
  spawn?: Point & { yaw: number };
  places?: Place[]; // teleports of the pause menu
  walk?: WalkArea; // where people may walk

  // Scenery
  animate?: (dt: number, game?: Game | null) => void;
  dayNight?: DayNight;
  glowing?: { emissiveIntensity: number }[]; // surfaces of lamps without a switch

  // Machines, each built by its own class
  track?: { z: number; gauge: number; x0: number; x1: number; speed?: number }; // m/s
  trainButton?: Point;
  trainEvery?: number; // s
  windmill?: { hub: [number, number, number]; len: number; button: Point };
  pendulum?: { pivot: [number, number, number]; len: number; amp: number; button: Point };
  skeet?: { turret: FloorPoint & { aim: FloorPoint }; button: Point; board: Point & { ry: number } };
  containers?: ContainerSpec[] | null;
  boxReset?: Point & { range?: number }; // m
  shark?: { btn: Point; area: Rect; dump: Point };
  cooler?: Point;
  bombSite?: FloorPoint & { r: number };
  crane?: FloorPoint & { deckY: number; yaw0: number };

  // Scenarios and the two worlds with rules of their own
  scenario?: ScenarioSpec;
  cqb?: HouseSpec;
  catwalk?: Rect & { y: number };
  marks?: object;
  highway?: HighwaySpec;
  airbus?: AirlinerSpec;
  backrooms?: MazeSpec;
}

/** A course with nobody and nothing on it. */
export function emptyCourse(): Course {
  return { stairs: [], npcs: [], animals: [], cars: [] };
}
