// reversing-camera.ts: what lies behind an electric car, shown on its screen while it reverses, with lines that bend the
// way it will go.

import {
  Matrix4,
  Mesh,
  PerspectiveCamera,
  PlaneGeometry,
  type Scene,
  ShaderMaterial,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { drawSecondView } from '../../fx/second-view';
import { screenTarget } from '../../world/screen-target';
import type { Car } from '../car';
import { HIGH, WIDE } from './screen';

const SIZE = { width: 320, height: 200 }; // px
const ANGLE = 105; // degrees, upwards
const FAR = 90; // m
const DOWN = 0.49; // rad
const BEHIND = 0.02; // m: from within, it would see its own boot
/** Of a layer that shows nothing: hidden, its program would be missing when it is needed. */
export const FOLDED = 1e-4;

const place = new Matrix4();

export class ReversingCamera {
  readonly panel = new Mesh(new PlaneGeometry(WIDE, HIGH), cameraMaterial());
  private readonly eye = new PerspectiveCamera(ANGLE, SIZE.width / SIZE.height, 0.05, FAR);
  private target: WebGLRenderTarget | null = null;
  private frame = 0;

  constructor(private readonly car: Car) {
    this.show(false);
  }

  show(on: boolean): void {
    this.panel.scale.setScalar(on ? 1 : FOLDED);
  }

  /** -1..1, to the left. */
  steer(k: number): void {
    this.panel.material.uniforms.uSteer.value = k;
  }

  /** Every other time. `screen` must not be seen in it, since it shows it. */
  render(renderer: WebGLRenderer, scene: Scene, screen: Mesh): void {
    if (this.frame++ % 2 === 1) return;
    const { car, eye, panel } = this;
    const { camera, censor } = car.game;
    car.body.updateWorldMatrix(true, false);
    // A camera looks along its -Z, and so backwards, when it is turned like the car
    place.makeRotationX(-DOWN).setPosition(0, 1, -BEHIND - car.spec.len / 2);
    place.premultiply(car.body.matrixWorld).decompose(eye.position, eye.quaternion, eye.scale);
    eye.layers.mask = camera.layers.mask;
    this.target ??= screenTarget(renderer, SIZE);
    panel.material.uniforms.uTex.value = this.target.texture;
    panel.visible = screen.visible = false;
    try {
      drawSecondView(renderer, scene, eye, this.target, censor);
    } finally {
      panel.visible = screen.visible = true;
    }
  }
}

function cameraMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: { uTex: { value: null }, uSteer: { value: 0 } },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    toneMapped: false,
  });
}

const VERTEX = `
varying vec2 vUv;

void main() {
  vUv = uv;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

const FRAGMENT = `
varying vec2 vUv;
uniform sampler2D uTex;
uniform float uSteer;

const float TOP = 0.62; // of the picture's height, where the lines end

// From the middle to either line, at a height v
float apart(float v) { return 0.36 - 0.27 * v / TOP; }
float bend(float v) { return -uSteer * v * v * 0.55; }

float guides(vec2 p) {
  if (p.y >= TOP) return 0.0;
  float x = p.x - 0.5 - bend(p.y);
  float k = 1.0 - smoothstep(0.0035, 0.007, abs(abs(x) - apart(p.y)));
  for (int i = 0; i < 3; i++) {
    float v = 0.1 + 0.2 * float(i);
    if (abs(p.y - v) >= 0.005) continue;
    float inwards = apart(v) - abs(p.x - 0.5 - bend(v));
    if (inwards >= 0.0 && inwards <= 0.06) k = 1.0;
  }
  return k;
}

void main() {
  vec3 seen = texture2D(uTex, vec2(1.0 - vUv.x, vUv.y)).rgb; // as in a mirror
  vec3 line = vUv.y < 0.2 ? vec3(0.85, 0.1, 0.1) : vUv.y < 0.42 ? vec3(0.95, 0.75, 0.1) : vec3(0.2, 0.85, 0.3);
  seen = mix(seen, line, 0.9 * guides(vUv));
  vec2 d = vUv - 0.5;
  seen *= 1.0 - 0.9 * dot(d, d);
  gl_FragColor = linearToOutputTexel(sRGBTransferEOTF(vec4(seen, 1.0)));
}`;
