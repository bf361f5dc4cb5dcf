// slot.ts: what the highway's traffic knows of each of its vehicles.

import type { Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';

export interface HighwaySlot {
  readonly car: Car;
  st: 'idle' | 'drive' | 'loose' | 'wreck'; // hidden; driven; nobody able drives it; it will never be driven again
  fresh: boolean; // as new: it may join the traffic
  people: Human[]; // who came with it, the driver first, also those who got out
  waiting: CarSeat[]; // whose people are still to come, one a frame
  drv: Human | null;

  // Its way
  dir: 1 | -1; // along z
  side: 1 | -1; // of the median, +x or -x
  laneAbs: number; // m, |x| of its lane
  lane: number; // m, the x it steers to
  v: number; // m/s, cruising
  vk: number; // x, how fast this driver likes it

  // How its driver reacts; all in s, stamps in world time
  react: number; // from the first sight of a danger to the brake
  threatT: number; // when the danger began, -1: there is none
  panicT: number; // left
  shotSeen: number; // stamps of the vehicle that have been reacted to
  blowSeen: number;
  crashSeen: number;
  lcT: number; // until the next change of lanes may be tried

  // With a burst tyre
  blowT: number; // s left of fighting the wheel
  blowBrake: boolean;
  blowJerk: number; // the pull on the wheel
  blowBad: boolean; // makes it worse
  limp: boolean; // to the hard shoulder

  // Without a driver
  looseT: number; // s since then
  footOn: boolean; // a foot lies on the throttle
  drift: number; // steering, by a body that leans on the wheel
  jerk: number; // and by its fall onto it
  jerkT: number; // s that this lasts
  dropT: number; // s until a motorbike falls

  // s spent: standing in traffic, stopped deep in the fog, as a wreck
  waitT: number;
  stopT: number;
  wreckT: number;
}

const STANDS = 5; // s: longer than behind somebody who lets others pass

export const isInJam = ({ st, waitT }: HighwaySlot): boolean => st === 'drive' && waitT > STANDS;

export function idleSlot(car: Car): HighwaySlot {
  return {
    ...{ car, st: 'idle', fresh: true, people: [], waiting: [], drv: null },
    ...{ dir: 1, side: -1, laneAbs: 0, lane: 0, v: 0, vk: 1 },
    ...{ react: 0, threatT: -1, panicT: 0, shotSeen: 0, blowSeen: 0, crashSeen: 0, lcT: 0 },
    ...{ blowT: 0, blowBrake: false, blowJerk: 0, blowBad: false, limp: false },
    ...{ looseT: 0, footOn: false, drift: 0, jerk: 0, jerkT: 0, dropT: 0 },
    ...{ waitT: 0, stopT: 0, wreckT: 0 },
  };
}
