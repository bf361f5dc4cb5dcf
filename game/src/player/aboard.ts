// aboard.ts: the player where something else carries the body: a seat, a driver's seat, the crane's cab.
// Only the head turns.

import { Vector3 } from 'three';
import type { Car } from '../cars/car';
import type { Input } from '../core/input';
import { clamp } from '../core/maths';
import { S } from '../core/settings';
import type { Crane } from '../rigs/crane/crane';
import type { Seat } from '../world/course';
import type { Player } from './player';

const SEATED_EYE = 0.74; // m above the seat's surface, where the seat says nothing
const BEHIND = 0.06; // m from the seat's middle to the sitter's axis

const eye = new Vector3();

export function crane(P: Player, crane: Crane, input: Input): void {
  look(P, input, -1.45, 1.1);
  P.position.copy(crane.seatWorld(eye));
  P.position.y -= S.player.eyeHeight;
  rest(P);
}

export function seated(P: Player, seat: Seat, dt: number, input: Input): void {
  look(P, input, -1.3, 1.3);
  P.crouch = 0;
  P.peekK = 0;
  // The eye comes to lie exactly its own height above the seat.
  const feet = seat.y + (seat.eye ?? SEATED_EYE) - S.player.eyeHeight * S.debug.playerSize;
  P.position.set(seat.x - seat.fx * BEHIND, feet, seat.z - seat.fz * BEHIND);
  rest(P);
  P.syncCamera(dt);
}

export function driving(P: Player, vehicle: Car, input: Input): void {
  if (input.mouse.dx || input.mouse.dy) P._idleLook = 0;
  if (vehicle.fp) look(P, input, -1.2, 1.1);
  else look(P, input, -0.9, 0.5);
  P.peekK = 0;
  P.position.copy(vehicle.pos);
  rest(P);
}

function look(P: Player, { mouse }: Input, low: number, high: number): void {
  P.yaw -= mouse.dx * S.player.sensitivity;
  P.pitch = clamp(P.pitch - mouse.dy * S.player.sensitivity, low, high);
}

function rest(P: Player): void {
  P.velocity.set(0, 0, 0);
  P.speed2D = P.stride = 0;
  P.sprinting = false; // or what is held would stay at the hip, as while running
  P._sprintT = P.sprintK = 0;
  P.onGround = true;
  P.eyeCap = Number.POSITIVE_INFINITY;
  P._prevHead = null;
  P._eyeY = null;
  P.letGo(); // or a ladder held before would take the player back afterwards
}
