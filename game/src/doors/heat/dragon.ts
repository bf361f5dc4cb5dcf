// dragon.ts: pellets of burning magnesium on doors and panes.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Doors } from '../doors';
import type { DoorHit } from '../records';
import { GLASS } from '../sheet/materials';

const FRESH = 300; // m/s: slower ones have flown far, and burnt much of themselves
const OFF = 0.01; // m

const lp = new Vector3();
const ln = new Vector3();
const wn = new Vector3();

export function dragon(D: Doors, hit: DoorHit, p: Vector3, dir: Vector3, speed: number): void {
  const { door: e, mat } = hit;
  if (e.removed) return;
  // Falls with speed between fixed ends: 300 m/s and more give 1, 150 give 0.5, and below 75 it
  // stays at 0.25. A pane thus takes 0.35 to 1.4 of heat from a pellet.
  const k = clamp(speed / FRESH, 0.25, 1);
  lp.copy(hit.lp);
  ln.copy(hit.ln);
  // `throwSparks` reads this one from the module, not from its arguments, so it has to be filled
  // before that call.
  wn.copy(hit.wn);
  if (e.window || e.kind === 'carglass' || mat === GLASS) {
    const laminated = e.door?.attach?.glass?.[0] === e.door;
    D.heatGlass(e, lp.x, lp.y, 1.4 * k, { laminated });
    return;
  }
  throwSparks(D, p, dir);
  if (e.kind === 'steel') {
    // Melting heat adds up without the cap that a fire has: at k = 1 the fifth pellet on a fresh
    // spot passes 4.5 and opens a hole.
    D.heatSteel(e, lp.x, lp.y, k, true);
    D.scorch(e, lp, ln, 0.05);
  } else if (e.sheet.bodyKind !== 'wood') D.scorch(e, lp, ln, 0.06);
  else {
    // At k = 1, 14 pellets on one spot bring 2.52 by themselves, just over the 2.5 at which wood
    // catches.
    D.burnWood(e, lp, ln, 0.18 * k);
    const on = { host: e, hostKind: 'door', lp, ln, cell: -1, r: 0.08 } as const;
    const { x, y, z } = wn;
    D.game.fire.addPatch(p.x + OFF * x, p.y + OFF * y, p.z + OFF * z, x, y, z, 0.5 * k, on);
  }
}

function throwSparks({ game: { fire } }: Doors, { x, y, z }: Vector3, dir: Vector3): void {
  for (let n = 0; n < 3; n++) {
    fire.flames.spawn(
      x,
      y,
      z,
      1.5 * wn.x - 0.5 * dir.x + uniform(-1, 1),
      1.5 * wn.y + uniform(0, 1.5),
      1.5 * wn.z - 0.5 * dir.z + uniform(-1, 1),
      uniform(0.012, 0.024),
      0,
      uniform(0.12, 0.27),
      1.6,
    );
  }
}
