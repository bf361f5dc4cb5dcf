// elements.ts: water and fire. Water sounds by the air it shuts in: each bubble rings as deep as it is large, and rises in
// pitch on its way up.

import {
  loopable,
  onePole,
  type Random,
  softClip,
  wobble,
} from '../../../game/src/fx/audio/synthesis/blocks';
import { struck, type Thing, type Touch } from './modes';
import { inARow, lay, rush, silence, uneven, wait } from './noises';
import { makerOf, type Recipes } from './recording';
import { STUDIO } from './studio';

const MINNAERT = 3.26; // Hz x m: a bubble's pitch times its radius

interface Bubble {
  at: number; // s
  radius: number; // m
  level: number;
  rise?: number; // share by which its pitch climbs each second, per Hz of damping
}

/** A damped swing: the smaller the bubble, the sooner it is quiet. */
function bubble(out: Float32Array, { at, radius, level, rise = 0.1 }: Bubble): void {
  const hz = MINNAERT / radius;
  const damping = 0.13 / radius + 0.0072 * radius ** -1.5; // 1/s, by radiation and by heat
  const start = Math.round(at * STUDIO);
  const n = Math.min(out.length - start, Math.round((6 / damping) * STUDIO));
  let phase = 0;
  for (let i = 0; i < n; i++) {
    const t = i / STUDIO;
    phase += (2 * Math.PI * hz * (1 + rise * damping * t)) / STUDIO;
    out[start + i] += level * Math.sin(phase) * Math.exp(-damping * t) * Math.min(1, t * hz);
  }
}

/** Drops that fall back, each with its bubble. `thick` drops a second at first, fewer by e every `fall` s. */
function spray(
  out: Float32Array,
  rnd: Random,
  from: number,
  thick: number,
  fall: number,
  level: number,
): void {
  const end = out.length / STUDIO - 0.05;
  for (let t = from; t < end; ) {
    const u = (t - from) / fall;
    t += wait(rnd, thick * Math.exp(-u) + 4);
    const radius = 0.0004 * (1 + 9 * rnd() ** 3);
    bubble(out, {
      at: t,
      radius,
      level: level * rnd() ** 2 * Math.exp(-0.5 * u) * (radius / 0.001) ** 0.5,
      rise: 0.05,
    });
  }
}

function splash(rnd: Random): Float32Array {
  const out = silence(1.8);
  rush(out, rnd, { rise: 0.004, fall: 0.035, low: 180, high: 5500, end: 2200, grain: 110, level: 0.8 });
  rush(out, rnd, {
    at: 0.02,
    rise: 0.05,
    hold: 0.05,
    fall: 0.14,
    low: 700,
    high: 8500,
    end: 3500,
    grain: 160,
    level: 0.34,
  });
  rush(out, rnd, {
    at: 0.3,
    rise: 0.15,
    hold: 0.1,
    fall: 0.24,
    low: 1400,
    high: 9000,
    grain: 130,
    level: 0.1,
  });
  for (let k = 0; k < 14; k++) {
    const radius = 0.006 + 0.014 * rnd() ** 2; // the hole that the fall has torn, closing in pieces
    bubble(out, { at: 0.03 + 0.3 * rnd() ** 1.5, radius, level: 0.3 * rnd(), rise: 0.25 });
  }
  spray(out, rnd, 0.03, 900, 0.4, 0.3);
  return out;
}

/** Air that leaves something under water in one gulp. */
function gulp(rnd: Random, length: number, least: number, most: number): Float32Array {
  const out = silence(length + 0.2);
  const count = 3 + Math.floor(5 * rnd());
  for (let k = 0; k < count; k++) {
    const u = k / count;
    const radius = least + (most - least) * rnd();
    bubble(out, {
      at: 0.004 + 0.45 * length * u * uneven(rnd, 1),
      radius,
      level: (1 - 0.55 * u) * uneven(rnd, 2),
      rise: 0.2 + 0.2 * rnd(),
    });
  }
  for (let k = 0; k < 26; k++) {
    bubble(out, {
      at: 0.01 + 0.5 * length * rnd(),
      radius: 0.0008 + 0.002 * rnd(),
      level: 0.09 * rnd(),
      rise: 0.1,
    });
  }
  rush(out, rnd, { rise: 0.01, fall: 0.05, low: 250, high: 1500, grain: 80, level: 0.08 });
  for (let i = 0; i < out.length; i++) {
    const t = i / STUDIO;
    if (t > 0.55 * length) out[i] *= Math.exp(-(t - 0.55 * length) / (0.05 * length + 0.01));
  }
  return out;
}

const TWIG: Thing = { low: 900, high: 9000, modes: 6, loss: 0.16, blow: 0.00008 };
const LOG: Thing = { low: 260, high: 4200, modes: 7, loss: 0.12, blow: 0.0003 };
const SNAPS = 0.2; // s
const FADE = 0.5; // s in which the end runs on into the beginning
const LULL = 0.02; // s

/** 6 s: flames that flutter, sap that spits, wood that cracks. */
function burning(rnd: Random): Float32Array {
  const length = 6.5;
  const out = silence(length);
  const n = out.length;
  const roar = { rise: 0.001, hold: length, fall: 0.01 };
  rush(out, rnd, { ...roar, low: 60, high: 260, grain: 9, level: 0.36 });
  rush(out, rnd, { ...roar, low: 250, high: 1100, grain: 14, level: 0.22 });
  rush(out, rnd, { ...roar, low: 1500, high: 7000, grain: 30, level: 0.07 });
  const flutter = onePole(wobble(n, STUDIO, 11, rnd), STUDIO, 30);
  for (let i = 0; i < n; i++) out[i] *= 0.8 + 0.5 * flutter[i];
  const crackle = (thing: Thing, rate: number, most: number) => {
    for (let t = 0.02; t < length - 0.1; t += wait(rnd, rate)) {
      const level = most * (0.06 + rnd() ** 5);
      const touches: Touch[] = [];
      for (let k = 0, at = 0; k < 1 + 7 * rnd() ** 3; k++, at += 0.002 + 0.02 * rnd()) {
        touches.push({ at, level: level * uneven(rnd, 5) }); // cracks run on in jerks
      }
      const size = 0.5 + 1.6 * rnd() ** 1.5; // no two pieces of wood have the same tones
      const wood = { ...thing, low: thing.low * size, high: Math.min(14_000, thing.high * size) };
      lay(out, struck(SNAPS, wood, touches, rnd), t);
    }
  };
  crackle(TWIG, 18, 1.3);
  crackle(LOG, 2.6, 1.1);
  // A lull on the seam: browsers that play it at another rate know nothing of its other side
  for (let i = 0; i < n; i++) out[i] *= 1 - 0.7 * Math.exp(-(((i / STUDIO - length + FADE) / LULL) ** 2));
  return softClip(loopable(out, STUDIO, FADE), 1.1);
}

const five = (rnd: Random, one: (k: number) => Float32Array, pause: number) =>
  inARow(
    Array.from({ length: 5 }, (_, k) => one(k)),
    pause * uneven(rnd, 1),
  );

export const ELEMENTS: Recipes = {
  water_01: { play: splash },
  water_02: {
    play: (rnd) => five(rnd, () => gulp(rnd, 0.3 + 0.12 * rnd(), 0.004, 0.011), 0.06),
    rate: 24_000,
  },
  water_bubble: {
    play: (rnd) => five(rnd, () => gulp(rnd, 0.2 + 0.1 * rnd(), 0.0025, 0.006), 0.06),
    rate: 24_000,
  },
  fire: { play: burning, loop: true },
};

export const make = makerOf(ELEMENTS);
