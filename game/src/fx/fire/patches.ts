// patches.ts: burning fuel on a surface: the records, and how fuel comes to them.

import type { Matrix4, Object3D, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { uniform } from '../../core/random';
import type { Panel } from '../../doors/records';
import type { FireFX } from './fire-fx';

interface Patch {
  x: number; // m
  y: number;
  z: number;
  nx: number; // out of the surface, of any length
  ny: number;
  nz: number;
  fuel: number; // 0.9 + 0.8 r of it burn in a second
  r: number; // m
  marked: number; // m, radius of the soot under it; Infinity on what has no ground
  readonly solo: boolean; // neither takes fuel nor gives it to others
  readonly src: 'fuel' | null; // lit from fuel that was spilt there before
  readonly seed: number; // 0..20: what ripples over it keeps its own time, wherever it rides
}

export interface GroundPatch extends Patch {
  readonly host: null;
  readonly hostKind: null;
}

interface StuckPatch extends Patch {
  readonly lp: Vector3; // point and normal in the host's frame
  readonly ln: Vector3;
  heatT: number; // s since it last heated its host
}

export interface CarPatch extends StuckPatch {
  readonly host: Car;
  readonly hostKind: 'car';
  readonly leaf: Matrix4 | null; // of the door that takes it along; in its frame then
}

export interface DoorPatch extends StuckPatch {
  readonly host: Panel;
  readonly hostKind: 'door';
  cell: number; // of the host's sheet, with which it falls; -1 for none
}

export interface MachinePatch extends StuckPatch {
  readonly host: Object3D; // as it is drawn
  readonly hostKind: 'machine';
}

export type FirePatch = GroundPatch | CarPatch | DoorPatch | MachinePatch;

export type PatchOptions = {
  r?: number; // m; by the fuel when absent
  solo?: boolean;
  src?: 'fuel';
} & (
  | { host?: null }
  | { host: Car; hostKind: 'car'; leaf?: Matrix4 | null; lp: Vector3; ln: Vector3 }
  | { host: Object3D; hostKind: 'machine'; lp: Vector3; ln: Vector3 }
  | { host: Panel; hostKind: 'door'; lp: Vector3; ln: Vector3; cell?: number }
);

export const MAXP = 128;

const MOST_FUEL = 40;
const MOST_STUCK_FUEL = 20;
const MOST_R = 1.2; // m
const MOST_STUCK_R = 0.22; // m
const FEEDS_WITHIN = 0.15; // m from a patch's edge
const STUCK_FEEDS_WITHIN = 0.18; // m from its centre
const WET = 0.02; // m under water

const radiusOf = (fuel: number) => 0.15 + 0.09 * Math.sqrt(fuel);

export function addPatch(
  fire: FireFX,
  x: number,
  y: number,
  z: number,
  nx: number,
  ny: number,
  nz: number,
  fuel: number,
  options: PatchOptions,
): FirePatch {
  const fed = options.host
    ? feedStuck(fire, options.host, options.lp, fuel)
    : options.solo
      ? null
      : feed(fire, x, y, z, fuel);
  if (fed) return fed;

  const { r = radiusOf(fuel), solo = false, src = null } = options;
  const patch = { x, y, z, nx, ny, nz, fuel, r, marked: 0, solo, src, seed: uniform(0, 20) };
  const made = options.host ? stick(patch, options) : { ...patch, host: null, hostKind: null };
  fire.patches.push(made);
  if (!fire._stepping) dropOldest(fire);
  return made;
}

function stick(patch: Patch, on: Exclude<PatchOptions, { host?: null }>): Exclude<FirePatch, GroundPatch> {
  const stuck = {
    ...patch,
    r: Math.min(MOST_STUCK_R, patch.r),
    marked: Number.POSITIVE_INFINITY,
    lp: on.lp.clone(),
    ln: on.ln.clone(),
    heatT: 0,
  };
  if (on.hostKind === 'car') return { ...stuck, host: on.host, hostKind: 'car', leaf: on.leaf ?? null };
  if (on.hostKind === 'machine') return { ...stuck, host: on.host, hostKind: 'machine' };
  return { ...stuck, host: on.host, hostKind: 'door', cell: on.cell ?? -1 };
}

function feed({ patches }: FireFX, x: number, y: number, z: number, fuel: number): FirePatch | null {
  for (const p of patches) {
    if (p.solo || p.host) continue;
    if ((p.x - x) ** 2 + (p.y - y) ** 2 + (p.z - z) ** 2 > (p.r + FEEDS_WITHIN) ** 2) continue;
    p.fuel = Math.min(MOST_FUEL, p.fuel + fuel);
    p.r = Math.min(MOST_R, radiusOf(p.fuel));
    return p;
  }
  return null;
}

function feedStuck({ patches }: FireFX, host: object, lp: Vector3, fuel: number): FirePatch | null {
  for (const p of patches) {
    if (p.host !== host || !p.host || p.lp.distanceTo(lp) > STUCK_FEEDS_WITHIN) continue;
    p.fuel = Math.min(MOST_STUCK_FUEL, p.fuel + fuel);
    return p;
  }
  return null;
}

/** Until there is room for all. */
export function dropOldest({ patches }: FireFX): void {
  while (patches.length > MAXP) patches.shift();
}

/** Fuel that runs down to the ground below y, where there is any above water. The normal leans away from a wall. */
export function spill(
  fire: FireFX,
  x: number,
  y: number,
  z: number,
  fuel: number,
  wallNx = 0,
  wallNz = 0,
): void {
  const { world } = fire;
  const ground = world.groundAt(x, z, y);
  if (ground < -100 || world.waterDepth(x, ground, z) > WET) return;
  fire.addPatch(x, ground, z, wallNx, 1, wallNz, fuel);
}
