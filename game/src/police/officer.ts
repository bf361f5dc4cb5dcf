// officer.ts: a police officer who comes as backup. He shoots whoever is about to kill, tases who runs, pulls people out of
// cars and restrains whoever is down.

import { equipArmor } from '../body/armor/wear';
import type { Human } from '../body/human/human';
import type { Outfit } from '../body/human/outfit';
import type { Brain } from '../body/mind/brain';
import { uniform } from '../core/random';
import { makeFighter } from '../factions/fighter';

export const COP_OUTFIT: Outfit = { shirt: 0x1f2a44, pants: 0x1b2232, shoes: 0x111214 };

/** What an officer knows of the job at hand. */
export class CopState {
  constructor(readonly suspects: () => readonly Human[]) {}

  /** True: the officer has spent the frame, and no fight leads him. */
  drive(_h: Human, _b: Brain, _dt: number, _vmax: number): boolean {
    return false;
  }
}

/** Makes somebody an officer. `suspects`: whom the scene wants arrested, now. */
export function makeCop(h: Human, suspects: () => readonly Human[]): Human {
  makeFighter(h, 'police', 'glock', { morale: 3, skill: uniform(0.62, 0.92), committed: true });
  equipArmor(h, 'none', 'police');
  h.phys.bleedK = 0.55;
  h.phys.painK = 0.5;
  h.cop = new CopState(suspects);
  return h;
}
