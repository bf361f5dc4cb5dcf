// mark.ts: one mark on a surface, as everything that bleeds, drips and strikes asks for it.

import { Vector3 } from 'three';
import type { Point } from '../../world/course';
import type { BloodSurface } from '../paint/blood-surface';
import { rnd } from './chances';

export const UP: Readonly<Vector3> = new Vector3(0, 1, 0);
export const DOWN: Readonly<Vector3> = new Vector3(0, -1, 0);
export const ANY_WAY: Readonly<Vector3> = new Vector3(); // as a direction: it does not matter which

export const ANY_FACE = -2; // of the world, found by point and normal

/**
 * Paints `type` (a BR code) at p on a face with the normal n: `long` m along d and `wide` m across it, each half of its
 * size. What `amount` and p0 to p3 mean stands at the brushes.
 */
export function mark(
  surf: BloodSurface,
  face: number,
  type: number,
  p: Point,
  n: Point,
  d: Point,
  long: number,
  wide: number,
  amount: number,
  seed = rnd(),
  p0 = 0,
  p1 = 0,
  p2 = 0,
  p3 = 0,
): boolean {
  const { x, y, z } = p;
  return surf.paint(
    x,
    y,
    z,
    n.x,
    n.y,
    n.z,
    type,
    long,
    wide,
    d.x,
    d.y,
    d.z,
    amount,
    seed,
    p0,
    p1,
    p2,
    p3,
    face,
  );
}
