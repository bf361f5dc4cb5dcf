// person.ts: tells people from animals.

import type { Creature } from '../creature/creature';
import type { Human } from './human';

export const isPerson = (c: Creature): c is Human => c.def.kind === 'human';
