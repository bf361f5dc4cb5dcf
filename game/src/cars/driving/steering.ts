// steering.ts: front wheels turn a car as far as its tyres hold; bent and flat wheels pull at it.

import { pull } from '../../core/gravity';
import { clamp } from '../../core/maths';
import type { Car } from '../car';

const QUICK = 4; // 1/s in which the wheels follow the hands
const NARROWS = 0.07; // s/m: less lock at speed
const HANDBRAKE = 1.25; // x: a locked tail comes round
const LOOSE = 0.05; // by which the rear tyres are flatter than the front ones

/** Sets `steer` and `yawRate`. Returns the part of the turn (rad/s) that the car's way follows. */
export function steerCar(car: Car, h: number, stands: boolean): number {
  const { spec, ctlNow } = car;
  const v = Math.abs(car.speed);
  const lock = spec.maxSteer / (1 + NARROWS * v);
  car.steer += (ctlNow.steer * lock - car.steer) * Math.min(1, QUICK * h);
  const asked = (car.speed * Math.tan(car.steer + drawnAside(car, v))) / spec.wb;
  const wanted = asked * (ctlNow.brake ? HANDBRAKE : 1);
  const most = (spec.latG * grip(car) * pull()) / Math.max(1, v);
  if (stands) flatTyres(car, h, v, wanted, most);
  const turn = clamp(wanted, -most, most);
  car.yawRate = turn + car.spinV;
  return turn;
}

/** 1 on sound tyres. */
export function grip({ dmg: { w } }: Car): number {
  return 1 - 0.32 * frontFlat(w) - 0.45 * rearFlat(w);
}

type Wheels = Car['dmg']['w'];

const frontFlat = (w: Wheels): number => (w[0].flat + w[1].flat) / 2;
const rearFlat = (w: Wheels): number => (w[2].flat + w[3].flat) / 2;

/** rad of steering that nobody asks for. A flat front tyre wobbles as it rolls. */
function drawnAside({ dmg: { w }, spin }: Car, v: number): number {
  const flat = frontFlat(w);
  const wobble = flat > LOOSE ? flat * 0.014 * Math.sin(spin) * Math.min(1, v / 10) : 0;
  const bent = 0.5 * (w[0].toe + w[1].toe) - 0.25 * (w[2].toe + w[3].toe);
  return bent + 0.03 * (w[0].flat - w[1].flat) + 0.015 * (w[2].flat - w[3].flat) + wobble;
}

/** They turn the body alone: a loose tail swings out, and each dragging tyre pulls its side back. */
function flatTyres(car: Car, h: number, v: number, wanted: number, most: number): void {
  const { dmg, spec, wheelEq, ctlNow } = car;
  const loose = rearFlat(dmg.w) - 0.5 * frontFlat(dmg.w);
  if (loose > LOOSE && v > 5) {
    const way = Math.sign(wanted) || Math.sign(car.spinV) || 1;
    const hard = Math.min(1.5, Math.abs(wanted) / Math.max(0.05, most)) + (ctlNow.brake ? 0.6 : 0);
    car.spinV += way * loose * hard * Math.min(1, v / 18) * 1.6 * h;
  }
  if (wheelEq.rf > 0 || v <= 2) return;
  for (let i = 0; i < 4; i++) {
    const { flat } = dmg.w[i];
    if (flat <= 0.5) continue;
    const drag = (i < 2 ? 0.42 : 0.6) * Math.min(1, v / 12);
    car.spinV += Math.sign(spec.W[i][0]) * Math.sign(car.speed) * flat * drag * h;
  }
}
