// tank.ts: a car's fuel, and what the engine makes of the last of it.

import type { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import type { CarSpec, HiddenTank, OpenTank } from '../specs/spec';
import type { FuelTank } from './records';

const EMPTY = 0.02; // litres that no pump reaches
const SPUTTERS = 1.2; // litres: from there on it draws air

export function newTank({ fuel, boomK = 1 }: CarSpec): FuelTank | null {
  if (!fuel) return null;
  return {
    L: fuel.L * uniform(0.4, 0.9),
    holes: [],
    acc: FRACTION,
    heat: FRACTION,
    boomAt: uniform(8, 22) * boomK,
    igT: FRACTION,
    capHP: 1,
    capOff: false,
    done: false,
    lastP: null,
    trail: null,
  };
}

/** Writes its middle, in the car's frame. */
export function tankCenter(design: HiddenTank | OpenTank, out: Vector3): Vector3 {
  if (!design.tank) return out.fromArray(design.core);
  const { x0, x1, y0, y1, z0, z1 } = design.tank;
  return out.set((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2);
}

/** Share of its power that the fuel allows: with the last of it the engine cuts out more and more often. */
export function fuelPower({ fuel, game }: Car): number {
  if (!fuel) return 1;
  const { L, done } = fuel;
  if (done || L <= EMPTY) return 0;
  if (L >= SPUTTERS) return 1;
  const t = game.simTime;
  return Math.sin(7.3 * t) + Math.sin(2.1 * t + 1) > L - 0.3 ? 0 : 1;
}
