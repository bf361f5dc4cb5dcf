// cues.ts: what there is to hear aboard in this frame.

import type { Vector3 } from 'three';
import { clamp, clamp01 } from '../../core/maths';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';

export interface PlaneCues {
  n1: readonly [number, number]; // fan speeds
  flow: number; // of air through holes
  howl: number; // of the wind in them, where the player is
  hyp: number; // 0..1, lack of oxygen
  crc: boolean; // master warning
  stall: boolean;
  pullup: boolean;
  bank: boolean;
  ckPos: Vector3;
  turb: number; // how the hull rattles
  dead: boolean; // nothing is heard any more
  inCockpit: boolean;
  ck: number; // 0..1, how much of the cockpit is heard
}

const FULL_WIND = 150; // m/s

/** `runs`: world time does. Nothing warns in a pause. */
export function cues(a: Airbus, runs: boolean): PlaneCues {
  const { x } = a.game.player.position;
  const { eng, cab, turb } = a;
  const rattles = runs && a.crashT < 0;
  const shake = 2.5 * Math.abs(a.nAct - a.n) + 1.5 * turb.burst + 0.18 * a._shakeA;
  const nearCockpit = clamp(1 - (AB.X1 - x) / 8, 0, 0.6) * (a._ckDoorOpen() ? 1 : 0.5);
  return {
    n1: [eng[0].n1, eng[1].n1],
    flow: cab.flow,
    howl: cab.howl * (0.35 + 0.65 * windAt(a)),
    hyp: a.pHyp,
    crc: runs && a._crc,
    stall: runs && a.stall,
    pullup: runs && a._pullUp,
    bank: runs && a._bankWarn,
    ckPos: a.ckPos,
    turb: rattles ? shake * clamp01(a.V / FULL_WIND) : 0,
    dead: a.fall !== null || a.blackT >= 0,
    inCockpit: x > AB.X1,
    ck: x > AB.X1 ? 1 : nearCockpit,
  };
}

/** The hull starts to rattle at once and takes longer to fall quiet. */
export function followShake(a: Airbus, dt: number): void {
  const size = a.acc.length();
  a._shakeA += (size - a._shakeA) * Math.min(1, dt * (size > a._shakeA ? 8 : 1.5));
}

/** 0..1, for how near the player is to a hole. */
function windAt({ cab, game }: Airbus): number {
  const near = cab.holes.map(({ p }) => 1 / (1 + p.distanceToSquared(game.player.position) / 9));
  return Math.max(0, ...near);
}
