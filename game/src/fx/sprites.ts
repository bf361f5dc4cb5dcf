// sprites.ts: a pool of short-lived particles that face the camera: flames, smoke or white mist, drawn in one call.

import {
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  Mesh,
  PlaneGeometry,
  type Scene,
  ShaderMaterial,
  type TypedArray,
  UniformsLib,
  UniformsUtils,
} from 'three';
import { clamp } from '../core/maths';
import { uniform } from '../core/random';
import { createFlameMaterial } from './flame-material';
import { puff } from './sprite-pictures';

/**
 * The kind decides on material, drag, draw order and colour rule. Flames have a material of their
 * own; smoke and mist share the other and differ in the colours written for them.
 */
export type SpriteKind = 'flame' | 'smoke' | 'mist';

/**
 * The floor holds for all three kinds, while the tint is read for smoke alone.
 */
export interface SpriteOptions {
  floor?: number; // m, lowest height; -Infinity for none
  tint?: readonly [r: number, g: number, b: number]; // x the grey of smoke
}

const FLOOR = 0.02; // m
const SOOT = [1, 0.97, 0.94] as const;

/**
 * One index means the same particle in all the number arrays, so whatever moves a particle has to
 * move its entry in each of them. Spawning only fills these arrays; update ages, moves and then
 * copies the living into the attributes that are drawn. A new particle therefore shows after the
 * next update.
 */
export class Sprites {
  readonly floor: number;
  readonly tint: SpriteOptions['tint'] | null;
  readonly flame: boolean;
  readonly mist: boolean;
  n = 0; // alive, in the slots 0 .. n - 1

  readonly pos: Float32Array; // m
  readonly vel: Float32Array; // m/s
  readonly size: Float32Array; // m, side of the square
  readonly grow: Float32Array; // m/s
  readonly life: Float32Array; // s, age
  readonly max: Float32Array; // s
  readonly rot: Float32Array; // rad
  readonly spin: Float32Array; // rad/s
  readonly heat: Float32Array; // of a flame, about 1; of smoke and mist the density
  readonly buoy: Float32Array; // m/s2 upwards

  readonly geo: InstancedBufferGeometry;
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  private readonly aP: InstancedBufferAttribute; // position and size
  private readonly aC: InstancedBufferAttribute; // colour and opacity
  private readonly aR: InstancedBufferAttribute; // rotation
  /**
   * Being null or not also tells update which colour rule to take and whether there is a clock to
   * advance.
   */
  private readonly aV: InstancedBufferAttribute | null = null; // of flames: velocity, and age 0..1

  constructor(
    scene: Scene,
    readonly cap: number,
    kind: SpriteKind,
    { floor = FLOOR, tint }: SpriteOptions = {},
  ) {
    this.floor = floor;
    this.tint = tint ?? null;
    this.flame = kind === 'flame';
    this.mist = kind === 'mist';
    this.pos = new Float32Array(3 * cap);
    this.vel = new Float32Array(3 * cap);
    const numbers = () => new Float32Array(cap);
    this.size = numbers();
    this.grow = numbers();
    this.life = numbers();
    this.max = numbers();
    this.rot = numbers();
    this.spin = numbers();
    this.heat = numbers();
    this.buoy = numbers();

    // Room for the full pool is made once, since the attributes are rewritten in place at each
    // update and never grow.
    const instanced = (size: number) =>
      new InstancedBufferAttribute(new Float32Array(size * cap), size).setUsage(DynamicDrawUsage);
    this.aP = instanced(4);
    this.aC = instanced(4);
    this.aR = instanced(1);
    this.geo = createSquare()
      .setAttribute('aP', this.aP)
      .setAttribute('aC', this.aC)
      .setAttribute('aR', this.aR);
    if (this.flame) {
      this.aV = instanced(4);
      this.geo.setAttribute('aV', this.aV);
    }
    // A new instanced geometry has no limit of its own, so the count is set to zero until update
    // finds living particles.
    this.geo.instanceCount = 0;
    this.mesh = new Mesh(this.geo, this.flame ? createFlameMaterial() : createMaterial());
    // The shader moves each square to its particle, which the bounds of the geometry know nothing
    // of. Culling by the unit square at the origin would make the whole pool vanish when that
    // point leaves the view.
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = this.flame ? 6 : 5; // glow lies over smoke
    scene.add(this.mesh);
  }

  /** A full pool loses one of its particles, any of them. */
  spawn(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    size: number,
    grow: number,
    life: number,
    heat: number,
    buoy = 0,
  ): void {
    // In a full pool n stays at cap and a random slot is overwritten: with cap 4 that is one of 0
    // to 3.
    const i = this.n < this.cap ? this.n++ : Math.floor(Math.random() * this.cap);
    const o = 3 * i;
    this.pos[o] = x;
    this.pos[o + 1] = y;
    this.pos[o + 2] = z;
    this.vel[o] = vx;
    this.vel[o + 1] = vy;
    this.vel[o + 2] = vz;
    this.size[i] = size;
    this.grow[i] = grow;
    // The array life counts up from zero as the age; the parameter life is the span and goes into
    // max.
    this.life[i] = 0;
    this.max[i] = life;
    this.heat[i] = heat;
    this.buoy[i] = buoy;
    // Tongues of flame stay nearly upright.
    this.rot[i] = this.flame ? uniform(-0.25, 0.25) : uniform(0, 2 * Math.PI);
    this.spin[i] = this.flame ? uniform(-0.3, 0.3) : uniform(-0.75, 0.75);
  }

  /** With dt = 0 everything stands still, and is drawn all the same. */
  update(dt: number): void {
    // After a removal i stays, because the particle moved into this slot has not been aged or
    // tested yet. Advancing would let it skip a step.
    for (let i = 0; i < this.n; ) {
      this.life[i] += dt;
      if (this.life[i] >= this.max[i]) this.remove(i);
      else i++;
    }
    // Set before the early return, or the last particles to end would stay on the screen.
    this.geo.instanceCount = this.n;
    if (this.n === 0) return;
    this.move(dt);
    this.write();
    if (this.aV) this.glow(this.aV.array);
    else if (this.mist) this.pale();
    else this.soot();
    upload(this.aP, this.n);
    upload(this.aC, this.n);
    upload(this.aR, this.n);
    if (!this.aV) return;
    upload(this.aV, this.n);
    // The clock of the flame shader rests while the pool is empty, as update has returned before
    // this.
    this.mesh.material.uniforms.time.value += dt;
  }

  /**
   * Resetting the count is enough: the old numbers stay in the slots until spawn overwrites them.
   */
  clear(): void {
    this.n = 0;
    this.geo.instanceCount = 0;
  }

  /** The last one alive takes its slot. */
  private remove(i: number): void {
    // The count drops first, so last is the slot that falls out of use. If i is that slot, the
    // copies below change nothing.
    const last = --this.n;
    this.pos.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.vel.copyWithin(3 * i, 3 * last, 3 * last + 3);
    const { size, grow, life, max, rot, spin, heat, buoy } = this;
    size[i] = size[last];
    grow[i] = grow[last];
    life[i] = life[last];
    max[i] = max[last];
    rot[i] = rot[last];
    spin[i] = spin[last];
    heat[i] = heat[last];
    buoy[i] = buoy[last];
  }

  // ---- all of them at once: a call for each would allocate every number that it hands over

  private move(dt: number): void {
    const { n, pos, vel, size, grow, rot, spin, buoy, floor } = this;
    // An exponential makes the drag independent of the frame rate: two steps of 0.05 s slow a
    // particle as much as one of 0.1 s, to exp(-0.11) = 0.90 of its speed for smoke.
    const keep = Math.exp((this.flame ? -2.2 : -1.1) * dt); // drag of the air
    for (let i = 0; i < n; i++) {
      const o = 3 * i;
      vel[o] *= keep;
      // Buoyancy is added after the drag, and the new velocity then moves the position in the same
      // step.
      vel[o + 1] = vel[o + 1] * keep + buoy[i] * dt;
      vel[o + 2] *= keep;
      // Taken before the move, so that only a particle that crosses the floor in this step is
      // stopped. One spawned below it moves freely instead of jumping up.
      const above = pos[o + 1] >= floor; // what burns on low water stays there
      for (let k = o; k < o + 3; k++) pos[k] += vel[k] * dt;
      if (above && pos[o + 1] < floor) {
        pos[o + 1] = floor;
        // It bounces with a fifth of its speed: a fall at 5 m/s becomes a rise at 1 m/s.
        vel[o + 1] = 0.2 * Math.abs(vel[o + 1]);
      }
      size[i] += grow[i] * dt;
      rot[i] += spin[i] * dt;
    }
  }

  private write(): void {
    const { n, pos, size } = this;
    const P = this.aP.array;
    for (let i = 0; i < n; i++) {
      P[4 * i] = pos[3 * i];
      P[4 * i + 1] = pos[3 * i + 1];
      P[4 * i + 2] = pos[3 * i + 2];
      P[4 * i + 3] = size[i];
    }
    // Copies the unused slots as well, which does no harm as only the first n are uploaded and
    // drawn.
    this.aR.array.set(this.rot);
  }

  /** Like a glowing body: pale yellow, orange, dark red. What exceeds 1 reads as a glow. */
  private glow(V: TypedArray): void {
    const { n, vel, life, max, heat } = this;
    const C = this.aC.array;
    for (let i = 0; i < n; i++) {
      // Below 1 and never a division by zero, since update has already removed what reached its
      // max, even a particle with a life of 0.
      const t = life[i] / max[i];
      const o = 4 * i;
      V[o] = vel[3 * i];
      V[o + 1] = vel[3 * i + 1];
      V[o + 2] = vel[3 * i + 2];
      V[o + 3] = t;
      // Heat sinks to 15 % over the life. With heat 1 the colour starts at 1.6, 0.9, 0.15; halfway
      // h is 0.575, which gives about 1.29, 0.45, 0.
      const h = heat[i] * (1 - 0.85 * t);
      C[o] = Math.min(1.6, 0.6 + 1.2 * h);
      C[o + 1] = clamp(1.05 * h - 0.15, 0.05, 1.2);
      C[o + 2] = Math.max(0, 0.6 * h - 0.45);
      // Fades in over the first eighth of the life, so that nothing pops up, then out with the
      // square of what remains.
      C[o + 3] = Math.min(1, 8 * t) * (1 - t) ** 2 * 0.9;
    }
  }

  /**
   * The colour is constant; only the opacity follows the age, in over the first tenth and then
   * out. Here heat scales the density.
   */
  private pale(): void {
    const { n, life, max, heat } = this;
    const C = this.aC.array;
    for (let i = 0; i < n; i++) {
      const t = life[i] / max[i];
      C[4 * i] = 0.86;
      C[4 * i + 1] = 0.9;
      C[4 * i + 2] = 0.93;
      C[4 * i + 3] = Math.min(1, 10 * t) * (1 - t) ** 2 * 0.6 * heat[i];
    }
  }

  /**
   * The grey brightens from 0.09 to 0.21 as the smoke ages. The opacity falls in a straight line
   * and not by the square, so smoke stays visible longer than mist.
   */
  private soot(): void {
    const { n, life, max, heat } = this;
    const [red, green, blue] = this.tint ?? SOOT;
    const C = this.aC.array;
    for (let i = 0; i < n; i++) {
      const t = life[i] / max[i];
      const c = 0.09 + 0.12 * t;
      C[4 * i] = c * red;
      C[4 * i + 1] = c * green;
      C[4 * i + 2] = c * blue;
      C[4 * i + 3] = Math.min(1, 5 * t) * (1 - t) * 0.55 * heat[i];
    }
  }
}

/**
 * Ranges count array elements, not particles: 3 particles of 4 numbers make 12. The old range is
 * cleared first, or ranges would pile up while the mesh is not being rendered.
 */
function upload(attribute: InstancedBufferAttribute, n: number): void {
  attribute.clearUpdateRanges();
  attribute.addUpdateRange(0, n * attribute.itemSize);
  attribute.needsUpdate = true;
}

/**
 * Takes over index, positions and uv of the plane but not its normals, which the shader has no use
 * for.
 */
function createSquare(): InstancedBufferGeometry {
  const square = new PlaneGeometry(1, 1);
  const geo = new InstancedBufferGeometry();
  geo.setIndex(square.index);
  return geo.setAttribute('position', square.attributes.position).setAttribute('uv', square.attributes.uv);
}

/**
 * The renderer fills in the fog and light uniforms because of the two flags below, so both sets
 * have to be present. Without depth writing the transparent corners of a square cannot hide what
 * is drawn behind them.
 */
function createMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      ...UniformsUtils.clone(UniformsLib.fog),
      ...UniformsUtils.clone(UniformsLib.lights),
      map: { value: puff() },
    },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    fog: true,
    lights: true,
  });
}

// The picture turns within the square, the square stays upright.
const VERTEX = /* glsl */ `
attribute vec4 aP;
attribute vec4 aC;
attribute float aR;
varying vec2 vUv;
varying vec4 vColor;
#include <common>
#include <lights_pars_begin>
#include <fog_pars_vertex>

const float FAINT = 0.08;

// Smoke takes light from all around. By day in the open it is 1
vec3 lightAt(vec3 p) {
  vec3 sky = vec3(0.0);
  vec3 lamps = vec3(0.0);
  IncidentLight light;
  #if NUM_HEMI_LIGHTS > 0
    sky += 0.4 * (hemisphereLights[0].skyColor + hemisphereLights[0].groundColor);
  #endif
  #if NUM_DIR_LIGHTS > 0
    sky += 0.25 * directionalLights[0].color;
  #endif
  #if NUM_POINT_LIGHTS > 0
    for (int i = 0; i < NUM_POINT_LIGHTS; i++) {
      getPointLightInfo(pointLights[i], p, light);
      lamps += 0.15 * light.color;
    }
  #endif
  #if NUM_SPOT_LIGHTS > 0
    for (int i = 0; i < NUM_SPOT_LIGHTS; i++) {
      getSpotLightInfo(spotLights[i], p, light);
      lamps += 0.15 * light.color;
    }
  #endif
  vec3 all = sky + lamps / (1.0 + max(lamps.r, max(lamps.g, lamps.b))); // right at a fire it keeps its hue
  // Its colours are those on the screen. There all else loses its faintest light, and it would glow in the dark
  float most = max(all.r, max(all.g, all.b));
  return all * (1.0 + FAINT) * most / (most + FAINT);
}

void main() {
  vec4 mvPosition = modelViewMatrix * vec4(aP.xyz, 1.0);
  mvPosition.xy += position.xy * aP.w;
  gl_Position = projectionMatrix * mvPosition;
  float c = cos(aR);
  float s = sin(aR);
  vUv = mat2(c, s, -s, c) * (uv - 0.5) + 0.5;
  vColor = vec4(lightAt(mvPosition.xyz) * aC.rgb, aC.a);
  #include <fog_vertex>
}`;

/**
 * Only the alpha of the picture counts. The colour comes from the vertex shader, where the light
 * is worked out once for each corner.
 */
const FRAGMENT = /* glsl */ `
uniform sampler2D map;
varying vec2 vUv;
varying vec4 vColor;
#include <fog_pars_fragment>

void main() {
  gl_FragColor = vec4(vColor.rgb, vColor.a * texture2D(map, vUv).a);
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;
