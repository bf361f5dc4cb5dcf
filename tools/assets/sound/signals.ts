// signals.ts: chimes and alarms, as small loudspeakers give them.

import { type Random, softClip, svf, white } from '../../../game/src/fx/audio/synthesis/blocks';
import { handled, hands } from './handling';
import { lay, rush, silence } from './noises';
import { makerOf, type Recipes } from './recording';
import { STUDIO } from './studio';

interface Tone {
  at: number; // s
  hz: number;
  to?: number; // Hz that it glides to
  hold?: number; // s at full level
  fall: number; // s in which it falls by e
  level?: number;
  partials?: readonly number[]; // levels of the harmonics
}

const SOFT = [1, 0.22, 0.08, 0.03];
const REEDY = [1, 0.1, 0.45, 0.06, 0.22, 0.03, 0.1]; // a buzzer's disc

export function tone(out: Float32Array, t: Tone): void {
  const { at, hz, to = hz, hold = 0, fall, level = 1, partials = SOFT } = t;
  const start = Math.round(at * STUDIO);
  const n = Math.min(out.length - start, Math.round((hold + 8 * fall) * STUDIO));
  let phase = 0;
  for (let i = 0; i < n; i++) {
    const s = i / STUDIO;
    const u = Math.min(1, s / Math.max(0.01, hold + fall));
    phase += (2 * Math.PI * (hz + (to - hz) * u)) / STUDIO;
    const shape = Math.min(1, s / 0.003) * (s < hold ? 1 : Math.exp(-(s - hold) / fall));
    let x = 0;
    // Higher harmonics of a chime die first
    for (let k = 0; k < partials.length; k++)
      x += partials[k] * Math.sin((k + 1) * phase) * Math.exp((-k * s) / (6 * fall + hold));
    out[start + i] += level * shape * x;
  }
}

/** A cone the size of a coin: no bass, a ring of its own, and paper that buzzes. */
export function loudspeaker(x: Float32Array, low: number, high: number, drive = 1.3): Float32Array {
  const ring = svf(x.slice(), STUDIO, 2.6 * low, 4, 'band');
  for (let i = 0; i < x.length; i++) x[i] = 0.8 * x[i] + 0.12 * ring[i];
  softClip(x, drive);
  svf(x, STUDIO, low, 0.8, 'high');
  return svf(x, STUDIO, high, 0.8);
}

const chime = (length: number, low: number, high: number, tones: readonly Tone[]) => (): Float32Array => {
  const out = silence(length);
  for (const one of tones) tone(out, one);
  return loudspeaker(out, low, high);
};

const row = (count: number, every: number, one: Omit<Tone, 'at'>, from = 0.004): Tone[] =>
  Array.from({ length: count }, (_, k) => ({ ...one, at: from + k * every }));

/** A radio that calls for everybody: noise opens, two tones alternate, the channel closes. */
function radioAlarm(rnd: Random): Float32Array {
  const out = silence(1.4);
  for (let k = 0; k < 6; k++) {
    tone(out, {
      at: 0.1 + 0.18 * k,
      hz: k % 2 ? 1040 : 1480,
      hold: 0.17,
      fall: 0.004,
      level: 0.7,
      partials: REEDY,
    });
  }
  const air = white(out.length, rnd);
  for (let i = 0; i < out.length; i++) {
    const t = i / STUDIO;
    const open = t < 0.09 || t > 1.2 ? 0.5 : 0.07;
    out[i] += (t < 1.32 ? open : 0) * air[i];
  }
  lay(out, handled(0.1, [['plastic', 0.006, 0.9]], rnd), 0);
  return loudspeaker(out, 420, 3100, 2.2);
}

function chargeArmed(rnd: Random): Float32Array {
  const out = silence(1);
  tone(out, { at: 0.16, hz: 2050, hold: 0.07, fall: 0.006, partials: REEDY });
  tone(out, { at: 0.3, hz: 2050, hold: 0.07, fall: 0.006, partials: REEDY });
  tone(out, { at: 0.5, hz: 2730, hold: 0.26, fall: 0.008, partials: REEDY });
  loudspeaker(out, 900, 7000);
  lay(
    out,
    handled(
      1,
      [
        ['plastic', 0.02, 0.6],
        ['catch', 0.05, 0.5],
        ['catch', 0.47, 0.12],
      ],
      rnd,
    ),
    0,
    0.8,
  );
  return out;
}

/** Ever faster, and the circuit behind it charges. */
function aboutToBurst(rnd: Random): Float32Array {
  const out = silence(1.3);
  for (let at = 0.01, pause = 0.15; at < 1.1; at += pause, pause = Math.max(0.045, 0.84 * pause)) {
    tone(out, { at, hz: 2730, hold: Math.min(0.05, 0.55 * pause), fall: 0.004, partials: REEDY });
  }
  loudspeaker(out, 900, 9000);
  tone(out, { at: 0.1, hz: 3300, to: 7600, hold: 1.1, fall: 0.02, level: 0.09, partials: [1] }); // the coil's own
  rush(out, rnd, { at: 0.1, rise: 1, fall: 0.02, low: 3000, high: 8000, grain: 90, level: 0.05 });
  return out;
}

/** Tones that last are much louder than a bang of the same height: at the usual one they drown horns and guns. */
const CHIME = 0.25;
const ALARM = 0.2;

export const SIGNALS: Recipes = {
  ui_hover: { ...hands(0.09, ['plastic', 0.002, 0.8], ['catch', 0.003, 0.35]), clean: true, peak: 0.3 },
  car_door_bell: {
    play: chime(2, 350, 5200, row(2, 0.62, { hz: 784, fall: 0.2, partials: [1, 0.1, 0.32, 0.02, 0.12] })),
    loop: true,
    peak: CHIME,
  },
  ele_door_bell: {
    play: chime(2, 300, 7000, [
      { at: 0.004, hz: 659, fall: 0.24 },
      { at: 0.3, hz: 880, fall: 0.26, level: 0.85 },
    ]),
    loop: true,
    peak: CHIME,
  },
  ele_aeb_onoff: {
    play: chime(0.7, 300, 7000, [
      { at: 0.004, hz: 988, fall: 0.07 },
      { at: 0.13, hz: 1319, fall: 0.11 },
    ]),
    peak: CHIME,
  },
  aeb: { play: chime(1, 500, 6500, row(6, 0.15, { hz: 1760, hold: 0.085, fall: 0.007, partials: REEDY })) },
  panic_button: { play: radioAlarm, peak: ALARM },
  bomb_ee: { play: chargeArmed, peak: ALARM },
  bomb_ee_02: { play: aboutToBurst, peak: ALARM },
};

export const make = makerOf(SIGNALS);
