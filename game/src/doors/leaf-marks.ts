// leaf-marks.ts: bullet holes and soot on a leaf's paint. Panes take none: their broken cells show.

import type { Vector3 } from 'three';
import { ANY_WAY, mark, UP } from '../fx/blood/mark';
import { BR } from '../fx/paint/brushes';
import type { Doors } from './doors';
import type { Panel } from './records';

/** Around a point of the panel, on the face that `ln` points out of; r in m. */
export function markHole(
  D: Doors,
  { body }: Panel,
  lp: Vector3,
  ln: Vector3,
  r: number,
  amount: number,
): void {
  if (!body) return;
  const { surf } = D.game.blood;
  mark(surf, surf.bodyFace(body, ln.x, ln.y, ln.z), BR.HOLE, lp, ln, ANY_WAY, r, r, amount);
}

/** `rays`: 0..1, how far it reaches out in streaks. */
export function markSoot(
  D: Doors,
  { body }: Panel,
  lp: Vector3,
  ln: Vector3,
  r: number,
  amount: number,
  rays = 0.5,
  way: Readonly<Vector3> = UP,
): void {
  if (!body) return;
  const { surf } = D.game.blood;
  mark(surf, surf.bodyFace(body, ln.x, ln.y, ln.z), BR.SOOT, lp, ln, way, r, r, amount, Math.random(), rays);
}
