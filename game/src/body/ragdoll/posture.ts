// posture.ts: how a slack body comes to lie. Muscles keep the limbs of people on their feet in order. Without them
// distances and joint limits still allow what no person gets into: a shin that is turned out backwards, a trunk
// wrung like a cloth, an arm through the belly. Once per step a share of that is taken back, and none becomes speed.

import { clamp, smooth } from '../../core/maths';
import { S } from '../../core/settings';
import { armTwist, ballLimits, counterTwist, judgedFrom } from './anatomy-limits';
import { D2R, SLACK } from './constants';
import { _F1, pairFrame, turnAbout } from './geometry';
import { stretchHamstrings } from './hamstrings';
import { comesToRest } from './integrate';
import { type LegRow, limitRows } from './limit-rows';
import type { Ragdoll } from './ragdoll';
import { bodyCollide } from './self-contact';
import { STEP_MAX } from './switches';

const SHARE = 0.3; // of an excess, per step; the anatomical limits take twice that of a large one
const PART = 0.8; // of an overlap

export function keepPosture(rag: Ragdoll): void {
  const slack = isSlack(rag);
  if (!slack) {
    straightenLegs(rag, false);
    return;
  }
  const moves = !comesToRest(rag);
  if (moves) addMomentum(rag, 1);
  straightenLegs(rag, true);
  // The switch for anatomical joints brings its own limits for trunk and flesh.
  if (!S.body.anatomicalJoints) straightenTrunk(rag);
  if (moves) giveBack(rag);
}

function straightenTrunk(rag: Ragdoll): void {
  stretchHamstrings(rag);
  armTwist(rag, rag.x, SHARE, false, 0);
  // The head hangs from the chest: turned along step after step, it would rise off the floor and stay in the air.
  ballLimits(rag, rag.x, SHARE, false, 0, false);
  bodyCollide(rag, rag.x, PART, false);
}

function isSlack({ k }: Ragdoll): boolean {
  for (let i = 0; i < k.length; i++) if (k[i] > SLACK) return false;
  return true;
}

/** Momentum of the main body that its own joints took away, kg m per step; the last value is its mass. */
const lost = new Float64Array(4);

function addMomentum(rag: Ragdoll, sign: 1 | -1): void {
  const { x, px, attached, detached, def, invM } = rag;
  const handled = rag.grabI >= 0 || rag.hold.length > 0; // what a hand or a rope holds is heavier for this step
  if (sign > 0) lost.fill(0);
  lost[3] = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const m = handled ? 1 / invM[i] : def.MASS[i];
    lost[3] += m;
    for (let axis = 0; axis < 3; axis++) lost[axis] += sign * m * (x[o + axis] - px[o + axis]);
  }
}

/** Joints turn a body's parts against each other, and never stop or start the whole: a bent back would steer its fall. */
function giveBack(rag: Ragdoll): void {
  addMomentum(rag, -1);
  const { px, attached, detached } = rag;
  for (let i = 0, o = 0; i < attached.length; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    for (let axis = 0; axis < 3; axis++) px[o + axis] -= lost[axis] / lost[3];
  }
}

// ---- legs

const THIGH = 60 * D2R; // rotation about its own axis, either way
const SLOWLY = 0.002; // rad a step, with small steps: turned faster, a leg that hangs from a heap swings back for ever
const FOOT = 40 * D2R; // rotation about the shin, with that of the shin in a bent knee

// A thigh without rotation, in the pelvis's axes: this far forward, with the knee's axis along X. All that a hip allows
// lies within a right angle of it.
const NEUTRAL_Y = -Math.cos(0.3);
const NEUTRAL_Z = Math.sin(0.3);

/** `thighs`: not for somebody who crawls and drags the legs along: the shins would fly up at 4 m/s. */
function straightenLegs(rag: Ragdoll, thighs: boolean): void {
  const rows = limitRows(rag).legs;
  for (let i = 0; i < rows.length; i++) {
    const row = rows[i];
    if (!canTurn(rag, row) || !measureKnee(rag.x, row)) continue;
    if (!rag.fractured[row.tibia]) turnFoot(rag, row);
    if (thighs) turnThigh(rag, row);
  }
}

/** Slack, with a whole thigh: below a break the leg turns freely. */
function canTurn({ k, severed, fractured }: Ragdoll, { knee, foot, femur, tibia }: LegRow): boolean {
  if (k[knee] > SLACK || k[foot] > SLACK) return false;
  return !severed[femur] && !severed[tibia] && !fractured[femur];
}

// The leg at hand: directions of thigh and shin; the axis about which the knee is bent, to the left of a sound leg; and
// how clearly the pose shows it, 0 for a knee bent less than 20 degrees, 1 from 45.
const thigh = new Float64Array(3);
const shin = new Float64Array(3);
const axis = new Float64Array(3);
const clear = new Float64Array(1);

function measureKnee(x: Float32Array, { hip, knee, ankle }: LegRow): boolean {
  const k = knee * 3;
  let ax = x[k] - x[hip];
  let ay = x[k + 1] - x[hip + 1];
  let az = x[k + 2] - x[hip + 2];
  let sx = x[ankle] - x[k];
  let sy = x[ankle + 1] - x[k + 1];
  let sz = x[ankle + 2] - x[k + 2];
  const al = Math.sqrt(ax * ax + ay * ay + az * az);
  const sl = Math.sqrt(sx * sx + sy * sy + sz * sz);
  if (al < 1e-4 || sl < 1e-4) return false;
  ax /= al;
  ay /= al;
  az /= al;
  sx /= sl;
  sy /= sl;
  sz /= sl;
  const nx = ay * sz - az * sy;
  const ny = az * sx - ax * sz;
  const nz = ax * sy - ay * sx;
  const bent = Math.sqrt(nx * nx + ny * ny + nz * nz);
  if (bent < 1e-4) return false;
  const folded = ax * sx + ay * sy + az * sz < 0;
  clear[0] = folded ? 1 : smooth((bent - 0.34) / 0.37);
  thigh[0] = ax;
  thigh[1] = ay;
  thigh[2] = az;
  shin[0] = sx;
  shin[1] = sy;
  shin[2] = sz;
  axis[0] = nx / bent;
  axis[1] = ny / bent;
  axis[2] = nz / bent;
  return clear[0] > 0;
}

/** The foot stays in front of the shin, which is where shin x axis points. */
function turnFoot(rag: Ragdoll, { heel, toe, foot, sole }: LegRow): void {
  const { x } = rag;
  const sx = shin[0];
  const sy = shin[1];
  const sz = shin[2];
  const nx = axis[0];
  const ny = axis[1];
  const nz = axis[2];
  const fx = x[toe] - x[heel];
  const fy = x[toe + 1] - x[heel + 1];
  const fz = x[toe + 2] - x[heel + 2];
  const ahead = fx * (sy * nz - sz * ny) + fy * (sz * nx - sx * nz) + fz * (sx * ny - sy * nx);
  const back = wayBack(-(fx * nx + fy * ny + fz * nz), ahead, FOOT);
  if (back === 0) return;
  turnAbout(rag, foot, judgedFrom(rag, foot), shin, back, sole);
}

/** Shin and foot stay under the thigh. */
function turnThigh(rag: Ragdoll, { knee, frame, mask, lower }: LegRow): void {
  const { x } = rag;
  const F = _F1;
  if (!pairFrame(x, frame.x0, frame.x1, frame.y0, frame.y1, F)) return;
  const ax = thigh[0];
  const ay = thigh[1];
  const az = thigh[2];
  const nx = axis[0];
  const ny = axis[1];
  const nz = axis[2];
  const lx = ax * F[0] + ay * F[1] + az * F[2];
  const ly = ax * F[3] + ay * F[4] + az * F[5];
  const lz = ax * F[6] + ay * F[7] + az * F[8];
  const c = NEUTRAL_Y * ly + NEUTRAL_Z * lz;
  if (c < -0.7) return;
  // r: the knee's axis without rotation, X carried by the smallest turn from the neutral thigh to this one
  const vx = NEUTRAL_Y * lz - NEUTRAL_Z * ly;
  const vy = NEUTRAL_Z * lx;
  const vz = -NEUTRAL_Y * lx;
  const q = vx / (1 + c);
  const ux = c + q * vx;
  const uy = vz + q * vy;
  const uz = q * vz - vy;
  const rx = ux * F[0] + uy * F[3] + uz * F[6];
  const ry = ux * F[1] + uy * F[4] + uz * F[7];
  const rz = ux * F[2] + uy * F[5] + uz * F[8];
  const aside = nx * (ay * rz - az * ry) + ny * (az * rx - ax * rz) + nz * (ax * ry - ay * rx);
  let back = wayBack(aside, nx * rx + ny * ry + nz * rz, THIGH);
  if (back === 0) return;
  if (rag._v2 && rag.hold.length === 0) back = clamp(back, -SLOWLY, SLOWLY);
  const k = knee * 3;
  counterTwist(rag, mask, x[k], x[k + 1], x[k + 2], ax, ay, az, back);
  turnAbout(rag, knee, judgedFrom(rag, knee), thigh, back, lower);
}

/** What a step takes back, rad, of the angle with this sine and cosine (of any length) beyond `limit` either way. */
function wayBack(sin: number, cos: number, limit: number): number {
  const angle = Math.atan2(sin, cos);
  const excess = Math.abs(angle) - limit;
  if (excess <= 0) return 0;
  const back = Math.min(STEP_MAX, 2 * SHARE * excess) * clear[0];
  return angle > 0 ? -back : back;
}
