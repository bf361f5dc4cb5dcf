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

/** The same for each of these. They take turns, so that whatever else the machine does slows all of them alike. */
export function bestRounds(rounds: number, ...works: (() => void)[]): number[] {
  const best = works.map(() => Number.POSITIVE_INFINITY);
  for (let round = 0; round < rounds; round++) {
    for (const [i, work] of works.entries()) best[i] = Math.min(best[i], bestRound(1, work));
  }
  return best;
}

const BESIDE = 5; // frames before, and as many after

/** How many times as long as the usual one beside it the worst frame takes. `times`: when each began, ms. */
export function worstHitch(times: readonly number[]): number {
  const ms = times.slice(1).map((t, i) => t - times[i]);
  const hitches = ms.map((v, i) => {
    const beside = [...ms.slice(Math.max(0, i - BESIDE), i), ...ms.slice(i + 1, i + 1 + BESIDE)];
    return v / beside.toSorted((a, b) => a - b)[beside.length >> 1];
  });
  return Math.max(...hitches);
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
