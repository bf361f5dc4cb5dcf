// volume.ts: keeps the skin from thinning where a joint bends. Plain skinning puts a vertex of two bones on the
// chord between where either would take it, too near the joint; this moves it back out to their mean distance.

import type { SkinUniforms } from './materials';
import { MAX_BONES } from './shaders/glsl';
import { TWIST, TWIST_PARS } from './twist';

/** One switch for all bodies: on above 0.5. */
export const VOL_U = { uVolFix: { value: 0 } };

/** Tells the shaders where the joints lie at rest. Frames are column-major 4x4 matrices. */
export function setRestOrigins(u: SkinUniforms, restFrames: Float32Array, nb: number): void {
  u.uNRO.value = Math.min(MAX_BONES, nb);
  for (let b = 0; b < u.uNRO.value; b++) u.uRestOrg.value[b].fromArray(restFrames, 16 * b + 12);
}

const VOLUME_PARS = /* glsl */ `
uniform float uVolFix;
uniform vec3 uRestOrg[${MAX_BONES}];
uniform int uNRO;

// Takes the joint of one bone as the centre when it lies nearer to p than any before.
void nearerJoint(mat4 bone, float index, float weight, vec3 p, inout vec3 centre, inout float least) {
  if (weight < 0.08 || int(index) >= uNRO) return;
  vec3 joint = (bone * vec4(uRestOrg[int(index)], 1.0)).xyz;
  float d = distance(joint, p);
  if (d >= least) return;
  least = d;
  centre = joint;
}
`;

const VOLUME = /* glsl */ `
#ifdef USE_SKINNING
if (uVolFix > 0.5 && max(max(skinWeight.x, skinWeight.y), max(skinWeight.z, skinWeight.w)) < 0.95) {
  vec3 joint = vec3(0.0);
  float reach = 1e9;
  nearerJoint(boneMatX, skinIndex.x, skinWeight.x, skinned.xyz, joint, reach);
  nearerJoint(boneMatY, skinIndex.y, skinWeight.y, skinned.xyz, joint, reach);
  nearerJoint(boneMatZ, skinIndex.z, skinWeight.z, skinned.xyz, joint, reach);
  nearerJoint(boneMatW, skinIndex.w, skinWeight.w, skinned.xyz, joint, reach);
  if (reach > 1e-4 && reach < 1e9) {
    float radius = skinWeight.x * distance((boneMatX * skinVertex).xyz, joint)
      + skinWeight.y * distance((boneMatY * skinVertex).xyz, joint)
      + skinWeight.z * distance((boneMatZ * skinVertex).xyz, joint)
      + skinWeight.w * distance((boneMatW * skinVertex).xyz, joint);
    skinned.xyz = joint + (skinned.xyz - joint) * (radius / reach);
    transformed = (bindMatrixInverse * skinned).xyz;
  }
}
#endif
`;

/** Adds the correction to a skinned material. It needs the creature's uniforms and VOL_U. */
export function injectVolume(shader: { vertexShader: string }): void {
  shader.vertexShader = shader.vertexShader
    .replace('void main() {', `${VOLUME_PARS}${TWIST_PARS}\nvoid main() {`)
    .replace('#include <skinbase_vertex>', `#include <skinbase_vertex>\n${TWIST}`)
    .replace('#include <skinning_vertex>', `#include <skinning_vertex>\n${VOLUME}`);
}
