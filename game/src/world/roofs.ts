// roofs.ts: the tops of vehicles. For wheels, drops and whoever walks past they are no ground; for somebody who has come to
// lie on one they are, or his muscles would draw him down to the street, through the roof.

import { Vector3 } from 'three';
import type { Mover, Movers } from './movers';

const LADEN = 120; // substeps for which a roof remembers whom it carried: a runner's feet leave it
const STEP_UP = 0.05; // m that the feet may be below it
const STEEP = 0.7; // least height of a face's normal that one can stand on

/** Somebody lies or stands on it. All other tops of that vehicle are ground to him, too: its bonnet before the windscreen. */
export function bear({ solid, solids }: Movers, { owner, laden }: Mover): void {
  if (laden > LADEN / 2) return;
  for (let n = 0; n < solids; n++) if (solid[n].roof && solid[n].owner === owner) solid[n].laden = LADEN;
}

const up = new Vector3(); // in the mover's axes
const foot = new Vector3(); // the place at the height of its middle

/** The ground at (x, z) as seen from `fromY`: the highest roof that carries somebody, if it lies above g. */
export function roofAt({ roofs, ladens }: Movers, x: number, z: number, fromY: number, g: number): number {
  for (let n = 0; n < ladens; n++) {
    const roof = roofs[n];
    const dx = x - roof.pos.x;
    const dz = z - roof.pos.z;
    if (dx * dx + dz * dz > roof.rad * roof.rad) continue;
    const top = roof.pos.y + topOver(roof, dx, dz);
    if (top > g && top <= fromY + STEP_UP) g = top;
  }
  return g;
}

/** m over its middle, where a line straight up leaves the box; NaN beside it, and where that face is too steep. */
function topOver({ half, inv }: Mover, dx: number, dz: number): number {
  up.set(0, 1, 0).applyQuaternion(inv);
  foot.set(dx, 0, dz).applyQuaternion(inv);
  let enters = Number.NEGATIVE_INFINITY;
  let leaves = Number.POSITIVE_INFINITY;
  let flat = 0;
  for (let axis = 0; axis < 3; axis++) {
    const way = up.getComponent(axis);
    const from = foot.getComponent(axis);
    const h = half.getComponent(axis);
    const rises = Math.abs(way);
    if (rises < 1e-6) {
      if (Math.abs(from) > h) return Number.NaN;
      continue;
    }
    const middle = -from / way;
    enters = Math.max(enters, middle - h / rises);
    if (middle + h / rises >= leaves) continue;
    leaves = middle + h / rises;
    flat = rises;
  }
  return enters < leaves && flat > STEEP ? leaves : Number.NaN;
}
