// box.ts: a ray and the boxes in a car's frame: tank, battery, seats and the like.

import type { Vector3 } from 'three';

const ALONG = 1e-9; // a path that runs along a plane never meets it

let enter = 0; // m along the path
let leave = 0;

/** Metres along the unit vector d until a path of `len` m is inside the box, 0 when it begins there; -1: it misses. */
export function segBox(
  o: Readonly<Vector3>,
  d: Readonly<Vector3>,
  len: number,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
): number {
  enter = 0;
  leave = len;
  return slab(o.x, d.x, x0, x1) && slab(o.y, d.y, y0, y1) && slab(o.z, d.z, z0, z1) ? enter : -1;
}

/** Leaves of the path what lies between two planes. False: nothing. */
function slab(o: number, d: number, lo: number, hi: number): boolean {
  if (Math.abs(d) < ALONG) return o >= lo && o <= hi;
  const a = (lo - o) / d;
  const b = (hi - o) / d;
  enter = Math.max(enter, Math.min(a, b));
  leave = Math.min(leave, Math.max(a, b));
  return enter <= leave;
}

/** Metres from a point inside the box along d to its face ahead. */
export function throughBox(
  p: Readonly<Vector3>,
  d: Readonly<Vector3>,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
): number {
  return Math.min(ahead(p.x, d.x, x0, x1), ahead(p.y, d.y, y0, y1), ahead(p.z, d.z, z0, z1));
}

function ahead(p: number, d: number, lo: number, hi: number): number {
  return Math.abs(d) < ALONG ? Number.POSITIVE_INFINITY : ((d > 0 ? hi : lo) - p) / d;
}
