// pass.ts: a pass over the whole picture. Passes read and write colours as they are seen, so every target gets the numbers
// unchanged; "raw", as one program then serves every target.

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
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { compileSafe } from './compile-safe';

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
