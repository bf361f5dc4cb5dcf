// injured.ts: what a body has suffered already. Injuries are never taken off the list, so it is the memory of all
// that can happen to a bone or an organ only once.

import type { Creature } from '../creature/creature';
import type { InjuryType } from './physiology';

export function injured(c: Creature, type: InjuryType, key: string): boolean {
  return c.phys.injuries.some((i) => i.type === type && i.key === key);
}
