// doors.ts: doors of houses and cars, power windows, and glass that cracks.

import { chance, uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';
import { filter, level, tone, wire } from '../graph';
import { anyOf, playCut } from './cuts';

/** `v` 0..3 is the force. */
export function door(a: Audio, type: string, { x, y, z }: Spot, kind: string, v: number): void {
  if (!a.ctx) return;
  const pos = { x, y, z }; // a rattle comes later
  // A car door that finds no recording goes on to the sounds of other doors below, with the same
  // type and force.
  if (kind === 'car' && carDoorOf(a, type, pos, v)) return;
  const o: SoundOptions = { pos, ref: 1.5, send: 0.3, echo: 0.3, key: 'door', max: 6 };
  const handle = type === 'open' || type === 'rattle';
  // Opening and rattling try the recording first and reach the switch only when it gives no voice.
  // A latch goes there directly.
  if (handle && a.smp('door_open', { ...o, gain: type === 'rattle' ? 0.8 : 0.7 })) return;
  const steel = kind === 'steel';
  switch (type) {
    case 'open':
    case 'latch':
      a._tick(uniform(2600, 3000), 0.04, 0.18, pos);
      a.sfx('metal', { ...o, gain: 0.12, rate: uniform(2.2, 2.5) });
      break;
    case 'rattle':
      for (const ms of [0, 70, 140]) {
        // Three knocks 70 ms apart. Each draws its own rate when its timer fires, so they differ
        // slightly.
        setTimeout(() => a.sfx('metal', { ...o, gain: 0.14, rate: uniform(1.7, 2) }), ms);
      }
      break;
    case 'slam':
      // A force of 0 gives a gain of 0.3 and a force of 3 gives 0.72, so the cap of 0.8 matters
      // only for values above that range.
      a.sfx('batFlesh', {
        ...o,
        gain: Math.min(0.8, 0.3 + 0.14 * v),
        rate: steel ? uniform(0.38, 0.43) : uniform(0.48, 0.53),
      });
      if (steel) a.sfx('metal', { ...o, gain: Math.min(0.2, 0.05 * v), rate: uniform(0.35, 0.4) });
      break;
    case 'kick':
    case 'kickOpen':
      kick(a, type, o, v);
      break;
    case 'hitWood':
      hitWood(a, o, v);
      break;
    case 'hitSteel':
      a.sfx(chance(0.2) ? 'ric' : 'metal', { ...o, gain: 0.45, rate: uniform(0.7, 0.9) });
      break;
    case 'break':
      a.sfx(steel ? 'metal' : 'batHard', { ...o, gain: 0.6, rate: steel ? 0.6 : 0.8 });
      a.sfx('metal', { ...o, gain: 0.25, rate: 1.4 });
      break;
  }
}

/** The door holds, or bursts open. */
function kick(a: Audio, type: 'kick' | 'kickOpen', o: SoundOptions, v: number): void {
  const [key, loud] = type === 'kick' ? ['kick_door', 0.75] : ['kick_door_open', 0.85];
  // The recording may be up to a fifth softer or louder. Without it, a door that holds and one
  // that bursts open sound alike, and only the force tells kicks apart.
  if (!a.smp(key, { ...o, gain: loud * uniform(0.8, 1.2), jit: 0.1, max: 3 })) hitWood(a, o, v);
}

function hitWood(a: Audio, o: SoundOptions, v: number): void {
  a.sfx('batHard', { ...o, gain: 0.32 + 0.2 * v, rate: uniform(1.25, 1.45) });
}

function carDoorOf(a: Audio, type: string, pos: Spot, v: number): boolean {
  // A slam has full force whatever `v` says, while a latch keeps a floor: 1 becomes 0.7, and 0
  // still gives 0.2.
  const force = type === 'slam' ? 1 : type === 'latch' ? 0.5 * v + 0.2 : v;
  // Every type but an opening counts as closing, kicks and hits included.
  return a.carDoor(type === 'open' ? 'open' : 'close', pos, force);
}

/** False without a recording. */
export function carDoor(a: Audio, type: string, pos: Spot, v: number): boolean {
  const o: SoundOptions = { pos, ref: 1.5, send: 0.25, echo: 0.2, key: 'cardoor', max: 4 };
  // A force of 1 gives a gain of 0.75, and the cap is reached at about 1.6.
  if (type !== 'open') return a.smp('car_door_close', { ...o, gain: Math.min(1, 0.35 + 0.4 * v) }) !== null;
  // An empty list gives no cut, and then the whole recording is tried instead.
  const cut = anyOf(a.carDoorCuts);
  const voice = cut
    ? playCut(a, cut, { ...o, gain: 0.7 * (cut.g ?? 1) })
    : a.smp('car_door_open', { ...o, gain: 0.7 });
  return voice !== null;
}

/** A power window that moves for `dur` s. */
export function winMotor(a: Audio, pos: Spot, dur: number): void {
  const ch = a._chain({ pos, gain: 0.22, send: 0.05, ref: 1, lasts: true });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t } = ch;
  // The oscillators run 20 ms past the fade, so they stop when the motor is already as good as
  // silent.
  const end = t + dur + 0.02;
  const motor = tone(ctx, 'sawtooth', 118, t, end);
  motor.frequency
    .setValueAtTime(118, t)
    .linearRampToValueAtTime(132, t + dur / 2)
    .linearRampToValueAtTime(104, t + dur);
  const lp = filter(ctx, 'lowpass', 900);
  const g = level(ctx, 0.0001);
  // Exponential ramps can neither start from zero nor reach it, hence 0.0001. The second 0.6 holds
  // the level until the fade; `dur` must exceed 0.16 s for it to come after the rise.
  g.gain
    .setValueAtTime(0.0001, t)
    .exponentialRampToValueAtTime(0.6, t + 0.06)
    .setValueAtTime(0.6, t + dur - 0.1)
    .exponentialRampToValueAtTime(0.0001, t + dur);
  wire(motor, lp, g, ch.input);
  // The overtone starts an octave above the motor but keeps its pitch while the motor glides. It
  // joins before the filter, so it shares the motor's treble cut and its fade.
  wire(tone(ctx, 'square', 236, t, end), level(ctx, 0.25), lp);
  motor.onended = ch.free;
}

/** Glass that cracks and stays. */
export function glassCrack(a: Audio, { x, y, z }: Spot, gain: number): void {
  const o: SoundOptions = { pos: { x, y, z }, ref: 1.5, send: 0.3, key: 'gcrack', max: 3, jit: 0.06 };
  const cut = anyOf(a.crackCuts);
  if (cut) playCut(a, cut, { ...o, gain: gain * (cut.g ?? 1) });
  else {
    // The synthetic glass plays only when the recording gives no voice, pitched up and a little
    // softer.
    a.smp('glass_cracked', { ...o, gain, dur: 0.6 }) ??
      a.sfx('glass', { ...o, gain: 0.7 * gain, rate: uniform(1.3, 1.6) });
  }
}
