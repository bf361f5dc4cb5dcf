// steady-fields.ts: lets the first wound of a game go by without a hitch.

import type { Creature } from './creature';

const known = new Set<unknown>(); // classes

/**
 * V8 keeps a field that has only held whole numbers as such. Its first fraction changes the shape of the class, and
 * all code compiled for it is thrown away. The first shot did that to dozens of fields at once: among 24 people a frame
 * took 2.8 ms instead of 1.3 for half a second, and left 115 KB of garbage instead of 76 from then on. So the first body
 * of each class gives all its fields and those of its mind a fraction before much is compiled. The ragdoll's fields
 * begin with FRACTION and need no help.
 */
export function steadyFields(c: Creature): void {
  if (known.has(c.constructor)) return;
  known.add(c.constructor);
  for (const part of [c, c.phys, c.brain, c.loco, c.organs, c.swimmer, c.excr]) if (part) holdFractions(part);
}

function holdFractions(part: object): void {
  for (const [key, value] of Object.entries(part)) {
    if (typeof value !== 'number') continue;
    Reflect.set(part, key, value + 0.5);
    Reflect.set(part, key, value);
  }
}
