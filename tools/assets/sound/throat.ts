// throat.ts: voices. Air from the lungs passes the vocal folds and a tube that is as long as an adult's throat and mouth and
// whose width changes from the larynx to the lips; its echoes are the vowels.

import { onePole, type Random, svf, wobble } from '../../../game/src/fx/audio/synthesis/blocks';
import { silence } from './noises';
import { STUDIO } from './studio';

/** m from the vocal folds to the lips. The game plays voices up to 16 % faster: shorter throats would be no adults'. */
export const THROAT = { man: 0.175, woman: 0.155 } as const;

/** Points (s, value) with smooth ways between them. */
export type Course = readonly (readonly [t: number, value: number])[];

export interface Utterance {
  length: number; // s
  throat: number; // m
  pitch: Course; // Hz
  voice: Course; // 0..1, what the folds give
  breath: Course; // 0..1, what hisses through
  jaw: Course; // 0..1, how far the mouth is open
  tongue?: Course; // 0 back, as in "ah", to 1 at the front, as in "ee"
  rough?: number; // 0..1: pressed folds rattle
  unsteady?: number; // x how much the pitch wanders
  breaks?: readonly (readonly [from: number, to: number])[]; // s at half pitch, as a voice at its limit
}

const SOUND = 350; // m/s in warm, moist air
const LOOK = 48; // samples between two looks at the courses
const GLOTTIS = 0.72; // share of a wave that comes back from the folds
const LIPS = 0.9; // and, upside down, from the open air
const MOUTH = 4200; // Hz above which the air takes the waves instead
const WALLS = 0.9975; // what a wave keeps from one section to the next

export function utter(rnd: Random, u: Utterance): Float32Array {
  const out = silence(u.length);
  const sections = Math.round((u.throat * STUDIO) / SOUND);
  const source = folds(rnd, u, out.length);
  const bends = new Float32Array(sections); // reflection where a section meets the next
  const areas = new Float32Array(sections);
  let right = new Float32Array(sections + 1); // waves toward the lips
  let left = new Float32Array(sections + 1); // and back
  let [nextRight, nextLeft] = [right.slice(), left.slice()];
  const last = sections - 1;
  const sluggish = 1 - Math.exp((-2 * Math.PI * MOUTH) / STUDIO);
  let deep = 0; // what of the waves at the lips comes back
  for (let i = 0; i < out.length; i++) {
    if (i % LOOK === 0) shape(areas, bends, along(u.jaw, i / STUDIO), along(u.tongue ?? FLAT, i / STUDIO));
    nextRight[0] = GLOTTIS * left[0] + source[i];
    for (let k = 0; k < last; k++) {
      const bend = bends[k] * (right[k] - left[k + 1]);
      nextRight[k + 1] = WALLS * (right[k] + bend);
      nextLeft[k] = WALLS * (left[k + 1] + bend);
    }
    deep += sluggish * (right[last] - deep);
    nextLeft[last] = -LIPS * deep;
    out[i] = right[last] - LIPS * deep;
    [right, nextRight] = [nextRight, right];
    [left, nextLeft] = [nextLeft, left];
  }
  onePole(onePole(out, STUDIO, 6500), STUDIO, 9000);
  const chest = Math.max(90, 0.45 * Math.min(...u.pitch.map(([, hz]) => hz))); // below the voice there is nothing but wind
  return svf(svf(out, STUDIO, chest, 0.6, 'high'), STUDIO, chest, 0.9, 'high');
}

const FLAT: Course = [[0, 0]];

/** cm2 from the larynx to the lips, and how much each step in them throws back. */
function shape(areas: Float32Array, bends: Float32Array, jaw: number, tongue: number): void {
  const n = areas.length;
  const pharynx = 1.1 + 5 * tongue;
  const mouth = (1.6 + 6.5 * jaw) * (1 - 0.82 * tongue);
  const lips = 0.7 + 6 * jaw;
  for (let k = 0; k < n; k++) {
    const x = k / (n - 1);
    if (x < 0.11) areas[k] = 0.55;
    else if (x < 0.45) areas[k] = blend(0.9, pharynx, (x - 0.11) / 0.12);
    else if (x < 0.9) areas[k] = blend(pharynx, mouth, (x - 0.45) / 0.17);
    else areas[k] = blend(mouth, lips, (x - 0.9) / 0.1);
  }
  for (let k = 0; k < n - 1; k++) bends[k] = (areas[k] - areas[k + 1]) / (areas[k] + areas[k + 1]);
}

function blend(a: number, b: number, u: number): number {
  const s = Math.min(1, Math.max(0, u));
  return a + (b - a) * s * s * (3 - 2 * s);
}

const OPENING = 0.52; // shares of a period
const CLOSING = 0.13; // a shout snaps them shut

const HISS = 0.11; // noise above some 1.7 kHz fades

/** The air that the vocal folds let through. */
function folds(rnd: Random, u: Utterance, n: number): Float32Array {
  const out = new Float32Array(n);
  const { rough = 0, unsteady = 1, breaks = [] } = u;
  const drift = wobble(n, STUDIO, 5, rnd);
  const tremor = wobble(n, STUDIO, 14, rnd);
  const rattle = wobble(n, STUDIO, 9, rnd);
  const force = wobble(n, STUDIO, 7, rnd);
  let [pitch, voice, breath] = [100, 0, 0];
  let phase = 0; // of the period
  let swing = 0; // of the roughness
  let level = 1; // of this pulse
  let odd = false;
  let hiss = 0;
  for (let i = 0; i < n; i++) {
    const t = i / STUDIO;
    if (i % LOOK === 0) {
      pitch = along(u.pitch, t) * (1 + unsteady * (0.045 * drift[i] + 0.022 * tremor[i]));
      voice = along(u.voice, t) * (0.82 + 0.26 * force[i]);
      breath = along(u.breath, t);
    }
    swing += (2 * Math.PI * (78 + 46 * rattle[i])) / STUDIO;
    const harsh = Math.min(1, rough * (1.55 + 0.9 * drift[i])) * (0.5 + 0.5 * Math.sin(swing));
    phase += (pitch * (1 - 0.05 * harsh)) / STUDIO;
    if (phase >= 1) {
      phase -= 1 + 0.045 * (rnd() - 0.5) * (1 + 2 * rough);
      odd = !odd;
      const broken = breaks.some(([from, to]) => t > from && t < to);
      level = (0.92 + 0.16 * rnd()) * (broken && odd ? 0.35 : 1);
    }
    const open = opening(phase) * level;
    hiss += HISS * (2 * rnd() - 1 - hiss);
    out[i] =
      voice * (1 - 0.95 * harsh) * open * (1 + 0.1 * hiss) +
      breath * hiss * (voice > 0.05 ? 0.25 + 0.75 * open : 1);
  }
  return out;
}

function opening(u: number): number {
  if (u < 0) return 0;
  if (u < OPENING) return 0.5 * (1 - Math.cos((Math.PI * u) / OPENING));
  if (u < OPENING + CLOSING) return Math.cos((Math.PI * (u - OPENING)) / (2 * CLOSING));
  return 0;
}

function along(course: Course, t: number): number {
  for (let k = 0; k < course.length; k++) {
    const [t1, b] = course[k];
    if (t > t1) continue;
    if (k === 0) return b;
    const [t0, a] = course[k - 1];
    return blend(a, b, (t - t0) / Math.max(1e-6, t1 - t0));
  }
  return course[course.length - 1][1];
}
