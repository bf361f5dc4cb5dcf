// creature-contacts.ts: bodies of different creatures don't pass through each other. Once per physics substep,
// after all of them have stepped. The pushes are soft, without bounce for limp parts and with a little friction,
// so that a pile of bodies settles instead of hopping and sliding.

import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import { flyApart, PASSES, strikeEachOther } from './body-blows';
import { syncAttached } from './distance';
import { placesLeft } from './gone';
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
const measured = new Uint8Array(MAXC); // 1: they are known
const places = new Float64Array(MAXC * 3); // x, z of each root, and how far its body can reach from there, m
const stood = new Uint8Array(MAXC); // 1: sleeps, or left this substep out, so nobody touched it in the last one
const deepest = new Float64Array(1); // m, overlap of the current pair

export function collideCreatures(creatures: readonly Bodied[], _h: number): void {
  const n = Math.min(creatures.length, MAXC);
  if (n < 2) return;
  for (let c = 0; c < n; c++) place(creatures[c].rag, c);
  for (let a = 0; a < n; a++) {
    const ax = places[a * 3];
    const az = places[a * 3 + 1];
    const reach = places[a * 3 + 2];
    for (let b = a + 1; b < n; b++) {
      if (stood[a] & stood[b]) continue;
      const dx = ax - places[b * 3];
      const dz = az - places[b * 3 + 1];
      const far = reach + places[b * 3 + 2];
      if (dx * dx + dz * dz > far * far) continue;
      const A = creatures[a].rag;
      const B = creatures[b].rag;
      if (A.frozen || B.frozen) continue; // its vehicle carries it: pushes would pile up
      if (A.tends === B || B.tends === A) continue;
      if (A.tends && A.tends === B.tends) continue; // their arms would entangle over the patient, and fling them away
      measure(A, a);
      measure(B, b);
      if (meet(a * 6, b * 6)) pair(A, B, a * 6, b * 6);
    }
  }
}

function place({ x, def, anyCut, sleeping, _late }: Ragdoll, c: number): void {
  const o = 3 * def.ROOT;
  places[c * 3] = x[o];
  places[c * 3 + 1] = x[o + 2];
  places[c * 3 + 2] = anyCut ? Number.POSITIVE_INFINITY : def.reach; // pieces lie anywhere
  stood[c] = sleeping || _late > 0 ? 1 : 0;
  measured[c] = 0;
}

function measure(r: Ragdoll, c: number): void {
  if (measured[c]) return;
  measured[c] = 1;
  const k = c * 6;
  const { NP, RADIUS } = r.def;
  const x = placesLeft(r, r.x);
  let x0 = Number.POSITIVE_INFINITY;
  let y0 = x0;
  let z0 = x0;
  let x1 = Number.NEGATIVE_INFINITY;
  let y1 = x1;
  let z1 = x1;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    const radius = RADIUS[i];
    if (x[o] - radius < x0) x0 = x[o] - radius;
    if (x[o + 1] - radius < y0) y0 = x[o + 1] - radius;
    if (x[o + 2] - radius < z0) z0 = x[o + 2] - radius;
    if (x[o] + radius > x1) x1 = x[o] + radius;
    if (x[o + 1] + radius > y1) y1 = x[o + 1] + radius;
    if (x[o + 2] + radius > z1) z1 = x[o + 2] + radius;
  }
  bounds[k] = x0;
  bounds[k + 1] = y0;
  bounds[k + 2] = z0;
  bounds[k + 3] = x1;
  bounds[k + 4] = y1;
  bounds[k + 5] = z1;
  if (r.speed2 > PASSES * PASSES) reachBack(r, k);
}

/** To where it was a substep ago: it may have passed through somebody since then. */
function reachBack({ x, px, def }: Ragdoll, k: number): void {
  for (let axis = 0; axis < 3; axis++) {
    const o = 3 * def.ROOT + axis;
    const way = x[o] - px[o];
    if (way > 0) bounds[k + axis] -= way;
    else bounds[k + 3 + axis] -= way;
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
  const fly = flyApart(A, B);
  listNear(A, kB, nearA);
  listNear(B, kA, nearB);
  spheres(A, B, firmA, firmB);
  bones(A, nearA, B, kA, firmA, firmB);
  bones(B, nearB, A, kB, firmB, firmA);
  if (fly) strikeEachOther(A, B, deepest[0] > 0);
  if (deepest[0] === 0) return;
  syncAttached(A);
  syncAttached(B);
  rouse(A, restful);
  rouse(B, restful);
}

/**
 * Wakes a sleeper that the other body presses hard. Each time takes twice the overlap of the last, up to 2.4 cm: the
 * bodies of a heap would else wake each other for ever.
 */
function rouse(r: Ragdoll, restful: boolean): void {
  const { _roused } = r;
  if (!r.sleeping || (restful && deepest[0] <= WAKE_PEN * 2 ** _roused)) return;
  r.wake();
  r._roused = Math.min(3, _roused + 1);
}

// The contact at hand: unit normal from the second body to the first, place between two particles, then how far one of
// them moves, m. Numbers travel here and not as arguments, which the engine would allocate.
const touch = new Float64Array(5);
type Side = 1 | -1; // of that normal: the first body or the second

/** Particles of a body that lie within the other's bounds: of two who stand side by side an arm of each. */
interface Near {
  count: number;
  list: Uint8Array;
}

const nearA: Near = { count: 0, list: new Uint8Array(256) };
const nearB: Near = { count: 0, list: new Uint8Array(256) };

function listNear({ x, def }: Ragdoll, k: number, near: Near): void {
  let count = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3)
    if (!apart(x, o, o, def.RADIUS, i, k)) near.list[count++] = i;
  near.count = count;
}

function spheres(A: Ragdoll, B: Ragdoll, firmA: boolean, firmB: boolean): void {
  const { x: xa, invM: ma } = A;
  const { x: xb, invM: mb } = B;
  const { RADIUS: rA } = A.def;
  const { RADIUS: rB } = B.def;
  for (let m = 0; m < nearA.count; m++) {
    const i = nearA.list[m];
    const o = 3 * i;
    for (let n = 0; n < nearB.count; n++) {
      const j = nearB.list[n];
      const p = 3 * j;
      const dx = xa[o] - xb[p];
      const dy = xa[o + 1] - xb[p + 1];
      const dz = xa[o + 2] - xb[p + 2];
      const d2 = dx * dx + dy * dy + dz * dz;
      const r = CR * (rA[i] + rB[j]);
      if (d2 >= (r + NEAR) * (r + NEAR) || d2 < 1e-10) continue;
      const d = Math.sqrt(d2);
      touch[0] = dx / d;
      touch[1] = dy / d;
      touch[2] = dz / d;
      const wa = firmA ? 0 : ma[i] * give(A, i, 1);
      const wb = firmB ? 0 : mb[j] * give(B, j, -1);
      if (wa + wb < 1e-9) continue;
      if (d < r) {
        if (r - d > deepest[0]) deepest[0] = r - d;
        const share = (0.6 * (r - d)) / (wa + wb);
        touch[4] = share * wa;
        if (wa > 0) shove(A, i, 1);
        touch[4] = share * wb;
        if (wb > 0) shove(B, j, -1);
      }
      propSphere(A, i, 1);
      propSphere(B, j, -1);
    }
  }
}

/** Whether the box around a sphere, or around a bone between two points of x, misses the bounds at k. */
function apart(x: Float32Array, a: number, b: number, radii: Float32Array, n: number, k: number): boolean {
  const r = radii[n] + BOX_M;
  for (let axis = 0; axis < 3; axis++) {
    const p = x[a + axis];
    const q = x[b + axis];
    if (Math.min(p, q) - r > bounds[k + 3 + axis] || Math.max(p, q) + r < bounds[k + axis]) return true;
  }
  return false;
}

/** A's spheres against B's bones: no arm slips between the widely spaced spheres of the other body. */
function bones(A: Ragdoll, near: Near, B: Ragdoll, kA: number, firmA: boolean, firmB: boolean): void {
  if (near.count === 0) return;
  const { x: xa, invM: ma } = A;
  const { x: xb, invM: mb, sActive } = B;
  const { RADIUS } = A.def;
  const { NSEG, SEG_A, SEG_B, SEG_R } = B.def;
  for (let s = 0; s < NSEG; s++) {
    if (!sActive[s]) continue;
    const a = SEG_A[s];
    const b = SEG_B[s];
    const ao = a * 3;
    const bo = b * 3;
    if (apart(xb, ao, bo, SEG_R, s, kA)) continue;
    for (let n = 0; n < near.count; n++) {
      const i = near.list[n];
      const o = 3 * i;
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
      touch[0] = dx / d;
      touch[1] = dy / d;
      touch[2] = dz / d;
      const wa = firmA ? 0 : ma[i] * give(A, i, 1);
      const ga = mb[a] * give(B, a, -1);
      const gb = mb[b] * give(B, b, -1);
      const wb = firmB ? 0 : (1 - t) * (1 - t) * ga + t * t * gb;
      if (wa + wb < 1e-9) continue;
      if (d < r) {
        if (r - d > deepest[0]) deepest[0] = r - d;
        const share = (0.5 * (r - d)) / (wa + wb);
        touch[4] = share * wa;
        if (wa > 0) shove(A, i, 1);
        touch[3] = t;
        touch[4] = share * wb;
        if (wb > 0) shoveBetween(B, a, b, -1);
      }
      touch[3] = t;
      addProp(B, a, b, touch, -1);
      propSphere(A, i, 1);
    }
  }
}

/**
 * Share of a particle's mobility left for a push along the normal. What lies on the ground hardly gives way toward it:
 * the body above takes the push, or a pile would be pressed into the floor.
 */
function give({ contact, contactN }: Ragdoll, i: Particle, side: Side): number {
  if (contact[i] !== 2) return 1;
  const o = i * 3;
  const against = side * (touch[0] * contactN[o] + touch[1] * contactN[o + 1] + touch[2] * contactN[o + 2]);
  return against < 0 ? 1 + 0.9 * against : 1;
}

function propSphere(r: Ragdoll, i: Particle, side: Side): void {
  if (!r.attached[i]) {
    touch[3] = 0;
    addProp(r, i, i, touch, side);
    return;
  }
  const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
  touch[3] = r.attT[i];
  addProp(r, prox, dist, touch, side);
}

/** Moves particle i along the normal; a glued mid particle through its bone's ends. */
function shove(r: Ragdoll, i: Particle, side: Side): void {
  if (!r.attached[i]) {
    shoveFree(r, i, side);
    return;
  }
  const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
  touch[3] = r.attT[i];
  shoveBetween(r, prox, dist, side);
}

/** Moves the touched point between two particles by exactly touch[4], with the smallest moves of both. */
function shoveBetween(r: Ragdoll, a: Particle, b: Particle, side: Side): void {
  const t = touch[3];
  const way = touch[4] / ((1 - t) * (1 - t) + t * t);
  touch[4] = way * (1 - t);
  shoveFree(r, a, side);
  touch[4] = way * t;
  shoveFree(r, b, side);
}

function shoveFree(r: Ragdoll, i: Particle, side: Side): void {
  const { x, px } = r;
  const o = i * 3;
  const way = touch[4];
  const nx = touch[0] * side;
  const ny = touch[1] * side;
  const nz = touch[2] * side;
  x[o] += nx * way;
  x[o + 1] += ny * way;
  x[o + 2] += nz * way;
  r.touchO[i] = 1;
  if (way < 1e-7) return;
  const limp = r.k[i] === 0 && S.body.v1008 !== false;
  if (limp) {
    px[o] += nx * way;
    px[o + 1] += ny * way;
    px[o + 2] += nz * way;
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
