// pits.ts: holes without a bottom: where they are, what keeps whoever falls in them, and how they look.

import { BufferAttribute, BufferGeometry, DoubleSide, Mesh, MeshBasicMaterial } from 'three';
import type { FloorPoint, Rect } from '../../course';
import type { Kit } from '../../kit';
import type { World } from '../../world';
import { about } from '../blocks';
import { answers, builtCells, CELL, CELLS, cellNumber, hash, mod, PERIOD, ZONE, ZONES } from './hash';
import { lightAt } from './light';
import { shade } from './shade';
import { kindOfCell, OPEN, ZDOWN, zoneNumber } from './zones';

const MARGIN = 0.45; // m that a pit keeps from its cell's sides
const DEPTH = 40; // m

/** For each cell of a period its hole, from the cell's north-west corner, m. */
export const PIT: readonly (Rect | null)[] = Array.from({ length: CELLS * CELLS }, (_, n) =>
  pitOf(Math.floor(n / CELLS), n % CELLS),
);

function pitOf(i: number, j: number): Rect | null {
  if (kindOfCell(i, j) !== 'pits' || hash(i, j, 40) > 0.5) return null;
  const side = (question: number) => 1.1 + 1.5 * hash(i, j, question);
  const place = (question: number, size: number) =>
    MARGIN + hash(i, j, question) * (CELL - 2 * MARGIN - size);
  const [w, d] = [side(41), side(42)];
  const [x0, z0] = [place(43, w), place(44, d)];
  return { x0, z0, x1: x0 + w, z1: z0 + d };
}

/** In the world; null where the cell has none. */
export function pitAt(wi: number, wj: number): Rect | null {
  const pit = PIT[cellNumber(wi, wj)];
  return pit && shifted(pit, CELL * wi, CELL * wj);
}

const shifted = ({ x0, x1, z0, z1 }: Rect, x: number, z: number): Rect => ({
  x0: x0 + x,
  x1: x1 + x,
  z0: z0 + z,
  z1: z1 + z,
});

/** Where there is no floor. */
export function brHole(x: number, z: number): boolean {
  const wi = Math.floor(x / CELL);
  const wj = Math.floor(z / CELL);
  const pit = PIT[CELLS * mod(wi, CELLS) + mod(wj, CELLS)];
  if (pit) {
    const u = x - CELL * wi;
    const v = z - CELL * wj;
    return u > pit.x0 && u < pit.x1 && v > pit.z0 && v < pit.z1;
  }
  if (zoneNumber(Math.floor(x / ZONE), Math.floor(z / ZONE)) !== ZDOWN) return false;
  const u = mod(x, ZONE);
  const v = mod(z, ZONE);
  return u > OPEN[0] && u < OPEN[1] && v > OPEN[0] && v < OPEN[1];
}

/** All holes of one period, as the floor's shader cuts them out. */
export function holesOfPeriod(): { period: number; rects: Rect[] } {
  const rects = PIT.flatMap((pit, n) =>
    pit ? [shifted(pit, CELL * Math.floor(n / CELLS), CELL * (n % CELLS))] : [],
  );
  const corner = [ZONE * Math.floor(ZDOWN / ZONES), ZONE * (ZDOWN % ZONES)];
  rects.push(shifted({ x0: OPEN[0], x1: OPEN[1], z0: OPEN[0], z1: OPEN[1] }, corner[0], corner[1]));
  return { period: PERIOD, rects };
}

// ---- solid sides: whoever left a hole's outline below the floor would be lifted back onto it

const SIDE = 0.4; // m
const UNDER = 0.02; // m below the floor, on which feet shall stand

export function enclose(W: World, { x0, x1, z0, z1 }: Rect): void {
  const high = DEPTH - UNDER;
  const side = (x: number, z: number, sx: number, sz: number) =>
    W._box(x, -UNDER - high / 2, z, sx, high, sz, 0, { hidden: true, bare: true });
  const [x, z] = [(x0 + x1) / 2, (z0 + z1) / 2];
  const [w, d] = [x1 - x0, z1 - z0];
  side(x, z0 - SIDE / 2, w + 2 * SIDE, SIDE);
  side(x, z1 + SIDE / 2, w + 2 * SIDE, SIDE);
  side(x0 - SIDE / 2, z, SIDE, d);
  side(x1 + SIDE / 2, z, SIDE, d);
}

// ---- the shafts

const BANDS = [0, -0.35, -1, -2.2, -DEPTH]; // m
const BRIGHT = [0.7, 0.35, 0.1, 0.02, 0]; // at those heights
const EARTH = [0.12, 0.105, 0.085]; // linear

/** Corners of coloured squares, which all see the same light at any distance. */
class Shaft {
  private readonly position: number[] = [];
  private readonly color: number[] = [];

  /** Upright, from (xa, za) to (xb, zb) and from one height down to another. */
  band(xa: number, za: number, xb: number, zb: number, top: number, end: number, from: number, to: number) {
    this.quad([xa, top, za, xb, top, zb, xb, end, zb, xa, end, za], [from, from, to, to]);
  }

  bottom({ x0, x1, z0, z1 }: Rect, y: number): void {
    this.quad([x0, y, z0, x1, y, z0, x1, y, z1, x0, y, z1], [0, 0, 0, 0]);
  }

  private quad(corners: number[], light: number[]): void {
    for (const i of [0, 1, 2, 0, 2, 3]) {
      this.position.push(...corners.slice(3 * i, 3 * i + 3));
      this.color.push(...EARTH.map((c) => c * light[i]));
    }
  }

  mesh(): Mesh {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(new Float32Array(this.position), 3));
    geometry.setAttribute('color', new BufferAttribute(new Float32Array(this.color), 3));
    return new Mesh(geometry, new MeshBasicMaterial({ vertexColors: true, side: DoubleSide, fog: false }));
  }
}

/** `voids`: squares that are black all over, each at its height. */
export function shafts(voids: readonly (Rect & { y: number })[]): Mesh {
  const shaft = new Shaft();
  for (const [wi, wj] of builtCells()) {
    const pit = pitAt(wi, wj);
    if (!pit) continue;
    const { x0, x1, z0, z1 } = pit;
    const light = lightAt((x0 + x1) / 2, (z0 + z1) / 2);
    for (let b = 1; b < BANDS.length; b++) {
      const band = [BANDS[b - 1], BANDS[b], light * BRIGHT[b - 1], light * BRIGHT[b]] as const;
      shaft.band(x0, z0, x1, z0, ...band);
      shaft.band(x1, z0, x1, z1, ...band);
      shaft.band(x1, z1, x0, z1, ...band);
      shaft.band(x0, z1, x0, z0, ...band);
    }
    shaft.bottom(pit, -DEPTH);
  }
  for (const hole of voids) shaft.bottom(hole, hole.y);
  return shaft.mesh();
}

// ---- torn carpet along their rims

const TORN = 0x5e5130;
const FLAP = 0x6c5d33;
const PILE = 0.012; // m

export function tearCarpet(k: Kit, wi: number, wj: number): void {
  const pit = pitAt(wi, wj);
  if (!pit) return;
  const { x0, x1, z0, z1 } = pit;
  const light = lightAt((x0 + x1) / 2, (z0 + z1) / 2);
  const R = answers(wi, wj, 200);
  for (const [x, z, length, dx, dz, inX, inZ] of [
    [x0, z0, x1 - x0, 1, 0, 0, 1],
    [x0, z1, x1 - x0, 1, 0, 0, -1],
    [x0, z0, z1 - z0, 0, 1, 1, 0],
    [x1, z0, z1 - z0, 0, 1, -1, 0],
  ] as const) {
    for (let at = 0; at < length; ) {
      const long = Math.min(length - at, 0.15 + 0.3 * R());
      const wide = 0.02 + 0.06 * R();
      const middle = at + long / 2;
      const over = wide * (R() - 0.35); // of its middle, into the hole
      const [px, pz] = [x + dx * middle, z + dz * middle];
      const size = (l: number, w: number) => (dx ? ([l, w] as const) : ([w, l] as const));
      const [sx, sz] = size(long, wide);
      k.beam(about(px + inX * over, sx), [0, PILE], about(pz + inZ * over, sz), shade(TORN, light));
      if (R() < 0.12) {
        const deep = 0.12 + 0.12 * R();
        const tilt = 1.2 + 0.3 * R(); // rad from level
        const [fx, fz] = size(0.8 * long, deep);
        const out = (deep / 2) * Math.cos(tilt);
        const down = (deep / 2) * Math.sin(tilt);
        const flap = [px + inX * out, PILE / 2 - down, pz + inZ * out, inZ * tilt, 0, -inX * tilt] as const;
        k.box(fx, 0.01, fz, shade(FLAP, light), ...flap);
      }
      at += long;
    }
  }
}

// ---- the way out

const LOOKS = 8; // cells around

/** The middle of the pit that is nearest, if there is one at all near. */
export function nearestPit({ x, z }: FloorPoint): FloorPoint | null {
  let nearest: FloorPoint | null = null;
  let least = Number.POSITIVE_INFINITY;
  const [i, j] = [Math.floor(x / CELL), Math.floor(z / CELL)];
  for (let wi = i - LOOKS; wi <= i + LOOKS; wi++) {
    for (let wj = j - LOOKS; wj <= j + LOOKS; wj++) {
      const pit = pitAt(wi, wj);
      if (!pit) continue;
      const middle = { x: (pit.x0 + pit.x1) / 2, z: (pit.z0 + pit.z1) / 2 };
      const away = Math.hypot(middle.x - x, middle.z - z);
      if (away >= least) continue;
      least = away;
      nearest = middle;
    }
  }
  return nearest;
}
