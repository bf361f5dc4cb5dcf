// passes.ts: the full-screen passes of the body camera. All of them read and write colours as they are seen, so every
// target gets the numbers unchanged; "raw", as one program then serves every target.

import {
  GLSL3,
  type IUniform,
  Mesh,
  NoBlending,
  OrthographicCamera,
  PlaneGeometry,
  RawShaderMaterial,
  Scene,
  type Texture,
  Vector2,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { compileSafe } from '../compile-safe';

const flat = new OrthographicCamera(-1, 1, 1, -1, 0, 1);
const square = new PlaneGeometry(2, 2);

export class Pass<U extends Record<string, IUniform>> {
  private readonly scene = new Scene();

  constructor(
    readonly uniforms: U,
    fragmentShader: string,
  ) {
    const material = new RawShaderMaterial({
      glslVersion: GLSL3,
      uniforms,
      vertexShader: VERTEX,
      fragmentShader: HEAD + fragmentShader,
      blending: NoBlending,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    });
    const quad = new Mesh(square, material);
    quad.frustumCulled = false;
    this.scene.add(quad);
  }

  /** Without a target on the screen. */
  draw(renderer: WebGLRenderer, target: WebGLRenderTarget | null): void {
    renderer.setRenderTarget(target);
    renderer.render(this.scene, flat);
  }

  compile(renderer: WebGLRenderer): Promise<unknown> {
    return compileSafe(renderer, this.scene, flat);
  }
}

/** A uniform for a picture. */
export const map = (): { value: Texture | null } => ({ value: null });

const VERTEX = `
in vec3 position;
in vec2 uv;
out vec2 vUv;
void main() {
  vUv = uv;
  gl_Position = vec4(position.xy, 0.0, 1.0);
}`;

const HEAD = `
precision highp float;
precision highp sampler2D;
in vec2 vUv;
out vec4 colour;
`;

/** A quarter of the size per side: four taps between texels cover about 4 x 4 of them. */
export const shrinkPass = () =>
  new Pass(
    { uMap: map(), uTexel: { value: new Vector2() } },
    `
uniform sampler2D uMap;
uniform vec2 uTexel;
void main() {
  vec2 o = 1.5 * uTexel;
  colour = 0.25 * (texture(uMap, vUv + o) + texture(uMap, vUv - o)
    + texture(uMap, vUv + vec2(-o.x, o.y)) + texture(uMap, vUv + vec2(o.x, -o.y)));
}`,
  );

/** The brightness that the camera has got used to. Into bright light it takes longer, and is blinded for a moment. */
export const exposurePass = () =>
  new Pass(
    {
      uWorld: map(),
      uBefore: map(),
      uDt: { value: 0 }, // s
      uAnew: { value: true }, // it has got used to this picture already
    },
    `
uniform sampler2D uWorld;
uniform sampler2D uBefore;
uniform float uDt;
uniform bool uAnew;
void main() {
  float sum = 0.0;
  for (int i = 0; i < 64; i++) {
    vec2 cell = (vec2(i % 8, i / 8) + 0.5) / 8.0;
    vec3 seen = pow(texture(uWorld, 0.1 + 0.8 * cell).rgb, vec3(2.2)); // the lens pushes the edges out
    sum += log(dot(seen, vec3(0.2126, 0.7152, 0.0722)) + 0.002);
  }
  float bright = exp(sum / 64.0);
  float before = uAnew ? bright : texture(uBefore, vec2(0.5)).r;
  float rate = bright > before ? 1.1 : 2.4; // 1/s
  colour = vec4(before + (bright - before) * (1.0 - exp(-uDt * rate)), 0.0, 0.0, 1.0);
}`,
  );
