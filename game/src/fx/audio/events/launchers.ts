// launchers.ts: rockets, grenades and whatever else flies out of a tube.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { level, movePanner, tone, wire } from '../graph';

export function rocketLaunch(a: Audio, kind: string): void {
  if (!a.ctx) return;
  if (kind === 'stinger') {
    a.sfx('boomNear', { gain: 0.42, rate: 1.9, send: 0.3, echo: 0.6 });
    a._tick(900, 0.08, 0.35);
    return;
  }
  a.gunshot(2.8, { kind: 'sniper' });
  a.sfx('boomNear', { gain: 0.95, rate: 1.22, send: 0.6, echo: 1.6 });
  a.deafen(0.35);
}

const MOTOR_REF = 4; // m

/** Each frame while a rocket burns, and once without a position when it is burnt out. */
export function rocketMotor(a: Audio, owner: object, pos: Spot | null | undefined): void {
  const { ctx, _motors } = a;
  if (!ctx) return;
  let motor = _motors.get(owner);
  // Dropping the owner as the 0.15 s fade begins lets a later call with a position start afresh.
  // An owner without a motor passes through unharmed.
  if (!pos) {
    motor?.stop(0.15);
    _motors.delete(owner);
    return;
  }
  // A voice that has ended while its rocket still burns is replaced here, so a stale entry in the
  // map can't keep the rocket silent.
  if (!motor || motor.stopped) {
    const started = a.play(a._loopBuffer('spray'), {
      pos,
      gain: 1,
      rate: 0.42,
      loop: true,
      jit: 0.03,
      ref: MOTOR_REF,
      send: 0.3,
      key: 'rmotor',
      max: 4,
    });
    // Nothing is stored when no voice was given, so the next frame with a position tries again.
    if (!started) return;
    motor = started;
    _motors.set(owner, motor);
  }
  movePanner(motor.ch.pan, pos);
  motor.ch.vg.gain.setTargetAtTime(a._loopLevel(motor, pos, MOTOR_REF, 1), ctx.currentTime, 0.05);
}

export function rocketIgnite(a: Audio, pos: Spot): void {
  a.sfx('boomFar', { pos, gain: 0.55, rate: 1.7, ref: 4, send: 0.4, echo: 0.8 });
}

export function rocketReload(a: Audio, kind: string): void {
  const key = kind === 'stinger' ? 'rocket_rl_stinger' : 'rocket_rl_normal';
  const played = a.play(a.samples.get(key), { gain: 0.8, jit: 0, send: 0.12, key: 'rl', max: 2 });
  if (!played) a.cartridge('in');
}

export function glLaunch(a: Audio): void {
  a.smp('ugl_launch', {
    gain: 0.95,
    rate: uniform(0.98, 1.02),
    jit: 0,
    send: 0.45,
    echo: 0.9,
    key: 'gun',
    max: 12,
  });
}

export function glBreech(a: Audio, kind: string): void {
  const gain = kind === 'close' ? 0.85 : 0.7;
  a.smp(`ugl_${kind}`, { gain, jit: 0.02, send: 0.1, key: 'rl', max: 3 });
}

export function itemLaunch(a: Audio, kind: string, v: number): void {
  const heavy = kind === 'vehicle';
  // Half strength at v = 0, full from 50 upwards: v = 25 gives k = 0.75, so a vehicle gets a gain
  // of 0.45 * 0.75, about 0.34.
  const k = 0.5 + 0.5 * Math.min(1, v / 50);
  a.sfx('boomNear', { gain: (heavy ? 0.45 : 0.25) * k, rate: heavy ? 1.5 : 2.3, send: 0.3, echo: 0.4 });
  a._tick(heavy ? 520 : 760, 0.06, 0.25);
}

export function lockBeep({ ctx, ui }: Audio, freq: number, dur: number, vol: number): void {
  if (!ctx) return;
  const t = ctx.currentTime;
  const g = level(ctx, 0);
  // A ramp starts from the event before it, so the second setValueAtTime holds the level until the
  // last 10 ms; without it the fade would stretch over the whole beep. A dur of 0.1 s is full from
  // 0.005 to 0.09 and silent at 0.1. It must exceed 0.015 s to keep these events in order.
  g.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(vol, t + 0.005)
    .setValueAtTime(vol, t + dur - 0.01)
    .linearRampToValueAtTime(0, t + dur);
  wire(tone(ctx, 'sine', freq, t, t + dur + 0.02), g, ui);
}
