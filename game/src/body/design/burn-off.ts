// burn-off.ts: fire takes the photo from a face first, and then the hair.

import { injured } from '../health/injured';
import type { Human } from '../human/human';
import { yoxiMaskOff } from './mask';

// Of the head, 0..1
const PAPER_BURNS = 0.3;
const HAIR_BURNS = 0.5;

export function burnOff(h: Human): void {
  const heat = h.marks.heat[h.def.HEAD];
  if (h.yoxiMask && (heat > PAPER_BURNS || injured(h, 'skullburst', 'a.skull'))) yoxiMaskOff(h, true);
  if (h.yoxiHair && !h.yoxiBald && heat > HAIR_BURNS) {
    h.yoxiBald = true;
    h.yoxiHair.visible = false;
  }
}
