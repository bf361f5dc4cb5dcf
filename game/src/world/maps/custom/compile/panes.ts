// panes.ts: free-standing panes of glass, which break.

import { yawOf } from '../triangles';
import { leavesOf } from './leaves';
import { lookOf } from './look';
import type { Unit } from './units';

export function panes(units: readonly Unit[]): object[] {
  return leavesOf(units).map(({ unit, box, along, w, h }) => {
    // Half the width back from the centre, so that the pane runs from this corner towards yaw: 2 m
    // wide, centred on x = 5 and along +x, it starts at x = 4.
    const corner = box.c.clone().addScaledVector(along, -w / 2);
    return {
      x: corner.x,
      y: box.c.y - h / 2,
      z: corner.z,
      yaw: yawOf(along),
      w,
      h,
      hold: unit.reg.hold ?? 'lrbt',
      look: lookOf(unit.meshes, unit.name),
    };
  });
}
