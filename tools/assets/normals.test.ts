/*
 * Shades a bevelled plate together with its twin across Z = 0 and compares the corners of both
 * halves, places and normals alike.
 */
import type { BufferGeometry } from 'three';
import { expect, test } from 'vitest';
import { bothSides, plate } from './guns/shapes';
import { shadedGeometry } from './normals';

test('a piece and its twin on the other side catch the light alike', () => {
  const ear = plate(
    [
      [-12, 0],
      [12, 0],
      [8, 20, 6],
      [-8, 20, 6],
    ],
    2.4,
  ).translate(0, 0, 11);
  const corners = cornersOf(shadedGeometry(bothSides(ear)));
  // The left half is folded onto the right one: z changes its sign in the place and in the normal.
  const left = corners.filter(([, , z]) => z < 0).map(([x, y, z, nx, ny, nz]) => [x, y, -z, nx, ny, -nz]);
  const right = corners.filter(([, , z]) => z > 0);
  // Sorted as text, because the two halves may list their corners in a different order.
  expect(left.map(String).sort()).toEqual(right.map(String).sort());
});

/** Each corner's place and normal, to a hundredth. */
function cornersOf(geometry: BufferGeometry): number[][] {
  const [at, normal] = [geometry.getAttribute('position'), geometry.getAttribute('normal')];
  return Array.from({ length: at.count }, (_, i) =>
    [at, normal].flatMap((from) =>
      [from.getX(i), from.getY(i), from.getZ(i)].map((value) => Math.round(value * 100) / 100 + 0),
    ),
  );
}
