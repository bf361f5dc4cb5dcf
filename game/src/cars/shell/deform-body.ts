// deform-body.ts: a body as sheet metal: it dents, and rays find it as it is now.

import { Box3, BufferAttribute, type BufferGeometry, Sphere, Vector3 } from 'three';
import { hasRoom } from '../../core/frame-time';
import { meetTriangle, met } from '../../core/triangle';
import type { MeshHit } from '../../fx/paint/bodies';

const CELL = 0.35; // m
const PER_M = 1 / CELL;
const PIECE = CELL / 2; // of a ray
const GROUND = 0.05; // m: nothing is pushed below
const AROUND = 0.02; // m
export const DOORS = 16;
const MOVED = 1e-4; // m
const PATIENCE = 2; // frames
const FOLDED = 0.03; // m, half the depth of the folds below what has pressed the metal
const FOLD = 0.13; // m from one fold to the next

/** Shell of a merged body: its first vertices and triangles. Without counts all of it is. */
interface ShellCounts {
  readonly loftVerts: number;
  readonly loftTris: number;
}

export class DeformBody {
  readonly P: Float32Array; // as it is now
  readonly rest: Float32Array;
  readonly restN: Float32Array;
  readonly I: Uint32Array;
  readonly nV: number;
  readonly nT: number;
  readonly loftV: number;
  readonly loftT: number;
  readonly triDoor: Uint8Array;
  doorOpen = new Uint8Array(DOORS); // 1: rays pass where that door was
  readonly doorGone = new Uint8Array(DOORS); // 1: torn off
  readonly leaves: readonly Sphere[]; // around each door as it was made; shut
  readonly box = new Box3();
  readonly gn = [1, 1, 1];
  private start = new Uint32Array(1); // of each cell in `tris`; the next one's is its end
  private tris = new Uint32Array(0);

  private readonly mail: Uint32Array; // query that tested a triangle last
  private stamp = 0;
  private stale = false; // dented since it was last looked at
  private waited = 0; // frames, to be shown so

  /** Blood keeps to the shape at rest: a stain stays on the panel that is pushed in. */
  constructor(
    readonly geo: BufferGeometry,
    { loftVerts, loftTris }: Partial<ShellCounts> = {},
  ) {
    const { position, normal, aDoor } = geo.attributes;
    this.P = position.array as Float32Array;
    this.rest = this.P.slice();
    this.restN = Float32Array.from(normal.array);
    geo.setAttribute('aRest', new BufferAttribute(this.rest, 3));
    geo.setAttribute('aRestN', new BufferAttribute(this.restN, 3));
    this.nV = position.count;
    this.I = geo.index
      ? Uint32Array.from(geo.index.array)
      : Uint32Array.from({ length: this.nV }, (_, i) => i);
    this.nT = Math.floor(this.I.length / 3);
    this.loftV = loftVerts ?? this.nV;
    this.loftT = loftTris ?? this.nT;
    this.mail = new Uint32Array(this.nT);
    this.triDoor = Uint8Array.from({ length: this.nT }, (_, t) => aDoor?.getX(this.I[3 * t]) ?? 0);
    this.leaves = this.aroundDoors();
    this.sort();
  }

  /**
   * Pushes what lies within `rad` m of the point c along the unit vector d: `depth` m at its middle, and no vertex more
   * than `max` m from where it was made. The farthest way that one went, m.
   */
  dent(
    cx: number,
    cy: number,
    cz: number,
    dx: number,
    dy: number,
    dz: number,
    depth: number,
    rad: number,
    max = 0.8,
  ): number {
    const { P, rest } = this;
    // Wrinkles run along u and v, across the push
    let ux = -dz;
    let uz = dx;
    const level = Math.sqrt(ux * ux + uz * uz);
    if (level < 0.3) {
      ux = 1;
      uz = 0;
    } else {
      ux /= level;
      uz /= level;
    }
    const vx = dy * uz;
    const vy = dz * ux - dx * uz;
    const vz = -dy * ux;
    let far = 0;
    for (let i = 0; i < P.length; i += 3) {
      const ex = P[i] - cx;
      const ey = P[i + 1] - cy;
      const ez = P[i + 2] - cz;
      const away = (ex * ex + ey * ey + ez * ez) / (rad * rad);
      if (away >= 1) continue;
      const rx = rest[i];
      const ry = rest[i + 1];
      const rz = rest[i + 2];
      crease(rx, ry, rz);
      const a = depth * (1 - away) ** 2 * (0.8 + 0.35 * folds[0]);
      const wu = 0.28 * a * folds[1];
      const wv = 0.28 * a * folds[2];
      let x = P[i] + a * dx + wu * ux + wv * vx - rx;
      let y = P[i + 1] + a * dy + wv * vy - ry;
      let z = P[i + 2] + a * dz + wu * uz + wv * vz - rz;
      const way = Math.sqrt(x * x + y * y + z * z);
      // What something heavier has pressed further stays there.
      const keep = way > max ? Math.max(max, Math.hypot(P[i] - rx, P[i + 1] - ry, P[i + 2] - rz)) / way : 1;
      x = rx + x * keep;
      y = Math.max(GROUND, ry + y * keep);
      z = rz + z * keep;
      far = Math.max(far, Math.sqrt((x - P[i]) ** 2 + (y - P[i + 1]) ** 2 + (z - P[i + 2]) ** 2));
      P[i] = x;
      P[i + 1] = y;
      P[i + 2] = z;
    }
    this.stale ||= far > MOVED;
    return far;
  }

  /** Something level and heavy leaves nothing higher than `top` m, but for the folds of the metal. */
  press(top: number): void {
    const { P } = this;
    for (let i = 1; i < P.length; i += 3) {
      if (P[i] <= top) continue;
      crease(this.rest[i - 1], this.rest[i], this.rest[i + 1]);
      P[i] = top - FOLDED * (1 + folds[0]);
      this.stale = true;
    }
  }

  /** One landing makes four dents: light and rays follow once, before somebody looks or aims. */
  settle(): void {
    if (!this.stale) return;
    this.stale = false;
    this.shade();
    this.changed();
  }

  /** Once a frame. A dent may come two frames late; a frame that takes too long is noticed. */
  show(): void {
    if (this.stale && !hasRoom() && this.waited++ < PATIENCE) return;
    this.waited = 0;
    this.settle();
  }

  /** As new. */
  reset(): void {
    this.stale = false;
    this.P.set(this.rest);
    this.geo.attributes.normal.array.set(this.restN);
    this.changed();
  }

  /**
   * The nearest face that o + t d meets with t in 0..maxT: t, or -1. `d` may have any length. `out.n` faces the ray,
   * `out.rn` out of the body: along the ray, it met the shell from within. `open`: for each door, whether it passes there.
   */
  raycast(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    out: MeshHit,
    open: Readonly<Uint8Array> = this.doorOpen,
  ): number {
    this.settle();
    const { min, max } = this.box;
    range[0] = 0;
    range[1] = maxT;
    if (!slab(ox, dx, min.x, max.x) || !slab(oy, dy, min.y, max.y) || !slab(oz, dz, min.z, max.z)) return -1;
    const [t0, t1] = range;
    this.stamp++;
    best.t = maxT;
    best.tri = -1;
    const steps = Math.max(1, Math.ceil(((t1 - t0) * Math.sqrt(dx * dx + dy * dy + dz * dz)) / PIECE));
    const step = (t1 - t0) / steps;
    for (let s = 0; s < steps; s++) {
      const ta = t0 + s * step;
      const tb = ta + step;
      this.testCells(ox, oy, oz, dx, dy, dz, ta, tb, open);
      if (best.tri >= 0 && best.t <= tb) break; // nothing nearer is left
    }
    if (best.tri < 0) return -1;
    this.describe(ox, oy, oz, dx, dy, dz, out);
    return best.t;
  }

  private testCells(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    ta: number,
    tb: number,
    open: Readonly<Uint8Array>,
  ): void {
    const { start, tris, gn, mail, stamp, triDoor } = this;
    const { min } = this.box;
    const xa = ox + ta * dx - min.x;
    const xb = ox + tb * dx - min.x;
    const ya = oy + ta * dy - min.y;
    const yb = oy + tb * dy - min.y;
    const za = oz + ta * dz - min.z;
    const zb = oz + tb * dz - min.z;
    const i0 = cellOf(Math.min(xa, xb) - MOVED, gn[0]);
    const i1 = cellOf(Math.max(xa, xb) + MOVED, gn[0]);
    const j0 = cellOf(Math.min(ya, yb) - MOVED, gn[1]);
    const j1 = cellOf(Math.max(ya, yb) + MOVED, gn[1]);
    const k0 = cellOf(Math.min(za, zb) - MOVED, gn[2]);
    const k1 = cellOf(Math.max(za, zb) + MOVED, gn[2]);
    for (let k = k0; k <= k1; k++) {
      for (let j = j0; j <= j1; j++) {
        for (let i = i0; i <= i1; i++) {
          const cell = (k * gn[1] + j) * gn[0] + i;
          for (let n = start[cell]; n < start[cell + 1]; n++) {
            const t = tris[n];
            if (mail[t] === stamp) continue;
            mail[t] = stamp;
            if (open[triDoor[t]] === 0) this.test(t, ox, oy, oz, dx, dy, dz);
          }
        }
      }
    }
  }

  private test(tri: number, ox: number, oy: number, oz: number, dx: number, dy: number, dz: number): void {
    const { P, I } = this;
    const k = 3 * tri;
    const t = meetTriangle(P, 3 * I[k], 3 * I[k + 1], 3 * I[k + 2], ox, oy, oz, dx, dy, dz);
    if (t < 0 || t > best.t || (t === best.t && best.tri >= 0)) return;
    best.t = t;
    best.u = met.u;
    best.v = met.v;
    best.tri = tri;
  }

  private describe(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    out: MeshHit,
  ): void {
    const { t, u, v, tri } = best;
    const { I, P, rest } = this;
    const a = 3 * I[3 * tri];
    const b = 3 * I[3 * tri + 1];
    const c = 3 * I[3 * tri + 2];
    const w = 1 - u - v;
    out.p.set(ox + t * dx, oy + t * dy, oz + t * dz);
    out.rest.set(
      w * rest[a] + u * rest[b] + v * rest[c],
      w * rest[a + 1] + u * rest[b + 1] + v * rest[c + 1],
      w * rest[a + 2] + u * rest[b + 2] + v * rest[c + 2],
    );
    faceNormal(P, a, b, c, out.n);
    if (out.n.x * dx + out.n.y * dy + out.n.z * dz > 0) out.n.negate();
    faceNormal(rest, a, b, c, out.rn);
    out.tri = tri;
  }

  private aroundDoors(): Sphere[] {
    const { P, I, triDoor } = this;
    const boxes = Array.from({ length: DOORS }, () => new Box3());
    for (let k = 0; k < I.length; k++) {
      const id = triDoor[Math.floor(k / 3)];
      if (id > 0) boxes[id].expandByPoint(corner.fromArray(P, 3 * I[k]));
    }
    return boxes.map((box) => box.getBoundingSphere(new Sphere()));
  }

  /** The shell's normals follow its dents; those of small parts stay. */
  private shade(): void {
    const { P, I, geo, loftV, loftT } = this;
    const N = geo.attributes.normal.array;
    N.fill(0, 0, 3 * loftV);
    for (let i = 0; i < 3 * loftT; i += 3) {
      const a = 3 * I[i];
      const b = 3 * I[i + 1];
      const c = 3 * I[i + 2];
      const ux = P[b] - P[a];
      const uy = P[b + 1] - P[a + 1];
      const uz = P[b + 2] - P[a + 2];
      const vx = P[c] - P[a];
      const vy = P[c + 1] - P[a + 1];
      const vz = P[c + 2] - P[a + 2];
      const nx = uy * vz - uz * vy;
      const ny = uz * vx - ux * vz;
      const nz = ux * vy - uy * vx;
      for (let k = 0; k < 3; k++) {
        const v = 3 * I[i + k];
        N[v] += nx;
        N[v + 1] += ny;
        N[v + 2] += nz;
      }
    }
    for (let i = 0; i < 3 * loftV; i += 3) {
      const long = Math.sqrt(N[i] ** 2 + N[i + 1] ** 2 + N[i + 2] ** 2) || 1;
      N[i] /= long;
      N[i + 1] /= long;
      N[i + 2] /= long;
    }
  }

  private changed(): void {
    this.geo.attributes.position.needsUpdate = true;
    this.geo.attributes.normal.needsUpdate = true;
    this.geo.computeBoundingSphere();
    this.sort();
  }

  /** Lists for every cell the triangles that touch it, one cell after the other. */
  private sort(): void {
    const { P, gn, box } = this;
    enclose(P, box);
    const { min, max } = box.expandByScalar(AROUND);
    gn[0] = Math.max(1, Math.ceil((max.x - min.x) / CELL));
    gn[1] = Math.max(1, Math.ceil((max.y - min.y) / CELL));
    gn[2] = Math.max(1, Math.ceil((max.z - min.z) / CELL));
    const count = gn[0] * gn[1] * gn[2];
    if (this.start.length !== count + 1) this.start = new Uint32Array(count + 1);
    const { start } = this;
    start.fill(0);
    if (cells.length < P.length) cells = new Uint8Array(P.length);
    const at = cells;
    const { x, y, z } = min;
    for (let i = 0; i < P.length; i += 3) {
      at[i] = ((P[i] - x) * PER_M) | 0;
      at[i + 1] = ((P[i + 1] - y) * PER_M) | 0;
      at[i + 2] = ((P[i + 2] - z) * PER_M) | 0;
    }
    this.intoCells(false);
    for (let c = 1; c <= count; c++) start[c] += start[c - 1]; // where each ends
    if (this.tris.length < start[count]) this.tris = new Uint32Array(Math.ceil(1.2 * start[count]));
    this.intoCells(true); // back to where each begins
  }

  /** Counts the triangles in their cells, or enters them there. */
  private intoCells(enter: boolean): void {
    const { start, tris, gn, I, nT } = this;
    const [wide, high] = gn;
    const at = cells;
    for (let t = nT - 1; t >= 0; t--) {
      const a = 3 * I[3 * t];
      const b = 3 * I[3 * t + 1];
      const c = 3 * I[3 * t + 2];
      if (isTogether(at, a, b, c)) {
        const cell = (at[a + 2] * high + at[a + 1]) * wide + at[a];
        if (enter) tris[--start[cell]] = t;
        else start[cell]++;
        continue;
      }
      const i0 = Math.min(at[a], at[b], at[c]);
      const i1 = Math.max(at[a], at[b], at[c]);
      const j0 = Math.min(at[a + 1], at[b + 1], at[c + 1]);
      const j1 = Math.max(at[a + 1], at[b + 1], at[c + 1]);
      const k0 = Math.min(at[a + 2], at[b + 2], at[c + 2]);
      const k1 = Math.max(at[a + 2], at[b + 2], at[c + 2]);
      for (let k = k0; k <= k1; k++) {
        for (let j = j0; j <= j1; j++) {
          const row = (k * high + j) * wide;
          for (let i = i0; i <= i1; i++) {
            if (enter) tris[--start[row + i]] = t;
            else start[row + i]++;
          }
        }
      }
    }
  }
}

const corner = new Vector3();

let cells = new Uint8Array(0); // along x, y and z, of the vertices of the body that is being sorted

const isTogether = (at: Uint8Array, a: number, b: number, c: number): boolean =>
  at[a] === at[b] &&
  at[a] === at[c] &&
  at[a + 1] === at[b + 1] &&
  at[a + 1] === at[c + 1] &&
  at[a + 2] === at[b + 2] &&
  at[a + 2] === at[c + 2];

function enclose(P: Float32Array, { min, max }: Box3): void {
  let [x0, y0, z0] = P;
  let [x1, y1, z1] = P;
  for (let i = 3; i < P.length; i += 3) {
    const x = P[i];
    const y = P[i + 1];
    const z = P[i + 2];
    if (x < x0) x0 = x;
    else if (x > x1) x1 = x;
    if (y < y0) y0 = y;
    else if (y > y1) y1 = y;
    if (z < z0) z0 = z;
    else if (z > z1) z1 = z;
  }
  min.set(x0, y0, z0);
  max.set(x1, y1, z1);
}

/** The nearest hit of the query that runs. */
const best = { t: 0, u: 0, v: 0, tri: -1 };
const range = [0, 0];

/** Narrows `range` to where the ray lies between lo and hi. False: nowhere. */
function slab(o: number, d: number, lo: number, hi: number): boolean {
  if (Math.abs(d) < 1e-12) return o >= lo && o <= hi;
  const a = (lo - o) / d;
  const b = (hi - o) / d;
  range[0] = Math.max(range[0], Math.min(a, b));
  range[1] = Math.min(range[1], Math.max(a, b));
  return range[0] <= range[1];
}

const cellOf = (m: number, count: number): number => Math.max(0, Math.min(count - 1, Math.floor(m / CELL)));

function faceNormal(P: Float32Array, a: number, b: number, c: number, out: MeshHit['n']): void {
  const ux = P[b] - P[a];
  const uy = P[b + 1] - P[a + 1];
  const uz = P[b + 2] - P[a + 2];
  const vx = P[c] - P[a];
  const vy = P[c + 1] - P[a + 1];
  const vz = P[c + 2] - P[a + 2];
  out.set(uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx).normalize();
}

export const folds = new Float64Array(3); // -1..1: how much deeper a place goes, and how far aside

/**
 * Writes `folds`: always the same for one place, and little different beside it: they are as wide as those of sheet metal,
 * however fine the mesh. Between the knots they run straight, so that they have edges.
 */
export function crease(x: number, y: number, z: number): void {
  // Askew to the car, whose panels would otherwise fold along their own edges
  const u = (0.8 * x + 0.6 * z) / FOLD;
  const v = (0.9 * y + 0.36 * x - 0.25 * z) / FOLD;
  const w = (0.8 * z - 0.48 * x + 0.36 * y) / FOLD;
  const i = Math.floor(u);
  const j = Math.floor(v);
  const l = Math.floor(w);
  const fu = u - i;
  const fv = v - j;
  const fw = w - l;
  folds.fill(0);
  for (let n = 0; n < 8; n++) {
    const a = n & 1;
    const b = (n >> 1) & 1;
    const c = n >> 2;
    const share = (a ? fu : 1 - fu) * (b ? fv : 1 - fv) * (c ? fw : 1 - fw);
    const bits = hash3(i + a, j + b, l + c);
    folds[0] += (share * bits) / 2 ** 31;
    folds[1] += share * tenBits(bits);
    folds[2] += share * tenBits(bits >>> 10);
  }
}

/** -1..1 by the lowest of them. */
const tenBits = (n: number): number => (n & 1023) / 511.5 - 1;

/** 32 bits for whole numbers. A dent asks ten thousands of times: with sines it took longer than all the rest. */
function hash3(x: number, y: number, z: number): number {
  let n = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(z, 1440662683) ^ 974634777;
  n = Math.imul(n ^ (n >>> 15), 1274126177);
  n = Math.imul(n ^ (n >>> 13), 668265263);
  return n ^ (n >>> 16);
}
