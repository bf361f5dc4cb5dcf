// blast-car-glass.ts: an explosion near a vehicle's window. Right beside it all of the pane goes, farther off it cracks.
// Holes are there at once. Cracks and regrouping cost the most, and a blast meets twenty panes: they wait for their turn.

import { Vector3 } from 'three';
import { clamp } from '../core/maths';
import { uniform } from '../core/random';
import type { Doors } from './doors';
import type { DoorRecord } from './records';
import { glassCracks } from './sheet/cracks';
import { PROPS } from './sheet/materials';

const CRACKS = 5; // kPa
const SHATTERS = 22; // kPa
const STEP = 0.05; // m in which that distance is looked for,
const FARTHEST = 8; // m

const from = new Vector3(); // where it went off, on the panel
const at = new Vector3();

/** `reach`: m, as `shatterRange` finds it. */
export function smashNear(
  D: Doors,
  door: DoorRecord,
  centre: Readonly<Vector3>,
  OP: (d: number) => number,
  reach: number,
): void {
  const { sheet: S, ents } = door;
  if (ents.length === 0) return;
  const [{ M, inv }] = ents;
  from.copy(centre).applyMatrix4(inv);
  const u = clamp(from.x, 0, S.w);
  const v = clamp(from.y, 0, S.h);
  const P = OP(Math.max(0.05, from.distanceTo(at.set(u, v, 0))));
  if (P < CRACKS) return;
  const away = Math.max(0.05, Math.abs(from.z));
  const R = reach > away ? Math.sqrt(reach * reach - away * away) : 0; // m on the pane
  if (R > 0) smashAround(door, u, v, R);
  const length = Math.min(0.9, R + 0.15 + P / 200);
  if (!door.web || length > door.web.length) door.web = { u, v, length };
  const push = new Vector3(u, v, 0).applyMatrix4(M).sub(centre).normalize();
  D._queue(door, push, Math.min(4, P / 40));
}

/** The cracks round the point that was nearest to the blast. */
export function crackWeb(door: DoorRecord): void {
  const { web, sheet: S } = door;
  door.web = null;
  if (!web || !S.alive.includes(1)) return;
  const { rays, rings } = glassCracks(web.u, web.v, web.length, Math.floor(uniform(8, 13)));
  for (const ray of rays) {
    S.crack(ray, 0.6 * PROPS.glass.bh);
    S.drawLine(ray, 0.0018, 0.95);
  }
  for (const ring of rings) S.drawLine(ring, 0.0014, 0.8);
}

/** m from an explosion within which all of a pane goes. */
export function shatterRange(OP: (d: number) => number): number {
  let r = 0;
  while (r + STEP < FARTHEST && OP(r + STEP) > SHATTERS) r += STEP;
  return r;
}

const RAGGED = { least: 0.55, most: 1.05 }; // shares of R between which the edge runs

function smashAround({ sheet: S }: DoorRecord, u: number, v: number, R: number): void {
  const phase = uniform(0, 2 * Math.PI);
  for (let c = 0; c < S.alive.length; c++) {
    S.center(c, at);
    const x = at.x - u;
    const y = at.y - v;
    const away = Math.sqrt(x * x + y * y) / R;
    if (away > RAGGED.most) continue;
    const a = away < RAGGED.least ? 0 : Math.atan2(y, x);
    const edge = 0.8 + 0.15 * Math.sin(3 * a + phase) + 0.1 * Math.sin(7 * a - phase);
    if (away < Math.max(RAGGED.least, edge)) S.hurt(c, 1e9);
  }
}
