// sharks.ts: three sharks that hunt among twenty swimmers who bleed: what they add to a frame, and what they allocate.

import { randomizer } from '../../game/src/core/random';
import type { Game } from '../../game/src/game';
import { addSwimmer, cutArm, hunt, openSea } from '../../game/src/sharks/trial';
import type { Row } from './rows';

const SWIMMERS = 20;
const SECONDS = 30;
const FRAMES = 60 * SECONDS;
const STEPS = 10_000;

/**
 * Lets the hunt run as a whole and takes the sharks' share out of it: 5400 ms in all with 360 ms
 * of sharks leave 5040, which gives 2.8 and 0.2 ms per frame and a ratio of 0.07.
 */
export function benchSharks(): Row[] {
  const random = Math.random;
  Math.random = randomizer(1);
  try {
    const game = openSea();
    // A grid of five by four, 4 m apart, around the origin: n = 7 swims at x = 0, z = -4.
    for (let n = 0; n < SWIMMERS; n++) cutArm(addSwimmer(game, 4 * (n % 5) - 8, 4 * Math.floor(n / 5) - 8));
    for (let n = 0; n < 3; n++) game.shark?.cycle();
    // Before the clocks are put in, so these first five seconds count nowhere.
    hunt(game, 5);
    const sharks = timeSharks(game);
    const start = performance.now();
    hunt(game, SECONDS);
    // sharks.ms has grown during the hunt, as it is the same object that the timed methods add to.
    // It must be read after the hunt.
    const rest = performance.now() - start - sharks.ms;
    return [
      { what: `${SWIMMERS} swimmers who bleed`, value: rest / FRAMES, unit: 'ms per frame' },
      { what: 'three sharks who hunt them', value: sharks.ms / FRAMES, unit: 'ms per frame' },
      { what: 'what the sharks add', value: sharks.ms / rest, unit: '(goal: below 0.1)' },
      { what: 'heap growth', value: heapGrowth(game), unit: `KB per ${STEPS} substeps of three sharks` },
    ];
  } finally {
    // Also when a measurement throws; otherwise later benchmarks would go on with the seeded
    // numbers.
    Math.random = random;
  }
}

/** From now on it counts the time that the sharks themselves take. */
function timeSharks({ shark }: Game): { ms: number } {
  const spent = { ms: 0 };
  if (!shark) return spent;
  // Taken off the object, they lose their `this`; the wrapper gives it back with apply.
  const { update, step } = shark;
  const timed =
    <A extends unknown[]>(work: (...args: A) => void) =>
    (...args: A) => {
      const start = performance.now();
      work.apply(shark, args);
      spent.ms += performance.now() - start;
    };
  shark.update = timed(update);
  shark.step = timed(step);
  return spent;
}

/**
 * Steps each shark directly, past the timed methods, so that the clocks add nothing to the heap.
 */
function heapGrowth({ shark }: Game): number {
  const sharks = shark?.list ?? [];
  const work = () => {
    for (let n = 0; n < STEPS; n++) for (const each of sharks) each.step();
  };
  // One round uncounted, so that what is set up on first use doesn't pass for growth.
  work();
  let least = Number.POSITIVE_INFINITY;
  for (let round = 0; round < 5; round++) {
    const before = process.memoryUsage().heapUsed;
    work();
    const grown = process.memoryUsage().heapUsed - before;
    // A heap that shrank was collected during the round, which says nothing about what was
    // allocated. If that happens in all five, the result stays infinite.
    if (grown >= 0) least = Math.min(least, grown);
  }
  return least / 1024;
}
