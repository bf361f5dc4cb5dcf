// planets.ts: everything falls as it would elsewhere.

import { G } from '../core/gravity';
import { S } from '../core/settings';
import type { Game } from '../game';

/** Gravity on the surface, m/s2. */
export const PLANETS: Readonly<Record<string, number>> = {
  earth: G,
  moon: 1.62,
  mercury: 3.7,
  venus: 8.87,
  mars: 3.71,
  jupiter: 24.79,
  saturn: 10.44,
  uranus: 8.69,
  neptune: 11.15,
  pluto: 0.62,
  sun: 274,
  space: 0,
};

/** False when there is no such place. */
export function setPlanet({ creatures, containers }: Game, name: string): boolean {
  if (!Object.hasOwn(PLANETS, name)) return false;
  const floated = S.debug.gravity === 0;
  S.debug.planet = name;
  S.debug.gravity = PLANETS[name] / G;
  for (const { rag } of creatures) rag.wake(); // who lies there floats up, or is pressed down
  if (floated) containers?.wakeAll(); // one that hung still in the air falls
  return true;
}
