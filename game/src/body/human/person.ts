// person.ts: tells people, animals and the player apart.

import type { PlayerTarget } from '../../scenarios/player-target';
import type { Animal } from '../animal/animal';
import type { Creature } from '../creature/creature';
import type { Human } from './human';

export const isPerson = (c: Creature): c is Human => c.def.kind === 'human';

export const isAnimal = (c: Creature): c is Animal => c.def.kind !== 'human';

/** Wears one of the player's avatars, or soon will. */
export const hasAvatar = (c: Creature): boolean => Boolean(c.vrm || c.vrmBinding);

/** Of somebody's foes: the player can be one, too. */
export const isPlayer = (c: Creature | PlayerTarget): c is PlayerTarget => c.def.kind === 'player';
