// blows.ts: a fist or an elbow against a window from inside.

import { Vector3 } from 'three';
import type { Car } from '../car';
import { outwards } from './openings';

const BEFORE = 0.25; // m in front of the pane
const REACH = 0.6; // m
const ROUND = 6; // places on each ring about the spot
const RINGS = [0, 0.07, 0.14, 0.21] as const; // m

const from = new Vector3();
const out = new Vector3();

/**
 * E J at a point of the world. Where a hole is already, the blow meets its edge: otherwise nobody would ever widen it.
 * True: glass fell out.
 */
export function strikePane(car: Car, window: number, at: Vector3, E: number): boolean {
  const { game, mat, spec } = car;
  const { X, Y } = spec.windows[window];
  const before = car.glassLeft(window);
  out.copy(outwards(car, window));
  const turn = Math.random();
  for (const r of RINGS) {
    for (let n = 0; n < (r === 0 ? 1 : ROUND); n++) {
      const a = (2 * Math.PI * (n + turn)) / ROUND;
      from
        .copy(X)
        .multiplyScalar(r * Math.cos(a))
        .addScaledVector(Y, r * Math.sin(a));
      if (r > 0) from.transformDirection(mat).multiplyScalar(r);
      from.add(at).addScaledVector(out, -BEFORE);
      if (game.doors?.hitCarGlass(car, from, out, REACH, E)) return before - car.glassLeft(window) > 0.0001;
    }
  }
  return false;
}
