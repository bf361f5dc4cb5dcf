// strength.ts: how a pack's melee weapon strikes, from its weight and the length of its edge. At 0.2 kg it cuts as the
// knife does, at 0.9 kg it hits as the bat does.

import { clamp } from '../../core/maths';
import type { MeleeJson } from '../../packs/format';
import { type KnifeOpts, STOPPED } from '../melee/knife';
import type { MeleeMove } from '../melee/melee';

const KNIFE = 0.2; // kg
const BAT = 0.9; // kg
const HEAVY = 1; // kg: from here on an edge goes through bones

/** Of the blunt blow, that a thrust without an edge has. */
const POKE = { v: 0.48, push: 0.6 };

export interface Strength extends KnifeOpts {
  moves: NonNullable<KnifeOpts['moves']>;
  slash: NonNullable<KnifeOpts['slash']>;
  stab: NonNullable<KnifeOpts['stab']>;
  blunt: MeleeMove;
  poke: MeleeMove;
}

/** `ahead`: m from the grip to its front end. */
export function strengthOf({ attack, bladeLengthCm }: MeleeJson, kg: number, ahead: number): Strength {
  const k = clamp((kg / KNIFE) ** 0.3, 0.75, 2.4); // slower
  const reach = clamp(1.05 + 0.4 * (ahead || 0.15), 0.9, 2);
  const v = clamp(11.5 * Math.sqrt(kg / BAT), 2.5, 22);
  const push = clamp((120 * kg) / BAT, 15, 400);
  const move = (kind: MeleeJson['attack']['left']) => (kind === 'stab' && !bladeLengthCm ? 'poke' : kind);
  return {
    reach,
    boneCost: kg >= HEAVY ? 8 / kg : STOPPED,
    moves: { 0: move(attack.left), 2: move(attack.right) },
    slash: {
      hit0: 0.09 * k,
      hit1: 0.2 * k,
      total: 0.46 * k,
      depthCm: clamp(2.5 * (kg / KNIFE) ** 0.6, 0.8, 12),
      rays: 13,
      arc: 0.95,
      maxHalf: clamp(bladeLengthCm / 200, 0.01, 0.3),
    },
    stab: { hit: 0.17 * k, total: 0.58 * k, depthCm: clamp(0.9 * bladeLengthCm, 1, 100) },
    blunt: { hit: 0.13 * k, total: 0.45 * k, reach, v, push, arc: 0.9 },
    poke: { hit: 0.09 * k, total: 0.32 * k, reach, v: POKE.v * v, push: POKE.push * push, arc: 0.1 },
  };
}
