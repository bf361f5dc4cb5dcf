// sky-dome.ts: the world outside the airliner: sky, clouds and ground on one sphere around the camera. Every pixel asks
// where its line of sight meets the ground and the clouds, so height, turns and speed need no geometry. It is drawn after
// all that is opaque: only what is seen through glass and holes costs anything.

import {
  BackSide,
  type IUniform,
  Matrix3,
  Mesh,
  ShaderMaterial,
  SphereGeometry,
  Vector2,
  Vector3,
} from 'three';
import { NOISE2 } from '../../../core/shader-noise';

const RADIUS = 150; // m
const AFTER_ALL = 50; // in the order of drawing

export interface SkyUniforms extends Record<string, IUniform> {
  uAtt: IUniform<Matrix3>; // from the cabin to the ground
  uAlt: IUniform<number>; // m, of the eye
  uOff: IUniform<Vector2>; // m over the ground
  uCloudOff: IUniform<Vector2>; // m over the clouds
  uCloudAlt: IUniform<number>; // m
  uSun: IUniform<Vector3>; // direction over the ground
  uSmoke: IUniform<number>; // 0..1, mist in the cabin
  uDay: IUniform<number>; // 1, and less at night
}

export interface SkyDome {
  mesh: Mesh<SphereGeometry, ShaderMaterial>; // its owner keeps it around the camera
  u: SkyUniforms;
}

export function skyDome(): SkyDome {
  const u: SkyUniforms = {
    uAtt: { value: new Matrix3() },
    uAlt: { value: 10600 },
    uOff: { value: new Vector2() },
    uCloudOff: { value: new Vector2() },
    uCloudAlt: { value: 2600 },
    uSun: { value: new Vector3(0.4, 0.55, 0.3).normalize() },
    uSmoke: { value: 0 },
    uDay: { value: 1 },
  };
  const material = new ShaderMaterial({
    uniforms: u,
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    side: BackSide,
    depthWrite: false,
    fog: false,
  });
  const mesh = new Mesh(new SphereGeometry(RADIUS, 32, 20), material);
  mesh.frustumCulled = false;
  mesh.renderOrder = AFTER_ALL;
  return { mesh, u };
}

const VERTEX = /* glsl */ `
varying vec3 vWay;

void main() {
  vWay = position;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

const FRAGMENT = /* glsl */ `
uniform mat3 uAtt;
uniform float uAlt;
uniform vec2 uOff;
uniform vec2 uCloudOff;
uniform float uCloudAlt;
uniform vec3 uSun;
uniform float uSmoke;
uniform float uDay;
varying vec3 vWay;
${NOISE2}

const vec3 HORIZON = vec3(0.68, 0.79, 0.9);

float fbm(vec2 p) {
  float sum = 0.0;
  float amplitude = 0.5;
  for (int i = 0; i < 5; i++) {
    sum += amplitude * noise2(p);
    p = 2.03 * p + 17.1;
    amplitude *= 0.5;
  }
  return sum;
}

vec3 sky(vec3 d) {
  vec3 zenith = mix(vec3(0.3, 0.5, 0.78), 0.8 * vec3(0.13, 0.3, 0.62), clamp(uAlt / 11000.0, 0.0, 1.0));
  float toSun = max(dot(d, uSun), 0.0);
  vec3 glow = vec3(1.0, 0.95, 0.85) * (6.0 * pow(toSun, 900.0) + 0.18 * pow(toSun, 12.0));
  return mix(HORIZON, zenith, pow(clamp(d.y, 0.0, 1.0), 0.45)) + glow;
}

vec3 field(float r) {
  if (r < 0.3) return vec3(0.32, 0.42, 0.22);
  if (r < 0.55) return vec3(0.45, 0.47, 0.27);
  if (r < 0.75) return vec3(0.38, 0.33, 0.24);
  return vec3(0.27, 0.36, 0.2);
}

/** At p m on the ground, t m away. */
vec3 ground(vec2 p, float t) {
  vec3 c = field(hash2(floor(p / 420.0)));
  c = mix(c, vec3(0.16, 0.25, 0.14), smoothstep(0.55, 0.68, fbm(p / 2600.0))); // forest
  vec3 roofs = vec3(0.5, 0.5, 0.49) * (0.8 + 0.3 * hash2(floor(p / 60.0)));
  c = mix(c, roofs, smoothstep(0.66, 0.72, fbm(p / 5200.0 + 9.0)));
  float bank = abs(fbm(p / 9000.0 + 3.0) - 0.5);
  c = mix(c, vec3(0.2, 0.3, 0.38), 1.0 - smoothstep(0.004, 0.012, bank)); // rivers
  float near = 1.0 - smoothstep(800.0, 6000.0, t);
  return c * (1.0 + 0.25 * near * (noise2(p / 14.0) - 0.5));
}

vec3 withClouds(vec3 below, vec3 d, float drop) {
  float t = (uAlt - uCloudAlt) / drop;
  vec2 p = uCloudOff + t * d.xz;
  float density = 0.7 * fbm(p / 3400.0) + 0.3 * fbm(p / 900.0);
  float cover = smoothstep(0.5, 0.68, density) * (1.0 - smoothstep(60000.0, 160000.0, t));
  vec3 cloud = vec3(0.96, 0.97, 0.99) * (0.85 + 0.15 * smoothstep(0.55, 0.8, density));
  return mix(below, cloud, 0.92 * cover);
}

vec3 earth(vec3 d) {
  float drop = max(-d.y, 0.0001);
  float t = uAlt / drop;
  float haze = 1.0 - exp(-t / (14000.0 + 1.5 * uAlt));
  vec3 c = mix(ground(uOff + t * d.xz, t), 0.95 * HORIZON, haze);
  if (uAlt > uCloudAlt) c = withClouds(c, d, drop);
  return mix(c, HORIZON, smoothstep(-0.025, 0.0, d.y));
}

void main() {
  vec3 d = normalize(uAtt * vWay);
  vec3 c = d.y < 0.0 ? earth(d) : sky(d);
  gl_FragColor = vec4(uDay * mix(c, vec3(0.85), 0.3 * uSmoke), 1.0);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;
