// twist.ts: lets the skin of a long bone wring along its whole length. The two halves of the bone turn against each
// other in the middle, a forearm's as far as the hand turns; skin that followed one or the other would show a step there.

import type { BodyDef } from '../shape/body-def';
import type { SkinUniforms } from './materials';
import { MAX_BONES } from './shaders/glsl';

/** Tells the shaders the halves of each long bone: to the near one 1 + the far one, and to that minus 1 - the near one. */
export function setHalves({ uHalves }: SkinUniforms, { CUTS, CUT_BONES }: BodyDef): void {
  for (const [ci, { long }] of CUTS.entries()) {
    const [near, far] = CUT_BONES[ci];
    if (long < 0 || Math.max(near, far) >= MAX_BONES) continue;
    uHalves.value[near] = 1 + far;
    uHalves.value[far] = -1 - near;
  }
}

/** Needs uRestOrg. */
export const TWIST_PARS = /* glsl */ `
uniform int uHalves[${MAX_BONES}];

#ifdef USE_SKINNING
vec3 turned(vec3 v, vec3 axis, float angle) {
  return v * cos(angle) + cross(axis, v) * sin(angle) + axis * dot(axis, v) * (1.0 - cos(angle));
}

// Where the halves meet, each goes half of the way to the other; less and less the farther from there.
void shareTwist(inout mat4 own, int bone) {
  int halves = bone < ${MAX_BONES} ? uHalves[bone] : 0; // an avatar has more bones of its own
  if (halves == 0) return;
  int other = abs(halves) - 1;
  vec3 middle = uRestOrg[halves > 0 ? other : bone];
  vec3 along = uRestOrg[halves > 0 ? bone : other] - middle;
  float reach = 0.8 * length(along);
  along = normalize(along);
  float left = 1.0 - abs(dot(position - middle, along)) / reach;
  if (left <= 0.0) return;

  mat4 next = getBoneMatrix(float(other));
  vec3 centre = (own * vec4(middle, 1.0)).xyz;
  float gap = distance(centre, (next * vec4(middle, 1.0)).xyz); // once the bone is cut through
  vec3 axis = mat3(own) * along;
  vec3 side = cross(along, vec3(0.0, 0.0, 1.0));
  vec3 a = mat3(own) * side;
  vec3 b = cross(axis, a);
  vec3 a2 = mat3(next) * side;
  vec3 b2 = mat3(next) * cross(along, side);
  vec2 turn = vec2(dot(a2, a) + dot(b2, b), dot(a2, b) - dot(b2, a));
  if (dot(turn, turn) < 1e-6) return; // a bone drawn as a point
  float angle = 0.5 * left * left * (1.0 - smoothstep(0.02, 0.05, gap)) * atan(turn.y, turn.x);
  for (int k = 0; k < 3; k++) own[k].xyz = turned(own[k].xyz, axis, angle);
  own[3].xyz = centre - mat3(own) * middle;
}
#endif
`;

/** Before the vertex and its normal are placed. */
export const TWIST = /* glsl */ `
#ifdef USE_SKINNING
shareTwist(boneMatX, int(skinIndex.x));
#endif
`;
