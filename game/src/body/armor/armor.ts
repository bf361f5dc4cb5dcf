// armor.ts: once a frame for whoever wears any: what is shaken off, burns or ticks.

import type { Creature } from '../creature/creature';
import { burnFuse } from './bomb';
import { burnArmor } from './burning';
import { hatCheck } from './loose-hats';

export function armorTick(c: Creature, dt: number): void {
  const { armor: worn, rag, def } = c;
  if (!worn) return;
  if (!rag.severed[def.CUT_NECK]) hatCheck(c); // a head that is cut off keeps its helmet
  burnArmor(c, worn, dt);
  burnFuse(c, worn, dt);
}
