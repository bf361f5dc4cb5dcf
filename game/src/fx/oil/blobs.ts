// blobs.ts: fuel let go under water: murky blobs that wobble up and join the film.

import {
  DynamicDrawUsage,
  IcosahedronGeometry,
  InstancedBufferAttribute,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { clamp } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Pool } from '../../world/course';
import { daylight } from '../../world/daylight';
import type { World } from '../../world/world';
import { show, swarm, writeBall } from '../water/swarm';

/**
 * Keeps a pool of rising fuel blobs in flat arrays, where one index means the same blob in all of
 * them and the living ones fill the first n slots. What is let go enters through emit, and update
 * moves the blobs, hands those that reach the surface to a callback with their fuel, then writes
 * the rest to the instanced mesh. Removal moves the last blob into the gap, so an index holds no
 * blob for good and must not be kept between frames.
 */
const MAXB = 320;
const WALL = 0.02; // m that they keep from it

export class Blobs {
  n = 0; // alive, in the slots 0 .. n - 1
  readonly pos = new Float32Array(3 * MAXB); // m
  readonly vel = new Float32Array(3 * MAXB); // m/s
  readonly size = new Float32Array(MAXB); // m, radius
  readonly fuel = new Float32Array(MAXB); // l
  readonly phase = new Float32Array(MAXB); // rad
  private readonly murk = new InstancedBufferAttribute(new Float32Array(MAXB), 1); // opacity
  /**
   * The initialiser reads `murk`, so that field has to stay declared above this one.
   */
  readonly mesh = swarm(
    new IcosahedronGeometry(1, 1).setAttribute('aMurk', this.murk.setUsage(DynamicDrawUsage)),
    createMaterial(),
    MAXB,
  );

  constructor() {
    // Below the film's 6, so the blobs are drawn before the film that lies over them.
    this.mesh.renderOrder = 3;
  }

  /** A full pool loses one of them, any. `fuel` in l. */
  emit(x: number, y: number, z: number, vx: number, vy: number, vz: number, fuel: number): void {
    const i = this.n < MAXB ? this.n++ : Math.floor(MAXB * Math.random());
    const o = 3 * i;
    this.pos[o] = x;
    this.pos[o + 1] = y;
    this.pos[o + 2] = z;
    this.vel[o] = vx;
    this.vel[o + 1] = vy;
    this.vel[o + 2] = vz;
    this.size[i] = uniform(0.03, 0.06);
    this.fuel[i] = fuel;
    this.phase[i] = uniform(0, 6.28);
  }

  /** `surface` takes what has risen: place, l, and m of radius. */
  update(
    dt: number,
    pool: Pool,
    world: World,
    surface: (x: number, z: number, fuel: number, r: number) => void,
  ): void {
    const { pos, size, fuel } = this;
    // i stays put after a removal, since the slot then holds the former last blob, which has not
    // risen yet in this frame.
    for (let i = 0; i < this.n; ) {
      this.rise(i, dt, pool);
      const o = 3 * i;
      if (pos[o + 1] < pool.water - 0.4 * size[i]) i++;
      else {
        // Before the removal, which overwrites this slot.
        surface(pos[o], pos[o + 2], fuel[i], 0.12 + size[i]);
        this.remove(i);
      }
    }
    const murk = this.murk.array;
    for (let i = 0; i < this.n; i++) {
      writeBall(this.mesh, i, pos, size[i], 0.8 * size[i]);
      // The fuel stays the same while the blob swells, so it pales: 0.01 l at a radius of 0.05 m
      // gives 0.55 * 0.4 / 1.5 = 0.15, at 0.1 m half of that.
      murk[i] = 0.55 * Math.min(1, (40 * fuel[i]) / (30 * size[i]));
    }
    show(this.mesh, this.n, world.scene);
    this.murk.needsUpdate = this.n > 0;
  }

  /**
   * The arrays keep their old numbers, as emit fills a slot anew.
   */
  clear(): void {
    this.n = this.mesh.count = 0;
    this.mesh.visible = false;
  }

  private rise(i: number, dt: number, { x0, x1, z0, z1 }: Pool): void {
    const { pos, vel, size, phase } = this;
    const o = 3 * i;
    const keep = Math.exp(-4.5 * dt);
    vel[o] *= keep;
    // Bigger blobs rise faster: a radius of 0.05 m tends to 0.45 m/s. The cap of 1 keeps a long
    // step from overshooting.
    vel[o + 1] += (0.25 + 4 * size[i] - vel[o + 1]) * Math.min(1, 2.5 * dt);
    vel[o + 2] *= keep;
    phase[i] += 3 * dt;
    // The wobble moves the place and not the velocity, so it neither adds up nor is damped.
    pos[o] = clamp(pos[o] + (vel[o] + 0.05 * Math.sin(phase[i])) * dt, x0 + WALL, x1 - WALL);
    pos[o + 1] += vel[o + 1] * dt;
    pos[o + 2] = clamp(
      pos[o + 2] + (vel[o + 2] + 0.05 * Math.cos(0.7 * phase[i])) * dt,
      z0 + WALL,
      z1 - WALL,
    );
    size[i] = Math.min(0.22, size[i] * (1 + 0.5 * dt));
  }

  private remove(i: number): void {
    const last = --this.n;
    this.pos.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.vel.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.size[i] = this.size[last];
    this.fuel[i] = this.fuel[last];
    this.phase[i] = this.phase[last];
  }
}

/** Murky in the middle, gone at the rim. */
function createMaterial(): ShaderMaterial {
  // Fog values are cloned for this material, while `daylight` stays the shared uniform and follows
  // its changes.
  return new ShaderMaterial({
    uniforms: { ...UniformsUtils.clone(UniformsLib.fog), daylight },
    transparent: true,
    depthWrite: false,
    fog: true,
    vertexShader: /* glsl */ `
attribute float aMurk;
varying float vMurk;
varying vec3 vN;
varying vec3 vEye;
#include <fog_pars_vertex>

void main() {
  vMurk = aMurk;
  vec4 mvPosition = viewMatrix * modelMatrix * instanceMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  vN = normalMatrix * normal;
  vEye = -mvPosition.xyz;
  #include <fog_vertex>
}`,
    fragmentShader: /* glsl */ `
uniform float daylight;
varying float vMurk;
varying vec3 vN;
varying vec3 vEye;
#include <fog_pars_fragment>

void main() {
  float middle = dot(normalize(vN), normalize(vEye));
  gl_FragColor = vec4(daylight * vec3(0.32, 0.26, 0.11), middle * middle * vMurk);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`,
  });
}
