// joint-limits.ts: knees, elbows, hips and shoulders stay inside the ranges of a living body. These stages run in every
// constraint iteration: a joint inside its range costs a few multiplications and keeps its particles untouched.

import { S } from '../../core/settings';
import { isPressed, ROUNDING, strain } from './anatomy-limits';
import { SLACK } from './constants';
import { endToward, pairFrame } from './geometry';
import { atEase, type ConeRow, type FrameRow, type HingeRow, limitRows, within } from './limit-rows';
import type { Ragdoll } from './ragdoll';
import { CAPK, NEW } from './switches';

const hingesAtEase = atEase();
const conesAtEase = atEase();

const MIN_BEND = 0.006; // m between a knee or elbow and the straight line through its limb
const BENT = MIN_BEND * MIN_BEND * (1 + 1e-9);
const WELL_BENT = 0.02 ** 2; // m2
const HINGE_YIELD = 0.25; // s pressed near straight after which the joint gives way
const OVERSTRETCHED = -0.03; // m, never accepted

/**
 * Knees and elbows stay bent to their own side by at least 6 mm. `first` marks the first iteration of a step, the
 * only one that counts time; a `passive` body's joints give way to what presses them.
 */
export function hinges(rag: Ragdoll, first: boolean, passive: boolean): void {
  const { x, k, _frames: frames, invM, hActive, hgYO, fractured } = rag;
  const rows = limitRows(rag).hinges;
  const watched = passive && first;
  const { joints } = hingesAtEase;
  const known = !first && hingesAtEase.body === rag;
  if (first) hingesAtEase.body = rag;
  for (let i = 0; i < rows.length; i++) {
    if (!hActive[i] || (passive && !first && hgYO[i]) || (known && joints[i])) continue;
    joints[i] = 0;
    const row = rows[i];
    const { a, b, c, axis } = row;

    // l: the line from a to c, u: from a to the joint
    const lx = x[c] - x[a];
    const ly = x[c + 1] - x[a + 1];
    const lz = x[c + 2] - x[a + 2];
    const l2 = lx * lx + ly * ly + lz * lz;
    if (l2 < 1e-6) continue;
    const ux = x[b] - x[a];
    const uy = x[b + 1] - x[a + 1];
    const uz = x[b + 2] - x[a + 2];
    const t = (ux * lx + uy * ly + uz * lz) / l2;

    // r: where the joint belongs. Only its part across the line counts.
    let rx: number;
    let ry: number;
    let rz: number;
    if (row.heel >= 0 && k[b / 3] <= SLACK && !rag._v2) {
      // A slack leg swings far beyond where the pelvis tells front from back, and its knee would snap over. The foot knows,
      // but below a break it lies anyhow: there the knee stays across the hips, whose axis is `ref`'s first pair.
      if (fractured[row.upper] || fractured[row.lower]) {
        acrossHips(x, row);
        rx = _r[0];
        ry = _r[1];
        rz = _r[2];
      } else {
        rx = x[row.toe] - x[row.heel];
        ry = x[row.toe + 1] - x[row.heel + 1];
        rz = x[row.toe + 2] - x[row.heel + 2];
      }
    } else if (axis >= 0) {
      rx = frames[axis];
      ry = frames[axis + 1];
      rz = frames[axis + 2];
    } else {
      const { x0, x1, y0, y1 } = row.ref;
      const px = x[x0] - x[x1];
      const py = x[x0 + 1] - x[x1 + 1];
      const pz = x[x0 + 2] - x[x1 + 2];
      const qx = x[y0] - x[y1];
      const qy = x[y0 + 1] - x[y1 + 1];
      const qz = x[y0 + 2] - x[y1 + 2];
      rx = py * qz - pz * qy;
      ry = pz * qx - px * qz;
      rz = px * qy - py * qx;
    }
    const full2 = rx * rx + ry * ry + rz * rz;
    const along = (rx * lx + ry * ly + rz * lz) / l2;
    const across2 = full2 - along * along * l2;
    const side = (ux * rx + uy * ry + uz * rz - t * along * l2) * row.sign;
    const byFoot = rag._v2 && row.heel >= 0 && k[b / 3] <= SLACK; // who crouches would get a knee on backwards
    if (side > 0 && side * side > BENT * across2 && !byFoot && !watched) {
      if (first && side * side > WELL_BENT * across2) joints[i] = 1;
      continue;
    }

    const across = Math.sqrt(across2);
    if (!(across >= 1e-4)) continue;
    const clarity = NEW ? across / Math.sqrt(full2) : 1;
    if (clarity < 0.25) continue; // seen along the limb, the reference has no side
    rx = (rx - along * lx) / across;
    ry = (ry - along * ly) / across;
    rz = (rz - along * lz) / across;
    if (byFoot) {
      _r[0] = rx;
      _r[1] = ry;
      _r[2] = rz;
      _r[3] = lx;
      _r[4] = ly;
      _r[5] = lz;
      if (!leanToFoot(x, row)) continue;
      rx = _r[0];
      ry = _r[1];
      rz = _r[2];
    }
    const bend = (ux * rx + uy * ry + uz * rz) * row.sign;
    if (watched && yieldsStraight(rag, i, row, bend)) continue;
    if (bend >= MIN_BEND) continue;

    const fade = clarity >= 0.5 ? 1 : (clarity - 0.25) / 0.25;
    const tt = Math.min(1, Math.max(0, t));
    const wa = invM[a / 3] * (1 - tt);
    const wb = invM[b / 3];
    const wc = invM[c / 3] * tt;
    const missing = Math.min(MIN_BEND * CAPK, MIN_BEND - bend);
    const lambda = (missing * row.sign * 0.8 * fade) / (wb + (1 - tt) * wa + tt * wc);
    // Written out: as arguments of a function, the engine would allocate these numbers.
    const mb = lambda * wb;
    const ma = -lambda * wa;
    const mc = -lambda * wc;
    x[b] += mb * rx;
    x[b + 1] += mb * ry;
    x[b + 2] += mb * rz;
    x[a] += ma * rx;
    x[a + 1] += ma * ry;
    x[a + 2] += ma * rz;
    x[c] += mc * rx;
    x[c + 1] += mc * ry;
    x[c + 2] += mc * rz;
  }
}

/** A knee's reference direction; for `leanToFoot` of length 1 and across the leg, which follows it, from hip to ankle. */
const _r = new Float64Array(6);

/** Where a knee belongs whose hips bend about their common axis, the first pair of `ref`. */
function acrossHips(x: Float32Array, { a, c, ref: { x0, x1 } }: HingeRow): void {
  const lx = x[c] - x[a];
  const ly = x[c + 1] - x[a + 1];
  const lz = x[c + 2] - x[a + 2];
  const hx = x[x0] - x[x1];
  const hy = x[x0 + 1] - x[x1 + 1];
  const hz = x[x0 + 2] - x[x1 + 2];
  _r[0] = ly * hz - lz * hy;
  _r[1] = lz * hx - lx * hz;
  _r[2] = lx * hy - ly * hx;
}

// Small-step solver: a knee bends toward its toes while these point roughly where the pelvis faces, and toward the
// pelvis's front when they don't. Changes `_r`; false when the two cancel out.
function leanToFoot(x: Float32Array, { heel, toe }: HingeRow): boolean {
  const lx = _r[3];
  const ly = _r[4];
  const lz = _r[5];
  const l2 = lx * lx + ly * ly + lz * lz;
  let fx = x[toe] - x[heel];
  let fy = x[toe + 1] - x[heel + 1];
  let fz = x[toe + 2] - x[heel + 2];
  const length = Math.sqrt(fx * fx + fy * fy + fz * fz) || 1;
  const along = (fx * lx + fy * ly + fz * lz) / l2;
  fx -= along * lx;
  fy -= along * ly;
  fz -= along * lz;
  const seen = Math.sqrt(fx * fx + fy * fy + fz * fz);
  if (seen <= 1e-4) return true;
  const agree = (fx * _r[0] + fy * _r[1] + fz * _r[2]) / seen;
  const w = Math.min(1, Math.max(0, (agree - 0.2) / 0.4)) * Math.min(1, seen / length / 0.5);
  if (w <= 0) return true;
  const rx = (1 - w) * _r[0] + (w * fx) / seen;
  const ry = (1 - w) * _r[1] + (w * fy) / seen;
  const rz = (1 - w) * _r[2] + (w * fz) / seen;
  const l = Math.sqrt(rx * rx + ry * ry + rz * rz);
  if (l < 1e-4) return false;
  _r[0] = rx / l;
  _r[1] = ry / l;
  _r[2] = rz / l;
  return true;
}

// What holds a joint straight for long, a floor or a pile of bodies, wins.
function yieldsStraight(rag: Ragdoll, i: number, { b, c }: HingeRow, bend: number): boolean {
  const pressed = isPressed(rag, b / 3) || isPressed(rag, c / 3);
  if (bend >= MIN_BEND || !pressed || bend < OVERSTRETCHED) {
    rag.hgYT[i] = 0;
    rag.hgYO[i] = 0;
  } else {
    rag.hgYT[i] += rag._h;
    if (rag.hgYT[i] > HINGE_YIELD + ROUNDING) rag.hgYO[i] = 1;
  }
  return rag.hgYO[i] === 1;
}

/** The trunk's axes for the limb at hand: X, Y, Z. */
const F = new Float64Array(9);

const setFrame = (x: Float32Array, { x0, x1, y0, y1 }: FrameRow) => pairFrame(x, x0, x1, y0, y1, F);

// Near the trunk's sideways axis a limb's pitch has no meaning: its limit fades between these squared sines.
const FADE_FROM = 0.7;
const FADE_TO = 0.88;

/** Hips and shoulders swing inside their ranges. The trunk takes the opposite torque. */
export function cones(rag: Ragdoll, first: boolean, passive: boolean): void {
  const { x, coneOn, coneC, coneP } = rag;
  const rows = limitRows(rag).cones;
  let current: FrameRow | null = null; // whose axes F holds
  const { joints } = conesAtEase;
  const known = !first && conesAtEase.body === rag;
  if (first) conesAtEase.body = rag;
  for (let i = 0; i < rows.length; i++) {
    if (!coneOn[i] || (known && joints[i])) continue;
    joints[i] = 0;
    const row = rows[i];
    if (row.frame !== current) {
      current = null;
      if (!setFrame(x, row.frame)) continue;
      current = row.frame;
    }
    if (limbDirection(x, row.j, coneC[i] * 3) < 1e-5) continue;
    const lx = _l[0];
    const ly = _l[1];
    const lz = _l[2];

    const tilt = lx * row.side;
    const sideways = lx * lx >= FADE_TO;
    if (tilt < row.tiltLo || tilt > row.tiltHi || !(sideways || within(row.swing, -ly, lz))) {
      if (pullIntoCone(rag, i, row, first, passive)) current = null;
      continue;
    }
    if (first) {
      rag.coneYT[i] = 0;
      rag.coneYO[i] = 0;
      const { inner } = row;
      if (tilt > inner.tiltLo && tilt < inner.tiltHi && (sideways || within(inner.swing, -ly, lz)))
        joints[i] = 1;
    }
    if (sideways) continue;
    // The next excess goes to the end on whose half the limb was last: only that half matters.
    const lowHalf = row.midC * lz < row.midS * -ly;
    const middle = (row.pitchLo + row.pitchHi) / 2;
    if (!(lowHalf ? coneP[i] < middle : coneP[i] >= middle)) {
      coneP[i] = Math.atan2(lz, -ly) - row.pitch0;
    }
  }
}

/** Direction of a limb in the trunk's axes F, and its length in m. */
const _l = new Float64Array(4);

function limbDirection(x: Float32Array, j: number, c: number): number {
  const dx = x[c] - x[j];
  const dy = x[c + 1] - x[j + 1];
  const dz = x[c + 2] - x[j + 2];
  const len = Math.sqrt(dx * dx + dy * dy + dz * dz);
  _l[0] = (dx * F[0] + dy * F[1] + dz * F[2]) / len;
  _l[1] = (dx * F[3] + dy * F[4] + dz * F[5]) / len;
  _l[2] = (dx * F[6] + dy * F[7] + dz * F[8]) / len;
  _l[3] = len;
  return len;
}

// Where the limb at hand should go, and the push that takes it there. Numbers travel here and in `_l`: as arguments and
// results the engine would allocate them.
const _to = new Float64Array(2); // pitch and roll from rest, rad
const _push = new Float64Array(3);

// The limb whose direction is in `_l` left its range. Returns whether anything moved.
function pullIntoCone(rag: Ragdoll, i: number, row: ConeRow, first: boolean, passive: boolean): boolean {
  const { x, invM } = rag;
  const { j, side } = row;
  const c = rag.coneC[i] * 3;
  const lx = _l[0];
  const ly = _l[1];
  const lz = _l[2];
  const len = _l[3];
  const pitch = Math.atan2(lz, -ly) - row.pitch0;
  const roll = Math.asin(Math.min(1, Math.max(-1, lx * side))) - row.roll0;
  _to[0] = pitch;
  _to[1] = Math.min(row.rollHi, Math.max(row.rollLo, roll));
  allowPitch(rag, i, row);
  const excess = Math.abs(_to[0] - pitch) + Math.abs(_to[1] - roll);
  if (excess === 0) {
    if (first) {
      rag.coneYT[i] = 0;
      rag.coneYO[i] = 0;
    }
    return false;
  }
  if (passive) {
    const pressed = first && (isPressed(rag, j / 3) || isPressed(rag, c / 3));
    if (first) strain(rag.coneYT, rag.coneYO, i, excess, pressed, rag._h);
    if (rag.coneYO[i]) return false;
  }

  // To the same distance in the allowed direction
  const P = _to[0] + row.pitch0;
  const R = _to[1] + row.roll0;
  const nx = (side * Math.sin(R) - lx) * len;
  const ny = (-Math.cos(R) * Math.cos(P) - ly) * len;
  const nz = (Math.cos(R) * Math.sin(P) - lz) * len;
  const miss = Math.sqrt(nx * nx + ny * ny + nz * nz);
  const cap = 0.01 * CAPK; // m
  const keep = miss > cap ? cap / miss : 1;
  const wc = invM[c / 3];
  const wj = invM[j / 3];
  const s = ((rag._v2 ? S.body.ligK : 0.9) * keep) / (wc + wj);
  const qx = s * (nx * F[0] + ny * F[3] + nz * F[6]);
  const qy = s * (nx * F[1] + ny * F[4] + nz * F[7]);
  const qz = s * (nx * F[2] + ny * F[5] + nz * F[8]);
  const dx = x[c] - x[j];
  const dy = x[c + 1] - x[j + 1];
  const dz = x[c + 2] - x[j + 2];
  _push[0] = qx;
  _push[1] = qy;
  _push[2] = qz;
  push(rag, c, j);
  _push[0] = dy * qz - dz * qy;
  _push[1] = dz * qx - dx * qz;
  _push[2] = dx * qy - dy * qx;
  turnTrunk(rag, row);
  return true;
}

// A limb that leaves its range goes back over the end it left by, not over the one that is nearer on the circle:
// arms would flip over.
function allowPitch({ coneP }: Ragdoll, i: number, row: ConeRow): void {
  const pitch = _to[0];
  const lx2 = _l[0] * _l[0];
  if (lx2 >= FADE_TO) return;
  const { pitchLo, pitchHi } = row;
  if (pitch >= pitchLo && pitch <= pitchHi) {
    coneP[i] = pitch;
    return;
  }
  const end = endToward(coneP[i], pitch, pitchLo, pitchHi);
  if (lx2 <= FADE_FROM) _to[0] = end;
  else if (Math.abs(end - pitch) < 0.7) _to[0] += ((FADE_TO - lx2) / (FADE_TO - FADE_FROM)) * (end - pitch);
}

/** Moves a particle by `_push`, kg m, and the joint against it. */
function push({ x, invM }: Ragdoll, p: number, j: number): void {
  const wp = invM[p / 3];
  const wj = invM[j / 3];
  for (let axis = 0; axis < 3; axis++) {
    x[p + axis] += wp * _push[axis];
    x[j + axis] -= wj * _push[axis];
  }
}

// Takes the torque in `_push` about the joint off the trunk: each particle takes what lies across its lever arm and
// leaves the rest to the next, the joint holds against it.
function turnTrunk(rag: Ragdoll, { j, par }: ConeRow): void {
  const { x } = rag;
  let tx = _push[0];
  let ty = _push[1];
  let tz = _push[2];
  for (let k = 0; k < par.length; k++) {
    const p = par[k];
    const rx = x[p] - x[j];
    const ry = x[p + 1] - x[j + 1];
    const rz = x[p + 2] - x[j + 2];
    const r2 = rx * rx + ry * ry + rz * rz;
    if (r2 < 1e-4) continue;
    _push[0] = (ry * tz - rz * ty) / r2;
    _push[1] = (rz * tx - rx * tz) / r2;
    _push[2] = (rx * ty - ry * tx) / r2;
    push(rag, p, j);
    const left = (tx * rx + ty * ry + tz * rz) / r2;
    tx = left * rx;
    ty = left * ry;
    tz = left * rz;
  }
}
