// melee.ts: blades, bats, fists and teeth, and two sounds that hands make of other recordings.

import { chance, uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';
import type { Voice } from '../playing';
import { anyOf, playCut } from './cuts';

type Place = Spot | null | undefined;

// ---- blades

/** None while no recording of it is there. */
export function stab(
  a: Audio,
  pos: Place,
  { gain = 0.7, hard }: { gain?: number; hard?: boolean },
): Voice | null {
  const o: SoundOptions = { pos, gain, ref: 1.5, send: 0.12, key: 'stab', max: 4, jit: 0.06 };
  // Without its own recording a hard stab falls through to the ordinary choice below.
  if (hard && a.samples.has('stab_hard')) return a.smp('stab_hard', o);
  const whole = ['stab', 'stab_02', 'stab_03'].filter((key) => a.samples.has(key));
  // The cuts together weigh as much as two whole recordings. With all three recordings and some
  // cuts there are 5 slots; 0 to 2 name a recording, while 3 and 4 lie past the end of the list,
  // leave key undefined and so lead to a cut, two times in five.
  const slots = whole.length + (a.stabCuts.length > 0 ? 2 : 0);
  const key = whole[Math.floor(uniform(0, slots))];
  if (key) return a.smp(key, o);
  const cut = anyOf(a.stabCuts);
  return cut ? playCut(a, cut, o) : null;
}

export function flesh(a: Audio, deep: boolean, bone: boolean, pos: Place): void {
  // The result decides the path: a stab that gave no voice is replaced by the flesh effect below,
  // with the bone a little louder.
  if (a.stab(pos, { gain: deep ? 0.75 : 0.6 })) {
    if (bone) a.bone(pos ?? null, { gain: 0.3 });
    return;
  }
  const rate = deep ? 0.75 : uniform(0.95, 1.05);
  a.sfx('flesh', { pos, gain: deep ? 0.4 : 0.3, rate, ref: 1.5, send: 0.1 });
  if (bone) a.bone(pos ?? null, { gain: 0.35 });
}

export function scrape(a: Audio, pos: Place): void {
  a._tick(uniform(2600, 3500), 0.06, 0.2, pos);
  a._tick(uniform(5200, 6100), 0.04, 0.12, pos);
}

// ---- bats and stones

const STONE = 160; // ms of the bat's recording

/**
 * An even choice when both recordings are loaded, otherwise the one that is there. With neither it
 * still names baseball_02, so callers must cope with a key that has no recording.
 */
function batOnBody(a: Audio): string {
  const second = a.samples.has('baseball_02');
  return a.samples.has('baseball_01') && (!second || chance(0.5)) ? 'baseball_01' : 'baseball_02';
}

export function baseball(a: Audio, pos: Place, small: boolean): Voice | null {
  const key = batOnBody(a);
  if (!small) return a.smp(key, { pos, gain: 0.65, ref: 1.5, send: 0.2, echo: 0.1, jit: 0.06 });
  const stone = a.smp(key, { pos, gain: 0.2, rate: 1.15, ref: 1.5, send: 0.1, jit: 0.08 });
  // Only the start of the blow is wanted for a small object, so the voice is faded out early. The
  // caller gets a voice that will end by itself.
  if (stone) setTimeout(() => stone.stop(0.05), STONE);
  return stone;
}

export function bat(a: Audio, pos: Spot, body: boolean, bone: boolean): void {
  if (!body) {
    if (a.smp('bat_hit', { pos, gain: 0.8, ref: 1.5, send: 0.25, echo: 0.35, jit: 0.07 })) return;
  } else if (a.baseball(pos)) {
    if (bone) a.crack(pos, true);
    return;
  }
  // Reached only when the recorded hit gave no voice; both effects share this place and pitch.
  const o = { pos, ref: 1.5, send: 0.2, rate: uniform(0.92, 1.08) };
  if (body) a.sfx('batFlesh', { ...o, gain: 0.7, echo: 0.1 });
  else a.sfx('batHard', { ...o, gain: 0.6, echo: 0.35 });
  if (bone) a.crack(pos, true);
}

// ---- fists and teeth

const SWINGS: Readonly<Record<string, string>> = { bat: 'whBat', blade: 'whBlade', heavy: 'whHeavy' };

/** Through the air. */
export function swing(a: Audio, kind: string, pos: Place): void {
  // Any kind that the table lacks, fists among them, gets whFist.
  a.sfx(SWINGS[kind] ?? 'whFist', { pos, gain: 0.45, rate: uniform(0.92, 1.08), send: 0.08 });
}

export function punch(a: Audio, pos: Spot, v: number): void {
  a.sfx('punch', { pos, gain: 0.35 + 0.35 * v, rate: uniform(0.9, 1.1), ref: 1.5, send: 0.15 });
}

export function bite(a: Audio, pos: Spot, big: boolean): void {
  const rate = uniform(0.9, 1.1);
  a.sfx(big ? 'biteBig' : 'bite', { pos, gain: 0.55, rate, ref: 1.5, send: 0.18, key: 'bite', max: 3 });
}

// ---- made of other recordings

/** Takes somebody's weapon: a crisp catch, then a dull knock as it is stowed. None without the recording. */
export function confiscate(a: Audio, pos: Place): Voice | null {
  const rifle = a.samples.get('barrett_reload');
  if (!rifle) return null;
  a.play(rifle, {
    pos,
    offset: 0.1,
    dur: 0.22,
    rate: 1.55,
    hp: 600,
    gain: 0.55,
    jit: 0.06,
    ref: 1.5,
    send: 0.1,
  });
  // Both parts come from one recording, pitched up and then down. Only this later one is returned,
  // so stopping it leaves the catch alone.
  return a.play(rifle, {
    pos,
    offset: 0.18,
    dur: 0.4,
    rate: 0.72,
    lp: 1800,
    at: 0.2,
    gain: 0.42,
    jit: 0.05,
    ref: 1.5,
    send: 0.08,
  });
}

/** Bags evidence: plastic that rustles, and the snap of its seal. None without the recording. */
export function evidence(a: Audio, pos: Place): Voice | null {
  // Chosen once, because the choice may be random: the blow, its reversed copy and its start must
  // all belong to the same recording.
  const key = batOnBody(a);
  const blow = a.samples.get(key);
  const back = reversed(a, key);
  if (!blow || !back) return null;
  const start = (a.sampleStart.get(key) ?? 0) + 0.005;
  // A moment s of the recording lies at duration - s in the copy, so this plays the first 0.2 s of
  // the blow backwards, up to its onset. With a duration of 1 and a start of 0.105 the offset is
  // 0.695. A recording too short for that begins at 0.
  a.play(back, {
    pos,
    offset: Math.max(0, blow.duration - start - 0.2),
    dur: 0.2,
    rate: 1.7,
    hp: 1200,
    gain: 0.5,
    jit: 0.07,
    ref: 1.2,
    send: 0.06,
  });
  return a.play(blow, {
    pos,
    offset: start,
    dur: 0.08,
    rate: 2.3,
    hp: 2500,
    at: 0.13,
    gain: 0.32,
    jit: 0.06,
    ref: 1.2,
    send: 0.05,
  });
}

/** The recording played backwards, made once. */
function reversed({ ctx, samples, _reversed }: Audio, key: string): AudioBuffer | null {
  const held = _reversed.get(key);
  if (held) return held;
  const buffer = samples.get(key);
  // A failure is not remembered, so a call after the recording has loaded can still succeed.
  if (!buffer || !ctx) return null;
  const { numberOfChannels, length, sampleRate } = buffer;
  const copy = ctx.createBuffer(numberOfChannels, length, sampleRate);
  for (let c = 0; c < numberOfChannels; c++) {
    // getChannelData gives the buffer's own samples and reverse works in place, so the samples are
    // copied first; otherwise the forward recording would be turned round for everyone who plays
    // it.
    copy.getChannelData(c).set(buffer.getChannelData(c));
    copy.getChannelData(c).reverse();
  }
  _reversed.set(key, copy);
  return copy;
}
