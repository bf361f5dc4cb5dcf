// armed.ts: whether somebody has a weapon to use, or is throwing one.

import type { Creature } from '../creature/creature';
import { P } from '../skeleton/particles';

export function armed({ wpn, rag }: Creature): boolean {
  if (!wpn || wpn.kind === 'fists' || wpn.dropped || rag.detached[P.HAND_R]) return false;
  return wpn.mesh !== null || wpn.throwT >= 0; // the hand is empty once it has let go
}
