// organ-material.ts: bones and organs as they lie in an open wound: wet, smeared with blood, darker the deeper they lie.
// Colours are linear.

import { DataTexture, FloatType, MeshStandardMaterial, RGBAFormat } from 'three';
import { NOISE3 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import { WATER_GLSL, WATER_U } from '../../world/water/underwater';
import { type AnatomyStruct, KIND } from '../anatomy/structures';
import type { BodyDef } from '../shape/body-def';
import { type CavityUniforms, MAX_CAV } from '../skin/cavity-materials';
import { codes } from '../skin/shaders/glsl';
import { type PartedUniforms, partAtCuts } from './parted';

/**
 * The numbers reach the shader twice from this one table: as texels of the tissue texture and as
 * the TISSUE_ names in its code, so both sides agree. A tissue without a branch of its own in
 * tissueColour, such as EYE, keeps the colour of its vertices.
 */
export const TISSUE = {
  BONE: 0,
  ARTERY: 1,
  VEIN: 2,
  NERVE: 3,
  BRAIN: 4,
  HEART: 5,
  LUNG: 6,
  LIVER: 7,
  GUT: 8,
  OTHER: 9,
  BLADDER: 10,
  TRACHEA: 11,
  EYE: 12,
  CORD: 13, // hidden in the spine
  SPINE: 14,
} as const;

/**
 * Asked before the names. KIND.ORGAN is left out on purpose of the lookup: a kind that is missing
 * here goes on to OF_ORGAN.
 */
const OF_KIND: Partial<Record<AnatomyStruct['kind'], number>> = {
  [KIND.BONE]: TISSUE.BONE,
  [KIND.SHELL]: TISSUE.BONE,
  [KIND.ARTERY]: TISSUE.ARTERY,
  [KIND.VEIN]: TISSUE.VEIN,
  [KIND.CORD]: TISSUE.CORD,
  [KIND.NERVE]: TISSUE.NERVE,
};

/**
 * The first match wins. Patterns without a closing $ take in sides and parts, as lungL or
 * brainstem; a name that fits none, such as kidneyL, ends as OTHER.
 */
const OF_ORGAN: readonly (readonly [name: RegExp, tissue: number])[] = [
  [/^brain|^cerebellum$/, TISSUE.BRAIN],
  [/^heart$/, TISSUE.HEART],
  [/^lung/, TISSUE.LUNG],
  [/^liver$/, TISSUE.LIVER],
  [/^(stomach|intestine|colon|esophagus)$/, TISSUE.GUT],
  [/^bladder$/, TISSUE.BLADDER],
  [/^trachea$/, TISSUE.TRACHEA],
  [/^eye/, TISSUE.EYE],
];

export function tissueOf({
  kind,
  organ = '',
  spine,
}: Pick<AnatomyStruct, 'kind' | 'organ' | 'spine'>): number {
  // Must come before the lookup by kind, which would make a plain BONE of it: only SPINE is
  // pressed in under holes and stays in sight there.
  if (spine && kind === KIND.BONE) return TISSUE.SPINE;
  // BONE is 0, so this needs ??; with || each bone would fall through to the organs.
  return OF_KIND[kind] ?? OF_ORGAN.find(([name]) => name.test(organ))?.[1] ?? TISSUE.OTHER;
}

// By the list of structures: a body of another size has a definition of its own, but the same list.
const textures = new WeakMap<BodyDef['STRUCTS'], DataTexture>();

/** One texel a structure, its tissue in red. */
function tissueTexture({ STRUCTS }: Pick<BodyDef, 'STRUCTS'>): DataTexture {
  const known = textures.get(STRUCTS);
  if (known) return known;
  // A texture needs at least one texel, even for an empty list.
  const width = Math.max(1, STRUCTS.length);
  const data = new Float32Array(4 * width);
  // Structure 2 writes element 8, the red of texel 2; the vertex shader fetches it by the same
  // index, so the order of the list must match aStruct.
  for (const [i, s] of STRUCTS.entries()) data[4 * i] = tissueOf(s);
  const texture = new DataTexture(data, width, 1, RGBAFormat, FloatType);
  // Without this three.js would not upload the data.
  texture.needsUpdate = true;
  textures.set(STRUCTS, texture);
  return texture;
}

/**
 * Extends the standard material at named steps of its shader. The vertex stage looks up the tissue
 * and moves the spine; the fragment stage discards what no hole lays open, then sets colour,
 * wetness and light.
 */
export function organMaterial(u: PartedUniforms, cu: CavityUniforms, def: BodyDef): MeshStandardMaterial {
  const uTissues = { value: tissueTexture(def) };
  return patched(
    new MeshStandardMaterial({ vertexColors: true, metalness: 0 }),
    'cavity-organs-v4',
    (shader) => {
      // The uniform objects themselves are shared, not copied: a new value in u or cu reaches this
      // material without another compile.
      Object.assign(shader.uniforms, u, WATER_U, cu, { uTissues });
      partAtCuts(shader);
      let code = after(shader.vertexShader, 'common', VERT_PARS);
      code = after(code, 'begin_vertex', VERT);
      // Only after skinning have the bones moved the vertex; earlier it would still be in the rest
      // pose.
      shader.vertexShader = after(code, 'skinning_vertex', 'vWPos = transformed;');
      code = after(shader.fragmentShader, 'common', FRAG_PARS);
      code = after(code, 'color_fragment', FRAG);
      // FRAG has set wet by now. A liver at 0.9 gets a roughness of about 0.2, bone at 0.45 about
      // 0.45.
      code = after(code, 'roughnessmap_fragment', 'roughnessFactor = mix(0.7, 0.14, wet);');
      shader.fragmentShader = after(
        code,
        'emissivemap_fragment',
        'totalEmissiveRadiance += 0.1 * lit * diffuseColor.rgb;',
      );
    },
  );
}

/**
 * Both stages declare the same text. The tissue is flat because a code blended between two corners
 * would name a third tissue. Noise and holes are measured at vRest, so they stay on the flesh
 * while the body moves.
 */
const VARYINGS = /* glsl */ `
varying vec3 vRest; // rest coordinates, m
varying vec3 vWPos; // world, m
flat varying float vTissue;
`;

/**
 * Of each hole: its middle and radius in uCav, its outward normal in uCavN, and in uCavK a value
 * above 0.5 if it is in the head. Only the first uNC entries count.
 */
const HOLES = /* glsl */ `
${codes('TISSUE', TISSUE)}
uniform vec4 uCav[${MAX_CAV}];
uniform vec3 uCavN[${MAX_CAV}];
uniform float uCavK[${MAX_CAV}];
uniform int uNC;
uniform float uWallScale;
`;

/**
 * With a wall scale of 1, a vertex 1 cm deep on the hole's axis lacks 1 cm and is pushed in to 2
 * cm; 10 cm aside the goal is 5.3 cm, as the trunk is round. Holes in the head move nothing, and
 * each further hole starts from where the last one left the vertex.
 */
const VERT_PARS = /* glsl */ `
attribute float aStruct;
uniform highp sampler2D uTissues;
${VARYINGS}${HOLES}
// The spine lies as near to the skin as the body's wall is thick. Without it one would look through the back: it stays,
// pressed in to where the cut edge ends.
vec3 spineUnderHoles(vec3 p) {
  for (int i = 0; i < uNC; i++) {
    vec3 o = p - uCav[i].xyz;
    float down = -dot(o, uCavN[i]);
    float aside = length(o + down * uCavN[i]);
    float missing = 0.02 * uWallScale + 3.3 * aside * aside - down;
    bool there = uCavK[i] < 0.5 && aside < 1.4 * uCav[i].w + 0.03 * uWallScale && down > -0.02 * uWallScale;
    if (there && missing > 0.0) p -= missing * uCavN[i];
  }
  return p;
}
`;

/**
 * The half keeps int() from cutting 2.999 down to 2. The pressed position goes to vRest as well,
 * or the fragments would measure their depth from the old place.
 */
const VERT = /* glsl */ `
vRest = position;
vTissue = texelFetch(uTissues, ivec2(int(aStruct + 0.5), 0), 0).r;
if (vTissue == TISSUE_SPINE) transformed = vRest = spineUnderHoles(position);
`;

/**
 * The globals wet and lit carry results from the colour step to the later ones. The brain's
 * furrows lie where its noise passes 0.5: there abs(2 * 0.5 - 1) is 0, fold is small and the dark
 * red covers most.
 */
const FRAG_PARS = /* glsl */ `
${VARYINGS}${HOLES}${WATER_GLSL}${NOISE3}
float wet;
float lit; // 0..1, how much light reaches in here

bool isBone() {
  return vTissue == TISSUE_BONE || vTissue == TISSUE_SPINE;
}

void smear(inout vec3 tissue, vec3 colour, float amount) {
  tissue = mix(tissue, colour, amount);
}

// u: three shared noises, 90, 260 and 30 cells a metre.
vec3 boneInWound(vec3 u) {
  vec3 c = mix(vec3(0.62, 0.52, 0.46), vec3(0.72, 0.64, 0.56), u.y);
  smear(c, vec3(0.42, 0.1, 0.08), 0.65 * smoothstep(0.45, 0.75, u.x));
  smear(c, vec3(0.22, 0.02, 0.015), 0.7 * smoothstep(0.62, 0.82, u.z));
  return c;
}

vec3 brain(vec3 u) {
  float fold = abs(2.0 * noise3(55.0 * vRest) - 1.0) + 0.5 * abs(2.0 * noise3(110.0 * vRest + 3.0) - 1.0);
  vec3 c = mix(vec3(0.78, 0.6, 0.58), vec3(0.7, 0.5, 0.5), u.y);
  smear(c, vec3(0.32, 0.08, 0.08), 0.85 * (1.0 - smoothstep(0.05, 0.22, fold)));
  float vessel = 1.0 - smoothstep(0.0, 0.02, abs(noise3(40.0 * vRest + 9.0) - 0.5));
  smear(c, vec3(0.5, 0.05, 0.05), 0.7 * vessel);
  return c;
}

vec3 heart(vec3 u) {
  vec3 c = mix(vec3(0.38, 0.05, 0.05), vec3(0.5, 0.1, 0.09), u.x);
  smear(c, vec3(0.8, 0.66, 0.3), 0.8 * smoothstep(0.7, 0.85, noise3(45.0 * vRest))); // fat in its grooves
  return c;
}

vec3 lung(vec3 u) {
  vec3 c = mix(vec3(0.82, 0.5, 0.5), vec3(0.6, 0.3, 0.32), u.x);
  smear(c, vec3(0.25, 0.12, 0.14), 0.6 * smoothstep(0.72, 0.9, u.y));
  return c;
}

vec3 bowel(vec3 u) {
  vec3 c = mix(vec3(0.82, 0.52, 0.45), vec3(0.7, 0.4, 0.36), u.x);
  smear(c, vec3(0.88, 0.75, 0.38), 0.8 * smoothstep(0.66, 0.8, u.z)); // fat
  return c;
}

vec3 nerve() {
  float fibres = sin(900.0 * vRest.x + 40.0 * vRest.y + 900.0 * vRest.z);
  return vec3(0.95, 0.82, 0.25) * (0.85 + 0.15 * fibres);
}

vec3 tissueColour(vec3 plain, vec3 u) {
  wet = 0.6;
  if (isBone()) { wet = 0.45; return boneInWound(u); }
  if (vTissue == TISSUE_ARTERY) { wet = 0.8; return vec3(0.45, 0.04, 0.035) * (0.8 + 0.3 * u.y); }
  if (vTissue == TISSUE_VEIN) { wet = 0.85; return mix(vec3(0.12, 0.28, 0.72), vec3(0.22, 0.4, 0.85), u.y); }
  if (vTissue == TISSUE_NERVE) { wet = 0.5; return nerve(); }
  if (vTissue == TISSUE_BRAIN) { wet = 0.9; return brain(u); }
  if (vTissue == TISSUE_LIVER) { wet = 0.9; return mix(vec3(0.3, 0.08, 0.06), vec3(0.4, 0.12, 0.08), u.x); }
  if (vTissue == TISSUE_HEART) return heart(u);
  if (vTissue == TISSUE_LUNG) return lung(u);
  if (vTissue == TISSUE_GUT) return bowel(u);
  if (vTissue == TISSUE_OTHER) return mix(vec3(0.38, 0.1, 0.1), vec3(0.48, 0.16, 0.14), u.x);
  if (vTissue == TISSUE_BLADDER) return mix(vec3(0.78, 0.6, 0.12), vec3(0.65, 0.48, 0.1), u.x);
  if (vTissue == TISSUE_TRACHEA) return mix(vec3(0.82, 0.75, 0.68), vec3(0.6, 0.35, 0.32), 0.6 * u.x);
  return plain * (1.0 - 0.2 * u.x);
}
`;

/**
 * The hole with the smallest d decides; without any hole all is discarded. Take a scale of 1, a
 * radius of 5 cm and a point 4 cm down, 2 cm aside: depth is 0.04 and below about 0.039, so it
 * shows where u.z is under 0.72. Its lit is exp(-0.01 / 0.06), about 0.85; at a depth of 9 cm it
 * falls to 0.37, which darkens the tissue and adds blood.
 */
const FRAG = /* glsl */ `
bool near = false;
float depth = 1000.0; // m below the nearest opening, or beside it
float below = 1000.0; // m below its skin
float size = 0.05; // m, its radius
float beside = 0.0; // m from its middle
bool inHead = false;
for (int i = 0; i < uNC; i++) {
  vec3 o = vRest - uCav[i].xyz;
  float r = uCav[i].w;
  bool head = uCavK[i] > 0.5;
  if (length(o) < 1.4 * r + (head ? 0.09 : 0.2) * uWallScale) near = true;
  float down = -dot(o, uCavN[i]);
  float aside = length(o + down * uCavN[i]);
  float d = max(down, aside - 1.2 * r);
  if (d >= depth) continue;
  depth = d;
  below = down - 3.3 * aside * aside; // round as a trunk
  size = r;
  beside = aside;
  inHead = head;
}
if (!near || vTissue == TISSUE_CORD) discard;

vec3 u = vec3(noise3(90.0 * vRest), noise3(260.0 * vRest), noise3(30.0 * vRest + 4.0));
// Shoulder blades lie within the body's wall, and would stand before its cut edge
bool bared = vTissue == TISSUE_SPINE && beside < (0.7 + 0.15 * u.x) * size;
if (!inHead && !bared && below < (0.03 + 0.012 * u.z) * uWallScale) discard;

vec3 tissue = tissueColour(diffuseColor.rgb, u);
bool thin = vTissue == TISSUE_NERVE || vTissue == TISSUE_VEIN;
smear(tissue, vec3(0.2, 0.01, 0.01), (thin ? 0.3 : 0.6) * smoothstep(0.66, 0.9, u.z));
lit = exp(-max(0.0, depth - 0.03 * uWallScale) / ((0.035 + 0.5 * size) * uWallScale));
float blood = isBone() ? 0.6 * (1.0 - lit) + 0.4 * (0.6 + 0.4 * u.x) : 0.4 * (1.0 - lit);
smear(tissue, vec3(0.28, 0.015, 0.01), min(0.9, blood));
diffuseColor.rgb = underwater(tissue * mix(0.22, 1.0, lit), vWPos);
`;
