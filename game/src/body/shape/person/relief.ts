// relief.ts: soft swellings and hollows that make a body of smooth tubes.

/** One on each side of the body, m. */
export interface Dab {
  x: number; // from the midline
  y: number;
  wide: number; // over which it fades to a third
  high: number;
  out: number; // forward in front, backward behind
}

/** What the dabs add up to at a point of the front or of the back, m. */
export function reliefAt(dabs: readonly Dab[], x: number, y: number): number {
  let sum = 0;
  for (const dab of dabs) {
    sum += dab.out * Math.exp(-(((Math.abs(x) - dab.x) / dab.wide) ** 2) - ((y - dab.y) / dab.high) ** 2);
  }
  return sum;
}
