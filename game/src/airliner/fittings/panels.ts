// panels.ts: the leaves of doors and emergency exits, which can fly off.

import type { Airbus } from '../airliner';
import type { CabinDoor } from '../records';

export function buildDoors(a: Airbus, doors: readonly CabinDoor[]): void {
  a.doorPanels = doors.map((o) => {
    const { pivot: g } = o;
    o.panel = { o, g, home: g.position.clone(), rest: g.quaternion.clone(), gone: false };
    return o.panel;
  });
}
