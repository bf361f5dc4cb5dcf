// bus-choice.ts: by which door or window a passenger of a bus wants to leave: near, open, and not where all others go.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { uniform } from '../../core/random';
import { doorZ } from '../aboard/bus-exits';
import { isOpen } from '../aboard/gaps';
import type { Car } from '../car';
import { passable, windowUsable } from './openings';
import type { BusExit, BusExitRecord } from './records';

const DOORWAYS = [0, 1] as const;
/**
 * More than the random 0 to 0.5 in each cost, so chance alone can't make a passenger swing between
 * two equally good exits.
 */
const BETTER = 1; // m of way, that is worth a change of mind
const FIRST_PANE = 3; // before it windscreen, rear window and the driver's
const DOOR_PANES = 4; // the last ones

/**
 * One open leaf is enough, even if others of the same doorway are shut.
 */
function doorwayOpen(car: Car, doorway: number): boolean {
  for (const st of car.doorSt) if (st.d.bus === doorway && isOpen(car, st)) return true;
  return false;
}

export const anyDoorOpen = (car: Car): boolean => doorwayOpen(car, 0) || doorwayOpen(car, 1);

/**
 * Taken from the first leaf found, and 0 where the doorway has none.
 */
export function doorwayZ({ doorSt }: Car, doorway: number): number {
  const leaf = doorSt.find(({ d }) => d.bus === doorway);
  return leaf ? doorZ(leaf) : 0;
}

/**
 * The passenger's root in the car's frame. pickExit sets it before it calls doors and windows,
 * which both read it.
 */
const l = new Vector3();

/**
 * Level 0 considers doors alone, while 1 and 2 add windows on different terms. `_busCnt` must
 * match the choices held in `b.ex`, so both change together here.
 */
export function pickExit(car: Car, c: Human, b: BusExitRecord, level: 0 | 1 | 2): void {
  rootOf(c, l).applyMatrix4(car.inv);
  const exits = [...doors(car, b), ...(level === 0 ? [] : windows(car, b, level))];
  // Stays infinite if the present exit is no longer on offer, and then any other one is good
  // enough.
  let now = Number.POSITIVE_INFINITY;
  let best: Offer | null = null;
  for (const offer of exits) {
    if (offer.ex.key === b.ex?.key) now = offer.cost;
    if (!best || offer.cost < best.cost) best = offer;
  }
  // With the present exit at 5, an offer of 4 is refused and one of 3.9 accepted.
  if (!best || best.ex.key === b.ex?.key || (b.ex && best.cost >= now - BETTER)) return;
  if (b.ex) recount(car, b.ex.key, -1);
  recount(car, best.ex.key, 1);
  b.ex = best.ex;
  b.wait = 0;
}

interface Offer {
  readonly ex: BusExit;
  readonly cost: number; // m of way that it is worth
}

const recount = ({ _busCnt }: Car, key: string, by: number): void => {
  _busCnt.set(key, (_busCnt.get(key) ?? 0) + by);
};

/**
 * Leaves out the passenger's own claim, or the exit already chosen would look more crowded than it
 * is.
 */
const others = ({ _busCnt }: Car, b: BusExitRecord, key: string): number =>
  (_busCnt.get(key) ?? 0) - (b.ex?.key === key ? 1 : 0);

function doors(car: Car, b: BusExitRecord): Offer[] {
  return DOORWAYS.map((dk) => {
    const key = `d${dk}`;
    const trouble = doorwayOpen(car, dk) ? 0 : car.busRel.has(dk) ? 1.5 : 3;
    const way = Math.abs(doorwayZ(car, dk) - l.z);
    // A shut doorway 3 m away that two others want, and that isn't in `busRel`, costs 3 + 1.8 + 3
    // = 7.8, plus the random part.
    return { ex: { k: 'door', dk, key }, cost: way + 0.9 * others(car, b, key) + trouble + uniform(0, 0.5) };
  });
}

function windows(car: Car, b: BusExitRecord, level: 1 | 2): Offer[] {
  const panes = car.spec.windows;
  const doorOpen = anyDoorOpen(car);
  return panes.flatMap(({ o, Z }, i): Offer[] => {
    if (i < FIRST_PANE || i >= panes.length - DOOR_PANES || Math.abs(Z.x) <= 0.5 || !windowUsable(car, i))
      return [];
    const open = passable(car, i);
    // At level 1 a pane that can't be passed yet is no option while some door is open.
    if (!open && level === 1 && doorOpen) return [];
    const key = `w${i}`;
    // An open pane adds 1.2 and a closed one 3 at level 2, but 3 and 7.5 at level 1.
    const trouble = (open ? 1.2 : 3) * (level === 2 ? 1 : 2.5);
    // A small extra for a window on the other side of the bus.
    const across = Z.x > 0 === l.x >= 0 ? 0 : 0.3;
    const way = Math.abs(o.z - l.z);
    return [
      {
        ex: { k: 'win', i, key },
        cost: way + 1.4 * others(car, b, key) + trouble + across + uniform(0, 0.5),
      },
    ];
  });
}
