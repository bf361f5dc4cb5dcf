/*
 * Checks by sampling points that the hidden basins close every pool below ground without filling
 * any. Records pass through `sanitizeCompiled` before `poolsOf` sees them, as in play. The last
 * test builds a whole world from such a record and asks its physics for the bottom and the side.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { World } from '../../world';
import { buildCustom } from './build';
import { poolsOf } from './pools';
import { sanitizeCompiled } from './sanitize';

const poolsIn = (pools: object[], boxes: number[] = []) =>
  poolsOf(sanitizeCompiled({ water: { level: -0.1, pools }, boxes }));

test('nothing leaves a pool under the ground, nor two that touch', () => {
  const { pools, basins } = poolsIn([
    { x0: 0, x1: 4, z0: 0, z1: 4, floor: -1 },
    { x0: 4, x1: 7, z0: 1, z1: 9, floor: -3 },
  ]);
  const isSolid = (x: number, y: number, z: number) =>
    basins.some((b) => x >= b[0] && x <= b[3] && y >= b[1] && y <= b[4] && z >= b[2] && z <= b[5]);
  // Strict edges are enough: samples start at -0.45 and step by 0.3, so none lands on a pool's
  // side.
  const bottomAt = (x: number, z: number) =>
    Math.min(0, ...pools.filter((p) => x > p.x0 && x < p.x1 && z > p.z0 && z < p.z1).map((p) => p.floor));
  for (let x = -0.45; x < 7.5; x += 0.3) {
    for (let z = -0.45; z < 9.5; z += 0.3) {
      const bottom = bottomAt(x, z);
      // 0.4 m stays within the 0.5 m thickness of the hidden walls, so a point this near a deeper
      // pool must lie in its bank.
      const beside = [-0.4, 0.4].flatMap((d) => [bottomAt(x + d, z), bottomAt(x, z + d)]);
      if (bottom < 0) expect(isSolid(x, bottom + 0.05, z), `over ${x}, ${z}`).toBe(false);
      // At x 3.75, z 2.55 the bottom is -1 and the neighbour's -3, so all between must be solid.
      const deepest = Math.min(bottom - 0.1, ...beside.filter((y) => y < bottom));
      if (bottom === 0 && deepest > -0.2) continue; // dry land
      for (let y = bottom - 0.05; y > deepest; y -= 0.2)
        expect(isSolid(x, y, z), `${x}, ${y}, ${z}`).toBe(true);
    }
  }
});

test('a pool is as deep as the basin that the map has for it, and never too shallow', () => {
  const pool = { x0: 0, x1: 4, z0: 0, z1: 4, floor: -0.1 };
  const basin = [-1, -3, -1, 5, -2, 5, 0, 1];
  // Level -0.1 less the least depth of 0.2 gives -0.3; below, the box's top at -2 wins until the
  // pool's own floor is lower.
  expect(poolsIn([pool]).pools[0].floor).toBeCloseTo(-0.3);
  expect(poolsIn([pool], basin).pools[0]).toMatchObject({ floor: -2, lip: 0.04, water: -0.1 });
  expect(poolsIn([{ ...pool, floor: -4 }], basin).pools[0].floor).toBe(-4);
});

test('whoever falls into a pool without walls of its own finds a bottom and a side', () => {
  const compiled = sanitizeCompiled({ water: { pools: [{ x0: 0, x1: 4, z0: 0, z1: 4, floor: -3 }] } });
  const W = new World(null, null, {
    id: 'pond',
    build: (world) => buildCustom(world, { compiled, gltf: null }),
  });
  // The ray starts at x 2 and meets the side at x 4, hence 2.
  expect(W.groundAt(2, 2, -1)).toBeCloseTo(-3);
  expect(W.raycast(2, -1, 2, 1, 0, 0, 99, new Vector3())).toBeCloseTo(2);
});
