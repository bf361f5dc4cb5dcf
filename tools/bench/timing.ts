// timing.ts: how the benchmarks time their work and put it into rows.

import type { Row } from './rows';

/** Milliseconds of the best round: other work on the machine only ever slows one down. */
export function bestRound(rounds: number, work: () => void): number {
  let best = Number.POSITIVE_INFINITY;
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

/** The mean of many frames' milliseconds, and what a slow frame takes. */
export function frameRows(what: string, ms: readonly number[]): Row[] {
  const mean = ms.reduce((sum, v) => sum + v, 0) / ms.length;
  const slow = ms.toSorted((a, b) => a - b)[Math.floor(0.99 * ms.length)];
  return [
    { what, value: mean, unit: 'ms per frame' },
    { what: 'the same in one frame of a hundred', value: slow, unit: 'ms' },
  ];
}
