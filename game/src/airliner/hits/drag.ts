// drag.ts: sticks, levers and loose things in the hand of the drag tool.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';
import type { PlaneGrab } from '../records';

export function dragPick(_a: Airbus, _o: Vector3, _d: Vector3, _reach: number): PlaneGrab | null {
  return null;
}

/** Returns the point that is held. */
export function dragPull(_a: Airbus, _g: PlaneGrab, target: Vector3, _dt: number): Vector3 {
  return target;
}

export function dragRelease(_g: PlaneGrab): void {}
