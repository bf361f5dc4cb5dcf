// cavity-materials.ts: what stands behind a hole in the skin: a mask that marks the hole in the stencil buffer, and
// the body's wall, the skin once more, pushed inward by its thickness and shaded as cut tissue. Skin, mask and wall
// ask for the same edge. Colours are linear.

import * as THREE from 'three';
import { NOISE3 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import { WATER_GLSL, WATER_U } from '../../world/water/underwater';
import { WAXIS0 } from './mark-texture';
import type { SkinUniforms } from './materials';
import { DEFECT_EDGE, MARK_TEXEL, WOUND_FRAME, WOUND_KIND } from './shaders/glsl';
import { placeVertices } from './shaders/shader-steps';
import { REST_PARS } from './shaders/skin-chunks';
import { TISSUE } from './shaders/wall-tissue';

export const MAX_CAV = 24; // holes with an inside behind them

/** The holes of one body. The first uNC entries count. */
export interface CavityUniforms {
  [name: string]: THREE.IUniform;
  uCav: THREE.IUniform<THREE.Vector4[]>; // centre in the rest pose and radius, m
  uCavN: THREE.IUniform<THREE.Vector3[]>; // where the skin faced, a unit vector in the rest pose
  uCavK: THREE.IUniform<Float32Array>; // 1 in the head, else 0
  uCavI: THREE.IUniform<Int32Array>; // slot in the marks texture
  uNC: THREE.IUniform<number>;
  uWallScale: THREE.IUniform<number>; // the body's height against 1.75 m
  uRib: THREE.IUniform<number>; // 1 for persons: ribs show in the chest's wall
}

const CAVITY_VERT_PARS = /* glsl */ `
uniform vec4 uCav[${MAX_CAV}];
uniform int uNC;
varying float vToHole; // m to the edge of the nearest hole
`;

const HOLES = /* glsl */ `
uniform int uNC;
uniform int uCavI[${MAX_CAV}];
varying float vToHole;

struct Hole {
  float kind;
  float size; // m, its radius as made
  float d; // m to its centre
  float r; // m, where its ragged edge lies in this direction
};

Hole holeAt(int j) {
  int i = uCavI[j];
  vec4 a = mark(3 * i);
  vec3 facing = mark(${WAXIS0} + i).xyz;
  vec3 o = vRest - a.xyz;
  float size = abs(a.w);
  float angle = angleAround(onBody(unrolled(o, normalize(vRestN), facing), facing));
  float kind = woundKind(mark(3 * i + 1).w).kind;
  return Hole(kind, size, length(o), defectEdge(size, jagsAround(angle, mark(3 * i + 2).z)));
}
`;

const HOLE_PARS = `${REST_PARS}${NOISE3}${MARK_TEXEL}${WOUND_KIND}${WOUND_FRAME}${DEFECT_EDGE}${HOLES}`;

// ---- the hole's mask

const MASK_VERT = /* glsl */ `
vToHole = 1000.0;
for (int j = 0; j < uNC; j++) vToHole = min(vToHole, distance(vRest, uCav[j].xyz) - 1.4 * uCav[j].w);
`;

const MASK_FRAG = /* glsl */ `
if (vToHole > 0.12) discard; // more than a triangle away
bool inside = false;
for (int j = 0; j < uNC && !inside; j++) {
  Hole hole = holeAt(j);
  inside = hole.kind >= WOUND_DEFECT && hole.d <= 1.4 * hole.size && hole.d < hole.r + 0.0015;
}
if (!inside) discard;
`;

/** Draws nothing: it only passes where the skin is open, for the stencil buffer. */
export function createHoleMaskMaterial(u: SkinUniforms, cu: CavityUniforms): THREE.MeshBasicMaterial {
  const material = new THREE.MeshBasicMaterial({ colorWrite: false, depthWrite: false });
  return patched(material, 'creature-holemask-v2', (shader) => {
    Object.assign(shader.uniforms, u, cu);
    placeVertices(shader, CAVITY_VERT_PARS, MASK_VERT);
    const code = after(shader.fragmentShader, 'common', HOLE_PARS);
    shader.fragmentShader = after(code, 'color_fragment', MASK_FRAG);
  });
}

// ---- the body's wall

const WALL_VERT_PARS = /* glsl */ `${CAVITY_VERT_PARS}
uniform float uCavK[${MAX_CAV}];
varying vec3 vSight; // from the eye to here, as the bones carry both, in the rest pose
`;

// Through the scalp and skull it is a third of the way that it is through skin, fat and muscle.
const THICKNESS = /* glsl */ `
uniform float uWallScale;

float wallThickness(bool head) {
  return (head ? 0.012 : 0.036) * uWallScale;
}
`;

const WALL_VERT = /* glsl */ `
vToHole = 1000.0;
bool nearHead = false;
for (int j = 0; j < uNC; j++) {
  float d = distance(vRest, uCav[j].xyz) - uCav[j].w;
  if (d >= vToHole) continue;
  vToHole = d;
  nearHead = uCavK[j] > 0.5;
}
transformed -= wallThickness(nearHead) * normalize(vRestN);
#ifdef USE_SKINNING
vSight = transformed - (inverse(modelMatrix * boneMatX) * vec4(cameraPosition, 1.0)).xyz;
#endif
`;

// The wall is cut like a funnel, from the edge of the skin to a narrower one at its bottom, which is all that is drawn.
const CUT = /* glsl */ `
uniform vec4 uCav[${MAX_CAV}];
uniform vec3 uCavN[${MAX_CAV}];
uniform float uCavK[${MAX_CAV}];
varying vec3 vSight;

// From the middle of a hole to here, both at the wall's bottom: on a round body that is less than at the skin.
vec3 fromMiddle(int j, float thickness) {
  return vRest - uCav[j].xyz - thickness * (normalize(vRestN) - uCavN[j]);
}

// Where the line of sight met the funnel on its way to this point: 0 at the skin, 1 at the bottom.
float depthOfCut(vec3 o, vec3 n, float edge, float open, float thickness) {
  vec3 aside = o - n * dot(o, n);
  float down = max(-dot(vSight, n), 0.05 * length(vSight));
  float slant = dot(vSight, aside / max(length(aside), 1e-4)) / down; // m outward for each m inward
  return clamp(1.0 - (length(o) - open) / max(edge - open + slant * thickness, 1e-4), 0.0, 1.0);
}
`;

const WALL_FRAG = /* glsl */ `
if (vToHole > 0.5) discard;
// Eyes and their lids are thinner than the wall, which would turn inside out there
if (uRib > 0.5 && distance(vec3(abs(vRest.x), vRest.yz), vec3(0.031, 1.661, 0.092)) < 0.026) discard;
float beyond = 1000.0; // m outside the nearest edge
float cut = 1.0;
bool head = false;
for (int j = 0; j < uNC; j++) {
  Hole hole = holeAt(j);
  if (hole.kind < WOUND_DEFECT || hole.d > 3.0 * hole.size + 0.45) continue;
  bool inHead = uCavK[j] > 0.5;
  float thickness = wallThickness(inHead);
  vec3 o = fromMiddle(j, thickness);
  float d = length(o);
  float open = hole.r * (inHead ? 0.84 : 0.68) - 0.002 * noise3(300.0 * vRest);
  if (d < open) discard;
  if (d - hole.r >= beyond) continue;
  beyond = d - hole.r;
  head = inHead;
  cut = depthOfCut(o, uCavN[j], hole.r, open, thickness);
}
if (beyond > 0.45) discard;

shareTissue();
vec3 tissue = gl_FrontFacing ? cutFace(head, cut) : innerSide(head);
diffuseColor.rgb = underwater(tissue, vWPos);
`;

export function createWallMaterial(u: SkinUniforms, cu: CavityUniforms): THREE.MeshStandardMaterial {
  const material = new THREE.MeshStandardMaterial({ roughness: 0.3, metalness: 0, side: THREE.DoubleSide });
  return patched(material, 'creature-wall-v6', (shader) => {
    Object.assign(shader.uniforms, u, WATER_U, cu);
    placeVertices(shader, WALL_VERT_PARS + THICKNESS, WALL_VERT);
    let code = after(shader.fragmentShader, 'common', HOLE_PARS + WATER_GLSL + THICKNESS + CUT + TISSUE);
    code = after(code, 'color_fragment', WALL_FRAG);
    // Some light of its own keeps it readable in the shade of the opening
    shader.fragmentShader = after(code, 'emissivemap_fragment', 'totalEmissiveRadiance += 0.1 * tissue;');
  });
}
