// head.ts: the head with its lips, nose, eyes, eyebrows and ears.

import { B } from '../../skeleton/bones';
import type { MeshBuilder, Ring, VertexRange } from '../mesh-builder';
import { REGION } from '../regions';
import { only } from '../ring-tables';
import { add, cross, dot, scale, sub, type Vec3 } from '../vectors';
import { archBrow, closeLips, layOnFace, shapeEar, wrapRoundFace } from './face-features';
import { HEAD_ROWS, shapeFace } from './face-relief';
import { aboveHairline } from './hairline';
import { BROW, EAR, EYE, type Feature, MOUTH, NOSE } from './measures';

/** Where the parts of the face lie in the mesh. */
export interface FaceRanges {
  head: VertexRange;
  lips: VertexRange; // with the seam between them
  nose: VertexRange; // top, left and right wing, tip, and under the tip: the core of the nose, just under the skin
  // One range for each side, the left first.
  eye: VertexRange[];
  brow: VertexRange[];
  ear: VertexRange[];
}

const SEG = 36;

export function buildHead(mesh: MeshBuilder): FaceRanges {
  const head = buildSkull(mesh);
  const lips = mesh.part(() => buildLips(mesh));
  const nose = mesh.part(() => buildNose(mesh));
  const sides = ([1, -1] as const).map((side) => ({
    eye: mesh.part(() => buildEye(mesh, side)),
    brow: mesh.part(() => buildBrow(mesh, side)),
    ear: mesh.part(() => buildEar(mesh, side)),
  }));
  return {
    head,
    lips,
    nose,
    eye: sides.map(({ eye }) => eye),
    brow: sides.map(({ brow }) => brow),
    ear: sides.map(({ ear }) => ear),
  };
}

/** The skin of head and face. Without `hair` the scalp lies bare, ready for hair of another kind. */
export function buildSkull(mesh: MeshBuilder, hair = true): VertexRange {
  const head = mesh.part(() => {
    mesh.tube(HEAD_ROWS.map(headRing), SEG, true, true, () => only(B.HEAD), scalp);
  });
  shapeFace(mesh, head, hair);
  return head;
}

const headRing = ([y, rx, rz, cz]: number[]): Ring => ({
  c: [0, y, cz],
  u: [1, 0, 0],
  v: [0, 0, 1],
  ru: rx,
  rv: rz,
  crowd: 0.5, // the face needs them more than the back of the head
});

const scalp = (p: Vec3): number => (aboveHairline(p) > 0 ? REGION.HAIR : REGION.SKIN);

function buildNose(mesh: MeshBuilder): void {
  const first = mesh.nv;
  for (const p of NOSE.points) mesh.vert(p, only(B.HEAD), REGION.SKIN);
  for (const [i, j, k] of NOSE.triangles) {
    const [a, b, c] = [NOSE.points[i], NOSE.points[j], NOSE.points[k]];
    const middle = scale(add(add(a, b), c), 1 / 3);
    const outward = dot(cross(sub(b, a), sub(c, a)), sub(middle, NOSE.inside)) >= 0;
    mesh.index.push(first + i, first + (outward ? j : k), first + (outward ? k : j));
  }
}

function buildLips(mesh: MeshBuilder): void {
  const lips = mesh.part(() => {
    for (const part of MOUTH) closeLips(mesh, addFeature(mesh, part, 1), part);
  });
  layOnFace(mesh, lips, 0.001);
}

function buildEye(mesh: MeshBuilder, side: 1 | -1): void {
  wrapRoundFace(mesh, addFeature(mesh, EYE, side), EYE, 0.0045, 0.0005);
}

function buildBrow(mesh: MeshBuilder, side: 1 | -1): void {
  const brow = addFeature(mesh, BROW, side);
  archBrow(mesh, brow);
  layOnFace(mesh, brow, 0);
}

function buildEar(mesh: MeshBuilder, side: 1 | -1): void {
  shapeEar(mesh, addFeature(mesh, EAR, side));
}

/** The feature of the left side, or its mirror image. */
function addFeature(mesh: MeshBuilder, { c, r, seg, stacks, region }: Feature, side: 1 | -1): VertexRange {
  return mesh.part(() => mesh.ellipsoid([c[0] * side, c[1], c[2]], r, seg, stacks, B.HEAD, region));
}
