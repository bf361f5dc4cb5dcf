// dressing-up.ts: what ordinary people wear for fun, and who counts as one.

import { equipArmor } from '../body/armor/wear';
import type { Creature } from '../body/creature/creature';
import { yoxiMaskSwap } from '../body/design/mask';
import type { Human } from '../body/human/human';
import { hasAvatar, isPerson } from '../body/human/person';
import { isLiveZombie } from '../body/human/states';
import { photoMat } from '../body/mind/developer';
import { infect } from '../body/zombie/infection';

/** Neither on duty nor out of reach, and in a body of the game's own. */
export const isOrdinary = (c: Creature): c is Human =>
  isPerson(c) && !c.medic && !c.cop && !c.invuln && !hasAvatar(c);

/** A diamond helmet and chainmail; off, what was worn before. */
export function dressSteve(h: Human, on: boolean): void {
  if (on) {
    if (h._steve0 === undefined) h._steve0 = h.armor ? { head: h.armor.head, body: h.armor.body } : null;
    equipArmor(h, 'diamond', 'chainmail');
  } else if (h._steve0 !== undefined) {
    equipArmor(h, h._steve0?.head, h._steve0?.body);
    h._steve0 = undefined;
  }
}

/** The developer's photo on the face; off, the person's own mask. */
export function maskDeveloper(h: Human, on: boolean): void {
  yoxiMaskSwap(h, on ? photoMat() : null);
}

/** Turns within seconds, but not on the title screen. */
export function zombify(c: Creature): void {
  if (c.phys.dead || c.invuln || c.menu || hasAvatar(c) || isLiveZombie(c) || (isPerson(c) && c.medic))
    return;
  infect(c, true);
}
