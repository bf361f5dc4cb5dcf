// creature-contacts.ts: bodies of different creatures don't pass through each other. Once per physics substep,
// after all of them have stepped. The pushes are soft, without bounce for limp parts and with a little friction,
// so that a pile of bodies settles instead of hopping and sliding.

import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import { syncAttached } from './distance';
import { addProp } from './props';
import type { Ragdoll } from './ragdoll';

/** What this needs of a creature. */
export interface Bodied {
  readonly rag: Ragdoll;
}

const MAXC = 64; // creatures that collide: the first of the list
const CR = 0.9; // x, particle radii between creatures
const BOX_M = 0.03; // m around a sphere or bone tested against the other body's bounds
const WAKE_PEN = 0.003; // m of overlap that wakes a sleeper: piles under their own weight stay asleep
const TANGENT = 0.3; // share of sliding speed lost per push
const NEAR = 0.002; // m between two bodies that still hold each other up

const bounds = new Float32Array(MAXC * 6); // min x y z, max x y z of each body
const deepest = new Float64Array(1); // m, overlap of the current pair

export function collideCreatures(creatures: readonly Bodied[], _h: number): void {
  const n = Math.min(creatures.length, MAXC);
  if (n < 2) return;
  for (let c = 0; c < n; c++) measure(creatures[c].rag, c * 6);
  for (let a = 0; a < n; a++) {
    const A = creatures[a].rag;
    if (A.frozen) continue; // its vehicle carries it: pushes would pile up
    for (let b = a + 1; b < n; b++) {
      const B = creatures[b].rag;
      if (!B.frozen && meet(a * 6, b * 6)) pair(A, B, a * 6, b * 6);
    }
  }
}

function measure({ x, def }: Ragdoll, k: number): void {
  const { NP, RADIUS } = def;
  for (let axis = 0; axis < 3; axis++) {
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    for (let i = 0, o = axis; i < NP; i++, o += 3) {
      if (x[o] - RADIUS[i] < low) low = x[o] - RADIUS[i];
      if (x[o] + RADIUS[i] > high) high = x[o] + RADIUS[i];
    }
    bounds[k + axis] = low;
    bounds[k + 3 + axis] = high;
  }
}

function meet(a: number, b: number): boolean {
  for (let axis = 0; axis < 3; axis++) {
    if (bounds[a + axis] > bounds[b + 3 + axis] || bounds[b + axis] > bounds[a + 3 + axis]) return false;
  }
  return true;
}

/** kA and kB are the offsets of the two bodies in `bounds`. */
function pair(A: Ragdoll, B: Ragdoll, kA: number, kB: number): void {
  const restful = S.body.v1008 !== false; // sleepers can't be moved
  const firmA = restful && A.sleeping;
  const firmB = restful && B.sleeping;
  if (firmA && firmB) return;
  deepest[0] = 0;
  spheres(A, B, kB, firmA, firmB);
  bones(A, B, kA, firmA, firmB);
  bones(B, A, kB, firmB, firmA);
  if (deepest[0] === 0) return;
  syncAttached(A);
  syncAttached(B);
  if (restful && deepest[0] <= WAKE_PEN) return;
  if (A.sleeping) A.wake();
  if (B.sleeping) B.wake();
}

function spheres(A: Ragdoll, B: Ragdoll, kB: number, firmA: boolean, firmB: boolean): void {
  const { x: xa, invM: ma } = A;
  const { x: xb, invM: mb } = B;
  const { NP: nA, RADIUS: rA } = A.def;
  const { NP: nB, RADIUS: rB } = B.def;
  for (let i = 0, o = 0; i < nA; i++, o += 3) {
    const ri = CR * rA[i];
    if (apart(xa, o, o, ri + BOX_M, kB)) continue;
    for (let j = 0, p = 0; j < nB; j++, p += 3) {
      const dx = xb[p] - xa[o];
      const dy = xb[p + 1] - xa[o + 1];
      const dz = xb[p + 2] - xa[o + 2];
      const d2 = dx * dx + dy * dy + dz * dz;
      const r = ri + CR * rB[j];
      if (d2 >= (r + NEAR) * (r + NEAR) || d2 < 1e-10) continue;
      const d = Math.sqrt(d2);
      const wa = firmA ? 0 : ma[i] * give(A, i, -dx / d, -dy / d, -dz / d);
      const wb = firmB ? 0 : mb[j] * give(B, j, dx / d, dy / d, dz / d);
      if (wa + wb < 1e-9) continue;
      if (d < r) {
        if (r - d > deepest[0]) deepest[0] = r - d;
        const s = (0.6 * (r - d)) / (d * (wa + wb));
        if (wa > 0) shove(A, i, -dx * s * wa, -dy * s * wa, -dz * s * wa);
        if (wb > 0) shove(B, j, dx * s * wb, dy * s * wb, dz * s * wb);
      }
      propSphere(A, i, -dx / d, -dy / d, -dz / d);
      propSphere(B, j, dx / d, dy / d, dz / d);
    }
  }
}

/** Whether the box around two points of x, grown by r, misses the bounds at k. */
function apart(x: Float32Array, a: number, b: number, r: number, k: number): boolean {
  for (let axis = 0; axis < 3; axis++) {
    const p = x[a + axis];
    const q = x[b + axis];
    if (Math.min(p, q) - r > bounds[k + 3 + axis] || Math.max(p, q) + r < bounds[k + axis]) return true;
  }
  return false;
}

/** A's spheres against B's bones: no arm slips between the widely spaced spheres of the other body. */
function bones(A: Ragdoll, B: Ragdoll, kA: number, firmA: boolean, firmB: boolean): void {
  const { x: xa, invM: ma } = A;
  const { x: xb, invM: mb, sActive } = B;
  const { NP, RADIUS } = A.def;
  const { NSEG, SEG_A, SEG_B, SEG_R } = B.def;
  for (let s = 0; s < NSEG; s++) {
    if (!sActive[s]) continue;
    const a = SEG_A[s];
    const b = SEG_B[s];
    const ao = a * 3;
    const bo = b * 3;
    if (apart(xb, ao, bo, SEG_R[s] + BOX_M, kA)) continue;
    for (let i = 0, o = 0; i < NP; i++, o += 3) {
      const ux = xb[bo] - xb[ao];
      const uy = xb[bo + 1] - xb[ao + 1];
      const uz = xb[bo + 2] - xb[ao + 2];
      const u2 = ux * ux + uy * uy + uz * uz;
      if (u2 < 1e-6) break;
      let dx = xa[o] - xb[ao];
      let dy = xa[o + 1] - xb[ao + 1];
      let dz = xa[o + 2] - xb[ao + 2];
      const t = (dx * ux + dy * uy + dz * uz) / u2;
      if (t < 0.1 || t > 0.9) continue; // the end spheres' business
      dx -= ux * t;
      dy -= uy * t;
      dz -= uz * t;
      const d2 = dx * dx + dy * dy + dz * dz;
      const r = CR * RADIUS[i] + SEG_R[s];
      if (d2 >= (r + NEAR) * (r + NEAR) || d2 <= 1e-10) continue;
      const d = Math.sqrt(d2);
      const wa = firmA ? 0 : ma[i] * give(A, i, dx / d, dy / d, dz / d);
      const ga = mb[a] * give(B, a, -dx / d, -dy / d, -dz / d);
      const gb = mb[b] * give(B, b, -dx / d, -dy / d, -dz / d);
      const wb = firmB ? 0 : (1 - t) * (1 - t) * ga + t * t * gb;
      if (wa + wb < 1e-9) continue;
      if (d < r) {
        if (r - d > deepest[0]) deepest[0] = r - d;
        const k = (0.5 * (r - d)) / (d * (wa + wb));
        if (wa > 0) shove(A, i, dx * k * wa, dy * k * wa, dz * k * wa);
        if (wb > 0) {
          const q = (-k * wb) / ((1 - t) * (1 - t) + t * t);
          shove(B, a, dx * q * (1 - t), dy * q * (1 - t), dz * q * (1 - t));
          shove(B, b, dx * q * t, dy * q * t, dz * q * t);
        }
      }
      propSphere(A, i, dx / d, dy / d, dz / d);
      addProp(B, a, b, t, -dx / d, -dy / d, -dz / d);
    }
  }
}

/**
 * Share of a particle's mobility left for a push along the unit vector n. What lies on the ground hardly gives way
 * toward it: the body above takes the push, or a pile would be pressed into the floor.
 */
function give({ contact, contactN }: Ragdoll, i: Particle, nx: number, ny: number, nz: number): number {
  if (contact[i] !== 2) return 1;
  const o = i * 3;
  const against = nx * contactN[o] + ny * contactN[o + 1] + nz * contactN[o + 2];
  return against < 0 ? 1 + 0.9 * against : 1;
}

function propSphere(r: Ragdoll, i: Particle, nx: number, ny: number, nz: number): void {
  if (!r.attached[i]) {
    addProp(r, i, i, 0, nx, ny, nz);
    return;
  }
  const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
  addProp(r, prox, dist, r.attT[i], nx, ny, nz);
}

/** Moves particle i by d; a glued mid particle through its bone's ends, so that it moves just as far. */
function shove(r: Ragdoll, i: Particle, dx: number, dy: number, dz: number): void {
  if (!r.attached[i]) {
    shoveFree(r, i, dx, dy, dz);
    return;
  }
  const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
  const t = r.attT[i];
  const share = 1 / ((1 - t) * (1 - t) + t * t);
  shoveFree(r, prox, dx * share * (1 - t), dy * share * (1 - t), dz * share * (1 - t));
  shoveFree(r, dist, dx * share * t, dy * share * t, dz * share * t);
}

function shoveFree(r: Ragdoll, i: Particle, dx: number, dy: number, dz: number): void {
  const { x, px } = r;
  const o = i * 3;
  x[o] += dx;
  x[o + 1] += dy;
  x[o + 2] += dz;
  r.touchO[i] = 1;
  const len = Math.sqrt(dx * dx + dy * dy + dz * dz);
  if (len < 1e-7) return;
  const nx = dx / len;
  const ny = dy / len;
  const nz = dz / len;
  const limp = r.k[i] === 0 && S.body.v1008 !== false;
  if (limp) {
    px[o] += dx;
    px[o + 1] += dy;
    px[o + 2] += dz;
  }
  const vx = x[o] - px[o];
  const vy = x[o + 1] - px[o + 1];
  const vz = x[o + 2] - px[o + 2];
  const vn = vx * nx + vy * ny + vz * nz;
  const stop = limp && vn < 0 ? vn : 0; // a limp part neither bounces nor presses on
  px[o] += TANGENT * (vx - nx * vn) + nx * stop;
  px[o + 1] += TANGENT * (vy - ny * vn) + ny * stop;
  px[o + 2] += TANGENT * (vz - nz * vn) + nz * stop;
}
