// body-surface.ts: where on the game's own body a point of an avatar lies, so that a wound made there shows on the avatar's
// skin or clothes at the same spot, whether it is slimmer or broader.

import type { Vector3 } from 'three';
import type { BodyDef } from '../shape/body-def';
import { REGION } from '../shape/regions';

/** At rest, m. */
interface BodySurface {
  pos: Float32Array;
  nor: ArrayLike<number>;
  cand: Uint32Array[]; // by skin bone: the vertices near enough to what it carries
}

const JOINED = 0.05; // least weight of two bones on one vertex that makes them neighbours
const REACH = 0.1; // m: hair ends and the hems of skirts keep their own place
const MOST = 3; // nearest vertices that have a say

const known = new WeakMap<BodyDef, BodySurface>();

export function bodyIndex(def: BodyDef): BodySurface {
  const surface = known.get(def) ?? makeIndex(def);
  known.set(def, surface);
  return surface;
}

function makeIndex({ BODY, NB }: BodyDef): BodySurface {
  const { verts, si, sw, regionArr, pos, geometry } = BODY;
  const own = Array.from({ length: NB }, (): number[] => []);
  const near = own.map((_, bone) => new Set([bone]));
  for (let v = 0; v < verts; v++) {
    if (regionArr[v] >= REGION.FLESH) continue; // the faces of cuts are inside
    const held = [0, 1, 2, 3].filter((k) => sw[4 * v + k] > JOINED).map((k) => si[4 * v + k]);
    for (const a of held) for (const b of held) near[a].add(b);
    own[si[4 * v + strongest(sw, v)]].push(v);
  }
  return {
    pos,
    nor: geometry.attributes.normal.array,
    cand: near.map((bones) => Uint32Array.from([...bones].flatMap((bone) => own[bone]))),
  };
}

/** Which of a vertex's four influences weighs most; the first of equals. */
export function strongest(weights: ArrayLike<number>, v: number): number {
  let best = 0;
  for (let k = 1; k < 4; k++) if (weights[4 * v + k] > weights[4 * v + best]) best = k;
  return best;
}

const nearest = new Uint32Array(MOST);
const distance = new Float64Array(MOST); // squared

/** Moves p onto the body near `bone`, between the planes that touch it there. */
export function project({ pos, nor, cand }: BodySurface, bone: number, p: Vector3): void {
  const { x, y, z } = p;
  distance.fill(Number.POSITIVE_INFINITY);
  const list = cand[bone];
  let found = 0;
  for (let i = 0; i < list.length; i++) {
    const o = 3 * list[i];
    const dx = pos[o] - x;
    const dy = pos[o + 1] - y;
    const dz = pos[o + 2] - z;
    const d = dx * dx + dy * dy + dz * dz;
    if (d >= distance[MOST - 1]) continue;
    let k = MOST - 1;
    for (; k > 0 && d < distance[k - 1]; k--) {
      distance[k] = distance[k - 1];
      nearest[k] = nearest[k - 1];
    }
    distance[k] = d;
    nearest[k] = list[i];
    found = Math.min(MOST, found + 1);
  }
  if (distance[0] > REACH * REACH) return;
  let weights = 0;
  for (let k = 0; k < found; k++) {
    const o = 3 * nearest[k];
    const w = 1 / (Math.sqrt(distance[k]) + 0.005);
    const rise = (pos[o] - x) * nor[o] + (pos[o + 1] - y) * nor[o + 1] + (pos[o + 2] - z) * nor[o + 2];
    p.x += w * rise * nor[o];
    p.y += w * rise * nor[o + 1];
    p.z += w * rise * nor[o + 2];
    weights += w;
  }
  p.set(x + (p.x - x) / weights, y + (p.y - y) / weights, z + (p.z - z) / weights);
}
