// boarding.ts: somebody whom the player leads gets into a car: never behind its wheel.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';
import { flat } from '../../core/maths';
import type { PossessInput } from '../../player/chip/host-keys';
import type { Human } from '../human/human';

const BESIDE = 1.3; // m from its side,
const BEHIND = 0.6; // and from its ends
const OPEN = 0.6; // rad
const WAITS = 2; // s for the door
const PUSH = 400; // N

/** True once it sits. */
export function takesSeat(h: Human, input: PossessInput, dt: number): boolean {
  const { enter } = input;
  if (!enter) return false;
  const { car, sl } = enter;
  enter.t += dt;
  const door = car._exitDoor(sl);
  if (door && !door.off && door.a <= OPEN) {
    if (enter.t > WAITS) input.enter = null;
    return false;
  }
  input.enter = null;
  if (!car.group.visible || !isFree(h, sl)) return false;
  h.sitInCar(car, sl);
  return true;
}

/** Opens the door to the nearest seat, or sits down at once where there is none to open. False: no car is near. */
export function enterCar(h: Human, input: PossessInput): boolean {
  const found = nearestSeat(h);
  if (!found) return false;
  const { car, sl } = found;
  const door = car.spec.bus ? null : car._exitDoor(sl);
  if (!door || door.off || door.a > OPEN) {
    h.sitInCar(car, sl);
    return true;
  }
  const jammed = car.doorJammed(door);
  car.toggleDoor(door, true, PUSH); // it rattles when it is
  if (!jammed) input.enter = { car, sl, t: 0 };
  return true;
}

const isFree = ({ game }: Human, { by }: CarSeat): boolean => !by || !game.creatures.includes(by);

const local = new Vector3();

function nearestSeat(h: Human): { car: Car; sl: CarSeat } | null {
  const { cars, player } = h.game;
  let found: { car: Car; sl: CarSeat } | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (const car of cars) {
    if (!car.group.visible || car.lockDoors || car === player.vehicle || car.tumble) continue;
    const { wid, len } = car.spec;
    const { x, z } = local.copy(h.loco.root).applyMatrix4(car.inv);
    if (Math.abs(x) > wid / 2 + BESIDE || Math.abs(z) > len / 2 + BEHIND) continue;
    for (const sl of car.seats) {
      const d = flat(sl.x - x, sl.z - z);
      if (sl.driver || d >= best || !isFree(h, sl)) continue;
      best = d;
      found = { car, sl };
    }
  }
  return found;
}
