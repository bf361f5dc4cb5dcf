// pedals.ts: throttle, brakes, slopes and drag.

import { pull } from '../../core/gravity';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import type { Car } from '../car';

const TRACTION = 1.1; // g, the most that tyres pass on
const TURNS_BACK = 0.3; // m/s against the pedal, above which it brakes
const REVERSE_ENDS = 7; // m/s
const STEEPEST = 0.5; // m/m: anything beyond is an edge, not a slope
const LEVEL = 0.02;

const ROLLING = 0.35; // m/s2
const COASTING = 0.6; // more without a foot on the throttle
const FLAT_TYRE = 0.9; // and for each of them
const PARKED = 4; // and while nobody sits at the wheel
const AIR = 0.0018; // 1/m

/** Changes `speed`, and notes the acceleration that tips the body. `stands`: on a wheel. */
export function drive(car: Car, h: number, stands: boolean): void {
  const { ctlNow, spec, _massK } = car;
  const v = car.speed;
  const pedal = car.afloat ? 0 : demand(car, stands);
  const brake = ctlNow.brake ? spec.brake - 1 : 0;
  // Heavy wheels are slow to turn faster, and less so to stop.
  const drives = pedal * (_massK < 1 ? (v * pedal >= 0 ? _massK : Math.sqrt(_massK)) : 1);
  const stops = brake * (_massK < 1 ? Math.sqrt(_massK) : 1);
  car.speed = slower(v + drives * h, stops * h);
  car.acc = h > 0 ? (car.speed - v) / h : 0;
  car.speed = slower(car.speed, resistance(car, v, stands) * h);
}

/** m/s2 of the pedals and the slope, as far as the tyres hold. */
function demand(car: Car, stands: boolean): number {
  const a = pedals(car) - (car.driver && stands ? slope(car) : 0);
  const most = TRACTION * pull();
  return stands ? clamp(a, -most, most) : a;
}

function pedals(car: Car): number {
  const { spec, speed, power, ctlNow } = car;
  const k = car.driver ? S.debug.carSpeed : 1;
  if (ctlNow.throttle > 0) {
    if (speed < -TURNS_BACK) return spec.brake;
    if (power <= 0) return 0;
    const most = (car.topSpeed || spec.vmax) * (0.55 + 0.45 * power) * k;
    return spec.accel * car.accelK * (0.35 + 0.65 * power) * k * Math.max(0, 1 - speed / most);
  }
  if (ctlNow.throttle < 0) {
    if (speed > TURNS_BACK) return -spec.brake;
    return power > 0 ? -spec.rev * Math.max(0, 1 + speed / REVERSE_ENDS) : 0;
  }
  return 0;
}

/** Pull of the ground that the wheels stood on after the last substep. A wheel over a pool hangs no deeper than it can. */
function slope({ sp, spec }: Car): number {
  const rise = (sp[0].rel + sp[1].rel - sp[2].rel - sp[3].rel) / 2 / spec.wb;
  const steep = Math.abs(rise);
  return steep > LEVEL && steep < STEEPEST ? pull() * rise : 0;
}

function resistance(car: Car, v: number, stands: boolean): number {
  const air = AIR * car.spec.aero * v * v;
  if (!stands) return air;
  const { w } = car.dmg;
  const flats = w[0].flat + w[1].flat + w[2].flat + w[3].flat;
  const coasts = car.ctlNow.throttle === 0 ? COASTING : 0;
  const parked = car.driver || car.npcDrive ? 0 : PARKED;
  return ROLLING + air + coasts + FLAT_TYRE * flats + parked;
}

/** Brakes stop a car, and never turn it round. */
function slower(v: number, by: number): number {
  return Math.abs(v) <= by ? 0 : v - Math.sign(v) * by;
}
