// edges.ts: what a cut body still needs: no hair-thin gaps where it bends, and sharp edges where it is folded.

import { type Corner, GONE, type Patchwork } from './patchwork';

const SHARP = Math.cos((40 * Math.PI) / 180);
const ON_EDGE = 3e-4; // m: a corner that lies on its neighbour's edge
const SPLINTER = 1e-4; // m high
const NEAR_END = 2e-5; // m from its ends
const PASSES = 6; // a triangle has three edges, and so have its pieces

/**
 * A cut may end in the middle of a neighbour's edge. On a flat panel nobody sees it; a dent would open it. The
 * neighbour gets a corner there. `made`: corners that there were before the cuts.
 */
export function closeGaps(sheet: Patchwork, made: number): void {
  dropSplinters(sheet);
  for (let n = 0; n < PASSES; n++) if (!closeSome(sheet, made)) return;
}

/** Thinner than a hair, they close nothing that their neighbours' corners won't. */
function dropSplinters(sheet: Patchwork): void {
  const { points, index, panels } = sheet;
  for (let t = 0; t < panels.length; t++) {
    const [a, b, c] = [points[index[3 * t]], points[index[3 * t + 1]], points[index[3 * t + 2]]];
    const long = Math.max(distance(a, b), distance(b, c), distance(c, a));
    if (crossed(a, b, c, normal) / long < SPLINTER) sheet.remove(t);
  }
}

const normal = [0, 0, 0];

const distance = (a: Corner, b: Corner) => Math.sqrt((a.x - b.x) ** 2 + (a.y - b.y) ** 2 + (a.z - b.z) ** 2);

/** (b - a) x (c - a), and its length. */
function crossed(a: Corner, b: Corner, c: Corner, out: number[]): number {
  const ux = b.x - a.x;
  const uy = b.y - a.y;
  const uz = b.z - a.z;
  const vx = c.x - a.x;
  const vy = c.y - a.y;
  const vz = c.z - a.z;
  out[0] = uy * vz - uz * vy;
  out[1] = uz * vx - ux * vz;
  out[2] = ux * vy - uy * vx;
  return Math.sqrt(out[0] ** 2 + out[1] ** 2 + out[2] ** 2);
}

function closeSome(sheet: Patchwork, made: number): boolean {
  const { points, index, panels } = sheet;
  const open = openEdges(sheet, made);
  const ends = slices([...new Set(open.map((i) => index[i]))].map((corner) => points[corner]));
  let closed = false;
  for (const i of open) {
    const t = Math.floor(i / 3);
    if (panels[t] === GONE) continue; // by another of its edges
    const panel = panels[t];
    const [a, b, far] = [index[i], index[next(i)], index[next(next(i))]];
    const between = within(points[a], points[b], ends);
    if (between.length === 0) continue;
    const along = [a, ...between.map((p) => sheet.corner(p, panel)), b];
    for (let k = 0; k + 1 < along.length; k++) sheet.triangle(far, along[k], along[k + 1], panel);
    sheet.remove(t);
    closed = true;
  }
  return closed;
}

/** The place after i in its triangle. */
const next = (i: number) => (i % 3 === 2 ? i - 2 : i + 1);

/** Edges near a cut on one side of which there is nothing, by the place of the corner where they begin. */
function openEdges({ index, panels, points, spots }: Patchwork, made: number): number[] {
  const near = new Uint8Array(points.length);
  for (let i = made; i < points.length; i++) near[spots[i]] = 1;
  for (let i = 0; i < index.length; i++) if (panels[Math.floor(i / 3)] === GONE) near[spots[index[i]]] = 1;
  const edges = new Set<number>();
  const list: number[] = [];
  for (let i = 0; i < index.length; i++) {
    if (panels[Math.floor(i / 3)] === GONE) continue;
    const [from, to] = [spots[index[i]], spots[index[next(i)]]];
    if (near[from] === 0 || near[to] === 0) continue;
    edges.add(from * 2 ** 20 + to);
    list.push(i);
  }
  return list.filter((i) => !edges.has(spots[index[next(i)]] * 2 ** 20 + spots[index[i]]));
}

const SLICE = 0.05; // m along the car

type Slices = ReadonlyMap<number, readonly Corner[]>;

function slices(corners: readonly Corner[]): Slices {
  const sorted = new Map<number, Corner[]>();
  for (const p of corners) {
    const slice = Math.floor(p.z / SLICE);
    const there = sorted.get(slice);
    if (there) there.push(p);
    else sorted.set(slice, [p]);
  }
  return sorted;
}

/** Those strictly between a and b, in order. */
function within(a: Corner, b: Corner, corners: Slices): Corner[] {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const dz = b.z - a.z;
  const long = Math.sqrt(dx * dx + dy * dy + dz * dz);
  const found: { t: number; p: Corner }[] = [];
  const last = Math.floor((Math.max(a.z, b.z) + ON_EDGE) / SLICE);
  for (let slice = Math.floor((Math.min(a.z, b.z) - ON_EDGE) / SLICE); slice <= last; slice++) {
    for (const p of corners.get(slice) ?? []) {
      const ex = p.x - a.x;
      const ey = p.y - a.y;
      const ez = p.z - a.z;
      const t = (ex * dx + ey * dy + ez * dz) / (long * long);
      if (!(t * long > NEAR_END && (1 - t) * long > NEAR_END)) continue;
      const off = (ex - dx * t) ** 2 + (ey - dy * t) ** 2 + (ez - dz * t) ** 2;
      if (off > ON_EDGE ** 2) continue;
      found.push({ t, p: { x: p.x, y: p.y, z: p.z, shade: a.shade + (b.shade - a.shade) * t } });
    }
  }
  return found.sort((p, q) => p.t - q.t).map(({ p }) => p);
}

export interface Folded {
  readonly points: Corner[];
  readonly panels: number[]; // of each point
  readonly index: number[];
}

/** Where faces meet at more than 40 degrees, each has corners of its own: light doesn't run round a fold. */
export function fold({ points, index, panels }: Patchwork): Folded {
  const normals = panels.map((_, t) => normalOf(points, index, 3 * t));
  const round = points.map((): number[] => []); // places where each is a triangle's corner
  index.forEach((corner, i) => {
    if (panels[Math.floor(i / 3)] !== GONE) round[corner].push(i);
  });
  const at = new Int32Array(index.length); // the new corner at each place
  const folded: Folded = { points: [], panels: [], index: [] };
  round.forEach((places, corner) => {
    while (places.length > 0) {
      const id = folded.points.length;
      const sheet = places.splice(0, 1);
      folded.points.push(points[corner]);
      folded.panels.push(panels[Math.floor(sheet[0] / 3)]);
      for (const i of sheet) {
        at[i] = id;
        for (let k = places.length - 1; k >= 0; k--) {
          const j = places[k];
          if (!meet(index, i, j) || !smooth(normals[Math.floor(i / 3)], normals[Math.floor(j / 3)])) continue;
          places.splice(k, 1);
          sheet.push(j);
        }
      }
    }
  });
  panels.forEach((panel, t) => {
    if (panel !== GONE) folded.index.push(at[3 * t], at[3 * t + 1], at[3 * t + 2]);
  });
  return folded;
}

/** Whether two triangles share an edge at the corner that they both have there. */
function meet(index: readonly number[], i: number, j: number): boolean {
  const [b, c] = [index[next(i)], index[next(next(i))]];
  const [d, e] = [index[next(j)], index[next(next(j))]];
  return b === d || b === e || c === d || c === e;
}

type Normal = readonly [x: number, y: number, z: number] | null;

/** A splinter has no direction of its own. */
function smooth(a: Normal, b: Normal): boolean {
  return !a || !b || a[0] * b[0] + a[1] * b[1] + a[2] * b[2] > SHARP;
}

function normalOf(points: readonly Corner[], index: readonly number[], i: number): Normal {
  const size = crossed(points[index[i]], points[index[i + 1]], points[index[i + 2]], normal);
  return size < 1e-8 ? null : [normal[0] / size, normal[1] / size, normal[2] / size];
}
