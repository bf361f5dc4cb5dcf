// random.ts: draws that the game's rules are written in.

/** A number from a up to b. */
export const uniform = (a: number, b: number): number => a + (b - a) * Math.random();

/** Whether something with the probability p happens; certain from 1 on. */
export const chance = (p: number): boolean => Math.random() < p;

export const either = <T>(a: T, b: T): T => (chance(0.5) ? a : b);
