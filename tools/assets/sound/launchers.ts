// launchers.ts: rockets and grenades into their tubes, a grenade out of one, and everything of the taser.

import type { Random } from '../../../game/src/fx/audio/synthesis/blocks';
import { handled, hands } from './handling';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { inARow, lay, rush, silence, uneven } from './noises';
import { makerOf, type Recipes } from './recording';

/** A short cough of powder down a wide, short tube. */
function launch(rnd: Random): Float32Array {
  // Every layer below is added into this buffer. Only their balance counts: the recipe sets no
  // loudness, so record scales the finished sound to its peak anyway.
  const out = silence(0.9);
  // With this loss the ring is brief: about 56 ms for 60 dB at 150 Hz, about 9 ms at 1500 Hz.
  const tube: Thing = { low: 150, high: 1500, modes: 8, loss: 0.16, blow: 0.0014 };
  lay(out, struck(0.9, tube, [{ at: 0, level: 1 }], rnd), 0);
  rush(out, rnd, { rise: 0.0006, fall: 0.016, low: 120, high: 4200, end: 700, grain: 0, level: 0.75 });
  rush(out, rnd, { at: 0.01, rise: 0.01, fall: 0.07, low: 250, high: 2400, end: 500, grain: 60, level: 0.2 });
  rush(out, rnd, { at: 0.03, rise: 0.03, fall: 0.16, low: 90, high: 700, grain: 22, level: 0.09 });
  // handled brings its own cloth noise for each move. Both moves come less than 0.02 s or so after
  // the start, so that noise sets in at or near zero, under the blast.
  lay(
    out,
    handled(
      0.3,
      [
        ['heavy', 0.006, 0.22],
        ['catch', 0.03, 0.08],
      ],
      rnd,
    ),
    0,
  );
  return out;
}

/**
 * Deep tones need about 15 ms to fall by 60 dB and the highest about 2 ms, so one spark is gone
 * before the next main one.
 */
const SPARKED: Thing = { low: 1500, high: 13_000, modes: 9, loss: 0.09, blow: 0.00004, tilt: 0.1 };

const SPARKS = 19; // a second

/** Each spark tears the air in a crack of its own; between them the coil sings. */
function discharge(rnd: Random): Float32Array {
  // taser_use plays this twice from one rnd, so the two bursts differ. With the lead and the pause
  // the recording lasts 0.03 + 5.4 + 0.95 + 5.4 = 11.78 s.
  const length = 5.4;
  const sparks: Touch[] = [];
  // Steps vary by up to 0.9 dB, a factor of 0.90 to 1.11, which gives gaps of about 47 to 58 ms.
  // Stopping 0.06 s early leaves the last spark room to die away.
  for (let t = 0.003; t < length - 0.06; t += uneven(rnd, 0.9) / SPARKS) {
    const level = 0.75 * uneven(rnd);
    sparks.push({ at: t, level });
    // Up to three weaker sparks trail the main one by 0.4 to 5.4 ms, each below half its level.
    for (let k = 0; k < 3; k++)
      if (rnd() < 0.6) sparks.push({ at: t + 0.0004 + 0.005 * rnd(), level: 0.5 * level * rnd() });
  }
  // The list is used twice: here for the ring, below for a crack of noise at the same moments.
  // Both draw from the seeded rnd, so swapping them changes the sound.
  const out = struck(length, SPARKED, sparks, rnd);
  for (const { at, level } of sparks) {
    rush(out, rnd, {
      at,
      rise: 0.0001,
      fall: 0.0012 + 0.002 * rnd(),
      low: 900,
      high: 14_000,
      grain: 0,
      level: 0.55 * level,
    });
  }
  // Rise, hold and seven times the fall come to 5.38 s, just inside the buffer.
  rush(out, rnd, {
    rise: 0.01,
    hold: length - 0.1,
    fall: 0.01,
    low: 2600,
    high: 5200,
    grain: 45,
    level: 0.035,
  });
  return out;
}

/** Compressed gas blows the doors off the cartridge. */
function probes(rnd: Random): Float32Array {
  const out = silence(0.18);
  lay(
    out,
    struck(
      0.18,
      { low: 600, high: 7000, modes: 10, loss: LOSS.plastic, blow: BLOW.plastic },
      [{ at: 0.001, level: 0.7 }],
      rnd,
    ),
    0,
  );
  rush(out, rnd, { rise: 0.0003, fall: 0.011, low: 500, high: 9000, end: 2500, grain: 0, level: 1 });
  rush(out, rnd, { at: 0.01, rise: 0.004, fall: 0.03, low: 2500, high: 11_000, grain: 150, level: 0.18 });
  return out;
}

/**
 * A fourth number turns a knock into a scrape that ends then. The heavy knocks of the ugl_ entries
 * at 0.1, 0.04, 0.32 and 0.1 s are also listed in MOMENTS, so change both together.
 */
export const LAUNCHERS: Recipes = {
  rocket_rl_normal: hands(
    3.4,
    ['palm', 0.12, 0.2],
    ['catch', 0.34, 0.5],
    ['tube', 0.36, 0.1, 0.62],
    ['tube', 0.66, 0.6],
    ['palm', 1.05, 0.16],
    ['tube', 1.32, 0.35],
    ['tube', 1.36, 0.16, 2.02],
    ['tube', 2.05, 0.95],
    ['heavy', 2.052, 0.4],
    ['tube', 2.42, 0.11, 2.64],
    ['heavy', 2.68, 0.9],
    ['catch', 2.7, 0.45],
    ['palm', 3.1, 0.3],
    ['tube', 3.12, 0.16],
  ),
  rocket_rl_stinger: hands(
    4.2,
    ['catch', 0.22, 0.5],
    ['tube', 0.28, 0.1, 0.6],
    ['tube', 0.63, 0.45],
    ['palm', 1.02, 0.2],
    ['tube', 1.5, 0.4],
    ['tube', 1.55, 0.14, 2.1],
    ['tube', 2.14, 0.95],
    ['catch', 2.17, 0.55],
    ['plastic', 2.72, 0.3],
    ['heavy', 2.78, 0.1, 3.05],
    ['heavy', 3.08, 0.72],
    ['catch', 3.5, 0.6],
    ['palm', 3.88, 0.3],
    ['tube', 3.9, 0.15],
  ),
  ugl_launch: { play: launch },
  ugl_latch: hands(0.3, ['catch', 0.075, 0.25], ['heavy', 0.1, 0.8], ['catch', 0.102, 0.6]),
  ugl_open: hands(0.45, ['heavy', 0.04, 0.95], ['heavy', 0.05, 0.14, 0.25], ['frame', 0.27, 0.42]),
  ugl_load: hands(
    0.6,
    ['hull', 0.1, 0.3],
    ['heavy', 0.12, 0.12, 0.31],
    ['heavy', 0.32, 0.95],
    ['palm', 0.32, 0.5],
    ['catch', 0.36, 0.2],
  ),
  ugl_close: hands(
    0.4,
    ['heavy', 0.01, 0.14, 0.095],
    ['heavy', 0.1, 1],
    ['frame', 0.102, 0.5],
    ['catch', 0.14, 0.22],
  ),
  taser_use: { play: (rnd) => inARow([discharge(rnd), discharge(rnd)], 0.95), rate: 24_000 },
  taser_shot: { play: probes },
  taser_load: {
    // Times count from the start of each piece. The pieces begin at 0.03, 0.59 and 1.25 s, so the
    // loudest knock, at 0.06 in the second, falls at 0.65 s.
    play: (rnd) =>
      inARow(
        [
          handled(
            0.2,
            [
              ['plastic', 0.01, 0.4],
              ['catch', 0.012, 0.35],
              ['plastic', 0.07, 0.12],
            ],
            rnd,
          ),
          handled(
            0.3,
            [
              ['plastic', 0.01, 0.18, 0.05],
              ['plastic', 0.06, 1],
              ['frame', 0.061, 0.7],
              ['palm', 0.06, 0.4],
            ],
            rnd,
          ),
          handled(
            0.35,
            [
              ['catch', 0.01, 0.5],
              ['plastic', 0.02, 0.2, 0.08],
              ['plastic', 0.09, 0.6],
              ['plastic', 0.14, 0.2],
            ],
            rnd,
          ),
        ],
        0.36,
      ),
  },
};

export const make = makerOf(LAUNCHERS);
