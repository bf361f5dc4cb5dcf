// blast-look.ts: how the column and the foam of an underwater explosion are drawn.

import { CylinderGeometry, DoubleSide, Mesh, MeshStandardMaterial, ShaderMaterial } from 'three';
import { NOISE2 } from '../../core/shader-noise';
import { daylight } from '../../world/daylight';

interface Fading {
  uAge: { value: number }; // s
  uFade: { value: number }; // 0..1
}

/**
 * Each call makes new objects, so column and foam age and fade independently of each other.
 */
const fading = (): Fading => ({ uAge: { value: 0 }, uFade: { value: 0 } });

/**
 * The uniforms hang on the mesh so that they can be set each frame, even before the material has
 * been compiled.
 */
class Column extends Mesh<CylinderGeometry, MeshStandardMaterial> {
  readonly uniforms = fading();
}

/** 1 m high and wide at the foot; it heaves in lumps, and its top flares out. */
export function createColumn(): Column {
  const material = new MeshStandardMaterial({
    color: 0xf1f7f8,
    roughness: 0.35,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true,
  });
  // An open tube whose foot is moved to y = 0, so that scaling it in y makes it grow upwards from
  // the water.
  const column = new Column(new CylinderGeometry(0.55, 1, 1, 28, 12, true).translate(0, 0.5, 0), material);
  // Programs are shared by this key, so it must differ from that of any material patched in
  // another way.
  material.customProgramCacheKey = () => 'water-column-v1';
  material.onBeforeCompile = (shader) => {
    // Passes on the same value objects, not copies: what is written to the mesh's uniforms reaches
    // the shader.
    Object.assign(shader.uniforms, column.uniforms);
    // The flare grows with the square of the height and is complete after 2/3 s. Without the bumps
    // the top then has a radius of 0.55 * 1.9 = 1.05, while the foot keeps 1.
    shader.vertexShader = shader.vertexShader
      .replace('void main() {', 'uniform float uAge;\nvarying vec2 vOn;\nvoid main() {')
      .replace(
        '#include <begin_vertex>',
        `#include <begin_vertex>
        vOn = uv;
        float a = atan(position.z, position.x);
        float y = position.y;
        float bump = sin(7.0 * a + 9.0 * y - 11.0 * uAge) * sin(3.0 * a - 5.0 * y + 6.0 * uAge);
        transformed.xz *= 1.0 + 0.18 * bump + 0.9 * y * y * min(1.0, 1.5 * uAge);`,
      );
    // The alpha is replaced, not multiplied, so the material's opacity has no effect here. It runs
    // from 0.35 to 0.9 with the streaks, fades to nothing over the upper 45 % and scales with
    // uFade.
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', 'uniform float uAge;\nuniform float uFade;\nvarying vec2 vOn;\nvoid main() {')
      .replace(
        '#include <color_fragment>',
        `#include <color_fragment>
        float streak = sin(80.0 * vOn.x + 2.0 * sin(9.0 * vOn.y)) * sin(37.0 * vOn.x - 14.0 * vOn.y + 3.0 * uAge);
        diffuseColor.rgb *= 0.85 + 0.25 * streak;
        diffuseColor.a = (0.35 + 0.55 * smoothstep(-0.6, 0.9, streak)) * (1.0 - smoothstep(0.55, 1.0, vOn.y)) * uFade;`,
      );
  };
  return column;
}

/** White lace, dense in the middle and ragged at the edge. */
export const createFoamMaterial = (): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: { ...fading(), daylight },
    transparent: true,
    depthWrite: false,
    vertexShader: /* glsl */ `
varying vec2 vOn;
void main() {
  vOn = position.xz;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`,
    fragmentShader: /* glsl */ `
uniform float uAge;
uniform float uFade;
uniform float daylight;
varying vec2 vOn;
${NOISE2}

void main() {
  vec2 q = 6.0 * vOn;
  float n = 0.6 * noise2(q + 0.15 * uAge) + 0.3 * noise2(2.7 * q - 0.1 * uAge) + 0.1 * noise2(7.0 * q);
  float lace = smoothstep(0.42, 0.62, n) * (1.0 - smoothstep(0.55, 1.0, length(vOn) + 0.5 * (n - 0.5)));
  gl_FragColor = vec4(daylight * vec3(0.905, 0.965, 0.965), lace * uFade);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`,
  });
