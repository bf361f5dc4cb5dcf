// horns.ts: the horn under the driver's hand, the tune that hides in the electric car's, and the train's.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { filter, hold, level, movePanner, panner, type Running, tone, wire } from '../graph';

interface HornVoice {
  readonly wave: OscillatorType;
  readonly f1: number; // Hz, two notes about a third apart
  readonly f2: number; // 0 = a single note
  readonly drive: number; // into the clipper
  readonly peak: readonly [freq: number, q: number, gain: number]; // the bell: Hz, -, dB
  readonly lp: number; // Hz
  readonly hp: number; // Hz
  readonly vol: number;
}

const CAR: HornVoice = {
  wave: 'sawtooth',
  f1: 415,
  f2: 520,
  drive: 0.5,
  peak: [2400, 1.4, 9],
  lp: 6500,
  hp: 250,
  vol: 0.3,
};

const HORN: Readonly<Record<string, HornVoice>> = {
  car: CAR,
  bus: { ...CAR, f1: 290, f2: 365 },
  moto: {
    wave: 'square',
    f1: 560,
    f2: 0,
    drive: 0.32,
    peak: [3400, 4, 12],
    lp: 7500,
    hp: 700,
    vol: 0.2,
  },
  ev: {
    wave: 'triangle',
    f1: 330,
    f2: 392,
    drive: 0.42,
    peak: [520, 0.9, 6],
    lp: 1150,
    hp: 140,
    vol: 0.42,
  },
};

export interface Horn extends Running {
  readonly o1: OscillatorNode;
  readonly o2: OscillatorNode;
  readonly g2: GainNode; // of the second note
  readonly mix: GainNode;
  readonly pk: BiquadFilterNode;
  readonly lp: BiquadFilterNode;
  readonly hp: BiquadFilterNode;
  readonly g: GainNode;
  readonly pan: PannerNode;
  voice: HornVoice | null;
  song: number; // s of the context's clock when its tune ends, 0 without one
  on: number; // s, when it was last pressed
}

/** Each frame while somebody drives. There is one horn in the whole game. */
export function carHorn(a: Audio, on: boolean, pos: Spot | null | undefined, kind: string): void {
  const { ctx } = a;
  if (!ctx) return;
  if (on) a._horn ??= build(a, ctx);
  const horn = a._horn;
  if (!horn) return;
  const now = ctx.currentTime;
  if (on) horn.on = now;
  const voice = HORN[kind] ?? CAR;
  if (horn.voice !== voice) tune(horn, voice, now);
  if (pos) movePanner(horn.pan, pos);
  if (horn.song > now) {
    if (!on) a._hornSongStop(now);
    return;
  }
  const tau = !on ? 0.025 : voice === HORN.ev ? 0.02 : 0.008;
  horn.g.gain.setTargetAtTime(on ? voice.vol : 0, now, tau);
}

function build(a: Audio, ctx: BaseAudioContext): Horn {
  const horn = {
    o1: new OscillatorNode(ctx),
    o2: new OscillatorNode(ctx),
    g2: level(ctx, 1),
    mix: level(ctx, 1),
    pk: filter(ctx, 'peaking', 2400),
    lp: filter(ctx, 'lowpass', 6500),
    hp: filter(ctx, 'highpass', 250),
    g: level(ctx, 0),
    pan: panner(ctx, a.lite ? 'equalpower' : 'HRTF'),
  };
  const { o1, o2, g2, mix, pk, lp, hp, g, pan } = horn;
  const clipper = new WaveShaperNode(ctx, { curve: softClip() });
  const [room, echo] = [level(ctx, 0.4), level(ctx, 0.9)];
  wire(o1, mix, clipper, pk, lp, hp, g, pan, a.master);
  wire(o2, g2, mix);
  wire(g, room, a.revIn);
  wire(g, echo, a.echoIn);
  o1.start();
  o2.start();
  return {
    ...horn,
    sources: [o1, o2],
    stages: [g2, mix, clipper, pk, lp, hp, g, pan, room, echo],
    voice: null,
    song: 0,
    on: ctx.currentTime,
  };
}

const softClip = () => Float32Array.from({ length: 1024 }, (_, i) => Math.tanh(2.5 * (i / 511.5 - 1)));

function tune(horn: Horn, voice: HornVoice, now: number): void {
  const { o1, o2, g2, mix, pk, lp, hp } = horn;
  horn.voice = voice;
  o1.type = o2.type = voice.wave;
  o1.frequency.setValueAtTime(voice.f1, now);
  o2.frequency.setValueAtTime(second(voice), now);
  g2.gain.value = voice.f2 ? 1 : 0;
  mix.gain.value = voice.drive;
  [pk.frequency.value, pk.Q.value, pk.gain.value] = voice.peak;
  lp.frequency.value = voice.lp;
  hp.frequency.value = voice.hp;
}

/** Hz of the second note; muted, it follows the first. */
const second = ({ f1, f2 }: HornVoice) => f2 || f1;

// ---- the tune

/** A waltz in G major, in phrases: note (MIDI), beats. */
const DAISY = [
  ...[74, 3, 71, 3, 67, 3, 62, 3],
  ...[64, 1, 66, 1, 67, 1, 64, 2, 67, 1, 62, 6],
  ...[69, 3, 74, 3, 71, 3, 67, 3],
  ...[64, 1, 66, 1, 67, 1, 69, 2, 71, 1, 69, 6],
];
const BEAT = 0.3; // s
const LOWER = 0.62; // the horn's range

/** Plays for as many seconds as it returns. */
export function carHornSong({ ctx, _horn: horn }: Audio): number {
  if (!ctx || !horn?.voice) return 0;
  const { f1, f2, vol } = horn.voice;
  const now = ctx.currentTime;
  const start = now + 0.05;
  horn.o1.frequency.cancelScheduledValues(start);
  horn.o2.frequency.cancelScheduledValues(start);
  const { gain } = horn.g;
  hold(gain, start).setTargetAtTime(0, start, 0.01); // browsers cut a linear ramp short here, with a click
  let t = start + 0.12;
  for (let i = 0; i < DAISY.length; i += 2) {
    const freq = 440 * 2 ** ((DAISY[i] - 69) / 12) * LOWER;
    const d = DAISY[i + 1] * BEAT;
    horn.o1.frequency.setValueAtTime(freq, t);
    if (f2) horn.o2.frequency.setValueAtTime((freq * f2) / f1, t);
    gain
      .setValueAtTime(0, t)
      .linearRampToValueAtTime(vol, t + 0.02)
      .setValueAtTime(vol, t + d - 0.07)
      .linearRampToValueAtTime(0, t + d - 0.02); // each note is pressed anew
    t += d;
  }
  horn.o1.frequency.setValueAtTime(f1, t);
  horn.o2.frequency.setValueAtTime(second(horn.voice), t);
  horn.song = t;
  return t - now;
}

export function stopSong({ _horn: horn }: Audio, t: number): void {
  if (!horn?.voice) return;
  horn.o1.frequency.cancelScheduledValues(t).setValueAtTime(horn.voice.f1, t);
  horn.o2.frequency.cancelScheduledValues(t).setValueAtTime(second(horn.voice), t);
  hold(horn.g.gain, t).setTargetAtTime(0, t, 0.02);
  horn.song = 0;
}

// ---- the train

/** `dist` m away where it has no place, for `dur` s. */
export function trainHorn(a: Audio, dist: number, dur: number, pos: Spot | null | undefined): void {
  const ch = a._chain({ pos, dist, gain: 0.5, ref: 12, send: 0.5, echo: 1 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t } = ch;
  const lp = filter(ctx, 'lowpass', 4200);
  const g = level(ctx, 0.0001);
  g.gain
    .setValueAtTime(0.0001, t)
    .exponentialRampToValueAtTime(1, t + 0.08)
    .setValueAtTime(1, t + dur - 0.2)
    .exponentialRampToValueAtTime(0.0001, t + dur);
  wire(lp, g, ch.input);
  for (const freq of [311, 370, 466]) {
    const note = tone(ctx, 'sawtooth', freq * uniform(0.995, 1.005), t, t + dur + 0.05);
    wire(note, lp);
    note.onended = ch.free; // all three end together, and a second time does nothing
  }
}
