// shapes.ts: how containers and crates look. The shades of their corners multiply the paint's colour.

import { BoxGeometry, BufferAttribute, BufferGeometry, Float32BufferAttribute } from 'three';
import { clamp } from '../../core/maths';
import type { BoxSize } from '../../world/course';

const RAIL = 0.16; // m, height of the bottom rails
const TOP_RAIL = 0.12;
const POST = 0.15; // m, side of the corner posts
const GROOVE = 0.82; // shade between two ribs

type Place = (u: number, v: number, w: number) => readonly [x: number, y: number, z: number];

/** A corrugated sheet: u runs across its ribs, v along them, w outwards. */
interface Panel {
  across: number; // m
  along: number;
  rows: number;
  depth: number; // m, of the ribs
  pitch: number; // m, about
  shade: number;
  at: Place;
}

/** Its length lies along x, its middle at the origin, its doors at +x. */
export function containerGeo({ L, W, H }: BoxSize): BufferGeometry {
  const [hx, hy, hz] = [L / 2, H / 2, W / 2];
  const inside = { x: L - 2 * POST, y: H - RAIL - TOP_RAIL, z: W - 2 * POST };
  const lift = (RAIL - TOP_RAIL) / 2;
  const wall = { along: inside.y, rows: 8, shade: 1 };
  const s = new Shape();

  for (const side of [1, -1]) {
    const at: Place = (u, v, w) => [side * u, v + lift, side * (hz - 0.04 + w)];
    s.panel({ ...wall, across: inside.x, depth: 0.036, pitch: 0.278, at });
  }
  const roof: Place = (u, v, w) => [u, hy - 0.05 + 0.5 * w, -v];
  s.panel({ across: inside.x, along: W - 0.1, rows: 6, depth: 0.02, pitch: 0.5, shade: 1.03, at: roof });
  const end: Place = (u, v, w) => [-(hx - 0.04 + w), v + lift, u];
  s.panel({ ...wall, across: inside.z, depth: 0.0288, pitch: 0.3, at: end });
  for (const side of [1, -1]) {
    const middle = side * (inside.z / 4 + 0.005);
    const at: Place = (u, v, w) => [hx - 0.03 + 0.2 * w, v + lift, middle - side * u];
    s.panel({ ...wall, across: inside.z / 2 - 0.01, depth: 0.01, pitch: 0.4, shade: 0.97, at });
  }

  // Posts flush with the frame, rails 5 mm inside, castings 5 mm proud: no two outer faces share a plane.
  const [railX, railZ] = [inside.x - 0.004, inside.z - 0.004];
  for (const x of [1, -1]) {
    for (const z of [1, -1]) {
      s.block([x * (hx - POST / 2), 0, z * (hz - POST / 2)], [POST, H - 0.26, POST], 0.72);
      for (const y of [1, -1]) {
        const at = [x * (hx - 0.0875), y * (hy - 0.0675), z * (hz - 0.0875)] as const;
        s.block(at, [0.185, 0.145, 0.185], 0.4);
      }
    }
    s.block([0, RAIL / 2 - hy, x * (hz - 0.065)], [railX, RAIL, 0.12], 0.68);
    s.block([0, hy - 0.065, x * (hz - 0.065)], [railX, TOP_RAIL, 0.12], 0.74);
    s.block([x * (hx - 0.065), RAIL / 2 - hy, 0], [0.12, RAIL, railZ], 0.68);
    s.block([x * (hx - 0.065), hy - 0.065, 0], [0.12, TOP_RAIL, railZ], 0.74);
  }
  s.block([0, 0.02 - hy, 0], [L - 0.1, 0.04, W - 0.1], 0.45, 0.75);
  for (const k of [-0.85, -0.38, 0.38, 0.85]) {
    const z = (k * W) / 2.438;
    s.block([hx + 0.005, 0, z], [0.035, H - 0.3, 0.035], 1.25); // locking bars
    s.block([hx + 0.035, -0.25, z + 0.06 * Math.sign(k)], [0.03, 0.04, 0.16], 1.2);
  }
  return s.build();
}

const CELL = 0.25; // m between the corners of a crate's sides, and the height of its planks
const MOST_CELLS = 24;

export function crateGeo({ L, W, H }: BoxSize): BufferGeometry {
  const cells = (size: number) => clamp(Math.round(size / CELL), 1, MOST_CELLS);
  const g = new BoxGeometry(L, H, W, cells(L), cells(H), cells(W));
  const { position } = g.attributes;
  const shades: number[] = [];
  for (let i = 0; i < position.count; i++) {
    const y = position.getY(i);
    const plank = Math.floor((y + H / 2) / CELL + 1e-4);
    const onEnd = Math.abs(Math.abs(y) - H / 2) < 1e-4;
    shades.push(0.86 + 0.14 * (plank % 2) - (onEnd ? 0.06 : 0));
  }
  return restGeo(g.setAttribute('color', grey(shades)));
}

/** Remembers the shape as it was made, by which paint and dents go. Until its first dent it is the same data. */
export function restGeo(g: BufferGeometry): BufferGeometry {
  if (!g.hasAttribute('normal')) g.computeVertexNormals();
  if (!g.hasAttribute('aRest')) {
    g.setAttribute('aRest', g.getAttribute('position'));
    g.setAttribute('aRestN', g.getAttribute('normal'));
  }
  g.computeBoundingSphere();
  return g;
}

const grey = (shades: readonly number[]) =>
  new Float32BufferAttribute(
    shades.flatMap((k) => [k, k, k]),
    3,
  );

type Triple = readonly [x: number, y: number, z: number];

class Shape {
  private readonly points: number[] = [];
  private readonly shades: number[] = [];
  private readonly index: number[] = [];

  panel({ across, along, rows, depth, pitch, shade, at }: Panel): void {
    const profile = ribs(across, depth, pitch);
    const first = this.shades.length;
    for (let row = 0; row <= rows; row++) {
      for (const [u, w] of profile) {
        this.points.push(...at(u, along * (row / rows - 0.5), w));
        this.shades.push(shade * (w > 0 ? 1 : GROOVE));
      }
    }
    const out = facesOut(at);
    const n = profile.length;
    for (let row = 0; row < rows; row++) {
      for (let i = 0; i < n - 1; i++) {
        const a = first + row * n + i;
        this.quad(a, a + 1, a + n + 1, a + n, out);
      }
    }
  }

  /** With corners every `cell` m, or it would bend as one piece. */
  block([cx, cy, cz]: Triple, [sx, sy, sz]: Triple, shade: number, cell = Number.POSITIVE_INFINITY): void {
    const cells = (size: number) => Math.max(1, Math.round(size / cell));
    const box = new BoxGeometry(sx, sy, sz, cells(sx), cells(sy), cells(sz)).translate(cx, cy, cz);
    const first = this.shades.length;
    this.points.push(...box.attributes.position.array);
    for (let i = 0; i < box.attributes.position.count; i++) this.shades.push(shade);
    for (const i of box.index?.array ?? []) this.index.push(first + i);
  }

  build(): BufferGeometry {
    const g = new BufferGeometry();
    g.setIndex(new BufferAttribute(new Uint16Array(this.index), 1));
    g.setAttribute('position', new Float32BufferAttribute(this.points, 3));
    g.setAttribute('color', grey(this.shades));
    return restGeo(g);
  }

  private quad(a: number, b: number, c: number, d: number, out: boolean): void {
    this.index.push(...(out ? [a, b, c, a, c, d] : [a, c, b, a, d, c]));
  }
}

/** The way across a sheet: u along it, w out of it. */
function ribs(across: number, depth: number, pitch: number): [u: number, w: number][] {
  const count = Math.max(1, Math.round(across / pitch));
  const one = across / count;
  const way: [number, number][] = [];
  for (let i = 0; i < count; i++) {
    const u = i * one - across / 2;
    way.push([u, 0], [u + 0.18 * one, depth], [u + 0.5 * one, depth], [u + 0.68 * one, 0]);
  }
  way.push([across / 2, 0]);
  return way;
}

/** Whether u, v and w are right-handed there: then quads that turn from u to v look outwards. */
function facesOut(at: Place): boolean {
  const o = at(0, 0, 0);
  const [a, b, c] = [at(1, 0, 0), at(0, 1, 0), at(0, 0, 1)].map((p) => p.map((x, i) => x - o[i]));
  const triple =
    c[0] * (a[1] * b[2] - a[2] * b[1]) +
    c[1] * (a[2] * b[0] - a[0] * b[2]) +
    c[2] * (a[0] * b[1] - a[1] * b[0]);
  return triple > 0;
}
