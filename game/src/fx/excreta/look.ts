// look.ts: how puddles look. All of them are one draw of flat discs; outline, colour and lumps are worked out for every
// pixel. Colours are linear.

import {
  CircleGeometry,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  MeshStandardMaterial,
} from 'three';
import { after, patched } from '../../core/shader-steps';
import { BLOOD_U } from '../../core/shown-blood';
import { BRUSH_NOISE } from '../paint/shaders/noise';
import type { Puddle } from './excreta';

/**
 * Holds one unit disc and draws it once per puddle. `place` only writes into the arrays; nothing
 * of it reaches the graphics card until `show` marks them as changed, so the places from 0 to
 * count - 1 must be filled first. An index must stay below `most`, for which the arrays are sized.
 */
export class PuddleMesh extends InstancedMesh {
  private readonly looks: InstancedBufferAttribute; // kind, seed, dryness 0..1, nothing

  constructor(most: number) {
    const disc = new CircleGeometry(1, 48).rotateX(-Math.PI / 2);
    const looks = new InstancedBufferAttribute(new Float32Array(4 * most), 4).setUsage(DynamicDrawUsage);
    disc.setAttribute('aPuddle', looks);
    super(disc, puddleMaterial(), most);
    this.looks = looks;
    this.instanceMatrix.setUsage(DynamicDrawUsage);
    this.count = 0;
    this.visible = false;
    // The discs move and grow after a bounding sphere may have been worked out, and an outdated
    // one would make visible puddles vanish.
    this.frustumCulled = false;
    this.receiveShadow = true;
    this.renderOrder = 1; // over the world and the paint on it
  }

  /** `lift`: m above the ground. */
  place(i: number, { x, y, z, r, sx, sz, ang, type, seed }: Puddle, lift: number, dryness: number): void {
    // Column by column, a stretch along the disc's own axes and then a turn about the vertical.
    // With r = 0.5, sx = 1 and a quarter turn, the disc's x axis becomes (0, 0, -0.5). The
    // elements not written here are zero for such a matrix and stay so. Height keeps the scale 1,
    // as the disc is flat.
    const m = this.instanceMatrix.array;
    const c = Math.cos(ang);
    const s = Math.sin(ang);
    const o = 16 * i;
    m[o] = r * sx * c;
    m[o + 2] = -r * sx * s;
    m[o + 5] = 1;
    m[o + 8] = r * sz * s;
    m[o + 10] = r * sz * c;
    m[o + 12] = x;
    m[o + 13] = y + lift;
    m[o + 14] = z;
    m[o + 15] = 1;
    const looks = this.looks.array;
    looks[4 * i] = type;
    looks[4 * i + 1] = seed;
    looks[4 * i + 2] = dryness;
  }

  /**
   * With nothing to show the mesh is hidden and the upload spared.
   */
  show(count: number): void {
    this.count = count;
    this.visible = count > 0;
    if (!this.visible) return;
    this.instanceMatrix.needsUpdate = true;
    this.looks.needsUpdate = true;
  }
}

/**
 * Goes into both shaders, whose declarations must agree. `flat` hands the kind and seed over as
 * they are, without interpolation.
 */
const VARYINGS = /* glsl */ `
flat varying vec4 vPuddle;
varying vec2 vDisc; // its rim has the length 1
varying vec2 vGround; // m
`;

/**
 * `vDisc` grows with the puddle, so its outline keeps its shape while it spreads; `vGround` is in
 * metres, so grain and lumps keep their size and place. It leaves out the mesh's own matrix and
 * therefore equals world metres only while the mesh stays at the origin.
 */
const PLACE = /* glsl */ `
vPuddle = aPuddle;
vDisc = position.xz;
vGround = (instanceMatrix * vec4(position, 1.0)).xz;
`;

/**
 * Where all noise is 0.5, warp and bumps cancel out and the edge lies at 0.58 of the disc's
 * radius: for r = 0.4 m at about 0.23 m, before the stretch. `ragged` sets how far the bumps move
 * that edge. The blobs join by `max`, so they can add to the puddle but never cut into it.
 */
const OUTLINE = /* glsl */ `
// Positive inside. Urine runs out in tongues, vomit splashes: five small blobs lie around it.
float inside(float kind, float s) {
  vec2 at = vDisc + 0.7 * (vec2(brushNoise(2.1 * vDisc + s), brushNoise(2.1 * vDisc + s + 17.0)) - 0.5);
  float bumps = 0.5 * brushNoise(2.6 * at + 3.0 * s) + 0.3 * brushNoise(6.5 * at + s) + 0.2 * brushNoise(15.0 * at + 0.7 * s);
  float ragged = kind < 0.5 ? 0.95 : kind < 1.5 ? 0.45 : 0.75;
  float d = 0.58 - length(at) + (bumps - 0.5) * ragged;
  if (kind < 1.5) return d;
  for (int i = 0; i < 5; i++) {
    float k = float(i);
    float way = 6.283 * brushHash(vec2(s, k));
    vec2 centre = (0.55 + 0.3 * brushHash(vec2(k, s + 3.0))) * vec2(cos(way), sin(way));
    float size = 0.05 + 0.07 * brushHash(vec2(s + k, 7.0));
    d = max(d, size - distance(vDisc, centre) + 0.04 * (brushNoise(20.0 * vDisc + k) - 0.5));
  }
  return d;
}
`;

/**
 * A lump's centre is shifted within its cell and may reach over the border, so the eight
 * neighbours are asked too. The strongest cover wins; where none covers, alpha stays 0 and the mix
 * in `vomit` leaves the ground colour alone. Towards the edge `thick` falls to 0, which halves the
 * lumps and thins the liquid.
 */
const VOMIT = /* glsl */ `
// Undigested food in about half of the cells of 4.5 cm: its colour, and how much of it covers the point.
vec4 lumps(float s, float thick) {
  vec2 g = 22.0 * vGround;
  vec4 best = vec4(0.0);
  for (int y = -1; y <= 1; y++)
    for (int x = -1; x <= 1; x++) {
      vec2 cell = floor(g) + vec2(x, y);
      if (brushHash(cell + 1.7 * s) < 0.5) continue;
      vec2 off = g - cell - vec2(brushHash(cell + 11.3), brushHash(cell + 27.1));
      float turn = 6.283 * brushHash(cell + 5.0);
      vec2 way = vec2(cos(turn), sin(turn));
      off = vec2(dot(off, way) / (0.6 + 0.8 * brushHash(cell + 9.0)), dot(off, vec2(-way.y, way.x)));
      float size = (0.15 + 0.3 * brushHash(cell + 3.0)) * (0.5 + 0.5 * thick);
      float d = length(off) + 0.12 * (brushNoise(3.0 * g + cell) - 0.5);
      float cover = 1.0 - smoothstep(0.75 * size, size, d);
      if (cover <= best.a) continue;
      float kind = brushHash(cell + 21.0);
      vec3 colour = kind > 0.8 ? vec3(0.25, 0.08, 0.015)
        : kind > 0.6 ? vec3(0.09, 0.08, 0.02)
        : kind > 0.3 ? vec3(0.28, 0.2, 0.08)
        : vec3(0.08, 0.035, 0.012);
      best = vec4(colour * (0.8 + 0.35 * (1.0 - d / max(size, 0.001))), cover); // it bulges
    }
  return best;
}

vec4 vomit(bool bloody, float s, float d, float dry) {
  float thick = smoothstep(0.0, 0.35, d);
  vec3 colour = bloody
    ? mix(vec3(0.1, 0.012, 0.006), vec3(0.06, 0.015, 0.006), brushNoise(20.0 * vGround + s))
    : mix(vec3(0.17, 0.1, 0.035), vec3(0.13, 0.07, 0.022), brushNoise(12.0 * vGround + s));
  colour *= 0.9 + 0.2 * brushNoise(45.0 * vGround + 5.0 * s);
  vec4 lump = lumps(s, thick);
  if (bloody) lump.rgb = mix(lump.rgb, vec3(0.03, 0.012, 0.006), 0.7); // blood that stomach acid has blackened
  colour = mix(colour, lump.rgb, 0.9 * lump.a);
  if (bloody) colour = mix(colour, vec3(0.2, 0.004, 0.004), 0.6 * smoothstep(0.62, 0.8, brushNoise(14.0 * vGround + 3.0)));
  colour *= 1.0 - 0.25 * (1.0 - smoothstep(0.0, 0.02, d));
  puddleRough = mix(0.55, 0.8, lump.a);
  return vec4(colour, max(mix(0.6, 0.93, thick), 0.95 * lump.a) * (1.0 - 0.3 * dry));
}
`;

/**
 * Each path that returns a colour must also set `puddleRough`, which is read later in the shader.
 * With blood switched off, kind 3 is drawn as kind 2. Drying fades urine: in the middle its alpha
 * goes from 0.42 to 0.4 x 0.42 = 0.17.
 */
const PUDDLE = /* glsl */ `
uniform bool uShowBlood;

vec4 puddle() {
  float kind = floor(vPuddle.x + 0.5);
  float s = vPuddle.y;
  float dry = vPuddle.z;
  float d = inside(kind, s);
  if (d < 0.0) discard;
  if (kind > 1.5) return vomit(kind > 2.5 && uShowBlood, s, d, dry);
  float rim = 1.0 - smoothstep(0.0, 0.07, d);
  if (kind < 0.5) {
    puddleRough = mix(0.05, 0.5, dry);
    return vec4(mix(vec3(0.24, 0.14, 0.018), vec3(0.34, 0.22, 0.04), rim), mix(0.42, 0.18, rim) * (1.0 - 0.6 * dry));
  }
  puddleRough = 0.7;
  float n = 0.6 * brushNoise(60.0 * vGround + s) + 0.4 * brushNoise(180.0 * vGround);
  return vec4(mix(vec3(0.05, 0.022, 0.006), vec3(0.13, 0.06, 0.012), n), 0.93 * (1.0 - 0.6 * rim));
}
`;

/**
 * Without depth writing, overlapping puddles blend instead of cutting each other out.
 */
function puddleMaterial(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    roughness: 0.1,
    metalness: 0,
    transparent: true,
    depthWrite: false,
    polygonOffset: true, // or the floor would shine through from afar
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
  return patched(material, 'puddles', (shader) => {
    // Copies references, so the uniforms are the same objects as in BLOOD_U, and a changed value
    // there arrives without a new compile.
    Object.assign(shader.uniforms, BLOOD_U);
    const code = after(shader.vertexShader, 'common', `attribute vec4 aPuddle;${VARYINGS}`);
    shader.vertexShader = after(code, 'begin_vertex', PLACE);
    // GLSL wants a name declared before its use: `puddleRough` and the noise come first, `puddle`,
    // which calls the others, last.
    const pars = `${VARYINGS}float puddleRough;${BRUSH_NOISE}${OUTLINE}${VOMIT}${PUDDLE}`;
    let look = after(shader.fragmentShader, 'common', pars);
    // Replaces colour and alpha together, and has to run before the roughness step, which reads
    // what `puddle` has left behind.
    look = after(look, 'color_fragment', 'diffuseColor = puddle();');
    shader.fragmentShader = after(look, 'roughnessmap_fragment', 'roughnessFactor = puddleRough;');
  });
}
