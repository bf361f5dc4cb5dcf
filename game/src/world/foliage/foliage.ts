// foliage.ts: street trees, bushes and tufts of grass. All plants of a map are two meshes: what is of wood, and what is
// green and moves in the wind.

import {
  BufferGeometry,
  Color,
  Float32BufferAttribute,
  Group,
  type IUniform,
  type Material,
  Mesh,
  MeshStandardMaterial,
  Vector3,
} from 'three';
import { randomizer } from '../../core/random';
import { UV_BUSH, UV_GRASS, UV_LEAF } from './atlas';
import { type Bark, type Cluster, card, cluster, type Leaves, limb } from './shapes';
import { leafMaterial, leafShadow } from './wind';

/** Lengths in m. */
export interface TreeOptions {
  y0?: number; // top of the pit in which it stands
  h?: number; // up to the branches
  crown?: number; // radius
}

const BARK = new Color(0x5e5144);
const ROOT = new Color(0x4a3f35);

export class Foliage {
  readonly rnd: () => number;
  private readonly bark: Bark = { positions: [], normals: [], colors: [] };
  private readonly leaves: Leaves = { positions: [], normals: [], colors: [], uvs: [], sway: [] };
  private readonly clock: IUniform<number> = { value: 0 }; // s

  /** The same seed and the same calls make the same plants. */
  constructor(seed = 1) {
    this.rnd = randomizer(seed || 1); // a generator that begins at 0 stays there
  }

  /** Returns the foot of its trunk. */
  tree(x: number, z: number, { y0 = 0.14, h, crown }: TreeOptions = {}): Vector3 {
    const { rnd } = this;
    const height = h ?? 2.5 + 0.6 * rnd();
    const wide = crown ?? 2 + 0.5 * rnd();
    const foot = new Vector3(x, y0, z);
    const top = this.trunk(foot, height);
    const middle = top.clone().setY(top.y + 0.75 * wide);
    const tint = new Color().setHSL(0.27 + 0.04 * rnd(), 0.55, 0.55);
    const ball = (at: Vector3, r: number, cards: number, size: number, more: Partial<Cluster> = {}): void => {
      cluster(this.leaves, rnd, {
        at,
        r,
        cards,
        crown: middle,
        size,
        region: UV_LEAF,
        tint,
        sway: 1,
        ...more,
      });
    };
    this.branches(top, wide, ball);
    ball(middle.clone().setY(middle.y + 0.45 * wide), 0.55 * wide, 12, 0.55); // or the crown would be flat on top
    // Or one would see through it from below
    ball(middle, 0.7 * wide, 14, 0.6, { tint: tint.clone().multiplyScalar(0.8), sway: 0.8 });
    for (let i = 0; i < 4; i++) {
      this.tuft(x + 0.9 * (rnd() - 0.5), y0, z + 0.9 * (rnd() - 0.5), 0.18 + 0.12 * rnd());
    }
    return foot;
  }

  /** Returns where the branches begin. */
  private trunk({ x, y, z }: Vector3, h: number): Vector3 {
    const { rnd, bark } = this;
    limb(bark, rnd, new Vector3(x, y - 0.05, z), new Vector3(x, y + 0.35, z), 0.22, TRUNK, ROOT, 9);
    const [leanX, leanZ] = [0.2 * (rnd() - 0.5), 0.2 * (rnd() - 0.5)];
    let r = TRUNK;
    let top = new Vector3(x, y + 0.3, z);
    for (let i = 1; i <= 3; i++) {
      const k = i / 3;
      const to = new Vector3(x + leanX * k, y + 0.3 + (h - 0.3) * k, z + leanZ * k);
      to.x += 0.06 * (rnd() - 0.5);
      to.z += 0.06 * (rnd() - 0.5);
      limb(bark, rnd, top.setY(top.y - JOINT), to, r, 0.9 * r, BARK, 8);
      r *= 0.9;
      top = to;
    }
    return top;
  }

  private branches(
    top: Vector3,
    wide: number,
    ball: (at: Vector3, r: number, cards: number, size: number) => void,
  ): void {
    const { rnd, bark } = this;
    const r = 0.9 ** 3 * TRUNK;
    const count = 3 + Math.floor(3 * rnd());
    const start = 2 * Math.PI * rnd();
    for (let i = 0; i < count; i++) {
      const a = start + (2 * Math.PI * i) / count + 0.6 * (rnd() - 0.5);
      const out = wide * (0.45 + 0.3 * rnd());
      const up = wide * (0.55 + 0.5 * rnd());
      const tip = from(top, a, out, up);
      const mid = top.clone().lerp(tip, 0.5);
      mid.y += 0.15;
      limb(bark, rnd, top, mid, 0.75 * r, 0.5 * r, BARK, 6);
      limb(bark, rnd, mid, tip, 0.5 * r, 0.2 * r, BARK, 5);
      ball(tip, 0.62 * wide, 16, 0.55);
      const way = rnd() < 0.5 ? -1 : 1;
      const twig = from(mid, a + way * (0.6 + 0.5 * rnd()), 0.45 * wide, 0.3 * wide);
      limb(bark, rnd, mid, twig, 0.35 * r, 0.14 * r, BARK, 5);
      ball(twig, 0.45 * wide, 9, 0.5);
    }
  }

  /** Stands at the height y, with a radius of R m. */
  bush(x: number, y: number, z: number, R: number): void {
    const { rnd, leaves } = this;
    const tint = new Color().setHSL(0.29 + 0.04 * rnd(), 0.45, 0.42);
    const crown = new Vector3(x, y + 0.8 * R, z);
    const look = { crown, region: UV_BUSH };
    cluster(leaves, rnd, {
      ...look,
      at: crown,
      r: R,
      cards: Math.round(10 + 40 * R),
      size: 0.55 * R,
      tint,
      sway: 0.25,
    });
    cluster(leaves, rnd, {
      ...look,
      at: new Vector3(x, y + 1.25 * R, z),
      r: 0.6 * R,
      cards: Math.round(5 + 14 * R),
      size: 0.45 * R,
      tint: tint.clone().multiplyScalar(1.1),
      sway: 0.3,
    });
  }

  /** Grass, h m high. */
  tuft(x: number, y: number, z: number, h: number): void {
    const { rnd } = this;
    const tint = new Color().setHSL(0.24 + 0.05 * rnd(), 0.5, 0.45 + 0.1 * rnd()).toArray();
    const start = Math.PI * rnd();
    const middle = new Vector3(x, y + h / 2, z);
    const up = new Vector3(0, h / 2, 0);
    for (let i = 0; i < 3; i++) {
      const a = start + (i * Math.PI) / 3;
      const [c, s] = [Math.cos(a), Math.sin(a)];
      const across = new Vector3(0.7 * h * c, 0, 0.7 * h * s);
      const normal = new Vector3(-s, 0.6, c).normalize();
      card(this.leaves, middle, across, up, normal, UV_GRASS, tint, 0.6, 0);
    }
  }

  /** Once, when all plants are there. */
  build(): Group {
    const { bark, leaves, clock } = this;
    const group = new Group();
    if (bark.positions.length > 0) {
      group.add(
        planted(
          geometry(bark),
          new MeshStandardMaterial({ vertexColors: true, roughness: 0.95, metalness: 0 }),
        ),
      );
    }
    if (leaves.positions.length > 0) {
      const g = geometry(leaves);
      g.setAttribute('uv', new Float32BufferAttribute(leaves.uvs, 2));
      g.setAttribute('aSway', new Float32BufferAttribute(leaves.sway, 1));
      const mesh = planted(g, leafMaterial(clock));
      mesh.customDepthMaterial = leafShadow(clock);
      group.add(mesh);
    }
    return group;
  }

  /** Lets the wind blow on for so many seconds of the world. */
  tick(simDt: number): void {
    this.clock.value += simDt;
  }
}

const TRUNK = 0.13; // m, radius
const JOINT = 0.02; // m by which one part stands in the other: bent, they would gape

/** `out` m away in the direction a, and `up` m higher. */
function from({ x, y, z }: Vector3, a: number, out: number, up: number): Vector3 {
  return new Vector3(x + out * Math.cos(a), y + up, z + out * Math.sin(a));
}

function geometry({ positions, normals, colors }: Bark): BufferGeometry {
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('normal', new Float32BufferAttribute(normals, 3))
    .setAttribute('color', new Float32BufferAttribute(colors, 3));
}

function planted(g: BufferGeometry, look: Material): Mesh {
  const mesh = new Mesh(g, look);
  mesh.castShadow = mesh.receiveShadow = true;
  mesh.matrixAutoUpdate = false;
  return mesh;
}
