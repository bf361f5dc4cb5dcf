// bow-wave.ts: the water that a car throws up as it falls or drives into a pool.

import { Vector3 } from 'three';
import { chance, either, uniform } from '../../core/random';
import type { Car } from '../car';

const at = new Vector3();
const way = new Vector3();

/** The underside has just touched the water. */
export function splashIn(car: Car): void {
  const { game, pos, vy, spec } = car;
  const v = -vy;
  if (v <= 1) return;
  game.water.splash(pos.x, pos.z, Math.round(30 + 25 * v), 1.5 + 0.6 * v, 0.35 * spec.len);
  game.water.ripple(pos.x, pos.z, 3);
  game.audio.splash(1, 0, pos);
  for (let n = Math.round(6 * v); n > 0; n--) {
    const beside = chance(0.7);
    const x = beside ? either(0.5, -0.5) : uniform(-0.5, 0.5);
    throwUp(car, x, beside ? uniform(-0.5, 0.5) : either(0.5, -0.5), 0.25 * v, 0.5 * v);
  }
}

const PARTS = 1.5; // m/s from which the water is thrown aside

/** One substep in the water: whichever end goes first ploughs through it, and the bobbing body sends out rings. */
export function plough(car: Car, h: number): void {
  const { speed, sub, vy, game, pos } = car;
  const v = Math.abs(speed);
  if (sub < 1 && chance(8 * h * Math.min(1, v + 2 * Math.abs(vy)))) {
    game.water.ripple(pos.x, pos.z, Math.min(1.5, 0.5 + v));
  }
  if (v < PARTS || sub > 0.9 || !chance(20 * v * h)) return;
  throwUp(car, uniform(-0.5, 0.5), Math.sign(speed) * uniform(0.3, 0.5), 0.4 * v, 0.45 * v);
}

/** At (x, z) of its length and width, outwards and up at so many m/s. */
function throwUp({ game, spec, mat }: Car, x: number, z: number, out: number, up: number): void {
  at.set(x * spec.wid, 0, z * spec.len).applyMatrix4(mat);
  way
    .set(2 * x, 0, 2 * z)
    .transformDirection(mat)
    .multiplyScalar(out);
  game.water.heave(at.x, at.z, way.x, up * uniform(0.6, 1.2), way.z);
}
