// curves.ts: the two curves that physiology is written in.

export function clamp01(x: number): number {
  return Math.min(1, Math.max(0, x));
}

/** 0 at a, 1 at b, level at both ends. */
export function smoothstep(a: number, b: number, x: number): number {
  const t = clamp01((x - a) / (b - a));
  return t * t * (3 - 2 * t);
}
