// voices.ts: men and women who scream and cough. All are adults; no two sounds are alike.

import { normalize, onePole, type Random, softClip, svf } from '../../../game/src/fx/audio/synthesis/blocks';
import { BLOW, LOSS, struck } from './modes';
import { inARow, lay, silence, uneven } from './noises';
import { makerOf, type Recipes } from './recording';
import { STUDIO } from './studio';
import { THROAT, utter } from './throat';

type Who = keyof typeof THROAT;

interface Scream {
  length: number; // s of voice
  top: number; // Hz
  jaw?: number;
  tongue?: number;
  rough?: number;
  second?: number; // share of the length at which the voice gathers itself once more
}

const GASP = 0.32; // s of breath that the scream has cost

/** Up at once, held while the air lasts, breaking, falling; then a breath. */
function scream(
  rnd: Random,
  who: Who,
  { length, top, jaw = 0.9, tongue = 0.1, rough = 0.45, second }: Scream,
): Float32Array {
  const start = 0.02;
  const end = start + length;
  const rise = 0.045 + 0.03 * rnd();
  const peak = start + rise + (0.1 + 0.2 * rnd()) * length;
  const pitch: [number, number][] = [
    [start, 0.62 * top],
    [start + rise, 0.95 * top],
    [peak, top],
  ];
  if (second) {
    pitch.push([start + (second - 0.07) * length, 0.8 * top], [start + (second + 0.06) * length, 0.97 * top]);
  }
  const slips = start + (0.35 + 0.25 * rnd()) * length; // the voice gives way, and is forced up again
  if (!second && length > 0.6) {
    pitch.push([slips, 0.97 * top], [slips + 0.07, (0.8 + 0.08 * rnd()) * top], [slips + 0.17, 0.98 * top]);
  }
  pitch.push([start + 0.78 * length, (0.84 + 0.08 * rnd()) * top], [end, 0.52 * top]);
  const broken = start + (0.3 + 0.35 * rnd()) * length;
  const gasps = length > 0.5 && rnd() < 0.6;
  const gasp = end + 0.07 + 0.04 * rnd();
  const voice = utter(rnd, {
    length: gasps ? gasp + GASP + 0.05 : end + 0.06,
    throat: THROAT[who],
    pitch,
    voice: [
      [start, 0],
      [start + 0.022, 1],
      [start + 0.7 * length, 0.85],
      [end, 0],
    ],
    breath: [
      [0, 0],
      [start, 0.13],
      [start + 0.08, 0.08],
      [start + 0.75 * length, 0.1],
      [end, 0.1],
      [end + 0.05, 0],
      ...(gasps
        ? ([
            [gasp, 0],
            [gasp + 0.7 * GASP, 0.11],
            [gasp + 0.8 * GASP, 0.1],
            [gasp + GASP, 0],
          ] as const)
        : []),
    ],
    jaw: [
      [0, 0.35],
      [start + rise, jaw],
      [start + 0.7 * length, jaw * 0.92],
      [end, 0.4],
    ],
    tongue: [
      [0, tongue],
      [end, tongue * (0.6 + 0.8 * rnd())],
    ],
    rough: who === 'man' ? rough : 0.25 + 0.75 * rough,
    unsteady: who === 'man' ? 1 : 1.7,
    breaks: [
      [broken, broken + 0.16 * length],
      [end - 0.14 * length, end],
    ],
  });
  return who === 'man' ? voice : pressed(voice, top);
}

/** A high voice at its limit: the throat is drawn narrow, and what is heard lies far above the lowest tone. */
function pressed(voice: Float32Array, top: number): Float32Array {
  const narrow = svf(voice.slice(), STUDIO, 2900, 1.1, 'band'); // the larynx' own tube
  svf(voice, STUDIO, 2 * top, 0.8, 'high');
  for (let i = 0; i < voice.length; i++) voice[i] += 0.9 * narrow[i];
  return svf(softClip(normalize(voice, 1), 1.2), STUDIO, 0.6 * top, 0.7, 'high');
}

const loud = (x: Float32Array) => softClip(normalize(x, 1), 1.25); // nobody can scream into a microphone without this

const screams = (who: Who, ...all: readonly Scream[]) => ({
  play: (rnd: Random) =>
    inARow(
      all.map((one) => loud(scream(rnd, who, one))),
      0.36,
    ),
});

/** The folds burst open, the lungs empty themselves, the voice comes too late. */
function cough(rnd: Random, who: Who, times: number): Float32Array {
  const pitch = (who === 'man' ? 135 : 235) * uneven(rnd, 1);
  const fits: Float32Array[] = [];
  for (let k = 0; k < times; k++) {
    const hard = (k === 0 ? 1 : 0.45 + 0.5 * rnd()) * uneven(rnd, 1);
    const burst = 0.025 + 0.035 * rnd();
    const air = burst + 0.03 + 0.17 * rnd() ** 1.5 * hard;
    const end = air + 0.07 + 0.15 * rnd(); // the folds close on what is left of the breath
    const fit = utter(rnd, {
      length: end + 0.03,
      throat: THROAT[who],
      pitch: [
        [0, 1.5 * pitch],
        [burst, 1.15 * pitch],
        [air, (1.1 + 0.3 * rnd()) * pitch],
        [end, 0.75 * pitch],
      ],
      voice: [
        [0, 0],
        [0.012, 0.8 * hard],
        [burst + 0.01, 0.3 * hard],
        [air - 0.01, 0.12],
        [air + 0.025, (0.5 + 0.4 * rnd()) * hard],
        [end, 0],
      ],
      breath: [
        [0, 0],
        [0.009, 0.8 * hard],
        [burst + 0.01, 0.4 * hard],
        [air, 0.1 * hard],
        [end + 0.02, 0],
      ],
      jaw: [
        [0, 0.12],
        [burst, 0.5],
        [end, 0.2],
      ],
      tongue: [[0, 0.25]],
      rough: 0.6,
    });
    fits.push(onePole(fit, STUDIO, 2200)); // a hand or a sleeve is before the mouth
  }
  const out = silence(fits.reduce((sum, x) => sum + x.length / STUDIO + 0.28, 0));
  let at = 0.005;
  for (const fit of fits) {
    lay(out, fit, at);
    at += fit.length / STUDIO + 0.04 + 0.2 * rnd();
  }
  return softClip(normalize(out.slice(0, Math.round(at * STUDIO)), 1), 1.4);
}

const coughs = (who: Who, ...times: readonly number[]) => ({
  play: (rnd: Random) =>
    inARow(
      times.map((count) => cough(rnd, who, count)),
      0.92,
    ),
  rate: 24_000 as const,
});

/** Somebody was behind the door all the time. */
function behindTheDoor(rnd: Random): Float32Array {
  const out = silence(1.5);
  const start: Scream = { length: 0.62, top: 330, jaw: 0.7, tongue: 0.45, rough: 0.2 };
  lay(out, loud(scream(rnd, 'man', start)), 0.12);
  onePole(onePole(out, STUDIO, 900), STUDIO, 1400);
  normalize(out, 1);
  const door = { low: 75, high: 1300, modes: 14, loss: 3 * LOSS.wood, blow: 4 * BLOW.wood };
  const backs = [0.02, 0.95, 1.06].map((at) => ({ at, level: 0.55 * uneven(rnd) }));
  lay(out, struck(1.5, door, backs, rnd), 0);
  return out;
}

export const VOICES: Recipes = {
  'scream_man_01.mp3': screams(
    'man',
    { length: 0.55, top: 470 },
    { length: 0.8, top: 390, rough: 0.6, tongue: 0.2 },
    { length: 1.9, top: 560, second: 0.5 },
  ),
  'scream_man_02.mp3': screams(
    'man',
    { length: 0.42, top: 360, jaw: 0.7, rough: 0.65 },
    { length: 1.35, top: 610, rough: 0.35 },
    { length: 0.72, top: 520, tongue: 0.3 },
  ),
  'scream_man_03.mp3': screams(
    'man',
    { length: 2.5, top: 500, rough: 0.6, second: 0.42 },
    { length: 0.65, top: 430, jaw: 1 },
    { length: 1.2, top: 380, rough: 0.7, jaw: 0.75 },
  ),
  'scream_woman_01.wav': screams(
    'woman',
    { length: 0.5, top: 820 },
    { length: 0.78, top: 690, rough: 0.55 },
    { length: 1.7, top: 980, second: 0.55 },
  ),
  'scream_woman_02.wav': screams(
    'woman',
    { length: 0.7, top: 940, rough: 0.3, tongue: 0.25 },
    { length: 1.25, top: 760, jaw: 1 },
    { length: 0.4, top: 620, rough: 0.6 },
  ),
  'scream_woman_03.wav': screams(
    'woman',
    { length: 2.3, top: 880, rough: 0.5, second: 0.45 },
    { length: 0.6, top: 1040, rough: 0.25 },
    { length: 0.82, top: 720, tongue: 0.3 },
  ),
  'scream_woman_04.wav': screams(
    'woman',
    { length: 1.4, top: 1060, rough: 0.35, second: 0.6 },
    { length: 0.55, top: 590, rough: 0.7 },
    { length: 1.1, top: 850 },
  ),
  'cough_man_01.wav': coughs('man', 2, 3, 2),
  'cough_man_02.wav': coughs('man', 3, 2, 2),
  'cough_man_03.wav': coughs('man', 2, 2, 3),
  'cough_woman_01.wav': coughs('woman', 2, 3, 2),
  'hij.mp3': { play: behindTheDoor, peak: 0.5 }, // as loud as others scream
};

export const make = makerOf(VOICES);
