// slice-skin.ts: parts one body's skin along a cut plane and closes both ends. The mesh that all bodies of a kind
// share stays whole: from its first cut on, a body has its own.

import { type BufferGeometry, Color } from 'three';
import { restLength } from '../health/rest-places';
import { BALL, type Patch, reachOf, takeOverPatches } from '../health/skin-patches';
import type { BodyDef, SkinBone } from '../shape/body-def';
import { addCutFace } from '../shape/cut-face';
import { type MeshBody, meshBody } from '../shape/mesh-body';
import { MeshBuilder } from '../shape/mesh-builder';
import { BRIDGE, NO_CUT, REGION } from '../shape/regions';
import { addTrunkFace } from '../shape/trunk-face';
import { add, dot, lerp3, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { areaOf, closedLoops, type EdgePoint, evenly, type Loop, sideEnds } from './cut-edge';
import { BELLY, type CutPlane } from './cut-plane';
import { type CutSides, cutSides } from './cut-sides';
import { draftOf, type SkinDraft } from './skin-draft';

/** What a cut needs of a creature. */
interface Skinned {
  readonly def: BodyDef;
  readonly mesh: { geometry: BufferGeometry };
  BD: MeshBody | null;
}

export function sliceSkin(c: Skinned, ci: number, plane: CutPlane): void {
  const { mesh, def } = c;
  const skin = draftOf(mesh.geometry);
  const cut: Cut = {
    ci,
    p: plane.p.toArray(),
    n: plane.n.toArray(),
    ...cutSides(def, ci),
  };
  const before = c.BD ?? def.BODY;
  const reach = reachOf(before, (patch) => reaches(cut, patch));
  const parted = partTriangles(skin, reach.tris, bindToSides(skin, reach.tris, cut), cut);
  for (const loop of closedLoops(parted.edge, cut.n)) {
    for (const end of [0, 1] as const) closeEnd(c, skin, cut, loop, end);
  }

  mesh.geometry.dispose();
  mesh.geometry = skin.finish();
  c.BD = meshBody(mesh.geometry, before, parted.changed);
  takeOverPatches(before, c.BD, reach, parted.changed);
}

interface Cut extends CutSides {
  ci: number;
  p: Vec3; // rest pose
  n: Vec3; // toward the piece
}

const LEAST = 0.0005; // m: no vertex lies in the plane itself

/** Whether the cut may have anything to do with a patch: not where all of it hangs on bones of one side. */
function reaches({ ci, onPiece, asks }: Cut, { cut, balls }: Patch): boolean {
  if (cut === ci || cut >= BRIDGE) return true;
  const far = onPiece[balls[0]];
  for (let i = 0; i < balls.length; i += BALL) if (asks[balls[i]] || onPiece[balls[i]] !== far) return true;
  return false;
}

/** Of the vertices of some triangles. */
interface Sides {
  far: Float32Array; // m on the piece's side of the cut; 0: not asked for
  changed: Uint8Array; // 1: it is not as it was
}

/** No vertex keeps a bone of the other side: skin would stretch between them. Joints nearby still bend. */
function bindToSides(skin: SkinDraft, near: readonly number[], cut: Cut): Sides {
  const { index, verts } = skin;
  const { ci, ends, onPiece, asks, p, n } = cut;
  const pos = skin.column('position');
  const codes = skin.column('aCut');
  const si = skin.column('skinIndex');
  const sw = skin.column('skinWeight');
  const far = new Float32Array(verts);
  const changed = new Uint8Array(verts);
  const height = dot(p, n);
  for (const t of near) {
    for (let k = 3 * t; k < 3 * t + 3; k++) {
      const v = index[k];
      if (far[v] !== 0) continue;
      const d = pos[3 * v] * n[0] + pos[3 * v + 1] * n[1] + pos[3 * v + 2] * n[2] - height;
      const bone = si[4 * v];
      const isFar = asks[bone] ? d > 0 : onPiece[bone];
      far[v] = (isFar ? 1 : -1) * Math.max(LEAST, Math.abs(d));
      if (codes[v] === BRIDGE + ci) {
        codes[v] = NO_CUT; // the skin across the joint at mid-shaft would vanish with the cut
        changed[v] = 1;
      }
      for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
        if (sw[slot] <= 0 || onPiece[si[slot]] === isFar) continue;
        si[slot] = ends[isFar ? 1 : 0];
        changed[v] = 1;
      }
    }
  }
  return { far, changed };
}

interface Parted {
  edge: (readonly [EdgePoint, EdgePoint])[]; // of the cut, a short piece from each triangle
  changed: number[]; // triangles that are not as they were
}

/** Splits the triangles that the plane crosses, and takes away the ready-made faces at mid-shaft. */
function partTriangles(
  skin: SkinDraft,
  near: readonly number[],
  { far: sides, changed: moved }: Sides,
  { ci, ends }: Cut,
): Parted {
  const { index } = skin;
  const cut = skin.column('aCut');
  const crossing = crossings(skin, sides, ends);
  const changed: number[] = [];
  const across: number[] = [];
  for (const t of near) {
    const o = 3 * t;
    const a = index[o];
    const b = index[o + 1];
    const c = index[o + 2];
    const far = sides[a] > 0;
    const parts = sides[b] > 0 !== far || sides[c] > 0 !== far;
    const readyMade = cut[a] === ci;
    if (readyMade) {
      index[o + 1] = a; // it keeps its number, and no area
      index[o + 2] = a;
    } else if (parts) across.push(t);
    if (readyMade || parts || moved[a] || moved[b] || moved[c]) changed.push(t);
  }
  across.sort((a, b) => a - b); // as they lie in the mesh: the edge begins at the same place, however they are sorted
  const edge: Parted['edge'] = [];
  for (const t of across) {
    const [a, b, c] = loneFirst([skin.index[3 * t], skin.index[3 * t + 1], skin.index[3 * t + 2]], sides);
    const own = sides[a] > 0 ? 1 : 0;
    const [ab, ac] = [crossing(a, b), crossing(a, c)];
    skin.index.set([a, ab[own], ac[own]], 3 * t);
    skin.triangle(ab[1 - own], b, c);
    skin.triangle(ab[1 - own], c, ac[1 - own]);
    if (skin.column('aCut')[a] !== NO_CUT) continue;
    const [from, to] = own === 1 ? [ab, ac] : [ac, ab];
    edge.push([pointOf(skin, from[0]), pointOf(skin, to[0])]);
  }
  return { edge, changed };
}

type Triangle = [a: number, b: number, c: number];

/** Turned until the corner that is alone on its side comes first. */
function loneFirst([a, b, c]: Triangle, sides: Float32Array): Triangle {
  const [farA, farB, farC] = [sides[a] > 0, sides[b] > 0, sides[c] > 0];
  if (farB === farC) return [a, b, c];
  return farA === farB ? [c, a, b] : [b, c, a];
}

/** Where the skin parts between two vertices: a new one for either end, which the triangles around share. */
function crossings(skin: SkinDraft, sides: Float32Array, [stump, piece]: Cut['ends']) {
  const { verts } = skin;
  const known = new Map<number, readonly [stump: number, piece: number]>();
  return (a: number, b: number) => {
    const [near, far] = sides[a] > 0 ? [b, a] : [a, b];
    const key = near * verts + far;
    let pair = known.get(key);
    if (!pair) {
      const t = sides[near] / (sides[near] - sides[far]);
      pair = [skin.between(near, far, t, stump), skin.between(near, far, t, piece)];
      known.set(key, pair);
    }
    return pair;
  };
}

const pointOf = (skin: SkinDraft, v: number): EdgePoint => ({ p: skin.point(v), v });

// ---- the faces

const BACK: Vec3 = [0, 0, -1];
const NECK_BONE = 0.017; // m, radius
const NECK_BACK = 0.018; // m that the spine lies behind the throat's axis
const LEAST_BONE = 0.0115; // m
const SHADE = 0.1; // of the sky that a rim hides from the face
const GRAIN = { limb: 0.024, trunk: 0.016 }; // m between the points of an edge

function closeEnd(c: Skinned, skin: SkinDraft, cut: Cut, loop: Loop, end: 0 | 1): void {
  const { ci, n, ends } = cut;
  const grain = ci === c.def.CUT_TORSO ? GRAIN.trunk : GRAIN.limb;
  const edge = evenly(loop, grain).map(({ p, v }) => ({ p, region: skin.column('aReg')[v] }));
  const { mesh, tints } = tornFace(c.def, cut, edge, end);
  addLip(mesh, skin, loop, edge.length, ends[end], end === 0 ? n : scale(n, -1));
  const known = new Map<number, Color>();
  const rgb = new Float32Array(3 * mesh.nv);
  for (let v = 0; v < mesh.nv; v++) {
    const region = mesh.region[v];
    const colour = tints?.get(v) ?? known.get(region) ?? colourOf(c, region);
    if (!tints?.has(v)) known.set(region, colour);
    colour.toArray(rgb, 3 * v);
  }
  skin.append(mesh, rgb, SHADE);
}

/** What fills an edge, whose points come first: at the stump's end (0) or the piece's. Some of it has its own tints. */
export function tornFace(
  def: BodyDef,
  { ci, n, p, ends }: Pick<Cut, 'ci' | 'n' | 'p' | 'ends'>,
  edge: readonly { p: Vec3; region: number }[],
  end: 0 | 1,
): { mesh: MeshBuilder; tints?: Map<number, Color> } {
  const bone = ends[end];
  const out = end === 0 ? n : scale(n, -1);
  const back = normalize(sub(BACK, scale(n, dot(BACK, n))));
  const seg = edge.length;
  const mesh = new MeshBuilder();
  for (const { p: at, region } of edge) mesh.vert(at, [[bone, 1]], region);
  if (ci === def.CUT_TORSO) {
    return { mesh, tints: addTrunkFace(mesh, { seg, bone, out, back, chest: p[1] >= BELLY }) };
  }
  const { long } = def.CUTS[ci];
  const spine = long < 0;
  const boneR = spine ? NECK_BONE : Math.max(LEAST_BONE, 0.2 * restLength(def, def.LONG_BONES[long].r));
  const boneC = spine ? add(p, scale(back, NECK_BACK)) : p;
  addCutFace(mesh, { id: ci, ring0: 0, seg, bone, axis: n, dir: end === 0 ? 1 : -1, boneR, boneC });
  if (spine) blunt(mesh, p, out);
  return { mesh };
}

const SPLINTER = 0.02; // m

/** A spine parts between its vertebrae: no splinters stand out of it as they do out of a long bone. */
function blunt(mesh: MeshBuilder, p: Vec3, out: Vec3): void {
  mesh.region.forEach((region, v) => {
    if (region !== REGION.BONE && region !== REGION.MARROW) return;
    const excess = Math.max(0, dot(sub(mesh.pv(v), p), out) - SPLINTER);
    for (let k = 0; k < 3; k++) mesh.pos[3 * v + k] -= 0.8 * excess * out[k];
  });
}

/**
 * The outer side of the torn skin, from the edge itself to the tips of its flaps: the face only shows from within.
 * After the points that it fills, every face begins with a row on the edge and the row of the tips.
 */
function addLip(
  mesh: MeshBuilder,
  skin: SkinDraft,
  loop: Loop,
  seg: number,
  bone: SkinBone,
  out: Vec3,
): void {
  const edge = loop.map(({ p, v }) => mesh.vert(p, [[bone, 1]], skin.column('aReg')[v]));
  const tips = Array.from({ length: seg }, (_, k) => {
    const tip = lerp3(mesh.pv(seg + k), mesh.pv(2 * seg + k), 1.08); // a little longer than what it covers
    return mesh.vert(tip, [[bone, 1]], mesh.region[2 * seg + k]);
  });
  const ends = sideEnds(loop);
  const outward = dot(areaOf(loop), out) > 0;
  let [i, k] = [0, 0];
  while (i < edge.length || k < seg) {
    // Both rows run once around, the one whose next point comes first going ahead.
    const [from, tip] = [edge[i % edge.length], tips[k % seg]];
    const onEdge = k === seg || (i < edge.length && ends[i] / ends.at(-1)! <= (k + 1) / seg);
    const next = onEdge ? edge[++i % edge.length] : tips[++k % seg];
    if (outward) mesh.index.push(from, next, tip);
    else mesh.index.push(from, tip, next);
  }
}

/** What this body shows of a region. Its mesh begins with the vertices that all bodies of the kind share. */
export function colourOf({ def, mesh }: Pick<Skinned, 'def' | 'mesh'>, region: number): Color {
  return new Color().fromArray(mesh.geometry.attributes.color.array, 3 * def.BODY.regionArr.indexOf(region));
}
