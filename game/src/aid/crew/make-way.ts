// make-way.ts: crews on rails or close beside them, and those about to cross, get out of a train's way.

import type { Human } from '../../body/human/human';
import { clamp01 } from '../../core/maths';

const BODY = 0.6; // m beside a train that is enough for who stands there,
const HEELS = 0.45; // and that who kneels needs more
const STEP = 0.42; // m: nobody gets up on a platform in time
const RUNS = 3.5; // m/s

/** Returns whether one is coming: then who was about to cross waits. `settled`: who is at work far enough off goes on. */
export function makesWay(h: Human, settled: boolean): boolean {
  const { game, loco, want } = h;
  const { train } = game;
  const { root, heading } = loco;
  if (!train?.running || train.x - train.len > root.x) return false;
  const off = root.z - train.z;
  const room = train.cars[0].m.half.z + BODY;
  const crosses = Math.abs(off) < 2 * room && Math.cos(heading) * off < 0 && isLevel(h, train.z);
  if (Math.abs(off) > room + HEELS && (settled || !crosses)) return false;
  const near = Math.sign(off) || 1;
  const side = isLevel(h, train.z + near * room) ? near : -near;
  want.set(0, 0, side * RUNS * clamp01(room - side * off));
  return true;
}

const isLevel = ({ world, loco: { root } }: Human, z: number): boolean =>
  Math.abs(world.groundAt(root.x, z, root.y + STEP + 1) - root.y) < STEP;
