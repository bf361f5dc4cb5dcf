// leaves.ts: upright sheets, as doors and panes are.

import type { Vector3 } from 'three';
import { type FrameBox, uprightBox } from '../triangles';
import type { Unit } from './units';

const DOORWAY = { edge: 0.25, depth: 0.3 }; // m beside a door, where it swings open, and before and behind it

export interface Leaf {
  unit: Unit;
  box: FrameBox;
  along: Vector3; // its width
  w: number;
  h: number;
}

/** Of all that have a shape. */
export function leavesOf(units: readonly Unit[]): Leaf[] {
  return units
    .filter(({ meshes }) => meshes.length > 0)
    .map((unit) => {
      const box = uprightBox(unit.object, unit.meshes);
      const { size, ax, az } = box;
      return { unit, box, along: size.x >= size.z ? ax : az, w: Math.max(size.x, size.z), h: size.y };
    });
}

/** Whether a place is where a door shuts or opens. */
export const isByDoor = (doors: readonly Leaf[], x: number, z: number): boolean =>
  doors.some(({ box: { c }, along, w }) => {
    const [dx, dz] = [x - c.x, z - c.z];
    const [onward, aside] = [dx * along.x + dz * along.z, dx * along.z - dz * along.x];
    return Math.abs(onward) < w / 2 + DOORWAY.edge && Math.abs(aside) < DOORWAY.depth;
  });
