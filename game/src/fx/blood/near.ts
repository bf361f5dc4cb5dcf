// near.ts: which bodies and moving things a drop could meet. Each marks the square metres of ground from which it can be
// reached, and a drop asks only those that its own metre names: in a fight 750 drops fly among 100 things.

const SIDE = 64; // m; who is farther apart shares a metre, and is told apart by whoever asks

/** A bit for each body or thing, the lowest for the first. The 33rd shares it. */
export type Metres = Int32Array;

export const BITS = 32;

export const newMetres = (): Metres => new Int32Array(SIDE * SIDE);

/** All from one corner to the other, in whole metres. */
export function markNear(metres: Metres, i: number, x0: number, z0: number, x1: number, z1: number): void {
  const bit = 1 << (i % BITS);
  const lastX = Math.min(x1, x0 + SIDE - 1);
  const lastZ = Math.min(z1, z0 + SIDE - 1);
  for (let z = z0; z <= lastZ; z++) {
    for (let x = x0; x <= lastX; x++) metres[metreAt(x, z)] |= bit;
  }
}

export const metreAt = (x: number, z: number) =>
  SIDE * (Math.floor(z) & (SIDE - 1)) + (Math.floor(x) & (SIDE - 1));

/** The first in a mask that is not empty. `mask & (mask - 1)` has the others. */
export const firstOf = (mask: number) => BITS - 1 - Math.clz32(mask & -mask);
