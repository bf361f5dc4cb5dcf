// shader.ts: turns the doors of a car in its vertex shader: they are part of the body's mesh.

import { Matrix4 } from 'three';
import { after, type Shader } from '../../core/shader-steps';
import { MAX_DOORS } from '../specs/doors';

export interface DoorUniforms {
  readonly uDoor: { readonly value: Matrix4[] }; // from the shut door to where it is; door id - 1
}

export const shutDoors = (): DoorUniforms => ({
  uDoor: { value: Array.from({ length: MAX_DOORS }, () => new Matrix4()) },
});

/** Of a body, its shadow and its cabin. `vOutside`: 0 in the cabin .. 1 on a door that has swung out of it. */
export function doorVS(shader: Shader, doorU: DoorUniforms): void {
  Object.assign(shader.uniforms, doorU);
  let code = after(
    shader.vertexShader,
    'common',
    `attribute float aDoor;\nuniform mat4 uDoor[${MAX_DOORS}];\nvarying float vOutside;`,
  );
  if (code.includes('#include <beginnormal_vertex>')) {
    code = after(
      code,
      'beginnormal_vertex',
      'if (aDoor > 0.5) objectNormal = mat3(uDoor[int(aDoor - 0.5)]) * objectNormal;',
    );
  }
  shader.vertexShader = after(
    code,
    'begin_vertex',
    `vOutside = 0.0;
    if (aDoor > 0.5) {
      transformed = (uDoor[int(aDoor - 0.5)] * vec4(transformed, 1.0)).xyz;
      vOutside = smoothstep(0.1, 0.5, distance(transformed, position));
    }`,
  );
}
