// breach.ts: opens the hull.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { dropHanging } from '../../handling/hanging';
import type { Airbus } from '../airliner';
import type { CabinDoor, Opening, Pane } from '../records';

const INSIDE = 0.05; // m from the outer skin
const BURST = 6; // m/s
const PANEL = 0.012; // m2/kg, drag of a door that flies off

/** `v`: m/s with which a door flies off; panes burst straight out. */
export function breach(a: Airbus, o: Opening, area: number, v = o.n.clone().multiplyScalar(BURST)): void {
  // An opening adds one hole at most; a second entry would count its area twice in the cabin's
  // leak.
  if (o.broken) return;
  o.broken = true;
  a.game.world.hideBox(o.bi);
  dropHanging(a.game, o.box0, v);
  // From the centre on the inner face outwards, to 0.05 m short of the outer skin: a wall of 0.2 m
  // gives 0.15 m.
  const p = o.pc.clone().addScaledVector(o.n, Math.abs(o.outer - o.inner) - INSIDE);
  // The last four are just starting values: draw in cabin.ts sets them anew in every frame.
  a.cab.holes.push({ o, p, n: o.n, area, uH: FRACTION, Q: FRACTION, pull: FRACTION, r0: 1 });
  if (o.kind === 'win' || o.kind === 'ws') shatter(a, o, p);
}

function shatter(a: Airbus, o: Pane, p: Vector3): void {
  const { audio } = a.game;
  if (o.kind === 'win') a._paneSync();
  else o.node.visible = false;
  a._clearCracks(o);
  for (let n = o.kind === 'ws' ? 60 : 24; n > 0; n--) {
    const out = uniform(3, 9);
    // The splinters are swept aft at 10 to 40 m/s while they leave along the normal at 3 to 9.
    const [vx, vy, vz] = [uniform(-40, -10) + o.n.x * out, uniform(-1.5, 1.5), o.n.z * out];
    a.mist.spawn(p.x, p.y + uniform(-0.1, 0.1), p.z, vx, vy, vz, 0.15, 0.6, 0.8, 1);
  }
  audio.impact('glass', p);
  audio.glassCrack(p, 0.9);
}

export function blowPanel(a: Airbus, o: CabinDoor, v: number): void {
  const { panel } = o;
  if (!panel || panel.gone) return;
  panel.gone = true;
  const w = new Vector3(uniform(-3, 3), uniform(-3, 3), uniform(-3, 3));
  const speed = new Vector3(uniform(-1, 1), 1, o.side * v);
  // The whole doorway becomes the hole: 0.8 m by 1.8 m would give 1.44 m2.
  a._breach(o, (o.x1 - o.x0) * (o.y1 - o.y0), speed);
  a.flyers.push({
    kind: 'panel',
    d: panel,
    p: panel.g.position.clone(),
    v: speed,
    w,
    t: 0,
    k: PANEL,
    done: false,
  });
}
