// integrate.ts: moves the particles by their velocity and by everything that pulls on them: weight, muscles,
// water, forces from outside, the drag tool and the body's own grips.

import { pull as gravity } from '../../core/gravity';
import { S } from '../../core/settings';
import { AIRBORNE, HOLDS, MAX_ACC, SETTLED } from './constants';
import { idleOnes } from './gone';
import type { Hold, Ragdoll } from './ragdoll';

const WATER = 1000; // kg/m3
const LITRE = 0.001; // m3

/** What the integration learns about the body, for the later phases of the same step. */
export const seen = {
  anyK: false, // some particle of the main body has muscle strength
  anyExt: false, // a force from outside acts
  maxV2: 0.5, // (m/s)2, the fastest particle
  maxV2b: 0.5, // the same of the main body
};

const SLOW = 0.5; // (m/s)2, of the fastest particle

/**
 * Whether the body comes to rest on the ground. Only then may its joints and its own limbs stop it as a whole: while it
 * flies, slides or floats, they would brake it.
 */
export const comesToRest = ({ _air, _v2, wet }: Ragdoll): boolean =>
  _v2 || (_air <= AIRBORNE && wet === 0 && seen.maxV2 <= SLOW);

/** Carried or in the air: its muscles have nothing to push against. A limb that has come off may be carried alone. */
export const isFree = ({ held, grabI, detached, _air }: Ragdoll): boolean =>
  held || (grabI >= 0 && detached[grabI] === 0) || _air > AIRBORNE;

// ---- hands on the body

/**
 * The drag tool's grab, all ropes and what of the first two holds are hands become capped pulls; those on one particle
 * add up. While the constraints are solved the held particle weighs as much as a share of its piece: so the body follows
 * the hand, instead of the particle being torn off and snapping back.
 */
export function takeHold(r: Ragdoll): void {
  const { stiffness, damping, maxForce, anchor } = S.drag;
  const { x, px, hold, grabI, grabT, invM, _ih: ih } = r;
  const { MASS } = r.def;
  for (let slot = 0; slot < Math.min(HOLDS, hold.length); slot++) {
    const { i, swings } = hold[slot];
    if (i !== grabI && !r.attached[i] && (slot < 2 || swings)) holdParticle(r, hold[slot], slot);
  }
  if (grabI < 0) return;
  const mass = Math.max(MASS[grabI], pieceMass(r, grabI) * anchor);
  for (let axis = 0; axis < 3; axis++) {
    const o = grabI * 3 + axis;
    pull[axis] = stiffness * (grabT[axis] - x[o]) - damping * (x[o] - px[o]) * ih;
  }
  capPull(maxForce / mass);
  invM[grabI] = 1 / mass;
}

function holdParticle(r: Ragdoll, { i, t, v, f, share, swings }: Hold, slot: number): void {
  const { stiffness, damping, anchor } = S.drag;
  const { x, px, invM, _holdA, _holdMap, _ih: ih } = r;
  const { MASS } = r.def;
  const other = _holdMap[i]; // a hold on the same particle
  const mass = other >= 0 ? 1 / invM[i] : Math.max(MASS[i], pieceMass(r, i) * anchor * share);
  for (let axis = 0; axis < 3; axis++) {
    const o = i * 3 + axis;
    pull[axis] = stiffness * (t[axis] - x[o]) + damping * (v[axis] - (x[o] - px[o]) * ih);
  }
  if (swings) pullAlong(r, i, t);
  capPull(f / mass);
  if (other >= 0) for (let axis = 0; axis < 3; axis++) pull[axis] += _holdA[other * 3 + axis];
  else if (swings) pull[1] -= (weight() * MASS[i]) / mass;
  _holdA.set(pull, slot * 3);
  _holdMap[i] = slot;
  invM[i] = 1 / mass;
}

export const pull = new Float64Array(3); // m/s2, afterwards that of the drag tool

/** A rope pulls, it never pushes, and the body swings on it. */
function pullAlong({ x }: Ragdoll, i: number, t: ArrayLike<number>): void {
  const dx = t[0] - x[i * 3];
  const dy = t[1] - x[i * 3 + 1];
  const dz = t[2] - x[i * 3 + 2];
  const along = (pull[0] * dx + pull[1] * dy + pull[2] * dz) / (dx * dx + dy * dy + dz * dz || 1);
  const k = Math.max(0, along);
  pull[0] = k * dx;
  pull[1] = k * dy;
  pull[2] = k * dz;
}

function capPull(most: number): void {
  const a = Math.hypot(pull[0], pull[1], pull[2]);
  if (a > most) for (let axis = 0; axis < 3; axis++) pull[axis] *= most / a;
}

/** kg, of what hangs together with particle i; mid particles that ride on a bone weigh nothing in the solver. */
export function pieceMass({ def, attached, detached }: Ragdoll, i: number): number {
  let mass = 0;
  for (let j = 0; j < def.NP; j++) {
    if (!attached[j] && detached[j] === detached[i]) mass += def.MASS[j];
  }
  return mass;
}

/** The same pulls anew, from where the body has got to within its step. */
export function pullAgain(r: Ragdoll): void {
  loosen(r);
  takeHold(r);
}

/** Grabs and holds last one step. */
export function letGo(r: Ragdoll): void {
  loosen(r);
  while (r.hold.length > 0) r.hold.pop(); // keeps the list's store, which `length = 0` would throw away each step
  r.grabI = -1;
}

function loosen({ hold, grabI, invM, _holdMap, def }: Ragdoll): void {
  const { MASS } = def;
  if (grabI >= 0) invM[grabI] = 1 / MASS[grabI];
  for (let slot = 0; slot < hold.length; slot++) {
    const { i } = hold[slot];
    invM[i] = 1 / MASS[i];
    _holdMap[i] = -1;
  }
}

// ---- motion

/** m/s2 */
export const weight = (): number => S.body.gravityK * gravity();

/** One Verlet step. `free`: the body is carried or in the air, so nothing but `_ma` moves its muscles. */
export function integrate(r: Ragdoll, h: number, free: boolean): void {
  const { x, px, T, TV, k, gc, ext, sub, detached, _ma, _holdMap, _holdA, grabI } = r;
  const idle = idleOnes(r);
  const { NP, MASS } = r.def;
  const { kp, kd, lightness } = S.body;
  const fall = weight();
  const keep = S.body.damping * (r._settle > SETTLED ? 0.86 : 1);
  const ih = 1 / h;
  const h2 = h * h;
  let anyExt = false;
  for (let o = 0; o < ext.length && !anyExt; o++) anyExt = ext[o] !== 0;
  seen.anyExt = anyExt;
  r.wet = submerge(r, idle);
  const dry = r.wet === 0;
  const held = r.hold.length > 0;
  let anyK = false;
  let maxV2 = 0;
  let maxV2b = 0;

  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (idle[i]) continue;
    const dx = x[o] - px[o];
    const dy = x[o + 1] - px[o + 1];
    const dz = x[o + 2] - px[o + 2];
    const v2 = (dx * dx + dy * dy + dz * dz) * ih * ih;
    if (v2 > maxV2) maxV2 = v2;
    const piece = detached[i];
    if (piece === 0 && v2 > maxV2b) maxV2b = v2;
    const s = piece === 0 ? k[i] : 0;
    if (s > 0) anyK = true;

    let ax = 0;
    let ay = -fall;
    let az = 0;
    if (i === grabI) {
      ax = pull[0];
      ay = pull[1];
      az = pull[2];
    } else if (held && _holdMap[i] >= 0) {
      const slot = _holdMap[i] * 3;
      ax = _holdA[slot];
      ay = _holdA[slot + 1];
      az = _holdA[slot + 2];
    } else if (free) {
      ax = _ma[o];
      ay += _ma[o + 1];
      az = _ma[o + 2];
    } else if (piece === 0) {
      ay *= 1 - gc[i];
      if (s > 0) {
        const p = kp * s;
        const d = kd * Math.sqrt(s);
        ax = p * (T[o] - x[o]) + d * (TV[o] - dx * ih);
        ay += p * (T[o + 1] - x[o + 1]) + d * (TV[o + 1] - dy * ih);
        az = p * (T[o + 2] - x[o + 2]) + d * (TV[o + 2] - dz * ih);
      }
    }
    if (anyExt) {
      const e = lightness / MASS[i];
      ax += ext[o] * e;
      ay += ext[o + 1] * e;
      az += ext[o + 2] * e;
    }
    let slow = keep;
    if (!dry && sub[i] > 0) {
      feelWater(r, i);
      ay += water[0];
      slow *= Math.exp(-0.35 * sub[i] * h) / (1 + water[1] * Math.sqrt(v2) * h);
    }
    const a2 = ax * ax + ay * ay + az * az;
    const step2 = a2 > MAX_ACC * MAX_ACC ? (h2 * MAX_ACC) / Math.sqrt(a2) : h2;
    px[o] = x[o];
    px[o + 1] = x[o + 1];
    px[o + 2] = x[o + 2];
    x[o] += dx * slow + ax * step2;
    x[o + 1] += dy * slow + ay * step2;
    x[o + 2] += dz * slow + az * step2;
  }
  seen.anyK = anyK;
  seen.maxV2 = maxV2;
  seen.maxV2b = maxV2b;
  if (anyExt) ext.fill(0);
}

/** Lift, m/s2, and drag, 1/m, of the particle that `feelWater` was asked about. */
export const water = new Float64Array(2);

export function feelWater({ sub, air, prep, def }: Ragdoll, i: number): void {
  const volume = prep.VOL[i] + prep.LUNGW[i] * air * LITRE;
  water[0] = (weight() * WATER * volume * sub[i]) / def.MASS[i];
  const area = Math.PI * def.RADIUS[i] ** 2;
  water[1] = (0.5 * WATER * 0.3 * area * sub[i]) / def.MASS[i]; // drag coefficient 0.3
}

/** Writes how much of each sphere is under water and returns the number of wet particles. */
export function submerge(r: Ragdoll, idle: Uint8Array): number {
  if (r.wet === 0 && r.around.dry) return 0;
  const { x, sub, world, def } = r;
  let wet = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    sub[i] = 0;
    if (idle[i]) continue;
    const surface = world.waterY(x[o], x[o + 1], x[o + 2]);
    const radius = def.RADIUS[i];
    const depth = surface - (x[o + 1] - radius);
    if (!(depth > 0)) continue;
    sub[i] = Math.min(1, depth / (2 * radius));
    wet++;
  }
  return wet;
}
