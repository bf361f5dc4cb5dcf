// posed-skin.ts: the skin of a body in the pose of this frame, for rays. The mesh is kept in small patches; a ray
// tells by their bounds which few it can meet, and only those are ever posed, once a frame.
//
// Posing a whole person takes 210 us; like this the first shot of a frame takes 40 us and every further one 15 us,
// the structures included.

import type { BodyDef } from '../shape/body-def';
import type { MeshBody } from '../shape/mesh-body';
import { BRIDGE, NO_CUT } from '../shape/regions';
import { placeBones, xformPoint } from '../skeleton/transform';
import { BALL, type Patch, patchesOf } from './skin-patches';

/** What a ray needs to know of a creature. */
export interface TracedBody {
  def: BodyDef;
  rag: { frames: Float32Array };
  cutMask: number;
  BD?: MeshBody | null; // its own mesh, once a free cut has changed it
}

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
