// twist-limits.ts: how far the head turns about the neck and a leg about itself. Like the other joint limits these run in
// every constraint iteration and leave a sound pose untouched.

import { S } from '../../core/settings';
import { counterTwist, judgedFrom, strain } from './anatomy-limits';
import { carryFront, turnBentLeg } from './bent-legs';
import { D2R, LIMP_K } from './constants';
import { pairFrame } from './geometry';
import { atEase, type FrameRow, type LegRow, limitRows } from './limit-rows';
import type { Ragdoll } from './ragdoll';
import { CAPK, NEW } from './switches';

const legsAtEase = atEase();
let headAtEase: Ragdoll | null = null;

/** The trunk's axes for the part at hand: X, Y, Z. */
const F = new Float64Array(9);

const setFrame = (x: Float32Array, { x0, x1, y0, y1 }: FrameRow) => pairFrame(x, x0, x1, y0, y1, F);

/** The face turns about the neck only so far from the chest's front. */
export function headTwist(rag: Ragdoll, first = true): void {
  const row = limitRows(rag).head;
  if (!row || rag.severed[row.cut]) return;
  if (!first && headAtEase === rag) return;
  headAtEase = null;
  const { x, invM } = rag;
  const { head, face, neck } = row;
  if (!setFrame(x, row.frame)) return;
  const ax = x[head] - x[neck];
  const ay = x[head + 1] - x[neck + 1];
  const az = x[head + 2] - x[neck + 2];
  const a2 = ax * ax + ay * ay + az * az;
  if (a2 < 1e-10) return;

  // r: the chest's front, p: the face, both across the neck
  const fx = x[face] - x[head];
  const fy = x[face + 1] - x[head + 1];
  const fz = x[face + 2] - x[head + 2];
  const forward = (F[6] * ax + F[7] * ay + F[8] * az) / a2;
  const rise = (fx * ax + fy * ay + fz * az) / a2;
  let rx = F[6] - forward * ax;
  let ry = F[7] - forward * ay;
  let rz = F[8] - forward * az;
  const px = fx - rise * ax;
  const py = fy - rise * ay;
  const pz = fz - rise * az;
  const rl = Math.sqrt(rx * rx + ry * ry + rz * rz);
  const pl = Math.sqrt(px * px + py * py + pz * pz);
  const ahead = px * rx + py * ry + pz * rz;
  if (first && ahead > row.innerCos * pl * rl) headAtEase = rag;
  if (ahead >= row.yawCos * pl * rl) return;
  if (rl < 0.3 || pl < 1e-4) return; // the head lies on the chest or the back, or the face on the axis

  rx /= rl;
  ry /= rl;
  rz /= rl;
  const al = Math.sqrt(a2);
  const sx = (ay * rz - az * ry) / al;
  const sy = (az * rx - ax * rz) / al;
  const sz = (ax * ry - ay * rx) / al;
  const front = pl * row.yawCos;
  const aside = px * sx + py * sy + pz * sz < 0 ? -pl * row.yawSin : pl * row.yawSin;
  const ex = front * rx + aside * sx - px;
  const ey = front * ry + aside * sy - py;
  const ez = front * rz + aside * sz - pz;
  const wf = invM[face / 3];
  const wh = invM[head / 3];
  const k = 0.85 / (wf + wh);
  x[face] += k * wf * ex;
  x[face + 1] += k * wf * ey;
  x[face + 2] += k * wf * ez;
  x[head] -= k * wh * ex;
  x[head + 1] -= k * wh * ey;
  x[head + 2] -= k * wh * ez;
}

const BROKEN_LEG = 50 * D2R; // more play in a broken leg, earlier rules only

const GIVES = 15 * D2R; // the most a leg yields: beyond it, it would be on backwards
const FALLING_K = 0.5; // muscle strength below which a leg carries nobody; who falls drops below it within 0.1 s

/** The foot turns about the line from hip to ankle only so far from where the pelvis faces. */
export function limbTwist(rag: Ragdoll, first: boolean, passive: boolean): void {
  const { x, severed, fractured, k } = rag;
  const rows = limitRows(rag).legs;
  let current: FrameRow | null = null;
  const { joints } = legsAtEase;
  const known = !first && legsAtEase.body === rag;
  if (first) legsAtEase.body = rag;
  for (let i = 0; i < rows.length; i++) {
    if (known && joints[i]) continue;
    joints[i] = 0;
    const row = rows[i];
    if (severed[row.femur] || severed[row.tibia]) continue;
    const broken = fractured[row.femur] || fractured[row.tibia];
    if (NEW && broken) continue; // below the break the leg turns freely
    if (row.frame !== current) {
      current = null;
      if (!setFrame(x, row.frame)) continue;
      current = row.frame;
    }
    const strength = k[row.knee];
    if (NEW && !rag.limp && strength > LIMP_K && strength < FALLING_K) {
      const leg = turnBentLeg(rag, row, F);
      if (leg === 'turned') current = null;
      else if (leg === 'at ease') joints[i] = 1;
      if (leg !== 'straight') continue;
    }
    if (!measureLeg(x, row)) continue;
    const aside = _leg[4];
    const ahead = _leg[5];
    const length = Math.sqrt(ahead * ahead + aside * aside);
    if (!first && !broken && ahead > row.limCos * length) continue; // a step's first angle will do for who reads it
    if (first && ahead > row.innerCos * length) joints[i] = 1;
    const twist = Math.atan2(aside, ahead);
    rag.twistAng[i] = twist;

    const lim = broken ? row.lim + BROKEN_LEG : row.lim;
    const excess = Math.abs(twist) - lim;
    if (excess <= 0) {
      if (first) {
        rag.twYT[i] = 0;
        rag.twYO[i] = 0;
      }
      continue;
    }
    const limp = NEW && k[row.knee] <= LIMP_K && k[row.foot] <= LIMP_K;
    if (passive || limp) {
      // Weight alone never keeps a leg twisted: whatever lasts is held.
      if (first) strain(rag.twYT, rag.twYO, i, excess, true, rag._h, 0.07, 0.3);
      if (rag.twYO[i] && excess < GIVES) continue;
    }
    _leg[4] = twist < 0 ? excess : -excess;
    turnLeg(rag, row, limp && !rag._v2);
    current = null;
  }
}

/**
 * Axis from hip to ankle; the weight of its limit, which fades as the leg turns against its rest direction; and sine and
 * cosine, times a length, of the angle by which the foot is turned.
 */
const _leg = new Float64Array(6);
const front = new Float64Array(4);

// Writes `_leg`; false when the pose has no such angle. The pelvis's axes are in F.
function measureLeg(x: Float32Array, row: LegRow): boolean {
  const { hip, ankle, heel, toe } = row;
  let ax = x[ankle] - x[hip];
  let ay = x[ankle + 1] - x[hip + 1];
  let az = x[ankle + 2] - x[hip + 2];
  const al = Math.sqrt(ax * ax + ay * ay + az * az);
  if (al < 1e-4) return false;
  ax /= al;
  ay /= al;
  az /= al;

  _leg[0] = ax;
  _leg[1] = ay;
  _leg[2] = az;
  carryFront(row, F, _leg, front);
  const rx = front[0];
  const ry = front[1];
  const rz = front[2];
  const c = front[3];
  if (c < (NEW ? -0.85 : -0.9) || rx * rx + ry * ry + rz * rz < 0.04) return false;

  let fx = x[toe] - x[heel];
  let fy = x[toe + 1] - x[heel + 1];
  let fz = x[toe + 2] - x[heel + 2];
  const rise = fx * ax + fy * ay + fz * az;
  fx -= rise * ax;
  fy -= rise * ay;
  fz -= rise * az;
  if (fx * fx + fy * fy + fz * fz < 1e-8) return false;
  _leg[3] = !NEW || c > -0.5 ? 1 : (c + 0.85) / 0.35;
  _leg[4] = fx * (ay * rz - az * ry) + fy * (az * rx - ax * rz) + fz * (ax * ry - ay * rx);
  _leg[5] = fx * rx + fy * ry + fz * rz;
  return true;
}

const LIMP_TURN = 0.002; // rad a round: faster, a limp leg flies up on its way back

// Turns the leg by up to _leg[4] rad about the axis in `_leg`, which changes no length and neither the knee's nor the
// ankle's angle. An `inelastic` turn gives a limp leg no speed: it would kick the body about for ever.
function turnLeg(rag: Ragdoll, { hip, mask, move }: LegRow, inelastic: boolean): void {
  const { x, px } = rag;
  const ax = _leg[0];
  const ay = _leg[1];
  const az = _leg[2];
  const cap = inelastic ? LIMP_TURN : 0.02 * CAPK; // rad
  const e = Math.min(cap, Math.max(-cap, _leg[4] * (rag._v2 ? S.body.ligK : 0.6) * _leg[3]));
  if (S.body.anatomicalJoints && !rag._v2) {
    counterTwist(rag, mask, x[hip], x[hip + 1], x[hip + 2], ax, ay, az, e);
  }
  // `rotPt` written out: this is the costly case, and it would allocate its arguments.
  const c = 1 - Math.cos(e);
  const s = Math.sin(e);
  const from = judgedFrom(rag, hip);
  const hx = from < 0 ? 0 : x[hip] - px[hip];
  const hy = from < 0 ? 0 : x[hip + 1] - px[hip + 1];
  const hz = from < 0 ? 0 : x[hip + 2] - px[hip + 2];
  for (let m = 0; m < move.length; m++) {
    const o = move[m] * 3;
    const vx = x[o] - x[hip];
    const vy = x[o + 1] - x[hip + 1];
    const vz = x[o + 2] - x[hip + 2];
    const along = ax * vx + ay * vy + az * vz;
    const dx = s * (ay * vz - az * vy) + c * (along * ax - vx);
    const dy = s * (az * vx - ax * vz) + c * (along * ay - vy);
    const dz = s * (ax * vy - ay * vx) + c * (along * az - vz);
    const d2 = dx * dx + dy * dy + dz * dz;
    if (inelastic && d2 > 1e-18) {
      // Motion against the turn may stop, none is gained
      const mx = x[o] - px[o] - hx;
      const my = x[o + 1] - px[o + 1] - hy;
      const mz = x[o + 2] - px[o + 2] - hz;
      const gained = Math.min(1, Math.max(0, (mx * dx + my * dy + mz * dz) / d2 + 1));
      px[o] += gained * dx;
      px[o + 1] += gained * dy;
      px[o + 2] += gained * dz;
    }
    x[o] += dx;
    x[o + 1] += dy;
    x[o + 2] += dz;
  }
}
