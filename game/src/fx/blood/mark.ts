// mark.ts: one mark on a surface, as everything that bleeds, drips and strikes asks for it.

import { Vector3 } from 'three';
import type { Point } from '../../world/course';
import type { Mover } from '../../world/movers';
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

const at = new Vector3();
const out = new Vector3();

/** A round mark of r m on something that moves, at a point and a normal of the world. It rides along. */
export function markMover(
  surf: BloodSurface,
  { blood: body }: Mover,
  type: number,
  p: Readonly<Vector3>,
  n: Readonly<Vector3>,
  r: number,
  amount: number,
  p0 = 0,
): void {
  if (!body) return;
  at.copy(p).applyMatrix4(body.inv);
  out.copy(n).transformDirection(body.inv);
  mark(surf, surf.bodyFace(body, out.x, out.y, out.z), type, at, out, ANY_WAY, r, r, amount, rnd(), p0);
}
