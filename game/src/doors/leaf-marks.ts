// leaf-marks.ts: bullet holes and soot on a leaf's paint. Panes take none: their broken cells show.

import { Vector3 } from 'three';
import { uniform } from '../core/random';
import { ANY_WAY, mark, UP } from '../fx/blood/mark';
import { BR } from '../fx/paint/brushes';
import type { Doors } from './doors';
import type { Panel } from './records';

const at = new Vector3();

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

/** Of a fire that stays there. It plays about, mostly upwards: all in one place, its marks would add up to a hard disc. */
export function markFlames(D: Doors, e: Panel, lp: Vector3, ln: Vector3, r: number, amount: number): void {
  at.copy(lp);
  at.x += r * uniform(-0.4, 0.4);
  at.y += r * uniform(-0.3, 0.8);
  markSoot(D, e, at, ln, r * (0.4 + uniform(0, 1) ** 3), amount);
}
