// records.ts: how far somebody has come who gets out of a wreck.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { PullOut, Rider } from '../aboard/records';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { CarSeat } from '../specs/spec';

/** Where somebody wants to go through, or to. */
export type Exit =
  | { readonly k: 'door'; readonly st: DoorState }
  | { readonly k: 'win'; readonly i: number }
  | { readonly k: 'seat'; readonly sl: CarSeat };

/** Down from a saddle: to the left for 1, `z` m ahead of the vehicle's middle. Only with a hand from others. */
export interface OffSaddle {
  readonly k: 'saddle';
  readonly sg: 1 | -1;
  readonly z: number;
}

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
  restored: boolean; // it has it again
  readonly arm: readonly [Reach, Reach]; // left and right
  lean: number; // towards the car's left
  readonly look: Reach;
  rest: number; // s
  sl: CarSeat | null; // the seat that `ways` belong to
  ways: readonly DoorState[]; // doors that it would leave by
  readonly pull: PullOut; // its own climbing
  mv: CrawlRecord | null;
  sw: TurnRecord | null;
  rs: RiseRecord | null;
}

/** A point of the world that a hand or the eyes are on, while `on`. */
export interface Reach {
  on: boolean;
  readonly at: Vector3;
}

/** What it tries now. */
export interface EscapeAction {
  readonly exit: Exit;
  readonly key: string;
  t: number; // s
  readonly T: number;
  hit: number; // s until the next blow
  rises: number; // s that it has tried to get its hands there
  tried: boolean; // has pulled the handle
  readonly u: number; // where it strikes the window, shares of width and height
  readonly v: number;
  readonly per: number; // s between blows
  n: number; // the last one
}

/** On its way through the cabin, or out of it. */
export interface CrawlRecord {
  readonly path: CrawlPath;
  readonly exit: Exit | OffSaddle;
  readonly T: number; // s
  t: number; // of that: it stands still while the body is stuck
  age: number; // s since it began
  held?: number; // s that a leg has been caught
  stuck?: number; // s without getting on
  readonly cutWin: number; // the window that it climbs through, -1 none
  cut: boolean; // broken glass has cut it
}

/** Where a body is at a point of its way, in the car's frame. */
export interface Stop {
  at: number; // share of the whole way, 0..1
  readonly pelvis: Vector3;
  readonly chest: Vector3;
  readonly feet: Vector3 | null; // null: they follow by themselves
}

export interface CrawlPath {
  readonly stops: readonly Stop[];
  readonly long: number; // m
  readonly way: Vector3; // through the opening, in the car's frame; zero to a seat
  readonly plane: number; // m along `way`, from where a body is outside
  readonly clear: number; // share of the way, beyond which nobody goes with a leg still inside
  readonly wall?: boolean; // out of a wall: it drops to the ground as soon as it is free
  readonly past: number; // m along the car, from where it lies on bonnet or boot
}

/** Turns on the seat towards an open door. */
export interface TurnRecord {
  readonly st: DoorState;
  readonly R: Rider;
  t: number; // s
  readonly T: number;
  readonly x0: number;
  readonly z0: number;
  readonly x1: number;
  readonly z1: number;
  readonly dy: number; // m, of its root over the seat
}

/** Gets up from the door sill. */
export interface RiseRecord {
  t: number; // s
  readonly T: number;
  readonly p0: Vector3; // pelvis
  readonly p1: Vector3;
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
  readonly patience: number; // s
  prev: Human['script'];
}

export type BusExit =
  | { readonly k: 'door'; readonly dk: 0 | 1; readonly key: string }
  | { readonly k: 'win'; readonly i: number; readonly key: string };
