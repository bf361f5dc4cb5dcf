// constraints.ts: the distances that hold an animal together, as flat arrays for the solver's inner loop.

import type { BodyDef, Pair, Particle, Range } from '../../shape/body-def';
import { Q, type QuadPose, restDist } from './particles';

/** Factors of the pair's rest distance, and the group: 0 always, 1 + i while bone i is whole, -(1 + i) broken. */
type Row = readonly [a: Particle, b: Particle, min: number, max: number, group: number];

type Constraints = Pick<BodyDef, 'NC' | 'C_A' | 'C_B' | 'C_MIN' | 'C_MAX' | 'C_K' | 'C_GROUP'>;

const RIGID: Range = [1, 1];

export function quadConstraints(pose: QuadPose): Constraints {
  const rows = [...trunk(), ...head(), ...tailAndPaws(), ...bends(pose), ...longBones(pose)];
  const distance = (a: Particle, b: Particle) => restDist(pose.REST, a, b);
  return {
    NC: rows.length,
    C_A: Int16Array.from(rows, (row) => row[0]),
    C_B: Int16Array.from(rows, (row) => row[1]),
    C_MIN: Float32Array.from(rows, ([a, b, min]) => distance(a, b) * min), // m
    C_MAX: Float32Array.from(rows, ([a, b, , max]) => distance(a, b) * max), // m
    C_K: new Float32Array(rows.length).fill(1),
    C_GROUP: Int8Array.from(rows, (row) => row[4]),
  };
}

const link = ([min, max]: Range, ...pairs: Pair[]): Row[] => pairs.map(([a, b]) => [a, b, min, max, 0]);

/** Two rigid blocks, pelvis and rib cage with the neck's base, and the loin between them. */
const trunk = (): Row[] => [
  ...link(RIGID, [Q.PELVIS, Q.HIP_L], [Q.PELVIS, Q.HIP_R], [Q.HIP_L, Q.HIP_R]),
  ...link(RIGID, [Q.CHEST, Q.SHO_L], [Q.CHEST, Q.SHO_R], [Q.SHO_L, Q.SHO_R]),
  ...link(RIGID, [Q.CHEST, Q.NECK], [Q.NECK, Q.SHO_L], [Q.NECK, Q.SHO_R]),
  ...link(RIGID, [Q.LUMBAR, Q.PELVIS], [Q.LUMBAR, Q.CHEST]),
  ...link([0.86, 1.03], [Q.PELVIS, Q.CHEST]), // the back arches up and sags
  ...link([0.86, 1.08], [Q.HIP_L, Q.SHO_L], [Q.HIP_R, Q.SHO_R]), // bends sideways
  ...link([0.9, 1.07], [Q.HIP_L, Q.SHO_R], [Q.HIP_R, Q.SHO_L]), // twists
  ...link([0.92, 1.04], [Q.LUMBAR, Q.NECK]),
  ...link([0.9, 1.06], [Q.LUMBAR, Q.HIP_L], [Q.LUMBAR, Q.HIP_R]),
];

/** Two rigid triangles with the edge from skull to crown in common: the muzzle folds on it, the neck swings both. */
const head = (): Row[] => [
  ...link(RIGID, [Q.NECK, Q.HEAD], [Q.HEAD, Q.SNOUT], [Q.HEAD, Q.CROWN], [Q.SNOUT, Q.CROWN]),
  ...link(RIGID, [Q.NECK, Q.CROWN]),
  ...link([0.8, 1.12], [Q.NECK, Q.SNOUT]),
  ...link([0.6, 1.08], [Q.CHEST, Q.HEAD]),
  ...link([0.65, 1.15], [Q.SHO_L, Q.HEAD], [Q.SHO_R, Q.HEAD]),
  ...link([0.55, 1.12], [Q.CHEST, Q.SNOUT]),
];

const tailAndPaws = (): Row[] => [
  ...link(RIGID, [Q.PELVIS, Q.TAIL]),
  ...link([0.7, 1.25], [Q.HIP_L, Q.TAIL], [Q.HIP_R, Q.TAIL]),
  ...link([0.75, 1.02], [Q.LUMBAR, Q.TAIL]),
  ...link(RIGID, [Q.WRI_L, Q.FPAW_L], [Q.WRI_R, Q.FPAW_R], [Q.HOCK_L, Q.HPAW_L], [Q.HOCK_R, Q.HPAW_R]),
];

function bends({ REST }: QuadPose): Row[] {
  /** Lets the chain a-joint-c fold to an inner angle of `least` degrees and stretch to a share of its length. */
  const bend = (a: Particle, joint: Particle, c: Particle, least: number, stretch: number): Row => {
    const upper = restDist(REST, a, joint);
    const lower = restDist(REST, joint, c);
    const fold = Math.cos((least * Math.PI) / 180);
    const chord = Math.sqrt(upper ** 2 + lower ** 2 - 2 * upper * lower * fold);
    const rest = restDist(REST, a, c);
    return [a, c, chord / rest, (stretch * (upper + lower)) / rest, 0];
  };
  return [0, 1].flatMap((s) => [
    bend(Q.SHO_L + s, Q.ELB_L + s, Q.WRI_L + s, 40, 1),
    bend(Q.ELB_L + s, Q.WRI_L + s, Q.FPAW_L + s, 45, 1),
    bend(Q.HIP_L + s, Q.KNEE_L + s, Q.HOCK_L + s, 35, 0.99),
    bend(Q.KNEE_L + s, Q.HOCK_L + s, Q.HPAW_L + s, 40, 0.99),
  ]);
}

/** One rod while the bone is whole; two fragments that cannot fold onto each other once it is broken. */
const longBones = ({ LONG_BONES }: QuadPose): Row[] =>
  LONG_BONES.flatMap(({ prox, mid, dist }, i): Row[] => [
    [prox, dist, 1, 1, 1 + i],
    [prox, mid, 1, 1, -(1 + i)],
    [mid, dist, 1, 1, -(1 + i)],
    [prox, dist, 0.32, 1, -(1 + i)],
  ]);
