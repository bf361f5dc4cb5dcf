// fitting.ts: makes a vest fit a body of another build: every part of it goes where the skin under it goes, and keeps its
// distance from it.

import { BufferAttribute, type BufferGeometry } from 'three';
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
  if (sex) feminize(skin);
  const way = skin.pos.map((at, i) => at - pos[i]);
  moves.set(key, way);
  return way;
}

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

function lineWithSkin({ attributes: { position } }: BufferGeometry): Lining {
  const { pos } = HUMAN_BODY;
  const layers = new Map<number, number[]>(); // skin by height
  for (let s = 0; s < FACE_RANGES.head[0]; s++) {
    const layer = Math.floor(pos[3 * s + 1] / CELL);
    const there = layers.get(layer);
    if (there) there.push(s);
    else layers.set(layer, [s]);
  }
  const lining: Lining = { first: new Uint32Array(position.count + 1), skin: [], share: [] };
  for (let v = 0; v < position.count; v++) {
    const [x, y, z] = [position.getX(v), position.getY(v), position.getZ(v)];
    const layer = Math.floor(y / CELL);
    const near: [skin: number, d: number][] = [];
    let least = 1;
    for (let l = layer - 2; l <= layer + 2; l++) {
      for (const s of layers.get(l) ?? []) {
        const d = Math.hypot(pos[3 * s] - x, pos[3 * s + 1] - y, pos[3 * s + 2] - z);
        if (d > least + AROUND) continue;
        least = Math.min(least, d);
        near.push([s, d]);
      }
    }
    const found = near.filter(([, d]) => d <= least + AROUND);
    const weights = found.map(([, d]) => Math.exp(-(((d - least) / SPREAD) ** 2)));
    const sum = weights.reduce((a, b) => a + b, 0);
    found.forEach(([s], i) => {
      lining.skin.push(s);
      lining.share.push(weights[i] / sum);
    });
    lining.first[v + 1] = lining.skin.length;
  }
  return lining;
}
