// hot.ts: the spots at which a leaf glows, and the black rims of its holes.

import type { DoorRecord, HotSpot } from '../records';

const SLOTS = 4; // that the shading knows

/** The spot within `r` m of the point or of its own hole, or a new one in place of the least. */
export function hotSpotAt(hot: HotSpot[], u: number, v: number, r: number): HotSpot {
  const known = hot.find((spot) => Math.hypot(spot.u - u, spot.v - v) < r + spot.R);
  if (known) return known;
  if (hot.length >= SLOTS) hot.splice(hot.indexOf(hot.reduce(lesser)), 1);
  const spot = { u, v, h: 0, T: 0, R: 0 };
  hot.push(spot);
  return spot;
}

const lesser = (a: HotSpot, b: HotSpot): HotSpot => (b.R < a.R || (b.R === a.R && b.h < a.h) ? b : a);

/** One substep of h seconds. A full glow is gone after 14 s; heat halves in 6 s. */
export function cool(door: DoorRecord, h: number): void {
  const { hot } = door;
  let warm = false;
  for (let i = (hot?.length ?? 0) - 1; hot && i >= 0; i--) {
    const spot = hot[i];
    if (spot.T <= 0 && spot.h <= 0) {
      if (spot.R > 0) continue; // a black rim stays
      hot.splice(i, 1);
    } else {
      spot.T = Math.max(0, spot.T * Math.exp(-0.22 * h) - 0.012 * h);
      spot.h *= Math.exp(-0.12 * h);
      if (spot.h < 0.01) spot.h = 0;
    }
    warm = true;
  }
  if (warm) showHot(door);
}

/** Shows the spots of `hot`. */
export function showHot({ hot, hotU, kind }: DoorRecord): void {
  if (!hot || !hotU) return;
  hotU.value.forEach((slot, i) => {
    const spot = hot[i];
    if (spot) slot.set(spot.u, spot.v, kind === 'steel' ? -spot.R : spot.R, spot.T);
    else slot.set(0, 0, 0, 0);
  });
}
