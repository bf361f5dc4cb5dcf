// cut-edge.ts: the edge of a cut through the skin: short pieces, one from each triangle, chained into closed loops.

import { add, cross, dot, lerp3, scale, sub, type Vec3 } from '../shape/vectors';

/** One corner of the edge, and the vertex whose region it shows. */
export interface EdgePoint {
  p: Vec3;
  v: number;
}

export type Loop = EdgePoint[];

const GRID = 1e5; // points per metre that count as one

/** Loops around n or against it, the largest first, without those that lie inside a larger one. */
export function closedLoops(pieces: readonly (readonly [EdgePoint, EdgePoint])[], n: Vec3): Loop[] {
  const loops = chain(pieces)
    .filter((loop) => loop.length > 2)
    .map((loop) => ({ loop, area: Math.abs(dot(areaOf(loop), n)) }))
    .sort((a, b) => b.area - a.area)
    .map(({ loop }) => loop);
  // Where a limb grows out of the trunk, one tube runs on inside the other: the outer face covers both.
  return loops.filter((loop, i) => !loops.slice(0, i).some((outer) => surrounds(outer, middle(loop), n)));
}

const keyOf = ([x, y, z]: Vec3) => `${Math.round(GRID * x)},${Math.round(GRID * y)},${Math.round(GRID * z)}`;

function chain(pieces: readonly (readonly [EdgePoint, EdgePoint])[]): Loop[] {
  const next = new Map<string, EdgePoint[]>();
  for (const [from, to] of pieces) {
    const key = keyOf(from.p);
    if (key === keyOf(to.p)) continue; // skin without height, as across a joint
    const ways = next.get(key);
    if (ways) ways.push(to);
    else next.set(key, [to]);
  }
  const loops: Loop[] = [];
  for (const start of next.keys()) {
    const loop: Loop = [];
    for (let to = next.get(start)?.pop(); to; to = next.get(keyOf(to.p))?.pop()) loop.push(to);
    if (loop.length > 0) loops.push(loop);
  }
  return loops;
}

const middle = (loop: Loop): Vec3 => scale(loop.map(({ p }) => p).reduce(add), 1 / loop.length);

/** Twice the enclosed area, as a normal. */
export function areaOf(loop: Loop): Vec3 {
  const o = loop[0].p;
  let sum: Vec3 = [0, 0, 0];
  for (let i = 1; i + 1 < loop.length; i++) {
    sum = add(sum, cross(sub(loop[i].p, o), sub(loop[i + 1].p, o)));
  }
  return sum;
}

/** Whether the loop winds around p, seen along n. */
function surrounds(loop: Loop, p: Vec3, n: Vec3): boolean {
  let turn = 0;
  loop.forEach(({ p: a }, i) => {
    const [u, v] = [sub(a, p), sub(loop[(i + 1) % loop.length].p, p)];
    const flat = (w: Vec3) => sub(w, scale(n, dot(w, n)));
    turn += Math.atan2(dot(cross(flat(u), flat(v)), n), dot(flat(u), flat(v)));
  });
  return Math.abs(turn) > Math.PI;
}

/** m along the loop to the end of each side. */
export function sideEnds(loop: Loop): number[] {
  let length = 0;
  return loop.map(({ p }, i) => {
    length += Math.hypot(...sub(loop[(i + 1) % loop.length].p, p));
    return length;
  });
}

/** Points of the loop at even distances of about `step` m, at least twelve. */
export function evenly(loop: Loop, step: number): Loop {
  const ends = sideEnds(loop);
  const length = ends.at(-1)!;
  const count = Math.max(12, Math.round(length / step));
  return Array.from({ length: count }, (_, k) => {
    const at = (k * length) / count;
    const i = ends.findIndex((end) => end > at);
    const [a, b, start] = [loop[i], loop[(i + 1) % loop.length], ends[i - 1] ?? 0];
    const t = (at - start) / (ends[i] - start);
    return { p: lerp3(a.p, b.p, t), v: t < 0.5 ? a.v : b.v };
  });
}
