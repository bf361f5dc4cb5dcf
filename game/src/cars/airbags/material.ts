// material.ts: the fabric of an airbag: it goes limp, and burns with the car.

import { DoubleSide, type IUniform, type Matrix4, MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';
import { CHAR_GLSL, type CharUniforms } from '../charring';

const CHARS = 1.8; // x as much as the paint
const GLOWS = 0.3; // of its own colour, as a cabin does

/** `place`: the mesh's own matrix, which must stay the same record. `def`: 0 full .. 1 limp. */
export function airbagMaterial(
  charU: CharUniforms,
  place: Matrix4,
  def: IUniform<number>,
): MeshStandardMaterial {
  const fabric = new MeshStandardMaterial({ vertexColors: true, roughness: 0.92, side: DoubleSide });
  return patched(fabric, 'airbag', (shader) => {
    Object.assign(shader.uniforms, charU, { uBagM: { value: place }, uDef: def });
    let code = after(
      shader.vertexShader,
      'common',
      `attribute vec3 aDef;
      attribute vec3 aDefN;
      uniform mat4 uBagM;
      uniform float uDef;
      varying vec3 vCharAt;`,
    );
    code = after(code, 'beginnormal_vertex', 'objectNormal = normalize(mix(objectNormal, aDefN, uDef));');
    shader.vertexShader = after(
      code,
      'begin_vertex',
      'transformed = mix(transformed, aDef, uDef);\nvCharAt = (uBagM * vec4(transformed, 1.0)).xyz;',
    );
    code = after(shader.fragmentShader, 'common', `varying vec3 vCharAt;\n${CHAR_GLSL}`);
    code = after(
      code,
      'color_fragment',
      `float charK = carChar(vCharAt, min(1.0, uChar * ${CHARS}), diffuseColor.rgb);`,
    );
    code = after(code, 'roughnessmap_fragment', 'roughnessFactor = mix(roughnessFactor, 1.0, charK);');
    shader.fragmentShader = after(
      code,
      'emissivemap_fragment',
      `totalEmissiveRadiance += ${GLOWS} * diffuseColor.rgb;`,
    );
  });
}
