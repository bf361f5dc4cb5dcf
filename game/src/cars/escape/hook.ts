// hook.ts: what somebody in a wreck does with arms and eyes while the escape leads them, in place of their own mind.

import type { Human } from '../../body/human/human';
import { cryInFlames } from '../../body/mind/voice';

export const escapeHook: NonNullable<Human['script']> = (brain) => {
  const { h } = brain;
  const e = h._ex;
  if (!e || !h.ride) return false;
  const { loco } = h;
  for (let s = 0; s < 2; s++) loco.armMode[s] = e.arm[s].on ? 'hand' : 'swing';
  loco.handPt.copy(e.arm[0].at);
  loco.handPtR = e.arm[1].at;
  loco.sitLean = e.lean;
  loco.lookActive = e.look.on;
  if (e.look.on) loco.look.copy(e.look.at);
  brain.fear = Math.max(brain.fear, 0.3 + 0.6 * e.panic);
  cryInFlames(brain);
  return true;
};
