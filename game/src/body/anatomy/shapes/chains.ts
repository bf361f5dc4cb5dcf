// chains.ts: joins capsules that follow each other, on one bone or several, into continuous tubes that bend with the
// body: smooth through every joint, and moved half by each bone there.

import { smooth } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import { add, cross, dot, lerp3, normalize, scale, sub, type Vec3 } from '../../shape/vectors';
import type { AnatomyStruct } from '../structures';
import type { Accumulator, Tissue } from './accumulator';
import { closeEnd, crossSection, joinRings } from './solids';

/** A structure with two ends. */
export type Capsule = AnatomyStruct & { b: RestPoint };

export const isCapsule = (s: AnatomyStruct): s is Capsule => s.b !== null;

/** segs[j] spans nodes[j] to nodes[j + 1], from either of its ends. */
export interface Chain {
  nodes: Vec3[];
  segs: Capsule[];
}

export function chains(list: readonly Capsule[]): Chain[] {
  const tolerance = Math.max(0.02, 4 * Math.max(...list.map((s) => s.r)));
  const free = [...list];
  const found: Chain[] = [];
  for (let first = free.shift(); first; first = free.shift()) {
    const chain: Chain = { nodes: [first.a, first.b], segs: [first] };
    found.push(chain);
    for (let at = 0; at < free.length; at++) {
      if (!join(chain, free[at], tolerance)) continue;
      free.splice(at, 1);
      at = -1; // one that did not reach may do so now
    }
  }
  return found;
}

/** At whichever end it comes nearest to, if that is near enough. The joint lies halfway. */
function join({ nodes, segs }: Chain, s: Capsule, tolerance: number): boolean {
  const last = nodes.length - 1;
  const ways = [
    { node: last, near: s.a, far: s.b },
    { node: last, near: s.b, far: s.a },
    { node: 0, near: s.b, far: s.a },
    { node: 0, near: s.a, far: s.b },
  ].map((way) => ({ ...way, gap: distance(nodes[way.node], way.near) }));
  const best = ways.reduce((a, b) => (b.gap < a.gap ? b : a));
  if (best.gap > tolerance) return false;
  nodes[best.node] = lerp3(nodes[best.node], best.near, 0.5);
  if (best.node === 0) {
    nodes.unshift(best.far);
    segs.unshift(s);
  } else {
    nodes.push(best.far);
    segs.push(s);
  }
  return true;
}

export const distance = (a: Vec3, b: Vec3): number => Math.hypot(...sub(a, b));

/** A point of segment j, t from 0 to 1. */
export function chainAt({ nodes }: Pick<Chain, 'nodes'>, j: number, t: number): Vec3 {
  const [p1, p2] = [nodes[j], nodes[j + 1]];
  return spline(nodes[j - 1] ?? beyond(p2, p1), p1, p2, nodes[j + 2] ?? beyond(p1, p2), t);
}

/** As far behind b as a lies before it. */
export const beyond = (a: Vec3, b: Vec3): Vec3 => lerp3(a, b, 2);

/** Uniform Catmull-Rom, from p1 to p2. */
export function spline(p0: Vec3, p1: Vec3, p2: Vec3, p3: Vec3, t: number): Vec3 {
  const [t2, t3] = [t * t, t * t * t];
  const w0 = -0.5 * t3 + t2 - 0.5 * t;
  const w1 = 1.5 * t3 - 2.5 * t2 + 1;
  const w2 = -1.5 * t3 + 2 * t2 + 0.5 * t;
  const w3 = 0.5 * t3 - 0.5 * t2;
  return add(add(scale(p0, w0), scale(p1, w1)), add(scale(p2, w2), scale(p3, w3)));
}

const BEND = 0.3; // of a segment, at each end

/** The bones that move that point. */
export function chainBones({ segs }: Chain, j: number, t: number): Pick<Tissue, 'bone' | 'bone2' | 'w2'> {
  const { bone } = segs[j];
  const next = segs[j + 1]?.bone ?? bone;
  const previous = segs[j - 1]?.bone ?? bone;
  if (t > 1 - BEND && next !== bone) return { bone, bone2: next, w2: 0.5 * smooth((t - 1 + BEND) / BEND) };
  if (t < BEND && previous !== bone) return { bone, bone2: previous, w2: 0.5 * smooth(1 - t / BEND) };
  return { bone };
}

export interface Sample {
  p: Vec3;
  r: number;
  tissue: Tissue;
}

/** What a tube goes on from and into, so that the two meet without a gap. */
export interface Joints {
  before?: Vec3; // the last point before its first
  after?: Vec3;
  u?: Vec3; // across, where the tube before it began its last ring
}

/** The first vertices of a tube's first and last ring, and the way across to the latter. */
export interface TubeEnds {
  first: number;
  last: number;
  u: Vec3;
}

/** A round tube through the samples that does not twist. `caps`: which ends are closed. */
export function ringTube(
  g: Accumulator,
  samples: readonly Sample[],
  sides: number,
  caps: readonly [first: boolean, last: boolean] = [true, true],
  joints: Joints = {},
): TubeEnds {
  const points = samples.map(({ p }) => p);
  const end = points.length - 1;
  const first = g.nv;
  let u = joints.u;
  for (const [k, { p, r, tissue }] of samples.entries()) {
    const before = points[k - 1] ?? joints.before ?? p;
    const after = points[k + 1] ?? joints.after ?? p;
    const axis = normalize(sub(after, before));
    u = u ? normalize(sub(u, scale(axis, dot(u, axis)))) : crossSection(axis).u;
    const w = cross(axis, u);
    for (let i = 0; i < sides; i++) {
      const angle = (2 * Math.PI * i) / sides;
      const n = add(scale(u, Math.cos(angle)), scale(w, Math.sin(angle)));
      g.v(add(p, scale(n, r)), n, tissue);
    }
  }
  joinRings(g, first, samples.length, sides);
  const close = (k: number, inner: number) => {
    const out = normalize(sub(points[k], points[inner]));
    closeEnd(g, first + k * sides, sides, g.v(points[k], out, samples[k].tissue));
  };
  if (caps[0]) close(0, 1);
  if (caps[1]) close(end, end - 1);
  return { first, last: first + end * sides, u: u ?? [0, 0, 0] };
}
