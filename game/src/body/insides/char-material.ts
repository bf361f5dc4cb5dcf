// char-material.ts: bones and organs that fire has reached: smeared with charred flesh, then black, at last calcined to a
// cracked grey. Vessels and nerves burn away first. Colours are linear.

import { MeshDepthMaterial, MeshStandardMaterial } from 'three';
import { NOISE3 } from '../../core/shader-noise';
import { after, patched, type Shader } from '../../core/shader-steps';
import { WATER_GLSL, WATER_U } from '../../world/water/underwater';
import type { SkinUniforms } from '../skin/materials';
import { BURNT_AWAY } from '../skin/shaders/burnt-away';
import { partAtCuts } from './parted';

/** `slim`: the skin is an avatar's. */
export const charMaterial = (u: SkinUniforms, slim = false): MeshStandardMaterial =>
  patched(new MeshStandardMaterial({ roughness: 0.9, metalness: 0 }), 'charred-anat-v5', (shader) => {
    Object.assign(shader.uniforms, u, WATER_U, { uSlim: { value: slim ? 1 : 0 } });
    hideBurnt(shader);
    let code = after(shader.vertexShader, 'project_vertex', DEEPER);
    code = after(code, 'skinning_pars_vertex', `${VARYINGS}${BURNT_AWAY}uniform float uSlim;\n`);
    code = after(code, 'begin_vertex', VERT);
    shader.vertexShader = after(code, 'skinning_vertex', 'vWPos = transformed;');
    code = after(shader.fragmentShader, 'common', VARYINGS + WATER_GLSL + NOISE3 + CHARRED);
    shader.fragmentShader = after(code, 'color_fragment', FRAG);
  });

export const charDepth = (u: SkinUniforms): MeshDepthMaterial =>
  patched(new MeshDepthMaterial(), 'charred-depth-v1', (shader) => {
    Object.assign(shader.uniforms, u);
    hideBurnt(shader);
  });

/** Vessels and nerves, and what would stretch from a stump to the piece that was cut off. */
function hideBurnt(shader: Shader): void {
  partAtCuts(shader);
  const code = after(shader.vertexShader, 'common', 'attribute float aGrp;\nattribute float aCross;');
  shader.vertexShader = after(
    code,
    'project_vertex',
    'if (aGrp > 1.5 || (int(aCross + 0.5) & uCutMask) != 0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);',
  );
}

const VARYINGS = /* glsl */ `
varying vec3 vRest; // rest coordinates, m
varying vec3 vWPos; // world, m
varying float vGroup; // 0 bone, 1 organ
varying float vBurnt; // 0..1, flesh that is gone
`;

// Where most of the skin is whole, a shoulder that moves would push bones through it
const VERT = /* glsl */ `
vRest = position;
vGroup = aGrp;
vBurnt = burntAway(position);
transformed -= 0.003 * (1.0 - smoothstep(0.1, 0.4, vBurnt)) * normal;
`;

// What stands out of a slim back, though its skin is whole, is drawn as if it lay deeper. Limbs have no room for that.
const DEEPER = /* glsl */ `
float inTrunk = smoothstep(0.8, 0.9, position.y) * (1.0 - smoothstep(0.15, 0.2, abs(position.x)));
mvPosition.xyz *= 1.0 + uSlim * mix(0.01, 0.04, inTrunk) / length(mvPosition.xyz);
gl_Position = projectionMatrix * mvPosition;
`;

const CHARRED = /* glsl */ `
// u: two shared noises, 80 and 260 cells a metre.
vec3 charredBone(float burnt, vec2 u) {
  vec3 c = vec3(0.6, 0.53, 0.45);
  c = mix(c, vec3(0.06, 0.045, 0.035), smoothstep(0.15, 0.55, burnt) * (0.75 + 0.25 * u.x));
  float crack = 1.0 - smoothstep(0.015, 0.05, abs(noise3(140.0 * vRest) - 0.5));
  vec3 calcined = mix(mix(vec3(0.55, 0.53, 0.5), vec3(0.75, 0.73, 0.7), u.y), vec3(0.2, 0.19, 0.18), 0.7 * crack);
  c = mix(c, calcined, smoothstep(0.8, 1.0, burnt + 0.15 * (u.x - 0.5)));
  float sticking = smoothstep(0.55, 0.75, u.x) * (1.0 - smoothstep(0.7, 0.95, burnt));
  return mix(c, vec3(0.05, 0.03, 0.02), 0.8 * sticking);
}

vec3 charredOrgan(float burnt, vec2 u) {
  vec3 c = mix(vec3(0.16, 0.06, 0.03), vec3(0.03, 0.02, 0.015), smoothstep(0.3, 0.7, burnt) * (0.6 + 0.4 * u.x));
  return mix(c, vec3(0.25, 0.04, 0.02), 0.5 * (1.0 - smoothstep(0.02, 0.08, abs(u.y - 0.5)))); // fissures
}
`;

const FRAG = /* glsl */ `
vec2 u = vec2(noise3(80.0 * vRest), noise3(260.0 * vRest));
bool organ = vGroup > 0.5;
if (vBurnt < 0.25) discard; // long before skin opens
if (organ && vBurnt + 0.2 * (u.x - 0.5) > 0.82) discard;
diffuseColor.rgb = underwater(organ ? charredOrgan(vBurnt, u) : charredBone(vBurnt, u), vWPos);
`;
