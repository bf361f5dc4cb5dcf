// emergency-braking.ts: an electric car that brakes, and steers aside, when it would soon run into somebody or something.
// The driver steers on where that avoids it, too.

import { clamp } from '../../core/maths';
import type { Controls } from '../parts';
import type { EvTech } from './ev-tech';
import { DECEL, foresee, gather } from './prediction';

export interface Intervention {
  s: number; // -1..1, how it steers
  until: number; // s of world time
}

const EVERY = 0.05; // s of world time
const REACTS = 0.1; // s
const GAP = 0.6; // m that it keeps
const LOOKS = 0.9; // s, and half of the time that it takes to stop
const FARTHEST = 2.6; // s
const HOLDS = 0.7; // s more of a threat that keeps it braking
const LASTS = 1; // s
const SLOWEST = 2.5; // m/s
const STILL = 0.3; // m/s
const CLEAR = 100; // score of a way without a contact

/** Besides the driver's own. */
const WAYS = [-0.35, 0.35, -0.7, 0.7, -1, 1];

/** s before a contact at v m/s from which the driver could hardly stop any more. */
export const lastMoment = (v: number): number => v / (2 * DECEL) + REACTS + GAP / Math.max(0.5, v);

/** s that it looks ahead at v m/s. */
export const horizon = (v: number): number => Math.min(FARTHEST, v / DECEL / 2 + LOOKS);

export function toggleAeb(tech: EvTech): boolean {
  if (tech._lcdDead()) return false;
  tech.aeb = !tech.aeb;
  if (!tech.aeb) tech.act = null;
  tech.car.game.audio.aebSwitch();
  tech.forget();
  return true;
}

export function control(tech: EvTech, h: number): Readonly<Controls> {
  const { car, out } = tech;
  if (!tech.aeb || !car.driver || car.afloat || car.dmg.engine <= 0) {
    tech.act = null;
    return car.ctl;
  }
  tech.evalT -= h;
  if (tech.evalT <= 0) {
    tech.evalT = EVERY;
    evaluate(tech);
  }
  if (!tech.act) return car.ctl;
  const moves = Math.abs(car.speed) > STILL;
  if (!moves && car.game.simTime > tech.act.until - 0.5) {
    tech.act = null;
    return car.ctl;
  }
  out.throttle = moves ? -Math.sign(car.speed) : 0; // against its way: the brakes
  out.brake = !moves;
  out.steer = tech.act.s;
  return out;
}

function evaluate(tech: EvTech): void {
  const { car, act } = tech;
  const now = car.game.simTime;
  const v = Math.abs(car.speed);
  if (act && v < STILL) return; // it is being held
  if (v < SLOWEST || !isThreatened(tech, v)) {
    if (act && now > act.until) tech.act = null;
    return;
  }
  const s = bestWay(tech, horizon(v));
  if (!act) {
    car.game.audio.aebAlert();
    tech.act = { s, until: now + LASTS };
    return;
  }
  if (Math.abs(act.s - s) >= 0.5) act.s = s;
  act.until = now + LASTS;
}

/** While it brakes it sees a threat sooner, or it would let go and begin anew in jerks. */
function isThreatened(tech: EvTech, v: number): boolean {
  const T = horizon(v);
  gather(tech, T);
  const most = tech.act ? v / DECEL / 2 + HOLDS : lastMoment(v);
  return foresee(tech, tech.car.ctl.steer, false, T) < most;
}

/** The one nearest to the driver's that leads past everything, or else into something as late as possible. */
function bestWay(tech: EvTech, T: number): number {
  const own = clamp(tech.car.ctl.steer, -1, 1);
  let best = own;
  let most = scoreOf(tech, own, own, T);
  for (let i = 0; i < WAYS.length; i++) {
    const score = scoreOf(tech, WAYS[i], own, T);
    if (score <= most) continue;
    most = score;
    best = WAYS[i];
  }
  return best;
}

function scoreOf(tech: EvTech, s: number, own: number, T: number): number {
  const t = foresee(tech, s, true, T);
  return t < T ? 10 * t : CLEAR - 3 * Math.abs(s - own);
}
