// design-body.ts: the body mesh of a design: the standard one in another shape. It shares everything that doesn't
// change, and people of one shape share it.

import { BufferAttribute, BufferGeometry } from 'three';
import { Recent } from '../../core/recent';
import { sharePatches } from '../health/skin-patches';
import { HUMAN } from '../shape/human-def';
import { FACE_RANGES, HUMAN_BODY } from '../shape/human-mesh';
import type { MeshBody } from '../shape/mesh-body';
import { MeshBuilder } from '../shape/mesh-builder';
import { buildSkull } from '../shape/person/head';
import { isCutFace, REGION } from '../shape/regions';
import { shadeBody } from '../skin/own-shade';
import { feminize, inflate, trunkRings } from './build';
import { designFace, eyeOf } from './face';
import { getYoxi } from './record';
import { STANDARD, type YoxiData } from './tables';

const bodies = new Recent<MeshBody>(8);

export function yoxiBody(k: YoxiData = getYoxi() ?? STANDARD): MeshBody {
  return bodies.get(shapeKey(k), () => shape(k));
}

const FEATURES = [
  ...['brow', 'browY', 'browX', 'browS', 'browR', 'eye', 'eyeY', 'eyeX', 'eyeS', 'eyeR'],
  ...['nose', 'noseY', 'noseS', 'mouth', 'mouthY', 'mouthS', 'ear', 'earY', 'earS'],
] as (keyof YoxiData)[];

/** Designs that agree in it have the same body, apart from its height and colours. */
export function shapeKey(k: YoxiData): string {
  const features = FEATURES.map((key) => k[key]);
  return [k.face, k.hair === 0 ? 1 : 0, k.weight.toFixed(2), k.sex ? 1 : 0, ...features].join();
}

function shape(k: YoxiData): MeshBody {
  const standard = HUMAN_BODY;
  const figure = figureOf(k);
  const pos = figure.pos.slice();
  designFace(pos, k);

  const geometry = new BufferGeometry();
  shadeBody(HUMAN);
  for (const [name, attribute] of Object.entries(standard.geometry.attributes)) {
    geometry.setAttribute(name, attribute);
  }
  geometry.setIndex(standard.geometry.index);
  geometry.setAttribute('position', new BufferAttribute(pos, 3));
  geometry.setAttribute('normal', new BufferAttribute(withFace(figure.normals, pos), 3));
  const regionArr = standard.regionArr.slice();
  const own = ['position', 'normal'];
  if (k.hair === 0) {
    shaveHead(regionArr);
    geometry.setAttribute('aReg', new BufferAttribute(Float32Array.from(regionArr), 1));
    own.push('aReg');
  }
  const body: MeshBody = { ...standard, geometry, pos, regionArr, own, eye: eyeOf(k), rings: trunkRings(k) };
  sharePatches(standard, body);
  return body;
}

/** A body of somebody's build, still with the standard face: neither changes a vertex of the other. */
interface Figure {
  pos: Float32Array;
  normals: Float32Array;
}

const figures = new Recent<Figure>(6);

/** Many women are of one build: only their faces are shaped one by one. */
function figureOf({ weight, sex }: YoxiData): Figure {
  return figures.get(`${weight} ${sex}`, () => {
    const pos = bareHeaded().slice();
    const skin = { pos, si: HUMAN_BODY.si, sw: HUMAN_BODY.sw };
    inflate(skin, weight, FACE_RANGES.head[0]);
    if (sex) feminize(skin);
    return { pos, normals: normalsOf(pos) };
  });
}

let bare: Float32Array | undefined;

/** The standard body without the swelling of its painted hair: designs have hair of their own. */
function bareHeaded(): Float32Array {
  if (bare) return bare;
  bare = HUMAN_BODY.pos.slice();
  const head = new MeshBuilder();
  buildSkull(head, false);
  bare.set(head.pos, 3 * FACE_RANGES.head[0]);
  return bare;
}

/** Brows are parts of their own and keep their colour. */
function shaveHead(regions: Uint8Array): void {
  const [first, end] = FACE_RANGES.head;
  for (let v = first; v < end; v++) if (regions[v] === REGION.HAIR) regions[v] = REGION.SKIN;
}

// ---- normals

/** Vertices, and all triangles that their normals depend on; vertices at one place count as one. */
interface Patch {
  verts: Int32Array;
  corners: Int32Array; // three places a triangle
}

/** What the standard mesh's normals are corrected against. */
interface Surface {
  at: Int32Array; // of each vertex, the first one at its place; -1 on torn faces, which keep their normals
  skin: Patch;
  face: Patch; // what a design's face can turn
  normals: Float32Array; // plain ones of the standard shape
}

let surface: Surface | undefined;

function standardSurface(): Surface {
  if (surface) return surface;
  const { verts, pos, idx, triCut } = HUMAN_BODY;
  const at = new Int32Array(verts).fill(-1);
  const corners: number[] = [];
  const firsts = new Map<string, number>();
  const place = (v: number) => {
    if (at[v] >= 0) return at[v];
    const key = `${pos[3 * v]} ${pos[3 * v + 1]} ${pos[3 * v + 2]}`;
    const first = firsts.get(key) ?? v;
    firsts.set(key, first);
    at[v] = first;
    return first;
  };
  for (let t = 0; t < triCut.length; t++) {
    if (isCutFace(triCut[t])) continue;
    for (let i = 3 * t; i < 3 * t + 3; i++) corners.push(place(idx[i]));
  }
  const skin = {
    verts: Int32Array.from(at.keys()).filter((v) => at[v] >= 0),
    corners: Int32Array.from(corners),
  };
  surface = { at, skin, face: faceOf(at, skin), normals: plainNormals(skin, pos) };
  return surface;
}

function faceOf(at: Int32Array, { verts, corners }: Patch): Patch {
  const [first, end] = [FACE_RANGES.head[0], FACE_RANGES.ear[1][1]];
  const moved = new Set(verts.filter((v) => v >= first && v < end).map((v) => at[v]));
  const turned = new Set(trianglesAt(corners, moved));
  return { verts: verts.filter((v) => turned.has(at[v])), corners: trianglesAt(corners, turned) };
}

/** The corners of all triangles that have one at these places. */
function trianglesAt(corners: Int32Array, places: ReadonlySet<number>): Int32Array {
  return corners.filter((_, i) => {
    const a = i - (i % 3);
    return places.has(corners[a]) || places.has(corners[a + 1]) || places.has(corners[a + 2]);
  });
}

function plainNormals({ corners }: Patch, pos: Float32Array): Float32Array {
  const out = new Float32Array(pos.length);
  for (let i = 0; i < corners.length; i += 3) {
    const a = 3 * corners[i];
    const b = 3 * corners[i + 1];
    const c = 3 * corners[i + 2];
    const ux = pos[b] - pos[a];
    const uy = pos[b + 1] - pos[a + 1];
    const uz = pos[b + 2] - pos[a + 2];
    const vx = pos[c] - pos[a];
    const vy = pos[c + 1] - pos[a + 1];
    const vz = pos[c + 2] - pos[a + 2];
    const nx = uy * vz - uz * vy;
    const ny = uz * vx - ux * vz;
    const nz = ux * vy - uy * vx;
    for (let k = 0; k < 3; k++) {
      const o = k === 0 ? a : k === 1 ? b : c;
      out[o] += nx;
      out[o + 1] += ny;
      out[o + 2] += nz;
    }
  }
  for (let o = 0; o < out.length; o += 3) unit(out, o);
  return out;
}

function unit(n: Float32Array, o: number): void {
  const length = Math.sqrt(n[o] ** 2 + n[o + 1] ** 2 + n[o + 2] ** 2) || 1;
  n[o] /= length;
  n[o + 1] /= length;
  n[o + 2] /= length;
}

function normalsOf(pos: Float32Array): Float32Array {
  const out = new Float32Array(HUMAN_BODY.geometry.attributes.normal.array);
  turnNormals(out, pos, standardSurface().skin);
  return out;
}

/** A figure's normals, with those of the face that it has got. */
function withFace(normals: Float32Array, pos: Float32Array): Float32Array {
  const out = normals.slice();
  turnNormals(out, pos, standardSurface().face);
  return out;
}

/** The standard normals, softened where parts join, turned as the surface has turned. */
function turnNormals(out: Float32Array, pos: Float32Array, patch: Patch): void {
  const { at, normals: before } = standardSurface();
  const standard = HUMAN_BODY.geometry.attributes.normal.array;
  const now = plainNormals(patch, pos);
  for (const v of patch.verts) {
    const place = 3 * at[v];
    for (let k = 0; k < 3; k++) out[3 * v + k] = standard[3 * v + k] + (now[place + k] - before[place + k]);
    unit(out, 3 * v);
  }
}
