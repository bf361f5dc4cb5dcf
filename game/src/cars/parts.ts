// parts.ts: what a car is made of, as its driving, its damage and its drawing meet it.

import type { Group, Matrix3, Mesh, Quaternion, Vector3 } from 'three';
import type { BloodBody } from '../fx/paint/bodies';
import type { Mover } from '../world/movers';
import type { FallenPart } from './damage/falling';
import type { LampType } from './specs/colours';

/** Lamps stand in a fixed order, the left one first: headlights, tail lights, front and rear indicators. */
export interface Lamp {
  readonly type: LampType;
  readonly x: number; // middle and size, m, undented
  readonly y: number;
  readonly z: number;
  readonly sx: number;
  readonly sy: number;
  readonly sz: number;
  readonly seq: boolean; // its light runs outwards
  readonly c: Vector3; // the middle
  broken: boolean;
}

/** Each of the 8 lamps: what it emits and how much, how bright its lens is, and how far its light has run. */
export interface LampUniforms {
  readonly uL: { readonly value: number[] };
  readonly uLB: { readonly value: number[] };
  readonly uLC: { readonly value: Vector3[] };
  readonly uSeq: { readonly value: number[] }; // 0 from its inner end .. 1; 2: all of it
}

export interface Wheel {
  readonly x: number; // hub at rest, m
  readonly z: number;
  readonly pivot: Group; // at the hub: steers and leans
  readonly spin: Mesh; // rolls in it
  readonly front: boolean;
  blood: BloodBody | null;
  wet: number; // of blood
  last: Vector3 | null; // last print
  sl: number; // m that it has printed
  joltT: number; // s of world time: its weight shakes the car no sooner
}

/** A stretch of the cabin with a blood layer of its own. */
export interface CabinSlice {
  readonly mesh: Mesh;
  readonly z0: number;
  readonly z1: number;
  readonly blood: BloodBody | null;
  readonly mv: PlacedMover | null;
}

/** A collider that is fixed to the car's frame. */
export type PlacedMover = Mover & { readonly lc: Vector3; readonly lq: Quaternion };

export type BumperMover = Mover & { readonly sg: 1 | -1; readonly part: BumperPart };

export interface BumperPart {
  readonly mesh: Mesh;
  hp: number; // 1 whole
  hinge: number; // the end that still holds: 1 left, -1 right; 0 both
  droop: number; // rad
  deb: FallenPart | null; // it has fallen off
  blood: BloodBody | null;
}

export interface WheelDamage {
  toe: number; // rad
  camber: number;
  flat: number; // 0..1: 1 runs on its rim
  leak: number; // 0..1
  wear: number; // 1 and more: worn out
}

export interface CarDamage {
  engine: number; // 1 whole .. 0 dead
  crackT: number;
  readonly w: readonly WheelDamage[];
}

/** One wheel on its spring. */
export interface Suspension {
  c: number; // m, compressed: -0.1 hangs, 0.12 at the stop
  g: number; // m, the ground under it
  rel: number; // m, its lowest point over `pos.y`
  was: number; // the same before the substep
  ground: boolean; // it stands
}

/** A car that rolls over: a rigid body. */
export interface Tumble {
  readonly Q: Quaternion;
  readonly C: Vector3; // centre of mass, m
  readonly V: Vector3; // m/s
  readonly w: Vector3; // rad/s, world
  readonly Iw: Matrix3; // inverse inertia in the world, 1/(kg m2)
  rest: number; // s nearly still
  sleep: boolean;
  hitT: number; // s of world time: no ground damage before
  scrapeT: number; // nor a scraping sound
}

/** Where a crane holds a car. */
export interface Hoist {
  readonly pos: Vector3;
  heading: number;
  pitch: number;
  roll: number;
  readonly vel: Vector3;
  yawRate: number;
}

/** What a driver asks for. */
export interface Controls {
  throttle: number; // only the sign counts: ahead, coasting, backwards
  steer: number; // -1..1, left is positive
  brake: boolean; // handbrake
}
