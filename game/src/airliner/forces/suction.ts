// suction.ts: how air that rushes out pulls.

import type { Vector3 } from 'three';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';

export function suckAt(
  _a: Airbus,
  _x: number,
  _y: number,
  _z: number,
  out: Vector3,
  _rhoC: number,
  _k: number,
  _fk: number,
): Vector3 {
  return out.set(0, 0, 0);
}

export function suckItem(_a: Airbus, _p: Vector3, _out: Vector3, _it: LooseItem): boolean {
  return false;
}

/** Whether a hole that pulls is near; the height doesn't matter. */
export function nearHole({ cab }: Airbus, x: number, _y: number, z: number, r: number): boolean {
  return cab.holes.some(
    ({ Q, pull, p }) => (Q > 0.05 || pull > 0.01) && Math.abs(p.x - x) < r + 1 && Math.abs(p.z - z) < r + 2,
  );
}
