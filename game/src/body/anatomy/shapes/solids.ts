// solids.ts: the two simple solids of which most of the anatomy is made: a tube along points, and a blob.

import type { RestPoint } from '../../shape/body-def';
import { add, cross, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import type { Accumulator, Tissue } from './accumulator';

/** `radius` at t = 0 (first point) to 1 (last). `flatten` scales the second axis of the cross-section. */
export function tube(
  g: Accumulator,
  points: readonly Vec3[],
  sides: number,
  radius: (t: number) => number,
  tissue: Tissue,
  flatten = 1,
): void {
  const last = points.length - 1;
  const axes = points.map((_, k) => axisAt(points, k));
  const first = g.nv;
  for (const [k, point] of points.entries()) {
    const { u, w } = crossSection(axes[k]);
    const r = radius(k / last);
    for (let i = 0; i < sides; i++) {
      const angle = (2 * Math.PI * i) / sides;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const out = add(scale(u, cos * r), scale(w, sin * r * flatten));
      g.v(add(point, out), normalize(add(scale(u, cos), scale(w, sin / Math.max(0.2, flatten)))), tissue);
    }
  }
  joinRings(g, first, points.length, sides);
  closeEnd(g, first, sides, g.v(points[0], scale(axes[0], -1), tissue));
  closeEnd(g, first + last * sides, sides, g.v(points[last], axes[last], tissue));
}

/** Direction of a path at its point k, from its neighbours. */
function axisAt(points: readonly Vec3[], k: number): Vec3 {
  const next = points[Math.min(k + 1, points.length - 1)];
  return normalize(sub(next, points[Math.max(k - 1, 0)]));
}

/** Two axes across a direction; for a direction of no length, zero too. */
export function crossSection(d: Vec3): { u: Vec3; w: Vec3 } {
  const u = normalize(cross(d, Math.abs(d[1]) < 0.9 ? [0, 1, 0] : [1, 0, 0]));
  return { u, w: cross(d, u) };
}

/** Walls between rings of `sides` vertices that follow each other from `first` on. */
export function joinRings(g: Accumulator, first: number, rings: number, sides: number): void {
  for (let k = 0; k < rings - 1; k++) {
    for (let i = 0; i < sides; i++) {
      const a = first + k * sides + i;
      const b = first + k * sides + ((i + 1) % sides);
      g.idx.push(a, a + sides, b, b, a + sides, b + sides);
    }
  }
}

export function closeEnd(g: Accumulator, ring: number, sides: number, centre: number): void {
  for (let i = 0; i < sides; i++) g.idx.push(centre, ring + ((i + 1) % sides), ring + i);
}

/** Factors for the axes at a point of the unit sphere; lx is +1 at the end b and -1 at a. */
export type Deform = (lx: number, ly: number, lz: number) => Vec3;

const UNCHANGED: Deform = () => [1, 1, 1];

/** An ellipsoid from a to b and r1 beyond both, r1 thick one way and r2 the other. Without b it stands upright. */
export function blob(
  g: Accumulator,
  { a, b }: { a: RestPoint; b: RestPoint | null },
  [r1, r2]: readonly [r1: number, r2: number],
  tissue: Tissue,
  { deform = UNCHANGED, sides = 16, stacks = 12 }: { deform?: Deform; sides?: number; stacks?: number } = {},
): void {
  const centre = b ? lerp3(a, b, 0.5) : a;
  const axis: Vec3 = b ? normalize(sub(b, a)) : [0, 1, 0];
  const half = b ? Math.hypot(...sub(b, a)) / 2 + r1 : r1;
  const { u, w } = crossSection(axis);
  const along = (x: number, y: number, z: number) => add(add(scale(axis, x), scale(u, y)), scale(w, z));
  const first = g.nv;
  for (let j = 0; j <= stacks; j++) {
    const [lx, ring] = [Math.cos((Math.PI * j) / stacks), Math.sin((Math.PI * j) / stacks)];
    for (let i = 0; i < sides; i++) {
      const angle = (2 * Math.PI * i) / sides;
      const [ly, lz] = [ring * Math.cos(angle), ring * Math.sin(angle)];
      const [kx, ky, kz] = deform(lx, ly, lz);
      const [sx, sy, sz] = [half * kx, r1 * ky, r2 * kz];
      g.v(add(centre, along(lx * sx, ly * sy, lz * sz)), normalize(along(lx / sx, ly / sy, lz / sz)), tissue);
    }
  }
  joinRings(g, first, stacks + 1, sides);
}
