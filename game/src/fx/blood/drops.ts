// drops.ts: every drop and every grain of dust in the air, in flat arrays, and the one mesh that shows them all.

import {
  Color,
  DynamicDrawUsage,
  IcosahedronGeometry,
  InstancedBufferAttribute,
  InstancedMesh,
  MeshStandardMaterial,
  SRGBColorSpace,
} from 'three';
import { DROP } from '../../body/health/fluids';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import { after, patched } from '../../core/shader-steps';
import type { Point } from '../../world/course';
import { rnd } from './chances';

const AIRBORNE = 6; // s after which a drop that met nothing is forgotten

/** A drop that is about to fly, for `Drops.launch`: as arguments the engine would put each of these numbers on the heap. */
export const fresh = {
  x: FRACTION, // m
  y: FRACTION,
  z: FRACTION,
  vx: FRACTION, // m/s
  vy: FRACTION,
  vz: FRACTION,
  size: FRACTION, // m, radius
  vol: FRACTION, // ml
};

/** Those in the air stand at 0 to n - 1, without gaps. */
export class Drops {
  n = 0;
  readonly pos: Float32Array; // m
  readonly vel: Float32Array; // m/s
  readonly size: Float32Array; // m, radius
  readonly vol: Float32Array; // ml
  readonly life: Float32Array; // s left
  readonly kind: Uint8Array; // DROP
  readonly own: Int32Array; // id + 1 of the creature that it comes from and never hits, or 0

  constructor(readonly cap: number) {
    this.pos = new Float32Array(3 * cap);
    this.vel = new Float32Array(3 * cap);
    this.size = new Float32Array(cap);
    this.vol = new Float32Array(cap);
    this.life = new Float32Array(cap);
    this.kind = new Uint8Array(cap);
    this.own = new Int32Array(cap);
  }

  add(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    size: number,
    vol: number,
    kind: number,
    own: number,
  ): void {
    fresh.x = x;
    fresh.y = y;
    fresh.z = z;
    fresh.vx = vx;
    fresh.vy = vy;
    fresh.vz = vz;
    fresh.size = size;
    fresh.vol = vol;
    this.launch(kind, own);
  }

  /** The one in `fresh`. While all places are taken, a random drop vanishes for it. */
  launch(kind: number, own: number): void {
    if (!isShown(kind)) return;
    const i = this.n < this.cap ? this.n++ : Math.floor(rnd() * this.cap);
    const k = 3 * i;
    this.pos[k] = fresh.x;
    this.pos[k + 1] = fresh.y;
    this.pos[k + 2] = fresh.z;
    this.vel[k] = fresh.vx;
    this.vel[k + 1] = fresh.vy;
    this.vel[k + 2] = fresh.vz;
    this.size[i] = fresh.size;
    this.vol[i] = fresh.vol;
    this.kind[i] = kind;
    this.own[i] = own;
    this.life[i] = kind === DROP.DUST ? 0.9 + 0.6 * rnd() : AIRBORNE;
  }

  /** The last drop takes the place of drop i. */
  remove(i: number): void {
    const last = --this.n;
    if (i === last) return;
    for (let k = 0; k < 3; k++) {
      this.pos[3 * i + k] = this.pos[3 * last + k];
      this.vel[3 * i + k] = this.vel[3 * last + k];
    }
    this.size[i] = this.size[last];
    this.vol[i] = this.vol[last];
    this.life[i] = this.life[last];
    this.kind[i] = this.kind[last];
    this.own[i] = this.own[last];
  }
}

function isShown(kind: number): boolean {
  if (kind === DROP.DUST) return true;
  if (kind === DROP.URINE) return S.fx.excreta;
  return kind === DROP.VOMIT || kind === DROP.BLOODY_VOMIT ? S.fx.vomit : S.fx.blood;
}

const ML_PER_M3 = 1e6;
const BALL = (4 / 3) * Math.PI; // volume of a ball of radius 1

/**
 * `count` drops from p into a cone around the unit vector `dir`, `spread` rad from its middle to its side. A negative
 * `volEach` gives each drop what a ball of its size holds, times -volEach.
 */
export function spray(
  drops: Drops,
  p: Point,
  dir: Point,
  count: number,
  vMin: number,
  vMax: number,
  spread: number,
  sMin: number,
  sMax: number,
  volEach: number,
  kind: number,
  own: number,
): void {
  const wide = Math.tan(spread);
  // T = up x dir, or x x dir for a steep way; B = dir x T
  const steep = Math.abs(dir.y) >= 0.9;
  let tx = steep ? 0 : dir.z;
  let ty = steep ? -dir.z : 0;
  let tz = steep ? dir.y : -dir.x;
  const norm = 1 / (Math.sqrt(tx * tx + ty * ty + tz * tz) || 1);
  tx *= norm;
  ty *= norm;
  tz *= norm;
  const bx = dir.y * tz - dir.z * ty;
  const by = dir.z * tx - dir.x * tz;
  const bz = dir.x * ty - dir.y * tx;
  for (let k = 0; k < count; k++) {
    const a = 2 * Math.PI * rnd();
    const r = wide * Math.sqrt(rnd()); // even over the cone's round section
    const u = r * Math.cos(a);
    const w = r * Math.sin(a);
    const x = dir.x + u * tx + w * bx;
    const y = dir.y + u * ty + w * by;
    const z = dir.z + u * tz + w * bz;
    const v = (vMin + (vMax - vMin) * rnd()) / (Math.sqrt(x * x + y * y + z * z) || 1);
    const size = sMin + (sMax - sMin) * rnd() ** 2; // more small ones than large
    fresh.x = p.x;
    fresh.y = p.y;
    fresh.z = p.z;
    fresh.vx = v * x;
    fresh.vy = v * y;
    fresh.vz = v * z;
    fresh.size = size;
    fresh.vol = volEach >= 0 ? volEach : -volEach * BALL * ML_PER_M3 * size ** 3;
    drops.launch(kind, own);
  }
}

// ---- how they look

const linear = (r: number, g: number, b: number) => [r, g, b];
const hex = (color: number) => new Color().setHex(color, SRGBColorSpace).toArray();

const COLORS: readonly (readonly [kind: number, color: readonly number[]])[] = [
  [DROP.BLOOD, hex(0x5e0404)],
  [DROP.DUST, hex(0x5c564c)],
  [DROP.ARTERIAL, hex(0x8a0808)],
  [DROP.VOMIT, linear(0.16, 0.09, 0.03)],
  [DROP.URINE, linear(0.4, 0.26, 0.04)],
  [DROP.BLOODY_VOMIT, linear(0.09, 0.015, 0.008)],
];
const PALETTE = new Float32Array(3 * COLORS.length); // by kind
for (const [kind, color] of COLORS) PALETTE.set(color, 3 * kind);
const HUES = 12;
const RAINBOW = new Float32Array(3 * HUES);
for (let i = 0; i < HUES; i++) new Color().setHSL(i / HUES, 0.9, 0.42).toArray(RAINBOW, 3 * i);

/**
 * Dust is a cloud and no ball: thin towards its rim and with age, as grains that are drawn or left out. They fly with it: a
 * pattern that stood still on the screen would show as a grid.
 */
const CLOUD = `
  if (vColor.a < 1.0) {
    roughnessFactor = 1.0;
    vec3 way = normalize(vNormal);
    float facing = dot(way, normalize(vViewPosition));
    float grain = fract(43758.5453 * sin(dot(floor(40.0 * way.xy), vec2(12.9898, 78.233))));
    if (vColor.a * facing * facing < grain) discard;
  }
`;

/** Light passes through it: its underside would else be black. */
const NO_SHADE = 'if (vColor.a < 1.0) normal = normalize(0.3 * normal + viewMatrix[1].xyz);\n';

function dropMaterial(): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ roughness: 0.22, metalness: 0 });
  return patched(material, 'drops', (shader) => {
    const declared = `attribute float aDense;\n${shader.vertexShader}`;
    shader.vertexShader = after(declared, 'color_vertex', 'vColor.a = aDense;');
    const code = after(shader.fragmentShader, 'roughnessmap_fragment', CLOUD);
    shader.fragmentShader = after(code, 'normal_fragment_maps', NO_SHADE);
  });
}

/** One draw for all drops. */
export class DropMesh extends InstancedMesh<IcosahedronGeometry, MeshStandardMaterial> {
  private readonly places = { start: 0, count: 0 };
  private readonly colors = { start: 0, count: 0 };
  private readonly densities = { start: 0, count: 0 };
  private readonly dense: InstancedBufferAttribute; // 1, less for dust

  constructor(cap: number) {
    super(new IcosahedronGeometry(1, 1), dropMaterial(), cap);
    this.instanceColor = new InstancedBufferAttribute(new Float32Array(3 * cap), 3);
    this.dense = new InstancedBufferAttribute(new Float32Array(cap), 1);
    this.dense.setUsage(DynamicDrawUsage);
    this.geometry.setAttribute('aDense', this.dense);
    this.instanceMatrix.setUsage(DynamicDrawUsage);
    this.instanceColor.setUsage(DynamicDrawUsage);
    this.frustumCulled = false;
    this.count = 0;
    this.visible = false;
  }

  show(drops: Drops): void {
    const { n } = drops;
    this.count = n;
    this.visible = n > 0;
    if (n === 0 || !this.instanceColor) return;
    const color = this.instanceColor.array;
    for (let i = 0; i < n; i++) {
      writePlace(drops, i, this.instanceMatrix.array);
      const kind = drops.kind[i];
      const bleeds = kind === DROP.BLOOD || kind === DROP.ARTERIAL;
      const colorful = bleeds && S.debug.rainBlood;
      const from = colorful ? RAINBOW : PALETTE;
      const k = 3 * (colorful ? i % HUES : kind);
      for (let c = 0; c < 3; c++) color[3 * i + c] = from[k + c];
      this.dense.array[i] = kind === DROP.DUST ? 0.7 * Math.min(1, drops.life[i]) : 1;
    }
    upload(this.instanceMatrix, this.places, 16 * n);
    upload(this.instanceColor, this.colors, 3 * n);
    upload(this.dense, this.densities, n);
  }
}

/** Only what is used of it. */
function upload(
  data: InstancedBufferAttribute,
  range: { start: number; count: number },
  count: number,
): void {
  range.start = 0; // the renderer joins and changes ranges
  range.count = count;
  data.clearUpdateRanges();
  data.updateRanges.push(range);
  data.needsUpdate = true;
}

/** A ball stretched along its flight: a fast drop is seen as a streak. Dust spreads as it ages. */
function writePlace(
  { pos, vel, size, life, kind }: Drops,
  i: number,
  m: InstancedBufferAttribute['array'],
): void {
  const k = 3 * i;
  const o = 16 * i;
  const r = size[i];
  const speed = Math.sqrt(vel[k] ** 2 + vel[k + 1] ** 2 + vel[k + 2] ** 2);
  const dust = kind[i] === DROP.DUST;
  const scale = dust ? r * (1 + 2 * (1 - life[i])) : 1.5 * r;
  const long = dust ? scale : scale * (1 + Math.min(1.2, (0.002 * speed) / Math.max(0.002, r)));
  let ax = 0;
  let ay = 1;
  let az = 0;
  if (speed > 1e-4) {
    ax = vel[k] / speed;
    ay = vel[k + 1] / speed;
    az = vel[k + 2] / speed;
  }
  // B lies across the flight, B x A across both: the other way round the ball would show its inside
  const level = Math.abs(az) > 0.9;
  let bx = level ? 0 : ay;
  let by = level ? az : -ax;
  let bz = level ? -ay : 0;
  const norm = 1 / (Math.sqrt(bx * bx + by * by + bz * bz) || 1);
  bx *= norm;
  by *= norm;
  bz *= norm;
  m[o] = bx * scale;
  m[o + 1] = by * scale;
  m[o + 2] = bz * scale;
  m[o + 3] = 0;
  m[o + 4] = ax * long;
  m[o + 5] = ay * long;
  m[o + 6] = az * long;
  m[o + 7] = 0;
  m[o + 8] = (by * az - bz * ay) * scale;
  m[o + 9] = (bz * ax - bx * az) * scale;
  m[o + 10] = (bx * ay - by * ax) * scale;
  m[o + 11] = 0;
  m[o + 12] = pos[k];
  m[o + 13] = pos[k + 1];
  m[o + 14] = pos[k + 2];
  m[o + 15] = 1;
}
