// shader-steps.ts: adds steps of our own to the renderer's shaders.

import type { Material, WebGLProgramParametersWithUniforms } from 'three';

export type Shader = Pick<WebGLProgramParametersWithUniforms, 'uniforms' | 'vertexShader' | 'fragmentShader'>;

/** Follows `step` of the renderer's shader by more code, before all that was added there earlier. */
export function after(code: string, step: string, more: string): string {
  const include = stepOf(code, step);
  return code.replace(include, `${include}\n${more}`);
}

export function before(code: string, step: string, more: string): string {
  const include = stepOf(code, step);
  return code.replace(include, `${more}\n${include}`);
}

function stepOf(code: string, step: string): string {
  const include = `#include <${step}>`;
  if (!code.includes(include)) throw new Error(`The renderer's shader has no step ${step}.`);
  return include;
}

/** Material.clone() leaves out what was added to the shader. */
export function copyPatched<M extends Material>(material: M): M {
  const copy = material.clone();
  copy.onBeforeCompile = material.onBeforeCompile;
  copy.customProgramCacheKey = material.customProgramCacheKey;
  return copy;
}

/** All materials with one key share one program. */
export function patched<M extends Material>(material: M, key: string, patch: (shader: Shader) => void): M {
  material.onBeforeCompile = patch;
  material.customProgramCacheKey = () => key;
  return material;
}
