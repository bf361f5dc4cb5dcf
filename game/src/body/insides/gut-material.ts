// gut-material.ts: how intestine looks that hangs in the open: wet, veined on the side of its mesentery, with patches of
// blood. Colours are linear.

import { MeshStandardMaterial } from 'three';
import { NOISE2 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import { WATER_GLSL, WATER_U } from '../../world/water/underwater';

let shared: MeshStandardMaterial | undefined;

/** One for all loops, which are in world coordinates. */
export function gutMaterial(): MeshStandardMaterial {
  shared ??= patched(
    new MeshStandardMaterial({ vertexColors: true, roughness: 0.22, metalness: 0 }),
    'viscera-v1',
    (shader) => {
      Object.assign(shader.uniforms, WATER_U);
      const code = after(shader.vertexShader, 'common', `attribute vec2 aVU;\n${VARYINGS}`);
      shader.vertexShader = after(code, 'begin_vertex', 'vVU = aVU;\nvWPos = position;');
      const frag = after(shader.fragmentShader, 'common', VARYINGS + NOISE2 + WATER_GLSL);
      shader.fragmentShader = after(frag, 'color_fragment', SEROSA);
    },
  );
  return shared;
}

const VARYINGS = /* glsl */ `
varying vec2 vVU; // m along the gut, 0..1 around it
varying vec3 vWPos;
`;

const SEROSA = /* glsl */ `
float s = vVU.x;
float a = vVU.y;
vec3 gut = diffuseColor.rgb * (0.82 + 0.3 * (0.6 * noise2(vec2(40.0 * s, 6.0 * a)) + 0.4 * noise2(vec2(130.0 * s, 18.0 * a))));
float mesenteric = 1.0 - smoothstep(0.0, 0.22, min(a, 1.0 - a));
float veins = mesenteric * smoothstep(0.82, 0.9, noise2(vec2(55.0 * s, 3.0 * a)))
  + (1.0 - mesenteric) * 0.6 * smoothstep(0.9, 0.95, noise2(vec2(90.0 * s + 20.0 * a, 9.0 * a)));
gut = mix(gut, vec3(0.35, 0.03, 0.04), 0.7 * veins);
gut = mix(gut, vec3(0.22, 0.01, 0.01), 0.8 * smoothstep(0.55, 0.8, noise2(vec2(14.0 * s, 4.0 * a + 3.0))));
diffuseColor.rgb = underwater(gut, vWPos);
`;
