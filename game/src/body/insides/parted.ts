// parted.ts: lets bones and organs part where the skin was cut. The ragdoll's half-bones meet at mid-shaft, but a blade
// strikes anywhere: what lies between both places would stand out of the stump, up to 17 cm of thigh bone. So each
// vertex goes with the half-bone of its own side of the cut, and no triangle stretches between the two.

import * as THREE from 'three';
import { after, type Shader } from '../../core/shader-steps';
import type { BodyDef } from '../shape/body-def';
import type { CutPlane } from '../skin/cut-plane';
import { cutSides } from '../skin/cut-sides';

const MAX_CUTS = 16; // a body

export type PartedUniforms = ReturnType<typeof partedUniforms>;

/** Of one creature, among its skin's uniforms. */
export const partedUniforms = () => ({
  uCutMask: { value: 0 }, // bit c: cut c is severed
  // By cut: its normal toward the piece, then minus its distance from the origin; rest pose, m
  uCutPlanes: { value: Array.from({ length: MAX_CUTS }, () => new THREE.Vector4()) },
  // By cut: bone of the stump, of the piece; a bit for each bone on the piece, and for each that asks the plane
  uCutEnds: { value: new Int32Array(4 * MAX_CUTS) },
});

/** Once cut ci is made. Without a plane the body parts at mid-shaft. */
export function partInsides(u: PartedUniforms, def: BodyDef, ci: number, plane: CutPlane | null): void {
  const { ends, onPiece, asks } = cutSides(def, ci);
  const bits = (bones: readonly boolean[]) =>
    bones.reduce((all, on, bone) => (on ? all | (1 << bone) : all), 0);
  u.uCutEnds.value.set([...ends, bits(onPiece), plane ? bits(asks) : 0], 4 * ci);
  if (plane) u.uCutPlanes.value[ci].set(plane.n.x, plane.n.y, plane.n.z, -plane.n.dot(plane.p));
}

const VERT_PARS = /* glsl */ `
uniform int uCutMask;
uniform vec4 uCutPlanes[${MAX_CUTS}];
uniform ivec4 uCutEnds[${MAX_CUTS}];
varying float vPieces; // bit c: beyond cut c ...
flat varying float vPiece; // ... one corner of the triangle

#ifdef USE_SKINNING
// The bone that carries what lies on that side of the cut.
int sided(int bone, bool far, ivec4 ends) {
  return (ends.z >> bone & 1) == (far ? 1 : 0) ? bone : far ? ends.y : ends.x;
}
#endif
`;

// After the bones' matrices have been read.
const PART = /* glsl */ `
vPieces = 0.0;
#ifdef USE_SKINNING
if (uCutMask != 0) {
  int own = int(skinIndex.x);
  int other = int(skinIndex.y);
  for (int c = 0; c < ${MAX_CUTS}; c++) {
    if ((uCutMask >> c & 1) == 0) continue;
    ivec4 ends = uCutEnds[c];
    bool asks = (ends.w >> own & 1) == 1;
    bool far = asks ? dot(uCutPlanes[c], vec4(position, 1.0)) > 0.0 : (ends.z >> own & 1) == 1;
    own = sided(own, far, ends);
    other = sided(other, far, ends);
    if (far) vPieces += float(1 << c);
  }
  boneMatX = getBoneMatrix(float(own));
  if (skinWeight.y > 0.0) boneMatY = getBoneMatrix(float(other));
}
#endif
vPiece = vPieces;
`;

const FRAG_PARS = /* glsl */ `
varying float vPieces;
flat varying float vPiece;
`;

/** For any material that draws the anatomy's geometry with the uniforms of its creature. */
export function partAtCuts(shader: Shader): void {
  const code = after(shader.vertexShader, 'common', VERT_PARS);
  shader.vertexShader = after(code, 'skinbase_vertex', PART);
  const frag = after(shader.fragmentShader, 'common', FRAG_PARS);
  shader.fragmentShader = after(
    frag,
    'clipping_planes_fragment',
    'if (abs(vPieces - vPiece) > 0.01) discard;',
  );
}
