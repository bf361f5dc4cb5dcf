// seeded.ts: chance that is the same in every run, so that two runs measure the same thing.

import { randomizer } from '../../game/src/core/random';

export function seeded<T>(measure: () => T, seed = 1): T {
  const random = Math.random;
  Math.random = randomizer(seed);
  try {
    return measure();
  } finally {
    Math.random = random;
  }
}
