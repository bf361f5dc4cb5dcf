// ports.ts: what callers may ask of systems that are not built yet. The hub keeps each of them as an
// optional field, so a call is written `game.doors?.raycast(...)` and stays silent until the system
// arrives. When a class is written, its port goes and the hub's field takes the class.
//
// `...Port` is a system that is missing as a whole, `...ToCome` what a built one lacks. They stand in the order
// of the hub's fields, see game.ts. A port lists only what somebody calls: add a line when you need one.

import type { PerspectiveCamera, Vector3 } from 'three';
import type { Human } from './body/human/human';
import type { Input } from './core/input';
import type { Player } from './player/player';
import type { Point, SeatHold } from './world/course';

// ---- what many of them share

export interface Clearable {
  clear(): void;
}

export interface UpdatePort {
  update(dt: number): void;
}

export interface StepPort {
  step(h: number): void;
}

/** What explosions move or break. `OP`: kPa at d m from the centre, which is only to be read. */
export interface BlastTarget {
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void;
}

/** What the HUD shows of a tool, each where the tool has it. */
export interface ToolReadout {
  readonly label?: string; // ready-made: fuel, length, speed
  readonly what?: string; // payload
  readonly charge?: number; // 0..1, of a blow; 0 while none is charged
  readonly busy?: boolean; // reloads
  readonly loaded?: boolean;
  readonly type?: string; // of the loaded round
}

/** A tool in the player's hand: `active` is true only while it is held and the player is free to use it. */
export interface ToolPort extends ToolReadout {
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean, tool: string): void;
  clear?(): void;
  readonly firing?: boolean;
  readonly reloading?: boolean;
}

/** What is drawn in the player's hands. `held` is the tool's id, "none" while the hands are busy. */
export interface HeldPort extends Clearable {
  readonly visible: boolean;
  updateView(
    dt: number,
    held: string,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    camera: PerspectiveCamera,
  ): void;
}

// ---- what the player holds

export interface ModMeleePort extends HeldPort {
  update(dt: number, input: Input, camera: PerspectiveCamera, tool: string, free: boolean): void;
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

/** The player's imported avatars. */
export interface AvatarLibraryPort {
  readonly list: readonly AvatarEntry[]; // newest first
  /** One that is marked for the role, or null for the game's own body. */
  pickFor(role: string): AvatarEntry | null;
  find(id: string): AvatarEntry | null;
  apply(h: Human, avatar: AvatarEntry): void;
}

export interface AvatarEntry {
  readonly id: string;
  readonly name: string; // of its file
}

/** The effect of the day. */
export interface DailyPort extends UpdatePort {
  readonly on: boolean;
  readonly fx: { readonly id: string } | null; // null: the date isn't known yet
  readonly val: number | null; // which the player chose
  readonly numRange: readonly [number, number] | null; // null: it takes no number
  /** Both return the key of a text. */
  setOn(on: boolean): DailyAnswer;
  setValue(value: number): DailyAnswer;
}

export interface DailyAnswer {
  key: string;
  error: boolean;
}

// ---- what a body carries

/** The ground under a body that is pinned to its place, where the ring is drawn. */
export type Pin = Point;

/** An imported avatar's skin on a body. */
export interface AvatarSkinPort {
  sync(dt: number): void;
  dispose(): void;
  onCut(cut: number, plane: { p: Vector3; n: Vector3 }): void;
}
