// sounds.ts: what is heard of a car's doors.

import { clamp01 } from '../../core/maths';
import type { Car } from '../car';
import type { DoorState } from './door-state';

const RATTLES_EVERY = 0.5; // s
const BANGS_EVERY = 0.2;

/** Somebody pulls at a door that doesn't give. */
export function jamRattle({ game }: Car, door: DoorState): void {
  if (game.simTime - door.rattleT < RATTLES_EVERY) return;
  door.rattleT = game.simTime;
  game.audio.door('latch', door.hp, 'car', 0.25);
  game.audio.clank(0.25, door.hp);
}

/** It swings against its stop, at `w` rad/s. */
export function doorBang({ game }: Car, door: DoorState, w: number): void {
  if (game.simTime - door.bangT < BANGS_EVERY) return;
  door.bangT = game.simTime;
  game.audio.door('slam', door.hp, 'car', Math.min(1, w / 6));
}

const HEALTHY = 0.06; // of a car's charring: from there on its wiring burns away

/** A warning that a door stands open; of an electric car only to who drives so. On every substep. */
export function chime(car: Car, open: boolean): void {
  const { spec, game, char } = car;
  if (!spec.car) return;
  const on =
    open && (!spec.ev || (car.driver !== null && (Math.abs(car.speed) > 0.4 || car.ctl.throttle !== 0)));
  if (!on && !car._chimes) return;
  car._chimes = on;
  const sound = spec.ev ? ELECTRIC : PLAIN;
  sound.q = char < HEALTHY ? 1 : clamp01(1 - (char - HEALTHY) / 0.4);
  game.audio.carBell(car, on, car.pos, sound);
}

const PLAIN = { q: 1 };
const ELECTRIC = { k: 'ele_door_bell', gain: 0.5, q: 1 };
