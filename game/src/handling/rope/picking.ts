// picking.ts: what of ropes, and of all that they can be tied to, lies under the crosshair.

import { Vector3 } from 'three';
import { rayOBB } from '../../world/mover-shapes';
import type { Mover } from '../../world/movers';
import type { World } from '../../world/world';
import { endAt, type RopeEnd } from './ends';
import { NV, type Rope, type Side } from './rope';

// All results are shared records: copy what you keep.

export interface Solid {
  t: number; // m
  readonly p: Vector3;
  readonly n: Vector3;
  m: Mover | null; // null for the ground and what stands on it
}

const ON_IT = 0.01; // m by which something that moves may lie behind the ground it stands on
const LOOP = 0.05; // m that a loop is easier to hit than the limb in it
const NAIL = 0.09; // m

const solid: Solid = { t: 0, p: new Vector3(), n: new Vector3(), m: null };
const face = new Vector3();
const local = new Vector3();
const way = new Vector3();

/** The nearest surface within `maxT` m that can take a nail. */
export function pickSolid(world: World, o: Vector3, d: Vector3, maxT: number): Solid | null {
  const t = world.raycast(o.x, o.y, o.z, d.x, d.y, d.z, maxT, solid.n);
  let reach = t < maxT ? t + ON_IT : maxT;
  solid.t = t;
  solid.m = null;
  for (const m of world.movers.list) {
    if (!m.active || m.ghost) continue;
    const near = rayOBB(m, o, d, reach, face);
    if (near >= reach) continue;
    reach = solid.t = near;
    solid.m = m;
    solid.n.copy(face);
  }
  if (!(solid.t < maxT)) return null;
  solid.p.copy(o).addScaledVector(d, solid.t);
  return solid;
}

// ---- ropes

export interface EndPick {
  R: Rope;
  side: Side;
  t: number; // m
}

const SIDES: readonly Side[] = ['a', 'b'];
const centre = new Vector3();
const from = new Vector3();
const to = new Vector3();

/** The nearest loop or nail within `maxT` m; what lies in the hand is none. */
export function pickEnd(list: readonly Rope[], o: Vector3, d: Vector3, maxT: number): EndPick | null {
  let found: EndPick | null = null;
  for (const R of list) {
    for (const side of SIDES) {
      const t = rayEnd(R[side], o, d, found?.t ?? maxT);
      if (t !== null) found = { R, side, t };
    }
  }
  return found;
}

function rayEnd(end: RopeEnd, o: Vector3, d: Vector3, maxT: number): number | null {
  if (end.k === 'wand') return null;
  const r = end.k === 'body' ? end.c.def.RADIUS[end.i] + LOOP : NAIL;
  endAt(end, centre).sub(o);
  const ahead = centre.dot(d);
  const aside = centre.lengthSq() - ahead * ahead;
  if (ahead < 0 || aside > r * r) return null;
  const t = Math.max(0, ahead - Math.sqrt(r * r - aside));
  return t <= maxT ? t : null;
}

/** The nearest rope, by its ends or by what is drawn between them. */
export function pickRope(
  list: readonly Rope[],
  o: Vector3,
  d: Vector3,
  maxT: number,
  tolerance: number,
): Rope | null {
  let rope: Rope | null = null;
  let reach = maxT;
  for (const R of list) {
    for (const side of SIDES) {
      const t = rayEnd(R[side], o, d, reach);
      if (t === null) continue;
      reach = t;
      rope = R;
    }
  }
  for (const R of list) {
    if (!R.init) continue;
    for (let i = 0; i < NV - 1; i++) {
      const t = raySeg(o, d, from.fromArray(R.nodes, 3 * i), to.fromArray(R.nodes, 3 * i + 3), tolerance);
      if (t === null || t >= reach) continue;
      reach = t;
      rope = R;
    }
  }
  return rope;
}

/** Where along the ray it comes nearest to the way from p to q, m; null when that is not within `tolerance`. */
export function raySeg(o: Vector3, d: Vector3, p: Vector3, q: Vector3, tolerance: number): number | null {
  way.subVectors(q, p);
  local.subVectors(p, o);
  const along = way.dot(d);
  const length2 = way.lengthSq();
  const across2 = length2 - along * along; // of the part of the way that leads off the ray
  let s = 0;
  if (across2 > 1e-12) s = (local.dot(d) * along - local.dot(way)) / across2;
  s = Math.min(1, Math.max(0, s));
  const t = Math.max(0, local.dot(d) + s * along);
  if (t === 0 && length2 > 0) s = Math.min(1, Math.max(0, -local.dot(way) / length2)); // behind: nearest to the eye
  local.addScaledVector(way, s).addScaledVector(d, -t);
  return local.lengthSq() < tolerance * tolerance ? t : null;
}
