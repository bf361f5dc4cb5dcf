// hinges.ts: damage bends a door's hinges: it sags, no longer shuts, and falls off.

import type { Car } from '../car';
import type { DoorState } from './door-state';
import { detachDoor } from './fallen';

// Of a hinge's life
const SAGS = 0.65;
const AJAR = 0.5;

const HARMLESS = 4; // m/s of a body against the leaf
const PERSON = 70; // kg

export function doorDamage(car: Car, door: DoorState, damage: number): void {
  if (door.off || door.d.bus !== undefined || damage <= 0) return;
  door.life -= damage;
  door.sag = door.life < SAGS ? Math.min(0.09, (SAGS - door.life) * 0.15) : 0;
  door.minA = door.life < AJAR ? Math.min(0.2, (AJAR - door.life) * 0.4) : 0;
  if (door.minA > 0 && door.latched) {
    door.latched = false;
    door.a = Math.max(door.a, door.minA);
  }
  if (door.life <= 0) detachDoor(car, door);
  else car._doorPose();
}

/** A body of `mass` kg strikes the open leaf at `speed` m/s, or the leaf strikes it. */
export function doorHit(car: Car, door: DoorState, speed: number, mass: number): void {
  if (speed > HARMLESS) car._doorDamage(door, (speed - HARMLESS) * 0.04 * Math.sqrt(mass / PERSON));
}
