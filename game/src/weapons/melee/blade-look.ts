// blade-look.ts: blood on steel. It creeps over a blade from where it cuts, with a ragged border, then darkens and dulls.

import type { MeshStandardMaterial } from 'three';
import { NOISE2 } from '../../core/shader-noise';
import { after } from '../../core/shader-steps';
import { BLOOD_U } from '../../core/shown-blood';
import { patchedToo } from '../../doors/sheet/shader';

/** 0..1 each. */
export interface BladeLook {
  uBlood: { value: number };
  uDry: { value: number };
}

export const cleanBlade = (): BladeLook => ({ uBlood: { value: 0 }, uDry: { value: 0 } });

/** How dry blood looks after so many seconds. */
export const dryness = (age: number): number => 1 - Math.exp(-age / 120);

export interface Bloodied {
  /** GLSL: how far the blood has come at `vModel`, in the model's metres; 0 is its border. `noise2(vec2)` helps. */
  cover: string;
  /** GLSL that works on `diffuseColor` before the blood lies on it. */
  steel?: string;
  /** An attribute of three numbers that becomes `vModel` instead of the place in the mesh. */
  from?: string;
}

/** Laid over what the material's shader does already. All materials with one key share one program. */
export function bloodied(
  paint: MeshStandardMaterial,
  key: string,
  look: BladeLook,
  { cover, steel = '', from }: Bloodied,
): MeshStandardMaterial {
  return patchedToo(paint, key, (shader) => {
    Object.assign(shader.uniforms, look, BLOOD_U);
    shader.vertexShader = after(
      `${from ? `attribute vec3 ${from};\n` : ''}varying vec3 vModel;\n${shader.vertexShader}`,
      'begin_vertex',
      `vModel = ${from ?? 'position'};`,
    );
    let code = `${BLOOD}\nfloat bloodHere() { return smoothstep(0.0, 0.05, uBlood) * smoothstep(0.0, 0.12, ${cover}); }\n${shader.fragmentShader}`;
    code = after(code, 'color_fragment', `${steel}\n${STAIN}`);
    code = after(
      code,
      'roughnessmap_fragment',
      'roughnessFactor = mix(roughnessFactor, mix(0.12, 0.75, uDry), blood);',
    );
    shader.fragmentShader = after(code, 'metalnessmap_fragment', 'metalnessFactor *= 1.0 - blood;');
  });
}

const STAIN = /* glsl */ `
float blood = uShowBlood ? bloodHere() : 0.0;
vec3 bloodColour = mix(vec3(0.3, 0.012, 0.01), vec3(0.08, 0.022, 0.016), uDry);
diffuseColor.rgb = mix(diffuseColor.rgb, bloodColour, 0.92 * blood);`;

const BLOOD = /* glsl */ `
uniform float uBlood;
uniform float uDry;
uniform bool uShowBlood;
varying vec3 vModel;
${NOISE2}`;
