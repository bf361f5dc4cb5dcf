// requests.ts: who opens and shuts doors, and when they don't give.

import type { Car } from '../car';
import { doorBlocked } from './blocking';
import type { DoorState } from './door-state';
import { detachDoor } from './fallen';
import { jamRattle } from './sounds';

export const PUSH_PLAYER = 900; // N against the water outside

const AJAR = 0.05; // rad

export function doorIsOpen({ off, target, latched, a }: DoorState): boolean {
  if (off) return true;
  return target !== null ? target > 0 : !latched && a > AJAR;
}

export const doorJammed = ({ off, jam, latched }: DoorState): boolean => !off && jam && latched;

/** Opens or shuts one with `push` N. False: water holds it shut. */
export function toggleDoor(car: Car, door: DoorState, open = !doorIsOpen(door), push = PUSH_PLAYER): boolean {
  if (door.off) return true;
  if (open && doorJammed(door)) {
    jamRattle(car, door);
    return true;
  }
  if (open && isHeld(car, door, push)) {
    jamRattle(car, door);
    return false;
  }
  if (open && door.latched && car.spec.car) car.game.audio.door('open', door.hp, 'car', 0.6);
  drive(door, open, push);
  return true;
}

/** The player's key for all of them: shuts what is open, or else opens them. */
export function toggleAll(car: Car): void {
  const { doorSt, spec, game } = car;
  const open = !doorSt.some((door) => !door.off && doorIsOpen(door));
  for (const door of doorSt) {
    if (door.off) continue;
    if (open && (doorJammed(door) || isHeld(car, door, PUSH_PLAYER))) jamRattle(car, door);
    else drive(door, open, PUSH_PLAYER);
  }
  if (spec.bus) game.audio.click();
  else if (open) game.audio.door('open', car.pos, 'car', 0.7);
}

/** Both leaves of one doorway. */
export function toggleBusDoor({ doorSt, game }: Car, doorway: 0 | 1): void {
  const leaves = doorSt.filter(({ d }) => d.bus === doorway);
  const open = !leaves.some(doorIsOpen);
  for (const leaf of leaves) drive(leaf, open, PUSH_PLAYER);
  game.audio.click();
}

/** A hydraulic cutter takes it off. */
export function forceDoor(car: Car, door: DoorState): void {
  if (door.off) return;
  door.jam = door.latched = false;
  car.game.audio.clank(1, door.hp);
  detachDoor(car, door);
}

/** The foremost with a handle on the side where one gets in. */
export function driverDoor({ doorSt, spec }: Car): DoorState | null {
  let found: DoorState | null = null;
  for (const door of doorSt) {
    const { d } = door;
    if (!d.handle || d.sg !== Math.sign(spec.door[0])) continue;
    if (!found || d.zc > found.d.zc) found = door;
  }
  return found;
}

/** One that is jammed, or that a wall stops, keeps nobody in: he climbs out by another. */
export function doorBlocksSeat(car: Car): boolean {
  if (!car.needDoor) return false;
  const door = driverDoor(car);
  return door !== null && !doorIsOpen(door) && !doorJammed(door) && !isWalled(car, door);
}

/** rad: stopped before the last of these, it swings back and falls shut. A thin post meets it at only one. */
const NARROW = [0.1, 0.2, 0.3];

const isWalled = (car: Car, door: DoorState): boolean => NARROW.some((a) => doorBlocked(car, door, a));

function drive(door: DoorState, open: boolean, push: number): void {
  door.push = push;
  door.target = open ? door.d.max : 0;
  if (open) door.latched = false;
}

const isHeld = (car: Car, door: DoorState, push: number): boolean =>
  door.latched && car.cabWet && car.doorPushNeed(door) > push;
