// wheels.ts: each wheel stands on its ground, and hangs from the body when there is none.

import { Color, MeshStandardMaterial, Quaternion, Vector3 } from 'three';
import { approach, smoothstep } from '../../core/maths';
import type { Car } from '../car';
import { touches } from '../driving/step-parts';
import type { Wheel } from '../parts';
import { BURNT_TYRE } from '../specs/colours';

const DROOP = 0.1; // m
const ARCH = 0.07; // m of room over a wheel: less than its springs give way
const HANGS = 14; // 1/s
const SQUASH = 0.12; // of its height, flat

const hanging = new Vector3();
const own = new Quaternion();
const leaning = new Quaternion();
const burnt = new Color(BURNT_TYRE);

export function placeWheels(car: Car, dt: number, alpha: number): void {
  car._airK += ((touches(car) ? 0 : 1) - car._airK) * approach(HANGS, dt);
  car.wheels.forEach((wheel, i) => {
    const { toe, camber, flat } = car.dmg.w[i];
    const { pivot, spin, x, z } = wheel;
    pivot.rotation.set(0, (wheel.front ? car.rsteer : 0) + toe, camber * Math.sign(x), 'YXZ');
    pivot.position.set(x, car.spec.wr + height(car, i, alpha), z);
    if (car._airK > 0.002) hang(car, wheel);
    pivot.scale.y = 1 - SQUASH * flat;
    spin.rotation.x = car.spin;
  });
  blacken(car);
}

/** Of its lowest point over the car's base, m. */
function height({ sp, spec, body }: Car, i: number, alpha: number): number {
  const { was, rel } = sp[i];
  const x = spec.W[i][0];
  const z = spec.W[i][1];
  const arch = ARCH - z * body.rotation.x + x * body.rotation.z;
  return Math.min(was + (rel - was) * alpha, arch);
}

function hang({ body, spec, _airK }: Car, { pivot, x, z }: Wheel): void {
  hanging.set(x, spec.wr - DROOP, z).applyQuaternion(body.quaternion);
  pivot.position.lerp(hanging, _airK);
  own.copy(pivot.quaternion);
  pivot.quaternion.slerp(leaning.multiplyQuaternions(body.quaternion, own), _airK);
}

/** A fire next to the car leaves its tyres as they are. */
function blacken(car: Car): void {
  if (car.char === car._charW) return;
  car._charW = car.char;
  const k = smoothstep(0.18, 0.58, car.char);
  for (const { spin } of car.wheels) {
    if (spin.material instanceof MeshStandardMaterial) spin.material.color.set(car.wheelColor).lerp(burnt, k);
  }
}
