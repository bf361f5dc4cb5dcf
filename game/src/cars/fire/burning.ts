// burning.ts: a burning vehicle, from its first flame to a black wreck. Its fire grows towards a target, lasts for a
// while and dies down.

import type { Car } from '../car';
import { throwFlames } from './flames';
import { heatCars, heatPeople, warnPeople } from './spread';
import { wear } from './wear';

const GROWS = 0.09; // 1/s: most of its size after 11 s
const DIES_DOWN = 0.03; // 1/s
const OUT = 0.03; // level
const CREEPS = 0.15; // m/s through a bus, in a full fire
const CHARS = 0.011; // 1/s in a full fire: the paint is black after 90 s
const RUINS_ENGINE = 0.5; // charred

/** One physics substep of h s. */
export function burnStep(car: Car, h: number): void {
  const { burn, spec } = car;
  if (!burn) return;
  burn.t += h;
  if (burn.t > burn.life) burn.target = 0;
  const rate = burn.target > burn.level ? GROWS * (spec.burnK ?? 1) : DIES_DOWN;
  burn.level += (burn.target - burn.level) * Math.min(1, rate * h);
  if (burn.target === 0 && burn.level < OUT) {
    car.burn = null;
    return;
  }
  burn.reach += CREEPS * burn.level * h;
  charPaint(car, burn.level, h);
  throwFlames(car, burn, h);
  heatCars(car, burn, h);
  heatPeople(car, burn, h);
  warnPeople(car, burn, h);
  wear(car, burn, h);
}

function charPaint(car: Car, level: number, h: number): void {
  car.char = Math.min(1, car.char + CHARS * (car.spec.charK ?? 1) * level ** 2 * h);
  car.charU.uChar.value = car.char;
  if (car.char > RUINS_ENGINE) car.dmg.engine = 0;
}
