// finishing.ts: a gunman's foe can't resist any more: he walks up to it, unless somebody else sees him.

import { Vector3 } from 'three';
import { headOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { flat } from '../core/maths';
import { lowReady } from '../weapons/carried/holding';
import type { Fighter, Foe } from './fighter';
import { otherThreat } from './foes';
import { lookAt } from './goals';
import { gunTick } from './gunfight';

const WATCHED = 14; // m
const CLOSE = 1.6;

const head = new Vector3();
const goal = new Vector3();

export function finishTick(
  h: Human,
  b: Brain,
  F: Fighter,
  foe: Foe,
  d: number,
  dt: number,
  vmax: number,
): boolean {
  F.fqT -= dt;
  if (F.fqT <= 0) {
    F.fqT = 0.5;
    // The answer stands for half a second, so a newcomer within 14 m may go unheeded for that
    // long.
    F.fqSafe = !otherThreat(h, foe, WATCHED);
  }
  if (!F.fqSafe) return gunTick(h, b, F, foe, d, dt, vmax);
  const { root } = h.loco;
  headOf(foe, head);
  // Measured to the head, as `d` goes to the chest and a lying body can have its head well away
  // from that.
  if (flat(head.x - root.x, head.z - root.z) > CLOSE || !F.los) {
    b._steer(goal.copy(head).setY(0), Math.min(vmax, 1.7), 1.2);
    lowReady(h, head);
    lookAt(h, head);
    return true;
  }
  // Raised for this one call only; left up, it would also mark later shots at foes who can fight.
  F.finish = true;
  gunTick(h, b, F, foe, d, dt, vmax);
  F.finish = false;
  return true;
}
