// scenery.ts: the world outside, as the flight has turned and moved it, and the sun.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';

/** `eye`: where the camera is. */
export function scenery(a: Airbus, eye: Vector3): void {
  a.spec.sky.mesh.position.copy(eye);
}

/** Ground and clouds pass below. */
export function drift(_a: Airbus, _sdt: number): void {}

/** Fills `st`, which the screens show. */
export function tellScreens(_a: Airbus): void {}
