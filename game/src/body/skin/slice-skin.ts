// slice-skin.ts: parts one body's skin along a cut plane and closes both ends. The mesh that all bodies of a kind
// share stays whole: from its first cut on, a body has its own.

import { Color } from 'three';
import type { Creature } from '../creature/creature';
import { restLength } from '../health/rest-places';
import type { BodyDef, SkinBone } from '../shape/body-def';
import { addCutFace } from '../shape/cut-face';
import { meshBody } from '../shape/mesh-body';
import { MeshBuilder } from '../shape/mesh-builder';
import { BRIDGE, NO_CUT, REGION } from '../shape/regions';
import { addTrunkFace } from '../shape/trunk-face';
import { add, dot, lerp3, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { areaOf, closedLoops, type EdgePoint, evenly, type Loop, sideEnds } from './cut-edge';
import { BELLY, type CutPlane } from './cut-plane';
import { SkinDraft } from './skin-draft';

export function sliceSkin(c: Creature, ci: number, plane: CutPlane): void {
  const { mesh, def } = c;
  const skin = new SkinDraft(mesh.geometry);
  // The skin across the joint at mid-shaft would vanish with the cut.
  skin.cut.forEach((code, v) => {
    if (code === BRIDGE + ci) skin.cut[v] = NO_CUT;
  });
  const cut: Cut = {
    ci,
    p: plane.p.toArray(),
    n: plane.n.toArray(),
    ends: def.CUT_BONES[ci],
    onPiece: def.BONE_PARTICLES.map((particles) => def.CUTS[ci].piece.includes(particles.at(-1)!)),
  };
  const sides = sidesOf(skin, def, cut);
  bindToSides(skin, sides, cut);
  const loops = closedLoops(partTriangles(skin, sides, cut), cut.n);
  for (const loop of loops) for (const end of [0, 1] as const) closeEnd(c, skin, cut, loop, end);

  mesh.geometry.dispose();
  mesh.geometry = skin.finish();
  c.BD = meshBody(mesh.geometry);
}

interface Cut {
  ci: number;
  p: Vec3; // rest pose
  n: Vec3; // toward the piece
  ends: readonly [stump: SkinBone, piece: SkinBone];
  onPiece: readonly boolean[]; // by skin bone
}

const LEAST = 0.0005; // m: no vertex lies in the plane itself

/**
 * How far each vertex lies on the piece's side of the cut, m. Only the segment that is cut asks the plane: an arm that
 * hangs beside the belly stays with its shoulder, and a slanting cut through the throat leaves the jaw whole.
 */
function sidesOf(
  { verts, pos, si }: SkinDraft,
  def: BodyDef,
  { ci, p, n, ends, onPiece }: Cut,
): Float32Array {
  const segment = new Set(def.CUTS[ci].skin ?? ends.filter((bone) => bone !== def.HEAD_BONE));
  const sides = new Float32Array(verts);
  for (let v = 0; v < verts; v++) {
    const bone = si[4 * v];
    const o = 3 * v;
    const d = (pos[o] - p[0]) * n[0] + (pos[o + 1] - p[1]) * n[1] + (pos[o + 2] - p[2]) * n[2];
    const far = segment.has(bone) ? d > 0 : onPiece[bone];
    sides[v] = (far ? 1 : -1) * Math.max(LEAST, Math.abs(d));
  }
  return sides;
}

/** No vertex keeps a bone of the other side: skin would stretch between them. Joints nearby still bend. */
function bindToSides({ si, sw }: SkinDraft, sides: Float32Array, { ends, onPiece }: Cut): void {
  for (let slot = 0; slot < si.length; slot++) {
    const far = sides[slot >> 2] > 0;
    if (sw[slot] > 0 && onPiece[si[slot]] !== far) si[slot] = ends[far ? 1 : 0];
  }
}

/** Splits the triangles that the plane crosses. Returns the cut's edge, a short piece from each. */
function partTriangles(
  skin: SkinDraft,
  sides: Float32Array,
  { ci, ends }: Cut,
): (readonly [EdgePoint, EdgePoint])[] {
  const { oldIndex, index, cut } = skin;
  const crossing = crossings(skin, sides, ends);
  const edge: (readonly [EdgePoint, EdgePoint])[] = [];
  for (let t = 0; t < oldIndex.length; t += 3) {
    const corners: Triangle = [oldIndex[t], oldIndex[t + 1], oldIndex[t + 2]];
    if (cut[corners[0]] === ci) continue; // the ready-made faces at mid-shaft
    const parted = loneFirst(corners, sides);
    if (!parted) {
      index.push(...corners);
      continue;
    }
    const [a, b, c] = parted;
    const own = sides[a] > 0 ? 1 : 0;
    const [ab, ac] = [crossing(a, b), crossing(a, c)];
    index.push(a, ab[own], ac[own]);
    index.push(ab[1 - own], b, c, ab[1 - own], c, ac[1 - own]);
    if (cut[a] !== NO_CUT) continue;
    const [from, to] = own === 1 ? [ab, ac] : [ac, ab];
    edge.push([pointOf(skin, from[0]), pointOf(skin, to[0])]);
  }
  return edge;
}

type Triangle = [a: number, b: number, c: number];

/** Turned until the corner that is alone on its side comes first; null when no side of the triangle is crossed. */
function loneFirst([a, b, c]: Triangle, sides: Float32Array): Triangle | null {
  const [farA, farB, farC] = [sides[a] > 0, sides[b] > 0, sides[c] > 0];
  if (farB === farC) return farA === farB ? null : [a, b, c];
  return farA === farB ? [c, a, b] : [b, c, a];
}

/** Where the skin parts between two vertices: a new one for either end, which the triangles around share. */
function crossings(skin: SkinDraft, sides: Float32Array, [stump, piece]: Cut['ends']) {
  const known = new Map<number, readonly [stump: number, piece: number]>();
  return (a: number, b: number) => {
    const [near, far] = sides[a] > 0 ? [b, a] : [a, b];
    const key = near * skin.verts + far;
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

function closeEnd(c: Creature, skin: SkinDraft, { ci, n, p, ends }: Cut, loop: Loop, end: 0 | 1): void {
  const { def } = c;
  const bone = ends[end];
  const out = end === 0 ? n : scale(n, -1);
  const back = normalize(sub(BACK, scale(n, dot(BACK, n))));
  const isTrunk = ci === def.CUT_TORSO;
  const edge = evenly(loop, isTrunk ? GRAIN.trunk : GRAIN.limb);
  const seg = edge.length;
  const mesh = new MeshBuilder();
  for (const { p: at, v } of edge) mesh.vert(at, [[bone, 1]], skin.read('aReg', v));

  let tints: Map<number, Color> | undefined;
  if (isTrunk) tints = addTrunkFace(mesh, { seg, bone, out, back, chest: p[1] >= BELLY });
  else {
    const { long } = def.CUTS[ci];
    const spine = long < 0;
    const boneR = spine ? NECK_BONE : Math.max(LEAST_BONE, 0.2 * restLength(def, def.LONG_BONES[long].r));
    const boneC = spine ? add(p, scale(back, NECK_BACK)) : p;
    const face = { id: ci, ring0: 0, seg, bone, axis: n, dir: end === 0 ? 1 : -1, boneR, boneC } as const;
    addCutFace(mesh, face);
    if (spine) blunt(mesh, p, out);
  }
  addLip(mesh, skin, loop, seg, bone, out);
  const colours = mesh.region.map((region, v) => tints?.get(v) ?? colourOf(c, region));
  skin.append(mesh, colours, SHADE);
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
  const edge = loop.map(({ p, v }) => mesh.vert(p, [[bone, 1]], skin.read('aReg', v)));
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
function colourOf({ def, mesh }: Creature, region: number): Color {
  return new Color().fromArray(mesh.geometry.attributes.color.array, 3 * def.BODY.regionArr.indexOf(region));
}
