// drops.ts: every drop and every grain of dust in the air, in flat arrays, and the one mesh that shows them all.

import {
  Color,
  DynamicDrawUsage,
  IcosahedronGeometry,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  type IUniform,
  Mesh,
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
  readonly free: Uint8Array; // frames for which a grain of dust has nothing in its way

  constructor(readonly cap: number) {
    this.pos = new Float32Array(3 * cap);
    this.vel = new Float32Array(3 * cap);
    this.size = new Float32Array(cap);
    this.vol = new Float32Array(cap);
    this.life = new Float32Array(cap);
    this.kind = new Uint8Array(cap);
    this.own = new Int32Array(cap);
    this.free = new Uint8Array(cap);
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
    this.free[i] = 0;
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
    this.free[i] = this.free[last];
  }
}

/** Each kind has its setting. */
export function isShown(kind: number): boolean {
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

const HUES = 12; // of a rainbow, behind the colour of each kind
const COLORS = Array.from({ length: Object.keys(DROP).length + HUES }, () => new Color());
const RAINBOW = COLORS.length - HUES;
COLORS[DROP.BLOOD].setHex(0x5e0404, SRGBColorSpace);
COLORS[DROP.DUST].setHex(0x5c564c, SRGBColorSpace);
COLORS[DROP.ARTERIAL].setHex(0x8a0808, SRGBColorSpace);
COLORS[DROP.VOMIT].setRGB(0.16, 0.09, 0.03);
COLORS[DROP.URINE].setRGB(0.4, 0.26, 0.04);
COLORS[DROP.BLOODY_VOMIT].setRGB(0.09, 0.015, 0.008);
for (let i = 0; i < HUES; i++) COLORS[RAINBOW + i].setHSL(i / HUES, 0.9, 0.42);

/** The graphics card reads the drops as they are: to write a place and a colour for each took 0.2 R a frame in a fight. */
const PLACE = /* glsl */ `
attribute vec3 aPos;
attribute vec3 aVel;
attribute float aSize;
attribute float aLife;
attribute float aKind;
uniform vec3 uColors[${COLORS.length}];
uniform float uRain; // 1: in all colours
flat varying vec4 vDrop; // colour, and 1, less for dust

mat3 axes; // of the ball: across its flight, along it, across both
vec3 radii; // m

// A ball stretched along its flight: a fast drop is seen as a streak. Dust spreads as it ages.
void placeDrop() {
  int kind = int(aKind + 0.5);
  bool dust = kind == ${DROP.DUST};
  float speed = length(aVel);
  float r = aSize * (dust ? 1.0 + 2.0 * (1.0 - aLife) : 1.5);
  float stretch = dust ? 1.0 : 1.0 + min(1.2, 0.002 * speed / max(0.002, aSize));
  vec3 along = speed > 0.0001 ? aVel / speed : vec3(0.0, 1.0, 0.0);
  vec3 across = normalize(cross(along, abs(along.z) > 0.9 ? vec3(1.0, 0.0, 0.0) : vec3(0.0, 0.0, 1.0)));
  // The other way round the ball would show its inside
  axes = mat3(across, along, cross(across, along));
  radii = r * vec3(1.0, stretch, 1.0);
  bool bleeds = kind == ${DROP.BLOOD} || kind == ${DROP.ARTERIAL};
  vDrop.rgb = uColors[uRain > 0.5 && bleeds ? ${RAINBOW} + gl_InstanceID % ${HUES} : kind];
  vDrop.a = dust ? 0.7 * min(1.0, aLife) : 1.0;
}
`;

/**
 * Dust is a cloud and no ball: thin towards its rim and with age, as grains that are drawn or left out. They fly with it: a
 * pattern that stood still on the screen would show as a grid.
 */
const CLOUD = `
  if (vDrop.a < 1.0) {
    roughnessFactor = 1.0;
    vec3 way = normalize(vNormal);
    float facing = dot(way, normalize(vViewPosition));
    float grain = fract(43758.5453 * sin(dot(floor(40.0 * way.xy), vec2(12.9898, 78.233))));
    if (vDrop.a * facing * facing < grain) discard;
  }
`;

/** Light passes through it: its underside would else be black. */
const NO_SHADE = 'if (vDrop.a < 1.0) normal = normalize(0.3 * normal + viewMatrix[1].xyz);\n';

function dropMaterial(uRain: IUniform<number>): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ roughness: 0.22, metalness: 0 });
  return patched(material, 'drops', (shader) => {
    Object.assign(shader.uniforms, { uColors: { value: COLORS }, uRain });
    let code = after(shader.vertexShader, 'common', PLACE);
    code = after(code, 'beginnormal_vertex', 'placeDrop();\nobjectNormal = axes * (objectNormal / radii);');
    shader.vertexShader = after(code, 'begin_vertex', 'transformed = axes * (transformed * radii) + aPos;');
    code = after(shader.fragmentShader, 'common', 'flat varying vec4 vDrop;');
    code = after(code, 'color_fragment', 'diffuseColor.rgb *= vDrop.rgb;');
    code = after(code, 'roughnessmap_fragment', CLOUD);
    shader.fragmentShader = after(code, 'normal_fragment_maps', NO_SHADE);
  });
}

/** One draw for all drops. */
export class DropMesh extends Mesh<InstancedBufferGeometry, MeshStandardMaterial> {
  private readonly columns: readonly Column[];

  constructor({ pos, vel, size, life, kind }: Drops, uRain: IUniform<number>) {
    super(new InstancedBufferGeometry(), dropMaterial(uRain));
    const ball = new IcosahedronGeometry(1, 1);
    const columns = {
      aPos: new Column(pos, 3),
      aVel: new Column(vel, 3),
      aSize: new Column(size, 1),
      aLife: new Column(life, 1),
      aKind: new Column(kind, 1),
    };
    const { position, normal } = ball.attributes;
    for (const [name, values] of Object.entries({ position, normal, ...columns }))
      this.geometry.setAttribute(name, values);
    this.columns = Object.values(columns);
    this.geometry.instanceCount = 0;
    this.frustumCulled = false;
    this.visible = false;
  }

  show({ n }: Drops): void {
    this.visible = n > 0;
    if (n === 0) return;
    this.geometry.instanceCount = n;
    for (let i = 0; i < this.columns.length; i++) this.columns[i].upload(n);
  }
}

/** One property of all drops. */
class Column extends InstancedBufferAttribute {
  private readonly range = { start: 0, count: 0 };

  constructor(values: Float32Array | Uint8Array, size: number) {
    super(values, size);
    this.setUsage(DynamicDrawUsage);
  }

  /** The first `count` drops: only what is used. */
  upload(count: number): void {
    this.range.start = 0; // the renderer joins and changes ranges
    this.range.count = count * this.itemSize;
    this.clearUpdateRanges();
    this.updateRanges.push(this.range);
    this.needsUpdate = true;
  }
}
