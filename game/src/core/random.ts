// random.ts: chance, as the game's rules draw on it.

/** A number from a up to b. */
export const uniform = (a: number, b: number): number => a + (b - a) * Math.random();

/** Whether something with the probability p happens; certain from 1 on. */
export const chance = (p: number): boolean => Math.random() < p;

export const either = <T>(a: T, b: T): T => (chance(0.5) ? a : b);

/** Any of them, all alike. */
export const oneOf = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)];

/** One of them, as often as its weight says. */
export function pick<T>(lots: readonly (readonly [T, weight: number])[]): T {
  let left = Math.random() * lots.reduce((sum, [, weight]) => sum + weight, 0);
  for (const [what, weight] of lots) {
    left -= weight;
    if (left <= 0) return what;
  }
  return lots[0][0];
}

/** The same things in any order. */
export function shuffled<T>(list: readonly T[]): T[] {
  const order = [...list];
  for (let i = order.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1));
    [order[i], order[j]] = [order[j], order[i]];
  }
  return order;
}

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
