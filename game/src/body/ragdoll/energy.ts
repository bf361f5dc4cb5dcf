// energy.ts: takes out the energy that a position-based solver makes up. Every correction turns into
// velocity, so contacts and limits that push against each other would shake a body for ever. All stages
// change `px` only. Energies in J; a displacement x - px is the velocity times the step.

import { pull } from '../../core/gravity';
import { S } from '../../core/settings';
import { LIMP_K, PIECES, SETTLED } from './constants';
import type { Ragdoll } from './ragdoll';
import { addSpin, clearSpin, solveSpin, turn } from './spin';
import { LOW_CORRECTION_CAP, NEW, OPTM } from './switches';

/** Correction beyond the cap counts as position only. It may stop a particle, never turn it round. */
export function capCorrection(r: Ragdoll, h: number): void {
  const { x, px, xs } = r;
  const cap = (OPTM & LOW_CORRECTION_CAP ? 0.8 : 1.8) * h; // m/s
  for (let o = 0, end = r.def.NP * 3; o < end; o += 3) {
    const dx = x[o] - xs[o];
    const dy = x[o + 1] - xs[o + 1];
    const dz = x[o + 2] - xs[o + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 <= cap * cap) continue;
    const d = Math.sqrt(d2);
    const along = ((x[o] - px[o]) * dx + (x[o + 1] - px[o + 1]) * dy + (x[o + 2] - px[o + 2]) * dz) / d;
    if (along <= 0) continue;
    const k = Math.min(d - cap, along) / d;
    px[o] += dx * k;
    px[o + 1] += dy * k;
    px[o + 2] += dz * k;
  }
}

/**
 * For a limp body that has nearly come to rest: a correction may stop a particle but gives it no speed. Gravity,
 * ground and joint limits at odds would else make it tremble for ever.
 */
export function calm(r: Ragdoll): void {
  const { x, px, xs } = r;
  for (let o = 0, end = r.def.NP * 3; o < end; o += 3) {
    const dx = x[o] - xs[o];
    const dy = x[o + 1] - xs[o + 1];
    const dz = x[o + 2] - xs[o + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 < 1e-14) continue;
    const gained = ((x[o] - px[o]) * dx + (x[o + 1] - px[o + 1]) * dy + (x[o + 2] - px[o + 2]) * dz) / d2;
    if (gained <= 0) continue;
    const k = Math.min(1, gained);
    px[o] += dx * k;
    px[o + 1] += dy * k;
    px[o + 2] += dz * k;
  }
}

/**
 * On the ground, limp parts of a body that has strength elsewhere may be lifted, but not thrown up: joint limits at odds
 * with each other would fling a paralysed leg into the air. They rise as fast as those with strength do, or somebody who
 * gets up would have to tear a limp arm along.
 */
export function keepLimpDown(r: Ragdoll): void {
  const { x, px, xs, k, attached } = r;
  let rise = -1; // m, not yet known: most bodies have no limp part that goes up
  for (let i = 0, o = 1; i < k.length; i++, o += 3) {
    if (k[i] > LIMP_K || attached[i] || x[o] <= xs[o] || x[o] <= px[o]) continue;
    if (rise < 0) rise = Math.max(0, riseOfStrong(r));
    const thrown = Math.min(x[o] - xs[o], x[o] - px[o] - rise);
    if (thrown > 0) px[o] += thrown;
  }
}

/** How far the parts with strength went up in this step, on average, m. */
function riseOfStrong({ x, px, k, attached, detached, def }: Ragdoll): number {
  let mass = 0;
  let up = 0;
  for (let i = 0, o = 1; i < k.length; i++, o += 3) {
    if (k[i] <= LIMP_K || attached[i] || detached[i]) continue;
    mass += def.MASS[i];
    up += def.MASS[i] * (x[o] - px[o]);
  }
  return mass > 0 ? up / mass : 0;
}

// ---- corpse physics: a body without muscles only loses energy

/** Writes kinetic energy, potential energy and the kinetic energy of the whole body's centre of mass. */
export function energyParts(r: Ragdoll, ih: number, out: Float64Array): void {
  const { x, px } = r;
  const { NP, MASS } = r.def;
  let m = 0;
  let kinetic = 0;
  let height = 0;
  let mx = 0;
  let my = 0;
  let mz = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    const mi = MASS[i];
    const ux = x[o] - px[o];
    const uy = x[o + 1] - px[o + 1];
    const uz = x[o + 2] - px[o + 2];
    m += mi;
    kinetic += mi * (ux * ux + uy * uy + uz * uz);
    height += mi * x[o + 1];
    mx += mi * ux;
    my += mi * uy;
    mz += mi * uz;
  }
  out[0] = 0.5 * ih * ih * kinetic;
  out[1] = height * S.body.gravityK * pull();
  out[2] = (0.5 * ih * ih * (mx * mx + my * my + mz * mz)) / m;
}

/**
 * Kinetic energy of every particle against its piece's centre of mass; refreshes the means of the pieces. Each
 * piece has its own, so dragging a cut-off limb doesn't count as motion of the body.
 */
export function internalKE(r: Ragdoll): number {
  const { _vcmP: mean, _pcm: mass } = r;
  mean.fill(0);
  mass.fill(0);
  let sum = 0; // of all motion, less that of the pieces
  for (let q = 0; q < (r.anyCut ? PIECES : 1); q++) sum += pieceMotion(r, q);
  return 0.5 * r._ih * r._ih * sum;
}

/** The sum of m u^2 over piece q against its mean, in one pass: less M U^2 of the whole. */
function pieceMotion({ x, px, detached, def, _vcmP: mean, _pcm: mass }: Ragdoll, q: number): number {
  const { NP, MASS } = def;
  let sum = 0;
  let m = 0;
  let mx = 0;
  let my = 0;
  let mz = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i] !== q) continue;
    const mi = MASS[i];
    const ux = x[o] - px[o];
    const uy = x[o + 1] - px[o + 1];
    const uz = x[o + 2] - px[o + 2];
    m += mi;
    mx += mi * ux;
    my += mi * uy;
    mz += mi * uz;
    sum += mi * (ux * ux + uy * uy + uz * uz);
  }
  if (m === 0) return 0;
  mass[q] = m;
  mean[q * 3] = mx / m;
  mean[q * 3 + 1] = my / m;
  mean[q * 3 + 2] = mz / m;
  return Math.max(0, sum - (mx * mx + my * my + mz * mz) / m);
}

/** Removes dE of kinetic energy: first from motion within the pieces, then from the pieces themselves. */
export function shed(r: Ragdoll, dE: number, inner = internalKE(r)): void {
  let keepInner = 0;
  let keepMean = 1;
  if (inner > dE) {
    keepInner = Math.sqrt((inner - dE) / inner);
  } else {
    const { _vcmP: v, _pcm: mass } = r;
    let outer = 0;
    for (let q = 0; q < mass.length; q++) {
      outer += mass[q] * (v[q * 3] ** 2 + v[q * 3 + 1] ** 2 + v[q * 3 + 2] ** 2);
    }
    outer *= 0.5 * r._ih * r._ih;
    const rest = dE - inner;
    keepMean = outer > rest ? Math.sqrt((outer - rest) / outer) : 0;
  }
  scaleMotion(r, keepInner, keepMean);
}

/** Keeps the given shares of the motion against the pieces' means, and of the means. */
function scaleMotion(r: Ragdoll, keepInner: number, keepMean: number): void {
  const { x, px, attached, detached, _vcmP: mean } = r;
  for (let i = 0; i < r.def.NP; i++) {
    if (attached[i]) continue;
    for (let axis = 0; axis < 3; axis++) {
      const o = i * 3 + axis;
      const v = mean[detached[i] * 3 + axis];
      px[o] = x[o] - (v * keepMean + (x[o] - px[o] - v) * keepInner);
    }
  }
}

const before = new Float64Array(3);
const after = new Float64Array(3);
const inner = new Float64Array(1); // after integration, before the constraints

export function measureBefore(r: Ragdoll): void {
  energyParts(r, r._ih, before);
}

export function measureAfterMotion(r: Ragdoll): void {
  inner[0] = internalKE(r);
}

/** Takes out what the constraints of this step added, beyond what gravity, a hand or an impact can have given. */
export function onlyLoseEnergy(r: Ragdoll): void {
  const now = internalKE(r);
  const held = r.grabI >= 0;
  if (!NEW) {
    const allowed = inner[0] + (held ? gripEnergy(r, false) : 0);
    if (now > allowed + LEAST) scaleMotion(r, Math.sqrt(allowed / now), 1);
    return;
  }
  energyParts(r, r._ih, after);
  r._dpe += 0.1 * (after[1] - before[1] - r._dpe);
  let allowed = inner[0];
  if (held || r._settle <= SETTLED) allowed += Math.max(0, -r._dpe);
  if (held) allowed += gripEnergy(r, true);
  else if (before[2] > 0.5) allowed += S.body.absorb * Math.max(0, before[2] - after[2]);
  const grown = after[0] + after[1] - before[0] - before[1] - (held ? handWork(r) : 0);
  r._gripN = held ? r._gripN + 1 : 0;
  const excess = Math.max(now - allowed, grown);
  if (excess > LEAST) shed(r, excess, now);
}

const LEAST = 1e-4; // J worth removing

/**
 * Energy of the grabbed point's motion against its piece, J; with `change` only of what changed since the last
 * step. Reads the means that `internalKE` left.
 */
function gripEnergy(r: Ragdoll, change: boolean): number {
  const { x, px, grabI: g, _gu: last, _vcmP: mean } = r;
  const piece = r.detached[g] * 3;
  let u2 = 0;
  for (let axis = 0; axis < 3; axis++) {
    const o = g * 3 + axis;
    const u = x[o] - px[o] - mean[piece + axis];
    u2 += change ? (u - last[axis]) ** 2 : u * u;
    last[axis] = u;
  }
  if (change && r._gripN === 0) return 0;
  return (0.5 * u2 * r._ih * r._ih) / r.invM[g];
}

/** The most that the hand can have worked since the last step, J. */
function handWork({ grabT, _gt0: last, _gripN }: Ragdoll): number {
  const way = Math.hypot(grabT[0] - last[0], grabT[1] - last[1], grabT[2] - last[2]);
  last.set(grabT);
  return _gripN === 0 ? Number.POSITIVE_INFINITY : S.drag.maxForce * way;
}

/**
 * Calms the spin of a body that hangs from the drag tool. About the grabbed point, not the centre of mass: else
 * the point itself would be braked, the grab's spring would chase it and the energy would build up.
 */
export function gripDamp(r: Ragdoll): void {
  const { x, px, attached, detached, grabI: g } = r;
  const { NP, MASS } = r.def;
  const piece = detached[g];
  const go = g * 3;
  const vx = x[go] - px[go];
  const vy = x[go + 1] - px[go + 1];
  const vz = x[go + 2] - px[go + 2];
  clearSpin();
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (i === g || detached[i] !== piece) continue;
    addSpin(
      MASS[i],
      x[o] - x[go],
      x[o + 1] - x[go + 1],
      x[o + 2] - x[go + 2],
      x[o] - px[o] - vx,
      x[o + 1] - px[o + 1] - vy,
      x[o + 2] - px[o + 2] - vz,
    );
  }
  if (!solveSpin()) return;
  const wx = turn[0] * 0.03; // swing, per step
  const wy = turn[1] * 0.12; // spin about the vertical
  const wz = turn[2] * 0.03;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (i === g || attached[i] || detached[i] !== piece) continue;
    const rx = x[o] - x[go];
    const ry = x[o + 1] - x[go + 1];
    const rz = x[o + 2] - x[go + 2];
    px[o] += wy * rz - wz * ry;
    px[o + 1] += wz * rx - wx * rz;
    px[o + 2] += wx * ry - wy * rx;
  }
}

// ---- bursts

const BURST = 12; // m/s against the piece's centre of mass

/** Cuts a sudden whip of single particles to 5 %. Slower motion, and the flight of the whole, is left alone. */
export function adaptiveDamp(r: Ragdoll): void {
  const { x, px, attached, detached, _vcmP: mean } = r;
  const limit = (BURST * r._h) ** 2;
  const { NP } = r.def;
  let burst = false;
  for (let i = 0, o = 0; i < NP && !burst; i++, o += 3) {
    const ux = x[o] - px[o];
    const uy = x[o + 1] - px[o + 1];
    const uz = x[o + 2] - px[o + 2];
    burst = !attached[i] && ux * ux + uy * uy + uz * uz > limit;
  }
  if (!burst) return;
  internalKE(r);
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i]) continue;
    const q = detached[i] * 3;
    const ux = x[o] - px[o] - mean[q];
    const uy = x[o + 1] - px[o + 1] - mean[q + 1];
    const uz = x[o + 2] - px[o + 2] - mean[q + 2];
    if (ux * ux + uy * uy + uz * uz <= limit) continue;
    px[o] += ux * 0.95;
    px[o + 1] += uy * 0.95;
    px[o + 2] += uz * 0.95;
  }
}
