// human-head.ts: the head with its lips, nose, eyes, eyebrows and ears.

import { B } from '../skeleton/bones';
import { BROW, EAR, EYE, type Feature, HEAD_R, MOUTH, NOSE } from './human-mesh-tables';
import type { MeshBuilder, Ring, VertexRange } from './mesh-builder';
import { REGION } from './regions';
import { only } from './ring-tables';
import { add, cross, dot, scale, sub, type Vec3 } from './vectors';

/** Where the parts of the face lie in the mesh. */
export interface FaceRanges {
  head: VertexRange;
  lips: VertexRange; // with the seam between them
  nose: VertexRange;
  // One range for each side, the left first.
  eye: VertexRange[];
  brow: VertexRange[];
  ear: VertexRange[];
}

const SEG = 16;

export function buildHead(mesh: MeshBuilder): FaceRanges {
  const feature = (f: Feature, side = 1) => {
    mesh.ellipsoid([f.c[0] * side, f.c[1], f.c[2]], f.r, f.seg, f.stacks, B.HEAD, f.region);
  };
  const ranges: FaceRanges = {
    head: mesh.part(() => mesh.tube(HEAD_R.map(headRing), SEG, true, true, () => only(B.HEAD), scalp)),
    lips: mesh.part(() => {
      for (const part of MOUTH) feature(part);
    }),
    nose: mesh.part(() => buildNose(mesh)),
    eye: [],
    brow: [],
    ear: [],
  };
  for (const side of [1, -1]) {
    ranges.eye.push(mesh.part(() => feature(EYE, side)));
    ranges.brow.push(mesh.part(() => feature(BROW, side)));
    ranges.ear.push(mesh.part(() => feature(EAR, side)));
  }
  return ranges;
}

const headRing = ([y, rx, rz, cz]: number[]): Ring => ({
  c: [0, y!, cz!],
  u: [1, 0, 0],
  v: [0, 0, 1],
  ru: rx!,
  rv: rz!,
});

/** Hair covers the crown, the back of the head, and the sides down to the ears. */
function scalp([x, y, z]: Vec3): number {
  const crown = y > 1.705;
  const back = y > 1.6 && z < -0.035;
  const aboveEar = y > 1.63 && Math.abs(x) > 0.066 && z < 0.03;
  return crown || back || aboveEar ? REGION.HAIR : REGION.SKIN;
}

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
