// human-head.ts: the head with its lips, nose, eyes, eyebrows and ears.

import { B } from '../skeleton/bones';
import { archBrow, closeLips, layOnFace, shapeEar, wrapRoundFace } from './face-features';
import { HEAD_ROWS, shapeFace } from './face-relief';
import { aboveHairline } from './hairline';
import { BROW, EAR, EYE, type Feature, MOUTH, NOSE } from './human-mesh-tables';
import type { MeshBuilder, Ring, VertexRange } from './mesh-builder';
import { REGION } from './regions';
import { only } from './ring-tables';
import { add, cross, dot, scale, sub, type Vec3 } from './vectors';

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
  const feature = (f: Feature, side = 1) => {
    mesh.ellipsoid([f.c[0] * side, f.c[1], f.c[2]], f.r, f.seg, f.stacks, B.HEAD, f.region);
  };
  const head = mesh.part(() => {
    mesh.tube(HEAD_ROWS.map(headRing), SEG, true, true, () => only(B.HEAD), scalp);
  });
  shapeFace(mesh, head);
  const ranges: FaceRanges = {
    head,
    lips: mesh.part(() => {
      for (const part of MOUTH)
        closeLips(
          mesh,
          mesh.part(() => feature(part)),
          part,
        );
    }),
    nose: mesh.part(() => buildNose(mesh)),
    eye: [],
    brow: [],
    ear: [],
  };
  layOnFace(mesh, ranges.lips, 0.001);
  for (const side of [1, -1]) {
    const eye = mesh.part(() => feature(EYE, side));
    const brow = mesh.part(() => feature(BROW, side));
    wrapRoundFace(mesh, eye, EYE, 0.0045, 0.0005);
    archBrow(mesh, brow);
    layOnFace(mesh, brow, 0);
    ranges.eye.push(eye);
    ranges.brow.push(brow);
    const ear = mesh.part(() => feature(EAR, side));
    shapeEar(mesh, ear);
    ranges.ear.push(ear);
  }
  return ranges;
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
