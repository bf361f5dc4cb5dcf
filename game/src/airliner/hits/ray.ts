// ray.ts: what of the aircraft a ray meets: glass, screens, engines, loose things and the bins' doors. Of two at the same
// distance the later kind counts.

import { Box3, Ray, Vector3 } from 'three';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { offMiddle } from '../fittings/panes';
import type { Bin, Pane, PlaneHit } from '../records';

const BEFORE = 0.004; // m from a layer of glass to where it is met
const WALL = 0.25; // m: the outer layers lie behind the hidden box that stops every ray at the opening
const ROUND = 1.1; // of an oval window: ten percent more than its glass
const SQUARE = 1.02; // of a cockpit pane
const GRAZES = 1e-6; // least part of the direction across a plane
const INTAKE = 2.2; // m ahead of an engine's middle
const EXHAUST = 2;
const AJAR = 0.3; // a bin's door that is open further is out of the way

const line = new Ray();
const closed = new Box3();
const at = new Vector3();

export function ray(a: Airbus, o: Vector3, d: Vector3, maxT: number): PlaneHit | null {
  let hit: PlaneHit | null = null;
  const reach = () => hit?.t ?? maxT;
  for (const pane of a.panesList) {
    const t = pane.broken ? -1 : toGlass(a, pane, o, d, maxT);
    if (t >= 0 && t <= (hit?.t ?? Number.POSITIVE_INFINITY)) {
      hit = { kind: 'win', o: pane, layer: 3 - pane.layers, t };
    }
  }
  const screen = a.screens.ray(o, d, hit?.t ?? maxT + 0.02);
  if (screen) hit = { kind: 'screen', s: screen.s, u: screen.u, v: screen.v, t: screen.t };
  for (const { i } of a.eng) {
    const t = toNacelle(i, o, d);
    if (t >= 0 && t <= maxT && t <= reach()) hit = { kind: 'eng', e: i, t };
  }
  const thing = a.loose.ray(o, d, reach());
  if (thing) hit = { kind: 'item', ...thing };
  for (const b of a.bins) {
    const t = b.open > AJAR ? -1 : toLid(b, o, d);
    if (t >= 0 && t <= maxT + 0.05 && t <= (hit?.t ?? Number.POSITIVE_INFINITY)) hit = { kind: 'bin', b, t };
  }
  return hit;
}

/** m to the innermost layer that is whole; -1 when it is missed, or something stands before it. */
function toGlass(a: Airbus, pane: Pane, o: Vector3, d: Vector3, maxT: number): number {
  const { ax, sgn, inner, layers } = pane;
  const across = d[ax];
  if (Math.abs(across) < GRAZES) return -1;
  const t = (a._layerC(pane, 3 - layers) - sgn * BEFORE - o[ax]) / across;
  if (!(t >= 0 && t <= maxT + WALL / Math.max(0.3, Math.abs(across)))) return -1;
  // From far aside a ray goes into the opening, and past the deeper panes into its edge: that is theirs, too.
  const meets = isOver(pane, o, d, t) || isOver(pane, o, d, (inner - o[ax]) / across);
  return meets && (t <= maxT || reachesOpening(pane, o, d, maxT)) ? t : -1;
}

function isOver(pane: Pane, o: Vector3, d: Vector3, t: number): boolean {
  return offMiddle(pane, at.copy(o).addScaledVector(d, t)) <= (pane.shape === 'oval' ? ROUND : SQUARE);
}

/** Beyond maxT is only what hides in the opening: not the glass behind somebody's back. */
function reachesOpening({ box0 }: Pane, o: Vector3, d: Vector3, maxT: number): boolean {
  closed.min.set(box0[0], box0[1], box0[2]);
  closed.max.set(box0[3], box0[4], box0[5]);
  line.origin.copy(o);
  line.direction.copy(d);
  return (
    closed.containsPoint(o) ||
    (line.intersectBox(closed, at)?.distanceTo(o) ?? Number.POSITIVE_INFINITY) <= maxT + 0.001
  );
}

/** An endless cylinder, met from outside; then its length. */
function toNacelle(i: number, o: Vector3, d: Vector3): number {
  const { x, y, z } = AB.ENG[i];
  const [oy, oz] = [o.y - y, o.z - z];
  const a = d.y * d.y + d.z * d.z;
  if (a < 1e-9) return -1;
  const b = oy * d.y + oz * d.z;
  const root = b * b - a * (oy * oy + oz * oz - AB.ENG_R ** 2);
  if (root < 0) return -1;
  const t = (-b - Math.sqrt(root)) / a;
  const along = o.x + t * d.x - x;
  return along >= -EXHAUST && along <= INTAKE ? t : -1;
}

function toLid({ side, face, x0, x1, y0, y1 }: Bin, o: Vector3, d: Vector3): number {
  if (Math.abs(d.z) < GRAZES) return -1;
  const t = (side * face - o.z) / d.z;
  const x = o.x + t * d.x;
  const y = o.y + t * d.y;
  return x >= x0 && x <= x1 && y >= y0 && y <= y1 ? t : -1;
}
