// autopilot.ts: holds height and heading, gives up when it can't, and lets go when a pilot moves a stick.

import { MathUtils } from 'three';
import { G } from '../../core/gravity';
import { clamp, wrapPi } from '../../core/maths';
import type { Airbus } from '../airliner';
import { indicated } from './aircraft';
import type { Moment } from './moment';

const { degToRad } = MathUtils;
const MOVED = 0.12; // of a stick's way, that takes over
const TOO_SLOW = 92; // m/s
const SETTLES = 14; // s after which it must have brought the aircraft level
const UNFLYABLE = { bank: degToRad(40), pitch: degToRad(-22) };
const PATIENCE = 1.5; // s
const BANK = degToRad(25);
const ROLL = degToRad(5); // 1/s
const CLIMB = 12; // m/s
const EMERGENCY = 32; // m/s, downwards
const KNOTS = 1.944; // in 1 m/s
const GLIDE = 128; // m/s that it holds without engines

export function watchAutopilot(a: Airbus, { right, back }: Moment, dt: number): void {
  if (a.ap && (Math.abs(right) > MOVED || Math.abs(back) > MOVED)) a.apOff();
  if (!a.ap) return;
  a.apT += dt;
  a.apBad = isLost(a) ? a.apBad + dt : 0;
  if (a.apBad > PATIENCE) a.apOff();
}

function isLost({ stall, V, apT, phi, theta }: Airbus): boolean {
  if (stall || V < TOO_SLOW) return true;
  return apT > SETTLES && (Math.abs(phi) > UNFLYABLE.bank || theta < UNFLYABLE.pitch);
}

export function byAutopilot(a: Airbus, now: Moment): void {
  const { gam, phi, psi, hdgT } = a;
  const path = Math.asin(clamp(climb(a, now) / now.speed, -0.5, 0.5));
  const level = Math.cos(gam) / Math.max(0.3, Math.cos(phi));
  now.load = clamp(level + (((path - gam) * now.speed) / G) * 0.9, 0.75, 1.3);
  const bank = clamp(2.5 * wrapPi(hdgT - psi), -BANK, BANK);
  now.roll = clamp(0.8 * (bank - phi), -ROLL, ROLL);
}

/** m/s upwards. Without engines it gives up the height for a glide. */
function climb(a: Airbus, now: Moment): number {
  const { V, alt, altT, eng, mode } = a;
  if (eng.every(({ state }) => state !== 'run')) return clamp(0.5 * (V - GLIDE) - 6, -22, 0);
  const most = mode === 'emer' ? EMERGENCY * calmer(indicated(V, now.air) * KNOTS) : CLIMB;
  return clamp(0.06 * (altT - alt), -most, most);
}

/** An emergency descent eases off beyond 290 kt. */
const calmer = (ias: number): number => clamp(1 - 0.04 * (ias - 290), 0.25, 1);
