// hash.ts: the one source of chance in the maze. All that it decides repeats every PERIOD, and is the same on every load.

export const PERIOD = 64; // m, along x and along z
export const CELL = 4; // m
export const CELLS = PERIOD / CELL; // on each side of a period
export const ZONE = 16; // m
export const ZONE_CELLS = ZONE / CELL;
export const ZONES = PERIOD / ZONE; // on each side of a period
export const HALF = 60; // m: the maze is built from -HALF to HALF
export const CEILING = 2.7; // m

/** The remainder that is never negative. */
export const mod = (v: number, n: number): number => ((v % n) + n) % n;

/** 0..1 for a cell and one of the questions that are asked about it. */
export function hash(i: number, j: number, question: number): number {
  let h =
    Math.imul(mod(i, CELLS), 374761393) +
    Math.imul(mod(j, CELLS), 668265263) +
    Math.imul(question, 2147483647);
  h >>>= 0;
  h = Math.imul(h ^ (h >>> 13), 1274126177) >>> 0;
  return ((h ^ (h >>> 16)) >>> 0) / 2 ** 32;
}

/** The answers to one question after the other. */
export function answers(i: number, j: number, first: number): () => number {
  let question = first;
  return () => hash(i, j, question++);
}

/** A cell's number within its period. */
export const cellNumber = (wi: number, wj: number): number => CELLS * mod(wi, CELLS) + mod(wj, CELLS);

/** From cell to cell over what is built, west to east and each column from north to south. */
export function* builtCells(): Generator<readonly [wi: number, wj: number]> {
  const last = HALF / CELL;
  for (let wi = -last; wi < last; wi++) for (let wj = -last; wj < last; wj++) yield [wi, wj];
}

/** Zones that reach into what is built. */
export function* builtZones(): Generator<readonly [zx: number, zz: number]> {
  for (let zx = -ZONES; zx < ZONES; zx++) for (let zz = -ZONES; zz < ZONES; zz++) yield [zx, zz];
}
