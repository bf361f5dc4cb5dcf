// random-field.ts: a field full of random boxes, the same for the same seed: for tests and measurements.

import { randomizer } from '../core/random';
import { emptyCourse } from './course';
import { World } from './world';

/** Boxes from crates to walls, some high above the floor, around one pool. */
export function randomField(count: number, seed = 1, half = 60): World {
  const random = randomizer(seed);
  const size = () => 0.1 + 4 * random() ** 3;
  return new World(null, null, {
    id: 'random',
    build(W) {
      W.half = half;
      W.pool = { ...W.pool, x0: -5, x1: 3, z0: 2, z1: 9 };
      W.pools = [W.pool];
      for (let i = 0; i < count; i++) {
        const height = size();
        const y = height / 2 + (random() < 0.3 ? 4 * random() : 0);
        const x = (random() * 2 - 1) * (half - 2);
        const z = (random() * 2 - 1) * (half - 2);
        W._box(x, y, z, size(), height, size(), 0xffffff, { hidden: true });
      }
      return emptyCourse();
    },
  });
}
