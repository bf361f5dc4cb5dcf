// body-material.ts: what a body is drawn with: paint, lamps, and the cabin's lining on the inner face of its shell.

import { Color, DoubleSide, type MeshDepthMaterial, MeshStandardMaterial, Vector3 } from 'three';
import { after, patched, type Shader } from '../core/shader-steps';
import { daylight } from '../world/daylight';
import { shadowMaterial } from '../world/surface';
import { CHAR_GLSL, type CharUniforms, charMat } from './charring';
import { type DoorUniforms, doorVS } from './doors/shader';
import { mirrorSky } from './mirrored-sky';
import type { LampUniforms } from './parts';
import { CABIN, type LampType, LIGHT_EMIT, LINER, TRIM } from './specs/colours';

/** The order of `Car.lights`. */
const TYPES: readonly LampType[] = ['head', 'head', 'tail', 'tail', 'ind', 'ind', 'ind', 'ind'];
const LAMPS = TYPES.length;
const WHOLE = 2; // sweep of a lamp that lights at once

export function lampUniforms(): LampUniforms {
  const all = (value: number) => new Array<number>(LAMPS).fill(value);
  return {
    uL: { value: all(0) },
    uLB: { value: all(1) },
    uLC: { value: TYPES.map((type) => new Vector3(...LIGHT_EMIT[type])) },
    uSeq: { value: all(WHOLE) },
  };
}

/** All cars share its program. `linerY`: where the headliner begins, m. */
export function bodyMaterial(
  linerY: number,
  lightU: LampUniforms,
  doorU: DoorUniforms,
  charU: CharUniforms,
): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    vertexColors: true,
    roughness: 0.5,
    metalness: 0,
    side: DoubleSide,
  });
  const lining = {
    uTrim: { value: new Color(TRIM) },
    uLiner: { value: new Color(LINER) },
    uLinerY: { value: linerY },
  };
  return patched(material, 'car-lights', (shader) => {
    Object.assign(shader.uniforms, lightU, charU, lining, { daylight });
    doorVS(shader, doorU);
    light(shader);
  });
}

/** The shadow of an open door follows it. Both faces cast one, pushed back so that curved panels aren't striped by it. */
export function bodyShadow(doorU: DoorUniforms): MeshDepthMaterial {
  return patched(shadowMaterial(), 'car-shadow', (shader) => doorVS(shader, doorU));
}

const PLASTIC_BURNS = 1.6; // x as fast as paint
const HIGHER = 0.25; // m: a bumper burns as the panel above it

/** Of a bumper round `middle`. */
export function bumperMaterial(color: number, charU: CharUniforms, middle: Vector3): MeshStandardMaterial {
  const paint = new MeshStandardMaterial({ color, roughness: 0.5, metalness: 0 });
  patched(paint, 'car-part', (shader) => mirrorSky(shader, DRY));
  return charMat(paint, charU, middle.clone().setY(middle.y + HIGHER), PLASTIC_BURNS);
}

/** Dried blood, soot and ash lie on the lacquer. */
const DRY = '1.0 - smoothstep(0.5, 0.7, material.roughness)';

function light(shader: Shader): void {
  shader.vertexShader = after(
    after(
      shader.vertexShader,
      'common',
      'attribute float aLight;\nvarying float vLight;\nvarying vec3 vMade;',
    ),
    'begin_vertex',
    'vLight = aLight;\nvMade = position;',
  );
  let code = after(
    shader.fragmentShader,
    'common',
    `varying float vOutside;
    varying float vLight; // -2 shell, -1 part, lamp + how late in its sweep
    varying vec3 vMade; // m, before doors move it
    uniform float uL[${LAMPS}];
    uniform float uLB[${LAMPS}];
    uniform vec3 uLC[${LAMPS}];
    uniform float uSeq[${LAMPS}];
    uniform vec3 uTrim;
    uniform vec3 uLiner;
    uniform float uLinerY;
    uniform float daylight;
    ${CHAR_GLSL}`,
  );
  code = after(code, 'color_fragment', LINING);
  code = after(code, 'roughnessmap_fragment', 'roughnessFactor = mix(roughnessFactor, 0.95, charK);');
  code = after(code, 'emissivemap_fragment', GLOW);
  shader.fragmentShader = code;
  mirrorSky(shader, `inCabin ? 0.0 : (${DRY}) * lacquered`);
}

const LINING = /* glsl */ `
bool inCabin = vLight < -1.5 && !gl_FrontFacing;
float lacquered = smoothstep(0.0, 0.05, max(vColor.r, max(vColor.g, vColor.b))); // not in gaps and arches
if (inCabin) {
  diffuseColor.rgb = vMade.y > uLinerY ? uLiner : uTrim;
  #ifdef BLOOD_AXES
    bCov = 0.0; // blood on the roof doesn't shine on the headliner
  #endif
}
float charK = carChar(vMade, uChar, diffuseColor.rgb);
`;

const GLOW = /* glsl */ `
if (vLight > -0.5) {
  int lamp = int(vLight + 0.01);
  diffuseColor.rgb *= uLB[lamp];
  if (uSeq[lamp] >= vLight - float(lamp)) totalEmissiveRadiance += uLC[lamp] * uL[lamp];
}
// A gull wing takes its pale headliner out into the daylight
if (inCabin) {
  float open = vMade.y > uLinerY ? vOutside : 0.0;
  totalEmissiveRadiance += ${CABIN} * sqrt(daylight) * (1.0 - open) * diffuseColor.rgb;
}
`;
