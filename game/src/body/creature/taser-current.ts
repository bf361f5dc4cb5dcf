// taser-current.ts: electric current through a body. It leaves no injury: control is back almost at once when it stops.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';
import { nearestPart } from './nearest-part';

export interface TaserState {
  on: number; // s before the current counts as stopped
  kNow: number; // 0..1, strongest since the last tick
  k: number; // 0..1, in force: 1 locks every muscle
  t: number; // s of this shock
  total: number; // s in this life
  peak: number; // 0..1
  started: boolean;
  jolt: number; // 0..1, onset that the muscles have yet to answer
  atP: Particle; // nearest to the last contact; -1 while none is known
  hold: number; // s to lie still afterwards
  hold0: number; // what it started at
}

const LINGERS = 0.12; // s: tool and body need not take turns frame by frame
const EYE = 1.5; // m

export function taze(c: Creature, dt: number, k: number, at: Vector3 | null, from: Vector3 | null): void {
  if (c.invuln) return;
  c.tz ??= newState();
  const { tz, phys } = c;
  tz.kNow = Math.max(tz.kNow, k);
  tz.on = LINGERS;
  tz.t += dt;
  tz.total += dt;
  if (at) tz.atP = nearestPart(c, at);
  if (!tz.started) {
    tz.started = true;
    tz.jolt = k;
    phys.scare(1);
    if (from) c.brain?.onHit(new Vector3(from.x, EYE, from.z), false);
    c.lastHitT = c.time;
  }
  c.rag.wake();
  if (phys.dead) return; // a corpse still twitches

  phys.pain = Math.min(3, phys.pain + dt * (1.2 + 2.2 * k));
  phys.adrenaline = Math.min(1, phys.adrenaline + 0.8 * dt);
  c.flinch = Math.max(c.flinch, 0.3);
  if (k > 0.6 && tz.total > 15 && chance(0.004 * dt)) {
    phys.cardiacArrest = true;
    phys.deathCause ||= 'arrhythmia';
  }
}

const newState = (): TaserState => ({
  on: 0,
  kNow: 0,
  k: 0,
  t: 0,
  total: 0,
  peak: 0,
  started: false,
  jolt: 0,
  atP: -1,
  hold: 0,
  hold0: 0,
});

/** Once per frame, before the mind and the muscles read it. */
export function tazeTick({ tz }: Creature, dt: number): void {
  if (!tz) return;
  if (tz.on <= 0) {
    if (tz.hold > 0) tz.hold -= dt;
    return;
  }
  tz.on -= dt;
  if (tz.kNow > 0) tz.k = tz.kNow;
  tz.kNow = 0;
  if (tz.on > 0) tz.peak = Math.max(tz.peak, tz.k);
  else endShock(tz);
}

/** After one that took control, the body lies there for a while. */
function endShock(tz: TaserState): void {
  if (tz.t > 0.3 && tz.peak > 0.35) {
    tz.hold = uniform(2.5, 5) + Math.min(3, 0.4 * tz.t);
    tz.hold0 = tz.hold;
  }
  tz.k = 0;
  tz.started = false;
  tz.t = 0;
  tz.peak = 0;
}

export function tazed(c: Creature): number {
  return c.tz && c.tz.on > 0 ? c.tz.k : 0;
}
