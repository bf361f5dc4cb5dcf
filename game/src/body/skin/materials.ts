// materials.ts: the materials that draw one creature's skin. All creatures share their programs; what differs lies
// in the uniforms and in the marks texture.

import * as THREE from 'three';
import { after, patched } from '../../core/shader-steps';
import { BLOOD_U } from '../../core/shown-blood';
import { WATER_U } from '../../world/water/underwater';
import { partedUniforms } from '../insides/parted';
import { EYE } from '../shape/person/measures';
import { MARK_TEX_W } from './mark-texture';
import { whenMarked } from './marked';
import { BARE_FRAG_PARS, BARE_LIGHT } from './shaders/bare-surface';
import { BASE_FRAG, BASE_FRAG_PARS, BASE_VERT, BASE_VERT_PARS } from './shaders/base-colour';
import { BURNT_AWAY } from './shaders/burnt-away';
import { MAX_BONES } from './shaders/glsl';
import { MARK_RELIEF, MARK_ROUGHNESS } from './shaders/mark-state';
import { VERT_NECK } from './shaders/near-marks';
import { HIDE_BRIDGES, placeVertices } from './shaders/shader-steps';
import { bareOn, marksOn, SKIN_CHUNKS } from './shaders/skin-chunks';
import { injectVolume, VOL_U } from './volume';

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
    ...partedUniforms(),
    uOrgansDrawn: { value: false }, // behind holes in the skin
    uBonesDrawn: { value: false }, // behind skin that is burnt through
    uFloorY: { value: -1000 }, // m, ground under the body ...
    uFloorBox: { value: new THREE.Vector4(-FAR, -FAR, FAR, FAR) }, // ... and its extent: x0 z0 x1 z1
    uSkinT: { value: 0 }, // s, the creature's clock
    ...BLOOD_U,
    uRestOrg: { value: Array.from({ length: MAX_BONES }, () => new THREE.Vector3()) }, // joints at rest
    uNRO: { value: 0 },
    uHalves: { value: new Int32Array(MAX_BONES) }, // of long bones, see twist.ts
    uLimb: { value: new Int32Array(MAX_BONES) }, // of each bone, see one-skin.ts
    uIron: { value: 0 }, // 0..1, drawn as steel
    uEye: { value: new THREE.Vector3(...EYE.c) },
    uFur: { value: new THREE.Vector3() }, // see base-colour.ts
  };
}

const FRAG_PARS = /* glsl */ `
uniform float uIron;
${SKIN_CHUNKS.FRAG_NEAR_PARS}${SKIN_CHUNKS.FRAG_PARS}${BASE_FRAG_PARS}${BARE_FRAG_PARS}
`;

const IRON_COLOUR = /* glsl */ `
vec3 steel = vec3(0.6, 0.61, 0.63) * (0.75 + 0.5 * dot(diffuseColor.rgb, vec3(1.0 / 3.0)));
diffuseColor.rgb = mix(diffuseColor.rgb, steel, uIron);
`;

const ROUGHNESS = /* glsl */ `
roughnessFactor *= bareRough;
${MARK_ROUGHNESS}
roughnessFactor = mix(roughnessFactor, 0.28, uIron * (1.0 - markWet));
`;

export function skinMaterial(u: SkinUniforms): THREE.MeshStandardMaterial {
  const material = new THREE.MeshStandardMaterial({
    vertexColors: true,
    roughness: 0.82,
    metalness: 0,
    shadowSide: THREE.BackSide, // also once it is two-sided: a lit front would shade itself in ripples
  });
  return patched(material, 'creature-skin-v20', (shader) => {
    Object.assign(shader.uniforms, u, VOL_U, WATER_U);
    placeVertices(
      shader,
      BASE_VERT_PARS + SKIN_CHUNKS.VERT_NEAR_PARS,
      BASE_VERT + whenMarked(SKIN_CHUNKS.VERT_NEAR + VERT_NECK),
    );
    injectVolume(shader);
    let code = after(shader.fragmentShader, 'common', FRAG_PARS);
    const marks = whenMarked(marksOn('baseReg'), bareOn('baseReg'));
    code = after(code, 'color_fragment', BASE_FRAG + IRON_COLOUR + marks);
    code = after(code, 'roughnessmap_fragment', ROUGHNESS);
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
    emissive: new THREE.Color(0.75, 0.85, 0.95), // or its rim would be as grey as the walls behind it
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

// Bare bones cast a shadow of their own.
const BURNT_PARS = `uniform bool uBonesDrawn;\n${BURNT_AWAY}`;
const HIDE_BURNT = 'if (uBonesDrawn && burntAway(position) > 0.8) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);';

function depthMaterial(u: SkinUniforms): THREE.MeshDepthMaterial {
  return patched(new THREE.MeshDepthMaterial(), 'creature-depth-v3', (shader) => {
    Object.assign(shader.uniforms, u, VOL_U);
    placeVertices(shader, '', '');
    injectVolume(shader);
    const code = after(shader.vertexShader, 'skinning_pars_vertex', BURNT_PARS);
    shader.vertexShader = after(code, 'project_vertex', HIDE_BRIDGES + HIDE_BURNT);
  });
}
