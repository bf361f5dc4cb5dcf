// table.ts: every generated sound, and how many variants of it there are.

/** Samples of one variant at `sr` samples/s, drawn from `rnd` alone. */
export type Generator = (sr: number, rnd: () => number) => Float32Array;

export const GEN: Readonly<Record<string, Generator>> = {};

export const VARIANTS: Readonly<Record<string, number>> = {};
