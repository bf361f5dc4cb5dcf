// ports.ts: shapes that several rooms share, each for systems of more than one kind: whoever calls them need not know
// which it is. A shape lists only what somebody calls.

import type { Vector3 } from 'three';
import type { Point, SeatHold } from './world/course';

/** What explosions move or break. `OP`: kPa at d m from the centre, which is only to be read. */
export interface BlastTarget {
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void;
}

/** A machine of the map: windmill, pendulum, train ... */
export interface MachinePort {
  step(h: number): void;
  update(dt: number, eye: Vector3): void;
}

export interface SeatPoint {
  x: number;
  y: number; // seat top
  z: number;
  fx: number;
  fz: number;
  floorY?: number;
  low?: number; // not 0: close to the cabin's floor
  readonly hold?: SeatHold; // kept up to date where there is one
  ride?: boolean; // see Seat
  rail?: boolean;
}

/** The airliner or the maze, as bullets meet them. */
export interface MapHitTarget extends Partial<BlastTarget> {
  /** Whether a point lies outside the hull, where no drone can stay. */
  outside?(p: Vector3): boolean;
  /** Quality of a drone's link at a point, 0..1; 0 breaks it. */
  droneSignal?(p: Vector3): number;
  /** A blow along d. True when it found something. */
  punch?(o: Vector3, d: Vector3, reach: number, bat: boolean): boolean;
  ray(o: Vector3, d: Vector3, maxT: number): { kind: string; t: number } | null;
  shot(hit: { kind: string; t: number }, p: Vector3, dir: Vector3, energy: number): number;
  wallShot(p: Vector3, n: Vector3, dir: Vector3, energy: number): void;
  /** What the drag tool can hold there. */
  dragPick?(o: Vector3, d: Vector3, reach: number): { kind: string; t: number } | null;
  /** Draws it to the target; returns the point that is held. */
  dragPull?(grab: { kind: string; t: number }, target: Vector3, dt: number): Vector3;
  dragRelease?(grab: { kind: string; t: number }): void;
  reset(): void;
}

/** The ground under a body that is pinned to its place, where the ring is drawn. */
export type Pin = Point;
