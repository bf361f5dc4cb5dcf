// painting.ts: turns every mark and every stroke of the mop into one brush for each tile it touches. They wait in their
// passes for the next flush.

import { FRACTION } from '../../core/maths';
import type { World } from '../../world/world';
import { anyWay } from '../blood/chances';
import { NSLOT, PPM, PPM_C, slotRect } from './atlas';
import type { BloodSurface } from './blood-surface';
import { BR, CHIPS, TILE } from './brushes';
import { alongU, alongV, type SurfaceFace } from './faces';
import { type InstancedPass, passesOf } from './passes';

/** The brush being painted, on the plane of its face; lengths in m. */
const brush = {
  u: FRACTION, // from the face's corner
  v: FRACTION,
  du: FRACTION, // unit direction
  dv: FRACTION,
  reach: FRACTION, // radius of a circle around all of it
  sx: FRACTION,
  sy: FRACTION,
  // Tiles that the square around that circle touches
  u0: 0,
  u1: 0,
  v0: 0,
  v1: 0,
};

const SCRATCH = 3; // x as long as wide: a blade's, which would be lost in the coarse atlas
const THINNEST = 0.0025; // m, half a texel and more: it would be lost between two

const slot = [0, 0, 0, 0];

/** What `BloodSurface.paint` was last asked for. As arguments the engine would allocate 200 bytes for each mark. */
export const asked = {
  x: FRACTION,
  y: FRACTION,
  z: FRACTION,
  sx: FRACTION,
  sy: FRACTION,
  dx: FRACTION,
  dy: FRACTION,
  dz: FRACTION,
  amt: FRACTION,
  seed: FRACTION,
  p0: FRACTION,
  p1: FRACTION,
  p2: FRACTION,
  p3: FRACTION,
};

/** Paints that on a face. */
export function paint(surf: BloodSurface, type: number, face: number): boolean {
  const f = surf.faces[face];
  if (!f || f.np) return false;
  const { x, z, sx, sy, amt, seed, p0, p1, p2, p3 } = asked;
  if (!aim(f)) {
    const a = anyWay();
    brush.du = Math.cos(a);
    brush.dv = Math.sin(a);
  }
  brush.sx = sx;
  brush.sy = type === BR.HOLE ? Math.max(sy, THINNEST) : sy;
  measure(type);
  if (!spread(f)) return false;

  if (surf.pt.length === 0) surf._open();
  const passes = passesOf(surf);
  const merges = type === BR.POOL || type === BR.RUN; // where two meet, the thicker one shows
  const main = merges ? passes.passMax : passes.passAdd;
  const coarse = merges ? passes.passMaxC : passes.passAddC;
  const blood = type !== BR.SOOT && type !== BR.HOLE && type !== BR.POWDER;
  const pit = type === BR.HOLE && amt < 0.9 && sx < SCRATCH * sy;
  const minor = pit || (type === BR.MIST && amt < 0.5);
  const low = minor || (type === BR.SOOT && Math.max(sx, sy) > 0.2);
  const detailed = !minor && type !== BR.SOOT && type !== BR.POWDER;
  const load = Math.min(4, amt * sx * sy * 400);
  const time = blood ? surf.time : 0;
  const moves = face > 6 * surf.world.boxCount;
  if (moves || isNear(surf.world, x, z)) surf.isNear = true;
  for (let tv = brush.v0; tv <= brush.v1; tv++) {
    for (let tu = brush.u0; tu <= brush.u1; tu++) {
      if (!touches(tu, tv)) continue;
      const s = slotFor(surf, tileOf(surf, f, tu, tv), low, detailed);
      if (s < 0) continue;
      const pass = s < NSLOT ? main : coarse;
      if (pass.full) surf.flush(0); // here: none of this brush's tiles may miss it
      surf.slotT[s] = surf.time;
      surf.slotQ[s] = surf._flushN;
      surf.slotW[s] += load;
      surf.slotE[s] = 1;
      surf.slotX[s] = moves ? Number.NaN : x;
      surf.slotZ[s] = z;
      const o = put(pass, s, tu, tv);
      const { data } = pass;
      data[o + 12] = type;
      data[o + 13] = amt;
      data[o + 14] = seed;
      data[o + 15] = p0;
      data[o + 16] = p1;
      data[o + 17] = p2;
      data[o + 18] = p3;
      data[o + 19] = time;
    }
  }
  return true;
}

const NEAR = 2; // m

/** The sun's shadows lie around the player. */
function isNear({ sun }: World, x: number, z: number): boolean {
  const { position } = sun.target;
  return Math.abs(x - position.x) < NEAR && Math.abs(z - position.z) < NEAR;
}

/** The slot to paint a tile in; -1 when none can be had. */
function slotFor(surf: BloodSurface, pi: number, low: boolean, detailed: boolean): number {
  const s = surf.pt[pi];
  if (s < 0) {
    const found = surf._alloc(pi, low);
    if (found < 0) surf.missed++;
    return found;
  }
  if (surf.ptF[pi] !== 0) {
    surf.ptF[pi] = 0;
    surf._ptMark(pi);
  }
  return s >= NSLOT && detailed && surf.free.length > 0 ? surf._promote(s) : s;
}

const tileOf = (surf: BloodSurface, f: SurfaceFace, tu: number, tv: number) =>
  (f.py + tv) * surf.PT_W + f.px + tu;

/** How far a shape reaches from its centre. Returned, it would be put on the heap for every drop. */
function measure(type: number): void {
  const { p0, p1 } = asked;
  const { sx, sy } = brush;
  const larger = Math.max(sx, sy);
  switch (type) {
    case BR.DROP: {
      const spikes = 1.5 + 1.4 * p0;
      brush.reach = Math.max(sx * (spikes + (p1 > 0 ? 0.4 + 1.2 * p1 : 0)), sy * spikes);
      break;
    }
    case BR.MIST:
      brush.reach = 1.5 * larger;
      break;
    case BR.POOL:
      brush.reach = 1.3 * sx + 0.02;
      break;
    case BR.RUN:
      brush.reach = sx + 1.5 * sy;
      break;
    case BR.SMEAR:
      brush.reach = 1.05 * Math.sqrt(sx * sx + 2.1025 * sy * sy); // its edges waver out to 1.45 of its width
      break;
    case BR.SOOT:
    case BR.POWDER:
      brush.reach = 1.3 * larger;
      break;
    case BR.HOLE:
      brush.reach = 1.2 * larger + CHIPS * Math.min(sx, sy);
      break;
    default:
      brush.reach = 1.05 * Math.sqrt(sx * sx + sy * sy);
  }
}

// ---- the mop

const EDGE = 1.27; // of its radius: how far noise pushes its edge out
const CORE2 = 0.2; // of its radius squared: where even the weakest strand takes off 60 %
const CORE_TAKES = 0.6;
const CLEAN = 0.01; // of its paint: a tile with less is given up

export function wipe(
  surf: BloodSurface,
  x: number,
  y: number,
  z: number,
  R: number,
  k: number,
  dx: number,
  dy: number,
  dz: number,
  seed: number,
  face: number,
): boolean {
  const f = surf.faces[face];
  if (!f || f.np || surf.slotsUsed === 0) return false;
  Object.assign(asked, { x, y, z, dx, dy, dz });
  if (!aim(f)) {
    brush.du = 1;
    brush.dv = 0;
  }
  brush.sx = brush.sy = R;
  brush.reach = EDGE * R;
  if (!spread(f)) return false;

  const { passErase, passEraseC } = passesOf(surf);
  let reached = false;
  for (let tv = brush.v0; tv <= brush.v1; tv++) {
    for (let tu = brush.u0; tu <= brush.u1; tu++) {
      const pi = tileOf(surf, f, tu, tv);
      const s = surf.pt[pi];
      if (s < 0 || surf.ptF[pi] !== 0 || !touches(tu, tv)) continue;
      reached = true;
      const pass = s < NSLOT ? passErase : passEraseC;
      if (pass.full) surf.flush(0);
      surf.slotQ[s] = surf._flushN;
      const o = put(pass, s, tu, tv);
      const { data } = pass;
      data[o + 12] = BR.ERASE;
      data[o + 13] = k;
      data[o + 14] = seed;
      data[o + 15] = 0;
      data[o + 16] = brush.u + f.u0; // where on the plane the mop is: its ragged edge lies still
      data[o + 17] = brush.v + f.v0;
      data[o + 18] = 0;
      data[o + 19] = 0;
      if (farthest2(tu, tv) >= CORE2 * R * R) continue;
      surf.slotE[s] *= Math.exp(-CORE_TAKES * k);
      if (surf.slotE[s] < CLEAN) surf._giveUp(s);
    }
  }
  return reached;
}

// ---- brushes on a plane

/** Takes a brush to its place on a face; false when its direction stands across the face, or there is none. */
function aim(f: SurfaceFace): boolean {
  const { x, y, z, dx, dy, dz } = asked;
  const { axis } = f;
  brush.u = alongU(axis, x, z) - f.u0;
  brush.v = alongV(axis, y, z) - f.v0;
  brush.du = alongU(axis, dx, dz);
  brush.dv = alongV(axis, dy, dz);
  const length = Math.sqrt(brush.du * brush.du + brush.dv * brush.dv);
  if (length < 1e-6) return false;
  brush.du /= length;
  brush.dv /= length;
  return true;
}

/** Finds the tiles that it may touch. Marks end where their face ends. */
function spread(f: SurfaceFace): boolean {
  const { u, v, reach } = brush;
  brush.u0 = Math.max(0, Math.floor((u - reach) / TILE));
  brush.u1 = Math.min(f.nu - 1, Math.floor((u + reach) / TILE));
  brush.v0 = Math.max(0, Math.floor((v - reach) / TILE));
  brush.v1 = Math.min(f.nv - 1, Math.floor((v + reach) / TILE));
  return brush.u0 <= brush.u1 && brush.v0 <= brush.v1;
}

/** The corners of a large circle's square need no slots. */
function touches(tu: number, tv: number): boolean {
  const du = Math.max(TILE * tu - brush.u, 0, brush.u - TILE * (tu + 1));
  const dv = Math.max(TILE * tv - brush.v, 0, brush.v - TILE * (tv + 1));
  return du * du + dv * dv <= brush.reach * brush.reach;
}

/** Square of the distance to the tile's farthest corner. */
function farthest2(tu: number, tv: number): number {
  const du = Math.max(Math.abs(TILE * tu - brush.u), Math.abs(TILE * (tu + 1) - brush.u));
  const dv = Math.max(Math.abs(TILE * tv - brush.v), Math.abs(TILE * (tv + 1) - brush.v));
  return du * du + dv * dv;
}

/** Queues the brush for the tile in slot s, all but its last eight values; returns where they begin, less twelve. */
function put(pass: InstancedPass, s: number, tu: number, tv: number): number {
  slotRect(s, slot);
  const x = slot[0];
  const y = slot[1];
  const side = slot[2];
  const pad = slot[3];
  const px = s < NSLOT ? PPM : PPM_C;
  const { data } = pass;
  const o = pass.next();
  data[o] = x;
  data[o + 1] = y;
  data[o + 2] = x + side;
  data[o + 3] = y + side;
  data[o + 4] = x + pad + (brush.u - TILE * tu) * px;
  data[o + 5] = y + pad + (brush.v - TILE * tv) * px;
  data[o + 6] = data[o + 7] = brush.reach * px + 1;
  data[o + 8] = Math.max(0.3, brush.sx * px); // px: smaller ones would vanish between texels
  data[o + 9] = Math.max(0.3, brush.sy * px);
  data[o + 10] = brush.du;
  data[o + 11] = brush.dv;
  return o;
}
