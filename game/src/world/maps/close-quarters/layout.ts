// layout.ts: rolls a house: 12 rooms in a grid, how they are joined, and what stands in them. Every load has another one.
// All that is drawn or stops anybody is built from this record.

import { chance, pick, shuffled, uniform } from '../../../core/random';
import type { FloorPoint, HoleKind, HouseRoom, PlanHole, PlanWall, Rect } from '../../course';
import { type Furniture, furnish } from './furnishing';
import { areJoined } from './ways';

export const WALL = { high: 2.44, thick: 0.12 }; // m
export const POST = 0.09; // m, its side
const DOOR_TOP = 2.03; // m
const COLUMNS = 4;
const ROWS = 3;
const FRONT_Z = 2; // m, the south wall

export interface Wall extends PlanWall {
  holes: Hole[];
  out: -1 | 0 | 1; // where outdoors lies on the other axis; 0 between two rooms
}

export interface Hole extends PlanHole {
  top: number; // m
  glazed: boolean;
}

/** A room's number on its north wall. */
export interface RoomNumber {
  cell: number; // the room's place; it shows one more
  x: number;
  y: number;
  z: number;
  w: number;
  h: number;
  ry: number;
}

export interface Layout extends Rect, Furniture {
  walls: Wall[];
  posts: FloorPoint[]; // in the middle of where two rooms are one
  entryX: number; // middle of the front door
  catZ: number; // line of the catwalk
  ladder: FloorPoint;
  rooms: HouseRoom[];
  numbers: RoomNumber[];
}

export function rollLayout(): Layout {
  const xs = lines(COLUMNS, 4.2, 6);
  const half = xs[COLUMNS] / 2;
  const grid: Grid = {
    xs: xs.map((x) => x - half),
    zs: lines(ROWS, 4, 5.6).map((z) => z + FRONT_Z),
    front: Math.floor(COLUMNS * Math.random()),
  };
  const walls = [...innerWalls(grid), ...outerWalls(grid)];
  const rooms = roomsOf(grid);
  const doorways = walls.flatMap(doorwaysOf);
  const catZ = grid.zs[1];
  const house = {
    x0: -half,
    x1: half,
    z0: FRONT_Z,
    z1: grid.zs[ROWS],
    walls,
    posts: walls.flatMap((wall) =>
      wall.holes.filter(({ kind }) => kind === 'open').map(() => middleOf(wall)),
    ),
    entryX: (grid.xs[grid.front] + grid.xs[grid.front + 1]) / 2,
    catZ,
    ladder: { x: half + 0.45, z: catZ },
    rooms,
    numbers: rooms.flatMap((room, cell) => numberOf(room, cell, walls, doorways)),
  };
  return { ...house, ...furniture(house, doorways) };
}

const TRIES = 5;

/** In one house of 140 it cuts a room in two, and what lies behind it off from the front door: then it is placed anew. */
function furniture(house: Omit<Layout, keyof Furniture>, doorways: readonly FloorPoint[]): Furniture {
  const fixed = [...house.walls.flatMap(solidOf), ...house.posts.map(({ x, z }) => around(x, z, POST, POST))];
  const inside = { x: house.entryX, z: house.z0 + 0.7 };
  for (let n = 0; n < TRIES; n++) {
    const all = furnish(house.rooms, doorways);
    const cover = all.cover.map(({ x, z, ex, ez }) => around(x, z, ex, ez));
    if (areJoined(house, [...fixed, ...cover], inside, doorways)) return all;
  }
  return { cover: [], mattresses: [], spots: [] };
}

const around = (x: number, z: number, sx: number, sz: number): Rect => ({
  x0: x - sx / 2,
  x1: x + sx / 2,
  z0: z - sz / 2,
  z1: z + sz / 2,
});

// ---- the grid

interface Grid {
  xs: number[]; // m, its lines
  zs: number[];
  front: number; // column of the front door
}

/** From 0 on, so many cells from `least` to `most` m wide. */
function lines(cells: number, least: number, most: number): number[] {
  const at = [0];
  for (let i = 0; i < cells; i++) at.push(at[i] + uniform(least, most));
  return at;
}

function roomsOf({ xs, zs, front }: Grid): HouseRoom[] {
  const wall = WALL.thick / 2;
  return Array.from({ length: ROWS * COLUMNS }, (_, cell) => {
    const [c, r] = [cell % COLUMNS, Math.floor(cell / COLUMNS)];
    return {
      x0: xs[c] + wall,
      x1: xs[c + 1] - wall,
      z0: zs[r] + wall,
      z1: zs[r + 1] - wall,
      entry: r === 0 && c === front,
    };
  });
}

// ---- how the rooms are joined

/** Between two neighbours; `across` when it runs along Z. */
interface Edge {
  across: boolean;
  c: number; // of the first of them
  r: number;
  kind: HoleKind | null; // null: a solid wall
}

type Odds = readonly (readonly [HoleKind, number])[];

const WAYS: Odds = [
  ['open', 0.14],
  ['door', 0.48],
  ['doorway', 0.24],
  ['wide', 0.14],
];
const MORE: Odds = [
  ['doorway', 0.4],
  ['window', 0.35],
  ['half', 0.25],
];

function innerWalls({ xs, zs }: Grid): Wall[] {
  return join(edges()).map(({ across, c, r, kind }) => {
    const wall: Wall = across
      ? { axis: 'z', c: xs[c + 1], u0: zs[r], u1: zs[r + 1], holes: [], out: 0 }
      : { axis: 'x', c: zs[r + 1], u0: xs[c], u1: xs[c + 1], holes: [], out: 0 };
    if (kind === 'open') wall.holes.push(hole(kind, wall.u0 + 0.35, wall.u1 - wall.u0 - 0.7));
    else if (kind) wall.holes.push(anywhere(wall, kind));
    return wall;
  });
}

function edges(): Edge[] {
  const list: Edge[] = [];
  for (let r = 0; r < ROWS; r++)
    for (let c = 0; c < COLUMNS - 1; c++) list.push({ across: true, c, r, kind: null });
  for (let r = 0; r < ROWS - 1; r++)
    for (let c = 0; c < COLUMNS; c++) list.push({ across: false, c, r, kind: null });
  return list;
}

/** A random tree of ways leads to every room. Some of the other walls are opened, too: to walk, look or shoot through. */
function join(all: Edge[]): Edge[] {
  const group = Array.from({ length: ROWS * COLUMNS }, (_, cell) => cell);
  const order = shuffled(all);
  for (const edge of order) {
    const a = edge.r * COLUMNS + edge.c;
    const [from, to] = [group[a], group[a + (edge.across ? 1 : COLUMNS)]];
    if (from === to) continue;
    group.forEach((g, cell) => {
      if (g === from) group[cell] = to;
    });
    edge.kind = pick(WAYS);
  }
  for (const edge of order) {
    if (!edge.kind && chance(0.35)) edge.kind = pick(MORE);
  }
  return all;
}

// ---- the outer walls

function outerWalls({ xs, zs, front }: Grid): Wall[] {
  const back = Math.floor(COLUMNS * Math.random());
  const walls: Wall[] = [];
  for (let c = 0; c < COLUMNS; c++) {
    const south: Wall = { axis: 'x', c: zs[0], u0: xs[c], u1: xs[c + 1], holes: [], out: -1 };
    const north: Wall = { ...south, c: zs[ROWS], holes: [], out: 1 };
    if (c === front) south.holes.push(centred(south, 'front'));
    else if (chance(0.55)) south.holes.push(centred(south, 'window'));
    if (c === back) north.holes.push(hole('door', north.u0 + 0.8));
    else if (chance(0.45)) north.holes.push(centred(north, 'window'));
    walls.push(south, north);
  }
  for (let r = 0; r < ROWS; r++) {
    for (const [c, out] of [[xs[0], -1] as const, [xs[COLUMNS], 1] as const]) {
      const wall: Wall = { axis: 'z', c, u0: zs[r], u1: zs[r + 1], holes: [], out };
      if (chance(0.45)) wall.holes.push(centred(wall, 'window'));
      walls.push(wall);
    }
  }
  return walls;
}

// ---- holes

/** People find their way through nothing narrower than 1.1 m: their grid has a cell each 0.5 m, 0.3 m off the walls. */
const HOLES: Record<HoleKind, { wide: number; sill: number; top: number }> = {
  open: { wide: 0, sill: 0, top: WALL.high }, // as wide as its wall allows
  door: { wide: 1.15, sill: 0, top: DOOR_TOP },
  doorway: { wide: 1.25, sill: 0, top: DOOR_TOP },
  wide: { wide: 2, sill: 0, top: DOOR_TOP },
  front: { wide: 1.16, sill: 0, top: DOOR_TOP },
  window: { wide: 1.3, sill: 1, top: 1.95 },
  half: { wide: 1.8, sill: 1.05, top: WALL.high },
};
const BESIDE = 0.6; // m of wall on either side

function hole(kind: HoleKind, a: number, wide = HOLES[kind].wide): Hole {
  const { sill, top } = HOLES[kind];
  return { a, b: a + wide, kind, sill, top, glazed: kind === 'window' && chance(0.5) };
}

function anywhere({ u0, u1 }: Wall, kind: HoleKind): Hole {
  return hole(kind, u0 + BESIDE + uniform(0, Math.max(0, u1 - u0 - HOLES[kind].wide - 2 * BESIDE)));
}

function centred({ u0, u1 }: Wall, kind: HoleKind): Hole {
  return hole(kind, (u0 + u1 - HOLES[kind].wide) / 2);
}

const pointOn = ({ axis, c }: Wall, u: number): FloorPoint =>
  axis === 'x' ? { x: u, z: c } : { x: c, z: u };

const middleOf = (wall: Wall): FloorPoint => pointOn(wall, (wall.u0 + wall.u1) / 2);

/** The middles of those that people walk through. */
function doorwaysOf(wall: Wall): FloorPoint[] {
  return wall.holes.filter(({ sill }) => sill === 0).map(({ a, b }) => pointOn(wall, (a + b) / 2));
}

/** What people can't walk through, windows included. */
function solidOf({ axis, c, u0, u1, holes }: Wall): Rect[] {
  const { thick } = WALL;
  const ways = holes.filter(({ sill }) => sill === 0);
  const from = [u0, ...ways.map(({ b }) => b)];
  const to = [...ways.map(({ a }) => a), u1];
  return from.map((a, i) => {
    const [middle, long] = [(a + to[i]) / 2, to[i] - a];
    return axis === 'x' ? around(middle, c, long, thick) : around(c, middle, thick, long);
  });
}

// ---- numbers on the walls

const NUMBER = { side: 0.45, up: 1.9, off: 0.008, tries: 10 }; // m

/** On a free stretch of the north wall; a room without one has no number. */
function numberOf(
  { x0, x1, z1 }: HouseRoom,
  cell: number,
  walls: readonly Wall[],
  doorways: readonly FloorPoint[],
): RoomNumber[] {
  const line = z1 + WALL.thick / 2;
  const north = walls.filter(
    ({ axis, c, u0, u1 }) => axis === 'x' && Math.abs(c - line) < 0.01 && u0 < x1 && u1 > x0,
  );
  const holes = north.flatMap((wall) => wall.holes);
  for (let n = 0; n < NUMBER.tries; n++) {
    const x = x0 + 0.45 + uniform(0, Math.max(0.1, x1 - x0 - 0.9));
    if (holes.some(({ a, b }) => a < x + 0.32 && b > x - 0.32)) continue;
    if (doorways.some((door) => Math.hypot(door.x - x, door.z - z1) < 0.9)) continue;
    const { side, up, off } = NUMBER;
    return [{ cell, x, y: up, z: z1 - off, w: side, h: side, ry: Math.PI }];
  }
  return [];
}
