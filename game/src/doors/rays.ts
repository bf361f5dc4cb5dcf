// rays.ts: where a ray meets a leaf, a pane or a window. Holes are real: only cells that are still there stop it.

import { type Matrix4, Vector3 } from 'three';
import { clamp } from '../core/maths';
import type { Doors } from './doors';
import type { DoorHit, DoorPiece, Panel } from './records';
import { GLASS } from './sheet/materials';

const BEYOND = 0.01; // m behind a pane from which a look goes on
const PANES = 4; // through which one sees

let shared: DoorHit | null = null; // made at the first hit

// The ray in the coordinates of the panel that is tested
const o3 = new Float64Array(3);
const d3 = new Float64Array(3);
let enter = 0; // m, into its box
let leave = 0;
let axis = 0; // of the face through which it enters,
let side = 0; // and on which end of that axis

export function raycast(
  { built, windows, glazed }: Doors,
  o: Vector3,
  dir: Vector3,
  maxT: number,
  list: readonly Panel[] | null,
  solid: boolean,
): DoorHit | null {
  if (list) return nearestOf(list, o, dir, maxT, solid, null);
  let best = nearestLeaf(built, o, dir, maxT, solid);
  best = nearestOf(windows, o, dir, maxT, solid, best);
  for (const { car, r, panes } of glazed) {
    if (isFar(car.mat, r, o, dir, best ? best.t : maxT)) continue;
    for (const { ents } of panes) best = nearestOf(ents, o, dir, maxT, solid, best);
  }
  return best;
}

function nearestLeaf(
  built: Doors['built'],
  o: Vector3,
  dir: Vector3,
  maxT: number,
  solid: boolean,
): DoorHit | null {
  let best: DoorHit | null = null;
  for (const { ents } of built) best = nearestOf(ents, o, dir, maxT, solid, best);
  return best;
}

/** Or `best`, which later hits at the same distance don't replace. */
function nearestOf(
  list: readonly Panel[],
  o: Vector3,
  dir: Vector3,
  maxT: number,
  solid: boolean,
  best: DoorHit | null,
): DoorHit | null {
  let nearest = best ? best.t : maxT;
  for (let n = 0; n < list.length; n++) {
    const e = list[n];
    if (isFar(e.M, e.rayR, o, dir, nearest)) continue;
    toPanel(e, o, dir);
    if (!meetsBox(e) || enter > nearest) continue;
    const t0 = Math.max(0, enter);
    let t = t0;
    let cell = -1;
    if (!e.window) {
      const q = firstCell(e, t0);
      if (q < 0 && !solid) continue;
      t = q < 0 ? t0 : t0 + ((leave - t0) * q) / STEPS;
      cell = cellAt(e, t);
      if (q < 0 && (cell < 0 || e.sheet.owner[cell] !== e.pid)) continue;
      if (q > 0) throughHole();
    }
    if (t > maxT || (best && t >= nearest)) continue;
    nearest = t;
    best = fill(e, t, cell);
  }
  return best;
}

/** Whether a sphere lies off the ray. Of a hundred panels a ray meets one or two: this is all that the others cost. */
function isFar({ elements: m }: Matrix4, radius: number, o: Vector3, d: Vector3, maxT: number): boolean {
  const x = m[12] - o.x;
  const y = m[13] - o.y;
  const z = m[14] - o.z;
  const along = x * d.x + y * d.y + z * d.z;
  const t = clamp(along, 0, maxT);
  const dx = x - t * d.x;
  const dy = y - t * d.y;
  const dz = z - t * d.z;
  return dx * dx + dy * dy + dz * dz > radius * radius;
}

function toPanel({ inv }: Panel, o: Vector3, d: Vector3): void {
  const m = inv.elements;
  for (let k = 0; k < 3; k++) {
    o3[k] = m[k] * o.x + m[k + 4] * o.y + m[k + 8] * o.z + m[k + 12];
    d3[k] = m[k] * d.x + m[k + 4] * d.y + m[k + 8] * d.z;
  }
}

function meetsBox({ bx0, by0, bx1, by1, t }: Panel): boolean {
  enter = Number.NEGATIVE_INFINITY;
  leave = Number.POSITIVE_INFINITY;
  return slab(0, bx0, bx1) && slab(1, by0, by1) && slab(2, -t / 2, t / 2) && enter <= leave && leave >= 0;
}

function slab(k: number, lo: number, hi: number): boolean {
  const d = d3[k];
  if (Math.abs(d) < 1e-9) return o3[k] >= lo && o3[k] <= hi;
  const toLo = (lo - o3[k]) / d;
  const toHi = (hi - o3[k]) / d;
  const near = Math.min(toLo, toHi);
  if (near > enter) {
    enter = near;
    axis = k;
    side = d > 0 ? -1 : 1;
  }
  leave = Math.min(leave, Math.max(toLo, toHi));
  return true;
}

const STEPS = 4; // between entry and exit

/** The first sample that finds a live cell of this piece, or -1. */
function firstCell(e: DoorPiece, t0: number): number {
  const { alive, owner } = e.sheet;
  for (let q = 0; q <= STEPS; q++) {
    const c = cellAt(e, t0 + ((leave - t0) * q) / STEPS);
    if (c >= 0 && alive[c] && owner[c] === e.pid) return q;
  }
  return -1;
}

function cellAt({ sheet }: DoorPiece, t: number): number {
  return sheet.cellAt(o3[0] + d3[0] * t, o3[1] + d3[1] * t);
}

/** It came into a hole and met the wall of that: what faces it still counts as the panel's face. */
function throughHole(): void {
  axis = 2;
  side = d3[2] > 0 ? -1 : 1;
}

function fill(e: Panel, t: number, cell: number): DoorHit {
  shared ??= { door: e, t, t1: 0, lp: new Vector3(), ln: new Vector3(), wn: new Vector3(), cell, mat: GLASS };
  shared.door = e;
  shared.t = t;
  shared.t1 = leave;
  shared.cell = cell;
  shared.mat = e.sheet ? e.sheet.mat[cell] : GLASS;
  shared.lp.set(o3[0] + d3[0] * t, o3[1] + d3[1] * t, o3[2] + d3[2] * t);
  shared.ln.set(0, 0, 0).setComponent(axis, side);
  shared.wn.copy(shared.ln).transformDirection(e.M);
  return shared;
}

const from = new Vector3();

/** The windows of walls and cars, nine in ten panels, are nothing but glass: they aren't asked. */
export function occludes({ built }: Doors, o: Vector3, dir: Vector3, maxT: number): boolean {
  from.copy(o);
  let left = maxT;
  for (let k = 0; k < PANES && left > 0; k++) {
    const hit = nearestLeaf(built, from, dir, left, false);
    if (!hit) return false;
    if (hit.mat !== GLASS) return true;
    const step = hit.t1 + BEYOND;
    from.addScaledVector(dir, step);
    left -= step;
  }
  return false;
}

const arm = new Vector3();

export function pointVel(e: Panel, p: Vector3, out: Vector3): Vector3 {
  if (e.window) return out.set(0, 0, 0);
  const { free, fixed, om, door } = e;
  if (free) return out.crossVectors(free.w, arm.subVectors(p, free.pos)).add(free.v);
  if (fixed) return door.attach?.mover ? out.copy(door.attach.mover.vel) : out.set(0, 0, 0);
  const { hinge } = door;
  return hinge ? out.set(om * (p.z - hinge.z), 0, -om * (p.x - hinge.x)) : out.set(0, 0, 0);
}
