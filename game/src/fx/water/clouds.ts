// clouds.ts: blood and stirred-up silt in the water: wisps that billow, drift and fade.

import {
  DynamicDrawUsage,
  IcosahedronGeometry,
  InstancedBufferAttribute,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { clamp, FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { NOISE3 } from '../../core/shader-noise';
import { BLOOD_U } from '../../core/shown-blood';
import type { Pool } from '../../world/course';
import { daylight } from '../../world/daylight';
import { WATER_U } from '../../world/water/underwater';
import type { World } from '../../world/world';
import { show, swarm } from './swarm';

export const MAXCLOUD = 160;
const FEEDS = 0.6; // s in which a wound goes on filling the same cloud
const BLOOD_LIFE = 80; // s
const SILT_LIFE = 18; // s
const CURRENT = { x: 0.025, z: 0.012 }; // m/s
const YOUNG = 4; // s: from then on a cloud grows and drifts so slowly ...
const WAITS = 0.04; // s ... that it moves by a millimetre or two in this time, and needn't in every frame

export interface Cloud {
  silt: boolean;
  x: number; // m
  y: number;
  z: number;
  r: number;
  vol: number; // ml of blood; of silt how hard it was struck up, 0..1
  age: number; // s
  waits: number; // s since it last moved
  vx: number; // m/s
  vy: number;
  vz: number;
  seed: number; // 0..1
  yaw: number; // rad
  sx: number; // x, longer one way than the other
}

export class Clouds {
  readonly list: Cloud[] = []; // oldest first
  private shifted = false; // some have other places in the list than they are drawn at
  private readonly look = new InstancedBufferAttribute(new Float32Array(3 * MAXCLOUD), 3); // density, silt, seed
  readonly mesh = swarm(
    new IcosahedronGeometry(1, 2).setAttribute('aLook', this.look.setUsage(DynamicDrawUsage)),
    createMaterial(),
    MAXCLOUD,
  );

  constructor() {
    this.mesh.renderOrder = 3;
  }

  /** A wound that keeps bleeding on the spot makes a chain of clouds, one that moves a trail. */
  blood(x: number, y: number, z: number, vol: number, level: number): void {
    for (const c of this.list) {
      if (c.silt || c.age >= FEEDS) continue;
      if (Math.abs(c.x - x) + Math.abs(c.y - y) + Math.abs(c.z - z) >= 0.8 * c.r + 0.04) continue;
      c.vol += vol;
      return;
    }
    this.makeRoom(1, false);
    const a = uniform(0, 2 * Math.PI);
    const v = uniform(0.05, 0.13);
    this.list.push({
      silt: false,
      x,
      y: Math.min(y, level - 0.02),
      z,
      r: 0.03 + 0.012 * Math.cbrt(vol),
      vol,
      age: 0,
      waits: FRACTION,
      vx: v * Math.cos(a),
      vy: uniform(-0.02, 0.03),
      vz: v * Math.sin(a),
      seed: Math.random(),
      yaw: a,
      sx: uniform(0.8, 1.4),
    });
  }

  /** `k` 0..1: how hard something struck the bottom. */
  silt(x: number, y: number, z: number, k: number): void {
    const v = 0.05 + 0.1 * k;
    const n = k > 0.5 ? 2 : 1;
    this.makeRoom(n, true);
    for (let j = 0; j < n; j++) {
      const a = uniform(0, 2 * Math.PI);
      const vx = v * j * Math.cos(a); // the first stays where it rose
      const vz = v * j * Math.sin(a);
      this.list.push({
        silt: true,
        x: x + 0.15 * j * Math.cos(a),
        y: y + 0.08,
        z: z + 0.15 * j * Math.sin(a),
        r: 0.18 + 0.25 * k,
        vol: k,
        age: 0,
        waits: FRACTION,
        vx,
        vy: 0,
        vz,
        seed: 0.37,
        yaw: 0,
        sx: 1,
      });
    }
  }

  update(dt: number, world: World): void {
    const { list, mesh, look } = this;
    for (let i = list.length - 1; i >= 0; i--) {
      const c = list[i];
      c.age += dt;
      c.waits += dt;
      if (c.age > (c.silt ? SILT_LIFE : BLOOD_LIFE)) this.remove(i);
      else if (c.age < YOUNG || c.waits > WAITS) {
        if (c.silt) settle(c, c.waits);
        else billow(c, c.waits, world.pool);
        c.waits = 0;
        this.write(i, c);
      }
    }
    if (this.shifted) for (let i = 0; i < list.length; i++) this.write(i, list[i]);
    this.shifted = false;
    show(mesh, list.length, world.scene);
    look.needsUpdate = list.length > 0;
  }

  clear(): void {
    this.list.length = this.mesh.count = 0;
  }

  /** The oldest of its kind goes, the oldest of all where there is none. */
  private makeRoom(n: number, silt: boolean): void {
    while (this.list.length + n > MAXCLOUD) {
      const i = this.list.findIndex((c) => c.silt === silt);
      this.remove(Math.max(0, i));
    }
  }

  private remove(i: number): void {
    this.list.splice(i, 1);
    this.shifted = true;
  }

  private write(i: number, c: Cloud): void {
    const m = this.mesh.instanceMatrix.array;
    const { r, age, vol } = c;
    const long = c.silt ? r : r * c.sx;
    const broad = c.silt ? r : r / c.sx;
    const high = c.silt ? 0.75 * r : r * (0.65 + Math.min(0.4, -20 * c.vy)); // taller while it sinks
    const cos = Math.cos(c.yaw);
    const sin = Math.sin(c.yaw);
    const j = 16 * i;
    m[j] = long * cos;
    m[j + 2] = -long * sin;
    m[j + 5] = high;
    m[j + 8] = broad * sin;
    m[j + 10] = broad * cos;
    m[j + 12] = c.x;
    m[j + 13] = c.y;
    m[j + 14] = c.z;
    const density = c.silt
      ? (0.35 + 0.35 * vol) * Math.min(1, 4 * age) * Math.exp(-age / 5)
      : Math.min(0.5, (0.0015 * vol) / (8 * r ** 3 + 0.004)) *
        Math.min(1, 5 * age) *
        Math.exp(-Math.max(0, age - 30) / 18);
    const data = this.look.array;
    data[3 * i] = density;
    data[3 * i + 1] = c.silt ? 1 : 0;
    data[3 * i + 2] = c.seed;
  }
}

function settle(c: Cloud, dt: number): void {
  c.r += (dt * (0.05 + 0.25 * c.vol)) / (1 + 0.8 * c.age);
  c.y += (0.03 * dt) / (1 + c.age);
  c.x += c.vx * dt;
  c.z += c.vz * dt;
  const keep = 1 - Math.min(1, 0.6 * dt);
  c.vx *= keep;
  c.vz *= keep;
}

/** Sinks a little, and spreads along the bottom instead of into it. */
function billow(c: Cloud, dt: number, pool: Pool): void {
  const { value: t } = WATER_U.uWaterT;
  c.r += (dt * (0.07 + 0.025 * Math.cbrt(c.vol))) / Math.sqrt(1 + 1.5 * c.age);
  const keep = Math.exp(-0.8 * dt);
  c.vx *= keep;
  c.vy = c.vy * keep - 0.004 * (1 - keep);
  c.vz *= keep;
  c.x += (c.vx + CURRENT.x + 0.012 * Math.sin(0.31 * t + 20 * c.seed)) * dt;
  c.y = clamp(c.y + c.vy * dt, pool.floor + 0.4 * c.r, pool.water - 0.3 * c.r);
  c.z += (c.vz + CURRENT.z + 0.012 * Math.cos(0.27 * t + 13 * c.seed)) * dt;
  c.yaw += 0.05 * (c.seed - 0.5) * dt;
}

function createMaterial(): ShaderMaterial {
  const { uWaterT, uWaterY } = WATER_U;
  return new ShaderMaterial({
    uniforms: { ...UniformsUtils.clone(UniformsLib.fog), uWaterT, uWaterY, daylight, ...BLOOD_U },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    fog: true,
  });
}

const VERTEX = /* glsl */ `
attribute vec3 aLook;
varying vec3 vLook;
varying vec3 vLocal;
varying vec3 vN;
varying vec3 vEye;
varying float vY;
#include <fog_pars_vertex>

void main() {
  vLook = aLook;
  vLocal = position;
  vec4 at = modelMatrix * instanceMatrix * vec4(position, 1.0);
  vY = at.y;
  vec4 mvPosition = viewMatrix * at;
  gl_Position = projectionMatrix * mvPosition;
  // A stretched ball leans less where it is long
  mat3 m = mat3(instanceMatrix);
  vec3 n = m * (normal / vec3(dot(m[0], m[0]), dot(m[1], m[1]), dot(m[2], m[2])));
  vN = mat3(viewMatrix) * n;
  vEye = -mvPosition.xyz;
  #include <fog_vertex>
}`;

// Torn wisps, not a ball: dense in the middle of the outline and gone at its rim.
const FRAGMENT = /* glsl */ `
uniform float uWaterT;
uniform float uWaterY;
uniform float daylight;
uniform bool uShowBlood;
varying vec3 vLook;
varying vec3 vLocal;
varying vec3 vN;
varying vec3 vEye;
varying float vY;
#include <fog_pars_fragment>
${NOISE3}

void main() {
  if (!uShowBlood && vLook.y < 0.5) discard;
  float density = vLook.x;
  float seed = vLook.z;
  float edge = pow(abs(dot(normalize(vN), normalize(vEye))), 1.3);
  vec3 q = 1.7 * vLocal + vec3(37.0 * seed, 11.0 * seed, 0.07 * uWaterT);
  float n = 0.62 * noise3(q) + 0.38 * noise3(2.3 * q + vec3(0.0, 0.11 * uWaterT, 0.0));
  float wisp = smoothstep(0.28, 0.78, n * (0.55 + 0.6 * edge));
  float deep = max(0.0, uWaterY - vY);
  vec3 blood = mix(vec3(0.38, 0.13, 0.10), vec3(0.27, 0.03, 0.025),
    smoothstep(0.2, 0.8, clamp(1.6 * density, 0.0, 1.0)));
  blood *= exp(-deep * vec3(0.32, 0.09, 0.08));
  gl_FragColor = vec4(daylight * mix(blood, vec3(0.33, 0.30, 0.23), vLook.y), edge * wisp * density * 1.6);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;
