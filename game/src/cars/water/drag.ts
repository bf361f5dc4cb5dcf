// drag.ts: water slows a car down, drowns its engine and shorts out its battery.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { plough } from './bow-wave';

const BATTERY = 0.25; // m of water that reach it
const BATTERY_FULL = 0.45; // m in which a second counts as one
const UNDER = 0.05; // m below the surface, where air comes up

const at = new Vector3();

/** `deep`: m over the underside. */
export function drag(car: Car, h: number, deep: number, world: World): void {
  const { spec, dmg, sub, slide, bilge } = car;
  if (spec.ev) {
    if (deep > BATTERY && !car.shorted) {
      bilge.wetT += h * Math.min(2.5, deep / BATTERY_FULL);
      if (bilge.wetT > bilge.shortAt) shortOut(car, world);
    }
  } else if (deep > airIntake(spec.y0)) {
    dmg.engine = 0;
  }
  const along = Math.exp(-(0.6 + 2.4 * sub) * h);
  car.speed *= along;
  slide.multiplyScalar(along);
  car.spinV *= along;
  car.vy *= Math.exp(-3.5 * sub * h);
  const tips = Math.exp(-4 * sub * h);
  car.pitchV *= tips;
  car.rollV *= tips;
  plough(car, h);
  breathe(car, h, world);
}

const airIntake = (y0: number): number => 0.4 * y0 + 0.3;

/** Motor, lamps and screen are dead until somebody repairs it. */
function shortOut(car: Car, world: World): void {
  const { game, spec, dmg, mat } = car;
  car.shorted = true;
  dmg.engine = 0;
  game.audio.click();
  const { x, y, z } = at.set(0, spec.y0 + 0.1, 0).applyMatrix4(mat);
  game.water.bubbles(x, Math.min(y, world.pool.water - UNDER), z, 30, 0.015);
}

/** Air escapes while it fills, most when it is half full. */
function breathe({ game, flood, spec, mat }: Car, h: number, world: World): void {
  if (!chance(h * 20 * flood * (1 - flood) * 4)) return;
  at.set(uniform(-0.5, 0.5) * spec.wid, 0, uniform(-0.3, 0.3) * spec.len).applyMatrix4(mat);
  game.water.bubbles(at.x, world.pool.water - UNDER, at.z, 3, 0.012);
}
