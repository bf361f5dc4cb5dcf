// targets.ts: parts of a body that blows and shots go for, also of bodies that aren't people's.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { chestOf, rootOf } from '../body/creature/points';
import { offFeet } from '../body/human/states';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { flat } from '../core/maths';
import type { Foe } from './fighter';

/** The part of c that answers to a person's part p. */
export function partOf({ def }: Foe, p: Particle): Particle {
  if (def.kind === 'human' || def.kind === 'player') return p;
  if (p === P.HEAD || p === P.FACE) return def.HEAD;
  if (p === P.NECK) return def.NECK;
  if (p === P.SPINE) return def.CORE;
  return p === P.PELVIS || p === P.HIP_L || p === P.HIP_R ? def.ROOT : def.CHEST;
}

const isPersonLike = ({ def }: Foe): boolean => def.kind === 'human' || def.kind === 'player';

/** Lower than somebody who stands: blows come from above. */
export const isLow = (foe: Foe): boolean => offFeet(foe) || !isPersonLike(foe);

const chest = new Vector3();

/** Writes where its trunk is nearest to `from` on the ground: animals are long. */
export function nearestTrunk(foe: Foe, from: Vector3, out: Vector3): Vector3 {
  rootOf(foe, out);
  if (isPersonLike(foe)) return out;
  chestOf(foe, chest);
  return flat(chest.x - from.x, chest.z - from.z) < flat(out.x - from.x, out.z - from.z)
    ? out.copy(chest)
    : out;
}

const PERSON = 70; // kg

/** A blow takes that much of somebody's morale, and more or less of an animal's, by its weight. */
export function dishearten({ fx, def }: Creature, loss: number): void {
  if (fx) fx.morale -= (loss * PERSON) / (def.mass ?? PERSON);
}

const whole = new Map<number, readonly Particle[]>();

/** Of a person these; of any other body all. */
export function partsOf({ def }: Creature, parts: readonly Particle[]): readonly Particle[] {
  if (def.kind === 'human') return parts;
  const all = whole.get(def.NP) ?? Array.from({ length: def.NP }, (_, i) => i);
  whole.set(def.NP, all);
  return all;
}
