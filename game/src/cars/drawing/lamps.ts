// lamps.ts: which lamps of a car are lit. They are uniforms of its body, so the number of lights never changes.

import { clamp01 } from '../../core/maths';
import type { Car } from '../car';

export const BLINKS = 1.5; // Hz, in world time
const RUNS = 0.375; // share of a blink, 0.25 s, in which a light runs outwards
const STILL = 0.3; // m/s
const ASKS = 0.2; // of the steering, for an indicator
const BRAKES = 0.8; // strength: more and the picture's red turns to orange
const WHOLE = 2; // sweep of a lamp that lights at once

export function shine(car: Car): void {
  const { lightU, lights, char } = car;
  if (!lightU) return;
  const on = !car.shorted && (car.driver !== null || car.npcDrive || car.npcLights);
  const phase = (car.game.simTime * BLINKS) % 1;
  const sweep = Math.min(1.01, phase / RUNS);
  const turn = on ? indicated(car) : 0;
  const tail = on && brakes(car) ? BRAKES : on ? 0.3 : 0;
  for (let i = 0; i < lights.length; i++) {
    const { type, x, seq, broken } = lights[i];
    const blinks = turn !== 0 && Math.sign(x) === turn && phase < 0.5;
    const light = type === 'head' ? (on ? 0.8 : 0) : type === 'tail' ? tail : blinks ? 1.8 : 0;
    lightU.uL.value[i] = broken ? 0 : light;
    lightU.uLB.value[i] = (broken ? 0.35 : 1) * (1 - 0.75 * clamp01(char));
    lightU.uSeq.value[i] = seq ? sweep : WHOLE;
  }
}

export function brakes({ ctlNow, speed }: Car): boolean {
  const { brake, throttle } = ctlNow;
  return brake || (throttle < 0 && speed > STILL) || (throttle > 0 && speed < -STILL);
}

/** 1 left, -1 right. */
export function indicated({ blinker, ctlNow: { steer } }: Car): number {
  return blinker || (Math.abs(steer) > ASKS ? Math.sign(steer) : 0);
}
