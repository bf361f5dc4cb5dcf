// placing.ts: one car, one laptop, one tablet and a few dead people in each period, and where the player wakes up.

import { type Group, Matrix4, Quaternion, Vector3 } from 'three';
import type { CarEntry, FloorPoint, Point } from '../../course';
import { laptop, tablet } from '../../props/computers';
import { SCREEN_URL } from '../../props/screens';
import type { World } from '../../world';
import { answers, CELL, CELLS, cellNumber, hash, mod, PERIOD, ZONE_CELLS } from './hash';
import { PIT } from './pits';
import { edgeOf, pillarAt, THICK } from './walls';
import { kindOfCell, underOpening } from './zones';

type Cell = readonly [wi: number, wj: number];

// ---- where the player wakes up

/** A cell without walls or a pillar near the middle of the first zone. */
const spawnCell: Cell = findSpawn();

function findSpawn(): Cell {
  for (let r = 0; r <= 3; r++) {
    for (let a = 0; a < ZONE_CELLS; a++) {
      for (let b = 0; b < ZONE_CELLS; b++) {
        const near = Math.max(Math.abs(a - 1.5), Math.abs(b - 1.5)) <= r + 0.5;
        if (near && wallsAround(a, b).length === 0 && !pillarAt(a, b)) return [a, b];
      }
    }
  }
  return [1, 1];
}

/** Looks down the longer way. */
export function spawnPoint(): Point & { yaw: number } {
  const [wi, wj] = spawnCell;
  const yaw = edgeOf(wi + 1, wj, 0) ? Math.PI : -Math.PI / 2;
  return { x: CELL * (wi + 0.5), y: 0, z: CELL * (wj + 0.5), yaw };
}

function nearSpawn(wi: number, wj: number): boolean {
  const apart = (w: number, s: number) => Math.abs(mod(w - s + CELLS / 2, CELLS) - CELLS / 2);
  return apart(wi, spawnCell[0]) <= 1 && apart(wj, spawnCell[1]) <= 1;
}

// ---- walls of a cell

interface CellWall {
  readonly face: FloorPoint; // the middle of its inner face
  readonly heading: number; // from the cell towards it
  readonly along: FloorPoint; // unit vector
}

/** East, west, south and north, as far as there are any. */
function wallsAround(wi: number, wj: number): CellWall[] {
  const [x, z] = [CELL * (wi + 0.5), CELL * (wj + 0.5)];
  const out = CELL / 2 - THICK / 2;
  const [alongX, alongZ] = [
    { x: 1, z: 0 },
    { x: 0, z: 1 },
  ];
  const sides = [
    { wall: edgeOf(wi, wj, 0), face: { x: x + out, z }, heading: Math.PI / 2, along: alongZ },
    { wall: edgeOf(wi - 1, wj, 0), face: { x: x - out, z }, heading: -Math.PI / 2, along: alongZ },
    { wall: edgeOf(wi, wj, 1), face: { x, z: z + out }, heading: 0, along: alongX },
    { wall: edgeOf(wi, wj - 1, 1), face: { x, z: z - out }, heading: Math.PI, along: alongX },
  ];
  return sides.filter(({ wall }) => wall !== null);
}

// ---- what stands about

export type ComputerKind = 'laptop' | 'tablet';

/** A loose computer: how it is drawn, and the rigid box that it is. */
export interface MazeItem {
  readonly g: Group;
  readonly kind: ComputerKind;
  readonly co: Vector3; // the box's centre from the group's origin, m
  readonly half: Vector3; // m
  readonly sink: number; // m that it is drawn lower than the box, whose corners are thicker
  readonly p: Vector3; // where its centre lies at first
  readonly q: Quaternion;
}

export interface Corpse extends FloorPoint {
  readonly yaw: number; // rad; the place is that from its cell's north-west corner
  readonly female: boolean;
}

export interface Placed {
  readonly car: CarEntry;
  readonly items: MazeItem[];
  readonly corpses: Map<number, Corpse>; // by the number of their cell
}

const PAINTS = [0x8a1e1e, 0x2d4f7a, 0xc9c9c4, 0x3c3c3c, 0x6b6f3a, 0x5a2f4f]; // old and dirty

/** Keeps what was put down apart. */
class Floor {
  private readonly cells = new Set<number>();
  private readonly things: FloorPoint[] = [];

  isFree(wi: number, wj: number): boolean {
    const kind = kindOfCell(wi, wj);
    return kind !== 'atrium' && kind !== 'pits' && !this.isTaken(wi, wj);
  }

  isTaken(wi: number, wj: number): boolean {
    return nearSpawn(wi, wj) || this.cells.has(cellNumber(wi, wj));
  }

  isFar({ x, z }: FloorPoint, least: number): boolean {
    const apart = (d: number) => mod(d + PERIOD / 2, PERIOD) - PERIOD / 2;
    return this.things.every((thing) => Math.hypot(apart(x - thing.x), apart(z - thing.z)) > least);
  }

  take(thing: FloorPoint, ...cells: Cell[]): void {
    this.things.push(thing);
    for (const [wi, wj] of cells) this.cells.add(cellNumber(wi, wj));
  }
}

export function placeThings(W: World): Placed {
  const floor = new Floor();
  const car = parkCar(floor);
  const items = layComputers(W, floor);
  return { car, items, corpses: layCorpses(floor) };
}

/** Every cell of the copy around the middle, in an order of chance. */
const candidates: readonly Cell[] = Array.from({ length: CELLS * CELLS }, (_, n) => {
  const middle = (i: number) => (i >= CELLS / 2 ? i - CELLS : i);
  const [i, j] = [Math.floor(n / CELLS), n % CELLS];
  return { cell: [middle(i), middle(j)] as const, lot: hash(i, j, 150) };
})
  .sort((a, b) => a.lot - b.lot)
  .map(({ cell }) => cell);

function parkCar(floor: Floor): CarEntry {
  for (const cell of candidates) {
    const [wi, wj] = cell;
    const axis = hash(wi, wj, 151) < 0.5 ? 0 : 1; // of the pair of cells in which it lies
    const next: Cell = axis === 0 ? [wi + 1, wj] : [wi, wj + 1];
    if (!floor.isFree(wi, wj) || !floor.isFree(...next) || edgeOf(wi, wj, axis)) continue;
    const R = answers(wi, wj, 152);
    const x = CELL * (axis === 1 ? wi + 0.5 : wi + 1) + 0.3 * (R() - 0.5);
    const z = CELL * (axis === 1 ? wj + 1 : wj + 0.5) + 0.3 * (R() - 0.5);
    if (!floor.isFar({ x, z }, 18)) continue;
    const heading = (axis === 1 ? 0 : Math.PI / 2) + (R() < 0.5 ? Math.PI : 0) + 0.12 * (R() - 0.5);
    const kind = R() < 0.6 ? 'sedan' : 'ev';
    const color = PAINTS[Math.floor(PAINTS.length * R())];
    floor.take({ x, z }, cell, next);
    return { kind, x, z, heading, color, fixed: true, wreck: Math.floor(1e6 * R()) };
  }
  throw new Error('The maze has no room for its car.');
}

// ---- the laptop and the tablet

const BOX = {
  laptop: { co: [0.036, 0.105, 0], half: [0.144, 0.105, 0.155], sink: 0 },
  // Twice as thick as it looks: what is thinner rocks on its corners for ever
  tablet: { co: [0, 0.003, 0], half: [0.0895, 0.006, 0.124], sink: 0.007 },
} as const;
const LIES = 0.01; // m: how high its rounded corners hold a flat tablet's middle
const GAP = 0.002; // m that a leaning one has to fall
const SCREENS = { laptop: SCREEN_URL, tablet: 'models/texture/screen.png.png' };
const UP = new Vector3(0, 1, 0);

type Pose = Pick<MazeItem, 'p' | 'q'>;

function layComputers(W: World, floor: Floor): MazeItem[] {
  const missing = new Set<ComputerKind>(['laptop', 'tablet']);
  const items: MazeItem[] = [];
  for (const cell of candidates) {
    if (missing.size === 0) break;
    const [wi, wj] = cell;
    if (!floor.isFree(wi, wj)) continue;
    const R = answers(wi, wj, 160);
    const walls = wallsAround(wi, wj);
    const wall = walls.length > 0 ? walls[Math.floor(walls.length * R())] : null;
    const kind = !missing.has('laptop') || (missing.has('tablet') && R() < 0.55) ? 'tablet' : 'laptop';
    const at = { x: CELL * wi + 0.8 + 2.4 * R(), z: CELL * wj + 0.8 + 2.4 * R() };
    const pose = kind === 'laptop' ? laptopPose(at, wall, R) : tabletPose(at, wall, R);
    if (!floor.isFar(pose.p, 10)) continue;
    floor.take(pose.p, cell);
    missing.delete(kind);
    const build = kind === 'laptop' ? laptop : tablet;
    const g = build(W, pose.p.x, 0, pose.p.z, 0, SCREENS[kind]);
    const { co, half, sink } = BOX[kind];
    items.push({ g, kind, co: new Vector3(...co), half: new Vector3(...half), sink, ...pose });
  }
  return items;
}

/** Open on the floor, now and then with its back to a wall. */
function laptopPose(at: FloorPoint, wall: CellWall | null, R: () => number): Pose {
  let { x, z } = at;
  let yaw = 6.28 * R();
  if (wall && R() < 0.5) {
    ({ x, z } = before(wall, 0.22, 2.4 * (R() - 0.5)));
    yaw = wall.heading - Math.PI / 2 + 0.3 * (R() - 0.5);
  }
  const q = new Quaternion().setFromAxisAngle(UP, yaw);
  const p = new Vector3(...BOX.laptop.co).applyQuaternion(q);
  return { p: p.add(new Vector3(x, 0, z)), q };
}

/** Leaning on a wall with its screen to the room, or flat. */
function tabletPose(at: FloorPoint, wall: CellWall | null, R: () => number): Pose {
  const [long] = BOX.tablet.half;
  if (wall && R() < 0.6) {
    const tilt = 0.18 + 0.17 * R(); // rad from upright
    const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)];
    const { x, z } = before(wall, long * sin + LIES * cos + GAP, 2.4 * (R() - 0.5));
    const towards = new Vector3(Math.sin(wall.heading), 0, Math.cos(wall.heading));
    const top = towards.clone().multiplyScalar(sin).addScaledVector(UP, cos);
    const screen = towards.multiplyScalar(-cos).addScaledVector(UP, sin);
    const basis = new Matrix4().makeBasis(top, screen, top.clone().cross(screen));
    return {
      p: new Vector3(x, long * cos + LIES * sin + GAP, z),
      q: new Quaternion().setFromRotationMatrix(basis),
    };
  }
  const q = new Quaternion().setFromAxisAngle(UP, 6.28 * R());
  if (R() < 0.3) q.multiply(new Quaternion(1, 0, 0, 0)); // on its face
  return { p: new Vector3(at.x, LIES, at.z), q };
}

/** So many m before a wall, and along it from its middle. */
function before({ face, heading, along }: CellWall, gap: number, aside: number): FloorPoint {
  return {
    x: face.x - gap * Math.sin(heading) + aside * along.x,
    z: face.z - gap * Math.cos(heading) + aside * along.z,
  };
}

// ---- dead people

function layCorpses(floor: Floor): Map<number, Corpse> {
  const corpses = new Map<number, Corpse>();
  for (let i = 0; i < CELLS; i++) {
    for (let j = 0; j < CELLS; j++) {
      if (underOpening(i, j) || PIT[cellNumber(i, j)] || floor.isTaken(i, j)) continue;
      if (hash(i, j, 30) >= (kindOfCell(i, j) === 'dark' ? 0.027 : 0.01)) continue;
      const place = (question: number) => 0.9 + 2.2 * hash(i, j, question);
      corpses.set(cellNumber(i, j), {
        x: place(31),
        z: place(32),
        yaw: 6.28 * hash(i, j, 33),
        female: hash(i, j, 34) < 0.4,
      });
    }
  }
  return corpses;
}
