// cabin.ts: an airliner from within: air, engines, panels that rattle, and the cockpit's chimes. What the cockpit says in
// words is spoken by the player's own device.

import { loopable, type Random, wobble } from '../../../game/src/fx/audio/synthesis/blocks';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { lay, rush, silence, uneven } from './noises';
import { makerOf, type Recipes } from './recording';
import { loudspeaker, tone } from './signals';
import { STUDIO } from './studio';

const SEAM = 1; // s over which a loop's end becomes its beginning

/** Both engines' fans turn at nearly one speed: their tones beat. Whole turns in a loop leave no seam. */
function engines(out: Float32Array, hz: readonly number[], level: number): void {
  const length = out.length / STUDIO;
  hz.forEach((each, k) => {
    const turns = Math.round(each * length);
    const gain = level / (1 + 0.6 * k);
    for (let i = 0; i < out.length; i++) {
      const phase = (2 * Math.PI * i) / out.length;
      out[i] += gain * (Math.sin(turns * phase) + 0.8 * Math.sin((turns + 3) * phase + 1.3 * k));
    }
  });
}

function inside(rnd: Random): Float32Array {
  const air = silence(8 + SEAM);
  const steady = { rise: 0.001, hold: 10, fall: 0.01 };
  rush(air, rnd, { ...steady, low: 50, high: 230, grain: 0, level: 0.75 });
  rush(air, rnd, { ...steady, low: 200, high: 950, grain: 0, level: 0.33 });
  rush(air, rnd, { ...steady, low: 1100, high: 5200, grain: 0, level: 0.1 }); // vents
  const out = loopable(air, STUDIO, SEAM);
  engines(out, [86, 172, 258, 431], 0.05);
  return out;
}

function outside(rnd: Random): Float32Array {
  const air = silence(6 + SEAM);
  const steady = { rise: 0.001, hold: 8, fall: 0.01 };
  rush(air, rnd, { ...steady, low: 60, high: 420, grain: 0, level: 0.8 });
  rush(air, rnd, { ...steady, low: 500, high: 2600, grain: 21, level: 0.55 });
  rush(air, rnd, { ...steady, low: 2500, high: 9000, grain: 30, level: 0.2 });
  const gusts = wobble(air.length, STUDIO, 3, rnd);
  for (let i = 0; i < air.length; i++) air[i] *= 0.85 + 0.3 * gusts[i];
  const out = loopable(air, STUDIO, SEAM);
  engines(out, [97, 1840, 2210], 0.06);
  return out;
}

const LOCKER: Thing = { low: 210, high: 3400, modes: 16, loss: LOSS.plastic, blow: BLOW.plastic };
const GALLEY: Thing = { low: 1300, high: 8000, modes: 14, loss: 0.02, blow: BLOW.steel };
const SPAR: Thing = { low: 62, high: 420, modes: 8, loss: 0.12, blow: 0.006 };

/** Gusts shake the lockers, and the galley's drawers answer. */
function turbulence(rnd: Random): Float32Array {
  const length = 9 + SEAM;
  const out = silence(length);
  const [lockers, galley, spar]: Touch[][] = [[], [], []];
  for (let gust = 0.1; gust < length - 0.4; gust += 0.35 + 0.9 * rnd()) {
    const hard = 0.35 + 0.65 * rnd();
    spar.push({ at: gust, level: hard }, { at: gust + 0.11 * uneven(rnd, 2), level: 0.6 * hard });
    for (let k = 0, at = gust + 0.01; k < 9; k++, at += 0.02 + 0.07 * rnd()) {
      lockers.push({ at, level: 0.55 * hard * uneven(rnd, 5) * (1 - k / 10) });
      if (rnd() < 0.4) galley.push({ at: at + 0.01 * rnd(), level: 0.13 * hard * rnd() });
    }
    if (rnd() < 0.4) lockers.push({ at: gust + 0.1, to: gust + 0.3 + 0.2 * rnd(), level: 0.06 }); // creaks
  }
  lay(out, struck(length, LOCKER, lockers, rnd), 0);
  lay(out, struck(length, GALLEY, galley, rnd), 0);
  lay(out, struck(length, SPAR, spar, rnd), 0);
  rush(out, rnd, { rise: 0.001, hold: length, fall: 0.01, low: 50, high: 300, grain: 0, level: 0.13 });
  return loopable(out, STUDIO, SEAM);
}

const STROKE = 0.42; // s between two strokes of the warning
const METAL = [1, 0.3, 0.5, 0.12, 0.2];

function masterWarning(): Float32Array {
  const out = silence(5 * STROKE);
  for (let k = 0; k < 5; k++) {
    tone(out, { at: 0.002 + k * STROKE, hz: 1046, hold: 0.06, fall: 0.05, partials: METAL });
    tone(out, { at: 0.002 + k * STROKE, hz: 1318, hold: 0.06, fall: 0.045, level: 0.55, partials: METAL });
  }
  return loudspeaker(out, 400, 6000);
}

const CALL = [392, 523, 659, 784, 659, 784]; // Hz
const CHARGE = 1.33; // s

function autopilotOff(): Float32Array {
  const out = silence(CHARGE);
  CALL.forEach((hz, k) => {
    const last = k === CALL.length - 1;
    tone(out, {
      at: 0.004 + 0.155 * k,
      hz: 2 * hz,
      hold: last ? 0.36 : 0.125,
      fall: last ? 0.02 : 0.008,
      partials: [1, 0.6, 0.5, 0.3, 0.25, 0.12],
    });
  });
  return loudspeaker(out, 450, 5500, 1.8);
}

// At the rate of most sound cards: a player that has to convert a loop hears its ends as ends
export const CABIN: Recipes = {
  'A320_inside_loop.mp3': { play: inside, loop: true, rate: 48_000 },
  'A320_outside_loop.mp3': { play: outside, loop: true, rate: 48_000 },
  'A320_masteralarm_loop.mp3': { play: masterWarning, loop: true, rate: 48_000, peak: 0.4 }, // over the cabin, not over guns
  'A320_AP_off.mp3': { play: autopilotOff, peak: 0.35 },
  'A320_turbulence_loop.mp3': { play: turbulence, loop: true, rate: 48_000, peak: 0.3 }, // played up to 2.85 times as loud
};

export const make = makerOf(CABIN);
