// fights.ts: where a mind hands over to team fights.

import type { Vector3 } from 'three';
import type { PossessInput } from '../../player/chip/host-keys';
import type { Human } from '../human/human';
import type { Brain } from './brain';

/** True: it drove the person in this frame. */
type Driver = (h: Human, b: Brain, dt: number, vmax: number) => boolean;

export interface Fights {
  readonly fighting: boolean;
  readonly truceOn: boolean;
  fightHeard?(h: Human, pos: Vector3, dist: number, loud: number): void;
  fightOnHit?(h: Human, from: Vector3): void;
  /** Writes the nearest enemy of somebody who has run from a fight. */
  fleeThreat?(h: Human, out: Vector3): boolean;
  fightTick?: Driver;
  zombieFight?: Driver;
  /** Of somebody whom the player leads. True while it bends down to a weapon. */
  possessPick?(h: Human, dt: number, input: PossessInput): boolean;
  possessArms?(h: Human, dt: number, input: PossessInput): void;
}

export const fightsOf = (h: Human): Fights => h.game.factions;

/** A team fight is on, or is being called off. */
export const inTeamFight = (h: Human): boolean =>
  !!h.team && (h.game.factions.fighting || h.game.factions.truceOn);
