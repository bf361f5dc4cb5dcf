// debris.ts: glass, brass, doors and cars: what breaks, falls and slams.

import type { Random } from '../../../game/src/fx/audio/synthesis/blocks';
import { handled } from './handling';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { inARow, lay, rush, silence, uneven } from './noises';
import { makerOf, type Recipes } from './recording';
import { STUDIO } from './studio';

// ---- brass

/** Falls, jumps, tumbles and lies still. */
function shellCase(rnd: Random): Float32Array {
  const length = 1.15;
  // Drawn once per case, so that cases in a row differ in their lowest tone while the upper limit
  // stays.
  const pitch = uneven(rnd, 1.2);
  const brass: Thing = {
    low: 2900 * pitch,
    high: 13_500,
    modes: 7,
    loss: LOSS.brass * 1.6,
    held: 0,
    blow: 0.00006,
    tilt: 0.15,
  };
  const touches: Touch[] = [];
  let at = 0.005;
  // Each flight lasts 0.42 to 0.62 of the one before, and each landing has 0.6 of the level. A
  // first flight of 0.25 s that halves each time gives six landings, the last at about 0.49 s; the
  // next flight would take 4 ms, which ends the loop.
  for (let flight = 0.2 + 0.09 * rnd(), level = 1; flight > 0.006 && at < 0.8; flight *= 0.42 + 0.2 * rnd()) {
    touches.push({ at, level: level * uneven(rnd, 2) });
    if (rnd() < 0.7) touches.push({ at: at + 0.004 + 0.012 * rnd(), level: 0.45 * level * rnd() }); // its other end
    level *= 0.6;
    at += flight;
  }
  // A touch with an end as well as a start is drawn out, not a knock.
  if (at < 0.7) touches.push({ at, to: at + 0.12 + 0.1 * rnd(), level: 0.02 }); // rolls
  const out = struck(length, brass, touches, rnd);
  const stone: Thing = { low: 1500, high: 7000, modes: 6, loss: 0.15, blow: 0.0001 };
  // The ground answers the knocks alone, at a quarter of the gain; the rolling is filtered out.
  lay(
    out,
    struck(
      length,
      stone,
      touches.filter(({ to }) => !to),
      rnd,
    ),
    0,
    0.25,
  );
  // From 0.8 s to the end at 1.15 s the level sinks to about 1%, so the cut is not heard as a
  // click.
  return hush(out, 0.8, 0.08);
}

/** Dies away by e every `fall` s from a moment on. */
function hush(x: Float32Array, from: number, fall: number): Float32Array {
  // Works in place and returns the same array. The factor starts at 1, so the fade sets in without
  // a step.
  for (let i = Math.round(from * STUDIO); i < x.length; i++) x[i] *= Math.exp(-(i / STUDIO - from) / fall);
  return x;
}

// ---- glass

const RINGS = 0.22; // s

/** Shards that land from `from` s on for `over` s, most of them early. Each has a size and tones of its own. */
function shards(
  out: Float32Array,
  rnd: Random,
  from: number,
  over: number,
  count: number,
  level: number,
): void {
  const length = out.length / STUDIO;
  for (let k = 0; k < count; k++) {
    const small = rnd();
    // The power crowds the landings towards the start: half of them fall in the first 27% of the
    // span.
    const at = from + over * rnd() ** 1.9;
    if (at > length - 0.05) continue;
    // Small shards are up to half as loud as large ones, late ones sink towards a quarter, and the
    // squared draw makes loud ones rare.
    const hard = level * (1 - 0.5 * small) * rnd() ** 2 * (1 - (0.75 * (at - from)) / over);
    // Times count from the shard's own landing, since its short buffer is laid at `at` below.
    const touches: Touch[] = [{ at: 0, level: hard }];
    if (rnd() < 0.4) touches.push({ at: 0.015 + 0.06 * rnd(), level: 0.4 * hard });
    // Smaller means higher: a size draw of 0.5 gives 4600 Hz, and three times that, 13,800 Hz, as
    // the upper limit. A draw of 0.9 would reach 20,520 Hz and is held at 15,000.
    const low = 1800 + 5600 * small;
    const glass: Thing = {
      low,
      high: Math.min(15_000, (2 + 2 * rnd()) * low),
      modes: 3 + Math.floor(4 * rnd()),
      loss: LOSS.glass * (1.5 + 3 * rnd()), // some lie on others
      held: 0,
      blow: 0.00005,
      tilt: 0.2,
    };
    // The fade over the last quarter of the short buffer brings the ring down to under 1%, so that
    // hundreds of shards don't each end in a click.
    lay(out, hush(struck(RINGS, glass, touches, rnd), 0.75 * RINGS, 0.01), at);
  }
}

const PANE: Thing = { low: 420, high: 7500, modes: 18, loss: 0.03, blow: 0.00012, tilt: 0.15 };

function glassBreak(rnd: Random): Float32Array {
  const out = silence(1.7);
  const cracks: Touch[] = [{ at: 0.003, level: 0.9 }];
  // The square gathers the cracks: half of them come within 20 ms of the first moment, the rest
  // within 80.
  for (let k = 0; k < 16; k++) cracks.push({ at: 0.005 + 0.08 * rnd() ** 2, level: 0.5 * rnd() });
  lay(out, struck(1.7, PANE, cracks, rnd), 0);
  rush(out, rnd, { rise: 0.0003, fall: 0.03, low: 1800, high: 15_000, grain: 140, level: 0.75 });
  // The last shard can land at 1.3 s, just before the closing fade begins at 1.35 s.
  shards(out, rnd, 0.05, 1.25, 230, 0.75);
  return hush(out, 1.35, 0.1);
}

/** Lines that run through a pane which holds. */
function glassCracks(rnd: Random): Float32Array {
  const length = 0.42;
  const run: Touch[] = [{ at: 0.004, level: 1 }];
  // Stops at 14 cracks or at 0.22 s, whichever comes first. That limit also keeps the fading level
  // above zero, which it would reach at 0.3 s.
  for (let k = 0, at = 0.008; k < 14 && at < 0.22; k++, at += 0.003 + 0.028 * rnd() ** 2) {
    run.push({ at, level: 0.55 * uneven(rnd, 5) * (1 - at / 0.3) });
  }
  // A copy, so that the pane which breaks keeps its own tones.
  const taut: Thing = { ...PANE, low: 900 * uneven(rnd, 2), high: 11_000, loss: 0.025, blow: 0.00005 };
  const out = struck(length, taut, run, rnd);
  for (const { at, level } of run) {
    rush(out, rnd, { at, rise: 0.0001, fall: 0.002, low: 2500, high: 15_000, grain: 0, level: 0.4 * level });
  }
  return hush(out, 0.26, 0.02);
}

// ---- doors

const DOOR: Thing = { low: 72, high: 1900, modes: 24, loss: 0.06, held: 4, blow: 0.003 };
const FRAME: Thing = { low: 260, high: 3600, modes: 14, loss: LOSS.wood * 2, blow: BLOW.wood };
const LOCK: Thing = { low: 900, high: 7000, modes: 14, loss: LOSS.steel, blow: BLOW.steel };

function kick(rnd: Random, opens: boolean): Float32Array {
  const length = opens ? 1.3 : 0.75;
  const out = silence(length);
  const slam = 0.42; // s until the leaf meets the wall
  // A door that gives way hits the wall at 0.42 s and bounces 0.16 s later; one that holds only
  // shudders after 70 ms.
  const leaf: Touch[] = [
    { at: 0.004, level: 1 },
    ...(opens
      ? [
          { at: slam, level: 0.6 },
          { at: slam + 0.16, level: 0.12 },
        ]
      : [{ at: 0.07, level: 0.2 }]),
  ];
  lay(out, struck(length, DOOR, leaf, rnd), 0);
  rush(out, rnd, {
    at: 0.004,
    rise: 0.001,
    fall: 0.016,
    low: 200,
    high: 3200,
    end: 800,
    grain: 0,
    level: 0.5,
  }); // the sole
  const rattle: Touch[] = [];
  // A lock that holds rattles longer, with 9 touches against 5, each 8 to 38 ms after the last.
  for (let k = 0, at = 0.008; k < (opens ? 5 : 9); k++, at += 0.008 + 0.03 * rnd())
    rattle.push({ at, level: 0.4 * rnd() * (1 - at) });
  if (opens) rattle.push({ at: slam + 0.004, level: 0.25 });
  lay(out, struck(length, LOCK, rattle, rnd), 0);
  if (opens) {
    const splinters: Touch[] = [];
    for (let k = 0; k < 26; k++) splinters.push({ at: 0.006 + 0.15 * rnd() ** 1.6, level: 0.6 * rnd() });
    // These wait until the leaf has met the wall, and come between 0.45 and 0.95 s.
    for (let k = 0; k < 7; k++) splinters.push({ at: 0.45 + 0.5 * rnd(), level: 0.09 * rnd() }); // land
    lay(out, struck(length, FRAME, splinters, rnd), 0);
    rush(out, rnd, { at: 0.005, rise: 0.001, fall: 0.03, low: 1200, high: 7500, grain: 200, level: 0.3 });
  }
  return out;
}

/** The lever goes down, the latch slides back, the leaf comes free. */
function doorHandle(rnd: Random): Float32Array {
  const out = handled(
    0.7,
    [
      ['palm', 0.015, 0.22],
      ['catch', 0.05, 0.1, 0.17],
      ['frame', 0.18, 0.8],
      ['catch', 0.184, 0.5],
      ['plastic', 0.3, 0.25],
      ['frame', 0.46, 0.32],
    ],
    rnd,
  );
  // These knocks deepen the catch at about 0.18 s and the plastic at 0.3 s above; move the times
  // in both lists together.
  lay(
    out,
    struck(
      0.7,
      FRAME,
      [
        { at: 0.182, level: 0.3 },
        { at: 0.3, level: 0.16 },
      ],
      rnd,
    ),
    0,
  );
  return out;
}

// ---- cars

const SHEET: Thing = {
  low: 65,
  high: 3600,
  modes: 34,
  loss: LOSS.sheet * 1.6,
  held: 4,
  blow: 0.0018,
  tilt: 0.25,
};
const CRUSHED: Thing = {
  low: 190,
  high: 7200,
  modes: 34,
  loss: LOSS.sheet,
  held: 4,
  blow: 0.00025,
  tilt: 0.3,
};

/**
 * `weight` scales only the three great blows on the sheet; folds, glass and scraping have levels
 * of their own. `length` has to exceed `crush` by more than 0.4 s, or the parts that fall off
 * would land before the folding ends.
 */
interface Crash {
  length: number; // s
  crush: number; // s that the metal folds for
  weight: number;
  glass: number; // shards
  drag: number; // level of what scrapes on
}

function crash(rnd: Random, { length, crush, weight, glass, drag }: Crash): Float32Array {
  const out = silence(length);
  lay(
    out,
    struck(
      length,
      SHEET,
      [
        { at: 0.003, level: weight },
        { at: 0.045, level: 0.6 * weight },
        { at: crush, level: 0.35 * weight },
      ],
      rnd,
    ),
    0,
  );
  const folds: Touch[] = [];
  // The count grows with the time, so the folding stays equally dense: 0.34 s gives 82 folds, 0.22
  // s gives 53.
  for (let k = 0; k < 240 * crush; k++) {
    // One draw sets both moment and level, so later folds are softer, down to a fifth.
    const u = rnd() ** 1.4;
    folds.push({ at: 0.004 + crush * u, level: 0.55 * (1 - 0.8 * u) * rnd() ** 2 });
  }
  for (let k = 0; k < 9; k++)
    folds.push({ at: crush + (length - crush - 0.4) * rnd(), level: 0.1 * rnd() ** 2 }); // parts fall off
  // Scraping starts halfway through the folding and runs into the rest: with 2.4 s and a crush of
  // 0.34 s, from 0.17 to about 1.16 s.
  folds.push({ at: 0.5 * crush, to: crush + 0.4 * (length - crush), level: drag });
  lay(out, struck(length, CRUSHED, folds, rnd), 0);
  rush(out, rnd, { rise: 0.001, fall: 0.45 * crush, low: 130, high: 4800, end: 900, grain: 75, level: 0.7 });
  // The last shard lands at least 0.44 s before the end, ahead of the fade that starts at 0.35 s
  // before it.
  if (glass > 0) shards(out, rnd, 0.06, length - 0.5, glass, 0.3);
  return hush(out, length - 0.35, 0.08);
}

function carDoorOpens(rnd: Random): Float32Array {
  const out = handled(
    0.65,
    [
      ['palm', 0.01, 0.2],
      ['plastic', 0.03, 0.3],
      ['catch', 0.09, 0.45],
      ['heavy', 0.092, 0.85],
      ['heavy', 0.125, 0.3],
    ],
    rnd,
  );
  // The sheet answers 1 ms after the heavy part of the latch, so the two are heard as one.
  lay(out, struck(0.65, SHEET, [{ at: 0.093, level: 0.32 * uneven(rnd) }], rnd), 0);
  rush(out, rnd, {
    at: 0.12,
    rise: 0.08,
    hold: 0.08,
    fall: 0.05,
    low: 300,
    high: 1800,
    grain: 30,
    level: 0.06,
  }); // rubber comes free
  return out;
}

function carDoorShuts(rnd: Random): Float32Array {
  const out = silence(0.8);
  lay(out, struck(0.8, { ...SHEET, blow: 0.0025, held: 9 }, [{ at: 0.012, level: 1 }], rnd), 0);
  lay(
    out,
    handled(
      0.8,
      [
        ['heavy', 0.012, 0.5],
        ['catch', 0.026, 0.3],
        ['plastic', 0.05, 0.16],
      ],
      rnd,
    ),
    0,
  );
  // Starts before the door and swells for 12 ms, so that it peaks as the leaf strikes.
  rush(out, rnd, { at: 0, rise: 0.012, fall: 0.03, low: 70, high: 800, grain: 0, level: 0.5 }); // air shut in
  return out;
}

/**
 * Gives back a function that fits `play`. Each take is made afresh from the same generator, so no
 * take is a copy of another.
 */
const several = (count: number, pause: number, one: (rnd: Random) => Float32Array) => (rnd: Random) =>
  inARow(
    Array.from({ length: count }, () => one(rnd)),
    pause,
  );

export const DEBRIS: Recipes = {
  shells: { play: several(6, 0.4, shellCase), rate: 48_000 },
  glass_break: { play: glassBreak, rate: 48_000 },
  glass_cracked: { play: several(5, 0.14, glassCracks) },
  door_open: { play: doorHandle },
  kick_door: { play: (rnd) => kick(rnd, false) },
  kick_door_open: { play: (rnd) => kick(rnd, true) },
  car_door_open: { play: several(3, 0.3, carDoorOpens) },
  car_door_close: { play: carDoorShuts },
  car_crash_01: {
    play: (rnd) => crash(rnd, { length: 2.4, crush: 0.34, weight: 1, glass: 130, drag: 0.05 }),
  },
  car_crash_02: {
    play: (rnd) => crash(rnd, { length: 1.8, crush: 0.22, weight: 0.9, glass: 0, drag: 0.09 }),
  },
  car_crash_03: { play: (rnd) => crash(rnd, { length: 2.2, crush: 0.45, weight: 1, glass: 70, drag: 0.03 }) },
};

export const make = makerOf(DEBRIS);
