// armed.ts: whether somebody has a weapon to use.

import type { Creature } from '../creature/creature';
import { P } from '../skeleton/particles';

export function armed({ wpn, rag }: Creature): boolean {
  return !!wpn?.mesh && wpn.kind !== 'fists' && !wpn.dropped && !rag.detached[P.HAND_R];
}
