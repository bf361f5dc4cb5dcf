// geometry.ts: frames, turns and closest points for joint limits and contacts. Vectors are flat, particle i at
// 3i. The results lie in records shared by all callers: read them before the next call. Only `nrm` and
// `swingApply` allocate, so they serve rest data alone.

import { FRACTION } from '../../core/maths';
import type { AxisFrame, Particle } from '../shape/body-def';

type Vec = ArrayLike<number>;

/** Unit axes written by `basis`. */
export const _bx = new Float64Array(3);
export const _by = new Float64Array(3);
export const _bz = new Float64Array(3);

/** Parent and child frames of a ball joint: X, Y and Z axis, three numbers each. */
export const _F1 = new Float64Array(9);
export const _F2 = new Float64Array(9);

/**
 * What `turnPts` does: a swing by `ang` about w, then a twist by `tw` about t, both through o. There lies the particle
 * `pivot`, -1 for none.
 */
export const _turn = {
  ox: FRACTION,
  oy: FRACTION,
  oz: FRACTION,
  pivot: -1,
  wx: FRACTION,
  wy: FRACTION,
  wz: FRACTION,
  ang: FRACTION,
  tx: FRACTION,
  ty: FRACTION,
  tz: FRACTION,
  tw: FRACTION,
};

/** Result of `segSeg`: where the closest points lie on both segments, 0..1, and first point minus second. */
export const _ss = { s: FRACTION, t: FRACTION, dx: FRACTION, dy: FRACTION, dz: FRACTION };

const TINY = 1e-6; // m, a shorter axis has no direction

const difference = [new Float64Array(3), new Float64Array(3)] as const;

/** Particle a minus particle b, in the first or the second shared vector. */
export function vec(a: Particle, b: Particle, x: Vec, second = false): Float64Array {
  const out = difference[second ? 1 : 0];
  for (let k = 0; k < 3; k++) out[k] = x[a * 3 + k] - x[b * 3 + k];
  return out;
}

/** A copy of v with length 1; a zero vector stays zero. */
export function nrm(v: Vec): number[] {
  const l = Math.hypot(v[0], v[1], v[2]) || 1;
  return [v[0] / l, v[1] / l, v[2] / l];
}

/** Axes with x along X and y in the plane of X and Y; false when those have no plane. */
export function basis(X: Vec, Y: Vec): boolean {
  ends.set(X, 0);
  ends.set(Y, 6);
  if (!pairFrame(ends, 0, 3, 6, 9, frame)) return false;
  for (let k = 0; k < 3; k++) {
    _bx[k] = frame[k];
    _by[k] = frame[3 + k];
    _bz[k] = frame[6 + k];
  }
  return true;
}

const ends = new Float32Array(12); // X, the origin, Y, the origin
const frame = new Float64Array(9);

/** The frame of two particle pairs, axes as 9 numbers; false, and F untouched, when it is degenerate. */
export function frameOf({ p, s, yz }: AxisFrame, x: Float32Array, F: Float64Array): boolean {
  if (!pairFrame(x, p[0] * 3, p[1] * 3, s[0] * 3, s[1] * 3, F)) return false;
  if (yz) {
    // The axes so far are Y, Z, X.
    for (let k = 0; k < 3; k++) {
      const first = F[k];
      F[k] = F[6 + k];
      F[6 + k] = F[3 + k];
      F[3 + k] = first;
    }
  }
  return true;
}

/** X along particles x0 - x1, Y along y0 - y1 with its X part removed, Z = X x Y. Takes offsets, 3i. */
export function pairFrame(
  x: Float32Array,
  x0: number,
  x1: number,
  y0: number,
  y1: number,
  F: Float64Array,
): boolean {
  let px = x[x0] - x[x1];
  let py = x[x0 + 1] - x[x1 + 1];
  let pz = x[x0 + 2] - x[x1 + 2];
  const pl = Math.sqrt(px * px + py * py + pz * pz);
  if (pl < TINY) return false;
  const p1 = 1 / pl;
  px *= p1;
  py *= p1;
  pz *= p1;
  let sx = x[y0] - x[y1];
  let sy = x[y0 + 1] - x[y1 + 1];
  let sz = x[y0 + 2] - x[y1 + 2];
  const along = sx * px + sy * py + sz * pz;
  sx -= along * px;
  sy -= along * py;
  sz -= along * pz;
  const sl = Math.sqrt(sx * sx + sy * sy + sz * sz);
  if (sl < TINY) return false;
  const s1 = 1 / sl;
  sx *= s1;
  sy *= s1;
  sz *= s1;
  F[0] = px;
  F[1] = py;
  F[2] = pz;
  F[3] = sx;
  F[4] = sy;
  F[5] = sz;
  F[6] = py * sz - pz * sy;
  F[7] = pz * sx - px * sz;
  F[8] = px * sy - py * sx;
  return true;
}

/** r after the smallest rotation that takes a to b, all of length 1; b = -a has no such rotation. */
export function swingApply(a: Vec, b: Vec, r: Vec): number[] {
  const vx = a[1] * b[2] - a[2] * b[1];
  const vy = a[2] * b[0] - a[0] * b[2];
  const vz = a[0] * b[1] - a[1] * b[0];
  const c = a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
  const k = (vx * r[0] + vy * r[1] + vz * r[2]) / (1 + c);
  return nrm([
    c * r[0] + vy * r[2] - vz * r[1] + k * vx,
    c * r[1] + vz * r[0] - vx * r[2] + k * vy,
    c * r[2] + vx * r[1] - vy * r[0] + k * vz,
  ]);
}

// The turn at hand: its centre, its axis (length 1), and the angle's cosine and sine. Numbers travel here: the engine would
// allocate them as arguments of anything that is too long to be inlined.
const about = new Float64Array(8);

function aim(
  cx: number,
  cy: number,
  cz: number,
  kx: number,
  ky: number,
  kz: number,
  c: number,
  s: number,
): void {
  about[0] = cx;
  about[1] = cy;
  about[2] = cz;
  about[3] = kx;
  about[4] = ky;
  about[5] = kz;
  about[6] = c;
  about[7] = s;
}

/**
 * Turns particle i about the axis k (length 1) through c, by the angle with this cosine and sine. With px, a real
 * body's previous positions, the turn is inelastic: it may stop motion against it but never becomes speed. That motion
 * is seen from the particle `pivot`, if there is one at c: a falling body must not be braked by its own joints.
 */
export function rotPt(
  x: Float32Array,
  px: Float32Array | null,
  i: Particle,
  cx: number,
  cy: number,
  cz: number,
  kx: number,
  ky: number,
  kz: number,
  c: number,
  s: number,
  pivot = -1,
): void {
  aim(cx, cy, cz, kx, ky, kz, c, s);
  turn(x, px, i, pivot);
}

/** `rotPt` by an angle for particle i and, when j >= 0, for j too. */
export function rotPts(
  x: Float32Array,
  px: Float32Array | null,
  i: Particle,
  j: Particle,
  cx: number,
  cy: number,
  cz: number,
  kx: number,
  ky: number,
  kz: number,
  ang: number,
  pivot = -1,
): void {
  aim(cx, cy, cz, kx, ky, kz, Math.cos(ang), Math.sin(ang));
  turn(x, px, i, pivot);
  if (j >= 0) turn(x, px, j, pivot);
}

function turn(x: Float32Array, px: Float32Array | null, i: Particle, pivot: number): void {
  const kx = about[3];
  const ky = about[4];
  const kz = about[5];
  const c = about[6];
  const s = about[7];
  const o = i * 3;
  const x0 = x[o];
  const y0 = x[o + 1];
  const z0 = x[o + 2];
  const vx = x0 - about[0];
  const vy = y0 - about[1];
  const vz = z0 - about[2];
  // Rodrigues: c v + s (k x v) + (1 - c)(k . v) k
  const q = (1 - c) * (kx * vx + ky * vy + kz * vz);
  const x1 = about[0] + c * vx + s * (ky * vz - kz * vy) + q * kx;
  const y1 = about[1] + c * vy + s * (kz * vx - kx * vz) + q * ky;
  const z1 = about[2] + c * vz + s * (kx * vy - ky * vx) + q * kz;
  x[o] = x1;
  x[o + 1] = y1;
  x[o + 2] = z1;
  if (!px) return;

  let ux = x1 - x0;
  let uy = y1 - y0;
  let uz = z1 - z0;
  const moved = Math.sqrt(ux * ux + uy * uy + uz * uz);
  if (moved < 1e-9) return;
  ux /= moved;
  uy /= moved;
  uz /= moved;
  let before = (x0 - px[o]) * ux + (y0 - px[o + 1]) * uy + (z0 - px[o + 2]) * uz;
  if (pivot >= 0) {
    const p = pivot * 3;
    before -= (x[p] - px[p]) * ux + (x[p + 1] - px[p + 1]) * uy + (x[p + 2] - px[p + 2]) * uz;
  }
  const gained = Math.min(before + moved, moved);
  if (gained <= 0) return;
  px[o] += gained * ux;
  px[o + 1] += gained * uy;
  px[o + 2] += gained * uz;
}

/** Turns particles by the share f of what `_turn` holds. */
export function turnPts(x: Float32Array, px: Float32Array | null, pts: readonly Particle[], f: number): void {
  const { ox, oy, oz, pivot } = _turn;
  const swing = _turn.ang * f;
  if (swing !== 0) {
    aim(ox, oy, oz, _turn.wx, _turn.wy, _turn.wz, Math.cos(swing), Math.sin(swing));
    for (let k = 0; k < pts.length; k++) turn(x, px, pts[k], pivot);
  }
  const twist = _turn.tw * f;
  if (twist !== 0) {
    aim(ox, oy, oz, _turn.tx, _turn.ty, _turn.tz, Math.cos(twist), Math.sin(twist));
    for (let k = 0; k < pts.length; k++) turn(x, px, pts[k], pivot);
  }
}

/** Turns particles by an angle about an axis (length 1) through the particle `joint`. For `pivot` see `_turn`. */
export function turnAbout(
  { x, px }: { readonly x: Float32Array; readonly px: Float32Array },
  joint: Particle,
  pivot: Particle,
  axis: Float64Array,
  angle: number,
  pts: readonly Particle[],
): void {
  _turn.ox = x[joint * 3];
  _turn.oy = x[joint * 3 + 1];
  _turn.oz = x[joint * 3 + 2];
  _turn.pivot = pivot;
  _turn.wx = axis[0];
  _turn.wy = axis[1];
  _turn.wz = axis[2];
  _turn.ang = angle;
  _turn.tw = 0;
  turnPts(x, px, pts, 1);
}

/** Closest points of the segments a1-b1 and a2-b2, into `_ss`; false when either has no length. */
export function segSeg(x: Vec, a1: Particle, b1: Particle, a2: Particle, b2: Particle): boolean {
  const p1 = a1 * 3;
  const q1 = b1 * 3;
  const p2 = a2 * 3;
  const q2 = b2 * 3;
  const ux = x[q1] - x[p1];
  const uy = x[q1 + 1] - x[p1 + 1];
  const uz = x[q1 + 2] - x[p1 + 2];
  const vx = x[q2] - x[p2];
  const vy = x[q2 + 1] - x[p2 + 1];
  const vz = x[q2 + 2] - x[p2 + 2];
  const rx = x[p1] - x[p2];
  const ry = x[p1 + 1] - x[p2 + 1];
  const rz = x[p1 + 2] - x[p2 + 2];
  const a = ux * ux + uy * uy + uz * uz;
  const e = vx * vx + vy * vy + vz * vz;
  if (a < 1e-10 || e < 1e-10) return false;
  const b = ux * vx + uy * vy + uz * vz;
  const c = ux * rx + uy * ry + uz * rz;
  const f = vx * rx + vy * ry + vz * rz;
  const den = a * e - b * b;
  let s = den > 1e-10 ? Math.min(1, Math.max(0, (b * f - c * e) / den)) : 0;
  let t = (b * s + f) / e;
  if (t < 0) {
    t = 0;
    s = Math.min(1, Math.max(0, -c / a));
  } else if (t > 1) {
    t = 1;
    s = Math.min(1, Math.max(0, (b - c) / a));
  }
  _ss.s = s;
  _ss.t = t;
  _ss.dx = rx + s * ux - t * vx;
  _ss.dy = ry + s * uy - t * vy;
  _ss.dz = rz + s * uz - t * vz;
  return true;
}

/** Moves the point at s (0 at a, 1 at b) of a segment by exactly d, with the smallest moves of its ends. */
export function addSeg(
  x: Float32Array,
  a: Particle,
  b: Particle,
  s: number,
  dx: number,
  dy: number,
  dz: number,
): void {
  const share = 1 / ((1 - s) * (1 - s) + s * s);
  const wa = (1 - s) * share;
  const wb = s * share;
  x[a * 3] += dx * wa;
  x[a * 3 + 1] += dy * wa;
  x[a * 3 + 2] += dz * wa;
  x[b * 3] += dx * wb;
  x[b * 3 + 1] += dy * wb;
  x[b * 3 + 2] += dz * wb;
}

/** The angle a, or when it lies outside the range the end that is nearer around the circle; hi on a tie. */
export function clampCirc(a: number, lo: number, hi: number): number {
  if (a >= lo && a <= hi) return a;
  return arc(a - lo) < arc(a - hi) ? lo : hi;
}

/** The end of a range nearer to the last angle seen inside it, or around the circle when there was none (NaN). */
export function endToward(last: number, angle: number, lo: number, hi: number): number {
  if (Number.isNaN(last)) return clampCirc(angle, lo, hi);
  return Math.abs(last - lo) < Math.abs(last - hi) ? lo : hi;
}

const FULL_TURN = 2 * Math.PI;

function arc(d: number): number {
  return Math.abs(d - FULL_TURN * Math.floor((d + Math.PI) / FULL_TURN));
}
