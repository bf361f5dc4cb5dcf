// injuries.ts: what has happened to a body, in a few words for a caption.

import type { Creature } from '../../game/src/body/creature/creature';

export function injuries({ phys, burning }: Creature): string {
  const told = new Set(phys.injuries.map(({ type, key }) => `${type} ${key.slice(2)}`)); // "a.heart" is the heart
  if (burning) told.add(`${burning} alight, ${Math.round(100 * phys.burn2)} % burnt`);
  return [...told].join(', ') || 'unhurt';
}
