// person.ts: tells people and animals apart.

import type { Animal } from '../animal/animal';
import type { Creature } from '../creature/creature';
import type { Human } from './human';

export const isPerson = (c: Creature): c is Human => c.def.kind === 'human';

export const isAnimal = (c: Creature): c is Animal => c.def.kind !== 'human';
