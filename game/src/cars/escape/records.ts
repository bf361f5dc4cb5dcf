// records.ts: how far somebody has come who gets out of a wreck.

import type { Human } from '../../body/human/human';
import type { Point } from '../../world/course';
import type { Rider } from '../aboard/records';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { CarSeat } from '../specs/spec';

export interface EscapeState {
  readonly car: Car;
  t: number; // s since it got clear
  act: EscapeAction | null;
  fails: number;
  panic: number; // 0..1
  last: string; // key of its last choice
  readonly tries: Map<string, number>; // by key
  delay: number; // s until it decides again
  mode: 'seat' | 'move' | 'step' | 'rise' | 'flip' | 'out';
  script: Human['script']; // its own, given back at the end
  readonly arm: [Point | null, Point | null]; // what the left and the right hand reach for
  lean: number; // towards the car's left
  look: Point | null;
  rest: number; // s
  restored: boolean; // it has its own script again
  mv: CrawlRecord | null;
  sw: TurnRecord | null;
  rs: RiseRecord | null;
}

/** What it tries now. */
export interface EscapeAction {
  k: 'door' | 'win' | 'seat';
  st: DoorState | null;
  i: number; // window
  sl: CarSeat | null;
  key: string;
  w: number; // weight that it was chosen by
  t: number; // s
  T: number;
  hit: number; // s until the next blow
  tried: boolean; // has pulled the handle
  u: number; // where it strikes the window, shares of width and height
  v: number;
  per: number; // s between blows
  n: number; // the last one
}

/** On its way through the cabin, or out of it. */
export interface CrawlRecord {
  pts: Point[]; // in the car's frame
  lead: Point | null; // towards the exit
  cutWin: number; // the window that it climbs through, -1 none
  T: number; // s
  t: number;
  cut: boolean; // broken glass has cut it
  ex: DoorState | number | CarSeat; // door, window or seat
}

/** Turns on the seat towards an open door. */
export interface TurnRecord {
  st: DoorState;
  R: Rider;
  t: number; // s
  T: number;
  x0: number;
  z0: number;
  x1: number;
  z1: number;
  dy: number; // m, of its root over the seat
}

/** Gets up from the door sill. */
export interface RiseRecord {
  st: DoorState;
  t: number; // s
  T: number;
}

/** A passenger of the bus on the way out. */
export interface BusExitRecord {
  pickT: number; // s until it chooses again
  ex: BusExit | null;
  job: 'rel' | 'push' | 'smash' | null; // pulls the valve, pushes the leaves, uses the hammer
  t: number; // s
  T: number;
  wait: number; // s that it has stood at its exit
  hitT: number; // s until the next blow
  patience: number; // s
  prev: Human['script'];
}

export type BusExit =
  | { readonly k: 'door'; readonly dk: 0 | 1; readonly key: string }
  | { readonly k: 'win'; readonly i: number; readonly key: string };
