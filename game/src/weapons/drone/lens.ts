// lens.ts: makes what a drone's camera sees look like the picture of a cheap wide lens over a radio link: bent, with
// coloured edges, soft, grainy, and torn where the link is bad.

import { type Camera, type Scene, Vector2, type WebGLRenderer, type WebGLRenderTarget } from 'three';
import { map, Pass } from '../../fx/pass';
import { screenTarget } from '../../world/screen-target';

const SCALE = 0.6; // of the screen's sides: cheaper, and soft
const LEAST = 4; // px
export const WIDE = 0.16; // how much the lens bends
export const TRUE = 0.05; // the bomber's: its marks must lie where the bombs fall

const size = new Vector2();

export class FpvPost {
  k = WIDE;
  private target: WebGLRenderTarget | null = null;
  private readonly pass = new Pass(
    { tScene: map(), uTime: { value: 0 }, uNoise: { value: 0 }, uAspect: { value: 1 }, uK: { value: WIDE } },
    SHADER,
  );

  /** `time`: s; `noise`: 0 for a clear link, 2 for a lost one. `after` draws on the picture before it is bent. */
  render(
    renderer: WebGLRenderer,
    scene: Scene,
    camera: Camera,
    time: number,
    noise: number,
    after: (() => void) | null = null,
  ): void {
    const { uniforms } = this.pass;
    renderer.getDrawingBufferSize(size);
    const target = this.fit(renderer);
    renderer.setRenderTarget(target);
    renderer.clear();
    renderer.render(scene, camera);
    after?.();
    uniforms.tScene.value = target.texture;
    uniforms.uTime.value = time;
    uniforms.uNoise.value = noise;
    uniforms.uAspect.value = size.x / Math.max(1, size.y);
    uniforms.uK.value = this.k;
    this.pass.draw(renderer, null);
  }

  compile(renderer: WebGLRenderer): Promise<unknown> {
    return this.pass.compile(renderer);
  }

  private fit(renderer: WebGLRenderer): WebGLRenderTarget {
    const width = Math.max(LEAST, Math.round(SCALE * size.x));
    const height = Math.max(LEAST, Math.round(SCALE * size.y));
    this.target ??= screenTarget(renderer, { width, height });
    if (this.target.width !== width || this.target.height !== height) this.target.setSize(width, height);
    return this.target;
  }
}

const SHADER = `
uniform sampler2D tScene;
uniform float uTime;
uniform float uNoise;
uniform float uAspect;
uniform float uK;

float hash(vec2 q) {
  vec2 p = fract(q * vec2(123.34, 456.21));
  p += dot(p, p + 45.32);
  return fract(p.x * p.y);
}

// Where the bent picture shows this spot: nearer to the middle, which is magnified by 1 + 1.6 k
vec2 bend(vec2 uv, float k) {
  vec2 c = 2.0 * uv - 1.0;
  c.x *= uAspect;
  c *= (1.0 + k * dot(c, c)) / (1.0 + 1.6 * k);
  c.x /= uAspect;
  return 0.5 * c + 0.5;
}

void main() {
  vec3 rgb = vec3(
    texture(tScene, bend(vUv, 1.03 * uK)).r,
    texture(tScene, bend(vUv, uK)).g,
    texture(tScene, bend(vUv, 0.97 * uK)).b);

  float torn = step(1.0 - 0.25 * uNoise, hash(vec2(floor(240.0 * vUv.y), floor(30.0 * uTime))));
  rgb = mix(rgb, vec3(hash(800.0 * vUv + uTime)), 0.7 * torn);

  float lum = dot(rgb, vec3(0.299, 0.587, 0.114));
  rgb = mix(vec3(lum), rgb, 0.72);
  rgb = 1.12 * (rgb - 0.5) + 0.52;

  vec2 c = (2.0 * vUv - 1.0) * vec2(0.6 * uAspect, 1.0);
  float r = length(c);
  float glare = smoothstep(0.95, 1.3, r) * (0.5 + 0.5 * sin(2.0 * atan(c.y, c.x) + 2.2));
  rgb = mix(rgb, vec3(1.0, 0.97, 0.94), 0.4 * glare);
  rgb *= 1.0 - 0.8 * smoothstep(1.25, 1.6, r);

  float grain = hash(vUv * vec2(1920.0, 1080.0) + 100.0 * fract(7.3 * uTime)) - 0.5;
  rgb += grain * (0.07 + 0.6 * uNoise);
  colour = vec4(clamp(rgb, 0.0, 1.0), 1.0);
}`;
