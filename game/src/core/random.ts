// random.ts: chance, as the game's rules draw on it.

/** A number from a up to b. */
export const uniform = (a: number, b: number): number => a + (b - a) * Math.random();

/** Whether something with the probability p happens; certain from 1 on. */
export const chance = (p: number): boolean => Math.random() < p;

export const either = <T>(a: T, b: T): T => (chance(0.5) ? a : b);

/** Numbers in 0..1 that repeat with their seed, a whole number above 0: for pictures, looks and tests. */
export function randomizer(seed: number): () => number {
  let s = seed; // the minimal standard generator
  return () => {
    s = (s * 16807) % 2147483647;
    return s / 2147483647;
  };
}

/** Numbers in 0..1 that repeat with their seed, 0 included: what is drawn with them looks the same on every load. */
export function congruential(seed: number): () => number {
  let s = seed >>> 0;
  return () => {
    s = (Math.imul(s, 1664525) + 1013904223) >>> 0;
    return s / 2 ** 32;
  };
}
