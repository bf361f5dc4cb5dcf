// fate.ts: what has become of somebody, as a scenario counts it.

import type { Human } from '../body/human/human';
import { isLiveZombie, offFeet } from '../body/human/states';
import { isTurning } from '../body/zombie/infection';

/** Whoever has turned won't come back either. */
export const isLost = (h: Human): boolean => h.phys.dead || isLiveZombie(h) || isTurning(h);

/** Restrained, and still down: the turned get up again, and bite with their hands bound. */
export const isSecured = (h: Human): boolean => !!h.cuffed && (!isLiveZombie(h) || offFeet(h));
