// hugging.ts: parts that lie on a curved panel: lamps, bumpers, plates.

import { BufferAttribute, BufferGeometry, CatmullRomCurve3, Color, TubeGeometry, Vector3 } from 'three';
import { DeformBody } from './deform-body';
import type { Loft } from './loft';
import { rayHit } from './ray';

export interface SurfacePoint {
  readonly p: Vector3;
  readonly n: Vector3; // outwards
}

/** The first panel from o along d, seen from within; null: none. */
export type Probe = (
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
) => SurfacePoint | null;

/** Between two angles (degrees from straight ahead or back), its lower and upper edge at each, m. */
export type StripCell = readonly [
  from: number,
  to: number,
  bottom0: number,
  top0: number,
  bottom1: number,
  top1: number,
];

export interface Strip {
  readonly geo: BufferGeometry;
  readonly seq: Float32Array; // of each vertex: 0 at its inner end .. 1
}

type End = 1 | -1; // front, rear
type Side = 1 | -1; // left, right

const REACH = 4; // m
const COLUMN = 2.5; // degrees
const ROW = 0.02; // m
const LIFT = 0.0015; // m, a strip's underside over the panel
const TUBE_STEP = 6; // degrees
const TUBE_OUT = 1.05; // x its radius
const TUBE_ROUND = 10;
const TUBE_END = 3; // rings

export function surfaceProbe({ geo }: Loft): Probe {
  const shell = new DeformBody(geo.clone());
  const hit = rayHit();
  const d = new Vector3();
  return (ox, oy, oz, dx, dy, dz) => {
    d.set(dx, dy, dz).normalize();
    if (shell.raycast(ox, oy, oz, d.x, d.y, d.z, REACH, hit) < 0) return null;
    return { p: hit.p.clone(), n: hit.n.clone().negate() };
  };
}

/** From the upright axis at z = zc, an angle away from straight ahead (or back), towards a side. */
function probeAt(
  probe: Probe,
  zc: number,
  end: End,
  side: Side,
  angle: number,
  y: number,
): SurfacePoint | null {
  const a = (angle * Math.PI) / 180;
  return probe(0, y, zc, side * Math.sin(a), 0, end * Math.cos(a));
}

interface Column {
  readonly at: number; // 0..1 of the strip
  readonly low: readonly Vector3[]; // upwards
  readonly high: readonly Vector3[];
}

/** A lens on the panel, `h` m thick. */
export function surfaceStrip(
  probe: Probe,
  zc: number,
  end: End,
  side: Side,
  cells: readonly StripCell[],
  color: number,
  h = 0.007,
): Strip {
  const angles = cells.flatMap(([from, to]) => [from, to] as const);
  const first = Math.min(...angles);
  const span = Math.max(1e-6, Math.max(...angles) - first);
  const corners: Vector3[] = [];
  const seq: number[] = [];

  const quad = (a: readonly [Vector3, Column], b: typeof a, c: typeof a, d: typeof a) => {
    for (const [p, column] of [a, b, c, a, c, d]) {
      corners.push(p);
      seq.push(column.at);
    }
  };
  for (const cell of cells) {
    const columns = columnsOf(
      cell,
      h,
      (angle) => (angle - first) / span,
      (angle, y) => probeAt(probe, zc, end, side, angle, y),
    );
    columns.slice(1).forEach((B, i) => {
      const A = columns[i];
      const top = A.high.length - 1;
      for (let j = 0; j < top; j++)
        quad([A.high[j], A], [B.high[j], B], [B.high[j + 1], B], [A.high[j + 1], A]);
      quad([A.high[top], A], [B.high[top], B], [B.low[top], B], [A.low[top], A]);
      quad([A.low[0], A], [B.low[0], B], [B.high[0], B], [A.high[0], A]);
    });
    if (columns.length < 2) continue;
    const F = columns[0];
    const E = columns[columns.length - 1];
    for (let j = 0; j + 1 < F.low.length; j++) {
      quad([F.low[j], F], [F.high[j], F], [F.high[j + 1], F], [F.low[j + 1], F]);
      quad([E.high[j], E], [E.low[j], E], [E.low[j + 1], E], [E.high[j + 1], E]);
    }
  }
  if (end * side < 0) turn(corners, seq);
  return { geo: coloured(corners, color), seq: Float32Array.from(seq) };
}

/** Where the panel is missed anywhere in a column, its neighbours join. */
function columnsOf(
  [from, to, bottom0, top0, bottom1, top1]: StripCell,
  h: number,
  seqAt: (angle: number) => number,
  onPanel: (angle: number, y: number) => SurfacePoint | null,
): Column[] {
  const count = Math.max(1, Math.ceil(Math.abs(to - from) / COLUMN));
  const rows = Math.max(1, Math.ceil(Math.max(top0 - bottom0, top1 - bottom1) / ROW));
  const columns: Column[] = [];
  for (let i = 0; i <= count; i++) {
    const f = i / count;
    const angle = from + (to - from) * f;
    const bottom = bottom0 + (bottom1 - bottom0) * f;
    const top = top0 + (top1 - top0) * f;
    const hits = Array.from({ length: rows + 1 }, (_, j) =>
      onPanel(angle, bottom + ((top - bottom) * j) / rows),
    );
    const found = hits.filter((hit) => hit !== null);
    if (found.length < hits.length) continue;
    columns.push({
      at: seqAt(angle),
      low: found.map(({ p, n }) => p.clone().addScaledVector(n, LIFT)),
      high: found.map(({ p, n }) => p.clone().addScaledVector(n, h)),
    });
  }
  return columns;
}

/** Angles grow the other way round on the other side: so do the corners. */
function turn(corners: Vector3[], seq: number[]): void {
  for (let i = 0; i < corners.length; i += 3) {
    [corners[i + 1], corners[i + 2]] = [corners[i + 2], corners[i + 1]];
    [seq[i + 1], seq[i + 2]] = [seq[i + 2], seq[i + 1]];
  }
}

/** A bumper round an end, up to `tm` degrees to either side: rx m thick and 2 ry high, seen from (0, oy, oz). */
export function wrapTube(
  probe: Probe,
  zc: number,
  end: End,
  y: number,
  tm: number,
  rx: number,
  ry: number,
  oy: number,
  oz: number,
): BufferGeometry {
  const path: Vector3[] = [];
  for (let a = -tm; a <= tm + 1e-6; a += TUBE_STEP) {
    const hit = probeAt(probe, zc, end, a < 0 ? -1 : 1, Math.abs(a), y);
    if (hit) path.push(hit.p.addScaledVector(hit.n.setY(0).normalize(), TUBE_OUT * rx));
  }
  const curve = new CatmullRomCurve3(path);
  const rings = 3 * path.length;
  const tube = new TubeGeometry(curve, rings, rx, TUBE_ROUND);
  roundEnds(tube, curve, rings);
  tube
    .translate(0, -y, 0)
    .scale(1, ry / rx, 1)
    .translate(0, y - oy, -oz);
  tube.computeVertexNormals();
  return tube;
}

/** Its last rings grow narrower, until it is closed. */
function roundEnds(tube: TubeGeometry, curve: CatmullRomCurve3, rings: number): void {
  const { position } = tube.attributes;
  const p = new Vector3();
  const middle = new Vector3();
  for (let ring = 0; ring <= rings; ring++) {
    const open = 1 - Math.min(ring, rings - ring) / TUBE_END;
    if (open <= 0) continue;
    curve.getPointAt(ring / rings, middle);
    for (let v = ring * (TUBE_ROUND + 1); v < (ring + 1) * (TUBE_ROUND + 1); v++) {
      p.fromBufferAttribute(position, v).lerp(middle, 1 - Math.sqrt(1 - open * open));
      position.setXYZ(v, p.x, p.y, p.z);
    }
  }
}

function coloured(corners: readonly Vector3[], color: number): BufferGeometry {
  const geo = new BufferGeometry();
  const { r, g, b } = new Color(color);
  geo.setAttribute('position', new BufferAttribute(new Float32Array(corners.flatMap((p) => p.toArray())), 3));
  geo.setAttribute('color', new BufferAttribute(new Float32Array(corners.flatMap(() => [r, g, b])), 3));
  geo.computeVertexNormals();
  return geo;
}
