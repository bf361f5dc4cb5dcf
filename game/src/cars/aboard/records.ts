// records.ts: people in a car, and what pulls them about in it.

import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import type { SeatPoint } from '../../ports';
import type { Point, Seat } from '../../world/course';
import type { Car } from '../car';
import type { CarSeat } from '../specs/spec';
import type { Upholstery } from './upholstery';

/** Where a seat of a car is now. Whoever sits there holds this very record, and so sees it move. */
export type WorldSeat = Seat & SeatPoint;

/** Somebody's seat in a car. */
export interface Ride {
  readonly car: Car;
  readonly sl: CarSeat;
  readonly ws: WorldSeat;
}

/** Somebody in a seat, as the car keeps them. */
export interface Rider {
  readonly c: Human;
  readonly sl: CarSeat;
  readonly ws: WorldSeat;
  want: HumanState | null; // asked for while the door was not open yet
  swing: DoorSwing | null; // turns towards an open door
  readonly lies: Upholstery; // what holds a slumped body
  react?: number; // s of world time, when it gets up in a bus in danger
}

/** Where the seat holds somebody who turns to get out, in the car's frame. */
export interface DoorSwing {
  sg: 1 | -1; // side of the door
  x: number; // pelvis
  z: number;
  cx: number; // chest
  cz: number;
}

/** Pulls a body along the cabin and out of it, towards a point of the world. */
export interface PullOut {
  x: number; // pelvis
  y: number;
  z: number;
  kp?: number; // stiffness, 90
  f?: number; // N, most of it; 700
  cx?: number; // m, from the pelvis' point to the chest's
  cz?: number;
  cy?: number; // and how far above it; 0.25
  legs?: Point | null; // where the feet go
  carries?: number; // x how firmly: 1 by itself, more when somebody holds them
  window?: number; // through which it goes
  release?: boolean; // the car may let go of who is outside
  self?: boolean; // its own climbing
  until?: number; // s of the body's time, when nobody has pulled any more
}
