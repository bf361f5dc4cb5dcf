// posed-skin.ts: the skin of a body in the pose of this frame, for rays. The mesh is kept in small patches; a ray
// tells by their bounds which few it can meet, and only those are ever posed, once a frame.
//
// Posing a whole person takes 210 us; like this the first shot of a frame takes 40 us and every further one 15 us,
// the structures included.

import type { BodyDef, SkinBone } from '../shape/body-def';
import type { MeshBody } from '../shape/mesh-builder';
import { BRIDGE, NO_CUT } from '../shape/regions';
import { xformDir, xformPoint } from '../skeleton/transform';

/** What a ray needs to know of a creature. */
export interface TracedBody {
  def: BodyDef;
  rag: { frames: Float32Array };
  cutMask: number;
  BD?: MeshBody | null; // its own mesh, once a free cut has changed it
}

/** Triangles near each other, on one bone and with one cut code. */
export interface Patch {
  cut: number;
  tris: Uint32Array;
  verts: Uint32Array;
  balls: Float32Array; // round what each bone moves, largest first: bone, centre in the rest pose, radius
}

const BALL = 5; // numbers a ball
const ROUNDING = 0.001; // m

export interface PosedSkin {
  readonly mesh: MeshBody;
  readonly patches: readonly Patch[];
  readonly mats: Float32Array; // rest pose to world, 16 numbers a bone
  readonly xyz: Float32Array; // world position of each vertex of the posed patches
  readonly posed: Uint8Array; // of each patch: 1 = done in this frame
  frame: number;
  // What is there while the cuts of `cutMask` are severed, one after the other:
  cutMask: number;
  shown: number;
  readonly which: Uint16Array; // patch
  readonly bounds: Float32Array; // its centre and radius
}

let frame = 0;

/** Every body may have moved: the next ray sees it anew. */
export function newBallisticsFrame(): void {
  frame++;
}

const skins = new WeakMap<TracedBody, PosedSkin>();

/** The skin at the first ray of the frame; later rays see the same pose. */
export function posedSkin(c: TracedBody): PosedSkin {
  const mesh = c.BD ?? c.def.BODY;
  let skin = skins.get(c);
  if (skin?.mesh !== mesh) {
    skin = unposedSkin(mesh, c.def.NB);
    skins.set(c, skin);
  }
  if (skin.frame !== frame) {
    skin.frame = frame;
    skin.posed.fill(0);
    placeBones(skin.mats, c.rag.frames, c.def.REST_INV);
    choosePatches(skin, c.cutMask);
  } else if (skin.cutMask !== c.cutMask) choosePatches(skin, c.cutMask);
  return skin;
}

function unposedSkin(mesh: MeshBody, bones: number): PosedSkin {
  const patches = patchesOf(mesh);
  return {
    mesh,
    patches,
    mats: new Float32Array(16 * bones),
    xyz: new Float32Array(3 * mesh.verts),
    posed: new Uint8Array(patches.length),
    frame: -1,
    cutMask: 0,
    shown: 0,
    which: new Uint16Array(patches.length),
    bounds: new Float32Array(4 * patches.length),
  };
}

function choosePatches(skin: PosedSkin, cutMask: number): void {
  skin.cutMask = cutMask;
  skin.shown = 0;
  for (let p = 0; p < skin.patches.length; p++) {
    if (!exists(skin.patches[p].cut, cutMask)) continue;
    skin.which[skin.shown] = p;
    placeBounds(skin.patches[p].balls, skin.mats, skin.bounds, 4 * skin.shown++);
  }
}

/** Torn faces are there once their cut is severed, the skin across it until then. */
function exists(cut: number, severed: number): boolean {
  if (cut === NO_CUT) return true;
  return cut >= BRIDGE ? !(severed & (1 << (cut - BRIDGE))) : (severed & (1 << cut)) !== 0;
}

function placeBones(mats: Float32Array, frames: Float32Array, inv: Float32Array): void {
  for (let o = 0; o < mats.length; o += 16) {
    for (let col = o; col < o + 12; col += 4) {
      xformDir(frames, o, inv[col], inv[col + 1], inv[col + 2], mats, col);
    }
    xformPoint(frames, o, inv[o + 12], inv[o + 13], inv[o + 14], mats, o + 12);
  }
}

const at = new Float32Array(3);

/**
 * A posed vertex is a mean of what its bones make of it, so it lies within the balls that they carry along. This is
 * one ball round those, about the centre of the first.
 */
function placeBounds(balls: Float32Array, mats: Float32Array, bounds: Float32Array, o: number): void {
  for (let i = 0; i < balls.length; i += BALL) {
    const m = 16 * balls[i];
    xformPoint(mats, m, balls[i + 1], balls[i + 2], balls[i + 3], at, 0);
    const size2 = mats[m] * mats[m] + mats[m + 1] * mats[m + 1] + mats[m + 2] * mats[m + 2];
    const r = balls[i + 4] * Math.sqrt(size2) + ROUNDING;
    if (i === 0) {
      bounds[o] = at[0];
      bounds[o + 1] = at[1];
      bounds[o + 2] = at[2];
      bounds[o + 3] = r;
    } else {
      const x = at[0] - bounds[o];
      const y = at[1] - bounds[o + 1];
      const z = at[2] - bounds[o + 2];
      bounds[o + 3] = Math.max(bounds[o + 3], r + Math.sqrt(x * x + y * y + z * z));
    }
  }
}

/** Brings the vertices of patch p to where they are in this frame. */
export function posePatch({ mesh: { pos, si, sw }, patches, posed, mats, xyz }: PosedSkin, p: number): void {
  posed[p] = 1;
  const { verts } = patches[p];
  for (let i = 0; i < verts.length; i++) {
    const v = verts[i];
    const x = pos[3 * v];
    const y = pos[3 * v + 1];
    const z = pos[3 * v + 2];
    let px = 0;
    let py = 0;
    let pz = 0;
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      const w = sw[slot];
      if (w === 0) continue;
      const m = 16 * si[slot];
      px += w * (mats[m] * x + mats[m + 4] * y + mats[m + 8] * z + mats[m + 12]);
      py += w * (mats[m + 1] * x + mats[m + 5] * y + mats[m + 9] * z + mats[m + 13]);
      pz += w * (mats[m + 2] * x + mats[m + 6] * y + mats[m + 10] * z + mats[m + 14]);
    }
    xyz[3 * v] = px;
    xyz[3 * v + 1] = py;
    xyz[3 * v + 2] = pz;
  }
}

// ---- patches, once for each mesh; a body that was cut has its own, and the next shot waits for them: 8 ms

const MOST_TRIS = 48; // fewer cost more in bounds than they save in triangles

const known = new WeakMap<MeshBody, Patch[]>();

function patchesOf(mesh: MeshBody): Patch[] {
  let patches = known.get(mesh);
  if (!patches) {
    const groups = new Map<number, number[]>();
    for (let t = 0; t < mesh.tris; t++) {
      const key = 256 * mesh.triCut[t] + mesh.triBone[t];
      const group = groups.get(key);
      if (group) group.push(t);
      else groups.set(key, [t]);
    }
    const middles = middlesOf(mesh);
    patches = [...groups.values()].flatMap((tris) => split(middles, tris)).map((tris) => patch(mesh, tris));
    known.set(mesh, patches);
  }
  return patches;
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
    let min = Number.POSITIVE_INFINITY;
    let max = Number.NEGATIVE_INFINITY;
    for (const t of tris) {
      min = Math.min(min, middles[3 * t + k]);
      max = Math.max(max, middles[3 * t + k]);
    }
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
  const middle = (k: number) => {
    let min = Number.POSITIVE_INFINITY;
    let max = Number.NEGATIVE_INFINITY;
    for (const v of verts) {
      min = Math.min(min, pos[3 * v + k]);
      max = Math.max(max, pos[3 * v + k]);
    }
    return (min + max) / 2;
  };
  const [x, y, z] = [middle(0), middle(1), middle(2)];
  let r2 = 0;
  for (const v of verts) {
    r2 = Math.max(r2, (pos[3 * v] - x) ** 2 + (pos[3 * v + 1] - y) ** 2 + (pos[3 * v + 2] - z) ** 2);
  }
  return [x, y, z, Math.sqrt(r2)];
}
