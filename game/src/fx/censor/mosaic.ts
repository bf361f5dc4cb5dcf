// mosaic.ts: squares that face the camera and show the picture behind them in coarse blocks. They are drawn after the
// world, against its depth: what hides a wound hides its square.

import {
  type Camera,
  EqualStencilFunc,
  FramebufferTexture,
  GLSL3,
  HalfFloatType,
  RawShaderMaterial,
  Vector2,
  Vector4,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { compileSafe } from '../compile-safe';
import { InstancedPass } from '../paint/passes';

const MOST = 160;
const ROWS = 48; // blocks from the bottom to the top of the screen
const LEAST = 8; // px, side of a block
const KEPT = 2; // copies: the screen and an optic's picture take turns every frame

/** One copy for each kind of target. */
interface Copy {
  texture: FramebufferTexture;
  width: number;
  height: number;
  float: boolean;
}

const screen = new Vector2();
const view = new Vector4();

export class Mosaic {
  readonly squares = new InstancedPass(createMaterial(), ['aPlace'], MOST);
  private readonly copies: Copy[] = []; // the last one used comes last

  clear(): void {
    this.squares.n = 0;
  }

  /** Hides a ball of the radius r around a world point, m. */
  cover(x: number, y: number, z: number, r: number): void {
    const { squares } = this;
    if (squares.full) return;
    const { data } = squares;
    const o = squares.next();
    data[o] = x;
    data[o + 1] = y;
    data[o + 2] = z;
    data[o + 3] = r;
  }

  draw(renderer: WebGLRenderer, camera: Camera, stencil: number): void {
    const { squares } = this;
    if (squares.n === 0) return;
    const { material } = squares;
    const { uScreen, uSize, uEdge, uBlock } = material.uniforms;
    const { texture, width, height } = this.copyOf(renderer);
    renderer.copyFramebufferToTexture(texture);
    uScreen.value = texture;
    uSize.value.set(width, height);
    renderer.getCurrentViewport(view);
    uEdge.value.set(view.x + view.z, view.y + view.w);
    uBlock.value = Math.max(LEAST, Math.round(Math.max(height, screen.y) / ROWS)); // as coarse in a small picture

    material.stencilWrite = stencil > 0;
    material.stencilFunc = EqualStencilFunc;
    material.stencilRef = stencil;
    const { autoClear } = renderer;
    const { mask } = camera.layers;
    renderer.autoClear = false;
    camera.layers.enableAll();
    try {
      squares.draw(renderer, camera);
    } finally {
      camera.layers.mask = mask;
      renderer.autoClear = autoClear;
    }
  }

  /** Its own scene, as play will draw it. */
  compile(renderer: WebGLRenderer, camera: Camera): Promise<unknown> {
    return compileSafe(renderer, this.squares.scene, camera);
  }

  /** A texture of the size and kind of what is being drawn into. */
  private copyOf(renderer: WebGLRenderer): Copy {
    const { copies } = this;
    renderer.getDrawingBufferSize(screen);
    const target: WebGLRenderTarget | null = renderer.getRenderTarget();
    const { width, height } = target ?? { width: screen.x, height: screen.y };
    const float = target?.texture.type === HalfFloatType;
    const i = copies.findIndex((c) => c.width === width && c.height === height && c.float === float);
    const copy = i < 0 ? { texture: createTexture(width, height, float), width, height, float } : copies[i];
    if (i >= 0) copies.splice(i, 1);
    else if (copies.length === KEPT) copies.shift()?.texture.dispose();
    copies.push(copy);
    return copy;
  }
}

function createTexture(width: number, height: number, float: boolean): FramebufferTexture {
  const texture = new FramebufferTexture(width, height); // which takes the nearest pixel
  if (float) texture.type = HalfFloatType; // or the copy is refused
  return texture;
}

/** The copy holds finished colours, so they are written as they are; "raw", one program serves every target. */
const createMaterial = () =>
  new RawShaderMaterial({
    glslVersion: GLSL3,
    uniforms: {
      uScreen: { value: null },
      uSize: { value: new Vector2(1, 1) }, // px, of the copy
      uEdge: { value: new Vector2(1, 1) }, // px, where the picture in it ends
      uBlock: { value: 12 }, // px
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    depthWrite: false,
    toneMapped: false,
  });

// Nearer by its radius: on a round body half of the square would lie under the skin. But never behind the camera.
const VERTEX = `
uniform mat4 modelViewMatrix;
uniform mat4 projectionMatrix;
in vec3 position;
in vec4 aPlace; // centre, radius
void main() {
  vec4 view = modelViewMatrix * vec4(aPlace.xyz, 1.0);
  view.xy += aPlace.w * position.xy;
  view.z = min(view.z + aPlace.w, 0.5 * view.z);
  gl_Position = projectionMatrix * view;
}`;

const FRAGMENT = `
precision highp float;
uniform sampler2D uScreen;
uniform vec2 uSize;
uniform vec2 uEdge;
uniform float uBlock;
out vec4 colour;
void main() {
  vec2 middle = (floor(gl_FragCoord.xy / uBlock) + 0.5) * uBlock;
  colour = vec4(texture(uScreen, min(middle, uEdge - 0.5) / uSize).rgb, 1.0);
}`;
