// action.ts: what a shot moves in a gun: the shotgun's pump, the Barrett's barrel, the bolts and slides of mod guns.

import type { LongGunView } from './long-gun-view';
import type { GunModelData } from './model-data';

export const PUMP_CYCLE = 0.6; // s
export const BARREL_CYCLE = 0.14;
export const BOLT_CYCLE = 0.1;

const PUMP_FROM = 0.15; // s after the shot
const PUMP_WAY = 0.4; // s there and back: it is fully back when the weapon throws out the hull
const PUMP_HOME = -0.32; // m, of a pump without a home
const BARREL_HOME = -0.68;

export function moveAction(view: LongGunView, { pump, barrel, cyc }: GunModelData): void {
  if (pump) pump.position.z = (pump.userData.home?.z ?? PUMP_HOME) + 0.09 * pumpBack(view);
  if (barrel) {
    const back = thrownBack(view.boltT / BARREL_CYCLE, 0.25);
    barrel.position.z = (barrel.userData.home?.z ?? BARREL_HOME) + 0.032 * back;
  }
  if (!cyc) return;
  const back = thrownBack(view.cycT / BOLT_CYCLE, 0.3);
  for (const { obj, home, dir, travel } of cyc) obj.position.copy(home).addScaledVector(dir, back * travel);
}

/** 0 at home .. 1 fully back. */
export function pumpBack({ pumpT }: LongGunView): number {
  const u = (pumpT - PUMP_FROM) / PUMP_WAY;
  return u > 0 && u < 1 ? Math.sin(Math.PI * u) : 0;
}

/** Fully back at the share `far` of the cycle, home again at its end. */
function thrownBack(u: number, far: number): number {
  if (u < 0) return 0;
  return u < far ? u / far : Math.max(0, 1 - (u - far) / (1 - far));
}
