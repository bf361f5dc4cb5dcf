// mesh-builder.ts: builds the skinned mesh of a kind of body from tubes of elliptical rings, and the
// mesh of one creature from that. The builder runs at load only.

import * as THREE from 'three';
import { BodySkeleton } from './body-skeleton';
import { addCutFace } from './cut-face';
import { type MeshBody, meshBody } from './mesh-body';
import { bodyNormals } from './normals';
import { BRIDGE, NO_CUT } from './regions';
import { add, cross, dot, normalize, scale, sub, type Vec3 } from './vectors';

export type { MeshBody };

/** Skin bones with their shares, in any order; a bone may come more than once. */
export type Weights = readonly (readonly [bone: number, weight: number])[];

/** One cross-section of a tube, in rest coordinates, m. */
export interface Ring {
  c: Vec3; // centre
  u: Vec3; // unit axes of the ring's plane
  v: Vec3;
  ru: number; // radii along u and v
  rv: number;
  rv2?: number; // in place of rv where the v component is negative
  e?: number; // superellipse exponent: above 2 gives squarer sections
  crowd?: number; // 0 to 1: draws the points around the ring towards +v
  reg?: number;
  w?: Weights; // for the whole ring, in place of the tube's weight function
}

/** Vertices [first, end). */
export type VertexRange = readonly [first: number, end: number];

export interface Tube {
  base: number; // first vertex
  starts: number[]; // first vertex of each ring
  flip: boolean; // the winding was reversed to face outward
}

/** What a creature's skin materials give to its mesh. */
export interface BodyMaterials {
  normal: THREE.Material;
  depth: THREE.Material;
}

const CAP_BULGE = 0.35; // of the capped ring's smaller radius
const LEAST_WEIGHT = 0.0001;
const SLOTS = 4; // bones a vertex
const BODY_REACH = 1.3; // m, around any pose; the creature moves the sphere along

export class MeshBuilder {
  readonly pos: number[] = [];
  readonly skinIdx: number[] = [];
  readonly skinW: number[] = [];
  readonly region: number[] = [];
  readonly cut: number[] = [];
  readonly index: number[] = [];
  /** [proximal tube vertex, distal tube vertex, bridge vertex], flat: they share one normal. */
  readonly pairs: number[] = [];

  get nv(): number {
    return this.region.length;
  }

  pv(i: number): Vec3 {
    return [this.pos[3 * i], this.pos[3 * i + 1], this.pos[3 * i + 2]];
  }

  /** Builds something and tells which vertices it got. */
  part(build: () => void): VertexRange {
    const first = this.nv;
    build();
    return [first, this.nv];
  }

  vert(p: Vec3, weights: Weights, reg: number, cut: number = NO_CUT): number {
    this.pos.push(p[0], p[1], p[2]);
    this.pushWeights(weights);
    this.region.push(reg);
    this.cut.push(cut);
    return this.nv - 1;
  }

  /** The four strongest bones of the list, strongest first, with shares that sum to 1. */
  pushWeights(list: Weights): void {
    if (list.length === 1) {
      this.skinIdx.push(list[0][0], 0, 0, 0);
      this.skinW.push(1, 0, 0, 0);
      return;
    }
    const sums = new Map<number, number>();
    for (const [bone, w] of list) if (w > LEAST_WEIGHT) sums.set(bone, (sums.get(bone) ?? 0) + w);
    const kept = [...sums].sort((a, b) => b[1] - a[1]).slice(0, SLOTS);
    const total = kept.reduce((sum, [, w]) => sum + w, 0);
    for (let k = 0; k < SLOTS; k++) {
      const [bone, w] = kept[k] ?? [0, 0];
      this.skinIdx.push(bone);
      this.skinW.push(w > 0 ? w / total : 0);
    }
  }

  /** Point i of seg on the ring. */
  ringPoint(r: Ring, i: number, seg: number): Vec3 {
    const even = (2 * Math.PI * i) / seg;
    const angle = even + (r.crowd ?? 0) * Math.cos(even);
    let ca = Math.cos(angle);
    let sa = Math.sin(angle);
    if (r.e !== undefined) {
      ca = Math.sign(ca) * Math.abs(ca) ** (2 / r.e);
      sa = Math.sign(sa) * Math.abs(sa) ** (2 / r.e);
    }
    const rv = sa < 0 && r.rv2 !== undefined ? r.rv2 : r.rv;
    return add(r.c, add(scale(r.u, ca * r.ru), scale(r.v, sa * rv)));
  }

  tube(
    rings: readonly Ring[],
    seg: number,
    capStart: boolean,
    capEnd: boolean,
    weightFn: (p: Vec3) => Weights,
    regionFn: (p: Vec3, ring: Ring) => number,
  ): Tube {
    const put = (p: Vec3, ring: Ring) => this.vert(p, ring.w ?? weightFn(p), regionFn(p, ring));
    const starts = rings.map((ring) => {
      const start = this.nv;
      for (let i = 0; i < seg; i++) put(this.ringPoint(ring, i, seg), ring);
      return start;
    });
    const base = starts[0];
    const flip = this.facesInward(rings[0].c, base, starts[1]);
    for (let k = 1; k < rings.length; k++) this.band(starts[k - 1], starts[k], seg, flip);

    const cap = (ring: Ring, neighbour: Ring, start: number) => {
      const inward = normalize(sub(neighbour.c, ring.c));
      const tip = sub(ring.c, scale(inward, CAP_BULGE * Math.min(ring.ru, ring.rv)));
      this.fan(put(tip, ring), start, seg, inward);
    };
    const last = rings.length - 1;
    if (capStart) cap(rings[0], rings[1], base);
    if (capEnd) cap(rings[last], rings[last - 1], starts[last]);
    return { base, starts, flip };
  }

  private facesInward(centre: Vec3, ring0: number, ring1: number): boolean {
    const a = this.pv(ring0);
    const n = cross(sub(this.pv(ring1), a), sub(this.pv(ring0 + 1), a));
    return dot(n, sub(a, centre)) < 0;
  }

  /** The quads between two rings of seg vertices that start at r0 and r1. */
  band(r0: number, r1: number, seg: number, flip: boolean): void {
    for (let i = 0; i < seg; i++) {
      const j = (i + 1) % seg;
      const [a, b, c, d] = [r0 + i, r0 + j, r1 + i, r1 + j];
      if (flip) this.index.push(a, b, c, b, d, c);
      else this.index.push(a, c, b, b, c, d);
    }
  }

  private fan(centre: number, ring: number, seg: number, inward: Vec3): void {
    const c = this.pv(centre);
    for (let i = 0; i < seg; i++) {
      const [a, b] = [ring + i, ring + ((i + 1) % seg)];
      const n = cross(sub(this.pv(a), c), sub(this.pv(b), c));
      if (dot(n, inward) < 0) this.index.push(centre, a, b);
      else this.index.push(centre, b, a);
    }
  }

  /**
   * Joins two tubes that end and begin at the same ring, where cut `id` can part them: a skin bridge that
   * has no height at rest, and one torn face for either side. Neither uses a vertex of the tubes, so whole
   * triangles come and go with the cut.
   * @param a0 first vertex of the proximal tube's last ring, on `boneA`
   * @param b0 first vertex of the distal tube's first ring, on `boneB`
   * @param axis unit vector from the proximal to the distal side
   */
  cutJoint(
    id: number,
    ringA: Ring,
    ringB: Ring,
    seg: number,
    a0: number,
    b0: number,
    flipA: boolean,
    boneA: number,
    boneB: number,
    axis: Vec3,
    boneR: number,
    boneC?: Vec3,
  ): void {
    const copy = (ring: Ring, start: number, bone: number) => {
      const first = this.nv;
      for (let i = 0; i < seg; i++) {
        const p = this.ringPoint(ring, i, seg);
        this.pairs.push(a0 + i, b0 + i, this.vert(p, [[bone, 1]], this.region[start + i], BRIDGE + id));
      }
      return first;
    };
    const proximal = copy(ringA, a0, boneA);
    const distal = copy(ringB, b0, boneB);
    this.band(proximal, distal, seg, flipA);
    const face = { id, seg, axis, boneR, boneC };
    addCutFace(this, { ...face, ring0: a0, bone: boneA, dir: 1 });
    addCutFace(this, { ...face, ring0: b0, bone: boneB, dir: -1 });
  }

  /** An ellipsoid with radii r (x, y, z), seg points around and stacks bands from top to bottom. */
  ellipsoid(c: Vec3, r: Vec3, seg: number, stacks: number, bone: number, reg: number): void {
    const base = this.nv;
    for (let j = 0; j <= stacks; j++) {
      const phi = (Math.PI * j) / stacks;
      for (let i = 0; i < seg; i++) {
        const theta = (2 * Math.PI * i) / seg;
        const out: Vec3 = [
          r[0] * Math.sin(phi) * Math.cos(theta),
          r[1] * Math.cos(phi),
          r[2] * Math.sin(phi) * Math.sin(theta),
        ];
        this.vert(add(c, out), [[bone, 1]], reg);
      }
    }
    for (let j = 0; j < stacks; j++) this.band(base + j * seg, base + (j + 1) * seg, seg, true);
  }

  finish(): MeshBody {
    const geometry = new THREE.BufferGeometry();
    const put = (name: string, array: THREE.TypedArray, size: number) =>
      geometry.setAttribute(name, new THREE.BufferAttribute(array, size));
    put('position', new Float32Array(this.pos), 3);
    put('normal', bodyNormals(this), 3);
    put('skinIndex', new Uint16Array(this.skinIdx), SLOTS);
    put('skinWeight', new Float32Array(this.skinW), SLOTS);
    put('aReg', new Float32Array(this.region), 1);
    put('aCut', new Float32Array(this.cut), 1);
    geometry.setIndex(new THREE.BufferAttribute(new Uint32Array(this.index), 1));
    return meshBody(geometry);
  }
}

export type SkinMesh = THREE.SkinnedMesh & { skeleton: BodySkeleton };

/** One creature's own mesh: it shares all of the body but the colours, which are listed by region code. */
export function createSkinnedMesh(
  body: MeshBody,
  colors: readonly THREE.Color[],
  mats: BodyMaterials,
  restFrames: Float32Array,
  nb: number,
): SkinMesh {
  const geometry = new THREE.BufferGeometry();
  shareArrays(body, geometry);
  geometry.setAttribute('color', new THREE.BufferAttribute(regionColors(body, colors), 3));

  const mesh = new THREE.SkinnedMesh(geometry, mats.normal);
  mesh.customDepthMaterial = mats.depth;
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  // The bones place the body in the world, so the mesh itself stays where it is.
  mesh.matrixAutoUpdate = false;
  const skeleton = new BodySkeleton(restFrames, nb);
  mesh.bind(skeleton, new THREE.Matrix4());
  mesh.boundingSphere = new THREE.Sphere(new THREE.Vector3(), BODY_REACH);
  return Object.assign(mesh, { skeleton });
}

const wearers = new WeakMap<MeshBody, number>();

/** Every array of the body, until `to` is disposed. */
function shareArrays(body: MeshBody, to: THREE.BufferGeometry): void {
  const { index, attributes } = body.geometry;
  to.setIndex(index);
  for (const [name, attribute] of Object.entries(attributes)) to.setAttribute(name, attribute);
  wearers.set(body, (wearers.get(body) ?? 0) + 1);
  // The renderer frees what a disposed geometry holds, and the other creatures still draw with these.
  const free = () => {
    to.removeEventListener('dispose', free);
    const left = (wearers.get(body) ?? 1) - 1;
    wearers.set(body, left);
    to.setIndex(null);
    for (const name of Object.keys(attributes)) {
      if (left > 0 || !body.own?.includes(name)) to.deleteAttribute(name);
    }
  };
  to.addEventListener('dispose', free);
}

function regionColors(body: MeshBody, colors: readonly THREE.Color[]): Float32Array {
  const rgb = new Float32Array(3 * body.verts);
  for (let v = 0; v < body.verts; v++) colors[body.regionArr[v]].toArray(rgb, 3 * v);
  return rgb;
}
