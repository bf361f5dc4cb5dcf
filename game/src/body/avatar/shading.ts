// shading.ts: an avatar bears its wearer's wounds, blood and burns, and parts where the body is cut. Its own materials keep
// their look; the pieces of the skin's shaders are added to them.

import { DoubleSide, type Material, MeshBasicMaterial, MeshDepthMaterial, MeshStandardMaterial } from 'three';
import { patched, type Shader } from '../../core/shader-steps';
import { WATER_U } from '../../world/water/underwater';
import { BURNT_AWAY } from '../skin/shaders/burnt-away';
import { marksOn, SKIN_CHUNKS, SKIN_STATEMENTS } from '../skin/shaders/skin-chunks';
import { injectVolume, VOL_U } from '../skin/volume';
import { isOutline } from './surface-regions';
import type { VRMSkin } from './vrm-skin';

export const MOST_STUMPS = 9; // that the shaders know of one body

const CUT_VALUES = /* glsl */ `
varying vec3 vQuvA; // for each cut point 1 beyond it, once it is cut: 0 to 2, ...
varying vec3 vQuvB; // ... 3 to 5, ...
varying vec3 vQuvC; // ... 6 to 8 ...
varying float vQuvD; // ... and the trunk
`;

const QUV_VPARS = /* glsl */ `
attribute vec3 aQuvRest; // on the game's own body, m
attribute float aQuvPiece; // bit c: beyond cut c
uniform int uQuvCut;
${CUT_VALUES}
float quvBit(int bits, int c) {
  return float(bits >> c & 1);
}
`;

const QUV_VCUT = /* glsl */ `
int quvCuts = int(aQuvPiece + 0.5) & uQuvCut;
vQuvA = vec3(quvBit(quvCuts, 0), quvBit(quvCuts, 1), quvBit(quvCuts, 2));
vQuvB = vec3(quvBit(quvCuts, 3), quvBit(quvCuts, 4), quvBit(quvCuts, 5));
vQuvC = vec3(quvBit(quvCuts, 6), quvBit(quvCuts, 7), quvBit(quvCuts, 8));
vQuvD = quvBit(quvCuts, 9);
`;

const QUV_FPARS = CUT_VALUES;

/**
 * A triangle whose corners lie on both sides of a cut is gone. At its smoothed edges the values reach a little beyond 0
 * and 1, and would leave a line.
 */
const QUV_FCUT = /* glsl */ `
vec3 quvAcross = max(max(abs(vQuvA - round(vQuvA)), abs(vQuvB - round(vQuvB))), abs(vQuvC - round(vQuvC)));
if (max(max(quvAcross.x, quvAcross.y), max(quvAcross.z, abs(vQuvD - round(vQuvD)))) > 0.004) discard;
`;

/** QUV_DS: both of its sides were meant to be seen. */
const QUV_FSTUMP = /* glsl */ `
uniform vec4 uQuvStump[${MOST_STUMPS}];
uniform int uQuvNS;
#ifdef QUV_DS
const bool QUV_DSB = true;
#else
const bool QUV_DSB = false;
#endif

// Near enough to a stump to be seen through it.
bool quvBack(vec3 p) {
  for (int i = 0; i < ${MOST_STUMPS}; i++) {
    if (i < uQuvNS && distance(p, uQuvStump[i].xyz) < uQuvStump[i].w) return true;
  }
  return false;
}
`;

const { CUT_PARS, REST_POINT, OWN_LIMB, DROP_BACK, IS_MARKED } = SKIN_STATEMENTS;

const VPARS_V = `attribute float aQuvLimb;\n${replaced(SKIN_CHUNKS.VERT_PARS, CUT_PARS, '')}${QUV_VPARS}`;

const VBEGIN_V =
  replaced(SKIN_CHUNKS.VERT_BEGIN, REST_POINT, 'vRest = aQuvRest;') +
  replaced(SKIN_CHUNKS.VERT_NEAR, OWN_LIMB, 'int(aQuvLimb + 0.5)') +
  QUV_VCUT;

const FLESH = '(!gl_FrontFacing && !QUV_DSB)';

const FMARKS_V = marksOn('vReg', {
  DROP_BACK: `
#ifndef QUV_DS
${replaced(DROP_BACK, 'discard', 'if (!quvBack(vRest)) discard')}
#endif
`,
  IS_MARKED: `${IS_MARKED} || ${FLESH}`,
  IS_INSIDE: FLESH,
});

function replaced(code: string, old: string, own: string): string {
  if (!code.includes(old)) throw new Error(`The skin's shader no longer says "${old}".`);
  return code.replace(old, () => own);
}

// ---- the avatar's own materials

/** Adds the marks to one of its materials, once. */
export function inject(skin: VRMSkin, material: Material): void {
  const compile = material.onBeforeCompile.bind(material);
  const ownKey = Object.hasOwn(material, 'customProgramCacheKey')
    ? material.customProgramCacheKey.bind(material)
    : () => '';
  const twoSided = material.side === DoubleSide;
  material.userData.quvSide0 = material.side;
  const patch = isOutline(material) ? patchOutline : isToon(material) ? patchToon : patchOther;
  material.onBeforeCompile = (shader, renderer) => {
    compile(shader, renderer);
    Object.assign(shader.uniforms, skin.c.mats.u, WATER_U, VOL_U, skin.u);
    injectVolume(shader);
    patch(shader, twoSided);
  };
  material.customProgramCacheKey = () => `${ownKey()},quv-vrm2${twoSided ? 'ds' : ''}`;
  material.needsUpdate = true;
}

const isToon = (material: Material): boolean => Reflect.get(material, 'isMToonMaterial') === true;

const include = (step: string) => `#include <${step}>`;

/** Puts code in front of what the shader says there, or behind it. */
function put(code: string, marker: string, more: string, where: 'before' | 'after', must = true): string {
  if (code.includes(marker)) {
    return code.replace(marker, () => (where === 'before' ? `${more}\n${marker}` : `${marker}\n${more}`));
  }
  if (must) throw new Error(`VRM shader hook missing: ${marker}`);
  return code;
}

const WORLD_POINT = 'vWPos = (modelMatrix * vec4(transformed, 1.0)).xyz;';

function patchVertices(shader: Shader): void {
  let code = put(
    shader.vertexShader,
    include('common'),
    VPARS_V + SKIN_CHUNKS.VERT_NEAR_PARS,
    'after',
    false,
  );
  code = put(code, include('begin_vertex'), VBEGIN_V, 'after');
  shader.vertexShader = put(code, include('project_vertex'), WORLD_POINT, 'before');
}

function declare(code: string, twoSided: boolean): string {
  const pars = QUV_FPARS + QUV_FSTUMP + SKIN_CHUNKS.FRAG_NEAR_PARS + SKIN_CHUNKS.FRAG_PARS;
  const declared = put(code, include('common'), pars, 'after', false);
  return twoSided ? put(declared, include('common'), '#define QUV_DS', 'before', false) : declared;
}

/** Compared before the water tints it: else everything below its surface would count as blood. */
const MARKED_COLOUR = /* glsl */ `
${QUV_FCUT}
vec3 quvBefore = diffuseColor.rgb;
${FMARKS_V}
float quvAmt = clamp(5.0 * distance(skinCol, quvBefore), 0.0, 1.0);
`;

const GLOW = 'totalEmissiveRadiance += cavGlow;';

/** A toy's shaded side has a colour of its own, which would hide blood and burns. */
const SHADE = `
material.shadeColor = underwater(mix(material.shadeColor, 0.6 * skinCol, quvAmt), vWPos);
${GLOW}
`;

function patchToon(shader: Shader, twoSided: boolean): void {
  patchVertices(shader);
  let code = declare(shader.fragmentShader, twoSided);
  code = put(code, include('alphatest_fragment'), MARKED_COLOUR, 'before');
  // It keeps the renderer's steps that it replaces as remarks
  shader.fragmentShader = put(code, `// ${include('lights_fragment_begin')}`, SHADE, 'before');
}

const LINE_BURNT = 'varying float vQuvBurnt; // 0..1, flesh that is gone\n';

const LINE_PARS = `
attribute float aQuvLimb;
uniform bool uBonesDrawn;
${LINE_BURNT}${replaced(BURNT_AWAY, OWN_LIMB, 'int(aQuvLimb + 0.5)')}
`;

/** Where skin burns through, it would stand as a dark shape behind the bones. */
function patchOutline(shader: Shader): void {
  const code = put(shader.vertexShader, include('common'), QUV_VPARS + LINE_PARS, 'after');
  const begin = `${QUV_VCUT}vQuvBurnt = uBonesDrawn ? burntAway(aQuvRest) : 0.0;`;
  shader.vertexShader = put(code, include('begin_vertex'), begin, 'after', false);
  const frag = put(shader.fragmentShader, include('common'), QUV_FPARS + LINE_BURNT, 'after', false);
  const cut = `${QUV_FCUT}if (vQuvBurnt > 0.5) discard;`;
  shader.fragmentShader = put(frag, include('alphatest_fragment'), cut, 'before');
}

function patchOther(shader: Shader, twoSided: boolean): void {
  patchVertices(shader);
  const code = declare(shader.fragmentShader, twoSided);
  const marked = put(code, include('color_fragment'), QUV_FCUT + FMARKS_V, 'after');
  shader.fragmentShader = put(marked, include('emissivemap_fragment'), GLOW, 'after', false);
}

// ---- the materials that take their place

/** Seen through in the x-ray, with a rim. */
export function ghostMaterial(skin: VRMSkin): MeshStandardMaterial {
  const ghost = new MeshStandardMaterial({
    color: 0xc4d2e0,
    roughness: 0.6,
    metalness: 0,
    transparent: true,
    opacity: 0.12,
    depthWrite: false,
  });
  return patched(ghost, 'quv-vrm-ghost2', (shader) => {
    cutOnly(skin, shader);
    const cut = QUV_FCUT + SKIN_CHUNKS.FRAG_XRAY;
    shader.fragmentShader = put(shader.fragmentShader, include('color_fragment'), cut, 'after');
  });
}

/** For the shadow, once something is cut off. As shadows are drawn, or the program made for it would be another. */
export function depthMaterial(skin: VRMSkin): MeshDepthMaterial {
  const depth = new MeshDepthMaterial({ side: DoubleSide, toneMapped: false });
  return patched(depth, 'quv-vrm-depth2', (shader) => {
    cutOnly(skin, shader);
    shader.fragmentShader = put(shader.fragmentShader, 'void main() {', QUV_FCUT, 'after');
  });
}

function cutOnly({ c, u }: VRMSkin, shader: Shader): void {
  Object.assign(shader.uniforms, c.mats.u, VOL_U, u);
  injectVolume(shader);
  const code = put(shader.vertexShader, include('common'), QUV_VPARS, 'after');
  shader.vertexShader = put(code, include('begin_vertex'), QUV_VCUT, 'after');
  shader.fragmentShader = put(shader.fragmentShader, include('common'), QUV_FPARS, 'after');
}

export const hiddenMaterial = (): Material => new MeshBasicMaterial({ visible: false });

// ---- which material is worn

/** The x-ray shell in place of the avatar's materials, or those again. */
export function setGhost(skin: VRMSkin, on: boolean): void {
  if (skin.ghostOn === on) return;
  skin.ghostOn = on;
  for (const mesh of skin.meshes) {
    if (on) {
      mesh.userData.quvMat = mesh.material;
      mesh.material = inPlaceOf(skin, mesh.material, skin.ghost);
      mesh.castShadow = false; // again with everybody's, see shadowSync
    } else if (mesh.userData.quvMat) {
      mesh.material = mesh.userData.quvMat;
      mesh.userData.quvMat = null;
    }
  }
}

/** Outlines are left out of it. */
export function inPlaceOf(
  { hidden }: VRMSkin,
  material: Material | Material[],
  other: Material | null,
): Material | Material[] {
  if (!other || !hidden) return material;
  return Array.isArray(material) ? material.map((each) => (isOutline(each) ? hidden : other)) : other;
}

/** From now on one may look at the inside of its skin. */
export function setDoubleSided(skin: VRMSkin): void {
  if (skin.ds) return;
  skin.ds = true;
  for (const material of oneSided(skin)) {
    material.side = DoubleSide;
    material.needsUpdate = true;
  }
}

export const oneSided = ({ mats }: VRMSkin): Material[] =>
  [...mats].filter((material) => !isOutline(material) && material.side !== DoubleSide);
