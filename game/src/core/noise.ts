// noise.ts: smooth chance on a plane, for whatever has to look ragged.

/** Value noise, 0 to 1. Neighbouring lattice points, one unit apart, don't know of each other. */
export function noise2(x: number, y: number): number {
  const i = Math.floor(x);
  const j = Math.floor(y);
  const u = ease(x - i);
  const v = ease(y - j);
  const near = lattice(i, j) * (1 - u) + lattice(i + 1, j) * u;
  const far = lattice(i, j + 1) * (1 - u) + lattice(i + 1, j + 1) * u;
  return near * (1 - v) + far * v;
}

const ease = (f: number) => f * f * (3 - 2 * f);

// An integer hash in two rounds. The second product is rounded as a double on purpose: Math.imul gives other values.
function lattice(i: number, j: number): number {
  const first = (374761393 * i + 668265263 * j) | 0;
  const second = ((first ^ (first >>> 13)) * 1274126177) | 0;
  return ((second ^ (second >>> 16)) >>> 0) / 2 ** 32;
}
