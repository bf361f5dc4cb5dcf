// ring-tables.ts: turns tables of cross-sections into rings, and rest points into weights.

import type { Ring, Weights } from './mesh-builder';

/** m from a cut within which its own rings replace a row: normals along a band that thin would show as a line. */
const CROWDED = 0.006;

/**
 * Cuts a table of rows [y, ...], listed from top to bottom, at the given heights, also from top to bottom.
 * Neighbouring segments end and begin at the same place, each with a ring of its own.
 */
export function splitRings(
  rows: readonly number[][],
  cutYs: readonly number[],
  ring: (row: number[]) => Ring,
): Ring[][] {
  const segments: Ring[][] = [[]];
  let cuts = 0;
  rows.forEach((row, k) => {
    if (Math.abs(row[0] - cutYs[cuts]) < CROWDED || Math.abs(row[0] - cutYs[cuts - 1]) < CROWDED) return;
    for (; cuts < cutYs.length && row[0] < cutYs[cuts]; cuts++) {
      const above = rows[k - 1];
      const y = cutYs[cuts];
      const t = (above[0] - y) / (above[0] - row[0]);
      const between = above.map((value, column) => (column ? value + (row[column] - value) * t : y));
      segments.at(-1)!.push(ring(between));
      segments.push([ring(between)]);
    }
    segments.at(-1)!.push(ring(row));
  });
  return segments;
}

/**
 * A table with rows no more than `gap` m apart, which may depend on the height, on smooth curves through the rows
 * given: a body of straight pieces shows its corners at arm's length.
 */
export function finer(rows: readonly number[][], gap: number | ((y: number) => number)): number[][] {
  const slopes = rows.map((_, k) => rows[k].map((_, column) => slopeAt(rows, k, column)));
  return rows.flatMap((row, k) => {
    const next = rows[k + 1];
    if (!next) return [[...row]];
    const height = next[0] - row[0];
    const most = typeof gap === 'number' ? gap : gap(row[0]);
    const pieces = Math.ceil(Math.abs(height) / most - 1e-6);
    return Array.from({ length: pieces }, (_, i) => {
      const t = i / pieces;
      return row.map((value, column) => {
        if (column === 0) return value + t * height;
        const [from, to] = [slopes[k][column] * height, slopes[k + 1][column] * height];
        const ease = t * t * (3 - 2 * t);
        return value + ease * (next[column] - value) + t * (1 - t) * ((1 - t) * from - t * to);
      });
    });
  });
}

/** Slope of a column over the height at row k, level at its peaks so that no curve swings past a given row. */
function slopeAt(rows: readonly number[][], k: number, column: number): number {
  const rise = (from: number[], to: number[]) => (to[column] - from[column]) / (to[0] - from[0]);
  const [above, below] = [rows[k - 1], rows[k + 1]];
  if (!above || !below) return rise(above ?? rows[k], below ?? rows[k]);
  const [a, b] = [rise(above, rows[k]), rise(rows[k], below)];
  return a * b > 0 ? (2 * a * b) / (a + b) : 0;
}

export const only = (bone: number): Weights => [[bone, 1]];

export const mix = (b0: number, b1: number, t: number): Weights => [
  [b0, 1 - t],
  [b1, t],
];

/** Gives `bone` the share t of the whole. */
export const share = (weights: Weights, bone: number, t: number): Weights =>
  t > 0 ? [...weights.map(([b, w]) => [b, w * (1 - t)] as const), [bone, t]] : weights;
