// overlap.ts: whether two rectangles that lie turned on the ground overlap, and the shortest way to part them.

import { FRACTION } from '../../core/maths';

/** On the ground: its middle, half its length and width, m, and the direction of its length. */
export interface Rectangle {
  x: number;
  z: number;
  halfLength: number;
  halfWidth: number;
  fx: number;
  fz: number;
}

export function rectangle(): Rectangle {
  return { x: FRACTION, z: FRACTION, halfLength: FRACTION, halfWidth: FRACTION, fx: FRACTION, fz: FRACTION };
}

/** How the last two that overlapped did: by how many metres, and along which way from the first to the second. */
export const overlap = { depth: FRACTION, nx: FRACTION, nz: FRACTION };

/**
 * Fills `overlap`. False as soon as a side of one of them parts the two (separating axes). `from`: where the middle of the
 * second was before. It leaves the first on the side on which it came.
 */
export function overlaps(A: Rectangle, B: Rectangle, from: { x: number; z: number } = B): boolean {
  overlap.depth = Number.POSITIVE_INFINITY;
  return (
    alongAxis(A, B, from, A.fx, A.fz) &&
    alongAxis(A, B, from, A.fz, -A.fx) &&
    alongAxis(A, B, from, B.fx, B.fz) &&
    alongAxis(A, B, from, B.fz, -B.fx)
  );
}

function alongAxis(
  A: Rectangle,
  B: Rectangle,
  from: { x: number; z: number },
  ax: number,
  az: number,
): boolean {
  const d = (B.x - A.x) * ax + (B.z - A.z) * az;
  const both = reach(A, ax, az) + reach(B, ax, az);
  if (both <= Math.abs(d)) return false;
  const way = (from.x - A.x) * ax + (from.z - A.z) * az < 0 ? -1 : 1;
  const depth = both - way * d;
  if (depth >= overlap.depth) return true;
  overlap.depth = depth;
  overlap.nx = way * ax;
  overlap.nz = way * az;
  return true;
}

/** From its middle to its farthest corner along the direction (ax, az), m. */
export function reach({ halfLength, halfWidth, fx, fz }: Rectangle, ax: number, az: number): number {
  return halfLength * Math.abs(fx * ax + fz * az) + halfWidth * Math.abs(fz * ax - fx * az);
}
