// wall-runs.ts: blood that runs down a wall. What lands is gathered in small cells: a single spot stays where it is,
// and where enough has come together a run starts, slows down and ends in a bead, or feeds a pool on the ground.

import { Vector3 } from 'three';
import { clamp01, FRACTION } from '../../core/maths';
import type { BloodSurface } from '../paint/blood-surface';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { rnd } from './chances';
import { DOWN, mark } from './mark';

export interface WallRun {
  readonly x: number; // its top, m
  readonly y: number;
  readonly z: number;
  readonly nx: number; // level part of the wall's normal
  readonly nz: number;
  readonly ground: number; // m, height of what lies under the wall
  len: number; // m so far
  drawn: number; // m of it that are painted
  max: number; // m, where it stops
  readonly w: number; // m, half its width at the top
  v: number; // m/s
  fed: boolean; // the pool below it
  readonly wob: number; // rad, of its wobble
  done: boolean;
  readonly seed: number;
  face: number; // that it has reached and is painted on; -1: none
}

export interface WallCell {
  vol: number; // ml
  run: WallRun | null; // that it started
}

const CELL = 0.06; // m
const MOST_CELLS = 600;
const MOST_RUNS = 220;
const STARTS = Math.fround(0.7); // ml in a cell: one heavy gob, as its drop holds it

/** Adds `vol` ml at the point p of a wall with the normal n. */
export function feedWall(fx: BloodFX, p: Vector3, vol: number, n: Readonly<Vector3>): void {
  const cell = cellAt(fx._wallAcc, p);
  cell.vol += vol;
  const { run } = cell;
  if (run) {
    if (run.fed) return; // on the ground already
    run.max = Math.min(1.4, run.max + 0.3 * vol);
    run.v = Math.max(run.v, 0.05);
    run.done = false;
  } else if (cell.vol >= STARTS) cell.run = startRun(fx, p, n, cell.vol);
}

function cellAt(cells: Map<number, WallCell>, { x, y, z }: Vector3): WallCell {
  const key =
    Math.imul(Math.round(x / CELL), 73856093) ^
    Math.imul(Math.round(y / CELL), 19349663) ^
    Math.imul(Math.round(z / CELL), 83492791);
  const old = cells.get(key);
  if (old) return old;
  if (cells.size > MOST_CELLS) cells.clear();
  const cell = { vol: FRACTION, run: null };
  cells.set(key, cell);
  return cell;
}

const OUT = 0.03; // m from the wall: where a run reaches the ground

function startRun({ runs, surf, world }: BloodFX, p: Vector3, n: Readonly<Vector3>, vol: number): WallRun {
  if (runs.length >= MOST_RUNS) runs.shift();
  // Field by field: what is spread into a record goes to the heap anew with each change
  const run = {
    x: p.x,
    y: p.y,
    z: p.z,
    nx: n.x,
    nz: n.z,
    len: FRACTION,
    drawn: FRACTION,
    ground: world.groundAt(p.x + OUT * n.x, p.z + OUT * n.z, p.y),
    max: Math.min(1.2, 0.05 + 0.35 * vol + 0.1 * rnd()),
    w: 0.0025 + Math.min(0.004, 0.0025 * vol) + 0.0012 * rnd(),
    v: 0.05 + 0.05 * rnd(),
    fed: false,
    wob: 2 * Math.PI * rnd(),
    done: false,
    seed: rnd(),
    face: surf.faceAt(p.x, p.y, p.z, n.x, 0, n.z),
  };
  runs.push(run);
  return run;
}

export function updateRuns(fx: BloodFX, dt: number): void {
  for (let n = 0; n < fx.runs.length; n++) {
    const run = fx.runs[n];
    if (run.done) continue;
    flow(fx, run, dt);
    const ends = run.len >= run.max - SEGMENT;
    if (run.face >= 0) paintRun(fx, run, ends);
    run.done = ends;
  }
}

const BRAKES = 0.08; // m before its end, about where a run slows down
const CREEPS = 0.15; // share of its speed left at the end
const TOUCHES = 0.01; // m over the ground
const ON_GROUND = 0.6; // ml that one run brings there

function flow(fx: BloodFX, run: WallRun, dt: number): void {
  if (run.len < run.max) {
    const speed = run.v * Math.min(1, (run.max - run.len) / BRAKES + CREEPS);
    run.len = Math.min(run.max, run.len + speed * dt);
  }
  const { x, y, z, nx, nz, ground } = run;
  if (y - run.len > ground + TOUCHES) return;
  run.len = run.max = Math.max(run.drawn, y - ground - 0.5 * TOUCHES);
  if (run.fed) return;
  run.fed = true;
  fx._feedPool(x + OUT * nx, ground, z + OUT * nz, ON_GROUND);
}

// ---- paint

const SEGMENT = 1e-4; // m: less is nothing
const STROKE = 0.004; // m, a texel: what has grown less waits for the next frame

const at = new Vector3();
const normal = new Vector3();

function paintRun({ surf }: BloodFX, run: WallRun, ends: boolean): void {
  const { len, drawn, w, seed, max } = run;
  normal.set(run.nx, 0, run.nz);
  const face = toNextFace(surf, run);
  if (len - drawn > (ends ? SEGMENT : STROKE)) {
    const taper = 1 - 0.45 * clamp01(len / Math.max(0.05, max));
    onWall(run, 0.5 * (drawn + len));
    mark(surf, face, BR.RUN, at, normal, DOWN, 0.5 * (len - drawn), w * taper, 0.35 + 60 * w, seed, drawn);
    run.drawn = len;
  }
  if (!ends) return;
  onWall(run, len);
  mark(surf, face, BR.DROP, at, normal, DOWN, 2.04 * w, 1.7 * w, 0.9, seed);
}

const FLUSH = 0.002; // m between the faces of one plane

/** Some walls are rows of blocks: below one it goes on where the next is flush with it. */
function toNextFace(surf: BloodSurface, run: WallRun): number {
  onWall(run, 0.5 * (run.drawn + run.len));
  if (at.y < surf.faces[run.face].v0) run.face = surf.faceAt(at.x, at.y, at.z, run.nx, 0, run.nz, FLUSH);
  return run.face;
}

/** Writes the point s m down the run to `at`. It depends on s alone, so that the pieces of a run join. */
function onWall({ x, y, z, nx, nz, wob }: WallRun, s: number): void {
  const aside = 0.003 * Math.sin(wob + 18 * s) + 0.0012 * Math.sin(3 * wob + 46 * s);
  at.set(x - nz * aside, y - s, z + nx * aside);
}
