// occupant.ts: what the stop knows of somebody who sat in the car.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { FRACTION } from '../../core/maths';
import { END, FACADE } from '../../world/maps/traffic/site';
import type { WalkScript } from './records';
import type { TrafficStop } from './stop';

export type Plan = 'none' | 'attack' | 'accomplice' | 'run';

/** Shots out of a seat. Seconds. */
export interface SeatFire {
  t: number; // until the next one
  n: number; // fired
  last: number; // after so many he gets out
  blockedT: number; // that somebody else has sat in the line
  over: number; // m by which he holds the gun higher for that
}

/** Seconds. */
export class Occupant {
  plan: Plan = 'none';
  hurt = false; // during this stop
  handsT = FRACTION; // left of sitting with raised hands
  walkScript: WalkScript | null = null; // leads him instead of what he does in his seat
  pushAt = FRACTION; // of his own time, when he next pushes his door
  stuckT = FRACTION; // that he can't get out, or any nearer

  // An attacker
  winShoot: SeatFire | null = null; // fires from his seat
  aimedT = FRACTION; // that he has been aimed at, sneaking

  // A runner
  runGoal: Vector3 | null = null; // in the fog
  runGive = FRACTION; // chance that he gives up when cornered
  runSur = false; // he gave up
  runCk = FRACTION; // of his own time, when he may next decide to
  surT = FRACTION; // that nobody has watched him since

  // As he was at the last look
  seen = false;
  hitT = FRACTION; // of his own time, when anything struck him last,
  byPlayerT = FRACTION; // and when it was the player
  tased = false;
}

/** What the stop knows of him. Whoever is asked about becomes part of it. */
export function roleOf(h: Human): Occupant {
  h.occupant ??= new Occupant();
  return h.occupant;
}

/** Menus can remove people. */
export const isHere = (h: Human): boolean => h.game.creatures.includes(h);

const IN_DOOR = 0.5; // m

/** A blast may have thrown him over the houses, or out at a street's end: nobody can restrain him there. */
export function inReach(h: Human): boolean {
  const { x, z } = h.pelvis;
  return isHere(h) && Math.abs(x) < FACADE + IN_DOOR && Math.abs(z) < END;
}

/** Can act, on his feet or not. */
export const able = (h: Human | null | undefined): h is Human =>
  !!h && !h.phys.dead && h.phys.conscious > 0.5 && !h.cuffed && isHere(h);

/** In a car. */
export const seated = (h: Human): boolean => h.state === 'sitchair' && !!h.ride;

/** The driver, while he sits at the wheel with all his senses. */
export function driverAtWheel({ driver, drvSeat }: TrafficStop): Human | null {
  return able(driver) && seated(driver) && driver.ride?.sl === drvSeat ? driver : null;
}

/** The same, while he means no harm. */
export function calmDriver(stop: TrafficStop): Human | null {
  const driver = driverAtWheel(stop);
  return driver && !stop.hostiles.includes(driver) && !roleOf(driver).hurt ? driver : null;
}
