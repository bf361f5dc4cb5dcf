// glsl.ts: what the shaders of the skin, of the body wall and of the holes in the skin have in common.

import { WOUND } from '../../creature/wound-kind';
import { REGION } from '../../shape/regions';
import { DRESSING } from '../mark-texture';

/** Skin bones of one body that the shaders know. */
export const MAX_BONES = 32;

/** The codes of a table as constants of a shader: REGION.SKIN becomes REGION_SKIN. */
export const codes = (prefix: string, table: Readonly<Record<string, number>>): string =>
  Object.entries(table)
    .map(([name, code]) => `const float ${prefix}_${name.toUpperCase()} = ${code}.0;\n`)
    .join('');

export const REGIONS = codes('REGION', REGION);

/** mark: one texel of the creature's marks. */
export const MARK_TEXEL = /* glsl */ `
uniform highp sampler2D uMarks;

vec4 mark(int i) {
  return texelFetch(uMarks, ivec2(i, 0), 0);
}

float markRadius(vec4 firstTexel) {
  return mod(firstTexel.w, 10.0); // the tens are its limb
}`;

/** A wound as it lies in the texture. */
export const WOUND_KIND = /* glsl */ `
${codes('WOUND', WOUND)}${codes('DRESSING', DRESSING)}
struct WoundKind {
  float kind;
  float dressing;
  float soak; // 0..1
  int limb;
};

const float ROUNDING = 0.001; // keeps whole numbers whole

WoundKind woundKind(float packed) {
  float limb = floor(packed / 100.0 + ROUNDING);
  float code = packed - 100.0 * limb;
  float dressing = floor(code / 10.0 + ROUNDING);
  float rest = code - 10.0 * dressing + ROUNDING;
  float soak = dressing == DRESSING_NONE ? 0.0 : max(0.0, fract(rest) - ROUNDING) / 0.95;
  return WoundKind(floor(rest), dressing, soak, int(limb));
}

// How far a wound's blood and opening can reach from its centre, from its first and third texel.
float woundReach(vec4 a, vec4 c) {
  return max(1.3 * c.x, c.y + 0.02) + (a.w < 0.0 ? -1.5 * a.w : 5.0 * a.w);
}`;

/**
 * How far the heat and soot of a particle of radius r reach: on thin limbs until they meet the next one's, on the
 * trunk, which is wider than its particles, to the flanks.
 */
export const PART_REACH = /* glsl */ `
float partReach(float r) {
  return max(max(1.9 * r, r + 0.08), 2.6 * r - 0.03);
}`;

/** Directions around a wound. `facing` is where its skin faces. All vectors are unit vectors in the rest pose. */
export const WOUND_FRAME = /* glsl */ `
// Length around a limb against the straight way across it, from the cosine of the turn.
float bulge(float c) {
  c = max(c, -0.99);
  return c > 0.99 ? 1.0 : acos(c) / sqrt(1.0 - c * c);
}

// The way over the skin from the wound to a point o from it, laid flat into the wound's plane. Between the two the
// skin has turned from facing to n: along that turn it is longer than the straight way.
vec3 unrolled(vec3 o, vec3 n, vec3 facing) {
  vec3 way = o - facing * dot(o, facing);
  vec3 turn = n - facing * dot(n, facing);
  float t2 = dot(turn, turn);
  return t2 < 1e-4 ? way : way + turn * (dot(way, turn) / t2 * (bulge(dot(n, facing)) - 1.0));
}

// x to the side, y up the body, as it stands at rest. Blood finds a new way down when the body falls, but holes and
// dressings must not turn with it.
vec2 onBody(vec3 way, vec3 facing) {
  vec3 up = abs(facing.y) < 0.9 ? vec3(0.0, 1.0, 0.0) : vec3(0.0, 0.0, 1.0);
  vec3 side = normalize(cross(up, facing));
  return vec2(dot(way, side), dot(way, cross(facing, side)));
}

float angleAround(vec2 at) {
  return atan(at.x, at.y);
}`;

/**
 * The jagged edge of a hole in the skin. Skin, hole mask and body wall all ask here, so that they meet.
 */
export const DEFECT_EDGE = /* glsl */ `
// x a coarse and y a fine noise around a wound.
vec2 jagsAround(float angle, float seed) {
  vec2 way = vec2(cos(angle), sin(angle));
  return vec2(noise3(vec3(2.5 * way, 13.0 * seed)), noise3(vec3(9.0 * way, 31.0 * seed)));
}

float defectEdge(float radius, vec2 jags) {
  return radius * (0.72 + 0.4 * jags.x + 0.22 * jags.y);
}`;
