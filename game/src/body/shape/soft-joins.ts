// soft-joins.ts: makes one surface of a limb and the trunk that it grows out of. The two are tubes that pass through
// each other: as they are, a hard crease would run around every shoulder and hip.

import { smoothstep } from '../../core/maths';
import type { MeshBody } from './mesh-body';
import type { MeshBuilder, VertexRange } from './mesh-builder';
import { bodyNormals } from './normals';
import { isCutFace, NO_CUT } from './regions';
import { add, dot, lerp3, normalize, scale, type Vec3 } from './vectors';

// For a limb on the trunk; smaller parts scale them.
const WIDTH = 0.035; // m to either side of the crease that are shaded as one
const CREASE = 0.25; // 1 - cosine between the surfaces from which on the whole fillet is needed
const GRAIN = 0.03; // m over which a vertex stands for the surface around it
const REACH = 3.5 * GRAIN;

export interface Join {
  a: VertexRange;
  b: VertexRange;
  size: number; // 1 for a limb on the trunk
  fillet: number; // m to either side of the crease that swell to fill it
  /** The heights between which it sets in; below, a hanging arm only lies on the ribs. */
  from: readonly [none: number, full: number];
}

/** Near the other part, the skin of either swells until the crease between them is a round hollow. */
export function fillJoins(mesh: MeshBuilder, joins: readonly Join[]): void {
  const skin: Skin = { pos: Float32Array.from(mesh.pos), normals: bodyNormals(mesh), cut: mesh.cut };
  for (const join of joins) {
    eachNear(skin, join, isPlain, (v, near, strength) => {
      const own = vectorAt(skin.normals, v);
      // As the smooth minimum of two distances does it; where both surfaces run alike there is nothing to fill.
      const closeness = Math.max(1 - Math.abs(near.distance) / join.fillet, 0);
      const crease = Math.min((1 - dot(own, near.normal)) / CREASE, 1);
      const swell = (strength * crease * join.fillet * closeness ** 2) / 4;
      const moved = add(mesh.pv(v), scale(normalize(add(own, near.normal)), swell));
      for (let k = 0; k < 3; k++) mesh.pos[3 * v + k] = moved[k];
    });
  }
}

/** Near the other part, a vertex takes on the normal of the smooth union of both surfaces. */
export function softenJoins(body: MeshBody, joins: readonly Join[]): void {
  const normals = body.geometry.getAttribute('normal');
  const own = Float32Array.from(normals.array);
  const skin: Skin = { pos: body.pos, normals: own, cut: body.geometry.getAttribute('aCut').array };
  for (const join of joins) {
    eachNear(skin, join, isSkin, (v, near, strength) => {
      const share = strength * (1 - smoothstep(-WIDTH, WIDTH, near.distance / join.size));
      normals.setXYZ(v, ...normalize(lerp3(vectorAt(own, v), near.normal, share)));
    });
  }
}

const isPlain = (cut: number) => cut === NO_CUT;

/** With the skin across a cut: it must look like the skin beside it, or the cut would show before it is made. */
const isSkin = (cut: number) => !isCutFace(cut);

interface Skin {
  pos: Float32Array;
  normals: Float32Array;
  cut: ArrayLike<number>;
}

interface Near {
  distance: number; // from the other part's surface, m; negative inside it
  normal: Vec3; // of that surface
}

/** Calls back for every vertex of either part that lies near the other one and whose cut code takes part. */
function eachNear(
  skin: Skin,
  { a, b, size, from }: Join,
  takes: (cut: number) => boolean,
  visit: (v: number, near: Near, strength: number) => void,
): void {
  const lowest = from[0] - size * REACH;
  const [partA, partB] = [a, b].map(([first, end]) =>
    Array.from({ length: end - first }, (_, k) => first + k).filter((v) => skin.pos[3 * v + 1] > lowest),
  ) as [number[], number[]];
  for (const [part, other] of [
    [partA, partB],
    [partB, partA],
  ] as const) {
    const near = boxAround(skin, part, size * REACH);
    const surface = other.filter((v) => isPlain(skin.cut[v]) && isWithin(skin, near, v));
    const box = boxAround(skin, surface, size * REACH);
    for (const v of part) {
      if (!takes(skin.cut[v]) || !isWithin(skin, box, v)) continue;
      const strength = smoothstep(from[0], from[1], skin.pos[3 * v + 1]);
      const near = strength > 0 && surfaceAt(skin, v, surface, size);
      if (near) visit(v, near, strength);
    }
  }
}

/** Corners of the box around these vertices, widened by `reach`: most of a trunk is far from any limb. */
function boxAround({ pos }: Skin, vertices: readonly number[], reach: number): Float64Array {
  const box = new Float64Array(6).fill(Number.POSITIVE_INFINITY); // the second corner negated
  for (const v of vertices) {
    for (let k = 0; k < 3; k++) {
      box[k] = Math.min(box[k], pos[3 * v + k] - reach);
      box[3 + k] = Math.min(box[3 + k], -pos[3 * v + k] - reach);
    }
  }
  return box;
}

function isWithin({ pos }: Skin, box: Float64Array, v: number): boolean {
  for (let k = 0; k < 3; k++) if (pos[3 * v + k] < box[k] || -pos[3 * v + k] < box[3 + k]) return false;
  return true;
}

const vectorAt = (from: Float32Array, v: number): Vec3 => [from[3 * v], from[3 * v + 1], from[3 * v + 2]];

/** The surface through `others` as vertex v sees it. Asked a million times while the game starts: nothing is allocated. */
function surfaceAt(
  { pos, normals }: Skin,
  v: number,
  others: readonly number[],
  size: number,
): Near | undefined {
  const reach2 = (size * REACH) ** 2;
  const grain2 = (size * GRAIN) ** 2;
  const x = pos[3 * v];
  const y = pos[3 * v + 1];
  const z = pos[3 * v + 2];
  let nx = 0;
  let ny = 0;
  let nz = 0;
  let distance = 0;
  let sum = 0;
  for (let k = 0; k < others.length; k++) {
    const o = 3 * others[k];
    const dx = x - pos[o];
    const dy = y - pos[o + 1];
    const dz = z - pos[o + 2];
    const r2 = dx * dx + dy * dy + dz * dz;
    if (r2 > reach2) continue;
    const w = Math.exp(-r2 / grain2);
    nx += w * normals[o];
    ny += w * normals[o + 1];
    nz += w * normals[o + 2];
    distance += w * (dx * normals[o] + dy * normals[o + 1] + dz * normals[o + 2]);
    sum += w;
  }
  return sum > 0 ? { distance: distance / sum, normal: [nx / sum, ny / sum, nz / sum] } : undefined;
}
