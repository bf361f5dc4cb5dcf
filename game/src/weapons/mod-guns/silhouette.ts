// silhouette.ts: the outline of a model seen from its right side, as a picture for the weapon wheel.

import { type Material, Matrix4, Mesh, type Object3D, Vector3 } from 'three';
import { clamp01 } from '../../core/maths';

// The wheel's pictures lie in a box of 100 x 50 units. The outline is found on a grid four times as fine.
const BOX = { w: 100, h: 50, margin: 2 };
const FINE = 4;
const W = BOX.w * FINE;
const H = BOX.h * FINE;
const EDGE = 0.7; // cells by which every triangle grows: one that is seen from its edge still leaves a line
const SMOOTH = 0.75; // cells by which the outline may differ from the grid's
const LONGEST = 100_000; // corners of one loop

export type Point = readonly [x: number, y: number];

/** In the form of the wheel's other pictures, the muzzle or tip (-Z) to the right. Null when nothing is to be seen. */
export function silhouette(model: Object3D): string | null {
  const triangles = project(model);
  if (!fitBox(triangles)) return null;
  const grid = new Uint8Array(W * H);
  for (let i = 0; i < triangles.length; i += 6) fill(grid, triangles, i);
  const loops = outlines(grid)
    .filter((loop) => loop.length >= 4)
    .map((loop) => simplifyLoop(loop, SMOOTH))
    .filter((loop) => loop.length >= 3);
  return loops.map(pathOf).join('') || null;
}

const pathOf = (loop: readonly Point[]) => `M${loop.map(([x, y]) => `${unit(x)} ${unit(y)}`).join(' L')} Z`;

const unit = (cells: number) => Math.round((10 * cells) / FINE) / 10;

// ---- what is seen

const corner = new Vector3();
const toModel = new Matrix4();

/** Six numbers a triangle: x to the muzzle, y up, m. */
function project(model: Object3D): Float64Array {
  model.updateWorldMatrix(true, true);
  const inverse = model.matrixWorld.clone().invert();
  const out: number[] = [];
  model.traverseVisible((part) => {
    if (!(part instanceof Mesh) || isClear(part.material)) return;
    toModel.multiplyMatrices(inverse, part.matrixWorld);
    const { index, attributes } = part.geometry;
    const { position } = attributes;
    const flat = new Float64Array(2 * position.count);
    for (let i = 0; i < position.count; i++) {
      corner.fromBufferAttribute(position, i).applyMatrix4(toModel);
      flat[2 * i] = -corner.z;
      flat[2 * i + 1] = corner.y;
    }
    const count = index?.count ?? position.count;
    for (let i = 0; i < count - (count % 3); i++) {
      const at = 2 * (index ? index.getX(i) : i);
      out.push(flat[at], flat[at + 1]);
    }
  });
  return Float64Array.from(out);
}

/** A mesh with several materials always counts. */
const isClear = (material: Material | Material[]) => !Array.isArray(material) && material.transparent;

/** Brings all corners into the grid, y downwards. False when there is nothing, or nothing wide. */
function fitBox(triangles: Float64Array): boolean {
  const [low, high] = [
    [Infinity, Infinity],
    [-Infinity, -Infinity],
  ];
  for (let i = 0; i < triangles.length; i++) {
    low[i % 2] = Math.min(low[i % 2], triangles[i]);
    high[i % 2] = Math.max(high[i % 2], triangles[i]);
  }
  const [wide, tall] = [high[0] - low[0], high[1] - low[1]];
  if (!(wide > 0)) return false;
  const scale = FINE * Math.min((BOX.w - 2 * BOX.margin) / wide, (BOX.h - 2 * BOX.margin) / tall);
  for (let i = 0; i < triangles.length; i += 2) {
    triangles[i] = W / 2 + scale * (triangles[i] - (low[0] + high[0]) / 2);
    triangles[i + 1] = H / 2 - scale * (triangles[i + 1] - (low[1] + high[1]) / 2);
  }
  return true;
}

/** Sets every cell whose middle lies in the triangle or close to it. */
function fill(grid: Uint8Array, t: Float64Array, i: number): void {
  const ax = t[i];
  const ay = t[i + 1];
  const bx = t[i + 2];
  const by = t[i + 3];
  const cx = t[i + 4];
  const cy = t[i + 5];
  const way = Math.sign(beside(ax, ay, bx, by, cx, cy));
  const x0 = Math.max(0, Math.floor(Math.min(ax, bx, cx) - EDGE));
  const x1 = Math.min(W - 1, Math.ceil(Math.max(ax, bx, cx) + EDGE));
  const y0 = Math.max(0, Math.floor(Math.min(ay, by, cy) - EDGE));
  const y1 = Math.min(H - 1, Math.ceil(Math.max(ay, by, cy) + EDGE));
  for (let y = y0; y <= y1; y++) {
    for (let x = x0; x <= x1; x++) {
      const cell = y * W + x;
      if (grid[cell]) continue;
      const px = x + 0.5;
      const py = y + 0.5;
      const within =
        way !== 0 &&
        way * beside(ax, ay, bx, by, px, py) >= 0 &&
        way * beside(bx, by, cx, cy, px, py) >= 0 &&
        way * beside(cx, cy, ax, ay, px, py) >= 0;
      const near =
        within ||
        isNear(px, py, ax, ay, bx, by) ||
        isNear(px, py, bx, by, cx, cy) ||
        isNear(px, py, cx, cy, ax, ay);
      if (near) grid[cell] = 1;
    }
  }
}

/** Above 0 on one side of the line from a to b, below 0 on the other. */
const beside = (ax: number, ay: number, bx: number, by: number, px: number, py: number) =>
  (bx - ax) * (py - ay) - (by - ay) * (px - ax);

function isNear(px: number, py: number, ax: number, ay: number, bx: number, by: number): boolean {
  const dx = bx - ax;
  const dy = by - ay;
  const long = dx * dx + dy * dy;
  const u = long > 0 ? clamp01(((px - ax) * dx + (py - ay) * dy) / long) : 0;
  const ox = px - ax - u * dx;
  const oy = py - ay - u * dy;
  return ox * ox + oy * oy <= EDGE * EDGE;
}

// ---- its border

/**
 * Closed lines along the borders of all cells that are set, these on the right hand. So a hole runs the other way round
 * than what surrounds it.
 */
function outlines(grid: Uint8Array): Point[][] {
  const across = W + 1; // corners in a row
  const leave = new Map<number, number[]>(); // by corner: those to which a border leads
  const border = (from: number, to: number) => {
    const known = leave.get(from);
    if (known) known.push(to);
    else leave.set(from, [to]);
  };
  const isSet = (x: number, y: number) => x >= 0 && y >= 0 && x < W && y < H && grid[y * W + x] === 1;
  for (let y = 0; y < H; y++) {
    for (let x = 0; x < W; x++) {
      if (!isSet(x, y)) continue;
      const at = y * across + x;
      if (!isSet(x, y - 1)) border(at, at + 1);
      if (!isSet(x + 1, y)) border(at + 1, at + across + 1);
      if (!isSet(x, y + 1)) border(at + across + 1, at + across);
      if (!isSet(x - 1, y)) border(at + across, at);
    }
  }
  const loops: Point[][] = [];
  for (const [start, ways] of leave) {
    while (ways.length > 0) {
      const loop: Point[] = [];
      let at = start;
      do {
        loop.push([at % across, Math.floor(at / across)]);
        at = leave.get(at)?.pop() ?? start;
      } while (at !== start && loop.length < LONGEST);
      loops.push(loop);
    }
  }
  return loops;
}

/** Leaves out the corners of a closed line that lie no more than `eps` off the line without them. */
export function simplifyLoop(loop: readonly Point[], eps: number): Point[] {
  const [first] = loop;
  const far = farthest(loop, (p) => Math.hypot(p[0] - first[0], p[1] - first[1])).at;
  const there = simplify(loop.slice(0, far + 1), eps);
  const back = simplify([...loop.slice(far), first], eps);
  return [...there.slice(0, -1), ...back.slice(0, -1)];
}

/** Of Douglas and Peucker: an open line. */
function simplify(line: readonly Point[], eps: number): readonly Point[] {
  if (line.length < 3) return line;
  const [a, b] = [line[0], line[line.length - 1]];
  const [dx, dy] = [b[0] - a[0], b[1] - a[1]];
  const long = Math.hypot(dx, dy) || 1;
  const off = farthest(line.slice(1, -1), (p) => Math.abs(dx * (p[1] - a[1]) - dy * (p[0] - a[0])) / long);
  if (off.most <= eps) return [a, b];
  const split = off.at + 1;
  return [...simplify(line.slice(0, split + 1), eps).slice(0, -1), ...simplify(line.slice(split), eps)];
}

/** The first of the points for which `measure` is largest. */
function farthest(points: readonly Point[], measure: (p: Point) => number): { at: number; most: number } {
  let [at, most] = [0, -1];
  points.forEach((p, i) => {
    const value = measure(p);
    if (value > most) [at, most] = [i, value];
  });
  return { at, most };
}
