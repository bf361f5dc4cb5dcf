// film.ts: how fuel on the ground looks: dark and wet, with a faint rainbow. All of it is one mesh of flat squares, a disc
// for each pool and each end of a trail, and a ribbon for each piece of trail. Their ragged outline is worked out for every
// pixel from one pattern that lies over the whole ground, so it runs on from piece to piece.

import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  DynamicDrawUsage,
  Mesh,
  MeshStandardMaterial,
  type Texture,
} from 'three';
import { flat } from '../../core/maths';
import { NOISE2 } from '../../core/shader-noise';
import { after, patched } from '../../core/shader-steps';
import { type FuelNode, isPool, MAXN, reachOf } from './trails';

const LIFT = 0.006; // m above the ground
const ROOM = 1.05; // x their size, for the ragged edge

export class Film {
  readonly mesh: Mesh<BufferGeometry, MeshStandardMaterial>;
  private readonly time = { value: 0 }; // s, by which its colours drift
  private readonly pools: FuelNode[] = [];

  // Corners, four for each square
  private readonly place = values(3);
  private readonly film = values(4); // along and across, -1..1; 1 on a ribbon; opacity
  private readonly under = values(4); // the disc below a ribbon: middle, 1 / radius, opacity
  private n = 0;

  constructor(surroundings: Texture | null) {
    const geometry = new BufferGeometry()
      .setAttribute('position', this.place)
      .setAttribute('aFilm', this.film)
      .setAttribute('aUnder', this.under)
      .setIndex(squares(2 * MAXN));
    this.mesh = new Mesh(geometry, filmMaterial(this.time, surroundings));
    this.mesh.visible = false;
    this.mesh.frustumCulled = false;
    this.mesh.receiveShadow = true;
    this.mesh.renderOrder = 1; // over the world and the paint on it
  }

  shimmer(dt: number): void {
    this.time.value += dt;
  }

  draw(list: readonly FuelNode[]): void {
    this.n = this.pools.length = 0;
    for (const node of list) {
      node.drawn = node.r + node.w;
      const pool = isPool(node);
      if (pool) this.pools.push(node);
      if (pool || !node.prev || !node.next) this.disc(node);
    }
    for (const node of list) if (node.prev) this.ribbon(node.prev, node);
    const { geometry } = this.mesh;
    geometry.setDrawRange(0, (6 * this.n) / 4);
    this.mesh.visible = this.n > 0;
    if (this.n === 0) return;
    for (const corners of [this.place, this.film, this.under]) {
      corners.clearUpdateRanges();
      corners.addUpdateRange(0, this.n * corners.itemSize);
      corners.needsUpdate = true;
    }
  }

  private disc(node: FuelNode): void {
    const { x, y, z } = node;
    const r = ROOM * reachOf(node);
    const k = opacity(node);
    this.lieOn(null);
    this.corner(x - r, y, z - r, -1, -1, 0, k);
    this.corner(x - r, y, z + r, -1, 1, 0, k);
    this.corner(x + r, y, z + r, 1, 1, 0, k);
    this.corner(x + r, y, z - r, 1, -1, 0, k);
  }

  private ribbon(a: FuelNode, b: FuelNode): void {
    const k = (opacity(a) + opacity(b)) / 2;
    this.lieOn(this.discUnder(a, b));
    sideways(a.prev, a, b);
    const ax = side.x * ROOM * a.w;
    const az = side.z * ROOM * a.w;
    sideways(a, b, b.next);
    const bx = side.x * ROOM * b.w;
    const bz = side.z * ROOM * b.w;
    this.corner(a.x - ax, a.y, a.z - az, 0, -ROOM, 1, k);
    this.corner(b.x - bx, b.y, b.z - bz, 1, -ROOM, 1, k);
    this.corner(b.x + bx, b.y, b.z + bz, 1, ROOM, 1, k);
    this.corner(a.x + ax, a.y, a.z + az, 0, ROOM, 1, k);
  }

  /** The pool that covers most of it, else the end of the trail: where both lie, it must not be twice as dark. */
  private discUnder(a: FuelNode, b: FuelNode): FuelNode | null {
    const x = (a.x + b.x) / 2;
    const z = (a.z + b.z) / 2;
    let deepest = -Math.max(a.seg, b.seg);
    let under = a.prev ? (b.next ? null : b) : a;
    for (const pool of this.pools) {
      const deep = reachOf(pool) - flat(pool.x - x, pool.z - z);
      if (deep <= deepest) continue;
      deepest = deep;
      under = pool;
    }
    return under;
  }

  /** For the next four corners. */
  private lieOn(disc: FuelNode | null): void {
    const { array } = this.under;
    const last = 4 * (this.n + 4);
    for (let i = 4 * this.n; i < last; i += 4) {
      array[i] = disc ? disc.x : 0;
      array[i + 1] = disc ? disc.z : 0;
      array[i + 2] = disc ? 1 / (ROOM * reachOf(disc)) : 0;
      array[i + 3] = disc ? opacity(disc) : 0;
    }
  }

  private corner(x: number, y: number, z: number, u: number, v: number, kind: number, k: number): void {
    const i = this.n++;
    const place = this.place.array;
    place[3 * i] = x;
    place[3 * i + 1] = y + LIFT;
    place[3 * i + 2] = z;
    const film = this.film.array;
    film[4 * i] = u;
    film[4 * i + 1] = v;
    film[4 * i + 2] = kind;
    film[4 * i + 3] = k;
  }
}

const opacity = ({ L }: FuelNode): number => Math.min(1, 0.55 + 30 * L);

const values = (size: number): BufferAttribute =>
  new BufferAttribute(new Float32Array(4 * 2 * MAXN * size), size).setUsage(DynamicDrawUsage);

/** Two triangles for each four corners. */
function squares(most: number): BufferAttribute {
  const index = new Uint16Array(6 * most);
  for (let i = 0; i < most; i++)
    index.set(
      [0, 1, 2, 0, 2, 3].map((corner) => 4 * i + corner),
      6 * i,
    );
  return new BufferAttribute(index, 1);
}

const side = { x: 0, z: 0 };

/** Writes the unit vector across a trail from a by b to c, at b: neighbours share it, and meet without a gap. */
function sideways(a: FuelNode | null, b: FuelNode, c: FuelNode | null): void {
  side.x = side.z = 0;
  if (a) addWay(a, b);
  if (c) addWay(b, c);
  const { x, z } = side;
  const length = flat(x, z) || 1;
  side.x = z / length;
  side.z = -x / length;
}

function addWay(from: FuelNode, to: FuelNode): void {
  const d = flat(to.x - from.x, to.z - from.z) || 1;
  side.x += (to.x - from.x) / d;
  side.z += (to.z - from.z) / d;
}

const VARYINGS = /* glsl */ `
varying vec2 vGround; // m
varying vec4 vFilm;
varying vec4 vUnder;
`;

const FILM = /* glsl */ `
uniform float uFilmTime;
vec3 filmShine; // reflected straight up, by colour,
float filmGlare; // and at a flat angle
${NOISE2}

// d: 0 in the middle .. 1 at the edge, which the ground frays by n
float fuelCover(float d, float n) {
  return 1.0 - smoothstep(0.69, 0.81, d + n);
}

vec4 fuelFilm() {
  vec2 g = 2.2 * vGround;
  float clouds = 0.55 * noise2(g) + 0.3 * noise2(2.3 * g + 7.1) + 0.15 * noise2(5.3 * g - 3.3);
  float fine = noise2(11.0 * vGround);
  float n = 0.75 * clouds + 0.25 * fine;
  bool ribbon = vFilm.z > 0.5;
  float d = ribbon ? abs(vFilm.y) : length(vFilm.xy);
  float frays = 0.65 * (n - 0.5);
  float cover = 0.8 * vFilm.w * fuelCover(d, ribbon ? frays + 0.9 * (fine - 0.45) : frays);
  if (ribbon && vUnder.z > 0.0) {
    float below = 0.8 * vUnder.w * fuelCover(vUnder.z * distance(vGround, vUnder.xy), frays);
    cover = (cover - below) / (1.0 - below);
  }
  if (cover < 0.015) discard;
  float thickness = 2.4 * n + (ribbon ? 0.5 : 1.6) * d + 0.04 * uFilmTime;
  vec3 rainbow = 0.5 + 0.42 * cos(6.2832 * (thickness + vec3(0.0, 0.33, 0.67)));
  float thin = 0.1 + 0.32 * smoothstep(0.15, 0.85, d);
  filmShine = 0.03 + 0.2 * thin * rainbow;
  filmGlare = ribbon ? 0.25 : 1.0; // little lies there, and soaks in
  return vec4(vec3(0.015) + 0.025 * thin * rainbow, cover);
}
`;

function filmMaterial(uFilmTime: { value: number }, surroundings: Texture | null): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    roughness: 0.12,
    metalness: 0,
    envMap: surroundings,
    transparent: true,
    depthWrite: false,
    side: DoubleSide, // a ribbon in a hairpin may be turned over
    forceSinglePass: true,
    polygonOffset: true, // or the floor would shine through from afar
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
  return patched(material, 'fuel on the ground', (shader) => {
    shader.uniforms.uFilmTime = uFilmTime;
    let place = after(
      shader.vertexShader,
      'common',
      `attribute vec4 aFilm;\nattribute vec4 aUnder;${VARYINGS}`,
    );
    place = after(place, 'begin_vertex', 'vGround = position.xz;\nvFilm = aFilm;\nvUnder = aUnder;');
    shader.vertexShader = place;
    let look = after(shader.fragmentShader, 'common', VARYINGS + FILM);
    look = after(look, 'color_fragment', 'diffuseColor = fuelFilm();');
    look = after(
      look,
      'lights_physical_fragment',
      'material.specularColor = material.specularColorBlended = filmShine;\nmaterial.specularF90 = filmGlare;',
    );
    shader.fragmentShader = after(
      look,
      'normal_fragment_begin',
      'normal = normalize((viewMatrix * vec4(0.0, 1.0, 0.0, 0.0)).xyz);',
    );
  });
}
