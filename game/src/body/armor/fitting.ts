// fitting.ts: makes a vest fit a body of another build: every part of it goes where the skin under it goes, and keeps its
// distance from it.

import { BufferAttribute, type BufferGeometry } from 'three';
import { smoothstep } from '../../core/maths';
import { type Build, feminize, inflate } from '../design/build';
import { sharingBuffers } from '../design/sharing';
import { FACE_RANGES, HUMAN_BODY } from '../shape/human-mesh';

const AROUND = 0.02; // m farther away than the nearest skin: what still counts
const SPREAD = 0.012; // m over which it counts less

/** For each vertex of a piece, the skin that it follows. */
interface Lining {
  first: Uint32Array; // of its entries in the lists; one more at the end
  skin: number[]; // vertices
  share: number[]; // of the whole
}

const linings = new WeakMap<BufferGeometry, Lining>();
const fits = new WeakMap<BufferGeometry, Map<string, BufferGeometry>>();
/** Of what a heavy body grows: over round shoulders a flat pad would cut into what lies between its corners. */
const ROOM = 0.12;
const MORE_ON_SHOULDERS = 0.25; // where sleeves bulge beside the straps

const moves = new Map<string, Float32Array>();

/** The same piece for somebody of this build; `null` is the standard one. Shared by all who are built alike. */
export function fittedVest(geometry: BufferGeometry, build: Build | null | undefined): BufferGeometry {
  if (!build || (build.weight === 0.5 && !build.sex)) return geometry;
  const known = fits.get(geometry) ?? new Map<string, BufferGeometry>();
  fits.set(geometry, known);
  const key = `${build.weight.toFixed(2)}${build.sex ? 'f' : ''}`;
  const own = known.get(key) ?? fitted(geometry, skinMoves(key, build));
  known.set(key, own);
  return own;
}

/** m, how far the skin of such a body lies from the standard one's. */
function skinMoves(key: string, { weight, sex }: Build): Float32Array {
  const known = moves.get(key);
  if (known) return known;
  const { pos, si, sw } = HUMAN_BODY;
  const skin = { pos: pos.slice(0, 3 * FACE_RANGES.head[0]), si, sw };
  inflate(skin, weight, FACE_RANGES.head[0]);
  const room = weight > 0.5 ? skin.pos.map((at, i) => roomAt(pos[i - (i % 3) + 1]) * (at - pos[i])) : null;
  if (sex) feminize(skin);
  const way = skin.pos.map((at, i) => at - pos[i] + (room ? room[i] : 0));
  moves.set(key, way);
  return way;
}

const roomAt = (y: number): number => ROOM + MORE_ON_SHOULDERS * smoothstep(1.38, 1.44, y);

function fitted(geometry: BufferGeometry, way: Float32Array): BufferGeometry {
  const lining = linings.get(geometry) ?? lineWithSkin(geometry);
  linings.set(geometry, lining);
  const { first, skin, share } = lining;
  const pos = Float32Array.from(geometry.attributes.position.array);
  for (let v = 0; v + 1 < first.length; v++) {
    for (let i = first[v]; i < first[v + 1]; i++) {
      for (let k = 0; k < 3; k++) pos[3 * v + k] += share[i] * way[3 * skin[i] + k];
    }
  }
  const own = sharingBuffers(geometry).setAttribute('position', new BufferAttribute(pos, 3));
  own.computeBoundingSphere();
  return own;
}

const CELL = 0.03; // m
const FAR = 3; // cells around in which skin is looked for

const cells = new Map<number, number[]>();

const cellOf = (x: number, y: number, z: number): number => (x * 1000 + y) * 1000 + z;

function skinCells(): typeof cells {
  if (cells.size > 0) return cells;
  const { pos } = HUMAN_BODY;
  for (let s = 0; s < FACE_RANGES.head[0]; s++) {
    const [x, y, z] = [0, 1, 2].map((k) => Math.floor(pos[3 * s + k] / CELL));
    const there = cells.get(cellOf(x, y, z));
    if (there) there.push(s);
    else cells.set(cellOf(x, y, z), [s]);
  }
  return cells;
}

function lineWithSkin({ attributes: { position } }: BufferGeometry): Lining {
  const lining: Lining = { first: new Uint32Array(position.count + 1), skin: [], share: [] };
  for (let v = 0; v < position.count; v++) {
    follow(lining, position.getX(v), position.getY(v), position.getZ(v));
    lining.first[v + 1] = lining.skin.length;
  }
  return lining;
}

const near: number[] = []; // skin
const away: number[] = []; // m, of each

function follow({ skin, share }: Lining, x: number, y: number, z: number): void {
  let least = Number.POSITIVE_INFINITY;
  near.length = away.length = 0;
  for (let r = 1; r <= FAR && least > r * CELL; r++) {
    near.length = away.length = 0;
    least = gather(x, y, z, r);
  }
  const from = skin.length;
  let sum = 0;
  for (let i = 0; i < near.length; i++) {
    if (away[i] > least + AROUND) continue;
    const weight = Math.exp(-(((away[i] - least) / SPREAD) ** 2));
    skin.push(near[i]);
    share.push(weight);
    sum += weight;
  }
  for (let i = from; i < share.length; i++) share[i] /= sum;
}

/** Lists the skin in the cells up to r away; returns how near the nearest of it is. */
function gather(x: number, y: number, z: number, r: number): number {
  const { pos } = HUMAN_BODY;
  const skin = skinCells();
  const [cx, cy, cz] = [Math.floor(x / CELL), Math.floor(y / CELL), Math.floor(z / CELL)];
  let least = Number.POSITIVE_INFINITY;
  for (let i = cx - r; i <= cx + r; i++) {
    for (let j = cy - r; j <= cy + r; j++) {
      for (let k = cz - r; k <= cz + r; k++) {
        for (const s of skin.get(cellOf(i, j, k)) ?? []) {
          const [dx, dy, dz] = [pos[3 * s] - x, pos[3 * s + 1] - y, pos[3 * s + 2] - z];
          const d = Math.sqrt(dx * dx + dy * dy + dz * dz);
          near.push(s);
          away.push(d);
          least = Math.min(least, d);
        }
      }
    }
  }
  return least;
}
