/*
 * Grows small gardens and reads the vertices of the finished meshes, without drawing anything.
 * `grown` returns one geometry per mesh, bark before leaves, and `build` leaves out a mesh that
 * would be empty.
 */
import { type BufferGeometry, Mesh } from 'three';
import { expect, test } from 'vitest';
import { Foliage } from './foliage';

function grown(seed: number, plant: (plants: Foliage) => void): BufferGeometry[] {
  const plants = new Foliage(seed);
  plant(plants);
  return plants.build().children.map((mesh) => {
    if (!(mesh instanceof Mesh)) throw new Error('Plants are meshes.');
    return mesh.geometry;
  });
}

const garden = (plants: Foliage) => {
  plants.tree(3, -4);
  plants.bush(0, 0.6, 0, 0.4);
};

test('a seed always grows the same plants, other seeds others, and 0 is one of them', () => {
  const positions = (seed: number) => grown(seed, garden).map(({ attributes }) => attributes.position.array);
  expect(positions(5)).toEqual(positions(5));
  expect(positions(5)).not.toEqual(positions(6));
  expect(new Foliage(0).rnd()).toBeGreaterThan(0);
});

test('a tree stands in its pit, its crown above heads; roots of grass hold still', () => {
  const [bark, leaves] = grown(2, (plants) => plants.tree(10, 20, { y0: 0.5, h: 5, crown: 3 }));
  for (const g of [bark, leaves]) g.computeBoundingBox();
  expect(bark.boundingBox?.min.y).toBeCloseTo(0.45);
  // The trunk ends at 0.5 + 5 = 5.5, the crown's middle is 0.75 * 3 higher at 7.75, and the top
  // ball is centred another 0.45 * 3 up, at 9.1.
  expect(leaves.boundingBox?.max.y).toBeGreaterThan(9);
  const { position, aSway } = leaves.attributes;
  let low = 0;
  for (let i = 0; i < position.count; i++) {
    const y = position.getY(i);
    // Tufts root at 0.5 and are at most 0.3 m high, so their tops stay below 0.9.
    if (y < 0.51) low += aSway.getX(i);
    expect(y < 0.9 || y > 2.5).toBe(true);
  }
  expect(low).toBe(0);
});

test('without trees there is no bark, and without plants nothing', () => {
  expect(grown(1, (plants) => plants.tuft(0, 0, 0, 0.3))).toHaveLength(1);
  expect(grown(1, (plants) => plants.tick(1))).toHaveLength(0);
});
