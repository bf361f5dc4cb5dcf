// goals.ts: what a mind wants of the body. It holds for one frame: each begins without goals.

import type { Human } from './human';

export function clearGoals(h: Human): void {
  const { loco } = h;
  h.want.set(0, 0, 0);
  h.face = null;
  h.faceLock = false;
  h.bracing = -1;
  loco.crouch = loco.leanF = loco.leanS = loco.panic = loco.stagger = loco.handsOnKnees = 0;
  loco.limp[0] = loco.limp[1] = 0;
  loco.hop = -1;
  loco.lookActive = false;
  loco.armMode[0] = loco.armMode[1] = 'swing';
  loco.blind = 0;
  loco.tight = false;
}
