// transform.ts: points and directions through the bones' matrices: column-major 4x4, 16 numbers from `o` on.
// The 3x3 part is a rotation times one uniform scale, since people come in other sizes; the inverses allow for it.

/** out = M (x, y, z, 1) */
export function xformPoint(
  m: Float32Array,
  o: number,
  x: number,
  y: number,
  z: number,
  out: Float32Array,
  at: number,
): void {
  out[at] = m[o] * x + m[o + 4] * y + m[o + 8] * z + m[o + 12];
  out[at + 1] = m[o + 1] * x + m[o + 5] * y + m[o + 9] * z + m[o + 13];
  out[at + 2] = m[o + 2] * x + m[o + 6] * y + m[o + 10] * z + m[o + 14];
}

/** out = M (x, y, z, 0) */
export function xformDir(
  m: Float32Array,
  o: number,
  x: number,
  y: number,
  z: number,
  out: Float32Array,
  at: number,
): void {
  out[at] = m[o] * x + m[o + 4] * y + m[o + 8] * z;
  out[at + 1] = m[o + 1] * x + m[o + 5] * y + m[o + 9] * z;
  out[at + 2] = m[o + 2] * x + m[o + 6] * y + m[o + 10] * z;
}

/** Undoes xformDir. A world point goes to the bone by this, less the bone's origin. */
export function xformDirInv(
  m: Float32Array,
  o: number,
  x: number,
  y: number,
  z: number,
  out: Float32Array,
  at: number,
): void {
  const k = 1 / squaredScale(m, o);
  out[at] = k * (m[o] * x + m[o + 1] * y + m[o + 2] * z);
  out[at + 1] = k * (m[o + 4] * x + m[o + 5] * y + m[o + 6] * z);
  out[at + 2] = k * (m[o + 8] * x + m[o + 9] * y + m[o + 10] * z);
}

/** Writes the inverse of the matrix; out may not overlap it. */
export function invertRigid(m: Float32Array, o: number, out: Float32Array, at = 0): void {
  const k = 1 / squaredScale(m, o);
  const x = m[o + 12];
  const y = m[o + 13];
  const z = m[o + 14];
  for (let row = 0; row < 3; row++) {
    const a = k * m[o + 4 * row];
    const b = k * m[o + 4 * row + 1];
    const c = k * m[o + 4 * row + 2];
    out[at + row] = a;
    out[at + 4 + row] = b;
    out[at + 8 + row] = c;
    out[at + 12 + row] = -(a * x + b * y + c * z);
    out[at + 4 * row + 3] = 0;
  }
  out[at + 15] = 1;
}

/** From the rest pose to the world: `mats` = frames x inv for each bone, where `inv` undoes its rest frame. */
export function placeBones(
  mats: Float32Array,
  frames: Float32Array,
  inv: Float32Array,
  count = frames.length / 16,
): void {
  for (let o = 0; o < 16 * count; o += 16) {
    for (let col = o; col < o + 12; col += 4) {
      xformDir(frames, o, inv[col], inv[col + 1], inv[col + 2], mats, col);
    }
    xformPoint(frames, o, inv[o + 12], inv[o + 13], inv[o + 14], mats, o + 12);
    mats[o + 15] = 1;
  }
}

/** A collapsed bone has none: its inverse is zero, not infinite. */
function squaredScale(m: Float32Array, o: number): number {
  return m[o] ** 2 + m[o + 1] ** 2 + m[o + 2] ** 2 || 1;
}
