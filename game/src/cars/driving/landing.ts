// landing.ts: what a car suffers that comes down on its wheels.

import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';

const HARMLESS = 4; // m/s
const BURSTS = 8; // m/s, tyres
const ENGINE = 12; // m/s

const UNDERSIDE = [
  [-1, 1],
  [1, 1],
  [-1, -1],
  [1, -1],
] as const;

/**
 * Below 4 m/s the wheels take it all; above, the underside, each wheel and the engine suffer in
 * turn, each from its own speed upwards.
 */
export function land(car: Car, v: number): void {
  if (v < HARMLESS) return;
  const { len, wid, y0, maxCrush } = car.spec;
  // Counted from 3 rather than 4 m/s, so that the mildest landing that matters leaves a trace: 4
  // m/s gives 0.0011, 8 m/s 0.0011 * 25 = 0.0275. The random factor comes after the limit and may
  // exceed it by a fifth.
  const depth = Math.min(maxCrush, 0.0011 * (v - 3) ** 2);
  for (const [x, z] of UNDERSIDE) {
    car.crash(0.35 * wid * x, y0 + 0.08, 0.3 * len * z, 0, 1, 0, depth * uniform(0.7, 1.2), v);
  }
  const { dmg, wheelEq } = car;
  dmg.w.forEach((wheel, i) => {
    // Each wheel has its own draw: at 12 m/s the chance is 4 / 8 = 0.5, times the wheel's `pop`.
    if (v > BURSTS && chance(((v - BURSTS) / 8) * wheelEq.pop)) car._blowout(i);
    wheel.toe = clamp(wheel.toe + uniform(-0.5, 0.5) * (v - HARMLESS) * 0.02, -0.25, 0.25);
    wheel.camber = clamp(wheel.camber + uniform(-0.3, 0.7) * (v - HARMLESS) * 0.03, -0.35, 0.35);
  });
  if (v > ENGINE) dmg.engine = Math.max(0, dmg.engine - (v - ENGINE) * 0.08);
}
