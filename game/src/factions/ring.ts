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
  profile: readonly (readonly [out: number, along: number])[];
}

const SECTORS = 24;

const centre = new Vector3();
const axis = new Vector3();
const e1 = new Vector3();
const e2 = new Vector3();
const p = new Vector3();
const q = new Vector3();

export function ringGeometry(body: MeshBody, ring: Ring): BufferGeometry {
  const { rest, from, to, at, profile } = ring;
  centre.fromArray(rest, 3 * from);
  axis.fromArray(rest, 3 * to).sub(centre);
  centre.addScaledVector(axis, at);
  axis.normalize();
  e1.set(1, 0, 0);
  if (Math.abs(axis.x) >= 0.9) e1.set(0, 1, 0);
  e1.addScaledVector(axis, -e1.dot(axis)).normalize();
  e2.crossVectors(axis, e1);
  const radii = sectorRadii(body, ring);

  const n = profile.length;
  const position = new Float32Array(3 * SECTORS * n);
  const index: number[] = [];
  for (let k = 0; k < SECTORS; k++) {
    const a = (2 * Math.PI * k) / SECTORS;
    for (const [i, [out, along]] of profile.entries()) {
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
  return bound(position, index, ring.bone);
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
