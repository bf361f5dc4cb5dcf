// gaps.ts: where the wall of a cabin lets a body through: open doors, and windows without glass. Points are of the car's
// frame.

import type { Vector3 } from 'three';
import { inPoly } from '../../doors/car-glass';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { WindowFrame } from '../shell/frames';

const BUS_OPEN = 0.9; // rad
const CAR_OPEN = 0.6;

/** Wide enough for somebody to get out. */
export const isOpen = ({ spec }: Car, { off, a }: DoorState): boolean =>
  off !== null || a > (spec.bus ? BUS_OPEN : CAR_OPEN);

const BESIDE = 0.1; // m, of a car's doorway: feet and elbows
const SIDEWAYS = 0.5; // share of its normal, from which a window is one in the side

/** Whether a sphere on the wall line of the cabin is in an opening. */
export function cabGap(car: Car, l: Vector3, r: number): boolean {
  const side = l.x < 0 ? -1 : 1;
  for (const st of car.doorSt) {
    if (st.d.sg === side && isOpen(car, st) && inDoorway(car, st, l, r)) return true;
  }
  const { windows } = car.spec;
  for (let i = 0; i < windows.length; i++) {
    if (windows[i].Z.x * side >= SIDEWAYS && inPane(windows[i], l, r) && isGone(car, i)) return true;
  }
  return false;
}

/** Through the doorway, or, where its outline is known, also over the sill under the A-pillar where feet are. */
function inDoorway({ spec }: Car, { d }: DoorState, l: Vector3, r: number): boolean {
  const beside = spec.bus ? 0 : BESIDE;
  if (l.z > d.gap[0] - beside && l.z < d.gap[1] + beside) return true;
  if (spec.bus || !d.region) return false;
  const { region } = d;
  return inPoly(
    region.poly,
    along(region, region.X, l),
    along(region, region.Y, l),
    -Math.min(0.05, 0.4 * r),
  );
}

function inPane(pane: WindowFrame, l: Vector3, r: number): boolean {
  const u = along(pane, pane.X, l);
  const v = along(pane, pane.Y, l);
  return u > pane.u0 - 0.02 && u < pane.u1 + 0.02 && v > pane.v0 + 0.3 * r - 0.06 && v < pane.v1 - 0.5 * r;
}

const isGone = (car: Car, window: number): boolean =>
  (car.winDrop[window] ?? 0) > 0.6 || car.glassLeft(window) <= 0.3;

/** Whether a sphere is on its way through that window, whatever is left of its glass. */
export function inWin({ spec }: Car, l: Vector3, window: number, r: number): boolean {
  const pane = spec.windows[window];
  if (!pane) return false;
  const u = along(pane, pane.X, l);
  const v = along(pane, pane.Y, l);
  const w = along(pane, pane.Z, l);
  return (
    u > pane.u0 + 0.3 * r &&
    u < pane.u1 - 0.3 * r &&
    v > pane.v0 + 0.3 * r - 0.06 &&
    v < pane.v1 - 0.3 * r &&
    w > -0.6 &&
    w < 0.8
  );
}

/** How far a point lies from a frame's origin along one of its axes. */
const along = ({ o }: WindowFrame, axis: Vector3, l: Vector3): number =>
  (l.x - o.x) * axis.x + (l.y - o.y) * axis.y + (l.z - o.z) * axis.z;
