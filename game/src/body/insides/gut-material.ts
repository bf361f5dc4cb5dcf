// gut-material.ts: how intestine looks that hangs in the open: wet, veined on the side of its mesentery, with patches of
// blood. Colours are linear.

import { MeshStandardMaterial } from 'three';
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
      const frag = after(shader.fragmentShader, 'common', VARYINGS + NOISE + WATER_GLSL);
      shader.fragmentShader = after(frag, 'color_fragment', SEROSA);
    },
  );
  return shared;
}

const VARYINGS = /* glsl */ `
varying vec2 vVU; // m along the gut, 0..1 around it
varying vec3 vWPos;
`;

const NOISE = /* glsl */ `
float cornerValue(vec2 q) {
  return fract(sin(dot(q, vec2(12.9898, 78.233))) * 43758.5453);
}

float patches(float along, float around) {
  vec2 p = vec2(along, around);
  vec2 c = floor(p);
  vec2 f = p - c;
  f = f * f * (3.0 - 2.0 * f);
  vec2 rows = mix(
    vec2(cornerValue(c), cornerValue(c + vec2(0.0, 1.0))),
    vec2(cornerValue(c + vec2(1.0, 0.0)), cornerValue(c + 1.0)),
    f.x);
  return mix(rows.x, rows.y, f.y);
}
`;

const SEROSA = /* glsl */ `
float s = vVU.x;
float a = vVU.y;
vec3 gut = diffuseColor.rgb * (0.82 + 0.3 * (0.6 * patches(40.0 * s, 6.0 * a) + 0.4 * patches(130.0 * s, 18.0 * a)));
float mesenteric = 1.0 - smoothstep(0.0, 0.22, min(a, 1.0 - a));
float veins = mesenteric * smoothstep(0.82, 0.9, patches(55.0 * s, 3.0 * a))
  + (1.0 - mesenteric) * 0.6 * smoothstep(0.9, 0.95, patches(90.0 * s + 20.0 * a, 9.0 * a));
gut = mix(gut, vec3(0.35, 0.03, 0.04), 0.7 * veins);
gut = mix(gut, vec3(0.22, 0.01, 0.01), 0.8 * smoothstep(0.55, 0.8, patches(14.0 * s, 4.0 * a + 3.0)));
diffuseColor.rgb = underwater(gut, vWPos);
`;
