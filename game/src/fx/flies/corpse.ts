// corpse.ts: what of a body draws flies.

import type { Creature } from '../../body/creature/creature';
import type { Particle } from '../../body/shape/body-def';
import { chance } from '../../core/random';

/** Dead, not risen again, and above water. */
export function drawsFlies(c: Creature): boolean {
  const { ROOT, CHEST, HEAD } = c.def;
  const risen = c.zombie && !c.zombie.dead;
  return c.phys.dead && !risen && (isOpen(c, ROOT) || isOpen(c, CHEST) || isOpen(c, HEAD));
}

/** Still part of the body, and not under water. */
export function isOpen({ rag, def, world }: Creature, i: Particle): boolean {
  if (rag.detached[i]) return false;
  const y = rag.x[3 * i + 1];
  return world.waterY(rag.x[3 * i], y, rag.x[3 * i + 2]) < y + def.RADIUS[i];
}

/** Wounds first, and the mouth. */
export function chooseSpot(c: Creature): Particle {
  const { ROOT, CHEST, HEAD, MOUTH } = c.def;
  const spot = woundedSpot(c) ?? anyOf([HEAD, CHEST, ROOT, MOUTH, MOUTH]);
  if (isOpen(c, spot)) return spot;
  return [ROOT, CHEST, HEAD].find((i) => isOpen(c, i)) ?? ROOT;
}

function woundedSpot(c: Creature): Particle | null {
  if (c.wounds.length === 0 || !chance(0.55)) return null;
  const { bone, detached } = anyOf(c.wounds);
  const particles = c.def.BONE_PARTICLES[bone];
  if (detached || particles.length === 0) return null;
  const spot = anyOf(particles);
  return isOpen(c, spot) ? spot : null;
}

const anyOf = <T>(things: readonly T[]): T => things[Math.floor(things.length * Math.random())];
