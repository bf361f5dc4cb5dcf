// voices.ts: screams and coughs of people, recorded, and the throats of zombies and beasts, generated.

import { uniform } from '../../../core/random';
import { S } from '../../../core/settings';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import type { Voice } from '../playing';
import { fetchSound } from '../recordings';
import { peakOf, rms, type SoundCut, sliceGaps } from '../slicing';
import { anyOf, playCut } from './cuts';

export type Sex = 'm' | 'f';

/** Hit, fleeing, or mutilated and burning. */
export type ScreamKind = 'pain' | 'terror' | 'agony';

/**
 * Both lists start empty and grow in place as files are decoded, so an empty list means that
 * nothing of that sex can be heard yet.
 */
type Cuts = Record<Sex, SoundCut[]>;

export interface Screams {
  readonly cuts: Cuts;
  readonly last: Record<Sex, SoundCut[]>; // the latest two
  /**
   * One clock for both sexes: a woman's scream also holds back a man's that would follow within
   * SPACING.
   */
  at: number; // s of the context's clock: the latest one of all
}

export interface Coughs {
  readonly cuts: Cuts;
  readonly last: Record<Sex, SoundCut | null>;
}

// ---- recordings, fetched when somebody first needs them

const SCREAMS: Record<Sex, string[]> = {
  m: ['scream_man_01.mp3', 'scream_man_02.mp3', 'scream_man_03.mp3'],
  f: ['scream_woman_01.wav', 'scream_woman_02.wav', 'scream_woman_03.wav', 'scream_woman_04.wav'],
};
const COUGHS: Record<Sex, string[]> = {
  m: ['cough_man_01.wav', 'cough_man_02.wav', 'cough_man_03.wav'],
  f: ['cough_woman_01.wav'],
};

/**
 * The store is set before any file arrives, so a second call returns at once and nothing is
 * fetched twice. Its time of minus infinity lets the very first scream pass the SPACING check,
 * whatever the clock says.
 */
export function loadScreams(a: Audio): void {
  if (a._screams || !a.ctx) return;
  a._screams = { cuts: { m: [], f: [] }, last: { m: [], f: [] }, at: Number.NEGATIVE_INFINITY };
  load(a.ctx, SCREAMS, a._screams.cuts, (b) =>
    sliceGaps(b, 0.25, 3.6)
      .filter(({ dur }) => dur >= 0.3)
      .map((cut) => evened(cut, 0.16, 0.9)),
  );
}

/** One cough holds breaths that must not split it. */
export function loadCoughs(a: Audio): void {
  if (a._coughs || !a.ctx) return;
  a._coughs = { cuts: { m: [], f: [] }, last: { m: null, f: null } };
  load(a.ctx, COUGHS, a._coughs.cuts, (b) =>
    sliceGaps(b, 0.8, 2)
      .filter(({ dur }) => dur >= 0.2)
      .map((cut) => evened(cut, 0.14, 0.85)),
  );
}

function load(
  ctx: BaseAudioContext,
  files: Record<Sex, string[]>,
  cuts: Cuts,
  slice: (b: AudioBuffer) => SoundCut[],
): void {
  // Runs for all files side by side, and each pushes into the store's own array as soon as it is
  // decoded. Callers thus hear the first voices while others are still on their way, and the order
  // of the cuts can differ from run to run.
  const add = async (sex: Sex, file: string) => {
    const bytes = await fetchSound(file);
    if (bytes) cuts[sex].push(...slice(await ctx.decodeAudioData(bytes)));
  };
  for (const sex of ['m', 'f'] as const) {
    for (const file of files[sex]) add(sex, file).catch(() => {}); // one voice fewer
  }
}

/** As loud as the others, without harsh peaks. */
function evened(cut: SoundCut, loud: number, top: number): SoundCut {
  const { b, at, dur } = cut;
  // A view into the first channel, not a copy: only this stretch is measured, and nothing in the
  // buffer is changed.
  const data = b
    .getChannelData(0)
    .subarray(Math.round(at * b.sampleRate), Math.round((at + dur) * b.sampleRate));
  // The smaller of two gains wins: one brings the average to `loud`, the other keeps the peak at
  // or below `top`. With 0.16 and 0.9, a cut of rms 0.08 and peak 0.6 could be doubled, but gets
  // 1.5. The floor of 1e-4 keeps a silent cut from dividing by zero.
  return { ...cut, g: Math.min(loud / Math.max(1e-4, rms(data)), top / Math.max(1e-4, peakOf(data))) };
}

// ---- people

const SPACING = 0.12; // s: a crowd that one shot frightens doesn't scream as one

const KINDS = {
  pain: { gain: 0.6, longest: 0.75, speed: 1.03 }, // s
  terror: { gain: 0.55, longest: 1.5, speed: 1 },
  agony: { gain: 0.75, longest: 2.4, speed: 1 },
} as const;

/** None when screams are off, too many, or not loaded yet. */
export function scream(a: Audio, pos: Spot, sex: Sex, kind: ScreamKind, pitch: number): Voice | null {
  if (!a.ctx || !S.fx.screams) return null;
  a._voiceLoad();
  const { _screams: store } = a;
  const now = a.ctx.currentTime;
  if (!store || store.cuts[sex].length === 0) return null;
  // Agony isn't held back, yet it sets the time below like the others, so it does delay a scream
  // of pain or terror that comes right after it.
  if (kind !== 'agony' && now - store.at < SPACING) return null;
  store.at = now;
  const cut = freshScream(store, sex, kind);
  if (!cut) return null;
  const { gain, longest, speed } = KINDS[kind];
  // Varies where a long cut ends: pain stops after 0.6 to 0.86 s, terror after 1.2 to 1.73 s. A
  // cut that is shorter than this plays whole and gets no fade of its own here.
  const most = longest * uniform(0.8, 1.15);
  const dur = Math.min(cut.dur, most);
  return playCut(a, cut, {
    pos,
    dur,
    fade: cut.dur > most ? Math.min(0.35, 0.3 * dur) : undefined,
    gain: gain * (cut.g ?? 1),
    rate: pitch * speed,
    jit: 0.05,
    ref: 3,
    send: 0.3,
    echo: 0.15,
    key: 'scr',
    max: 4,
    lasts: true,
    hrtf: false, // it lasts: the few places are for short sounds
  });
}

/** Pain is short where there is a choice. */
function freshScream({ cuts, last }: Screams, sex: Sex, kind: ScreamKind): SoundCut | undefined {
  // Fewer than three short cuts would repeat too audibly, so pain then draws from all cuts of that
  // sex.
  const short = kind === 'pain' ? cuts[sex].filter(({ dur }) => dur < 1.3) : [];
  const pool = short.length >= 3 ? short : cuts[sex];
  const recent = last[sex];
  let cut = anyOf(pool);
  // Draws again, up to four times, while the cut is one of the latest two. A pool of one or two is
  // left alone, since both could be recent. After four bad draws a repeat is accepted, so this
  // makes repeats rare but doesn't rule them out.
  for (let n = 0; n < 4 && pool.length > 2 && cut && recent.includes(cut); n++) cut = anyOf(pool);
  if (cut) recent.push(cut);
  if (recent.length > 2) recent.shift();
  return cut;
}

/** `k` 0..1. */
export function cough(a: Audio, pos: Spot, sex: Sex, k: number, pitch: number): Voice | null {
  if (!a.ctx || !S.fx.coughs) return null;
  a._coughLoad();
  const { _coughs: store } = a;
  if (!store) return null;
  // Leaves out the latest cough, so two in a row differ if there is a choice. With a single cut
  // this is empty, and that cut is used again.
  const others = store.cuts[sex].filter((cut) => cut !== store.last[sex]);
  const cut = anyOf(others.length > 0 ? others : store.cuts[sex]);
  if (!cut) return null;
  store.last[sex] = cut;
  return playCut(a, cut, {
    pos,
    fade: 0.08,
    gain: (0.35 + 0.3 * k) * (cut.g ?? 1),
    rate: pitch,
    jit: 0.05,
    ref: 2,
    send: 0.22,
    echo: 0.08,
    key: 'cgh',
    max: 4,
    hrtf: false,
  });
}

// ---- zombies and beasts

export type Size = 's' | 'm' | 'l';

/**
 * Where two sizes share a sound, PITCH alone tells them apart. A kind that isn't listed here falls
 * back to a gurgle in `vocal`.
 */
const THROATS: Readonly<Record<string, Readonly<Record<Size, string>>>> = {
  growl: { s: 'growlSmall', m: 'growlBig', l: 'growlBig' },
  groan: { s: 'zGroanS', m: 'zGroan', l: 'zGroanL' },
  snarl: { s: 'zSnarl', m: 'zSnarl', l: 'zSnarl' },
};

const PITCH: Record<Size, number> = { s: 1.25, m: 1, l: 0.82 };

export function vocal(a: Audio, kind: string, pos: Spot | null | undefined, size: Size, dist: number): void {
  const snarls = kind === 'snarl';
  a.sfx(THROATS[kind]?.[size] ?? 'zGurgle', {
    pos,
    dist,
    gain: snarls ? 0.55 : 0.42,
    echo: snarls ? 0.2 : 0,
    rate: PITCH[size] * uniform(0.94, 1.06),
    ref: 2,
    send: 0.25,
    key: 'voc',
    max: 6,
  });
}

export function groan(a: Audio, dist: number, pitch: number, pos: Spot | null | undefined): void {
  // The pitch only picks one of three sizes and isn't passed on: 1.3 becomes small, 0.8 large, and
  // exactly 1.2 or 0.9 stays medium.
  a.vocal('groan', pos, pitch > 1.2 ? 's' : pitch < 0.9 ? 'l' : 'm', dist);
}
