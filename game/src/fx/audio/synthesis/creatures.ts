// creatures.ts: the infected and fierce animals groan, snarl, gurgle and growl.

import { mixInto, type Random } from './blocks';
import { Layers } from './layers';
import { voice } from './throat';

/** Long, low and falling, very rough. `fs` as in `voice`: the resonances tell the size, the pitch hardly. */
export function zGroan(sr: number, rnd: Random, fs = 1): Float32Array {
  const p = between(rnd, 72, 105) / Math.sqrt(fs);
  return voice(sr, rnd, {
    dur: between(rnd, 1.3, 2.3),
    f0: [
      [0, 1.1 * p],
      [0.3, 1.18 * p],
      [1, 0.78 * p],
    ],
    vow: [
      [0, 'u'],
      [0.35, 'e'],
      [0.7, 'a'],
      [1, 'o'],
    ],
    jit: 0.07,
    shim: 0.25,
    sub: 0.6,
    br: 0.5,
    fs,
    drive: 2.2,
    bwK: 1.6,
    env: [
      [0, 0],
      [0.12, 1],
      [0.6, 0.9],
      [0.85, 0.5],
      [1, 0],
    ],
  });
}

/** The lunge: torn, high and breathy. */
export function zSnarl(sr: number, rnd: Random, fs = 1): Float32Array {
  const p = between(rnd, 190, 290) / Math.sqrt(fs);
  return voice(sr, rnd, {
    dur: between(rnd, 0.7, 1.2),
    f0: [
      [0, 0.8 * p],
      [0.2, 1.25 * p],
      [0.6, 1.1 * p],
      [1, 0.7 * p],
    ],
    vow: [
      [0, 'ae'],
      [0.3, 'a'],
      [1, 'e'],
    ],
    jit: 0.12,
    shim: 0.4,
    sub: 0.8,
    br: 1.4,
    fs,
    drive: 3.5,
    bwK: 2,
    lp: 6000,
    env: [
      [0, 0],
      [0.06, 1],
      [0.7, 0.9],
      [1, 0],
    ],
  });
}

/** Wet breathing with a little voice in it, and the liquid in the throat. */
export function zGurgle(sr: number, rnd: Random, fs = 1): Float32Array {
  const breath = voice(sr, rnd, {
    dur: between(rnd, 0.9, 1.5),
    f0: [
      [0, 60 / Math.sqrt(fs)],
      [1, 52 / Math.sqrt(fs)],
    ],
    vow: [
      [0, 'o'],
      [0.5, 'u'],
      [1, 'e'],
    ],
    jit: 0.2,
    shim: 0.6,
    sub: 0.9,
    br: 2.5,
    fs,
    drive: 1.5,
    bwK: 2.2,
    env: [
      [0, 0],
      [0.3, 0.8],
      [0.5, 0.4],
      [0.75, 1],
      [1, 0],
    ],
  });
  const length = breath.length / sr; // s
  const l = new Layers(sr, rnd, length);
  const liquid = l.wobble(22);
  mixInto(
    l.out,
    breath.map((x, i) => x * (0.45 + 0.55 * Math.max(0, liquid[i]))),
  );
  for (let n = 0; n < 7; n++) {
    l.bubble(l.uniform(0.1, length - 0.1), l.uniform(0.002, 0.005), l.uniform(0.1, 0.25));
  }
  return l.finish({ peak: 0.8 }); // fades once more, or a late bubble would end in a click
}

/** A large animal is very low, a small one hisses. */
export function growl(sr: number, rnd: Random, big = true): Float32Array {
  return big ? deepGrowl(sr, rnd) : hissingGrowl(sr, rnd);
}

function deepGrowl(sr: number, rnd: Random): Float32Array {
  const p = between(rnd, 55, 75);
  return voice(sr, rnd, {
    dur: between(rnd, 1.1, 1.9),
    f0: [
      [0, p],
      [0.5, 1.15 * p],
      [1, 0.9 * p],
    ],
    vow: [
      [0, 'o'],
      [0.5, 'a'],
      [1, 'o'],
    ],
    jit: 0.08,
    shim: 0.35,
    sub: 0.9,
    br: 0.8,
    fs: 0.62,
    drive: 2.5,
    bwK: 1.8,
    env: [
      [0, 0],
      [0.2, 0.9],
      [0.5, 1],
      [0.85, 0.7],
      [1, 0],
    ],
  });
}

function hissingGrowl(sr: number, rnd: Random): Float32Array {
  const p = between(rnd, 330, 480);
  return voice(sr, rnd, {
    dur: between(rnd, 0.5, 0.9),
    f0: [
      [0, p],
      [0.25, 1.3 * p],
      [1, 0.85 * p],
    ],
    vow: [
      [0, 'ae'],
      [0.5, 'a'],
      [1, 'e'],
    ],
    jit: 0.1,
    shim: 0.3,
    sub: 0.7,
    br: 1.6,
    fs: 1.55,
    drive: 2.8,
    bwK: 1.8,
  });
}

const between = (rnd: Random, a: number, b: number) => a + (b - a) * rnd();
