// movables.ts: bodies that can be pushed, thrown and crushed, and look like the objects that they are made from.

import { uprightBox, yawOf } from '../triangles';
import type { Unit } from './units';

const DENSITY = 150; // kg/m3: things are mostly hollow

export function movables(units: readonly Unit[]): object[] {
  return units
    .filter(({ meshes }) => meshes.length > 0)
    .map(({ object, name, meshes, reg }) => {
      const { c, size, ax } = uprightBox(object, meshes);
      return {
        shape: 'mesh',
        node: name,
        x: c.x,
        y: c.y,
        z: c.z,
        yaw: yawOf(ax),
        L: size.x,
        H: size.y,
        W: size.z,
        mass: reg.mass ?? Math.round(size.x * size.y * size.z * DENSITY),
        dent: reg.dent !== false,
        sound: reg.sound ?? 'metal',
      };
    });
}
