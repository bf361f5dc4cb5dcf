// distance.ts: what keeps particles at their distances: bones, ranges between them, restraints; and the
// damping that takes out motion which real tissue would not allow. Dampers move `px`, never `x`.

import { S } from '../../core/settings';
import type { BodyDef } from '../shape/body-def';
import type { Ragdoll } from './ragdoll';
import { addSpin, clearSpin, solveSpin, turn } from './spin';

/** Mid particles of unbroken long bones ride on their bones, with the velocity of their place there. */
export function syncAttached({ x, px, attT, fractured, prep }: Ragdoll): void {
  const { midRows } = prep;
  for (let b = 0, o = 0; o < midRows.length; b++, o += 4) {
    if (fractured[b]) continue;
    const m = midRows[o];
    const p = midRows[o + 1];
    const d = midRows[o + 2];
    const t = attT[midRows[o + 3]];
    const u = 1 - t;
    x[m] = u * x[p] + t * x[d];
    x[m + 1] = u * x[p + 1] + t * x[d + 1];
    x[m + 2] = u * x[p + 2] + t * x[d + 2];
    px[m] = u * px[p] + t * px[d];
    px[m + 1] = u * px[p + 1] + t * px[d + 1];
    px[m + 2] = u * px[p + 2] + t * px[d + 2];
  }
}

/** `syncAttached` within the rounds of a step, which move only `x`. */
export function seatMids({ x, attT, fractured, prep }: Ragdoll): void {
  const { midRows } = prep;
  for (let b = 0, o = 0; o < midRows.length; b++, o += 4) {
    if (fractured[b]) continue;
    const m = midRows[o];
    const p = midRows[o + 1];
    const d = midRows[o + 2];
    const t = attT[midRows[o + 3]];
    const u = 1 - t;
    x[m] = u * x[p] + t * x[d];
    x[m + 1] = u * x[p + 1] + t * x[d + 1];
    x[m + 2] = u * x[p + 2] + t * x[d + 2];
  }
}

// ---- distance constraints

/** The distance constraints between free particles, packed for the loops that run over them many times a step. */
interface Links {
  count: number;
  ends: Int32Array; // offsets of the two particles in `x`
  data: Float64Array; // squared range, then what the two ends move per metre of excess
  bones: number; // those of a fixed length
  boneEnds: Int32Array;
  boneShare: Float64Array; // of a change of their relative speed that each end takes
}

const makeLinks = (most: number): Links => ({
  count: 0,
  ends: new Int32Array(most * 2),
  data: new Float64Array(most * 4),
  bones: 0,
  boneEnds: new Int32Array(most * 2),
  boneShare: new Float64Array(most * 2),
});

const whole = new WeakMap<BodyDef, Links>(); // shared by all sound bodies of a kind
const wholeWide = new WeakMap<BodyDef, Links>(); // the same with the small-step solver's ankles
const own = makeLinks(512); // for the body at work: steps run one after another
let links = own;

/** One pass over the distance constraints and the tethers. */
export function distance(r: Ragdoll): void {
  links = own;
  pack(r, own);
  solveLinks(r);
}

/** Collects the constraints in force for this step. Breaks, cuts and hands on the body make them its own. */
export function packLinks(r: Ragdoll): void {
  const sound = !r.anyCut && !r.fractured.includes(1) && r.grabI < 0 && r.hold.length === 0;
  const shared = r._ank2 ? wholeWide : whole;
  const known = sound ? shared.get(r.def) : own;
  links = known ?? makeLinks(r.def.NC);
  if (known && sound) return;
  pack(r, links);
  if (!sound) return;
  interleave(links.count, links.ends, links.data);
  interleave(links.bones, links.boneEnds, links.boneShare);
  shared.set(r.def, links);
}

const BETWEEN = 2; // links that the processor works on while the moves of one are under way

/**
 * Puts other links between those that share a particle, since each of these has to wait for the one before it. They keep
 * their order among themselves, so nothing changes but the time: a tenth less.
 */
function interleave(count: number, ends: Int32Array, data: Float64Array): void {
  const width = (2 * data.length) / ends.length; // numbers for each link
  const meet = (i: number, j: number) =>
    [0, 1].some((e) => ends[2 * i + e] === ends[2 * j] || ends[2 * i + e] === ends[2 * j + 1]);
  const left = Array.from({ length: count }, (_, i) => i);
  const order: number[] = [];
  while (left.length > 0) {
    const free = left.filter((i, n) => !left.slice(0, n).some((j) => meet(i, j)));
    const recent = order.slice(-BETWEEN);
    const next = free.find((i) => !recent.some((j) => meet(i, j))) ?? free[0];
    left.splice(left.indexOf(next), 1);
    order.push(next);
  }
  ends.set(order.flatMap((i) => [...ends.subarray(2 * i, 2 * i + 2)]));
  data.set(order.flatMap((i) => [...data.subarray(width * i, width * (i + 1))]));
}

function pack(r: Ragdoll, into: Links): void {
  const { cActive, attached, cMin, cMax, invM } = r;
  const { NC, C_A, C_B, C_K } = r.def;
  into.count = 0;
  into.bones = 0;
  for (let c = 0; c < NC; c++) {
    const a = C_A[c];
    const b = C_B[c];
    if (!cActive[c] || attached[a] || attached[b]) continue;
    const shareA = invM[a] / (invM[a] + invM[b]);
    const n = into.count++;
    into.ends[n * 2] = a * 3;
    into.ends[n * 2 + 1] = b * 3;
    into.data[n * 4] = cMin[c] * cMin[c];
    into.data[n * 4 + 1] = cMax[c] * cMax[c];
    into.data[n * 4 + 2] = C_K[c] * shareA;
    into.data[n * 4 + 3] = C_K[c] * (1 - shareA);
    if (!r.prep.rigid[c]) continue;
    const bone = into.bones++;
    into.boneEnds[bone * 2] = a * 3;
    into.boneEnds[bone * 2 + 1] = b * 3;
    into.boneShare[bone * 2] = shareA;
    into.boneShare[bone * 2 + 1] = 1 - shareA;
  }
}

/** Pulls every packed constraint to the bound it violates, each seeing the moves of those before. */
export function solveLinks(r: Ragdoll): void {
  const { x } = r;
  const { count, ends, data } = links;
  for (let c = 0, e = 0, o = 0; c < count; c++, e += 2, o += 4) {
    const a = ends[e];
    const b = ends[e + 1];
    const dx = x[b] - x[a];
    const dy = x[b + 1] - x[a + 1];
    const dz = x[b + 2] - x[a + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    const low2 = data[o];
    const high2 = data[o + 1];
    if ((d2 >= low2 && d2 <= high2) || d2 < 1e-14) continue;
    const bound2 = d2 < low2 ? low2 : high2;
    const off = d2 - bound2;
    const sum = d2 + bound2;
    // 1 - bound / d. Near the bound off / sum is the same without a root, to 0.02 % of the length.
    const excess = Math.abs(off) < 0.02 * sum ? off / sum : 1 - Math.sqrt(bound2 / d2);
    const wa = excess * data[o + 2];
    const wb = excess * data[o + 3];
    x[a] += dx * wa;
    x[a + 1] += dy * wa;
    x[a + 2] += dz * wa;
    x[b] -= dx * wb;
    x[b + 1] -= dy * wb;
    x[b + 2] -= dz * wb;
  }
  if (r.tethers.length > 0) solveTethers(r);
}

function solveTethers(r: Ragdoll): void {
  const { x, invM, detached } = r;
  for (let i = 0; i < r.tethers.length; i++) {
    const { a, b, max } = r.tethers[i];
    if (detached[a] !== detached[b]) continue; // a cut-off hand is cuffed to nothing
    const dx = x[b * 3] - x[a * 3];
    const dy = x[b * 3 + 1] - x[a * 3 + 1];
    const dz = x[b * 3 + 2] - x[a * 3 + 2];
    const d = Math.sqrt(dx * dx + dy * dy + dz * dz);
    if (d <= max || d < 1e-7) continue;
    const s = (d - max) / (d * (invM[a] + invM[b]));
    nudge(x, a, s * invM[a], dx, dy, dz);
    nudge(x, b, -s * invM[b], dx, dy, dz);
  }
}

function nudge(x: Float32Array, i: number, k: number, dx: number, dy: number, dz: number): void {
  x[i * 3] += dx * k;
  x[i * 3 + 1] += dy * k;
  x[i * 3 + 2] += dz * k;
}

/** Pulls a broken long bone weakly back toward a straight line. */
export function splint(r: Ragdoll): void {
  const ks = S.body.fractureSplint;
  if (ks <= 0) return;
  const { x, fractured, severed, attT } = r;
  const bones = r.def.LONG_BONES;
  for (let b = 0; b < bones.length; b++) {
    if (!fractured[b] || severed[b]) continue; // the cut of a long bone has the bone's index
    const { prox, mid, dist } = bones[b];
    const t = attT[mid];
    for (let axis = 0; axis < 3; axis++) {
      const p = prox * 3 + axis;
      const m = mid * 3 + axis;
      const e = dist * 3 + axis;
      const d = (x[p] * (1 - t) + x[e] * t - x[m]) * ks;
      x[m] += 0.7 * d;
      x[p] -= 0.15 * d;
      x[e] -= 0.15 * d;
    }
  }
}

// ---- damping

/**
 * Removes the share `beta` of the motion along each rigid bone, among the constraints packed for this step: such
 * motion is only solver residue.
 */
export function dampLinks({ x, px }: Ragdoll, beta: number): void {
  const { bones, boneEnds, boneShare } = links;
  for (let e = 0; e < bones * 2; e += 2) {
    const i = boneEnds[e];
    const j = boneEnds[e + 1];
    const dx = x[j] - x[i];
    const dy = x[j + 1] - x[i + 1];
    const dz = x[j + 2] - x[i + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 < 1e-12) continue;
    const rate =
      (x[j] - px[j] - x[i] + px[i]) * dx +
      (x[j + 1] - px[j + 1] - x[i + 1] + px[i + 1]) * dy +
      (x[j + 2] - px[j + 2] - x[i + 2] + px[i + 2]) * dz;
    const s = (rate * beta) / d2;
    const wa = s * boneShare[e];
    const wb = s * boneShare[e + 1];
    px[i] -= dx * wa;
    px[i + 1] -= dy * wa;
    px[i + 2] -= dz * wa;
    px[j] += dx * wb;
    px[j + 1] += dy * wb;
    px[j + 2] += dz * wb;
  }
}

export function constraintDamping(r: Ragdoll, beta: number): void {
  links = own;
  pack(r, own);
  dampLinks(r, beta);
}

/**
 * A damper across every joint: takes out motion that changes the distance between its two sides, and keeps momentum.
 * One function: handing each pair's share to another would put it on the heap, 230 bytes a step.
 */
export function muscleDamping(r: Ragdoll): void {
  const { muscleDamp = 0.9, limpTone = 1 } = S.body;
  if (muscleDamp <= 0) return;
  const { x, px, invM, attached, detached, k } = r;
  const { SPAN } = r.prep;
  for (let s = 0; s < SPAN.length; s += 2) {
    const a = SPAN[s];
    const b = SPAN[s + 1];
    if (attached[a] || attached[b] || detached[a] !== detached[b]) continue;
    const i = a * 3;
    const j = b * 3;
    const dx = x[j] - x[i];
    const dy = x[j + 1] - x[i + 1];
    const dz = x[j + 2] - x[i + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 < 1e-12) continue;
    const rate =
      (x[j] - px[j] - x[i] + px[i]) * dx +
      (x[j + 1] - px[j + 1] - x[i + 1] + px[i + 1]) * dy +
      (x[j + 2] - px[j + 2] - x[i + 2] + px[i + 2]) * dz;
    const tone = limpTone + (1 - limpTone) * Math.min(1, k[b]);
    const share = (rate * Math.min(0.9, muscleDamp * tone)) / (d2 * (invM[a] + invM[b]));
    const wa = share * invM[a];
    const wb = share * invM[b];
    px[i] -= dx * wa;
    px[i + 1] -= dy * wa;
    px[i + 2] -= dz * wa;
    px[j] += dx * wb;
    px[j + 1] += dy * wb;
    px[j + 2] += dz * wb;
  }
}

/** Damps the turning of hands, feet and head against the segment before them. */
export function distalDamp(r: Ragdoll, beta: number): void {
  const groups = r.def.DISTAL_DAMP;
  if (!groups) return;
  const { x, px, attached, detached } = r;
  const { MASS } = r.def;
  for (let g = 0; g < groups.length; g++) {
    const group = groups[g];
    const p = group[0];
    const j = group[1];
    if (attached[p] || detached[p] !== detached[j]) continue;
    const po = p * 3;
    const jo = j * 3;
    let ux = x[jo] - x[po];
    let uy = x[jo + 1] - x[po + 1];
    let uz = x[jo + 2] - x[po + 2];
    const len = Math.sqrt(ux * ux + uy * uy + uz * uz);
    if (len < 1e-4) continue;
    ux /= len;
    uy /= len;
    uz /= len;
    const vx = x[jo] - px[jo];
    const vy = x[jo + 1] - px[jo + 1];
    const vz = x[jo + 2] - px[jo + 2];
    const rx = vx - (x[po] - px[po]);
    const ry = vy - (x[po + 1] - px[po + 1]);
    const rz = vz - (x[po + 2] - px[po + 2]);
    const wx = (uy * rz - uz * ry) / len;
    const wy = (uz * rx - ux * rz) / len;
    const wz = (ux * ry - uy * rx) / len;
    for (let n = 2; n < group.length; n++) {
      const d = group[n];
      if (attached[d] || detached[d] !== detached[j]) continue;
      const o = d * 3;
      const ax = x[o] - x[jo];
      const ay = x[o + 1] - x[jo + 1];
      const az = x[o + 2] - x[jo + 2];
      // What the end does beyond turning rigidly with the segment before it.
      const ex = (x[o] - px[o] - vx - (wy * az - wz * ay)) * beta;
      const ey = (x[o + 1] - px[o + 1] - vy - (wz * ax - wx * az)) * beta;
      const ez = (x[o + 2] - px[o + 2] - vz - (wx * ay - wy * ax)) * beta;
      const back = MASS[d] / MASS[j];
      px[o] += ex;
      px[o + 1] += ey;
      px[o + 2] += ez;
      px[jo] -= ex * back;
      px[jo + 1] -= ey * back;
      px[jo + 2] -= ez * back;
    }
  }
}

// ---- muscles without a footing

/**
 * The muscle accelerations of a body in the air or in somebody's hands, into `_ma`: without their net force
 * and torque, muscles change the pose but can't move or turn the body.
 */
export function neutralMuscles(r: Ragdoll, ih: number): void {
  const { x, px, T, TV, k, _ma: a, attached, detached } = r;
  const { NP, MASS } = r.def;
  const { kp, kd } = S.body;
  a.fill(0);
  let m = 0;
  let cx = 0;
  let cy = 0;
  let cz = 0;
  let fx = 0;
  let fy = 0;
  let fz = 0;
  let any = false;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const mi = MASS[i];
    m += mi;
    cx += mi * x[o];
    cy += mi * x[o + 1];
    cz += mi * x[o + 2];
    if (k[i] <= 0) continue;
    any = true;
    const p = kp * k[i];
    const d = kd * Math.sqrt(k[i]);
    a[o] = p * (T[o] - x[o]) + d * (TV[o] - (x[o] - px[o]) * ih);
    a[o + 1] = p * (T[o + 1] - x[o + 1]) + d * (TV[o + 1] - (x[o + 1] - px[o + 1]) * ih);
    a[o + 2] = p * (T[o + 2] - x[o + 2]) + d * (TV[o + 2] - (x[o + 2] - px[o + 2]) * ih);
    fx += mi * a[o];
    fy += mi * a[o + 1];
    fz += mi * a[o + 2];
  }
  if (!any || m <= 0) return;
  cx /= m;
  cy /= m;
  cz /= m;

  clearSpin();
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    a[o] -= fx / m;
    a[o + 1] -= fy / m;
    a[o + 2] -= fz / m;
    addSpin(MASS[i], x[o] - cx, x[o + 1] - cy, x[o + 2] - cz, a[o], a[o + 1], a[o + 2]);
  }
  if (!solveSpin()) return;
  const bx = turn[0];
  const by = turn[1];
  const bz = turn[2];
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const rx = x[o] - cx;
    const ry = x[o + 1] - cy;
    const rz = x[o + 2] - cz;
    a[o] -= by * rz - bz * ry;
    a[o + 1] -= bz * rx - bx * rz;
    a[o + 2] -= bx * ry - by * rx;
  }
}
