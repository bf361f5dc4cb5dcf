// scripted.ts: what a mind still does for a body that a script drives: it sees, it tires, and it loses its balance.

import { STAND_STATES } from '../human/states';
import type { Brain } from './brain';
import { checkLegs, losesBalance } from './standing';

/**
 * Scripts of people who can be hurt and frightened call it before anything else. True: the body has taken over, and
 * the script leaves it the frame.
 */
export function bodyFirst(b: Brain, dt: number): boolean {
  b._tickSight(dt);
  b._tickStamina(dt);
  if (!STAND_STATES.has(b.h.state)) return false;
  checkLegs(b, dt);
  return losesBalance(b, dt);
}
