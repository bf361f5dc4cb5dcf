// side-blows.ts: a side that is pushed in strikes who sits behind it.

import type { Human } from '../../body/human/human';
import { chance } from '../../core/random';
import type { Car } from '../car';
import type { CarSpec, SeatSlot } from '../specs/spec';

const DEEP = 0.04; // m
const NEAR = 0.8; // m along the car
const HARMLESS = 5; // m/s
const FASTEST = 30;
const HARD = 12; // the head may strike the window, too

export function strikeSeated(car: Car, lx: number, lz: number, depth: number, impact: number): void {
  if (Math.abs(lx) <= car.spec.wid / 2 - 0.25 || depth <= DEEP) return;
  for (const { c, sl } of car.riders) {
    if (sl.x * lx <= 0 || Math.abs(sl.z - lz) >= NEAR) continue;
    const v = Math.min(FASTEST, (0.55 * impact + 70 * depth) * reaches(car.spec, sl, lz));
    if (v >= HARMLESS) strike(c, v);
  }
}

/** Share of the blow that arrives at that seat. */
function reaches({ bus, wid }: CarSpec, { x, z }: SeatSlot, lz: number): number {
  return (1 - Math.abs(z - lz) / NEAR) * (bus ? 0.5 : 1) * (1 - (0.6 * Math.abs(x)) / wid);
}

function strike(c: Human, v: number): void {
  const { ROOT, CHEST, HEAD } = c.def;
  c._impactZone = 'panel';
  c._applyImpact(v, chance(0.25) ? ROOT : chance(2 / 3) ? CHEST : HEAD);
  if (v > HARD && chance(0.5)) c._applyImpact(0.7 * v, HEAD);
  c.rag.wake();
}
