// bus-exits.ts: where passengers of a bus go who want to get out.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { BusExit } from '../escape/records';
import { nearest } from './doors';
import { isOpen } from './gaps';

const FRONT_DOOR = 5; // m along the bus
const SHUT = 50; // m, what a shut door costs
const NOT_CHOSEN = 20; // and one that it has not decided for
const AT_WINDOW = 0.72; // m off the middle
const PAST_DOOR = 1.2; // m outside
const ABREAST = 0.45; // m along the bus, from where it leaves the aisle
const CLEAR = 0.2; // m along the bus, within which no door post catches it
const IN_AISLE = 0.3; // m off the middle

const l = new Vector3();
const chest = new Vector3();

const chosen = (c: Creature): BusExit | null => (isPerson(c) ? ((c as Human)._bus?.ex ?? null) : null);

/** Where one goes through a doorway, m along the bus. */
export const doorZ = ({ d }: DoorState): number => (d.bus === 0 ? FRONT_DOOR : (d.gap[0] + d.gap[1]) / 2);

/** Writes where to go now, along the aisle unless `direct`. False: the door there is shut, or it is a window. */
export function busExitTarget(car: Car, c: Creature, out: Vector3, direct: boolean): boolean {
  const { spec, mat } = car;
  rootOf(c, l).applyMatrix4(car.inv);
  const exit = chosen(c);
  let open = false;
  if (exit?.k === 'win') {
    const { Z, o } = spec.windows[exit.i];
    out.set(Math.sign(Z.x) * AT_WINDOW, 0, o.z);
  } else {
    const door = nearest(car.doorSt, (st) => costOf(car, st, exit));
    if (!door) return false;
    open = isOpen(car, door);
    out.set(door.d.sg * (open ? spec.wid / 2 + PAST_DOOR : 0.95), 0, doorZ(door));
  }
  const past = Math.abs(l.z - out.z);
  if (!direct && past > ABREAST) out.set(0, 0, Math.abs(l.x) > IN_AISLE ? l.z : out.z);
  else if (open && Math.abs(l.x) < spec.wid / 2) {
    chest.fromArray(c.rag.x, 3 * Math.max(0, c.def.CHEST)).applyMatrix4(car.inv); // a swimmer's leads
    if (Math.abs(chest.z - out.z) > CLEAR) out.x = l.x;
  }
  out.applyMatrix4(mat);
  return open;
}

function costOf(car: Car, st: DoorState, exit: BusExit | null): number {
  const other = exit?.k === 'door' && st.d.bus !== exit.dk;
  return Math.abs(st.d.zc - l.z) + (isOpen(car, st) ? 0 : SHUT) + (other ? NOT_CHOSEN : 0);
}

/** m along the bus to the nearest door, an open one if there is any. */
export function nearDoorZ(car: Car, c: Creature): number {
  const { z } = rootOf(c, l).applyMatrix4(car.inv);
  let least = Number.POSITIVE_INFINITY;
  for (const st of car.doorSt) {
    least = Math.min(least, Math.abs(doorZ(st) - z) + (isOpen(car, st) ? 0 : SHUT));
  }
  return least >= SHUT ? least - SHUT : least;
}
