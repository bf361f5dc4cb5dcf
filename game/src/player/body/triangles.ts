// triangles.ts: the body's triangles in the order in which they can be hidden: one arm, the trunk with the legs, the
// other arm, the head. Fingers are left out: the player's own do what the hands do.

import { BufferAttribute, type BufferGeometry } from 'three';
import { FINGER_RANGES } from '../../body/shape/human-mesh';
import type { MeshBody } from '../../body/shape/mesh-body';
import { isCutFace } from '../../body/shape/regions';
import { B } from '../../body/skeleton/bones';

export interface BodyParts {
  readonly whole: BufferAttribute;
  readonly arms: BufferAttribute; // the left one first, each with its upper half at the outer end
  readonly leftArm: number; // corners of it in `arms`
  readonly upper: readonly [left: number, right: number]; // and of the upper halves
  /** Group 0 is drawn, group 1 only throws its shadow. */
  show(geometry: BufferGeometry, firstPerson: boolean, right: boolean, left: boolean): void;
}

const LEFT = 0;
const TRUNK = 1;
const RIGHT = 2;
const HEAD = 3;

const PART = new Uint8Array(Object.keys(B).length).fill(TRUNK);
for (const bone of [B.UPARM2_L, B.FORE1_L, B.FORE2_L, B.HAND_L]) PART[bone] = LEFT;
for (const bone of [B.UPARM2_R, B.FORE1_R, B.FORE2_R, B.HAND_R]) PART[bone] = RIGHT;
for (const bone of [B.HEAD, B.NECK]) PART[bone] = HEAD;

/** Before the eye the arm goes on up to the shoulder: while a gun is loaded its middle comes into the picture. */
const SLEEVE: readonly number[] = [B.UPARM1_L, B.UPARM1_R];

export function partTriangles(body: MeshBody): BodyParts {
  const { idx, si, tris, triCut } = body;
  const lists: number[][] = [[], [], [], []];
  const sleeves: readonly [left: number[], right: number[]] = [[], []];
  const finger = (v: number) => FINGER_RANGES.some(([first, end]) => v >= first && v < end);
  for (let t = 0; t < tris; t++) {
    const corners = [idx[3 * t], idx[3 * t + 1], idx[3 * t + 2]];
    if (isCutFace(triCut[t]) || finger(corners[0])) continue;
    // One that joins two parts goes with the one that is hidden
    const part = corners.map((v) => PART[si[4 * v]]).find((p) => p !== TRUNK) ?? TRUNK;
    lists[part].push(...corners);
    const sleeve = SLEEVE.indexOf(si[4 * corners[0]]);
    if (part === TRUNK && sleeve >= 0 && corners.every((v) => si[4 * v] === SLEEVE[sleeve]))
      sleeves[sleeve].push(...corners);
  }
  const arms = [...sleeves[0], ...lists[LEFT], ...lists[RIGHT], ...sleeves[1]];
  lists[TRUNK].push(...closeRims(lists[TRUNK], body.pos));
  const ends = lists.map((_, k) => lists.slice(0, k + 1).reduce((sum, { length }) => sum + length, 0));
  const whole = lists.flat();
  return {
    whole: new BufferAttribute(new Uint32Array(whole), 1),
    arms: new BufferAttribute(new Uint32Array(arms), 1),
    leftArm: sleeves[0].length + lists[LEFT].length,
    upper: [sleeves[0].length, sleeves[1].length],
    show(geometry, firstPerson, right, left) {
      const from = firstPerson && left ? ends[LEFT] : 0;
      const to = firstPerson ? (right ? ends[TRUNK] : ends[RIGHT]) : whole.length;
      geometry.clearGroups();
      geometry.addGroup(from, to - from, 0);
      if (from > 0) geometry.addGroup(0, from, 1);
      if (to < whole.length) geometry.addGroup(to, whole.length - to, 1);
    },
  };
}

/** Lids on the openings at neck and arms, or a look down would go into the body. */
function closeRims(corners: readonly number[], pos: Float32Array): number[] {
  const firsts = new Map<string, number>();
  const place = (v: number) => {
    const key = [pos[3 * v], pos[3 * v + 1], pos[3 * v + 2]].map((x) => Math.round(1e5 * x)).join();
    const first = firsts.get(key) ?? v;
    firsts.set(key, first);
    return first;
  };
  const edges = new Map<string, readonly [number, number]>();
  for (let i = 0; i < corners.length; i += 3) {
    const [a, b, c] = [place(corners[i]), place(corners[i + 1]), place(corners[i + 2])];
    if (a === b || b === c || c === a) continue;
    for (const [from, to] of [
      [a, b],
      [b, c],
      [c, a],
    ] as const) {
      if (!edges.delete(`${to},${from}`)) edges.set(`${from},${to}`, [from, to]);
    }
  }
  const next = new Map<number, number>();
  for (const [from, to] of edges.values()) next.set(to, from); // a lid turns the other way
  const lids: number[] = [];
  while (next.size > 0) {
    const [start] = next.keys();
    const rim: number[] = [];
    for (let v: number | undefined = start; v !== undefined; ) {
      rim.push(v);
      const after: number | undefined = next.get(v);
      next.delete(v);
      v = after === start ? undefined : after;
    }
    for (let i = 1; i + 1 < rim.length; i++) lids.push(rim[0], rim[i], rim[i + 1]);
  }
  return lids;
}
