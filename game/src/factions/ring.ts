// ring.ts: a ring that fits a limb or a neck, measured on the body's own skin.

import { BufferAttribute, BufferGeometry, Vector3 } from 'three';
import type { Particle, SkinBone } from '../body/shape/body-def';
import type { MeshBody } from '../body/shape/mesh-body';

/** Lengths in m, in the rest pose. */
export interface Ring {
  rest: Float32Array;
  from: Particle;
  to: Particle;
  at: number; // share of the way between them
  bone: SkinBone; // that carries it
  on?: ReadonlySet<SkinBone>; // whose skin counts; all when absent
  least: number; // radius
  most: number;
  slab: number; // half the width within which it touches the skin nowhere
  gap: number;
  profile: Profile;
  /** Steel keeps its circle whatever it closes round, and has a lock: at this angle, rad from `from`'s own left. */
  lock?: number;
}

type Profile = readonly (readonly [out: number, along: number])[];

/** How a ring sits on the limb at rest, m. */
export interface Fit {
  readonly shape: BufferGeometry;
  readonly inner: number; // widest radius
  readonly centre: Vector3;
  readonly axis: Vector3; // along the limb
  readonly zero: Vector3; // across it, where angles begin
}

const SECTORS = 24;

const centre = new Vector3();
const axis = new Vector3();
const e1 = new Vector3();
const e2 = new Vector3();
const p = new Vector3();
const q = new Vector3();

export const ringGeometry = (body: MeshBody, ring: Ring): BufferGeometry => fitRing(body, ring).shape;

export function fitRing(body: MeshBody, ring: Ring): Fit {
  const { rest, from, to, at, profile, lock } = ring;
  centre.fromArray(rest, 3 * from);
  axis.fromArray(rest, 3 * to).sub(centre);
  centre.addScaledVector(axis, at);
  axis.normalize();
  e1.set(1, 0, 0);
  if (Math.abs(axis.x) >= 0.9) e1.set(0, 1, 0);
  e1.addScaledVector(axis, -e1.dot(axis)).normalize();
  e2.crossVectors(axis, e1);
  const radii = sectorRadii(body, ring);
  if (lock !== undefined) radii.fill(encircle(radii));
  const inner = Math.max(...radii);

  const n = profile.length;
  const position = new Float32Array(3 * SECTORS * n);
  const index: number[] = [];
  for (let k = 0; k < SECTORS; k++) {
    const a = (2 * Math.PI * k) / SECTORS;
    const section = lock !== undefined && isLock(a - lock) ? profile.map(lockPoint) : profile;
    for (const [i, [out, along]] of section.entries()) {
      const r = radii[k] + out;
      p.copy(centre)
        .addScaledVector(e1, r * Math.cos(a))
        .addScaledVector(e2, r * Math.sin(a))
        .addScaledVector(axis, along)
        .toArray(position, 3 * (k * n + i));
      const [q, j] = [((k + 1) % SECTORS) * n, (i + 1) % n];
      index.push(k * n + i, q + i, q + j, k * n + i, q + j, k * n + j);
    }
  }
  const fit = { inner, centre: centre.clone(), axis: axis.clone(), zero: e1.clone() };
  return { ...fit, shape: bound(position, index, ring.bone) };
}

const LOCK = 0.42; // rad to either side

const isLock = (a: number): boolean => Math.cos(a) > Math.cos(LOCK);

/** A box that stands out from the ring. */
const lockPoint = ([out, along]: Profile[number]): Profile[number] => [
  2.8 * out + (out > 0 ? 0.004 : 0),
  1.5 * along,
];

/** The least circle about an outline: moves `centre` into its middle, and returns its radius. */
function encircle(radii: readonly number[]): number {
  let [x, y, far] = [0, 0, 0];
  for (let i = 1; i <= 200; i++) {
    let [px, py] = [0, 0];
    far = 0;
    for (const [k, r] of radii.entries()) {
      const a = (2 * Math.PI * k) / SECTORS;
      const [dx, dy] = [r * Math.cos(a) - x, r * Math.sin(a) - y];
      const d = Math.hypot(dx, dy);
      if (d > far) [far, px, py] = [d, dx, dy];
    }
    x += px / (i + 1); // less and less toward the farthest point
    y += py / (i + 1);
  }
  centre.addScaledVector(e1, x).addScaledVector(e2, y);
  return far;
}

/** The skin's distance from the axis all round, and a little more. */
function sectorRadii(body: MeshBody, { on, slab, least, most, gap }: Ring): number[] {
  const radii = new Array<number>(SECTORS).fill(least);
  const { idx } = body;
  for (let t = 0; t < idx.length; t += 3) {
    for (let k = 0; k < 3; k++) {
      const [a, b] = [idx[t + k], idx[t + ((k + 1) % 3)]];
      if (on && !(on.has(mainBone(body, a)) && on.has(mainBone(body, b)))) continue;
      for (const along of [-slab, 0, slab]) {
        if (!meets(body, a, b, along)) continue;
        const [x, y] = [p.dot(e1), p.dot(e2)];
        const r = Math.hypot(x, y);
        const sector = Math.round((Math.atan2(y, x) / (2 * Math.PI) + 1) * SECTORS) % SECTORS;
        if (r <= most) radii[sector] = Math.max(radii[sector], r);
      }
    }
  }
  const beside = (k: number) => Math.max(radii[(k + 1) % SECTORS], radii[(k + SECTORS - 1) % SECTORS]);
  return radii.map((r, k) => (r > least ? r : beside(k)) + gap);
}

function mainBone({ si, sw }: MeshBody, v: number): SkinBone {
  let main = 0;
  for (let k = 1; k < 4; k++) if (sw[4 * v + k] > sw[4 * v + main]) main = k;
  return si[4 * v + main];
}

/** Whether the edge from corner a to b crosses the ring's plane, moved by `along`; writes where in `p`, from the centre. */
function meets({ pos }: MeshBody, a: number, b: number, along: number): boolean {
  p.fromArray(pos, 3 * a).sub(centre);
  q.fromArray(pos, 3 * b).sub(centre);
  const from = p.dot(axis) - along;
  const to = q.dot(axis) - along;
  if (from * to > 0 || from === to) return false;
  p.lerp(q, from / (from - to));
  return true;
}

function bound(position: Float32Array, index: number[], bone: SkinBone): BufferGeometry {
  const count = position.length / 3;
  const g = new BufferGeometry();
  g.setAttribute('position', new BufferAttribute(position, 3));
  const bones = new Uint16Array(4 * count);
  const weights = new Float32Array(4 * count);
  for (let v = 0; v < count; v++) {
    bones[4 * v] = bone;
    weights[4 * v] = 1;
  }
  g.setAttribute('skinIndex', new BufferAttribute(bones, 4));
  g.setAttribute('skinWeight', new BufferAttribute(weights, 4));
  g.setIndex(index);
  g.computeVertexNormals();
  p.fromBufferAttribute(g.attributes.position, 3).sub(centre);
  e1.fromBufferAttribute(g.attributes.normal, 3);
  if (e1.dot(p) < 0) {
    g.setIndex(index.reverse());
    g.computeVertexNormals();
  }
  return g;
}
