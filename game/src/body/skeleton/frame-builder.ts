// frame-builder.ts: builds the matrix of one bone at a time, for every kind of body: its origin by `setOrigin`, its axes by
// a builder, then `write`; or by `transport`, which writes it, too. These run for every body every frame and allocate nothing.
//
// Bone matrices are column-major 4x4: X the body's left, Y towards the bone's proximal end, Z forwards, origin.

import type { ComputeFrames, Particle, SkinBone } from '../shape/body-def';
import { invertRigid } from './transform';
import { across, addScaled, copy, cross, length, normalize, scale, set, type Vec, vec } from './vec';

// The bone being built.
const X = vec();
const Y = vec();
const Z = vec();
const origin = vec();

/** X as given, Y as near to the hint as a right angle allows. */
export function fromXY(x: Vec, hint: Vec): void {
  span(X, x, Y, hint);
  cross(Z, X, Y);
}

export function fromYX(y: Vec, hint: Vec): void {
  span(Y, y, X, hint);
  cross(Z, X, Y);
}

export function fromYZ(y: Vec, hint: Vec): void {
  span(Y, y, Z, hint);
  cross(X, Y, Z);
}

export function fromZY(z: Vec, hint: Vec): void {
  span(Z, z, Y, hint);
  cross(X, Y, Z);
}

/** Two unit axes at a right angle: the first along `main`, the second as near to `hint` as it can be. */
function span(first: Vec, main: Vec, second: Vec, hint: Vec): void {
  copy(first, main);
  normalize(first);
  copy(second, hint);
  across(second, first);
  if (second[0] ** 2 + second[1] ** 2 + second[2] ** 2 < 1e-18) {
    // The hint lies along the main axis: any direction across it will do.
    if (Math.abs(first[0]) < 0.6) set(second, 1, 0, 0);
    else set(second, 0, 1, 0);
    across(second, first);
  }
  normalize(second);
}

export function setOrigin(x: number, y: number, z: number): void {
  origin[0] = x;
  origin[1] = y;
  origin[2] = z;
}

export function originAt(x: Float32Array, i: Particle): void {
  origin[0] = x[3 * i];
  origin[1] = x[3 * i + 1];
  origin[2] = x[3 * i + 2];
}

/** At the centre of three particles. */
export function originAmid(x: Float32Array, i: Particle, j: Particle, k: Particle): void {
  for (let axis = 0; axis < 3; axis++) {
    origin[axis] = (x[3 * i + axis] + x[3 * j + axis] + x[3 * k + axis]) / 3;
  }
}

export function write(frames: Float32Array, bone: SkinBone): void {
  const o = 16 * bone;
  column(frames, o, X, 0);
  column(frames, o + 4, Y, 0);
  column(frames, o + 8, Z, 0);
  column(frames, o + 12, origin, 1);
}

function column(frames: Float32Array, o: number, v: Vec, w: number): void {
  frames[o] = v[0];
  frames[o + 1] = v[1];
  frames[o + 2] = v[2];
  frames[o + 3] = w;
}

const aim = vec();
let aimSet = false;

/**
 * Turns the Z of the next bone that `transport` builds towards a direction across its axis, whose length says how
 * far: 1 is all the way.
 */
export function aimTwist(z: Vec): void {
  copy(aim, z);
  aimSet = true;
}

const LOST = 0.35; // length of the old Z across the new axis, below which it says nothing about the twist
const CLEAR = 0.2; // squared length of the parent's Z across the axis, above which the twist can be judged by it

/**
 * Writes a bone of which only the long axis is known. Its twist carries over from the last call, which left
 * its Z in `zt`; it is drawn towards the reference bone by `pull` and kept within `limit` rad of it (negative: free).
 *
 * In plain numbers, since most of the frames' time is spent here: with the functions of vec.ts, a whole body took
 * 4.2 us instead of 2.3.
 */
export function transport(
  frames: Float32Array,
  zt: Float32Array,
  bone: SkinBone,
  reference: SkinBone,
  axis: Vec,
  limit: number,
  pull: number,
): void {
  const k = 1 / (Math.sqrt(axis[0] ** 2 + axis[1] ** 2 + axis[2] ** 2) || 1);
  const yx = k * axis[0];
  const yy = k * axis[1];
  const yz = k * axis[2];

  // The parent's Z, as far as it lies across the axis.
  let px = frames[16 * reference + 8];
  let py = frames[16 * reference + 9];
  let pz = frames[16 * reference + 10];
  const pAlong = px * yx + py * yy + pz * yz;
  px -= pAlong * yx;
  py -= pAlong * yy;
  pz -= pAlong * yz;
  const clear = px * px + py * py + pz * pz;

  const judged = limit >= 0 && clear > CLEAR;
  if (judged) {
    const unit = 1 / Math.sqrt(clear);
    px *= unit;
    py *= unit;
    pz *= unit;
  }
  let zx = px;
  let zy = py;
  let zz = pz;
  if (judged && limit === 0) aimSet = false;
  else {
    // This bone's Z of the last call, likewise; the parent's where the axis has swung into it.
    const ox = zt[3 * bone];
    const oy = zt[3 * bone + 1];
    const oz = zt[3 * bone + 2];
    const along = ox * yx + oy * yy + oz * yz;
    zx = ox - along * yx;
    zy = oy - along * yy;
    zz = oz - along * yz;
    const kept = Math.sqrt(zx * zx + zy * zy + zz * zz);
    if (kept >= LOST) {
      const share = pull * kept * (judged ? clear * Math.sqrt(clear) : clear);
      zx += share * px;
      zy += share * py;
      zz += share * pz;
    } else if (clear > 1e-6) {
      zx = px;
      zy = py;
      zz = pz;
    } else {
      zx = -yz * yx;
      zy = -yz * yy;
      zz = 1 - yz * yz;
    }
    const unit = 1 / (Math.sqrt(zx * zx + zy * zy + zz * zz) || 1);
    zx *= unit;
    zy *= unit;
    zz *= unit;
    if (aimSet) {
      Z[0] = zx;
      Z[1] = zy;
      Z[2] = zz;
      turnToAim();
      zx = Z[0];
      zy = Z[1];
      zz = Z[2];
    }
    const cos = judged ? Math.cos(limit) : -2; // free
    if (zx * px + zy * py + zz * pz < cos) {
      // At the limit: s is the parent's Z after a quarter turn about the axis.
      const sx = yy * pz - yz * py;
      const sy = yz * px - yx * pz;
      const sz = yx * py - yy * px;
      const sin = zx * sx + zy * sy + zz * sz < 0 ? -Math.sin(limit) : Math.sin(limit);
      zx = cos * px + sin * sx;
      zy = cos * py + sin * sy;
      zz = cos * pz + sin * sz;
    }
  }
  const t = 3 * bone;
  zt[t] = zx;
  zt[t + 1] = zy;
  zt[t + 2] = zz;
  const o = 16 * bone;
  frames[o] = yy * zz - yz * zy;
  frames[o + 1] = yz * zx - yx * zz;
  frames[o + 2] = yx * zy - yy * zx;
  frames[o + 3] = 0;
  frames[o + 4] = yx;
  frames[o + 5] = yy;
  frames[o + 6] = yz;
  frames[o + 7] = 0;
  frames[o + 8] = zx;
  frames[o + 9] = zy;
  frames[o + 10] = zz;
  frames[o + 11] = 0;
  column(frames, o + 12, origin, 1);
}

function turnToAim(): void {
  aimSet = false;
  scale(Z, 1 - length(aim));
  addScaled(Z, aim, 1);
  if (length(Z) < 1e-3) copy(Z, aim);
  normalize(Z);
}

/** The frames of the rest pose and their inverses, 16 numbers a bone. */
export function restFrames(
  rest: Float32Array,
  bones: number,
  compute: ComputeFrames,
): { frames: Float32Array; inv: Float32Array } {
  const frames = new Float32Array(16 * bones);
  const inv = new Float32Array(16 * bones);
  const forward = new Float32Array(3 * bones).map((_, i) => (i % 3 === 2 ? 1 : 0));
  compute(rest, frames, forward);
  for (let o = 0; o < frames.length; o += 16) invertRigid(frames, o, inv, o);
  return { frames, inv };
}
