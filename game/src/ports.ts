// ports.ts: what callers may ask of systems that are not built yet. The hub keeps each of them as an
// optional field, so a call is written `game.doors?.raycast(...)` and stays silent until the system
// arrives. When a class is written, its port goes and the hub's field takes the class.
//
// `...Port` is a system that is missing as a whole, `...ToCome` what a built one lacks. They stand in the order
// of the hub's fields, see game.ts. A port lists only what somebody calls: add a line when you need one.

import type { Vector3 } from 'three';
import type { Point, SeatHold } from './world/course';

// ---- what many of them share

/** What explosions move or break. `OP`: kPa at d m from the centre, which is only to be read. */
export interface BlastTarget {
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void;
}

// ---- map objects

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

// ---- late systems and menus

// ---- what a body carries

/** The ground under a body that is pinned to its place, where the ring is drawn. */
export type Pin = Point;
