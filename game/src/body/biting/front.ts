// front.ts: whom somebody reaches who strikes or pounces where the player looks.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Creature } from '../creature/creature';
import { rootOf } from '../creature/points';

const HIGH = 1.6; // m above or below
const TOUCHING = 0.35; // m: nearer, and it needn't be ahead

const from = new Vector3();
const at = new Vector3();

/** The nearest within `range` m and `cone` rad of the way. By hips or chest: of who lies, either may be nearer. */
export function frontOf(
  h: Creature,
  dir: Vector3,
  range: number,
  cone: number,
  fits?: (c: Creature) => boolean,
): Creature | null {
  rootOf(h, from);
  const level = flat(dir.x, dir.z) || 1;
  const least = Math.cos(cone);
  let found: Creature | null = null;
  let best = range;
  for (const c of h.game.creatures) {
    if (c === h || (fits && !fits(c))) continue;
    for (const i of [c.def.ROOT, c.def.CHEST]) {
      at.fromArray(c.rag.x, 3 * i).sub(from);
      const d = flat(at.x, at.z);
      const ahead = (at.x * dir.x + at.z * dir.z) / (level * (d || 1));
      if (d >= best || Math.abs(at.y) > HIGH || (d > TOUCHING && ahead < least)) continue;
      best = d;
      found = c;
    }
  }
  return found;
}
