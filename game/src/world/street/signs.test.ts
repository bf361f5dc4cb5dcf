/*
 * Checks SignAtlas by its results: the pixel rectangles of its signs must not overlap, and the
 * corners of the built faces must run left to right for a viewer on either side. Signs are added
 * first and laid out by build(), so rectangles and corners are read only after it.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { SHOPS } from './shops';
import { SignAtlas, type SignSpec } from './sign-atlas';

const sign = (more: Partial<SignSpec>): SignSpec => ({
  kind: 'board',
  x: 0,
  y: 2,
  z: 0,
  w: 2,
  h: 0.5,
  ry: 0,
  ...more,
});

test('signs lie apart in the atlas, also the longest', () => {
  const atlas = new SignAtlas();
  // The remainders have periods 7 and 5, so 35 different sizes occur, from 0.3 x 0.2 up to 3.9 x
  // 0.8.
  for (let i = 0; i < 90; i++) atlas.add(sign({ w: 0.3 + (i % 7) * 0.6, h: 0.2 + (i % 5) * 0.15 }));
  const long = atlas.add(sign({ w: 20, h: 1 }));
  atlas.build();
  for (const a of atlas.list) {
    expect(a.px + a.pw).toBeLessThanOrEqual(2048);
    for (const b of atlas.list) {
      // Rectangles may touch: an edge that equals the other's still counts as apart.
      const apart = a.px + a.pw <= b.px || b.px + b.pw <= a.px || a.py + a.ph <= b.py || b.py + b.ph <= a.py;
      expect(a === b || apart).toBe(true);
    }
  }
  expect(long.pw / long.ph).toBeCloseTo(20, 1);
});

/** The corners of face n: the first is the one where its text begins, at the bottom. */
function corners(atlas: SignAtlas, n: number): Vector3[] {
  const { position } = atlas.build().geometry.attributes;
  return [0, 1, 2, 3].map((i) => new Vector3().fromBufferAttribute(position, 4 * n + i));
}

test.each([
  { what: 'across the street', ry: 0, front: new Vector3(0, 0, 1) },
  { what: 'along it', ry: Math.PI / 2, front: new Vector3(1, 0, 0) },
])('whoever stands before or behind a sign $what reads it from left to right', ({ ry, front }) => {
  const atlas = new SignAtlas();
  atlas.add(sign({ ry, back: 0.1 }));
  for (const [n, towards] of [front, front.clone().negate()].entries()) {
    const [from, to, above] = corners(atlas, n);
    // With ry = 0 the front gives (0, 1, 0) x (0, 0, 1) = (1, 0, 0): its text must run towards +x,
    // that of the back towards -x.
    const right = new Vector3(0, 1, 0).cross(towards); // of whoever looks at it
    expect(to.clone().sub(from).normalize().dot(right)).toBeCloseTo(1);
    expect(above.y).toBeGreaterThan(to.y);
    expect(from.dot(towards)).toBeCloseTo(n === 0 ? 0 : 0.1);
  }
});

test('a street has thirty shops to choose from, and an atlas may stay empty', () => {
  expect(SHOPS).toHaveLength(30);
  expect(new SignAtlas().build().geometry.index?.count).toBe(0);
});
