// engines.ts: levers and fan speeds, how an engine burns, and how it stops.

import { clamp, clamp01 } from '../../core/maths';
import { chance } from '../../core/random';
import type { Airbus } from '../airliner';
import { indicated, VMO } from '../flight/aircraft';
import { rho } from '../flight/atmosphere';
import type { Engine } from '../records';
import { CL_DETENT } from '../state';
import { oilSmoke } from './trail';

const IDLE = 0.22; // N1, the share of its full speed at which a fan turns
const CRUISE = 0.82; // N1 that the autothrust begins from
const WINDMILL = 0.11; // N1 of a dead engine in the wind
const ARRIVED = 0.006; // rad
const CALM = 0.9 * VMO; // m/s: faster than that by the instruments the autothrust never wants to be

const FAN = 90; // rad/s at full speed
const FLAMES_OUT = 45; // hit points below which it may at any moment
const LEAKS = 75; // hit points below which it loses oil
const SPREADS = { fed: 0.025, cut: 0.005 }; // 1/s, of a fire with fuel and without
const BURNS = 1.2; // hit points/s in a full fire

/** Once a frame of dt s of world time. */
export function engines(a: Airbus, dt: number): void {
  if (a.levRet) returnLevers(a, dt);
  for (const e of a.eng) {
    spin(a, e, dt);
    e.surge = Math.max(0, e.surge - 0.8 * dt);
    heat(e, dt);
    if (e.state === 'run' && e.hp < FLAMES_OUT && chance(dt * 0.06 * (1.2 - e.hp / FLAMES_OUT)))
      a._engFail(e);
    burn(a, e, dt);
    a.spec.ext.fans[e.i]?.rotateX(FAN * e.n1 * dt);
  }
}

/** Back to the detent where the autothrust works. Those of dead engines stay. */
function returnLevers(a: Airbus, dt: number): void {
  a.levRet = false;
  for (const lever of a.levers) {
    if (a.eng[lever.i].state !== 'run') continue;
    lever.ang += (CL_DETENT - lever.ang) * Math.min(1, 1.6 * dt);
    if (Math.abs(lever.ang - CL_DETENT) <= ARRIVED) lever.ang = CL_DETENT;
    else a.levRet = true;
  }
}

function spin(a: Airbus, e: Engine, dt: number): void {
  if (e.state === 'run') e.n1 += (wanted(a, e) - e.n1) * Math.min(1, 0.5 * dt);
  else if (e.state === 'destroyed') e.n1 -= e.n1 * Math.min(1, 1.5 * dt);
  else e.n1 += (WINDMILL - e.n1) * Math.min(1, 0.3 * dt);
}

/** N1 by the autothrust, or by the lever. */
function wanted({ athr, mode, vT, V, alt, levers }: Airbus, { i }: Engine): number {
  if (!athr) return IDLE + 0.8 * clamp01((levers[i].ang + 0.1) / 0.7);
  if (mode === 'emer') return IDLE;
  const speed = Math.min(vT, CALM / indicated(1, rho(alt))); // in thick air the cruising speed is too much
  return clamp(CRUISE + 0.02 * (speed - V), IDLE, 1);
}

/** Of the exhaust. */
function heat(e: Engine, dt: number): void {
  const works = e.state === 'run' ? 380 + 320 * e.n1 : 120;
  e.egt += (works + 700 * e.fire + 400 * e.surge - e.egt) * Math.min(1, 0.6 * dt);
}

/** Only an extinguisher ends a fire. */
function burn(a: Airbus, e: Engine, dt: number): void {
  if (e.fire > 0) {
    e.fire = Math.min(1, e.fire + (e.pushed ? SPREADS.cut : SPREADS.fed) * dt);
    e.hp = Math.max(0, e.hp - BURNS * e.fire * dt);
    if (e.hp <= 0 && e.state !== 'destroyed') a._engDestroy(e);
  }
  if (e.fire > 0 || e.state === 'destroyed') a._engFx(e, dt);
  else if (e.hp < LEAKS && chance(dt * 0.5 * (LEAKS - e.hp))) oilSmoke(a, e.i);
}

/** It flames out. */
export function engFail(a: Airbus, e: Engine): void {
  if (e.state !== 'run') return;
  e.state = 'fail';
  a.apOff();
  a.snd.caution(a.ckPos);
  a.turb.burst = Math.max(a.turb.burst, 0.08);
}

/** Somebody cuts its fuel. For good: there is no way to start it again. */
export function engCut(a: Airbus, e: Engine, who: 'player' | 'pilot'): void {
  e.pushed = true;
  if (e.state !== 'run' && e.state !== 'fail') return;
  const ran = e.state === 'run';
  e.state = 'off';
  e.surge = Math.max(e.surge, 0.3);
  if (ran && who === 'player') a.apOff();
}
