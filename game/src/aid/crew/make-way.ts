// make-way.ts: crews that are at work on level rails, or cross them, get out of a train's way.

import type { Human } from '../../body/human/human';
import { clamp01 } from '../../core/maths';

const BODY = 0.6; // m beside a train that is enough for who stands there
const STEP = 0.42; // m: nobody gets up on a platform in time
const RUNS = 3.5; // m/s

/** Returns whether one is coming: then whoever stands beside the rails waits. */
export function makesWay({ game: { train }, world, loco: { root }, want }: Human): boolean {
  if (!train?.running || train.x - train.len > root.x) return false;
  const off = root.z - train.z;
  const room = train.cars[0].m.half.z + BODY;
  if (Math.abs(off) > 2 * room) return false;
  const isOpen = (side: number) =>
    Math.abs(world.groundAt(root.x, train.z + side * room, root.y + STEP + 1) - root.y) < STEP;
  const near = Math.sign(off) || 1;
  const side = isOpen(near) ? near : -near;
  want.set(0, 0, side * RUNS * clamp01(room - side * off));
  return true;
}
