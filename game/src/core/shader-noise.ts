// shader-noise.ts: soft random patterns for shaders, one cell a unit, values from 0 to 1.

/** noise2: over a plane. */
export const NOISE2 = /* glsl */ `
float hash2(vec2 p) {
  return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453);
}

float noise2(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(hash2(i), hash2(i + vec2(1.0, 0.0)), f.x),
    mix(hash2(i + vec2(0.0, 1.0)), hash2(i + 1.0), f.x),
    f.y);
}`;

/**
 * noise3: in space. Drivers compile every call in place, and the first picture waits for it: it has to be short, and
 * layers that need a similar noise share one call. With 67 calls of a longer one the skin's program took 1.4 s in
 * software, with 16 of this one 0.6 s.
 */
export const NOISE3 = /* glsl */ `
vec3 cellSeed(vec3 cell) {
  return 17.0 * fract(0.3183099 * cell + 0.1);
}

float noise3(vec3 p) {
  vec3 c = floor(p);
  vec3 f = p - c;
  f = f * f * (3.0 - 2.0 * f);
  vec3 a = cellSeed(c);
  vec3 b = cellSeed(c + 1.0);
  // A corner's value is fract(x y z (x + y + z)) of its seeds. Four corners share their z.
  vec4 x = vec4(a.x, b.x, a.x, b.x);
  vec4 y = vec4(a.yy, b.yy);
  vec4 low = fract(x * y * a.z * (x + y + a.z));
  vec4 high = fract(x * y * b.z * (x + y + b.z));
  vec4 at = mix(low, high, f.z);
  vec2 row = mix(at.xz, at.yw, f.x);
  return mix(row.x, row.y, f.y);
}`;
