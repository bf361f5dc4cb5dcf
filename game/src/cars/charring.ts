// charring.ts: how a burning car turns black: its roof and middle first, then downwards and towards its ends.

import { type Material, Vector3 } from 'three';
import { NOISE3 } from '../core/shader-noise';
import { after, type Shader } from '../core/shader-steps';
import { patchedToo } from '../doors/sheet/shader';

/** One for each car; every part of it reads it. */
export interface CharUniforms {
  readonly uChar: { value: number }; // 0..1
}

/**
 * `carChar`: burns a colour at the point p of the car (m, as it was built) and returns how black it is, 0..1. The same
 * point burns alike in every material, so the pattern runs on from the body across its parts.
 */
export const CHAR_GLSL = /* glsl */ `
uniform float uChar;

${NOISE3}

float carChar(vec3 p, float c, inout vec3 colour) {
  if (c < 0.002) return 0.0;
  float n = 0.55 * noise3(2.3 * p) + 0.3 * noise3(7.1 * p) + 0.15 * noise3(23.0 * p);
  float s = 1.15 * c + 0.7 * c * (p.y - 0.75) - 0.12 * abs(p.z) + 0.28 * (n - 0.5) - 0.2;
  colour = mix(colour, colour * vec3(0.6, 0.5, 0.4), 0.8 * smoothstep(-0.2, 0.02, s)); // scorched
  float k = smoothstep(0.0, 0.3, s);
  float r = 0.6 * noise3(9.0 * p + 13.0) + 0.4 * noise3(27.0 * p);
  vec3 burnt = mix(vec3(0.03, 0.028, 0.026), vec3(0.2, 0.1, 0.05), 0.6 * c * smoothstep(0.55, 0.8, r)); // rust
  burnt = mix(burnt, vec3(0.3, 0.29, 0.28), 0.45 * c * smoothstep(0.75, 0.92, noise3(14.0 * p - 7.0))); // ash
  colour = mix(colour, burnt, k);
  return k;
}
`;

/** A part with its own mesh, whose origin lies at `offset` in the car. It burns at `speed` x the car's. */
export function charMat<M extends Material>(
  material: M,
  charU: CharUniforms,
  offset = new Vector3(),
  speed = 1,
): M {
  return patchedToo(material, '-char', (shader: Shader) => {
    Object.assign(shader.uniforms, charU, { uCOff: { value: offset }, uCK: { value: speed } });
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'uniform vec3 uCOff;\nvarying vec3 vCharAt;'),
      'begin_vertex',
      'vCharAt = position + uCOff;',
    );
    let code = after(
      shader.fragmentShader,
      'common',
      `varying vec3 vCharAt;\nuniform float uCK;\n${CHAR_GLSL}`,
    );
    code = after(
      code,
      'color_fragment',
      'float charK = carChar(vCharAt, min(1.0, uChar * uCK), diffuseColor.rgb);',
    );
    code = after(code, 'roughnessmap_fragment', 'roughnessFactor = mix(roughnessFactor, 0.95, charK);');
    shader.fragmentShader = after(code, 'metalnessmap_fragment', 'metalnessFactor *= 1.0 - charK;');
  });
}
