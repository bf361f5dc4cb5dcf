// format.ts: what a custom map's file holds. Lengths in m, colours as 0xRRGGBB numbers; angles as in world/course.ts,
// and a yaw of a pane or a body takes its x axis to (cos yaw, 0, -sin yaw).

import type { Fields } from '../../../core/fields';
import type { DoorKind as AnyDoor, ContainerSpec, FloorPoint, Point, Rect, VehicleKind } from '../../course';

export const QUVMAP_VERSION = 1;
export const MAP_EXT = '.quvmap';

export interface MapFile {
  json: MapRecord;
  glb: Uint8Array<ArrayBuffer> | null; // the model
}

/** The file's `map.json` as it was written: nothing in it has been checked. */
export interface MapRecord extends Fields {
  readonly meta?: unknown; // name, description and author
  readonly compiled?: unknown; // the map is built from it alone, and the model is only its look
  readonly objects?: unknown; // without `compiled`: roles and properties of the model's objects by name
  readonly settings?: unknown; // without `compiled`: `glbT`, `half`, `colRes` and fields of the compiled record
}

/** How many of each a map may have, and how large it may be. */
export const LIMITS = {
  half: [10, 150],
  boxes: 20_000, // unless the map asks for another limit, from
  boxesMin: 1000, // to
  boxesMax: 200_000,
  boxesWarn: 4000,
  doors: 40,
  panes: 30,
  windows: 40,
  pools: 2,
  movables: 40,
  npcs: 40,
  cars: 8,
} as const;

export type DoorKind = Exclude<AnyDoor, 'pane'>;
export type MoveShape = 'container20' | 'container40' | 'crate' | 'mesh';
export type NpcMode = 'stand' | 'walk' | 'sit';
export type Sound = NonNullable<ContainerSpec['sound']>;

export const DOOR_KINDS: readonly DoorKind[] = ['wood', 'class', 'steel', 'glass'];
export const MOVE_SHAPES: readonly MoveShape[] = ['container20', 'container40', 'crate', 'mesh'];
export const NPC_MODES: readonly NpcMode[] = ['stand', 'walk', 'sit'];
export const CAR_KINDS: readonly VehicleKind[] = ['sedan', 'ev', 'bus', 'moto'];
export const SOUNDS: readonly Sound[] = ['metal', 'wood', 'plastic'];

/** Length, height and width, m, and the mass without cargo, kg. */
export const CONTAINER = {
  container20: [6.058, 2.591, 2.438, 2300],
  container40: [12.192, 2.591, 2.438, 3750],
} as const;

/** Bits of a box's last number. */
export const HIDDEN = 1; // collides, is never drawn
export const NO_SHADOW = 2;

/** Numbers of a box: its two corners, its colour and its bits. */
export const BOX_NUMBERS = 8;

/** All that a map is built from. Every number is finite and in its range, every list within its limit. */
export interface CompiledMap {
  half: number; // half the side of the square field
  floorColor: number;
  sky: number; // and of the fog
  floor: boolean; // whether the floor plane is drawn
  grid: boolean; // only the map editor shows one
  boundary: boolean; // invisible walls around the field
  fog: [near: number, far: number] | null;
  light: MapLight;
  spawn: Point & { yaw: number };
  maxBoxes: number;
  boxes: number[]; // `BOX_NUMBERS` of each
  doors: MapDoor[];
  windows: MapWindow[];
  panes: MapPane[];
  water: MapWater;
  movables: Movable[];
  npcs: MapNpc[];
  cars: MapCar[];
  hide: string[]; // nodes of the model that are not drawn
  glbT: Placement;
}

export interface MapLight {
  sky: number;
  ground: number;
  hemi: number;
  sun: number;
  sunPos: [x: number, y: number, z: number]; // only its direction counts
}

export interface MapDoor extends Point {
  kind: DoorKind; // x, y and z: the foot of the hinge
  a0: number;
  w: number;
  h: number;
  color?: number; // its kind's own when absent
  locked: boolean;
  open: [negative: number, positive: number]; // degrees
  glass: [left: number, bottom: number, right: number, top: number] | null;
}

/** Glass that cracks and never breaks, square to the axes. Its collision is a box of the list. */
export interface MapWindow {
  cx: number;
  cy: number;
  cz: number;
  sx: number;
  sy: number;
  sz: number;
  look: Look | null;
}

export interface MapPane extends Point {
  yaw: number; // x, y and z: the lower left corner
  w: number;
  h: number;
  hold: string; // edges in a frame, letters of "lrbt"; all four when empty
  look: Look | null;
}

/** Of glass. */
export interface Look {
  color: number;
  opacity: number;
  tex: string | null; // hidden node of the model whose picture it bears
}

export interface MapWater {
  level: number; // of every pool
  color: number;
  opacity: number;
  pools: MapPool[];
}

export interface MapPool extends Rect {
  floor: number; // height of its bottom
}

export interface Movable extends Point {
  shape: MoveShape; // x, y and z: its middle
  yaw: number;
  L: number; // along its x
  H: number;
  W: number; // along its z
  mass: number; // kg
  dent: boolean;
  sound: Sound;
  color: number;
  node: string | null; // leaves the still look; a body of shape "mesh" looks like it
}

export interface MapNpc extends Point {
  heading: number;
  mode: NpcMode;
}

export interface MapCar extends FloorPoint {
  kind: VehicleKind;
  heading: number;
  color: number;
}

/** Where the whole model is put. */
export interface Placement extends Point {
  rot: number; // degrees about +Y
  scale: number;
}
