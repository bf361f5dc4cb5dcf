// trial.ts: blood in a small world without bodies, for tests. What it paints is kept as records.

import { Vector3 } from 'three';
import { type TrialBox, trialWorld } from '../../body/ragdoll/trial';
import { BloodFX } from './blood-fx';

export const FRAME = 1 / 60; // s

/** One mark, as `BloodSurface.paint` was asked for it. */
export interface Painted {
  type: number; // BR
  p: Vector3;
  n: Vector3;
  long: number; // m, half of it, along d
  wide: number;
  d: Vector3;
  amount: number;
  seed: number;
  params: readonly number[]; // p0 .. p3
  face: number;
}

export function trialBlood(boxes: readonly TrialBox[] = []): { fx: BloodFX; painted: Painted[] } {
  const fx = new BloodFX(trialWorld(boxes), null);
  return { fx, painted: watchPaint(fx) };
}

/** Fills up from now on. */
export function watchPaint({ surf }: BloodFX): Painted[] {
  const painted: Painted[] = [];
  const paint = surf.paint;
  surf.paint = (...mark) => {
    const [
      x,
      y,
      z,
      nx,
      ny,
      nz,
      type,
      long,
      wide,
      dx,
      dy,
      dz,
      amount,
      seed,
      p0 = 0,
      p1 = 0,
      p2 = 0,
      p3 = 0,
      face = -2,
    ] = mark;
    const [p, n, d] = [new Vector3(x, y, z), new Vector3(nx, ny, nz), new Vector3(dx, dy, dz)];
    painted.push({ type, p, n, long, wide, d, amount, seed, params: [p0, p1, p2, p3], face });
    return paint.apply(surf, mark);
  };
  return painted;
}

export function pass(fx: BloodFX, seconds: number, frame = FRAME): void {
  for (let n = Math.round(seconds / frame); n > 0; n--) fx.update(frame, []);
}
