// shader.ts: lets every piece of a broken panel draw the whole panel's shape and keep only its own cells, with the cracks
// that run through them. A hit thus costs a small mask and no new leaf.

import { type Color, type IUniform, Material, MeshDepthMaterial } from 'three';
import { after, patched, type Shader } from '../../core/shader-steps';
import type { SheetUniforms } from './sheet';

/** What draws one piece: most of it is shared with its panel. */
export interface PieceUniforms extends SheetUniforms {
  uPiece: IUniform<number>; // its id
  uCrackCol?: IUniform<Color>; // on all but glass
}

/** `op`: anything but glass. */
export type SheetMode = 'glass' | 'op' | 'depth';

export function patchSheet<M extends Material>(material: M, U: PieceUniforms, mode: SheetMode): M {
  return patchedToo(material, `sheet-${mode}`, (shader) => {
    Object.assign(shader.uniforms, U);
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'varying vec2 vSheet;'),
      'begin_vertex',
      'vSheet = position.xy;',
    );
    let code = after(shader.fragmentShader, 'common', PARS);
    code = after(code, 'clipping_planes_fragment', mode === 'glass' ? OWN_SHARDS : OWN_CELLS);
    if (mode === 'glass') code = after(code, 'color_fragment', CRACKED_GLASS);
    if (mode === 'op') code = after(code, 'color_fragment', CRACKED);
    shader.fragmentShader = code;
  });
}

/** For the shadow of a piece: it has the same holes. */
export function sheetDepth(U: PieceUniforms): MeshDepthMaterial {
  return patchSheet(new MeshDepthMaterial(), U, 'depth');
}

/** Another patch after those that the material has. */
export function patchedToo<M extends Material>(material: M, key: string, patch: (shader: Shader) => void): M {
  const earlier = material.onBeforeCompile;
  const none = earlier === Material.prototype.onBeforeCompile;
  const own = none ? '' : material.customProgramCacheKey();
  return patched(material, key + own, (shader) => {
    // The renderer hands in its own record; none of our patches reads more than a Shader
    if (!none) (earlier as (shader: Shader) => void).call(material, shader);
    patch(shader);
  });
}

const PARS = /* glsl */ `
varying vec2 vSheet;
uniform sampler2D uMask; // r the piece, g how far the pixel is on the panel
uniform sampler2D uCrack;
uniform vec2 uSheet; // m
uniform vec2 uCells; // columns and rows; 0 on what never breaks
uniform float uPiece;
uniform vec3 uCrackCol;

vec2 maskAt(ivec2 pixel, ivec2 size) {
  return floor(texelFetch(uMask, clamp(pixel, ivec2(0), size - 1), 0).rg * 255.0 + 0.5);
}

// How far the pixel is the piece's, and how far it is on the panel at all.
vec2 ownPixel(ivec2 pixel, ivec2 size) {
  vec2 here = maskAt(pixel, size);
  float there = here.g / 255.0;
  return vec2(abs(here.r - uPiece) < 0.5 ? there : 0.0, there);
}

// Cells lie in rows. Without this, long breaks in glass would run straight up and across
vec2 askew(vec2 at) {
  return at + 0.5 * (abs(4.0 * fract(vec2(0.17, 0.21) * at.yx) - 2.0) - 1.0);
}

// 0.5..1 in cells of the piece, 0..0.5 in others. Where the surface over the middles of all cells crosses 0.5, glass ends
float shardHeight(vec2 cell, ivec2 size) {
  cell = clamp(cell, vec2(0.0), uCells - 1.0);
  float owner = maskAt(ivec2((cell + 0.5) / uCells * vec2(size)), size).r;
  bool own = abs(owner - uPiece) < 0.5 || owner > 254.5; // off the panel nothing has broken
  float steep = 0.12 + 0.38 * fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5453);
  return own ? 0.5 + steep : 0.5 - steep;
}
`;

// The share of the four nearest pixels makes slanting breaks straight: by one pixel alone they would be stairs
const OWN_CELLS = /* glsl */ `
vec2 onSheet = clamp(vSheet / uSheet, 0.001, 0.999);
float toBurn = 0.0; // m to where fire has taken the panel; far more from 3 cm on
{
  ivec2 size = textureSize(uMask, 0);
  vec2 at = onSheet * vec2(size) - 0.5;
  ivec2 low = ivec2(floor(at));
  vec2 part = at - vec2(low);
  vec2 own = mix(
    mix(ownPixel(low, size), ownPixel(low + ivec2(1, 0), size), part.x),
    mix(ownPixel(low + ivec2(0, 1), size), ownPixel(low + ivec2(1, 1), size), part.x),
    part.y
  );
  if (own.x < 0.47) discard; // at 0.5, the sides of a window that has lost its glass would flicker
  toBurn = max(0.0, 0.06 * (own.y - 0.5) / (1.01 - own.y));
}
`;

// Glass breaks into points and straight lines, not into cells. Its broken faces are too thin to be more than a bright rim
const OWN_SHARDS = /* glsl */ `
vec2 onSheet = clamp(vSheet / uSheet, 0.001, 0.999);
float rim = 0.0;
{
  ivec2 size = textureSize(uMask, 0);
  if (maskAt(ivec2(onSheet * vec2(size)), size).g < 0.5) discard;
  if (uCells.x > 0.5) {
    vec2 at = askew(onSheet * uCells) - 0.5;
    vec2 low = floor(at);
    vec2 part = at - low;
    float a = shardHeight(low, size);
    float b = shardHeight(low + vec2(1.0, 0.0), size);
    float c = shardHeight(low + vec2(0.0, 1.0), size);
    float d = shardHeight(low + 1.0, size);
    if (min(min(a, b), min(c, d)) < 0.5) {
      bool lower = part.x + part.y < 1.0; // two flat triangles
      vec2 slope = lower ? vec2(b - a, c - a) : vec2(d - c, d - b);
      float above = (lower ? a + dot(slope, part) : d - dot(slope, 1.0 - part)) - 0.5;
      if (above < 0.0) discard;
      float inside = above / max(0.001, length(slope * uCells / uSheet)); // m
      rim = 1.0 - smoothstep(0.002, 0.005, inside);
    }
  }
}
`;

const CRACKED = /* glsl */ `
diffuseColor.rgb *= 1.0 - vec3(0.85, 0.91, 0.95) * exp(-toBurn / 0.035);
diffuseColor.rgb = mix(diffuseColor.rgb, uCrackCol, 0.85 * texture2D(uCrack, onSheet).r);
`;

const CRACKED_GLASS = /* glsl */ `
float cracked = texture2D(uCrack, onSheet).r;
diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.94, 0.97, 0.97), cracked);
diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.62, 0.86, 0.78), rim);
diffuseColor.a = max(diffuseColor.a, max(0.85 * cracked, 0.7 * rim));
`;
