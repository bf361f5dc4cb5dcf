// constraints.ts: the distances that hold a person together, as flat arrays for the solver's inner loop.

import type { Pair, Particle, Range } from '../shape/body-def';
import { LONG_BONES, P, restDist } from './particles';

/** Factors of the pair's rest distance, and the group: 0 always, 1 + i while bone i is whole, -(1 + i) broken. */
type Row = readonly [a: Particle, b: Particle, min: number, max: number, group: number];

const RIGID: Range = [1, 1];

// An older build of the spine, kept for comparison: looser, and not joined to the shoulders.
const legacySpine = typeof location !== 'undefined' && location.search.includes('legacySpine=1');

const rows: Row[] = [];

/** Ankle ranges of the small-step solver: about 20 degrees up and 45 degrees down. */
export const ANKLE_V2: (readonly [constraint: number, min: number, max: number])[] = [];

trunk();
head();
handsAndFeet();
bends();
longBones();

export const NC = rows.length;
export const C_A = Int16Array.from(rows, (row) => row[0]);
export const C_B = Int16Array.from(rows, (row) => row[1]);
export const C_MIN = Float32Array.from(rows, ([a, b, min]) => restDist(a, b) * min); // m
export const C_MAX = Float32Array.from(rows, ([a, b, , max]) => restDist(a, b) * max); // m
export const C_K = new Float32Array(NC).fill(1);
export const C_GROUP = Int8Array.from(rows, (row) => row[4]);

function link([min, max]: Range, ...pairs: Pair[]): void {
  for (const [a, b] of pairs) rows.push([a, b, min, max, 0]);
}

/** Two rigid blocks, pelvis and upper rib cage, with the spine between them. */
function trunk(): void {
  link(RIGID, [P.PELVIS, P.HIP_L], [P.PELVIS, P.HIP_R], [P.HIP_L, P.HIP_R]);
  link(RIGID, [P.CHEST, P.NECK], [P.CHEST, P.SHO_L], [P.CHEST, P.SHO_R]);
  link(RIGID, [P.NECK, P.SHO_L], [P.NECK, P.SHO_R], [P.SHO_L, P.SHO_R]);
  link(RIGID, [P.SPINE, P.PELVIS], [P.SPINE, P.CHEST]);
  link([0.93, 1.06], [P.SPINE, P.HIP_L], [P.SPINE, P.HIP_R]); // the loins bend
  if (legacySpine) link([0.94, 1.03], [P.SPINE, P.NECK]);
  else link([0.99, 1.01], [P.SPINE, P.NECK], [P.SPINE, P.SHO_L], [P.SPINE, P.SHO_R]); // the chest hardly
  link([0.86, 1.04], [P.CHEST, P.PELVIS]); // forward and back
  link([0.9, 1.03], [P.NECK, P.PELVIS]);
  link([0.84, 1.06], [P.SHO_L, P.HIP_L], [P.SHO_R, P.HIP_R]); // sideways
  link([0.88, 1.07], [P.SHO_L, P.HIP_R], [P.SHO_R, P.HIP_L]); // twist
}

function head(): void {
  link(RIGID, [P.NECK, P.HEAD], [P.HEAD, P.FACE], [P.NECK, P.FACE]);
  link([0.84, 1.06], [P.HEAD, P.CHEST]); // bending of the neck
  link([0.84, 1.12], [P.HEAD, P.SHO_L], [P.HEAD, P.SHO_R]);
  link([0.78, 1.1], [P.FACE, P.CHEST]); // turn and nod
  link([0.86, 1.12], [P.FACE, P.SHO_L], [P.FACE, P.SHO_R]);
}

function handsAndFeet(): void {
  link(RIGID, [P.WRI_L, P.HAND_L], [P.WRI_R, P.HAND_R]);
  for (const s of [0, 1]) {
    const [knee, ankle, heel, toe] = [P.KNEE_L + s, P.ANK_L + s, P.HEEL_L + s, P.TOE_L + s];
    link(RIGID, [ankle, heel], [ankle, toe], [heel, toe]);
    ANKLE_V2.push([rows.length, 0.883, 1.18]);
    link([0.93, 1.05], [knee, toe]); // 10 degrees down, 12 up
    ANKLE_V2.push([rows.length, 0.9, 1.026]);
    link([0.95, 1.04], [knee, heel]);
  }
}

function bends(): void {
  for (const s of [0, 1]) {
    bend(P.SHO_L + s, P.ELB_L + s, P.WRI_L + s, 32);
    bend(P.ELB_L + s, P.WRI_L + s, P.HAND_L + s, 110);
  }
  bend(P.HIP_L, P.KNEE_L, P.ANK_L, 30);
  bend(P.HIP_R, P.KNEE_R, P.ANK_R, 30);
}

/** Lets the chain a-joint-c straighten fully and fold to an inner angle of `least` degrees. */
function bend(a: Particle, joint: Particle, c: Particle, least: number): void {
  const upper = restDist(a, joint);
  const lower = restDist(joint, c);
  const chord = Math.sqrt(upper ** 2 + lower ** 2 - 2 * upper * lower * Math.cos((least * Math.PI) / 180));
  const rest = restDist(a, c);
  link([chord / rest, (upper + lower) / rest], [a, c]);
}

/** One rod while the bone is whole; two fragments that cannot fold onto each other once it is broken. */
function longBones(): void {
  LONG_BONES.forEach(({ prox, mid, dist }, i) => {
    rows.push([prox, dist, 1, 1, 1 + i]);
    rows.push([prox, mid, 1, 1, -(1 + i)]);
    rows.push([mid, dist, 1, 1, -(1 + i)]);
    rows.push([prox, dist, 0.32, 1, -(1 + i)]);
  });
}
