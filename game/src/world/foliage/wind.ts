// wind.ts: how leaves look and move: whole crowns rock slowly, each leaf flutters, and shadows follow.

import {
  DoubleSide,
  type IUniform,
  type Material,
  MeshDepthMaterial,
  MeshLambertMaterial,
  ShaderChunk,
} from 'three';
import { after, patched, type Shader } from '../../core/shader-steps';
import { leafPicture, SIZE } from './atlas';

const CUT = 0.45; // of the alpha: what has less is air

/** `clock`: s of the wind. Leaves lie many deep before each other, and what hardly gleams is lit at half the price. */
export function leafMaterial(clock: IUniform<number>): MeshLambertMaterial {
  const material = new MeshLambertMaterial({
    map: leafPicture(),
    vertexColors: true,
    alphaTest: CUT,
    side: DoubleSide,
  });
  return blown(material, 'foliage-v1', clock, (shader) => {
    // Normals point out of the crown: turned round on the far faces, half of all leaves would be black
    const outward = ShaderChunk.normal_fragment_begin.replace('gl_FrontFacing ? 1.0 : - 1.0', '1.0');
    const code = after(
      after(shader.fragmentShader, 'color_fragment', MUTED),
      'lights_fragment_end',
      SHINES_THROUGH,
    );
    shader.fragmentShader = code.replace('#include <normal_fragment_begin>', outward);
  });
}

export function leafShadow(clock: IUniform<number>): MeshDepthMaterial {
  const material = new MeshDepthMaterial({ map: leafPicture(), alphaTest: CUT, side: DoubleSide });
  return blown(material, 'foliage-depth-v1', clock, () => {});
}

function blown<M extends Material>(
  material: M,
  key: string,
  clock: IUniform<number>,
  more: (shader: Shader) => void,
): M {
  return patched(material, key, (shader) => {
    shader.uniforms.uWind = clock;
    shader.vertexShader = after(after(shader.vertexShader, 'common', PARS), 'begin_vertex', SWAY);
    shader.fragmentShader = after(shader.fragmentShader, 'map_fragment', CUT_OUT);
    more(shader);
  });
}

const PARS = /* glsl */ `
attribute float aSway;
uniform float uWind; // s`;

const SWAY = /* glsl */ `
{
  vec3 at = (modelMatrix * vec4(transformed, 1.0)).xyz;
  float phase = 0.37 * at.x + 0.23 * at.z;
  float slow = 0.6 * sin(0.9 * uWind + phase) + 0.4 * sin(1.7 * uWind + 1.9 * phase);
  float fast = 0.25 * sin(6.3 * uWind + 3.1 * at.y + 2.3 * at.x);
  transformed += aSway * vec3(0.045 * slow + 0.012 * fast, 0.008 * fast, 0.03 * slow - 0.01 * fast);
}`;

// The picture holds colour times alpha. From afar it blends leaves with the air between them: so that crowns don't thin
// out there, less alpha is enough.
const CUT_OUT = /* glsl */ `
#ifdef USE_MAP
{
  vec2 texel = vMapUv * vec2(${SIZE.w}.0, ${SIZE.h}.0);
  float blend = 0.5 * log2(max(dot(dFdx(texel), dFdx(texel)), dot(dFdy(texel), dFdy(texel)))); // halvings
  diffuseColor.rgb /= max(sampledDiffuseColor.a, 0.02);
  diffuseColor.a *= 1.0 + 0.25 * max(0.0, blend);
}
#endif`;

// A green picture in a green tint would be as green as a bottle.
const MUTED = /* glsl */ `
{
  float grey = dot(diffuseColor.rgb, vec3(0.21, 0.72, 0.07));
  diffuseColor.rgb = mix(diffuseColor.rgb, grey * vec3(1.15, 1.0, 0.5), 0.4);
}`;

// The sun shines through leaves, a little yellower: without it the crown's far side and its inside were black.
const SHINES_THROUGH = /* glsl */ `
#if NUM_DIR_LIGHTS > 0
  vec3 through = 0.35 * vec3(1.4, 1.1, 1.0) * diffuseColor.rgb;
  reflectedLight.indirectDiffuse += RECIPROCAL_PI * through * directionalLights[0].color;
#endif`;
