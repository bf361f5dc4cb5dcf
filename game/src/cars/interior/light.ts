// light.ts: what little daylight finds its way into a cabin.

import type { MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';
import { daylight } from '../../world/daylight';
import { CHAR_GLSL, type CharUniforms } from '../charring';
import { type DoorUniforms, doorVS } from '../doors/shader';
import { CABIN } from '../specs/colours';

const CHARS = 1.3; // x as much as the paint

/** Lets a material glow by a share of its own colour, as `light` has it. Its doors turn, and it burns with the car, where these are given. */
export function cabinLight(
  material: MeshStandardMaterial,
  doorU: DoorUniforms | null = null,
  charU: CharUniforms | null = null,
  light = daylight,
): MeshStandardMaterial {
  const key = `cabin-light${doorU ? '-door' : ''}${charU ? '-char' : ''}`;
  return patched(material, key, (shader) => {
    shader.uniforms.daylight = light;
    if (doorU) doorVS(shader, doorU);
    let code = shader.fragmentShader;
    if (charU) {
      Object.assign(shader.uniforms, charU);
      const vertex = after(shader.vertexShader, 'common', 'varying vec3 vMade;');
      shader.vertexShader = after(vertex, 'begin_vertex', 'vMade = position;');
      code = after(code, 'common', `varying vec3 vMade;\n${CHAR_GLSL}`);
      code = after(code, 'color_fragment', `carChar(vMade, uChar * ${CHARS}, diffuseColor.rgb);`);
    }
    code = after(code, 'common', 'uniform float daylight;');
    shader.fragmentShader = after(
      code,
      'emissivemap_fragment',
      `totalEmissiveRadiance += ${CABIN} * sqrt(daylight) * diffuseColor.rgb;`,
    );
  });
}
