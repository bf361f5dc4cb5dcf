// bent-legs.ts: how far a live leg with a bent knee turns: the thigh about its own axis, and the foot about the shin. The line
// from hip to ankle, about which `limbTwist` judges a straight leg, shows neither once the leg is folded: the thigh would get
// on backwards unseen, and be thrown over at once as soon as it is seen. No turn gives speed: people who lie would never rest.

import { counterTwist } from './anatomy-limits';
import { D2R } from './constants';
import { turnAbout } from './geometry';
import type { LegRow } from './limit-rows';
import type { Ragdoll } from './ragdoll';

const HIP = 50 * D2R; // inwards and outwards
const FOOT = 45 * D2R; // with what a bent knee adds
const WELL_INSIDE = 8 * D2R; // no step leads from there beyond a limit
const [HIP_COS, HIP_INNER] = [Math.cos(HIP), Math.cos(HIP - WELL_INSIDE)];
const [FOOT_COS, FOOT_INNER] = [Math.cos(FOOT), Math.cos(FOOT - WELL_INSIDE)];

/** Sine of the knee's bend from which on it shows how the thigh is turned: 12 degrees. */
const BENT = 0.2;
// rad per round, the most that each turns back. A foot that the floor holds needs more.
const HIP_STEP = 0.04;
const FOOT_STEP = 0.06;

// Thigh and shin as directions of length 1, where the thigh's front would be if the hip had not turned, and the sine of the knee's
// bend. They are read one number at a time: `const [x, y, z] = thigh` would allocate an iterator and its results.
const thigh = new Float64Array(3);
const shin = new Float64Array(3);
const front = new Float64Array(4);
const bend = new Float64Array(1);

export type BentLeg = 'straight' | 'turned' | 'at ease';

/** `F` holds the pelvis's axes. 'straight' leaves the leg to others; at ease, it needs no further look in this step. */
export function turnBentLeg(rag: Ragdoll, row: LegRow, F: Float64Array): BentLeg {
  const { x } = rag;
  const knee = row.knee * 3;
  if (!measure(x, row, knee)) return 'straight';
  const hipAtEase = turnThigh(rag, row, knee, F);
  const footAtEase = turnFoot(rag, row);
  return hipAtEase && footAtEase ? 'at ease' : 'turned';
}

function measure(x: Float32Array, { hip, ankle }: LegRow, knee: number): boolean {
  let along = 0;
  let thigh2 = 0;
  let shin2 = 0;
  for (let axis = 0; axis < 3; axis++) {
    const a = x[knee + axis] - x[hip + axis];
    const s = x[ankle + axis] - x[knee + axis];
    thigh[axis] = a;
    shin[axis] = s;
    along += a * s;
    thigh2 += a * a;
    shin2 += s * s;
  }
  const cos2 = (along * along) / (thigh2 * shin2);
  if (!(along < 0 || cos2 < 1 - BENT * BENT)) return false;
  bend[0] = Math.sqrt(1 - cos2);
  const perThigh = 1 / Math.sqrt(thigh2);
  const perShin = 1 / Math.sqrt(shin2);
  for (let axis = 0; axis < 3; axis++) {
    thigh[axis] *= perThigh;
    shin[axis] *= perShin;
  }
  return bend[0] > 0.1; // folded flat onto itself it shows nothing
}

/** The shin points away from the front of its thigh. Returns whether that is well inside the range. */
function turnThigh(rag: Ragdoll, row: LegRow, knee: number, F: Float64Array): boolean {
  carryFront(row, F, thigh, front);
  const rx = front[0];
  const ry = front[1];
  const rz = front[2];
  const length = Math.sqrt(rx * rx + ry * ry + rz * rz);
  if (front[3] < -0.85 || length <= 0.2) return true; // up along the trunk any turn would be the smallest
  const ax = thigh[0];
  const ay = thigh[1];
  const az = thigh[2];
  const sx = shin[0];
  const sy = shin[1];
  const sz = shin[2];
  const across = length * bend[0];
  const ahead = -(sx * rx + sy * ry + sz * rz);
  if (ahead > HIP_COS * across) return ahead > HIP_INNER * across;
  const aside = -(sx * (ay * rz - az * ry) + sy * (az * rx - ax * rz) + sz * (ax * ry - ay * rx));
  const turned = Math.atan2(aside, ahead);
  const e = Math.min(HIP_STEP, Math.abs(turned) - HIP) * -Math.sign(turned);
  // The trunk turns against it: where the floor holds the shin, the body rolls instead.
  const { x } = rag;
  counterTwist(rag, row.lowerMask, x[knee], x[knee + 1], x[knee + 2], ax, ay, az, e, true);
  turnAbout(rag, row.knee, row.knee, thigh, e, row.lower);
  return false;
}

/**
 * Writes the leg's rest front, carried by the smallest turn from the rest leg to the direction `way`, as far as it lies across
 * that; then the turn's cosine. `F` holds the pelvis's axes.
 */
export function carryFront(
  { axis, fwd }: LegRow,
  F: Float64Array,
  way: Float64Array,
  out: Float64Array,
): void {
  const ax = way[0];
  const ay = way[1];
  const az = way[2];
  const cx = ax * F[0] + ay * F[1] + az * F[2];
  const cy = ax * F[3] + ay * F[4] + az * F[5];
  const cz = ax * F[6] + ay * F[7] + az * F[8];
  const c = axis[0] * cx + axis[1] * cy + axis[2] * cz;
  const vx = axis[1] * cz - axis[2] * cy;
  const vy = axis[2] * cx - axis[0] * cz;
  const vz = axis[0] * cy - axis[1] * cx;
  const q = (vx * fwd[0] + vy * fwd[1] + vz * fwd[2]) / (1 + c);
  const lx = c * fwd[0] + vy * fwd[2] - vz * fwd[1] + q * vx;
  const ly = c * fwd[1] + vz * fwd[0] - vx * fwd[2] + q * vy;
  const lz = c * fwd[2] + vx * fwd[1] - vy * fwd[0] + q * vz;
  const rx = lx * F[0] + ly * F[3] + lz * F[6];
  const ry = lx * F[1] + ly * F[4] + lz * F[7];
  const rz = lx * F[2] + ly * F[5] + lz * F[8];
  const along = rx * ax + ry * ay + rz * az;
  out[0] = rx - along * ax;
  out[1] = ry - along * ay;
  out[2] = rz - along * az;
  out[3] = c;
}

/** The foot points to the front of its shin, where the thigh would go on. Returns whether it is well inside the range. */
function turnFoot(rag: Ragdoll, { heel, toe, sole, foot }: LegRow): boolean {
  const { x } = rag;
  const ax = thigh[0];
  const ay = thigh[1];
  const az = thigh[2];
  const sx = shin[0];
  const sy = shin[1];
  const sz = shin[2];
  const fx = x[toe] - x[heel];
  const fy = x[toe + 1] - x[heel + 1];
  const fz = x[toe + 2] - x[heel + 2];
  const as = ax * sx + ay * sy + az * sz;
  const fs = fx * sx + fy * sy + fz * sz;
  const across = Math.sqrt(Math.max(0, fx * fx + fy * fy + fz * fz - fs * fs)) * bend[0];
  const ahead = fx * ax + fy * ay + fz * az - fs * as;
  if (ahead > FOOT_COS * across) return ahead > FOOT_INNER * across;
  const aside = fx * (sy * az - sz * ay) + fy * (sz * ax - sx * az) + fz * (sx * ay - sy * ax);
  const turned = Math.atan2(aside, ahead);
  const e = Math.min(FOOT_STEP, Math.abs(turned) - FOOT) * -Math.sign(turned);
  turnAbout(rag, foot, foot, shin, e, sole);
  return false;
}
