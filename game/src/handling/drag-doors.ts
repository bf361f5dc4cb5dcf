// drag-doors.ts: the wand takes hold of door leaves, of what is left of them, and of the doors of cars.

import { Vector3 } from 'three';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import type { DoorPiece } from '../doors/records';
import type { Game } from '../game';

interface Hold {
  readonly lp: Vector3; // where it is held: on the panel, or on the shut door in the car's frame
  dist: number; // m from the eye
}

export interface PanelGrab extends Hold {
  readonly d: DoorPiece;
  readonly car?: undefined;
}

export interface CarDoorGrab extends Hold {
  readonly car: Car;
  readonly st: DoorState;
  readonly d?: undefined;
}

export type DoorGrab = PanelGrab | CarDoorGrab;

const ARM = 4; // m to a car's door
export const TORN_OFF = 8; // m from the hand to where it should be: more than the wheel reaches
const SHOVE = { steel: 160, other: 60 }; // N s

const held = new Vector3();

/** The nearest that nothing holds fast. */
export function pickDoor(game: Game, eye: Vector3, ahead: Vector3, reach: number): DoorGrab | null {
  const hit = game.doors?.raycast(eye, ahead, reach);
  if (hit && !hit.door.fixed) return { d: hit.door, lp: hit.lp.clone(), dist: hit.t };
  return pickCarDoor(game, eye, ahead, Math.min(ARM, reach));
}

function pickCarDoor({ cars }: Game, eye: Vector3, ahead: Vector3, reach: number): CarDoorGrab | null {
  let grab: CarDoorGrab | null = null;
  for (const car of cars) {
    const hit = car.doorPick(eye, ahead, grab?.dist ?? reach);
    if (hit) grab = { car, st: hit.st, lp: hit.lp, dist: hit.t };
  }
  return grab;
}

/** Draws what is held towards `target`, a panel with up to `power` N. Returns where the hand is now. */
export function pullDoor(
  { doors }: Game,
  grab: DoorGrab,
  target: Vector3,
  dt: number,
  power: number,
): Vector3 {
  if (grab.d) return doors?.pull(grab.d, grab.lp, target, dt, power) ?? target;
  const { car, st, lp } = grab;
  if (handOn(grab).distanceTo(target) < TORN_OFF) car.dragDoor(st, lp, target, dt);
  return handOn(grab);
}

const handOn = ({ car, st, lp }: CarDoorGrab): Vector3 =>
  held.copy(lp).applyMatrix4(st.M).applyMatrix4(car.mat);

/** Torn off, it is another piece; a car's door then lies about. Or its car has gone, and the hand `at` with it. */
export const isLost = (grab: DoorGrab, at: Vector3, target: Vector3): boolean =>
  grab.d ? grab.d.removed : grab.st.off !== null || at.distanceTo(target) >= TORN_OFF;

/** Away from the player, at the point that is held. */
export function shoveDoor({ doors }: Game, { d }: PanelGrab, at: Vector3, ahead: Vector3): void {
  const J = d.kind === 'steel' ? SHOVE.steel : SHOVE.other;
  doors?.impulse(d, at.x, at.y, at.z, J * ahead.x, J * ahead.y, J * ahead.z);
}
