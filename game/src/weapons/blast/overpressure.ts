// overpressure.ts: how hard the air strikes, by charge and distance.

export const W_TNT = 0.25; // kg, a hand grenade's charge
const NEAREST = 0.12; // m

/** kPa at r m from a charge whose mass has the cube root `wr`. Mills' law for the scaled distance r / wr. */
export function overpressure(r: number, wr = Math.cbrt(W_TNT)): number {
  const Z = Math.max(NEAREST, r) / wr;
  return Math.max(0, 1772 / Z ** 3 - 114 / Z ** 2 + 108 / Z);
}

/** The same for one charge. */
export type Overpressure = (r: number) => number;
