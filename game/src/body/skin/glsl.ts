// glsl.ts: what the shaders of the skin, of the body wall and of the holes in the skin have in common.

/** vnoise: smooth value noise 0..1, one cell a unit. */
export const NOISE = /* glsl */ `
float cellHash(vec3 q) {
  vec3 a = 17.0 * fract(0.3183099 * q + 0.1);
  return fract(a.x * a.y * a.z * (a.x + a.y + a.z));
}

float vnoise(vec3 p) {
  vec3 c = floor(p);
  vec3 f = p - c;
  f = f * f * (3.0 - 2.0 * f);
  vec2 e = vec2(0.0, 1.0);
  vec4 low = vec4(cellHash(c), cellHash(c + e.yxx), cellHash(c + e.xyx), cellHash(c + e.yyx));
  vec4 high = vec4(cellHash(c + e.xxy), cellHash(c + e.yxy), cellHash(c + e.xyy), cellHash(c + e.yyy));
  vec4 at = mix(low, high, f.z);
  vec2 row = mix(at.xz, at.yw, f.x);
  return mix(row.x, row.y, f.y);
}`;

/** mark: one texel of the creature's marks. */
export const MARK_TEXEL = /* glsl */ `
uniform highp sampler2D uMarks;

vec4 mark(int i) {
  return texelFetch(uMarks, ivec2(i, 0), 0);
}`;

/** A wound as it lies in the texture. */
export const WOUND_KIND = /* glsl */ `
struct WoundKind {
  float kind;
  float dressing; // 0 none, 1 plaster, 2 gauze
  float soak; // 0..1
};

const float ROUNDING = 0.001; // keeps whole numbers whole

WoundKind woundKind(float code) {
  float dressing = floor(code / 10.0 + ROUNDING);
  float rest = code - 10.0 * dressing + ROUNDING;
  float soak = dressing > 0.5 ? max(0.0, fract(rest) - ROUNDING) / 0.95 : 0.0;
  return WoundKind(floor(rest), dressing, soak);
}

// How far a wound's blood and opening can reach from its centre, from its first and third texel.
float woundReach(vec4 a, vec4 c) {
  return max(1.3 * c.x, c.y + 0.02) + (a.w < 0.0 ? -1.5 * a.w : 5.0 * a.w);
}`;

/** How far the heat and soot of a particle of radius r reach: on thin limbs until they meet the next one's. */
export const PART_REACH = /* glsl */ `
float partReach(float r) {
  return max(1.9 * r, r + 0.05);
}`;

/** Directions around a wound. */
export const WOUND_FRAME = /* glsl */ `
// x across the run of blood, y along it; o from the wound's centre, n the skin's normal.
vec2 alongSkin(vec3 o, vec3 run, vec3 n) {
  vec3 along = run - n * dot(run, n);
  float len = length(along);
  along = len < 1e-4 ? vec3(0.0, -1.0, 0.0) : along / len;
  return vec2(dot(o, cross(n, along)), dot(o, along));
}

// 0 uphill of the wound
float angleAround(vec2 uv) {
  return atan(uv.x, -uv.y);
}`;

/**
 * The jagged edge of a hole in the skin: x its radius at that angle, y the finer of its two noises. Skin, hole mask
 * and body wall all ask here, so that they meet.
 */
export const DEFECT_EDGE = /* glsl */ `
vec2 defectEdge(float radius, float angle, float seed) {
  vec2 way = vec2(cos(angle), sin(angle));
  float coarse = vnoise(vec3(2.5 * way, 13.0 * seed));
  float fine = vnoise(vec3(9.0 * way, 31.0 * seed));
  return vec2(radius * (0.72 + 0.4 * coarse + 0.22 * fine), fine);
}`;
