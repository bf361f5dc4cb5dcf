// places.ts: where the player, people and cars start, and where they look. An object's front is its -Z, which modelling
// programs call +Y.

import type { Vector3 } from 'three';
import { CAR_KINDS } from '../format';
import { keyOf } from '../names';
import { frameBox } from '../triangles';
import { choice } from '../values';
import type { Unit } from './units';

/** The last one counts. */
export function spawn(units: readonly Unit[]): object | null {
  const unit = units.at(-1);
  if (!unit) return null;
  const { at, front } = place(unit);
  return { ...at, yaw: Math.atan2(-front.x, -front.z) };
}

export function npcs(units: readonly Unit[]): object[] {
  return units.map((unit) => {
    const { at, front } = place(unit);
    return { ...at, heading: Math.atan2(front.x, front.z), mode: unit.reg.mode ?? 'walk' };
  });
}

export function cars(units: readonly Unit[]): object[] {
  return units.map((unit) => {
    const { at, front } = place(unit);
    const [named] = keyOf(unit.name)
      .toLowerCase()
      .split(/[_\- ]/);
    return {
      kind: unit.reg.kind ?? choice(named, CAR_KINDS, 'sedan'),
      x: at.x,
      z: at.z,
      heading: Math.atan2(front.x, front.z),
      color: unit.reg.color,
    };
  });
}

function place({ object }: Unit): { at: { x: number; y: number; z: number }; front: Vector3 } {
  const { pos, az } = frameBox(object, []);
  return { at: { x: pos.x, y: Math.max(0, pos.y), z: pos.z }, front: az.negate() };
}
