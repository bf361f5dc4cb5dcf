// materials.ts: the materials that draw one creature's skin. All creatures share their programs; what differs lies
// in the uniforms and in the marks texture.

import * as THREE from 'three';
import { WATER_GLSL, WATER_U } from '../../world/water/underwater';
import { BARE_FRAG_PARS, BARE_LIGHT } from './bare-surface';
import { BASE_FRAG, BASE_FRAG_PARS, BASE_VERT, BASE_VERT_PARS } from './base-colour';
import { DEFECT_EDGE, MARK_TEXEL, MAX_BONES, NOISE, PART_REACH, WOUND_FRAME, WOUND_KIND } from './glsl';
import { MARK_TEX_W } from './mark-texture';
import { FRAG_NEAR_PARS, OWN_LIMB, VERT_NEAR, VERT_NEAR_PARS } from './near-marks';
import { MARK_ROUGHNESS, STAIN_PARS } from './stain-shading';
import { injectVolume, VOL_U } from './volume';
import { MARK_RELIEF, MARK_STATE, WOUND_PARS } from './wound-shading';

export { MARK_TEX_W, MAX_PARTS, MAX_SPLATS, MAX_WOUNDS, PART0, SPLAT0, WAXIS0 } from './mark-texture';

/** One record for all materials of a creature: a value written here reaches each of them. */
export type SkinUniforms = ReturnType<typeof skinUniforms>;

export interface CreatureMaterials {
  normal: THREE.MeshStandardMaterial; // two-sided from the first hole in the skin on
  xray: THREE.MeshStandardMaterial;
  depth: THREE.MeshDepthMaterial; // for the shadow
  u: SkinUniforms;
  data: Float32Array; // behind tex
  tex: THREE.DataTexture;
}

export function createCreatureMaterials(): CreatureMaterials {
  const data = new Float32Array(4 * MARK_TEX_W);
  const tex = new THREE.DataTexture(data, MARK_TEX_W, 1, THREE.RGBAFormat, THREE.FloatType);
  tex.needsUpdate = true;
  const u = skinUniforms(tex);
  return { normal: skinMaterial(u), xray: xrayMaterial(u), depth: depthMaterial(u), u, data, tex };
}

const FAR = 10_000; // m

function skinUniforms(tex: THREE.DataTexture) {
  return {
    uMarks: { value: tex },
    uNW: { value: 0 }, // wounds, splats and particles in the texture
    uNS: { value: 0 },
    uNP: { value: 0 },
    uCutMask: { value: 0 }, // bit c: cut c is severed
    uFloorY: { value: -1000 }, // m, ground under the body ...
    uFloorBox: { value: new THREE.Vector4(-FAR, -FAR, FAR, FAR) }, // ... and its extent: x0 z0 x1 z1
    uSkinT: { value: 0 }, // s, the creature's clock
    uRestOrg: { value: Array.from({ length: MAX_BONES }, () => new THREE.Vector3()) }, // joints at rest
    uNRO: { value: 0 },
    uLimb: { value: new Int32Array(MAX_BONES) }, // of each bone, see one-skin.ts
    uIron: { value: 0 }, // 0..1, drawn as steel
  };
}

// ---- the shared steps

/** Statements that the skin of an avatar replaces by its own. */
export const SKIN_STATEMENTS = {
  CUT_PARS: 'attribute float aCut;\nuniform int uCutMask;\n',
  REST_POINT: 'vRest = position;',
  OWN_LIMB,
  DROP_BACK: 'if (!gl_FrontFacing && vOthers.w == 0u) discard;',
  IF_INSIDE: 'if (!gl_FrontFacing)',
} as const;

const { CUT_PARS, REST_POINT, DROP_BACK, IF_INSIDE } = SKIN_STATEMENTS;

export const REST_PARS = /* glsl */ `
varying vec3 vRest; // rest coordinates, m
varying vec3 vRestN;
varying float vReg; // region code
varying vec3 vWPos; // world, m
`;

/** The marks on a surface whose region code the shader knows as `region`. */
const marksOn = (region: string) => /* glsl */ `
  ${DROP_BACK}
  startMarks(diffuseColor.rgb, ${region});
  openBurnt();
  shadeCutFace();
  shareNoises();
  shadeFarBlood();
  shadeWounds();
  shadeSplats();
  shadeParts();
  ${IF_INSIDE} shadeInside();
  if (buried()) shadeInside();
  shadeChar();
  diffuseColor.rgb = underwater(skinCol, vWPos);
`;

/** The shaders' pieces, for other meshes that bear the same marks. */
export const SKIN_CHUNKS = {
  VERT_PARS: /* glsl */ `
    attribute float aReg;
    ${CUT_PARS}
    uniform float uFloorY;
    uniform vec4 uFloorBox;
    ${REST_PARS}`,
  VERT_BEGIN: /* glsl */ `
    ${REST_POINT}
    vRestN = normal;
    vReg = aReg;
  `,
  VERT_NEAR_PARS: `${MARK_TEXEL}${WOUND_KIND}${PART_REACH}${VERT_NEAR_PARS}`,
  VERT_NEAR,
  FRAG_NEAR_PARS,
  FRAG_PARS: `
    uniform float uSkinT;
    ${REST_PARS}${WATER_GLSL}${NOISE}${MARK_TEXEL}${WOUND_KIND}${PART_REACH}${WOUND_FRAME}${DEFECT_EDGE}
    ${MARK_STATE}${WOUND_PARS}${STAIN_PARS}`,
  FRAG_MARKS: marksOn('vReg'),
  FRAG_XRAY: /* glsl */ `
    float rim = 1.0 - abs(dot(normalize(vViewPosition), normalize(vNormal)));
    diffuseColor.a = opacity * (0.3 + 2.2 * rim * rim * rim);
    diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.75, 0.85, 0.95), 0.35);
  `,
} as const;

// Soft tissue flattens on the ground. What lies deeper belongs elsewhere: beside a table, in a pool.
const FLOOR_CLAMP = /* glsl */ `
float sunk = uFloorY + 0.002 - transformed.y;
if (sunk > 0.0 && sunk < 0.16
  && transformed.x > uFloorBox.x && transformed.x < uFloorBox.z
  && transformed.z > uFloorBox.y && transformed.z < uFloorBox.w) transformed.y = uFloorY + 0.002;
`;

// A hidden vertex goes behind the far plane. All vertices of a triangle carry the same code.
const CUT_HIDING = /* glsl */ `
vWPos = transformed; // the bones place the body in the world
if (aCut > -0.5) {
  int cut = int(aCut + 0.5);
  bool bridge = cut >= 100;
  bool severed = (uCutMask >> (bridge ? cut - 100 : cut) & 1) == 1;
  if (bridge == severed) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
}
`;

const IRON_COLOUR = /* glsl */ `
vec3 steel = vec3(0.6, 0.61, 0.63) * (0.75 + 0.5 * dot(diffuseColor.rgb, vec3(1.0 / 3.0)));
diffuseColor.rgb = mix(diffuseColor.rgb, steel, uIron);
`;

type Shader = Pick<THREE.WebGLProgramParametersWithUniforms, 'uniforms' | 'vertexShader' | 'fragmentShader'>;

/** Follows `step` of the renderer's shader by more code. */
export function after(code: string, step: string, more: string): string {
  const include = `#include <${step}>`;
  if (!code.includes(include)) throw new Error(`The renderer's shader has no step ${step}.`);
  return code.replace(include, `${include}\n${more}`);
}

/** What every mesh drawn from the body's own geometry does with its vertices. `begin` works in the rest pose. */
export function placeVertices(shader: Shader, pars: string, begin: string): void {
  let code = after(shader.vertexShader, 'common', SKIN_CHUNKS.VERT_PARS + pars);
  code = after(code, 'begin_vertex', SKIN_CHUNKS.VERT_BEGIN + begin);
  code = after(code, 'skinning_vertex', FLOOR_CLAMP);
  shader.vertexShader = after(code, 'project_vertex', CUT_HIDING);
}

/** All materials with one key share one program. */
export function patched<M extends THREE.Material>(
  material: M,
  key: string,
  patch: (shader: Shader) => void,
): M {
  material.onBeforeCompile = patch;
  material.customProgramCacheKey = () => key;
  return material;
}

// ---- the three materials

function skinMaterial(u: SkinUniforms): THREE.MeshStandardMaterial {
  const material = new THREE.MeshStandardMaterial({
    vertexColors: true,
    roughness: 0.82,
    metalness: 0,
    shadowSide: THREE.BackSide, // also once it is two-sided: a lit front would shade itself in ripples
  });
  return patched(material, 'creature-skin-v18', (shader) => {
    Object.assign(shader.uniforms, u, VOL_U, WATER_U);
    placeVertices(shader, BASE_VERT_PARS + SKIN_CHUNKS.VERT_NEAR_PARS, BASE_VERT + VERT_NEAR);
    injectVolume(shader);
    const pars = `uniform float uIron;\n${FRAG_NEAR_PARS}${SKIN_CHUNKS.FRAG_PARS}${BASE_FRAG_PARS}${BARE_FRAG_PARS}`;
    let code = after(shader.fragmentShader, 'common', pars);
    code = after(code, 'color_fragment', BASE_FRAG + IRON_COLOUR + marksOn('baseReg'));
    code = after(
      code,
      'roughnessmap_fragment',
      `roughnessFactor *= bareRough;${MARK_ROUGHNESS}roughnessFactor = mix(roughnessFactor, 0.28, uIron * (1.0 - markWet));`,
    );
    code = after(code, 'metalnessmap_fragment', 'metalnessFactor = mix(metalnessFactor, 0.9, uIron);');
    code = after(code, 'normal_fragment_maps', MARK_RELIEF);
    code = after(code, 'lights_fragment_end', BARE_LIGHT);
    shader.fragmentShader = after(code, 'emissivemap_fragment', 'totalEmissiveRadiance += cavGlow;');
  });
}

function xrayMaterial(u: SkinUniforms): THREE.MeshStandardMaterial {
  const material = new THREE.MeshStandardMaterial({
    vertexColors: true,
    roughness: 0.6,
    metalness: 0,
    transparent: true,
    opacity: 0.12,
    depthWrite: false,
  });
  return patched(material, 'creature-xray-v4', (shader) => {
    Object.assign(shader.uniforms, u, VOL_U);
    placeVertices(shader, '', '');
    injectVolume(shader);
    shader.fragmentShader = after(shader.fragmentShader, 'color_fragment', SKIN_CHUNKS.FRAG_XRAY);
  });
}

function depthMaterial(u: SkinUniforms): THREE.MeshDepthMaterial {
  return patched(new THREE.MeshDepthMaterial(), 'creature-depth-v3', (shader) => {
    Object.assign(shader.uniforms, u, VOL_U);
    placeVertices(shader, '', '');
    injectVolume(shader);
  });
}
