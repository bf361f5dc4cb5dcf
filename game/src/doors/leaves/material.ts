// material.ts: how the surface of a door leaf looks: every part as rough and metallic as its finish says, and wood with its
// grain, which shows through paint.

import { MeshStandardMaterial } from 'three';
import { after, before, type Shader } from '../../core/shader-steps';
import { type HotUniform, hotUniform, patchHot } from '../hot-spots';
import { type PieceUniforms, patchedToo, patchSheet } from '../sheet/shader';

const COLD = hotUniform(); // a second program would cost more than a few zeros

/** Of one piece. Whoever adds more to it, such as paint, comes last. */
export function leafMat(U: PieceUniforms, hotU: HotUniform | null): MeshStandardMaterial {
  const material = patchedToo(new MeshStandardMaterial({ vertexColors: true }), 'leaf', showFinish);
  patchSheet(material, U, 'op');
  return patchHot(material, hotU ?? COLD);
}

/** All that a leaf's look takes as long as nothing has marked it. */
export function showFinish(shader: Shader): void {
  shader.vertexShader = after(
    after(
      shader.vertexShader,
      'common',
      'attribute vec4 aFinish;\nvarying vec4 vFinish;\nvarying vec3 vLeaf;',
    ),
    'begin_vertex',
    'vFinish = aFinish;\nvLeaf = position;',
  );
  let code = after(shader.fragmentShader, 'common', GRAIN);
  code = after(code, 'color_fragment', COLOUR);
  // The step starts from the uniform, and what comes after it, such as wet paint, goes on from there
  code = before(
    code,
    'roughnessmap_fragment',
    '#define roughness (vFinish.x + 0.25 * abs(vFinish.z) * wood)',
  );
  code = before(code, 'metalnessmap_fragment', '#undef roughness');
  code = after(code, 'metalnessmap_fragment', 'metalnessFactor = vFinish.y;');
  shader.fragmentShader = before(code, 'lights_fragment_maps', REFLECTIONS);
}

const GRAIN = /* glsl */ `
varying vec4 vFinish; // roughness, metalness, grain, cut
varying vec3 vLeaf;

float leafHash(vec2 p) {
  vec3 q = fract(vec3(p.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}

float leafNoise(vec2 p) {
  vec2 i = floor(p);
  vec2 f = p - i;
  f *= f * (3.0 - 2.0 * f);
  return mix(
    mix(leafHash(i), leafHash(i + vec2(1.0, 0.0)), f.x),
    mix(leafHash(i + vec2(0.0, 1.0)), leafHash(i + vec2(1.0, 1.0)), f.x),
    f.y
  );
}

// -1..1. Growth rings cut lengthwise are long waves, over them lie fine pores; p runs across and along the grain, in m.
// Paint fills the rings before the pores
float woodGrain(vec2 p, float bare) {
  float wave = leafNoise(p * vec2(5.0, 0.7));
  float rings = sin(6.2832 * (p.x * 22.0 + 5.0 * wave));
  float pores = leafNoise(p * vec2(420.0, 9.0)) - 0.5;
  float seen = clamp(1.5 - 300.0 * fwidth(p.x), 0.0, 1.0); // finer than a pixel, they would flicker
  return 0.45 * bare * rings * (0.4 + wave) + 1.1 * pores * seen;
}
`;

const COLOUR = /* glsl */ `
float wood = 0.0;
if (vFinish.z != 0.0) {
  vec2 run = vFinish.z > 0.0 ? vLeaf.xy : vLeaf.yx;
  wood = woodGrain(run + vec2(0.0, vLeaf.z) + 17.0 * vFinish.w, vFinish.z * vFinish.z);
  diffuseColor.rgb *= 1.0 + vec3(0.22, 0.28, 0.34) * abs(vFinish.z) * wood;
}
`;

// What takes paint reflects nothing but by its wet stains, and metal would be black
const REFLECTIONS = /* glsl */ `
#ifdef USE_ENVMAP
if (vFinish.y > 0.2) radiance += getIBLRadiance(geometryViewDir, geometryNormal, material.roughness);
#endif
`;
