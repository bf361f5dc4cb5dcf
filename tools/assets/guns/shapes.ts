// shapes.ts: the bench of the gun makers: the solids of ../solids.ts with their edges broken, as a file does it, and
// with light that runs smoothly over round surfaces. Millimetres: X to the muzzle, Y up, Z to the right.

import { CubicInterpolant, ShapeUtils } from 'three';
import { mirrored, shaded } from '../normals';
import type { Corner, Point, Solid } from '../solids';
import * as raw from '../solids';

export type { Corner, Point, Solid };
export { mirrored };

const EDGE = 1; // mm, what the file takes off an edge
const EDGE_SEEN = 1.5; // mm, below which sharp edges across the gun stay as they are: they are short

export interface PlateOptions {
  edge?: number; // taken off along both faces
  corner?: number; // taken off corners that have no radius of their own
  holes?: readonly (readonly Corner[])[];
}

/** A side view in X and Y, `width` thick, the middle of its thickness at Z = 0. */
export function plate(corners: readonly Corner[], width: number, options: PlateOptions = {}): Solid {
  const { edge = EDGE, corner = edge, holes = [] } = options;
  const broken = (ring: readonly Corner[]) => breakCorners(ring, corner, corner < EDGE_SEEN);
  return shaded(raw.plate(broken(corners), width, { bevel: edge, holes: holes.map(broken) }));
}

/** A cross-section, its corners given as Z and Y, drawn out along X. */
export function bar(section: readonly Corner[], from: number, to: number, edge = EDGE, corner = edge): Solid {
  return shaded(raw.bar(breakCorners(section, corner), from, to, edge));
}

/** Seen from above: corners given as X and Z, from one height to another. */
export function slab(
  corners: readonly Corner[],
  from: number,
  to: number,
  edge = EDGE,
  corner = edge,
): Solid {
  return shaded(raw.slab(breakCorners(corners, corner), from, to, edge));
}

/** A block between two opposite corners, its edges broken. */
export function block([x0, y0, z0]: Point, [x1, y1, z1]: Point, edge = EDGE): Solid {
  const side: Corner[] = [
    [x0, y0],
    [x1, y0],
    [x1, y1],
    [x0, y1],
  ];
  return plate(side, z1 - z0, { edge }).translate(0, 0, (z0 + z1) / 2);
}

/** Corners of a rectangle in X and Y, all rounded alike. */
export function rounded(from: number, to: number, bottom: number, top: number, radius: number): Corner[] {
  return [
    [from, bottom, radius],
    [to, bottom, radius],
    [to, top, radius],
    [from, top, radius],
  ];
}

/** What cuts: a block without broken edges. */
export function gap([x0, y0, z0]: Point, [x1, y1, z1]: Point): Solid {
  return shaded(raw.block([x0, y0, z0], [x1, y1, z1]));
}

/** Takes the edge off corners without a radius and rounds the others. What comes out are plain points. */
function breakCorners(ring: readonly Corner[], by: number, keepSharp = false): Corner[] {
  const broken = ring.flatMap((corner, i): Corner[] => {
    const [x, y, radius] = corner;
    if (radius !== undefined || by === 0) return [corner];
    const towards = ([toX, toY]: Corner): Corner => {
      const k = Math.min(by / Math.hypot(toX - x, toY - y), 0.45);
      return [x + (toX - x) * k, y + (toY - y) * k];
    };
    const [before, after] = [ring[(i + ring.length - 1) % ring.length], ring[(i + 1) % ring.length]];
    if (keepSharp && isSharp(before, corner, after)) return [corner];
    return [towards(before), towards(after)];
  });
  return raw.outline(broken, arcStep).map(({ x, y }): Corner => [x, y]);
}

/** Whether the outline turns so far that light doesn't run around the corner. */
function isSharp([ax, ay]: Corner, [x, y]: Corner, [bx, by]: Corner): boolean {
  const along = (x - ax) * (bx - x) + (y - ay) * (by - y);
  return along < 0.5 * Math.hypot(x - ax, y - ay) * Math.hypot(bx - x, by - y);
}

/** Rad between two points of a rounded corner: finer, the larger it is. */
function arcStep(radius: number): number {
  return Math.PI / (radius <= 6 ? 4 : radius < 11 ? 6 : radius < 15 ? 8 : 12);
}

/** Turned about the X axis: a closed profile of places along it and radii. */
export function turned(profile: readonly (readonly [x: number, radius: number])[], facets?: number): Solid {
  return shaded(raw.lathe(profile, facets ?? facetsFor(Math.max(...profile.map(([, radius]) => radius)))));
}

/** Rings on a tube have as many facets as the tube, or their seam breaks into slivers. */
function facetsFor(radius: number): number {
  return radius < 4 ? 8 : radius < 7 ? 12 : radius < 18 ? 24 : 32;
}

export interface RodOptions {
  bore?: number; // radius of a hole from end to end
  edge?: number;
  facets?: number;
}

/** A four-sided point that looks to the right, its foot sunk below Z = 0. Its facets keep their own light. */
export function peak(radius: number, height: number): Solid {
  return raw
    .lathe(
      [
        [-height, 0],
        [-height, radius],
        [0, radius],
        [height, 0],
      ],
      4,
    )
    .rotate(0, -90, 0);
}

/** A round rod or tube about the X axis. */
export function rod(from: number, to: number, radius: number, options: RodOptions = {}): Solid {
  const { bore = 0, edge = Math.min(EDGE, radius / 3), facets } = options;
  return turned(
    [
      [from, bore],
      [from, radius - edge],
      [from + edge, radius],
      [to - edge, radius],
      [to, radius - edge],
      [to, bore],
    ],
    facets,
  );
}

/** The same rod across the gun, its middle at Z = 0: pins, screws, pivots. */
export function crossRod(width: number, radius: number, options: RodOptions = {}): Solid {
  return rod(-width / 2, width / 2, radius, options).rotate(0, 90, 0);
}

/** A cut across a body that runs along X: a box with rounded corners. */
export interface Cut {
  x: number;
  top: number;
  bottom: number;
  half: number; // of its width
  round?: number; // radius of the upper corners
  under?: number; // of the lower ones, where they differ
}

/** A body carved to the cuts, which stand in the order of X: stocks, handguards, covers. */
export function carved(cuts: readonly Cut[], options: CarveOptions = {}): Solid {
  const rows = cuts.map(({ x, top, bottom, half, round = 4, under = round }) => [
    x,
    (top + bottom) / 2,
    (top - bottom) / 2,
    half,
    round,
    under,
  ]);
  return carve(rows, options, ([x, middle, a, half, round, under], facets) =>
    roundedBox(a, half, round, under, facets).map(([up, side]): Point => [x, middle + up, side]),
  );
}

/** A cut across a grip, seen from above. */
export interface GripCut {
  y: number;
  front: number;
  back: number;
  half: number; // of its width
  round?: number; // radius of the front corners
  behind?: number; // of those at the back, where they differ
  lean?: number; // degrees by which its front hangs down
}

/** A grip or magazine carved to the cuts, which stand in the order of Y, the lowest first. */
export function carvedUp(cuts: readonly GripCut[], options: CarveOptions = {}): Solid {
  const rows = cuts.map(({ y, front, back, half, round = 6, behind = round, lean = 0 }) => [
    y,
    (front + back) / 2,
    (front - back) / 2,
    half,
    round,
    behind,
    (lean * Math.PI) / 180,
  ]);
  return carve(rows, options, ([y, middle, a, half, round, behind, lean], facets) =>
    roundedBox(a, half, round, behind, facets)
      .map(([along, side]): Point => [middle + along * Math.cos(lean), y - along * Math.sin(lean), side])
      .reverse(),
  );
}

export interface CarveOptions {
  between?: number; // further cuts between two, on a smooth curve; 0 leaves straight lines
  edge?: number; // taken off at both ends
  round?: number; // facets of a rounded corner
}

function carve(
  rows: readonly number[][],
  { between = 0, edge = EDGE, round = 3 }: CarveOptions,
  ring: (row: readonly number[], round: number) => Point[],
): Solid {
  const fine = between > 0 ? smooth(rows, between) : [...rows];
  const [first, last] = [fine[0], fine[fine.length - 1]];
  if (edge > 0) {
    fine.splice(0, 1, inset(first, edge), [first[0] + edge, ...first.slice(1)]);
    fine.splice(-1, 1, [last[0] - edge, ...last.slice(1)], inset(last, edge));
  }
  return shaded(raw.loft(fine.map((row) => ring(row, round))));
}

function inset([at, middle, a, half, ...rest]: readonly number[], by: number): number[] {
  return [at, middle, a - by, half - by, ...rest];
}

function smooth(rows: readonly number[][], between: number): number[][] {
  const curve = new CubicInterpolant(
    Float32Array.from(rows, ([at]) => at),
    Float32Array.from(rows.flatMap((row) => row.slice(1))),
    rows[0].length - 1,
  );
  return rows.flatMap(([at], i) => {
    const next = rows[i + 1]?.[0];
    if (next === undefined) return [[...rows[i]]];
    return Array.from({ length: between + 1 }, (_, k) => {
      const here = at + ((next - at) * k) / (between + 1);
      return [here, ...(curve.evaluate(here) as Float32Array)];
    });
  });
}

/** Around a box of the half sizes `a` and `b`, with its own corner radius at the ends +a and -a. */
function roundedBox(
  a: number,
  b: number,
  radiusUp: number,
  radiusDown: number,
  facets: number,
): [number, number][] {
  return [0, 1, 2, 3].flatMap((quarter) => {
    const up = quarter === 0 || quarter === 3 ? 1 : -1;
    const right = quarter < 2 ? 1 : -1;
    const r = Math.min(up > 0 ? radiusUp : radiusDown, a, b);
    return Array.from({ length: facets + 1 }, (_, i): [number, number] => {
      const angle = ((quarter + i / facets) * Math.PI) / 2;
      return [up * (a - r) + r * Math.cos(angle), right * (b - r) + r * Math.sin(angle)];
    });
  });
}

export interface Arc {
  at: readonly [x: number, y: number]; // where the section's middle starts, at the top
  radius: number; // to the middle of the bend, which lies ahead
  from?: number; // degrees walked before it starts: it leans from the first
  to: number; // degrees walked down and forward
  steps?: number;
}

/** A cross-section drawn downwards along an arc: curved magazines. Its corners are given as X and Z. */
export function arched(section: readonly Corner[], arc: Arc, edge = EDGE): Solid {
  const { at, radius, from = 0, to, steps = 10 } = arc;
  const ring = raw.outline(breakCorners(section, edge));
  if (ShapeUtils.isClockWise(ring)) ring.reverse();
  const rad = (degrees: number) => (degrees * Math.PI) / 180;
  const [middleX, middleY] = [at[0] + radius * Math.cos(rad(from)), at[1] + radius * Math.sin(rad(from))];
  const rings = Array.from({ length: steps + 1 }, (_, i) => {
    const angle = rad(from + ((to - from) * i) / steps);
    return ring.map(
      ({ x, y }): Point => [
        middleX - (radius - x) * Math.cos(angle),
        middleY - (radius - x) * Math.sin(angle),
        y,
      ],
    );
  });
  return shaded(raw.loft(rings));
}

/** A strip of sheet metal bent along a path in X and Y: trigger guards, loops, levers. */
export function strap(path: readonly Corner[], thickness: number, width: number, edge = 0.6): Solid {
  const line = bend(path);
  const side = (way: number) =>
    line.map(([x, y], i): Corner => {
      const [ax, ay] = line[Math.max(0, i - 1)];
      const [bx, by] = line[Math.min(line.length - 1, i + 1)];
      const k = (way * thickness) / 2 / Math.hypot(bx - ax, by - ay);
      return [x - (by - ay) * k, y + (bx - ax) * k];
    });
  return plate([...side(1), ...side(-1).reverse()], width, { edge, corner: 0 });
}

/** The path with its corners rounded. */
function bend(path: readonly Corner[]): Corner[] {
  const inner = raw.outline(
    path.map((corner, i) => (i === 0 || i === path.length - 1 ? [corner[0], corner[1]] : corner)),
    arcStep,
  );
  return inner.map(({ x, y }): Corner => [x, y]);
}

export function join(...solids: readonly (Solid | readonly Solid[])[]): Solid {
  return raw.Manifold.union(solids.flat());
}

export function cut(from: Solid, ...tools: readonly (Solid | readonly Solid[])[]): Solid {
  return from.subtract(join(...tools));
}

/** A piece on the right and its twin on the left. */
export function bothSides(right: Solid): Solid {
  return right.add(mirrored(right));
}

/** `count` copies, each moved on by the step. */
export function row(piece: Solid, count: number, [x, y, z]: Point): Solid[] {
  return Array.from({ length: count }, (_, i) => piece.translate(x * i, y * i, z * i));
}
