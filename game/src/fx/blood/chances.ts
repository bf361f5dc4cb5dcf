// chances.ts: blood draws chances of its own. What bodies do stays the same, whether blood is shown or not.
//
// The state lies in an array: as a variable, every new value would be put on the heap.

/** Whoever wants the same drops again puts back what it was. */
export const state = new Uint32Array([0x9e3779b9]);

/** A number from 0 up to 1. */
export function rnd(): number {
  // xorshift32: every number but 0 comes once in 4,294,967,295 draws
  let s = state[0];
  s ^= s << 13;
  s ^= s >>> 17;
  s ^= s << 5;
  state[0] = s;
  return (s >>> 0) / 0x100000000;
}

/** An angle, rad. */
export const anyWay = (): number => 2 * Math.PI * rnd();
