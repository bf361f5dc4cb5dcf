// door-state.ts: how one door of one car stands.

import type { Matrix4, Mesh, Quaternion, Vector3 } from 'three';
import type { InteractEntry, InteractPoint } from '../../player/interact';
import type { Mover } from '../../world/movers';
import type { DoorDef } from '../specs/spec';

export interface DoorState {
  readonly d: DoorDef;
  a: number; // rad, 0 shut
  was: number; // the same before the last substep, for the picture
  om: number; // rad/s
  target: number | null; // rad that it is driven to
  push: number; // N, of whoever opened or shut it last
  latched: boolean;
  life: number; // hinges: 1 whole, 0 off
  minA: number; // rad: a bent door doesn't shut
  sag: number; // rad
  off: LooseDoor | null;
  jam: boolean;
  crush: number; // m
  readonly k: 1 | -1; // turns `a` into a rotation about +Y
  readonly I3: number; // m2, inertia about the hinge for each kg
  readonly M: Matrix4; // from the shut door to where it is, in the car's frame
  readonly M2: Matrix4 | null; // of a gull wing's piece of roof
  readonly hp: Vector3; // outer handle or, without one, the leaf's middle; world
  entry: InteractPoint | null;
  hl: Mesh | null; // marks the handle
  grab: boolean;
  grabT: number; // s of world time
  readonly mv: Mover; // its collider while it isn't shut
  rattleT: number; // s of world time
  bangT: number;
  drawn: boolean; // as it stands
}

/** A door that was torn off: the middle of its box, in the world. */
export interface LooseDoor {
  readonly pos: Vector3;
  readonly q: Quaternion;
  readonly pos0: Vector3; // both before the last substep
  readonly q0: Quaternion;
  readonly v: Vector3;
  readonly w: Vector3;
  rest: number; // s nearly still
}

/** Where a ray meets a leaf. */
export interface DoorPick {
  readonly st: DoorState;
  readonly t: number; // m
  readonly lp: Vector3; // on the shut door, in the car's frame
}

/** A button or an inner door handle, used by who sits or stands in the car. */
export interface CarButton extends InteractEntry {
  readonly local: Vector3; // in the car's frame
  readonly hl: Mesh; // marks it
  readonly st?: DoorState; // the door whose handle it is
  off?(): boolean; // it can't be used now
}
