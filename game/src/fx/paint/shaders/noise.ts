// noise.ts: the two patterns of chance in the paint layer's shaders. Drivers compile every call in place, and the first
// mark waits for it: all four corners of a cell are worked out at once.

// On whole numbers the scales repeat after 50 or 100 cells, and far from the origin their products have no fraction
// left. So each block of 50 cells counts from its own corner, with its own start.
const valueNoise = (name: string, hash: string, scaleX: string, scaleY: string, shift: string) => /* glsl */ `
float ${hash}(vec2 p) {
  vec2 block = floor(0.02 * p);
  vec2 start = block.x * vec2(0.618, 0.271) + block.y * vec2(0.414, 0.732);
  vec2 a = fract(vec2(${scaleX}, ${scaleY}) * (p - 50.0 * block) + start);
  a += dot(a, a + ${shift});
  return fract(a.x * a.y);
}

// Smooth, 0..1, one cell a unit.
float ${name}(vec2 p) {
  vec2 i = floor(p);
  vec2 f = p - i;
  f = f * f * (3.0 - 2.0 * f);
  vec4 x = i.x + vec4(0.0, 1.0, 0.0, 1.0);
  vec4 y = i.y + vec4(0.0, 0.0, 1.0, 1.0);
  vec4 blockX = floor(0.02 * x);
  vec4 blockY = floor(0.02 * y);
  x = fract(${scaleX} * (x - 50.0 * blockX) + 0.618 * blockX + 0.414 * blockY);
  y = fract(${scaleY} * (y - 50.0 * blockY) + 0.271 * blockX + 0.732 * blockY);
  vec4 more = x * (x + ${shift}) + y * (y + ${shift});
  vec4 at = fract((x + more) * (y + more));
  vec2 row = mix(at.xz, at.yw, f.x);
  return mix(row.x, row.y, f.y);
}
`;

/** `brushHash`, `brushNoise`: the shapes of brushes and puddles. */
export const BRUSH_NOISE = valueNoise('brushNoise', 'brushHash', '123.34', '456.21', '45.32');

/** `lookHash`, `lookHash2`, `lookNoise`: what painted surfaces and streets show. */
export const LOOK_NOISE = /* glsl */ `
${valueNoise('lookNoise', 'lookHash', '233.34', '851.73', '23.45')}
vec2 lookHash2(vec2 p) {
  float first = lookHash(p);
  return vec2(first, lookHash(p + 17.0 * first));
}
`;
