// kinds.ts: everything that is thrown: its measures, and the record of one such thing that lies or flies about.

import type { Matrix4, Object3D, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Particle, SkinBone } from '../../body/shape/body-def';
import type { Car } from '../../cars/car';
import type { Panel } from '../../doors/records';
import type { ExplodeOpts } from '../../game';
import type { ContainerBody } from '../../rigs/containers/body';
import type { ThrowableModel } from './models/throwable-model';

export type ThrownKind = 'frag' | 'rock' | 'flash' | 'molotov' | 'axe' | 'c4' | 'chip' | 'gl40';

/** How it lies: on its side, its long axis up in the model; or on its face, which is down there. A ball rolls. */
export type Lying = 'ball' | 'long' | 'flat';

export interface KindSpec {
  r: number; // m, for contacts
  lies: Lying;
  density: number; // x water
  mass: number; // kg
  sticks?: boolean; // to what it touches
}

export const KINDS: Readonly<Record<ThrownKind, KindSpec>> = {
  frag: { r: 0.032, lies: 'ball', density: 2.9, mass: 0.4 },
  rock: { r: 0.024, lies: 'flat', density: 2.6, mass: 0.5 },
  flash: { r: 0.0205, lies: 'long', density: 1.8, mass: 0.35 },
  molotov: { r: 0.036, lies: 'long', density: 0.8, mass: 0.7 },
  axe: { r: 0.03, lies: 'long', density: 1.6, mass: 0.9 },
  c4: { r: 0.026, lies: 'flat', density: 1.6, mass: 0.6, sticks: true },
  chip: { r: 0.008, lies: 'flat', density: 1.9, mass: 0.02, sticks: true },
  gl40: { r: 0.02, lies: 'long', density: 1.9, mass: 0.23 }, // unexploded 40 mm grenades
};

/** What a thing sticks to, and its place there. The world itself never moves. */
export type StuckRecord =
  | { to: 'world' }
  | { to: 'body'; c: Creature; bone: SkinBone; local: Matrix4 }
  | { to: 'car'; car: Car; leaf: Matrix4 | null; local: Matrix4 } // `leaf`: of the door that takes it along
  | { to: 'door'; door: Panel; cell: number; local: Matrix4 } // the cell of its sheet, -1 without one
  | { to: 'container'; box: ContainerBody; local: Matrix4 }
  | { to: 'machine'; drawn: Object3D; local: Matrix4 };

export interface LiveThrowable {
  readonly kind: ThrownKind;
  readonly mesh: ThrowableModel;
  readonly p: Vector3; // m, the model's own position
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s about the world's axes
  readonly r: number; // m
  fuse: number; // s of world time; Infinity for none
  idle: number; // s nearly still
  ground: boolean; // rests on a floor in this frame
  skipCar: Car | null; // out of which it was thrown
  inert: boolean; // dropped with its pin in, or unlit
  readonly custom: ExplodeOpts | null; // the player's own grenade, as it was when thrown
  readonly glType: string; // round of a 40 mm grenade
  stuck: StuckRecord | null;
  stuckT: number; // s
  wet: boolean;
  wetT: number; // s in the water
  blinkT: number; // s, clock of its light

  // A bottle: how hard and where it has struck in this frame
  hit: number; // m/s
  readonly hitN: Vector3;
  hitC: Creature | null;
  hitI: Particle;

  // An axe: whom it has struck with anything but its edge
  bluntC: Creature | null;
  bluntT: number; // s of game time

  // Others' marks
  link?: boolean; // the player's link runs through this chip
  bombSite?: boolean; // has come to rest on the bomb site
}

export interface SpawnOptions {
  inert?: boolean;
  custom?: ExplodeOpts | null;
  glType?: string;
}
