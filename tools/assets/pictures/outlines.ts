// outlines.ts: fills closed outlines with colour, with smooth edges.

import type { Picture } from './picture-file';

export type Point = readonly [x: number, y: number];
export type Outline = readonly Point[];

const LINES = 8; // that each row of pixels is cut into

/**
 * How much of each pixel lies inside, 0 to 1. An outline inside another one is a hole when it runs the other way
 * round.
 */
export function coverage(outlines: readonly Outline[], width: number, height: number): Float32Array {
  const covered = new Float32Array(width * height);
  const edges = outlines.flatMap((points) =>
    points.map((a, i) => [a, points[(i + 1) % points.length]] as const),
  );
  for (let line = 0; line < height * LINES; line++) {
    const y = (line + 0.5) / LINES;
    const row = covered.subarray(width * Math.floor(line / LINES), width * (Math.floor(line / LINES) + 1));
    fillLine(row, crossings(edges, y));
  }
  return covered;
}

/** Of a horizontal line, from left to right; `way` 1 for edges that lead down. */
function crossings(edges: readonly (readonly [Point, Point])[], y: number): { x: number; way: number }[] {
  const found: { x: number; way: number }[] = [];
  for (const [[ax, ay], [bx, by]] of edges) {
    if (ay <= y === by <= y) continue;
    found.push({ x: ax + ((y - ay) / (by - ay)) * (bx - ax), way: ay <= y ? 1 : -1 });
  }
  return found.sort((a, b) => a.x - b.x);
}

function fillLine(row: Float32Array, found: { x: number; way: number }[]): void {
  let depth = 0;
  for (let i = 0; i + 1 < found.length; i++) {
    depth += found[i].way;
    if (depth !== 0) addSpan(row, Math.max(0, found[i].x), Math.min(row.length, found[i + 1].x));
  }
}

function addSpan(row: Float32Array, from: number, to: number): void {
  for (let x = Math.floor(from); x < to; x++) {
    row[x] += Math.max(0, Math.min(x + 1, to) - Math.max(x, from)) / LINES;
  }
}

/** Lays a colour over the picture wherever `covered` says so. */
export function paint(
  { data }: Picture,
  covered: Float32Array,
  [r, g, b]: readonly [number, number, number],
  strength = 1,
): void {
  for (let i = 0; i < covered.length; i++) {
    const over = Math.min(1, covered[i]) * strength;
    if (over === 0) continue;
    const under = (data[4 * i + 3] / 255) * (1 - over);
    const alpha = over + under;
    const mix = (top: number, at: number) => (top * over + data[at] * under) / alpha;
    data.set([mix(r, 4 * i), mix(g, 4 * i + 1), mix(b, 4 * i + 2), 255 * alpha], 4 * i);
  }
}
