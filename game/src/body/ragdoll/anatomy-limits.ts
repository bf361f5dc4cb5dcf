// anatomy-limits.ts: what distances can't tell: how far the upper arm turns about its own axis, and how far spine
// and neck bend. On a live body these act once per step like ligaments: softly, without adding speed, and giving
// way to what presses the limb. On the muscle targets they act at once and in full.

import { smooth } from '../../core/maths';
import type { ArmTwist, BallLimit } from '../shape/body-def';
import { D2R, HARD } from './constants';
import { _F1, _F2, _turn, endToward, frameOf, pairFrame, rotPt, rotPts, turnPts } from './geometry';
import { comesToRest } from './integrate';
import type { ArmRest, BallRest } from './prepare';
import type { Ragdoll } from './ragdoll';
import { STEP_MAX } from './switches';

/** `x`: the live positions or the muscle targets, `g`: the share corrected at once, `tgt`: x are targets. */
export function anatomy(rag: Ragdoll, x: Float32Array, g: number, tgt: boolean): void {
  if (rag.def.ARM_TWISTS) armTwist(rag, x, g, tgt, 0);
  // Only violence folds a body over; a corpse that sinks slowly over a low wall is left to hang.
  if (rag.def.BALL_LIMITS && (tgt || rag._violent)) ballLimits(rag, x, g, tgt, HARD);
}

/**
 * The particle from which an inelastic turn about `joint` judges motion, -1 for the ground: joints come to rest there, but a
 * body in motion must not be braked by them.
 */
export function judgedFrom(rag: Ragdoll, joint: number): number {
  return comesToRest(rag) ? -1 : joint;
}

// ---- ligaments

/** Whether the world or another creature pressed on particle i in the last step. */
export function isPressed({ _prevC, touchP }: Ragdoll, i: number): boolean {
  return _prevC[i] === 2 || touchP[i] === 1;
}

/** rad, the most that a joint yields: further out, a body looks broken. */
const GIVES = 10 * D2R;

/** s. A timer of 32 bits runs a little fast: 30 steps are no longer than a quarter second. */
export const ROUNDING = 1e-4;

/**
 * Counts for how long limit i has been `held` beyond its range, and lets it yield in the end: whatever holds a limb
 * there against a correction in every step is stronger than the limit.
 */
export function strain(
  time: Float32Array, // s
  yields: Uint8Array,
  i: number,
  excess: number, // rad
  held: boolean,
  h: number,
  heavy = 0.105, // rad: the time counts
  patience = 0.25, // s
): void {
  if (excess < 0.035 || !held) {
    time[i] = 0;
    yields[i] = 0;
  } else if (excess > heavy) {
    time[i] += h;
    if (time[i] > patience + ROUNDING) yields[i] = 1;
  }
}

/** Whether anatomical limit k yields to a contact on one of its particles; p2 and p3 may be -1. */
export function ligament(
  rag: Ragdoll,
  k: number,
  ex: number,
  tgt: boolean,
  p0: number,
  p1: number,
  p2: number,
  p3: number,
): boolean {
  if (tgt) return false;
  const pressed =
    isPressed(rag, p0) ||
    isPressed(rag, p1) ||
    (p2 >= 0 && isPressed(rag, p2)) ||
    (p3 >= 0 && isPressed(rag, p3));
  strain(rag.ligT, rag.ligOff, k, ex, pressed, rag._h);
  return rag.ligOff[k] === 1;
}

// ---- upper arms

/** The upper arm's rotation about its own axis, read from where the bent forearm points. `m` widens the range. */
export function armTwist(rag: Ragdoll, x: Float32Array, g: number, tgt: boolean, m: number): void {
  const { severed, fractured, armP, prep } = rag;
  const arms = rag.def.ARM_TWISTS;
  if (!arms) return;
  for (let i = 0; i < arms.length; i++) {
    const arm = arms[i];
    const humerus = arm.arm[0];
    const forearm = arm.arm[1];
    if (severed[humerus] || severed[forearm] || fractured[humerus] || fractured[forearm]) continue;
    if (!measureArm(x, arm, prep.armRest[i])) continue;
    const rot = _arm[3];
    const weight = _arm[4];
    const lo = arm.rot[0] * D2R - m;
    const hi = arm.rot[1] * D2R + m;
    if (rot >= lo && rot <= hi) {
      if (!tgt && m === 0) armP[i] = rot;
      continue;
    }
    let beyond = rot - endToward(tgt ? Number.NaN : armP[i], rot, lo, hi);
    if (beyond > Math.PI) beyond -= 2 * Math.PI;
    else if (beyond < -Math.PI) beyond += 2 * Math.PI;
    const excess = Math.abs(beyond);
    if (ligament(rag, i, excess * weight, tgt, arm.e, arm.w, arm.h, -1) && excess < GIVES) continue;
    const share = !tgt && excess > HARD ? 2 * g : g;
    const back = beyond * arm.side * share * weight;
    if (tgt) turnForearm(x, null, arm, back, -1);
    else turnArm(rag, x, arm, prep.armMask[i], Math.min(STEP_MAX, Math.max(-STEP_MAX, back)));
  }
}

/** The upper arm's direction, its rotation in rad (outwards positive), and how clearly the pose shows it, 0..1. */
const _arm = new Float64Array(5);

// False where the pose shows no rotation: a nearly straight elbow, or the arm far behind the body.
function measureArm(x: Float32Array, arm: ArmTwist, { N, rN }: ArmRest): boolean {
  const { fx, fy, side } = arm;
  const F = _F1;
  if (!pairFrame(x, fx[0] * 3, fx[1] * 3, fy[0] * 3, fy[1] * 3, F)) return false;
  const s = arm.s * 3;
  const e = arm.e * 3;
  const w = arm.w * 3;
  let ax = x[e] - x[s];
  let ay = x[e + 1] - x[s + 1];
  let az = x[e + 2] - x[s + 2];
  const al = Math.sqrt(ax * ax + ay * ay + az * az);
  if (al < 1e-4) return false;
  ax /= al;
  ay /= al;
  az /= al;
  const lx = ax * F[0] + ay * F[1] + az * F[2];
  const ly = ax * F[3] + ay * F[4] + az * F[5];
  const lz = ax * F[6] + ay * F[7] + az * F[8];
  const c = N[0] * lx + N[1] * ly + N[2] * lz;
  const reach = smooth((c + 0.7) / 0.4); // 1 within 107 degrees of the neutral direction, 0 beyond 134
  if (reach <= 0) return false;

  let bx = x[w] - x[e];
  let by = x[w + 1] - x[e + 1];
  let bz = x[w + 2] - x[e + 2];
  const bl = Math.sqrt(bx * bx + by * by + bz * bz);
  if (bl < 1e-4) return false;
  const along = (bx * ax + by * ay + bz * az) / bl;
  bx = bx / bl - along * ax;
  by = by / bl - along * ay;
  bz = bz / bl - along * az;
  const bent = along < 0 ? 1 : Math.sqrt(bx * bx + by * by + bz * bz);
  const clear = smooth((bent - 0.34) / 0.37); // 0 for an elbow bent less than 20 degrees, 1 from 45
  if (clear <= 0) return false;

  // r: where the elbow bends to without rotation, carried from N to the arm by the smallest turn
  const vx = N[1] * lz - N[2] * ly;
  const vy = N[2] * lx - N[0] * lz;
  const vz = N[0] * ly - N[1] * lx;
  const q = (vx * rN[0] + vy * rN[1] + vz * rN[2]) / (1 + c);
  const qx = c * rN[0] + vy * rN[2] - vz * rN[1] + q * vx;
  const qy = c * rN[1] + vz * rN[0] - vx * rN[2] + q * vy;
  const qz = c * rN[2] + vx * rN[1] - vy * rN[0] + q * vz;
  const rx = qx * F[0] + qy * F[3] + qz * F[6];
  const ry = qx * F[1] + qy * F[4] + qz * F[7];
  const rz = qx * F[2] + qy * F[5] + qz * F[8];
  const aside = (ry * bz - rz * by) * ax + (rz * bx - rx * bz) * ay + (rx * by - ry * bx) * az;
  _arm[0] = ax;
  _arm[1] = ay;
  _arm[2] = az;
  _arm[3] = -side * Math.atan2(aside, rx * bx + ry * by + rz * bz);
  _arm[4] = reach * clear;
  return true;
}

// About the upper arm's own axis, which changes neither the elbow's angle nor a length.
function turnForearm(
  x: Float32Array,
  px: Float32Array | null,
  { e, w, h }: ArmTwist,
  ang: number,
  from: number,
): void {
  rotPts(x, px, w, h, x[e * 3], x[e * 3 + 1], x[e * 3 + 2], _arm[0], _arm[1], _arm[2], ang, from);
}

function turnArm(rag: Ragdoll, x: Float32Array, arm: ArmTwist, mask: Uint8Array, ang: number): void {
  const { px, grabI, _holdMap } = rag;
  const { e, w, h } = arm;
  if (grabI !== w && grabI !== h && _holdMap[w] < 0 && _holdMap[h] < 0) {
    counterTwist(rag, mask, x[e * 3], x[e * 3 + 1], x[e * 3 + 2], _arm[0], _arm[1], _arm[2], ang);
    turnForearm(x, px, arm, ang, judgedFrom(rag, e));
    return;
  }
  // The hand is held: the elbow swings about the line from shoulder to wrist.
  const s = arm.s * 3;
  const ux = x[w * 3] - x[s];
  const uy = x[w * 3 + 1] - x[s + 1];
  const uz = x[w * 3 + 2] - x[s + 2];
  const l = Math.sqrt(ux * ux + uy * uy + uz * uz);
  if (l < 1e-4) return;
  rotPts(x, px, e, -1, x[s], x[s + 1], x[s + 2], ux / l, uy / l, uz / l, ang, judgedFrom(rag, arm.s));
}

/**
 * Turns the rest of the piece against a limb that is about to turn by e about the axis a through c, so that the
 * two cancel. `mask` flags what turns with the limb. An `inelastic` turn gives no speed.
 */
export function counterTwist(
  rag: Ragdoll,
  mask: Uint8Array,
  cx: number,
  cy: number,
  cz: number,
  ax: number,
  ay: number,
  az: number,
  e: number,
  inelastic = false,
): void {
  limbTurn[0] = cx;
  limbTurn[1] = cy;
  limbTurn[2] = cz;
  limbTurn[3] = ax;
  limbTurn[4] = ay;
  limbTurn[5] = az;
  limbTurn[6] = e;
  turnRest(rag, mask, inelastic ? rag.px : null);
}

/** Centre, axis and angle. As arguments of `turnRest` they would be allocated. */
const limbTurn = new Float64Array(7);

function turnRest(rag: Ragdoll, mask: Uint8Array, px: Float32Array | null): void {
  const { x, attached, detached, def } = rag;
  const { NP, MASS } = def;
  const cx = limbTurn[0];
  const cy = limbTurn[1];
  const cz = limbTurn[2];
  const ax = limbTurn[3];
  const ay = limbTurn[4];
  const az = limbTurn[5];
  let lead = 0;
  while (lead < NP && (!mask[lead] || attached[lead])) lead++;
  if (lead === NP) return;
  const piece = detached[lead];
  let limb = 0; // kg m2
  let rest = 0;
  for (let i = 0; i < NP; i++) {
    if (detached[i] !== piece) continue;
    const vx = x[i * 3] - cx;
    const vy = x[i * 3 + 1] - cy;
    const vz = x[i * 3 + 2] - cz;
    const along = vx * ax + vy * ay + vz * az;
    const inertia = MASS[i] * (vx * vx + vy * vy + vz * vz - along * along);
    if (mask[i]) limb += inertia;
    else rest += inertia;
  }
  if (rest < 1e-6) return;
  const ang = (-limbTurn[6] * limb) / rest;
  const c = Math.cos(ang);
  const s = Math.sin(ang);
  for (let i = 0; i < NP; i++) {
    if (detached[i] !== piece || mask[i] || attached[i]) continue;
    rotPt(x, px, i, cx, cy, cz, ax, ay, az, c, s);
  }
}

// ---- spine and neck

/**
 * Spine and neck bend inside an ellipse of forward and sideways bending, and twist so far. `m` widens both. With `whole`
 * the head is turned along with the chest.
 */
export function ballLimits(
  rag: Ragdoll,
  x: Float32Array,
  g: number,
  tgt: boolean,
  m: number,
  whole = true,
): void {
  const { severed, px, prep, def } = rag;
  const balls = def.BALL_LIMITS;
  if (!balls) return;
  const slot = def.ARM_TWISTS ? def.ARM_TWISTS.length : 0;
  for (let i = 0; i < balls.length; i++) {
    const ball = balls[i];
    const { cut, pivot, par, ch, opt, share } = ball;
    if (cut >= 0 && severed[cut]) continue;
    if (!frameOf(ball.pf, x, _F1) || !frameOf(ball.cf, x, _F2)) continue;
    if (!measureBall(ball, prep.ballRest[i], m)) continue;
    const excess = Math.max(_turn.ang, Math.abs(_turn.tw));
    const beside = par.length > 0 ? par[0] : ch[1];
    const yields = ligament(rag, slot + i, excess, tgt, pivot, ch[0], ch[ch.length - 1], beside);
    if (yields && excess < GIVES) continue;

    if (tgt) {
      _turn.ang *= g;
      _turn.tw *= g;
    } else {
      _turn.ang = Math.min(STEP_MAX, 2 * g * _turn.ang);
      _turn.tw = Math.min(STEP_MAX, Math.max(-STEP_MAX, 2 * g * _turn.tw));
    }
    _turn.ox = x[pivot * 3];
    _turn.oy = x[pivot * 3 + 1];
    _turn.oz = x[pivot * 3 + 2];
    _turn.pivot = judgedFrom(rag, pivot);
    const before = tgt ? null : px;
    turnPts(x, before, ch, share);
    if (whole && opt && !severed[opt.cut]) turnPts(x, before, opt.pts, share);
    if (share < 1) turnPts(x, before, par, share - 1);
  }
}

// Frames of parent and child are in _F1 and _F2. False inside the range; else `_turn` holds the turn that brings
// the child back to its edge.
function measureBall({ flex, lat, twist }: BallLimit, { y0, x0, e1, e2 }: BallRest, m: number): boolean {
  const P = _F1;
  const C = _F2;
  // The child's Y axis seen from the parent, and k = y0 x y: the axis of the swing that took it there
  const yx = C[3] * P[0] + C[4] * P[1] + C[5] * P[2];
  const yy = C[3] * P[3] + C[4] * P[4] + C[5] * P[5];
  const yz = C[3] * P[6] + C[4] * P[7] + C[5] * P[8];
  const kx = y0[1] * yz - y0[2] * yy;
  const ky = y0[2] * yx - y0[0] * yz;
  const kz = y0[0] * yy - y0[1] * yx;
  const cs = y0[0] * yx + y0[1] * yy + y0[2] * yz;
  const sn = Math.sqrt(kx * kx + ky * ky + kz * kz);
  const sc = sn > 1e-6 ? Math.atan2(sn, cs) / sn : 0;
  const forward = sc * (kx * e1[0] + ky * e1[1] + kz * e1[2]);
  const sideways = sc * (kx * e2[0] + ky * e2[1] + kz * e2[2]);
  const a = forward / ((forward >= 0 ? flex[1] : -flex[0]) * D2R + m);
  const b = sideways / (lat * D2R + m);
  const swing = Math.sqrt(a * a + b * b); // 1 on the edge of the ellipse

  _turn.tw = 0;
  if (twist !== null && cs > -0.9) {
    // The child's X axis against the rest one, carried along by the same swing
    const q = (kx * x0[0] + ky * x0[1] + kz * x0[2]) / (1 + cs);
    const rx = cs * x0[0] + ky * x0[2] - kz * x0[1] + q * kx;
    const ry = cs * x0[1] + kz * x0[0] - kx * x0[2] + q * ky;
    const rz = cs * x0[2] + kx * x0[1] - ky * x0[0] + q * kz;
    const xx = C[0] * P[0] + C[1] * P[1] + C[2] * P[2];
    const xy = C[0] * P[3] + C[1] * P[4] + C[2] * P[5];
    const xz = C[0] * P[6] + C[1] * P[7] + C[2] * P[8];
    const aside = (ry * xz - rz * xy) * yx + (rz * xx - rx * xz) * yy + (rx * xy - ry * xx) * yz;
    const angle = Math.atan2(aside, rx * xx + ry * xy + rz * xz);
    const lim = twist * D2R + m;
    _turn.tw = Math.min(lim, Math.max(-lim, angle)) - angle;
    _turn.tx = C[3];
    _turn.ty = C[4];
    _turn.tz = C[5];
  }
  _turn.ang = 0;
  if (swing > 1) aimAtEdge(y0, e1, e2, forward / swing, sideways / swing, yx, yy, yz);
  return swing > 1 || _turn.tw !== 0;
}

// The swing in `_turn` from the axis y to where it may be: y0 turned by f about e1 and l about e2, as one rotation.
function aimAtEdge(
  y0: ArrayLike<number>,
  e1: ArrayLike<number>,
  e2: ArrayLike<number>,
  f: number,
  l: number,
  yx: number,
  yy: number,
  yz: number,
): void {
  const ang = Math.sqrt(f * f + l * l);
  const nx = (f * e1[0] + l * e2[0]) / ang;
  const ny = (f * e1[1] + l * e2[1]) / ang;
  const nz = (f * e1[2] + l * e2[2]) / ang;
  const c = Math.cos(ang);
  const s = Math.sin(ang);
  const q = (1 - c) * (nx * y0[0] + ny * y0[1] + nz * y0[2]);
  const tx = c * y0[0] + s * (ny * y0[2] - nz * y0[1]) + q * nx;
  const ty = c * y0[1] + s * (nz * y0[0] - nx * y0[2]) + q * ny;
  const tz = c * y0[2] + s * (nx * y0[1] - ny * y0[0]) + q * nz;

  const wx = yy * tz - yz * ty;
  const wy = yz * tx - yx * tz;
  const wz = yx * ty - yy * tx;
  const sn = Math.sqrt(wx * wx + wy * wy + wz * wz);
  if (sn <= 1e-7) return;
  const P = _F1;
  _turn.ang = Math.atan2(sn, yx * tx + yy * ty + yz * tz);
  _turn.wx = (wx * P[0] + wy * P[3] + wz * P[6]) / sn;
  _turn.wy = (wx * P[1] + wy * P[4] + wz * P[7]) / sn;
  _turn.wz = (wx * P[2] + wy * P[5] + wz * P[8]) / sn;
}
