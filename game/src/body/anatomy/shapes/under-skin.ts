// under-skin.ts: keeps what is drawn of the anatomy inside the body. Some capsules reach out of the skin, by up to three
// centimetres at the back of the spine: there the mesh moves in, and what hangs together moves along.

import type { Accumulator } from './accumulator';
import type { SkinSolid } from './skin-solid';

const UNDER = 0.002; // m below the skin
const STIFF = 0.3; // m less a metre further along the mesh
const ROUNDS = 3; // where it moves along, it may come out elsewhere
const SWEEPS = 12;
const CHUNK = 1000; // vertices between two yields

export function* tuckIn(g: Accumulator, skin: SkinSolid): Generator<undefined> {
  const { positions: p, nv } = g;
  const way = new Float32Array(nv).fill(1); // m still to go; nobody knows at first
  const inwards = new Float32Array(3 * nv);
  for (let round = 0; round < ROUNDS; round++) {
    for (let v = 0; v < nv; v++) {
      if (way[v] > 0) way[v] = wayIn(g, v, skin, inwards);
      if (v % CHUNK === 0) yield;
    }
    yield* spread(g, way, inwards);
    for (let i = 0; i < inwards.length; i++) p[i] += way[Math.floor(i / 3)] * inwards[i];
    yield;
  }
}

/** How far a vertex has to go to lie under the skin; writes where to. */
function wayIn(
  { positions, tissues }: Accumulator,
  v: number,
  skin: SkinSolid,
  inwards: Float32Array,
): number {
  const [x, y, z] = [positions[3 * v], positions[3 * v + 1], positions[3 * v + 2]];
  const gate = skin.holds(x, y, z) ? null : skin.nearest(x, y, z, tissues[v].bone);
  if (!gate) return 0;
  const [dx, dy, dz] = [gate.x - x, gate.y - y, gate.z - z];
  const d = Math.hypot(dx, dy, dz) || 1;
  inwards.set([dx / d, dy / d, dz / d], 3 * v);
  return d + UNDER;
}

/** Along every edge, so that a bone keeps its thickness and a vessel its curve. */
function* spread(
  { idx, bonds, positions: p }: Accumulator,
  way: Float32Array,
  inwards: Float32Array,
): Generator<undefined> {
  let changed = true;
  const even = (a: number, b: number) => {
    if (way[a] > way[b]) pull(a, b);
    else if (way[b] > way[a]) pull(b, a);
  };
  const pull = (a: number, b: number) => {
    const gap = Math.hypot(p[3 * a] - p[3 * b], p[3 * a + 1] - p[3 * b + 1], p[3 * a + 2] - p[3 * b + 2]);
    const along = way[a] - STIFF * gap;
    if (along <= way[b] + 1e-5) return;
    way[b] = along;
    inwards.copyWithin(3 * b, 3 * a, 3 * a + 3);
    changed = true;
  };
  for (let sweep = 0; sweep < SWEEPS && changed; sweep++) {
    changed = false;
    for (let t = 0; t < idx.length; t += 3) {
      for (let k = 0; k < 3; k++) even(idx[t + k], idx[t + ((k + 1) % 3)]);
    }
    for (let i = 0; i < bonds.length; i += 2) even(bonds[i], bonds[i + 1]);
    yield;
  }
}
