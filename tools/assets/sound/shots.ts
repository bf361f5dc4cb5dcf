// shots.ts: one shot of each gun: the blast, the ground's answer, powder, the air that settles, and the gun's own action.

import {
  normalize,
  onePole,
  type Random,
  softClip,
  white,
  wobble,
} from '../../../game/src/fx/audio/synthesis/blocks';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { lay, rush, silence, wait } from './noises';
import { makerOf, type Recipes } from './recording';
import { STUDIO } from './studio';

interface Gun {
  length: number; // s
  pulse: number; // s until the blast's pressure falls below the air's
  crack: number; // s in which the noise of the powder falls by 20 dB
  body: number; // Hz of the blow that is felt
  weight: number; // level of the powder behind the snap
  tail: number; // level of the air that settles
  settle: number; // s in which that falls by e
  action: readonly Touch[];
  slide?: Thing;
}

const SLIDE: Thing = { low: 1300, high: 9500, modes: 22, loss: 1.6 * LOSS.steel, blow: BLOW.steel };
const BOLT: Thing = { low: 1000, high: 8500, modes: 26, loss: 2 * LOSS.steel, blow: BLOW.steel };
const PUMP: Thing = { low: 520, high: 7000, modes: 28, loss: 2 * LOSS.steel, blow: 0.0002 };

const PUMPED: readonly Touch[] = [
  { at: 0.25, to: 0.35, level: 0.016 },
  { at: 0.35, level: 0.1 },
  { at: 0.44, to: 0.55, level: 0.014 },
  { at: 0.55, level: 0.13 },
];

/** Back and home again, behind the blast. */
const cycled = (back: number, home: number, level: number): readonly Touch[] => [
  { at: back, level },
  { at: home, level: 0.8 * level },
];

const GUNS: Readonly<Record<string, Gun>> = {
  glock_fire: {
    length: 1,
    pulse: 0.00025,
    crack: 0.07,
    body: 165,
    weight: 0.3,
    tail: 0.081,
    settle: 0.2,
    action: cycled(0.022, 0.065, 0.07),
  },
  uzi_fire: {
    length: 0.75,
    pulse: 0.00025,
    crack: 0.066,
    body: 180,
    weight: 0.3,
    tail: 0.072,
    settle: 0.16,
    action: cycled(0.035, 0.085, 0.12),
    slide: BOLT,
  },
  mp5_fire: {
    length: 0.85,
    pulse: 0.00025,
    crack: 0.066,
    body: 190,
    weight: 0.3,
    tail: 0.072,
    settle: 0.17,
    action: cycled(0.028, 0.07, 0.09),
    slide: BOLT,
  },
  ar_fire: {
    length: 0.9,
    pulse: 0.00036,
    crack: 0.082,
    body: 150,
    weight: 0.34,
    tail: 0.063,
    settle: 0.21,
    action: cycled(0.03, 0.075, 0.05),
    slide: BOLT,
  },
  ak_fire: {
    length: 1.2,
    pulse: 0.0004,
    crack: 0.085,
    body: 125,
    weight: 0.37,
    tail: 0.05,
    settle: 0.28,
    action: cycled(0.035, 0.09, 0.045),
    slide: BOLT,
  },
  shotgun_fire: {
    length: 1.5,
    pulse: 0.0006,
    crack: 0.088,
    body: 95,
    weight: 0.26,
    tail: 0.063,
    settle: 0.3,
    action: PUMPED,
    slide: PUMP,
  },
  revolver_fire: {
    length: 1.5,
    pulse: 0.0004,
    crack: 0.09,
    body: 120,
    weight: 0.37,
    tail: 0.081,
    settle: 0.32,
    action: [],
  },
  barrett_fire: {
    length: 2.2,
    pulse: 0.0009,
    crack: 0.14,
    body: 72,
    weight: 0.27,
    tail: 0.058,
    settle: 0.5,
    action: cycled(0.05, 0.13, 0.025),
    slide: BOLT,
  },
};

/** dBFS in the loudest 0.3 s. What is missing to the loudness of a real one the game adds. */
const LOUDNESS: Readonly<Record<string, number>> = {
  glock_fire: -20.5,
  uzi_fire: -21,
  mp5_fire: -21,
  ar_fire: -20,
  ak_fire: -20,
  shotgun_fire: -21,
  revolver_fire: -20.5,
  barrett_fire: -19.5,
};

const GROUND = 0.006; // s until the ground answers
const SNAP = 0.0022; // s in which the first noise falls by e: it makes a bang of a rush
const DENSE = 2.5; // drive
const ACTION = 0.7; // level of the gun's own parts

function shot(gun: Gun, rnd: Random): Float32Array {
  const out = silence(gun.length);
  blast(out, 0, gun.pulse, 1);
  blast(out, GROUND, 1.6 * gun.pulse, 0.35);
  blast(out, GROUND + 0.005 + 0.004 * rnd(), 3 * gun.pulse, 0.15);
  rush(out, rnd, { rise: 0.0001, fall: SNAP, low: 400, high: 16_000, grain: 0, level: 1 });
  lay(out, powder(gun, rnd), 0, gun.weight);
  lay(out, settling(gun, rnd), 0.012, gun.tail);
  if (gun.action.length > 0) lay(out, struck(gun.length, gun.slide ?? SLIDE, gun.action, rnd), 0, ACTION);
  return out;
}

/** What follows the snap: gas that rushes out and swings. It is dense, as every microphone near it makes it. */
function powder(gun: Gun, rnd: Random): Float32Array {
  const out = silence(gun.length);
  const fall = gun.crack / Math.log(10);
  const burst = { rise: 0.0002, fall: 0.62 * fall, low: 260, high: 12_000, end: 1500, grain: 0, level: 0.85 };
  rush(out, rnd, burst);
  const [low, high] = [0.6 * gun.body, 5 * gun.body];
  rush(out, rnd, { rise: 0.0015, fall: 0.85 * fall, low, high, grain: 90, level: 0.75 });
  thump(out, gun.body, 0.8 * fall, 0.5);
  return softClip(normalize(out, 1), DENSE);
}

/** Friedlander's wave: p = (1 - t / T) exp(-t / T). */
function blast(out: Float32Array, at: number, pulse: number, level: number): void {
  const start = Math.round(at * STUDIO);
  const end = Math.min(out.length, start + Math.round(12 * pulse * STUDIO));
  for (let i = start; i < end; i++) {
    const u = (i - start) / (pulse * STUDIO);
    out[i] += level * (1 - u) * Math.exp(-u);
  }
}

/** The gases' own swing, which sinks as they cool. */
function thump(out: Float32Array, hz: number, fall: number, level: number): void {
  let phase = 0;
  for (let i = 0; i < out.length; i++) {
    const t = i / STUDIO;
    const pitch = hz * (0.65 + 0.7 * Math.exp(-t / 0.03));
    phase += (2 * Math.PI * pitch) / STUDIO;
    out[i] += level * Math.sin(phase) * Math.min(1, t / 0.002) * Math.exp(-t / fall);
  }
}

const SCATTERED = 90; // answers a second of trees, kerbs and walls
const DARK = 900; // Hz

/** What returns from far and near in pieces, ever darker. */
function settling({ length, settle }: Gun, rnd: Random): Float32Array {
  const n = Math.round(length * STUDIO);
  const air = white(n, rnd);
  for (let t = 0; t < length; t += wait(rnd, SCATTERED)) {
    const from = Math.round(t * STUDIO);
    const long = 300 + 1500 * rnd();
    const level = 3.5 * rnd() ** 2;
    for (let i = from; i < Math.min(n, from + long); i++)
      air[i] += level * (2 * rnd() - 1) * (1 - (i - from) / long);
  }
  onePole(onePole(air, STUDIO, DARK), STUDIO, DARK);
  const broken = wobble(n, STUDIO, 19, rnd);
  const slow = wobble(n, STUDIO, 6, rnd);
  for (let i = 0; i < n; i++) {
    const t = i / STUDIO;
    const end = 1 - (t / length) ** 2;
    air[i] *= Math.exp(-t / settle) * end * (0.75 + 0.4 * broken[i]) * (0.85 + 0.25 * slow[i]);
  }
  return normalize(air, 1);
}

/** Most of the blast stays in the can: a hiss, a cough of gas, and the bolt that nothing covers. */
function quiet(pulse: number, rnd: Random): Float32Array {
  const out = silence(0.4);
  blast(out, 0, 4 * pulse, 0.35);
  rush(out, rnd, { rise: 0.0008, fall: 0.012, low: 350, high: 5200, end: 1200, grain: 0, level: 0.8 });
  rush(out, rnd, { at: 0.004, rise: 0.006, fall: 0.035, low: 1500, high: 7000, grain: 120, level: 0.16 });
  thump(out, 170, 0.012, 0.35);
  const bolt: Touch[] = [
    { at: 0.004, to: 0.03, level: 0.06 },
    { at: 0.034 + 0.004 * rnd(), level: 0.5 },
    { at: 0.082 + 0.006 * rnd(), level: 0.62 },
  ];
  lay(out, struck(0.4, BOLT, bolt, rnd), 0);
  return out;
}

export const SHOTS: Recipes = {
  ...Object.fromEntries(
    Object.entries(GUNS).map(([key, gun]) => [
      key,
      { play: (rnd: Random) => shot(gun, rnd), loudness: LOUDNESS[key] },
    ]),
  ),
  uzi_quiet: { play: (rnd) => quiet(0.00025, rnd) },
  mp5_quiet: { play: (rnd) => quiet(0.0003, rnd) },
};

export const make = makerOf(SHOTS);
