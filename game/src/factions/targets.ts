// targets.ts: parts of a body that blows and shots go for, also of bodies that aren't people's.

import type { Creature } from '../body/creature/creature';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import type { Foe } from './fighter';

/** The part of c that answers to a person's part p. */
export function partOf({ def }: Foe, p: Particle): Particle {
  if (def.kind === 'human' || def.kind === 'player') return p;
  if (p === P.HEAD || p === P.FACE) return def.HEAD;
  if (p === P.NECK) return def.NECK;
  if (p === P.SPINE) return def.CORE;
  return p === P.PELVIS || p === P.HIP_L || p === P.HIP_R ? def.ROOT : def.CHEST;
}

const whole = new Map<number, readonly Particle[]>();

/** Of a person these; of any other body all. */
export function partsOf({ def }: Creature, parts: readonly Particle[]): readonly Particle[] {
  if (def.kind === 'human') return parts;
  const all = whole.get(def.NP) ?? Array.from({ length: def.NP }, (_, i) => i);
  whole.set(def.NP, all);
  return all;
}
