// suction.ts: how air that rushes out pulls.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import type { Breach } from '../records';

const DRAWS = 3; // x the drag of air that flows that fast: it comes in gusts
const MOST = 160; // m/s2 by the flow through one hole
const BREEZE = 0.4; // m/s that moves nothing
const CLOSE = { strength: 6, range: 6 }; // m/s2 and m
const FAINT = 0.05; // m/s2
const BEYOND = 0.8; // m outside a hole, where all is drawn to: what reaches the hole goes on
const BOX = 1.1; // drag coefficient of things
const STIRS = 0.5; // m2/s4

const way = new Vector3();

/** For whoever asks in a loop. */
export const pull = new Vector3();

export const flows = ({ Q, pull }: Breach): boolean => Q > 0.05 || pull > 0.01;

export function suckAt(
  { cab }: Airbus,
  x: number,
  y: number,
  z: number,
  out: Vector3,
  rhoC: number,
  k: number,
  fk: number,
): Vector3 {
  out.set(0, 0, 0);
  for (const hole of cab.holes) {
    if (!flows(hole)) continue;
    const { p, n, uH, Q, r0 } = hole;
    const d2 = Math.max(0.01, (p.x - x) ** 2 + (p.y - y) ** 2 + (p.z - z) ** 2);
    const u = Math.min(uH, Q / (2 * Math.PI * d2)); // m/s, through half a sphere around the hole
    let size = u < BREEZE ? 0 : Math.min(MOST, 0.5 * rhoC * u * u * k * DRAWS);
    if (hole.pull > 0.01 && d2 < CLOSE.range ** 2) {
      size += (CLOSE.strength * fk * hole.pull) / (1 + d2 / r0 ** 2);
    }
    if (size < FAINT) continue;
    way.copy(p).addScaledVector(n, BEYOND);
    way.set(way.x - x, way.y - y, way.z - z);
    out.addScaledVector(way, size / Math.max(way.length(), 1e-6));
  }
  return out;
}

/** The lighter, the more it feels the pull close to a hole. */
export function suckItem(a: Airbus, p: Vector3, out: Vector3, { half, m }: LooseItem): boolean {
  if (!a._pullOn) return false;
  const area = 4 * half.y * Math.max(half.x, half.z);
  const near = clamp(2 / Math.sqrt(m), 0.5, 3);
  a._suckAt(p.x, p.y, p.z, out, rho(a.cab.alt), (area * BOX) / m, near);
  return out.lengthSq() > STIRS;
}

/** Whether a hole that pulls is near; the height doesn't matter. */
export function nearHole({ cab }: Airbus, x: number, _y: number, z: number, r: number): boolean {
  for (const hole of cab.holes) {
    if (flows(hole) && Math.abs(hole.p.x - x) < r + 1 && Math.abs(hole.p.z - z) < r + 2) return true;
  }
  return false;
}
