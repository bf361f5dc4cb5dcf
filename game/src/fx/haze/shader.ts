// shader.ts: a disc of hot air that faces the camera and shows what lies behind it a little displaced.

import { GLSL3, RawShaderMaterial, Vector2 } from 'three';

/**
 * The copy holds colours as they are seen, so they are written as they are. "Raw", as one program then serves the screen
 * and every other target.
 */
export const createHazeMaterial = () =>
  new RawShaderMaterial({
    glslVersion: GLSL3,
    uniforms: {
      uCopy: { value: null },
      uSize: { value: new Vector2(1, 1) }, // px, of the copy
      uFlow: { value: 0 }, // s of the rising wave
      uReal: { value: 0 }, // s on the wall's clock
      uHalted: { value: 0 }, // 0..1
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
  });

const VERTEX = `
uniform mat4 modelViewMatrix;
uniform mat4 projectionMatrix;
in vec3 position;
in vec4 aPlace; // centre, radius
in vec4 aLook; // strength, seed
out vec2 vAt;
flat out vec2 vLook;
void main() {
  vAt = position.xy;
  vLook = aLook.xy;
  vec4 view = modelViewMatrix * vec4(aPlace.xyz, 1.0);
  view.xy += aPlace.w * position.xy;
  gl_Position = projectionMatrix * view;
}`;

const FRAGMENT = `
precision highp float;
uniform sampler2D uCopy;
uniform vec2 uSize;
uniform float uFlow;
uniform float uReal;
uniform float uHalted;
in vec2 vAt;
flat in vec2 vLook;
out vec4 colour;

// Rises while the world moves.
vec2 travelling(vec2 f, float seed) {
  return vec2(
    sin(0.11 * f.y - 7.0 * uFlow + seed) + 0.55 * sin(0.071 * f.x + 5.3 * uFlow + 2.1 * seed),
    cos(0.093 * f.x - 6.1 * uFlow + 1.7 * seed) + 0.55 * sin(0.053 * f.y - 8.3 * uFlow));
}

// Breathes in place while it is halted.
vec2 standing(vec2 f, float seed) {
  return 0.3 * sin(2.7 * uReal + 1.3 * seed) * vec2(sin(0.083 * f.y + 3.0 * seed), cos(0.067 * f.x + seed));
}

void main() {
  float d2 = dot(vAt, vAt);
  if (d2 > 1.0) discard;
  float fall = (1.0 - d2) * (1.0 - d2) * (0.75 + 0.25 * clamp(vAt.y + 0.5, 0.0, 1.0));
  float strength = vLook.x;
  float seed = vLook.y;
  vec2 f = gl_FragCoord.xy * 900.0 / uSize.y; // ripples keep their size on the screen at any resolution
  vec2 offset = travelling(f, seed) * (1.0 - uHalted * (0.25 + 0.2 * sin(1.9 * uReal + seed)));
  offset += uHalted * standing(f, seed);
  vec2 at = gl_FragCoord.xy / uSize + 0.0024 * strength * fall * offset;
  colour = vec4(texture(uCopy, at).rgb, smoothstep(0.0, 0.2, fall));
}`;
