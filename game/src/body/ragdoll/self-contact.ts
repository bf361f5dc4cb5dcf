// self-contact.ts: a body doesn't pass through itself, and a severed piece doesn't sink into the body it came from.
// The pushes correct only a share of an overlap at a time: a hard one would fight every muscle target that lies
// inside the body, and the limb would jitter.

import type { BodyDef } from '../shape/body-def';
import { type BodyVolume, volumeOf } from './body-volume';
import { LIMP_K } from './constants';
import { _ss, addSeg, segSeg, vec } from './geometry';
import { comesToRest } from './integrate';
import type { Ragdoll } from './ragdoll';
import { CAPK, COLK } from './switches';

const TOUCH = 0.85; // of the summed radii
const MOST = 0.02; // m of overlap corrected in one pass

// ---- particle against particle

/** Listed pairs as offsets and squared reaches, flat, in the order of the list. */
interface Pairs {
  ends: Int32Array;
  reach2: Float64Array; // m2
}

interface SelfPairs {
  all: Pairs;
  whole: Pairs; // those without mid particles, which take part only once their bone is broken
}

const selfPairs = new WeakMap<BodyDef, SelfPairs>();

const pairsOf = (def: BodyDef): SelfPairs => selfPairs.get(def) ?? listPairs(def);

/** Apart from the question: the engine allocates something at each call of a function whose variables others use. */
function listPairs(def: BodyDef): SelfPairs {
  const mids = new Set(def.LONG_BONES.map(({ mid }) => mid));
  const list = Array.from({ length: def.SELF_PAIRS.length / 2 }, (_, k) =>
    def.SELF_PAIRS.slice(2 * k, 2 * k + 2),
  );
  const pack = (some: Int16Array[]): Pairs => ({
    ends: Int32Array.from(some.flatMap(([a, b]) => [a * 3, b * 3])),
    reach2: Float64Array.from(some, ([a, b]) => ((def.RADIUS[a] + def.RADIUS[b]) * TOUCH) ** 2),
  });
  const pairs = { all: pack(list), whole: pack(list.filter(([a, b]) => !mids.has(a) && !mids.has(b))) };
  selfPairs.set(def, pairs);
  return pairs;
}

// Pairs that a step's first pass found near enough to meet in it, and those that they are among.
const NEAR2 = 0.1 ** 2; // m2
const nearPairs = new Uint16Array(1024);
let nearCount = 0;
let nearOf: Ragdoll | null = null;
let listed: Pairs;

/** Pushes apart parts that aren't neighbours, by the share `stiff` of their overlap. `first`: in a step's first pass. */
export function selfCollide(rag: Ragdoll, stiff: number, first = true): void {
  if (first || nearOf !== rag) listNear(rag);
  const { x, attached } = rag;
  const { ends, reach2 } = listed;
  const shrink = COLK * COLK;
  reach[1] = MOST * CAPK;
  reach[2] = stiff;
  for (let n = 0; n < nearCount; n++) {
    const k = nearPairs[n];
    const a = ends[k * 2];
    const b = ends[k * 2 + 1];
    const dx = x[b] - x[a];
    const dy = x[b + 1] - x[a + 1];
    const dz = x[b + 2] - x[a + 2];
    const r2 = reach2[k] * shrink;
    if (dx * dx + dy * dy + dz * dz >= r2 || attached[a / 3] || attached[b / 3]) continue;
    reach[0] = Math.sqrt(r2);
    part(rag, a, b);
  }
}

/** Apart from the pushes: these are rare, and the first one after a while would have the whole loop compiled anew. */
function listNear(rag: Ragdoll): void {
  const { x } = rag;
  const { all, whole } = pairsOf(rag.def);
  listed = hasFreeMid(rag) ? all : whole;
  const { ends, reach2 } = listed;
  const shrink = COLK * COLK;
  let near = 0;
  for (let k = 0, e = 0; k < reach2.length; k++, e += 2) {
    const a = ends[e];
    const b = ends[e + 1];
    const dx = x[b] - x[a];
    const dy = x[b + 1] - x[a + 1];
    const dz = x[b + 2] - x[a + 2];
    if (dx * dx + dy * dy + dz * dz < reach2[k] * shrink + NEAR2) nearPairs[near++] = k;
  }
  nearCount = near;
  nearOf = rag;
}

function hasFreeMid({ attached, prep }: Ragdoll): boolean {
  const { midRows } = prep;
  for (let o = 3; o < midRows.length; o += 4) if (!attached[midRows[o]]) return true;
  return false;
}

// The contact at hand: its direction, and how far each particle goes along it. Numbers travel here and not as arguments,
// which the engine would allocate.
const along = new Float64Array(3);
const moved = new Int32Array(8); // offsets
const shares = new Float64Array(8);
let count = 0;
// Of two spheres together, m; how much of their overlap counts, m; and which share of that parts them
const reach = new Float64Array(3);

function move(o: number, share: number): void {
  moved[count] = o;
  shares[count++] = share;
}

/** Parts two spheres, as `reach` says. */
function part(rag: Ragdoll, a: number, b: number): void {
  const { x, invM } = rag;
  const dx = x[b] - x[a];
  const dy = x[b + 1] - x[a + 1];
  const dz = x[b + 2] - x[a + 2];
  const d = Math.sqrt(dx * dx + dy * dy + dz * dz);
  const w = invM[a / 3] + invM[b / 3];
  if (d < 1e-5 || w < 1e-9) return;
  along[0] = dx / d;
  along[1] = dy / d;
  along[2] = dz / d;
  const k = (Math.min(reach[0] - d, reach[1]) * reach[2]) / w;
  moved[0] = a; // `move` would box its share, and this is the usual case
  shares[0] = -k * invM[a / 3];
  moved[1] = b;
  shares[1] = k * invM[b / 3];
  count = 2;
  separate(rag);
}

/** Carries out the moves. */
function separate(rag: Ragdoll): void {
  const { x, cPush } = rag;
  const dx = along[0];
  const dy = along[1];
  const dz = along[2];
  const resting = comesToRest(rag);
  for (let i = 0; i < count; i++) {
    const o = moved[i];
    const share = shares[i];
    x[o] += share * dx;
    x[o + 1] += share * dy;
    x[o + 2] += share * dz;
    if (!resting) continue;
    cPush[o] += share * dx;
    cPush[o + 1] += share * dy;
    cPush[o + 2] += share * dz;
  }
  if (!resting && rag.k[moved[0] / 3] <= LIMP_K) deaden(rag);
  count = 0;
}

/**
 * In motion only what parts do against each other may get lost: else a body that is thrown would be braked by its own arm.
 * Limp flesh stops what comes at it and throws nothing back.
 */
function deaden({ x, px, invM }: Ragdoll): void {
  const dx = along[0];
  const dy = along[1];
  const dz = along[2];
  let apart = 0;
  let pushed = 0;
  for (let i = 0; i < count; i++) {
    const o = moved[i];
    const weight = shares[i] / invM[o / 3];
    apart += weight * ((x[o] - px[o]) * dx + (x[o + 1] - px[o + 1]) * dy + (x[o + 2] - px[o + 2]) * dz);
    pushed += weight * shares[i];
  }
  if (apart <= 0) return;
  const gained = Math.min(1, apart / (pushed * (dx * dx + dy * dy + dz * dz)));
  for (let i = 0; i < count; i++) {
    for (let axis = 0; axis < 3; axis++) px[moved[i] + axis] += gained * shares[i] * along[axis];
  }
}

/**
 * Severed pieces against the body and each other, every particle with every other: what used to be neighbours is in
 * no list of pairs.
 */
export function pieceCollide(rag: Ragdoll, stiff: number): void {
  if (!rag.anyCut) return;
  const { x, attached, detached, def } = rag;
  const { NP, RADIUS } = def;
  reach[2] = stiff;
  for (let a = 0; a < NP; a++) {
    const piece = detached[a];
    if (!piece || attached[a]) continue;
    for (let b = 0; b < NP; b++) {
      const other = detached[b];
      if (other === piece || attached[b] || (other && b < a)) continue;
      const dx = x[b * 3] - x[a * 3];
      const dy = x[b * 3 + 1] - x[a * 3 + 1];
      const dz = x[b * 3 + 2] - x[a * 3 + 2];
      const r = (RADIUS[a] + RADIUS[b]) * TOUCH;
      const d2 = dx * dx + dy * dy + dz * dz;
      if (d2 >= r * r) continue;
      reach[0] = r;
      reach[1] = Number.POSITIVE_INFINITY;
      part(rag, a * 3, b * 3);
    }
  }
}

const BOUNCE_FROM = 1.5; // m/s
const BOUNCE = 0.3; // of the impact speed
const SCRAPE = 0.6; // friction coefficient of an impact

/** Severed pieces that hit the ground fast bounce a little, and scrape. Runs once per step of h seconds. */
export function pieceBounce(rag: Ragdoll, h: number): void {
  if (!rag.anyCut) return;
  const { x, px, attached, detached, contact, contactN, _vin } = rag;
  for (let i = 0; i < detached.length; i++) {
    if (!detached[i] || contact[i] !== 2 || attached[i]) continue;
    const hit = _vin[i]; // m per step, like all that follows
    _vin[i] = 0;
    if (hit > -BOUNCE_FROM * h) continue;
    const o = i * 3;
    const nx = contactN[o];
    const ny = contactN[o + 1];
    const nz = contactN[o + 2];
    const vx = x[o] - px[o];
    const vy = x[o + 1] - px[o + 1];
    const vz = x[o + 2] - px[o + 2];
    const out = vx * nx + vy * ny + vz * nz;
    const want = -BOUNCE * hit;
    if (out >= want) continue;
    const tx = vx - out * nx;
    const ty = vy - out * ny;
    const tz = vz - out * nz;
    const slide = Math.sqrt(tx * tx + ty * ty + tz * tz);
    const lost = slide > 1e-6 ? Math.min(1, (SCRAPE * (want - hit)) / slide) : 0;
    px[o] += lost * tx - (want - out) * nx;
    px[o + 1] += lost * ty - (want - out) * ny;
    px[o + 2] += lost * tz - (want - out) * nz;
  }
}

// ---- limbs against the body as it looks

/**
 * Arms stay out of the torso's visible shape, limbs out of each other. `x` is the body's positions, corrected by the
 * share `stiff`, or with `tgt` its muscle targets: these move out at once, and the torso stays where it is.
 */
export function bodyCollide(rag: Ragdoll, x: Float32Array, stiff: number, tgt: boolean): void {
  const volume = volumeOf(rag.def);
  if (!volume) return;
  armsOutOfTorso(rag, volume, x, stiff, tgt);
  limbsApart(rag, volume, x, stiff, tgt);
}

/** Takes the targets of elbows, wrists and hands out of the torso. */
export function armsBesideTorso(rag: Ragdoll): void {
  const volume = volumeOf(rag.def);
  if (volume) armsOutOfTorso(rag, volume, rag.T, 1, true);
}

const frames = new Float32Array(48);

/** Per torso section the way to its rest pose, where the torso's shape is known: a rotation by rows, an offset. */
const toRest = new Float64Array(36);

// The current frames are rigid and in the world's metres, whatever the body's size.
function layTorso(
  { torsoFrames, rest, sections, scale }: BodyVolume,
  x: Float32Array,
  severed: Uint8Array,
): void {
  torsoFrames(x, frames, severed);
  for (let s = 0; s < sections; s++) {
    const f = s * 16;
    const m = s * 12;
    for (let row = 0; row < 3; row++) {
      const a = rest[f + row];
      const b = rest[f + 4 + row];
      const c = rest[f + 8 + row];
      const mx = a * frames[f] + b * frames[f + 4] + c * frames[f + 8];
      const my = a * frames[f + 1] + b * frames[f + 5] + c * frames[f + 9];
      const mz = a * frames[f + 2] + b * frames[f + 6] + c * frames[f + 10];
      toRest[m + row * 3] = mx;
      toRest[m + row * 3 + 1] = my;
      toRest[m + row * 3 + 2] = mz;
      const origin = mx * frames[f + 12] + my * frames[f + 13] + mz * frames[f + 14];
      toRest[m + 9 + row] = rest[f + 12 + row] - origin / scale;
    }
  }
}

function armsOutOfTorso(
  rag: Ragdoll,
  volume: BodyVolume,
  x: Float32Array,
  stiff: number,
  tgt: boolean,
): void {
  const { detached } = rag;
  const { scale, sections, low, high, firstRing, carriers } = volume;
  const { samples, sampleA, sampleB, sampleT, sampleR } = volume;
  layTorso(volume, x, rag.severed);
  const toRestSize = 1 / scale;
  const shrink = COLK * toRestSize;
  const piece = detached[carriers[sections - 1][0] / 3];
  for (let k = 0; k < samples; k++) {
    const a = sampleA[k];
    const b = sampleB[k];
    const t = sampleT[k];
    if (rag.anyCut && (detached[a / 3] !== piece || detached[b / 3] !== piece)) continue;
    const px = (x[a] + (x[b] - x[a]) * t) * toRestSize;
    const py = (x[a + 1] + (x[b + 1] - x[a + 1]) * t) * toRestSize;
    const pz = (x[a + 2] + (x[b + 2] - x[a + 2]) * t) * toRestSize;
    const r = sampleR[k] * shrink;
    let deepest = -1;
    let far = 0;
    let vx = 0;
    let vz = 0;
    for (let s = 0; s < sections; s++) {
      const m = s * 12;
      const qy = toRest[m + 3] * px + toRest[m + 4] * py + toRest[m + 5] * pz + toRest[m + 10];
      if (qy < low[s] || qy > high[s]) continue;
      if (rag.anyCut && detached[carriers[s][0] / 3] !== piece) continue;
      const qx = toRest[m] * px + toRest[m + 1] * py + toRest[m + 2] * pz + toRest[m + 9];
      if (Math.abs(qx) > volume.halfWidth + r) continue;
      const qz = toRest[m + 6] * px + toRest[m + 7] * py + toRest[m + 8] * pz + toRest[m + 11];
      if (!leaveTorso(volume.rings, firstRing[s], qx, qy, qz, r)) continue;
      const out2 = _out[0] * _out[0] + _out[1] * _out[1];
      if (out2 <= far) continue;
      far = out2;
      deepest = s;
      vx = _out[0] * scale;
      vz = _out[1] * scale;
    }
    if (deepest < 0) continue;
    const m = deepest * 12;
    const bx = toRest[m] * vx + toRest[m + 6] * vz;
    const by = toRest[m + 1] * vx + toRest[m + 7] * vz;
    const bz = toRest[m + 2] * vx + toRest[m + 8] * vz;
    if (tgt) {
      addSeg(x, a / 3, b / 3, t, bx, by, bz);
      continue;
    }
    along[0] = bx;
    along[1] = by;
    along[2] = bz;
    offTorso(rag, volume, deepest, k, stiff);
  }
}

/** The way out of the torso along x and z, rest coordinates, m. */
const _out = new Float64Array(2);

// Whether a sphere at q lies in the torso; `k` is a ring above it. The way out is radial from the centre of the
// cross-section.
function leaveTorso(rings: Float64Array, k: number, qx: number, qy: number, qz: number, r: number): boolean {
  const last = rings.length - 8; // the last two rings serve all that lies below
  while (k < last && rings[k + 4] > qy) k += 4;
  const u = Math.min(1, Math.max(0, (rings[k] - qy) / (rings[k] - rings[k + 4])));
  const rx = rings[k + 1] + (rings[k + 5] - rings[k + 1]) * u + r;
  const rz = rings[k + 2] + (rings[k + 6] - rings[k + 2]) * u + r;
  const z = qz - (rings[k + 3] + (rings[k + 7] - rings[k + 3]) * u);
  const ex = qx * rz;
  const ez = z * rx;
  const edge = rx * rx * rz * rz;
  const e = ex * ex + ez * ez;
  if (e >= edge) return false;
  if (e < 1e-6 * edge) {
    _out[0] = (qx >= 0 ? rx : -rx) - qx;
    _out[1] = 0;
  } else {
    const f = Math.sqrt(edge / e) - 1;
    _out[0] = qx * f;
    _out[1] = z * f;
  }
  return true;
}

// Parts arm sample k and a section of the torso by `along`. The section is one rigid mass: what the arm gains in momentum,
// its particles lose together.
function offTorso(rag: Ragdoll, volume: BodyVolume, section: number, k: number, stiff: number): void {
  const carriers = volume.carriers[section];
  const mass = volume.mass[section];
  const a = volume.sampleA[k];
  const b = volume.sampleB[k];
  const t = volume.sampleT[k];
  const wa = (1 - t) * rag.invM[a / 3];
  const wb = t * rag.invM[b / 3];
  const far = Math.sqrt(along[0] * along[0] + along[1] * along[1] + along[2] * along[2]);
  const lambda = (stiff * Math.min(1, (MOST * CAPK) / far)) / ((1 - t) * wa + t * wb + 1 / mass);
  move(a, lambda * wa);
  move(b, lambda * wb);
  for (let i = 0; i < carriers.length; i++) move(carriers[i], -lambda / mass);
  separate(rag);
}

// ---- limb against limb

/**
 * A sphere around each limb's axis: centre and radius. Most pairs are far apart, and this tells it cheaply. The spheres are
 * larger by what the pushes of one pass can move a limb.
 */
const around = new Float64Array(64 * 4);

function surround({ capA, capB }: BodyVolume, x: Float32Array): void {
  for (let i = 0; i < capA.length; i++) {
    const a = capA[i];
    const b = capB[i];
    const hx = (x[b] - x[a]) / 2;
    const hy = (x[b + 1] - x[a + 1]) / 2;
    const hz = (x[b + 2] - x[a + 2]) / 2;
    around[i * 4] = x[a] + hx;
    around[i * 4 + 1] = x[a + 1] + hy;
    around[i * 4 + 2] = x[a + 2] + hz;
    around[i * 4 + 3] = Math.sqrt(hx * hx + hy * hy + hz * hz) + MOST;
  }
}

function limbsApart(rag: Ragdoll, volume: BodyVolume, x: Float32Array, stiff: number, tgt: boolean): void {
  const { capA, capB, pairs, pairI, pairJ, pairR } = volume;
  const shrink = COLK;
  surround(volume, x);
  for (let k = 0; k < pairs; k++) {
    const i = pairI[k];
    const j = pairJ[k];
    const r = pairR[k] * shrink;
    const cx = around[i * 4] - around[j * 4];
    const cy = around[i * 4 + 1] - around[j * 4 + 1];
    const cz = around[i * 4 + 2] - around[j * 4 + 2];
    const near = around[i * 4 + 3] + around[j * 4 + 3] + r;
    if (cx * cx + cy * cy + cz * cz >= near * near) continue;

    const a1 = capA[i] / 3;
    const b1 = capB[i] / 3;
    const a2 = capA[j] / 3;
    const b2 = capB[j] / 3;
    if (rag.anyCut && !isOnePiece(rag.detached, a1, b1, a2, b2)) continue;
    if (!segSeg(x, a1, b1, a2, b2)) continue;
    const d2 = _ss.dx * _ss.dx + _ss.dy * _ss.dy + _ss.dz * _ss.dz;
    if (d2 >= r * r) continue;
    const depth = r - faceApart(x, a1, b1, a2, b2);
    if (tgt) {
      const half = depth / 2;
      addSeg(x, a1, b1, _ss.s, along[0] * half, along[1] * half, along[2] * half);
      addSeg(x, a2, b2, _ss.t, -along[0] * half, -along[1] * half, -along[2] * half);
    } else {
      partLimbs(rag, a1, b1, a2, b2, Math.min(depth, MOST * CAPK) * stiff);
    }
  }
}

function isOnePiece(detached: Uint8Array, a1: number, b1: number, a2: number, b2: number): boolean {
  const piece = detached[a1];
  return detached[b1] === piece && detached[a2] === piece && detached[b2] === piece;
}

// Sets `along` from the second limb to the first, length 1, and returns how far apart their closest points in `_ss` lie.
// Limbs that cross part along their common perpendicular.
function faceApart(x: Float32Array, a1: number, b1: number, a2: number, b2: number): number {
  const d = Math.sqrt(_ss.dx * _ss.dx + _ss.dy * _ss.dy + _ss.dz * _ss.dz);
  if (d > 1e-6) {
    along[0] = _ss.dx / d;
    along[1] = _ss.dy / d;
    along[2] = _ss.dz / d;
    return d;
  }
  const u = vec(b1, a1, x);
  const v = vec(b2, a2, x, true);
  const nx = u[1] * v[2] - u[2] * v[1];
  const ny = u[2] * v[0] - u[0] * v[2];
  const nz = u[0] * v[1] - u[1] * v[0];
  const l = Math.sqrt(nx * nx + ny * ny + nz * nz);
  const parallel = l < 1e-9;
  along[0] = parallel ? 0 : nx / l;
  along[1] = parallel ? 1 : ny / l;
  along[2] = parallel ? 0 : nz / l;
  return 0;
}

function partLimbs(rag: Ragdoll, a1: number, b1: number, a2: number, b2: number, depth: number): void {
  const { invM } = rag;
  const { s, t } = _ss;
  const wa1 = (1 - s) * invM[a1];
  const wb1 = s * invM[b1];
  const wa2 = (1 - t) * invM[a2];
  const wb2 = t * invM[b2];
  const w = (1 - s) * wa1 + s * wb1 + (1 - t) * wa2 + t * wb2;
  if (w < 1e-9) return;
  const k = depth / w;
  move(a1 * 3, k * wa1);
  move(b1 * 3, k * wb1);
  move(a2 * 3, -k * wa2);
  move(b2 * 3, -k * wb2);
  separate(rag);
}
