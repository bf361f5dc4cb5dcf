// skin-patches.ts: divides a body's mesh into small patches, so that a ray has to pose only the few that it may meet.
// Worked out once for a mesh. A body that was cut has its own, and the next shot waits for them: 8 ms.

import type { SkinBone } from '../shape/body-def';
import type { MeshBody } from '../shape/mesh-body';

/** Triangles near each other, on one bone and with one cut code. */
export interface Patch {
  cut: number;
  tris: Uint32Array;
  verts: Uint32Array;
  balls: Float32Array; // round what each bone moves, largest first: bone, centre in the rest pose, radius
}

export const BALL = 5; // numbers a ball

const MOST_TRIS = 48; // fewer cost more in bounds than they save in triangles

const known = new WeakMap<MeshBody, Patch[]>();

export function patchesOf(mesh: MeshBody): Patch[] {
  let patches = known.get(mesh);
  if (!patches) {
    const middles = middlesOf(mesh);
    patches = groupsOf(mesh)
      .flatMap((tris) => split(middles, tris))
      .map((tris) => patch(mesh, tris));
    known.set(mesh, patches);
  }
  return patches;
}

/** The triangles of each bone and cut code. */
function groupsOf({ tris, triCut, triBone }: MeshBody): number[][] {
  const groups = new Map<number, number[]>();
  for (let t = 0; t < tris; t++) {
    const key = 256 * triCut[t] + triBone[t];
    const group = groups.get(key);
    if (group) group.push(t);
    else groups.set(key, [t]);
  }
  return [...groups.values()];
}

/** Three times the middle of each triangle. */
function middlesOf({ tris, idx, pos }: MeshBody): Float32Array {
  const middles = new Float32Array(3 * tris);
  for (let i = 0; i < idx.length; i++) {
    const o = i - (i % 3);
    for (let k = 0; k < 3; k++) middles[o + k] += pos[3 * idx[i] + k];
  }
  return middles;
}

/** Divides a group across its longest side until the pieces are small. */
function split(middles: Float32Array, tris: number[]): number[][] {
  if (tris.length <= MOST_TRIS) return [tris];
  let longest = 0;
  let most = 0;
  let border = 0;
  for (let k = 0; k < 3; k++) {
    const [min, max] = extent(middles, tris, k);
    if (max - min <= most) continue;
    most = max - min;
    border = (min + max) / 2;
    longest = k;
  }
  if (most === 0) return [tris]; // all in one point
  const near: number[] = [];
  const far: number[] = [];
  for (const t of tris) (middles[3 * t + longest] < border ? near : far).push(t);
  return [...split(middles, near), ...split(middles, far)];
}

/** How far some of the points reach along axis k. */
function extent(points: Float32Array, some: readonly number[], k: number): [min: number, max: number] {
  let min = Number.POSITIVE_INFINITY;
  let max = Number.NEGATIVE_INFINITY;
  for (const i of some) {
    min = Math.min(min, points[3 * i + k]);
    max = Math.max(max, points[3 * i + k]);
  }
  return [min, max];
}

function patch({ idx, si, sw, pos, triCut }: MeshBody, tris: number[]): Patch {
  const verts = new Set<number>();
  for (const t of tris) for (let i = 3 * t; i < 3 * t + 3; i++) verts.add(idx[i]);
  const byBone = new Map<SkinBone, number[]>();
  for (const v of verts) {
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      if (sw[slot] === 0) continue;
      const moved = byBone.get(si[slot]);
      if (moved) moved.push(v);
      else byBone.set(si[slot], [v]);
    }
  }
  const balls = [...byBone].map(([bone, moved]) => [bone, ...ballAround(pos, moved)]);
  balls.sort((a, b) => b[4] - a[4]);
  return {
    cut: triCut[tris[0]],
    tris: Uint32Array.from(tris),
    verts: Uint32Array.from(verts),
    balls: Float32Array.from(balls.flat()),
  };
}

function ballAround(pos: Float32Array, verts: number[]): [x: number, y: number, z: number, r: number] {
  const [x, y, z] = [0, 1, 2].map((k) => {
    const [min, max] = extent(pos, verts, k);
    return (min + max) / 2;
  });
  let r2 = 0;
  for (const v of verts) {
    r2 = Math.max(r2, (pos[3 * v] - x) ** 2 + (pos[3 * v + 1] - y) ** 2 + (pos[3 * v + 2] - z) ** 2);
  }
  return [x, y, z, Math.sqrt(r2)];
}
