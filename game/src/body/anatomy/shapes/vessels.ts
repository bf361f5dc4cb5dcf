// vessels.ts: arteries, veins and nerves as one network. Each segment starts where the one before it ends, so that a
// bending limb shows one vessel without a gap. Tracing still meets the straight capsules.

import { clamp, smooth } from '../../../core/maths';
import type { SkinBone } from '../../shape/body-def';
import type { Vec3 } from '../../shape/vectors';
import { type Accumulator, groupOf, linear, type Tissue } from './accumulator';
import { beyond, type Capsule, distance, ringTube, type Sample, spline, type TubeEnds } from './chains';

/** What a vessel continues from, where neither its name nor its place tells. By id, else by the name without its side. */
const VPARENT: Readonly<Record<string, string>> = {
  axillary: 'subclavian',
  brachial: 'axillary',
  radial: 'brachial',
  ulnar: 'brachial',
  aorta_abd: 'aorta',
  iliac: 'aorta_abd',
  femoral: 'iliac',
  popliteal: 'femoral',
  tibial: 'popliteal',
  tibial_a: 'popliteal',
  renal: 'aorta_abd',
  mesenteric: 'aorta_abd',
  carotid_l: 'aorta', // on the left straight from the arch
  subclavian_l: 'aorta',
  carotid_r: 'brachio_tr',
  subclavian_r: 'brachio_tr',
  iliac_v: 'vena_cava',
  femoral_v: 'iliac_v',
  saphenous: 'femoral_v',
  saph_small: 'popliteal_v',
  radialn: 'plexus',
  median: 'plexus',
  tibialn: 'sciatic',
  peroneal: 'sciatic',
};

interface Segment {
  s: Capsule;
  name: string; // without its side
  side: string; // l, r or nothing
  parent?: Segment;
  children: Segment[];
  nodes: Vec3[];
  path: Vec3[]; // smoothly through them
  blend: number; // m from a junction in which it passes over to its own bone
}

const SIDES = 6;

/** Yields now and then. */
export function* vesselNet(g: Accumulator, list: readonly Capsule[]): Generator<undefined> {
  const net = list.map(segment);
  for (const one of net) {
    one.parent = parentOf(one, net);
    one.parent?.children.push(one);
  }
  for (const one of net) one.nodes = nodesOf(one);
  for (const one of net) one.path = pathOf(one);
  yield;
  for (const one of net) {
    if (one.parent) continue;
    addWithBranches(g, one);
    yield;
  }
}

function addWithBranches(g: Accumulator, one: Segment, trunk?: TubeEnds): void {
  const { s, parent, children } = one;
  const goesOn = parent && continuing(parent) === one;
  g.group = groupOf(s.kind);
  const ends = ringTube(g, samplesOf(one), SIDES, [!parent, children.length === 0], {
    before: goesOn ? parent.path.at(-2) : undefined,
    u: goesOn ? trunk?.u : undefined,
    after: continuing(one)?.path[1],
  });
  if (trunk) for (let i = 0; i < SIDES; i++) g.bonds.push(trunk.last + i, ends.first + i);
  for (const child of children) addWithBranches(g, child, ends);
}

/** The child that takes over its direction; the others branch off. */
const continuing = ({ name, children }: Segment): Segment | undefined =>
  children.find((child) => child.name === name) ?? children[0];

function segment(s: Capsule): Segment {
  const [, name = s.id, side = ''] = s.id.match(/^(.*)_([lr])$/) ?? [];
  const blend = clamp(0.3 * distance(s.a, s.b), 0.012, 0.06);
  return { s, name, side, children: [], nodes: [], path: [], blend };
}

const NEAR = 0.1; // m, between parts that belong together by name
const TOUCHING = 0.006; // m

function parentOf({ s, name, side }: Segment, net: readonly Segment[]): Segment | undefined {
  const nearest = (within: number, suits: (p: Segment) => boolean): Segment | undefined => {
    let best: Segment | undefined;
    let least = Number.POSITIVE_INFINITY;
    for (const p of net) {
      const gap = distance(p.s.b, s.a);
      if (p.s === s || gap > within || gap >= least || !suits(p)) continue;
      best = p;
      least = gap;
    }
    return best;
  };
  const from = VPARENT[s.id] ?? VPARENT[name];
  return (
    nearest(NEAR, (p) => p.s.id === s.id && p.s.index < s.index) ??
    nearest(TOUCHING, (p) => p.s.kind === s.kind) ??
    (from ? nearest(NEAR, (p) => p.name === from && (p.side === '' || p.side === side)) : undefined)
  );
}

function nodesOf({ s, parent }: Segment): Vec3[] {
  if (!parent) return [s.a, s.b];
  const start = parent.s.b;
  return distance(start, s.a) > 0.004 ? [start, s.a, s.b] : [start, s.b];
}

/** Parent and child see the same points around their junction, so they share its direction. */
function pathOf(one: Segment): Vec3[] {
  const { parent, nodes } = one;
  const last = nodes.length - 1;
  const next = continuing(one);
  const around = [
    parent ? parent.nodes[parent.nodes.length - 2] : beyond(nodes[1], nodes[0]),
    ...nodes,
    next ? next.nodes[1] : beyond(nodes[last - 1], nodes[last]),
  ];
  return nodes.slice(1).flatMap((to, i) => {
    const steps = clamp(Math.round(distance(nodes[i], to) / 0.02), 2, 10);
    const point = (k: number) => spline(around[i], nodes[i], to, around[i + 3], k / steps);
    return Array.from({ length: steps + 1 }, (_, k) => point(k)).slice(i > 0 ? 1 : 0);
  });
}

function samplesOf(one: Segment): Sample[] {
  const { s, parent, blend, path } = one;
  const ways = [0]; // m from the start
  for (let k = 1; k < path.length; k++) ways.push(ways[k - 1] + distance(path[k], path[k - 1]));
  const whole = ways[path.length - 1];
  const color = linear(s.color ?? 0xffffff);
  return path.map((p, k) => {
    const tissue: Tissue = { color, struct: s.index, ...bonesAt(one, ways[k], whole - ways[k]) };
    const own = Math.min(1, ways[k] / (1.5 * blend)); // a branch begins as wide as what it leaves
    return { p, r: parent ? parent.s.r + (s.r - parent.s.r) * own : s.r, tissue };
  });
}

function bonesAt(one: Segment, fromStart: number, toEnd: number): Pick<Tissue, 'bone' | 'bone2' | 'w2'> {
  const { s, parent, blend } = one;
  const { bone } = s;
  const fade = (way: number) => smooth(1 - way / blend);
  if (parent && parent.s.bone !== bone && fromStart < blend) {
    // Half and half, unless the trunk goes on there and keeps the junction to itself
    const share = tailBone(parent) === bone ? 0.5 : 1;
    return { bone, bone2: parent.s.bone, w2: share * fade(fromStart) };
  }
  const tail = tailBone(one);
  if (tail !== bone && toEnd < blend) return { bone, bone2: tail, w2: 0.5 * fade(toEnd) };
  return { bone };
}

/** The bone that a segment's far end shares. */
function tailBone({ s, children }: Segment): SkinBone {
  const goesOn = children.length === 0 || children.some((child) => child.s.bone === s.bone);
  return goesOn ? s.bone : children[0].s.bone;
}
