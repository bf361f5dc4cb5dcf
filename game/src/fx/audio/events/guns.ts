// guns.ts: shots, with and without a suppressor.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import { distanceTo } from '../between';
import type { Spot } from '../chain';
import { filter, hiss, level, tone, wire } from '../graph';
import { GUN_SFX } from '../recordings';
import { boltSound } from '../suppressor';
import { supOf } from '../suppressor-table';

export interface GunshotOptions {
  kind?: string; // pistol, rifle, shotgun, sniper
  suppressed?: boolean;
  pos?: Spot | null; // muzzle
  snd?: string; // first part of the gun's own recordings
  sample?: string; // a mod's sound
  gainK?: number; // of the powder
  boom?: number; // strength of a blast that is felt in the chest
}

const IN_HAND = 2; // m: a nearer gun is the listener's own, and has no direction
const PATIENCE = 250; // ms that a shot waits for its recording

export function gunshot(a: Audio, loud: number, o: GunshotOptions): void {
  shoot(a, loud, o, false);
}

function shoot(a: Audio, loud: number, o: GunshotOptions, again: boolean): void {
  const { ctx, samples } = a;
  if (!ctx) return;
  const kind = o.kind ?? guessKind(loud);
  const place = o.pos && distanceTo(a, o.pos) > IN_HAND ? o.pos : null;
  if (o.sample && !samples.has(o.sample)) a._decodeMod(o.sample);

  const quiet = o.suppressed && o.snd ? samples.get(`${o.snd}_quiet`) : undefined;
  if (quiet) {
    a.play(quiet, { ...ofShot(place), gain: QUIET * (o.gainK ?? 1), send: 0.15, echo: 0.25, roll: 1 });
    return;
  }
  const key = `${o.snd ?? GUN_SFX[kind]}_fire`;
  const buffer = (o.sample && samples.get(o.sample)) || samples.get(key);
  if (buffer) playShot(a, buffer, LOUD[key] ?? PLAIN, kind, place, o);
  else if (a._dec.has(key) && !again) waitFor(a, key, loud, { ...o, kind });
  else standIn(a, loud, kind, place, o);
}

function guessKind(loud: number): string {
  if (loud >= 2.5) return 'sniper';
  if (loud >= 1.65) return 'shotgun';
  return loud >= 1.4 ? 'rifle' : 'pistol';
}

const ofShot = (pos: Spot | null) => ({
  pos,
  rate: uniform(0.985, 1.015),
  jit: 0.015,
  ref: 2,
  roll: 0.9,
  key: 'gun',
  max: 12,
});

const PLAIN = 0.9; // gain of a shot
const QUIET = 0.35; // of one that was recorded with its suppressor

/** The same for the guns' own recordings: each is as loud as its snap allows, and bangs are mostly snap. */
const LOUD: Readonly<Record<string, number>> = {
  glock_fire: 1.05,
  uzi_fire: 1.05,
  mp5_fire: 1.05,
  ar_fire: 1.3,
  ak_fire: 1.55,
  shotgun_fire: 1.6,
  revolver_fire: 1.5,
  barrett_fire: 1.9,
};

function playShot(
  a: Audio,
  buffer: AudioBuffer,
  loud: number,
  kind: string,
  pos: Spot | null,
  o: GunshotOptions,
): void {
  const { suppressed, gainK, boom } = o;
  const shot = { ...ofShot(pos), gain: loud, send: (0.5 * PLAIN) / loud, echo: (1.1 * PLAIN) / loud };
  if (suppressed) {
    const { rate, gain, send } = supOf(kind);
    Object.assign(shot, { rate: shot.rate * rate, gain: PLAIN * gain, send, echo: 0.2 });
  }
  if (gainK) {
    shot.gain *= gainK;
    shot.echo *= gainK;
    if (gainK > 1.2) shot.rate *= 0.96;
  }
  const voice = a.play(buffer, shot);
  if (suppressed && voice) a._suppress(voice, kind);
  if (boom && !suppressed) blastLayer(a, boom, pos);
}

/** The first shots come while their recordings are still being decoded. */
function waitFor(a: Audio, key: string, loud: number, { pos, ...rest }: GunshotOptions): void {
  const o = { ...rest, pos: pos && { x: pos.x, y: pos.y, z: pos.z } }; // the caller will have moved it
  let waiting = true;
  const act = () => {
    if (!waiting) return;
    waiting = false;
    clearTimeout(timer);
    shoot(a, loud, o, true);
  };
  const timer = setTimeout(act, PATIENCE);
  a._dec.get(key)?.then(act);
}

const SILENCE = 0.0001; // an exponential glide can't reach zero

/** Without a recording: a clap of noise whose treble dies first, the longer and darker the louder the gun. */
function standIn(a: Audio, loud: number, kind: string, pos: Spot | null, o: GunshotOptions): void {
  const { suppressed, boom } = o;
  const hushed = suppressed ? supOf(kind).gain : 1;
  const ch = a._chain({
    pos,
    ref: 2,
    roll: 0.9,
    gain: hushed,
    send: suppressed ? 0.12 : 0.4,
    echo: suppressed ? 0.2 : 1,
    lp: suppressed ? 2600 : undefined,
  });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t } = ch;
  const src = hiss(a, ctx, t, t + 0.32 * loud, { rate: uniform(0.9, 1.1) });
  const lp = filter(ctx, 'lowpass', 9000);
  lp.frequency.setValueAtTime(9000, t).exponentialRampToValueAtTime(900 / loud, t + 0.18 * loud);
  const g = level(ctx, SILENCE);
  g.gain
    .setValueAtTime(SILENCE, t)
    .exponentialRampToValueAtTime(1, t + 0.002)
    .exponentialRampToValueAtTime(0.18, t + 0.04)
    .exponentialRampToValueAtTime(SILENCE, t + 0.3 * loud);
  wire(src, lp, g, ch.input);
  src.onended = ch.free;
  if (suppressed) boltSound(a, kind);
  else if (boom) blastLayer(a, boom, pos);
}

/** What a heavy revolver adds below: a falling tone and a push of air. */
function blastLayer(a: Audio, k: number, pos: Spot | null): void {
  const ch = a._chain({ pos, gain: 0.85 * k, ref: 3, send: 0.25, echo: 0.4 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t, input } = ch;
  const low = tone(ctx, 'sine', 70, t, t + 0.37);
  low.frequency.setValueAtTime(70, t).exponentialRampToValueAtTime(32, t + 0.3);
  const lowG = level(ctx, 0);
  lowG.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(1, t + 0.004)
    .exponentialRampToValueAtTime(0.001, t + 0.35);
  wire(low, lowG, input);
  const airG = level(ctx, 0.9);
  airG.gain.setValueAtTime(0.9, t).exponentialRampToValueAtTime(0.001, t + 0.22);
  wire(hiss(a, ctx, t, t + 0.24, { scatter: 0.2 }), filter(ctx, 'lowpass', 260), airG, input);
  low.onended = ch.free;
}
