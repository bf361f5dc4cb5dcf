// ring-tables.ts: turns tables of cross-sections into rings, and rest points into weights.

import type { Ring, Weights } from './mesh-builder';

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
    for (; cuts < cutYs.length && row[0]! < cutYs[cuts]!; cuts++) {
      const above = rows[k - 1]!;
      const y = cutYs[cuts]!;
      const t = (above[0]! - y) / (above[0]! - row[0]!);
      const between = above.map((value, column) => (column ? value + (row[column]! - value) * t : y));
      segments.at(-1)!.push(ring(between));
      segments.push([ring(between)]);
    }
    segments.at(-1)!.push(ring(row));
  });
  return segments;
}

export const only = (bone: number): Weights => [[bone, 1]];

export const mix = (b0: number, b1: number, t: number): Weights => [
  [b0, 1 - t],
  [b1, t],
];

/** Gives `bone` the share t of the whole. */
export const share = (weights: Weights, bone: number, t: number): Weights =>
  t > 0 ? [...weights.map(([b, w]) => [b, w * (1 - t)] as const), [bone, t]] : weights;
