// skin-patches.ts: divides a body's mesh into small patches, so that a ray has to pose only the few that it may meet.
// Worked out once for a mesh, which takes 10 ms. A body that was cut has its own, where only what the cut changed is sorted anew.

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

/** What a body's cuts changed since its triangles were sorted last. */
interface Since {
  patches: readonly Patch[];
  reached: Set<Patch>; // those of them whose triangles may not all be as they were
  tris: number; // then; the new ones come after them
  changed: Uint8Array; // 1 for each of those that is not as it was
}

const unsorted = new WeakMap<MeshBody, Since>();

/** Meshes of the same triangles in another shape, and what they were made of. */
const reshaped = new WeakMap<MeshBody, MeshBody>();

/** `to` differs from `from` only in where its vertices are: its first ray needs no sorting. */
export function sharePatches(from: MeshBody, to: MeshBody): void {
  reshaped.set(to, from);
}

export function patchesOf(mesh: MeshBody): Patch[] {
  let patches = known.get(mesh);
  const standard = reshaped.get(mesh);
  if (!patches && standard) {
    patches = patchesOf(standard).map((patch) => widened(patch, standard, mesh));
    known.set(mesh, patches);
  }
  if (!patches) {
    const since = unsorted.get(mesh);
    patches = since ? sortAnew(mesh, since) : sort(mesh, upFrom(0, mesh.tris));
    known.set(mesh, patches);
    unsorted.delete(mesh);
  }
  return patches;
}

/** Of a mesh that is about to be cut. */
export interface Reach {
  patches: Patch[]; // that the cut may concern
  tris: number[]; // theirs, with all that other cuts have changed before
}

/** A cut through one limb has no business with nine tenths of the body. */
export function reachOf(mesh: MeshBody, concerns: (patch: Patch) => boolean): Reach {
  const since = unsorted.get(mesh);
  const patches = (since?.patches ?? patchesOf(mesh)).filter(concerns);
  const tris: number[] = [];
  for (const patch of patches) for (const t of patch.tris) if (!since?.changed[t]) tris.push(t);
  return { patches, tris: since ? tris.concat(looseOf(mesh, since)) : tris };
}

/**
 * For a mesh that a cut made out of another, whose triangles kept their numbers. The next shot at the body sorts what
 * changed, since a blast may cut it five times before.
 */
export function takeOverPatches(
  from: MeshBody,
  to: MeshBody,
  { patches }: Reach,
  changed: readonly number[],
): void {
  const since = unsorted.get(from) ?? {
    patches: patchesOf(from),
    reached: new Set(),
    tris: from.tris,
    changed: new Uint8Array(from.tris),
  };
  for (const patch of patches) since.reached.add(patch);
  for (const t of changed) if (t < since.tris) since.changed[t] = 1;
  unsorted.delete(from);
  unsorted.set(to, since);
}

/** What is left of the old patches stays together: their balls still hold it. */
function sortAnew(mesh: MeshBody, since: Since): Patch[] {
  const { patches, reached, changed } = since;
  const { idx } = mesh;
  const isThere = (t: number) => idx[3 * t] !== idx[3 * t + 1]; // else a cut took it away
  const kept: Patch[] = [];
  for (const patch of patches) {
    const tris = reached.has(patch) ? patch.tris.filter((t) => !changed[t]) : patch.tris;
    if (tris.length === patch.tris.length) kept.push(patch);
    else if (tris.length > 0) kept.push({ ...patch, tris });
  }
  return [...kept, ...sort(mesh, looseOf(mesh, since).filter(isThere))];
}

/** Triangles that are in no patch any more, or not yet. */
function looseOf({ tris: count }: MeshBody, { reached, tris, changed }: Since): number[] {
  const loose: number[] = [];
  for (const patch of reached) for (const t of patch.tris) if (changed[t]) loose.push(t);
  return loose.concat(upFrom(tris, count));
}

const upFrom = (first: number, end: number): number[] =>
  Array.from({ length: end - first }, (_, k) => first + k);

function sort(mesh: MeshBody, tris: readonly number[]): Patch[] {
  const at = middlesOf(mesh, tris);
  return groupsOf(mesh, tris)
    .flatMap((group) => split(at, group))
    .map((group) => patch(mesh, group));
}

/** The triangles of each bone and cut code. */
function groupsOf({ triCut, triBone }: MeshBody, tris: readonly number[]): number[][] {
  const groups = new Map<number, number[]>();
  for (const t of tris) {
    const key = 256 * triCut[t] + triBone[t];
    const group = groups.get(key);
    if (group) group.push(t);
    else groups.set(key, [t]);
  }
  return [...groups.values()];
}

/** The same triangles, with balls that also hold them where they have moved to. */
function widened(patch: Patch, { pos: was }: MeshBody, { pos }: MeshBody): Patch {
  let most = 0;
  for (const v of patch.verts) {
    const dx = pos[3 * v] - was[3 * v];
    const dy = pos[3 * v + 1] - was[3 * v + 1];
    const dz = pos[3 * v + 2] - was[3 * v + 2];
    most = Math.max(most, dx * dx + dy * dy + dz * dz);
  }
  const balls = patch.balls.slice();
  for (let r = BALL - 1; r < balls.length; r += BALL) balls[r] += Math.sqrt(most);
  return { ...patch, balls };
}

let middles = new Float32Array(0);

/** Three times the middle of each of these triangles, by its number. */
function middlesOf({ tris, idx, pos }: MeshBody, some: readonly number[]): Float32Array {
  if (middles.length < 3 * tris) middles = new Float32Array(4 * tris);
  for (const t of some) {
    const a = 3 * idx[3 * t];
    const b = 3 * idx[3 * t + 1];
    const c = 3 * idx[3 * t + 2];
    for (let k = 0; k < 3; k++) middles[3 * t + k] = pos[a + k] + pos[b + k] + pos[c + k];
  }
  return middles;
}

/** Divides a group across its longest side until the pieces are small. */
function split(at: Float32Array, tris: number[]): number[][] {
  if (tris.length <= MOST_TRIS) return [tris];
  measure(at, tris);
  let longest = 0;
  for (let k = 1; k < 3; k++) if (max[k] - min[k] > max[longest] - min[longest]) longest = k;
  if (max[longest] === min[longest]) return [tris]; // all in one point
  const border = (min[longest] + max[longest]) / 2;
  const near: number[] = [];
  const far: number[] = [];
  for (const t of tris) (at[3 * t + longest] < border ? near : far).push(t);
  return [...split(at, near), ...split(at, far)];
}

const min = new Float64Array(3);
const max = new Float64Array(3);

/** Writes `min` and `max`: how far some of the points reach along each axis. */
function measure(points: Float32Array, some: readonly number[]): void {
  min.fill(Number.POSITIVE_INFINITY);
  max.fill(Number.NEGATIVE_INFINITY);
  for (const i of some) {
    for (let k = 0; k < 3; k++) {
      const at = points[3 * i + k];
      if (at < min[k]) min[k] = at;
      if (at > max[k]) max[k] = at;
    }
  }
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
  measure(pos, verts);
  const x = (min[0] + max[0]) / 2;
  const y = (min[1] + max[1]) / 2;
  const z = (min[2] + max[2]) / 2;
  let r2 = 0;
  for (const v of verts) {
    r2 = Math.max(r2, (pos[3 * v] - x) ** 2 + (pos[3 * v + 1] - y) ** 2 + (pos[3 * v + 2] - z) ** 2);
  }
  return [x, y, z, Math.sqrt(r2)];
}
