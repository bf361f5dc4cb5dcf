// burn-off.ts: fire takes the photo from a face first, and then the hair.

import type { Creature } from '../creature/creature';
import { injured } from '../health/injured';
import { yoxiMaskOff } from './mask';

// Of the head, 0..1
const PAPER_BURNS = 0.3;
const HAIR_BURNS = 0.5;

export function burnOff(c: Creature): void {
  const heat = c.marks.heat[c.def.HEAD];
  if (c.yoxiMask && (heat > PAPER_BURNS || injured(c, 'skullburst', 'a.skull'))) yoxiMaskOff(c, true);
  if (c.yoxiHair && !c.yoxiBald && heat > HAIR_BURNS) {
    c.yoxiBald = true;
    c.yoxiHair.visible = false;
  }
}
