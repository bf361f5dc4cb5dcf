// materials.ts: how the x-ray view draws anatomy: what is damaged shows its colour, and blood pulses through the rest.

import {
  DataTexture,
  FloatType,
  type IUniform,
  MeshStandardMaterial,
  NearestFilter,
  RGBAFormat,
  Vector3,
  Vector4,
} from 'three';
import { after, patched, type Shader } from '../../core/shader-steps';

const MAX_STRUCTS = 512; // texels of the damage texture

export interface AnatomyUniforms {
  [name: string]: IUniform;
  uDmg: IUniform<DataTexture>;
  uTime: IUniform<number>; // s that the view has been on
  uShow: IUniform<Vector4>; // bones, organs, vessels, nerves: below 0.5 hidden
  uBeat: IUniform<Vector4>; // phase 0..1, strength 0..1 (0: no pulse), delay in beats a metre from the heart
  uHeartC: IUniform<Vector3>; // the heart's centre in the rest pose, m
}

/** Window x in device pixels, left of which fragments are not drawn: bones, organs, vessels and nerves, intact ones. */
export type MaskUniforms = { uMaskA: IUniform<Vector4> };

/**
 * `data` holds four numbers a structure, by its index; whoever writes them flags `tex` for upload:
 * - organ damage 0..1
 * - fracture 0..1, or -1: the structure is hidden
 * - bleeding 0..1
 * - nerve cut 0..1
 */
export interface AnatomyMaterials {
  opaque: MeshStandardMaterial;
  shell: MeshStandardMaterial;
  tex: DataTexture;
  data: Float32Array;
  u: AnatomyUniforms;
  mask: MaskUniforms | null; // only in a panel
}

/**
 * With `shared` the new set shows the same damage and pulse as that one, which goes on owning the texture; only the two
 * materials are the new set's to dispose of. `glow`: light of its own, as a part of the surface's colour. Sets that
 * differ in glow, sharing or `panel` need another `key`, since each is a program of its own. `panel`: over the page,
 * with masks and a rim of light around the skull.
 */
export function createAnatomyMaterials(
  shared: AnatomyMaterials | null = null,
  glow = 0.35,
  key = 'v1',
  panel = false,
): AnatomyMaterials {
  const { data, tex, u } = shared ?? createDamage();
  const mask: MaskUniforms | null = panel ? { uMaskA: { value: new Vector4(-1, -1, -1, -1) } } : null;
  const common = { metalness: 0, vertexColors: true, toneMapped: !panel };

  const opaque = patched(
    new MeshStandardMaterial({ ...common, roughness: 0.5 }),
    `anat-opaque-p2-${key}`,
    (shader) => {
      showAnatomy(shader, u, mask);
      shine(shader, glow.toFixed(3));
    },
  );
  const shell = patched(
    new MeshStandardMaterial({
      ...common,
      roughness: 0.6,
      transparent: true,
      opacity: panel ? 0.42 : 0.2,
      depthWrite: false,
    }),
    `anat-shell-p2-${key}`,
    (shader) => {
      showAnatomy(shader, u, mask);
      if (shared) shine(shader, (0.6 * glow).toFixed(3));
      if (panel) shine(shader, RIM);
    },
  );
  return { opaque, shell, tex, data, u, mask };
}

function createDamage(): Pick<AnatomyMaterials, 'data' | 'tex' | 'u'> {
  const data = new Float32Array(4 * MAX_STRUCTS);
  const tex = new DataTexture(data, MAX_STRUCTS, 1, RGBAFormat, FloatType);
  tex.magFilter = NearestFilter;
  tex.minFilter = NearestFilter;
  tex.needsUpdate = true;
  return {
    data,
    tex,
    u: {
      uDmg: { value: tex },
      uTime: { value: 0 },
      uShow: { value: new Vector4(1, 1, 1, 1) },
      uBeat: { value: new Vector4() },
      uHeartC: { value: new Vector3(0, 1.3, 0.05) },
    },
  };
}

const RIM = '1.2 * pow(1.0 - abs(dot(normalize(vViewPosition), normal)), 2.5)';

/** Adds light by a factor of the surface's colour. */
function shine(shader: Shader, factor: string): void {
  const light = `totalEmissiveRadiance += diffuseColor.rgb * (${factor});`;
  shader.fragmentShader = after(shader.fragmentShader, 'emissivemap_fragment', light);
}

const VERT_PARS = /* glsl */ `
attribute float aStruct;
attribute float aGrp;
attribute vec2 aPulse;
uniform sampler2D uDmg;
uniform float uTime;
uniform vec4 uShow;
uniform vec4 uBeat;
uniform vec3 uHeartC;

float bump(float x, float at) {
  float q = (x - at) / 0.07;
  return exp(-q * q);
}
`;

// The wave of pressure rises steeply, and once more, lower, when the aortic valve shuts. It reaches a vertex later the
// farther it is from the heart.
const COLOUR = /* glsl */ `
vec4 harm = texelFetch(uDmg, ivec2(int(floor(aStruct + 0.5)), 0), 0);
float pulse = aPulse.x * uBeat.y;
float wave = 0.0;
float squeeze = 0.0;
if (pulse > 0.0) {
  float phase = fract(uBeat.x - aPulse.y * uBeat.z);
  wave = bump(phase, 0.1) + 0.3 * bump(phase, 0.36);
  vColor.rgb *= mix(1.0, 0.82 + 0.6 * wave, min(pulse, 1.0));
  if (aPulse.x > 1.5) squeeze = uBeat.y * smoothstep(0.0, 0.08, phase) * (1.0 - smoothstep(0.26, 0.42, phase));
}
vColor.rgb = mix(vColor.rgb, vColor.rgb * vec3(0.45, 0.32, 0.38), 0.8 * harm.r);
vColor.rgb = mix(vColor.rgb, vec3(0.85, 0.18, 0.12), max(harm.g, 0.0));
float flash = uBeat.y > 0.0 ? min(1.0, wave) : 0.5 + 0.5 * sin(9.0 * uTime);
vColor.rgb = mix(vColor.rgb, vec3(1.0, 0.85, 0.85), harm.b * flash);
vColor.rgb = mix(vColor.rgb, vec3(0.3), harm.a);
`;

const CONTRACT = 'transformed = mix(transformed, uHeartC, 0.08 * squeeze);';

const HIDE = /* glsl */ `
if (uShow[int(floor(aGrp + 0.5))] < 0.5 || harm.g < -0.5) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
`;

const MASK_PARS = /* glsl */ `
varying float vGroup;
varying float vIntact;
`;

const MASK_VERT = /* glsl */ `
vGroup = aGrp;
vIntact = max(max(harm.r, harm.g), max(harm.b, harm.a)) < 0.02 ? 1.0 : 0.0;
`;

const MASK_FRAG = /* glsl */ `
float masked = vGroup < 0.5 ? uMaskA.x : vGroup < 1.5 ? uMaskA.y : uMaskA.z;
if (gl_FragCoord.x < masked || (vIntact > 0.5 && gl_FragCoord.x < uMaskA.w)) discard;
`;

function showAnatomy(shader: Shader, u: AnatomyUniforms, mask: MaskUniforms | null): void {
  Object.assign(shader.uniforms, u, mask);
  let code = after(shader.vertexShader, 'common', mask ? VERT_PARS + MASK_PARS : VERT_PARS);
  code = after(code, 'color_vertex', mask ? COLOUR + MASK_VERT : COLOUR);
  code = after(code, 'begin_vertex', CONTRACT);
  shader.vertexShader = after(code, 'project_vertex', HIDE);
  if (!mask) return;
  code = after(shader.fragmentShader, 'common', `uniform vec4 uMaskA;${MASK_PARS}`);
  shader.fragmentShader = after(code, 'color_fragment', MASK_FRAG);
}
