// taser-current.ts: electric current through a body.

import type { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

export interface TaserState {
  on: number; // s before the current counts as stopped
  kNow: number; // 0..1, strongest since the last tick
  k: number; // 0..1, in force
  t: number; // s of this shock
  total: number; // s in this life
  peak: number; // 0..1
  started: boolean;
  jolt: number; // 0..1, onset that the muscles have yet to answer
  atP: Particle;
  hold: number; // s to lie still afterwards
  hold0: number;
}

export function taze(
  _c: Creature,
  _dt: number,
  _k: number,
  _at: Vector3 | null,
  _from: Vector3 | null,
): void {}
export function tazeTick(_c: Creature, _dt: number): void {}

export function tazed(c: Creature): number {
  return c.tz && c.tz.on > 0 ? c.tz.k : 0;
}
