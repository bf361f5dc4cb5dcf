// records.ts: an airbag of one car.

import type { BufferGeometry, IUniform, Matrix4, Mesh } from 'three';
import type { DoorState } from '../doors/door-state';
import type { Point3 } from '../shell/frames';
import type { DoorDef } from '../specs/spec';

/** Where a bag grows from, in the car's frame. */
export interface AirbagDef {
  readonly o: Point3;
  readonly B: Matrix4; // its own axes
  readonly geo: BufferGeometry; // shared by all cars of a kind
  readonly front: boolean; // for a blow from ahead
  readonly sg: 1 | -1; // whose side: left, right
  readonly curtain: boolean;
  readonly door: DoorDef | null; // that carries it
}

export interface Airbag extends AirbagDef {
  readonly mesh: Mesh; // unseen until it fires
  readonly def: IUniform<number>; // 0 full .. 1 limp
  t: number; // s since it fired, -1 not yet
  readonly st: DoorState | null;
  _burn: number; // as its fabric shows it
}
