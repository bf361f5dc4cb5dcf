// hook.ts: the hook is a weight on a rope: it swings under the boom's tip and never gets further from it than the rope.

import { Vector3 } from 'three';
import { pull } from '../../core/gravity';
import type { Crane } from './crane';
import { CHAIN } from './pose';

const AIR = 0.06; // 1/s, with what rubs in the rope
const WATER = 1.5; // 1/s
const TOO_NEAR = 0.3; // m to the tip: the rope has no direction there

const along = new Vector3(); // from the tip to the hook

export function swing(C: Crane, h: number): void {
  const { now, vel, game } = C;
  const { H } = now;
  vel.y -= pull() * h;
  const under = H.y - CHAIN < game.world.openWater(H.x, H.z);
  vel.multiplyScalar(Math.exp(-(under ? AIR + WATER : AIR) * h));
  H.addScaledVector(vel, h);
  hold(C);
}

/** A rope that is paid out or hauled in takes the hook along at its own speed, and no faster. */
function hold({ now, vel, tipV, reach, reachV }: Crane): void {
  const { H, tip, up } = now;
  const d = along.subVectors(H, tip).length();
  if (d < 1e-6) return;
  along.divideScalar(d);
  if (d > reach) {
    H.copy(tip).addScaledVector(along, reach);
    const tooFast = vel.dot(along) - tipV.dot(along) - reachV;
    if (tooFast > 0) vel.addScaledVector(along, -tooFast);
  }
  if (d > TOO_NEAR) up.copy(along).negate();
}

/** The rope hangs loose: something else carries the hook. */
export const isSlack = ({ now, reach }: Crane): boolean => now.H.distanceTo(now.tip) < reach - 0.05;
