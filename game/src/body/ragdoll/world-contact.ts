// world-contact.ts: how a body meets the static world. Spheres around the particles and capsules along the bones
// are pushed out of the floor and the boxes nearby; what they touched then rubs and does not bounce.

import { G } from '../../core/gravity';
import { S } from '../../core/settings';
import { touchBox } from '../../world/spheres';
import { LIMP_K } from './constants';
import { isFast } from './fast';
import { placesLeft } from './gone';
import { seen } from './integrate';
import type { Ragdoll } from './ragdoll';
import { MARGIN } from './reachable';
import { OPTM, SOFT_CONTACT } from './switches';

const REACH = 0.3; // m around the body in which boxes are looked for
const FLOOR = 0.65; // a surface whose normal rises more than this is a floor, about 50 degrees
const NONE = 0;
const TOUCHING = 1;
const PRESSED = 2;

// ---- which boxes can matter

const candidates = new Int32Array(4096); // a hill of a custom map is finely cut: hundreds lie under a body

const room = new Float64Array(6); // least x, y, z and most x, y, z, m

/** Collects the world's boxes around the body, once per step; with `way`, also around where the step began. */
export function broadphase(r: Ragdoll, way = false): void {
  const { nearBoxes, world, around } = r;
  takeIn(placesLeft(r, r.x), true);
  if (way) takeIn(placesLeft(r, r._safe), false);
  const x0 = room[0];
  const y0 = room[1];
  const z0 = room[2];
  const x1 = room[3];
  const y1 = room[4];
  const z1 = room[5];
  if (around.look(world, room) || !around.known) r.reachable.known = false;
  findLow(r);
  const list = around.known ? around.boxes : candidates;
  // Whole metres: passing integers allocates nothing.
  const count = around.known
    ? around.count
    : world.boxesIn(Math.floor(x0), Math.floor(z0), Math.ceil(x1), Math.ceil(z1), candidates);
  const { boxes } = world;
  let near = 0;
  for (let c = 0; c < count && near < nearBoxes.length; c++) {
    const k = list[c] * 6;
    if (boxes[k] > x1 || boxes[k + 3] < x0) continue;
    if (boxes[k + 1] > y1 || boxes[k + 4] < y0) continue;
    if (boxes[k + 2] > z1 || boxes[k + 5] < z0) continue;
    nearBoxes[near++] = list[c];
  }
  r.nearCount = near;
}

/** Widens `room` to REACH around these points; the `first` ones begin it. */
function takeIn(x: Float32Array, first: boolean): void {
  let x0 = x[0];
  let y0 = x[1];
  let z0 = x[2];
  let x1 = x0;
  let y1 = y0;
  let z1 = z0;
  for (let o = 3; o < x.length; o += 3) {
    if (x[o] < x0) x0 = x[o];
    else if (x[o] > x1) x1 = x[o];
    if (x[o + 1] < y0) y0 = x[o + 1];
    else if (x[o + 1] > y1) y1 = x[o + 1];
    if (x[o + 2] < z0) z0 = x[o + 2];
    else if (x[o + 2] > z1) z1 = x[o + 2];
  }
  if (first || x0 - REACH < room[0]) room[0] = x0 - REACH;
  if (first || y0 - REACH < room[1]) room[1] = y0 - REACH;
  if (first || z0 - REACH < room[2]) room[2] = z0 - REACH;
  if (first || x1 + REACH > room[3]) room[3] = x1 + REACH;
  if (first || y1 + REACH > room[4]) room[4] = y1 + REACH;
  if (first || z1 + REACH > room[5]) room[5] = z1 + REACH;
}

// Particles low enough to meet the floor in this step, and not over a pool. One body is at work at a time.
const LOW = 0.3; // m over the floor; within a step nothing falls that far
const low = new Uint8Array(256);
let lowOf: Ragdoll | null = null;

function findLow(r: Ragdoll): void {
  const { x, gone, def } = r;
  const { dry } = r.around;
  lowOf = r;
  ableOf = null;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3)
    low[i] = x[o + 1] < LOW && !gone?.[i] && (dry || !isOverHole(r, o)) ? 1 : 0;
}

/** Also what has just been pressed into a hole's wall: from metres below the floor would throw it out. */
function isOverHole({ x, px, world }: Ragdoll, o: number): boolean {
  return world.inHole(x[o], x[o + 2]) || (x[o + 1] < -LOW && world.inHole(px[o], px[o + 2]));
}

// Those that can meet anything: of who stands in the open only the feet, and every round asks about them.
const able = new Uint8Array(256);
let ableCount = 0;
let ableOf: Ragdoll | null = null;

function listAble(r: Ragdoll): void {
  const { cabinFloor, reachable, nearCount, def } = r;
  const { starts } = reachable;
  let count = 0;
  for (let i = 0; i < def.NP; i++) {
    if (low[i] || cabinFloor || (nearCount > 0 && starts[i] < starts[i + 1])) able[count++] = i;
  }
  ableCount = count;
  ableOf = r;
  reachable.fresh = false;
}

// ---- spheres

/** Before a step's first contact; what touched in the last one stays known. Returns whether another body did. */
export function clearContacts({
  contact,
  _prevC,
  touchO,
  touchP,
  sphereHit,
  cPush,
  wPush,
}: Ragdoll): boolean {
  let touched = 0;
  // One loop takes a fifth of the time that `set` and `fill` of seven short arrays do.
  for (let i = 0, o = 0; i < contact.length; i++, o += 3) {
    _prevC[i] = contact[i];
    touchP[i] = touchO[i];
    touched |= touchO[i];
    contact[i] = touchO[i] = sphereHit[i] = 0;
    wPush[i] = cPush[o] = cPush[o + 1] = cPush[o + 2] = 0;
  }
  return touched > 0;
}

// The last contact found: normal, depth, and for a bone the place on it. Numbers travel here and not as arguments,
// which the engine would allocate.
const hit = new Float64Array(5);
const outN = {
  set(x: number, y: number, z: number) {
    hit[0] = x;
    hit[1] = y;
    hit[2] = z;
  },
};

/** Pushes every particle's sphere out of floor and boxes. `first` in the first iteration: impacts count. */
export function collide(r: Ragdoll, first: boolean): void {
  const { x, cabinFloor, contact, reachable } = r;
  const { RADIUS } = r.def;
  const boxesNear = r.nearCount > 0;
  if (boxesNear) reachable.look(r);
  if (lowOf !== r) findLow(r);
  if (ableOf !== r || reachable.fresh) listAble(r);
  const { starts } = reachable;
  for (let n = 0; n < ableCount; n++) {
    const i = able[n];
    const o = 3 * i;
    const reach = RADIUS[i] + MARGIN;
    const y = x[o + 1];
    hit[3] = 0;
    if (low[i] && y < reach) {
      hit[0] = 0;
      hit[1] = 1;
      hit[2] = 0;
      hit[3] = reach - y;
    }
    if (boxesNear && starts[i] < starts[i + 1]) touchBoxes(r, i);
    const aboard = hit[3] === 0 && cabinFloor !== null;
    if (aboard) hit[3] = cabinFloor.floorPen(x[o], y, x[o + 2], reach, outN);
    if (hit[3] <= 0) continue;
    if (hit[3] > MARGIN)
      press(r, i, first && !aboard); // the vehicle counts the blows itself
    else if (contact[i] === NONE) contact[i] = TOUCHING;
  }
}

/** Replaces `hit` when one of the sphere's boxes is deeper. */
function touchBoxes(r: Ragdoll, i: number): void {
  const { x } = r;
  const { boxes } = r.world;
  const { starts, boxes: list } = r.reachable;
  const o = i * 3;
  const px = x[o];
  const py = x[o + 1];
  const pz = x[o + 2];
  const reach = r.def.RADIUS[i] + MARGIN;
  for (let n = starts[i], end = starts[i + 1]; n < end; n++) {
    if (!touchBox(boxes, list[n] * 6, px, py, pz, reach, hit)) continue;
    leaveBox(r, i);
    return;
  }
}

/**
 * The centre is inside a box: out through the face it came in by. Where it came from is the very start of the
 * step: `px` is bent by friction and may already lie in the next box. The small-step solver keeps `px` true.
 */
function leaveBox(r: Ragdoll, i: number): void {
  const { x, nearBoxes, nearCount } = r;
  const q = r._v2 ? r.px : r._safe;
  const o = i * 3;
  const reach = r.def.RADIUS[i] + MARGIN;
  const x0 = q[o];
  const y0 = q[o + 1];
  const z0 = q[o + 2];
  hit[3] = r.world.sphereList(x[o], x[o + 1], x[o + 2], reach, outN, nearBoxes, nearCount, x0, y0, z0);
}

/** Particle i is deeper than the margin: record the impact and push it out along `hit`. */
function press(r: Ragdoll, i: number, first: boolean): void {
  const { x, contact, contactN, cPush, wPush, attached } = r;
  const nx = hit[0];
  const ny = hit[1];
  const nz = hit[2];
  let d = hit[3] - MARGIN;
  if (OPTM & SOFT_CONTACT && d > 0.01) d = 0.01 + 0.35 * (d - 0.01);
  // Small steps ask in each of them, and must count a contact once.
  if (first && r._prevC[i] < PRESSED && !(r._v2 && contact[i] === PRESSED)) recordImpact(r, i);
  r.sphereHit[i] = 1;
  contact[i] = PRESSED;
  const o = i * 3;
  contactN[o] = nx;
  contactN[o + 1] = ny;
  contactN[o + 2] = nz;
  if (attached[i]) {
    const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
    const t = r.attT[i];
    const share = 1 / ((1 - t) * (1 - t) + t * t);
    hit[3] = d;
    hit[4] = share * (1 - t);
    pushEnd(r, prox, 1);
    hit[4] = share * t;
    pushEnd(r, dist, 1);
    return;
  }
  x[o] += nx * d;
  x[o + 1] += ny * d;
  x[o + 2] += nz * d;
  cPush[o] += nx * d;
  cPush[o + 1] += ny * d;
  cPush[o + 2] += nz * d;
  wPush[i] += d;
}

/** Moves a bone's end by the share hit[4] of the push. The end of a sphere's bone remembers the whole push. */
function pushEnd(r: Ragdoll, i: number, whole: 0 | 1): void {
  const { x, contactN, cPush } = r;
  const d = hit[3] * hit[4];
  const felt = whole ? hit[3] : d;
  const o = i * 3;
  const nx = hit[0];
  const ny = hit[1];
  const nz = hit[2];
  x[o] += nx * d;
  x[o + 1] += ny * d;
  x[o + 2] += nz * d;
  cPush[o] += nx * felt;
  cPush[o + 1] += ny * felt;
  cPush[o + 2] += nz * felt;
  contactN[o] = nx;
  contactN[o + 1] = ny;
  contactN[o + 2] = nz;
  r.wPush[i] += d;
  r.contact[i] = PRESSED;
}

/** Keeps the hardest new impact. Falls on a floor are judged by the step, except for a held or flung body. */
function recordImpact(r: Ragdoll, i: number): void {
  const floor = hit[1] >= FLOOR;
  if (floor && !r.held && !r.tumbleHit) return;
  const { px, detached } = r;
  // Fast ones were held back before the wall; small steps know the speed before any correction.
  const x = r._v2 || isFast(r, seen.maxV2, seen.anyK) ? r.xs : r.x;
  const o = i * 3;
  let speed =
    -((x[o] - px[o]) * hit[0] + (x[o + 1] - px[o + 1]) * hit[1] + (x[o + 2] - px[o + 2]) * hit[2]) * r._ih;
  const least = floor ? 4.5 : 3.5; // m/s
  if (speed <= least || speed <= r.wallImpact) return;

  // A flailing limb counts by what its body brings.
  const { NP, MASS } = r.def;
  let mass = 0;
  let inward = 0;
  for (let j = 0, p = 0; j < NP; j++, p += 3) {
    if (detached[j] !== detached[i]) continue;
    mass += MASS[j];
    inward -=
      MASS[j] * ((x[p] - px[p]) * hit[0] + (x[p + 1] - px[p + 1]) * hit[1] + (x[p + 2] - px[p + 2]) * hit[2]);
  }
  speed = Math.min(speed, (1.6 * Math.max(0, inward) * r._ih) / mass + 2);
  if (speed <= least || speed <= r.wallImpact) return;
  r.wallImpact = speed;
  r.wallPart = i;
  r.wallFloor = floor;
}

// ---- bones

/** Pushes bones out of boxes that they cross between their end spheres: no forearm passes through a wall. */
export function collideSegs(r: Ragdoll): void {
  const { sActive, reachable, def } = r;
  if (ableOf !== r) reachable.look(r); // else the spheres of the last round have
  const { starts, boxes } = reachable;
  for (let s = 0, i = def.NP; s < def.NSEG; s++, i++) {
    if (!sActive[s]) continue;
    for (let n = starts[i], end = starts[i + 1]; n < end; n++) {
      if (crosses(r, s, boxes[n] * 6)) {
        pushBone(r, s);
        break;
      }
    }
  }
}

/** Whether the middle of bone s is in the box at offset k; writes `hit`. */
function crosses(r: Ragdoll, s: number, k: number): boolean {
  const { x } = r;
  const { boxes } = r.world;
  const a = r.def.SEG_A[s] * 3;
  const b = r.def.SEG_B[s] * 3;
  const radius = r.def.SEG_R[s];
  const ax = x[a];
  const ay = x[a + 1];
  const az = x[a + 2];
  const ux = x[b] - ax;
  const uy = x[b + 1] - ay;
  const uz = x[b + 2] - az;
  const x0 = boxes[k];
  const y0 = boxes[k + 1];
  const z0 = boxes[k + 2];
  const x1 = boxes[k + 3];
  const y1 = boxes[k + 4];
  const z1 = boxes[k + 5];
  if (Math.max(ax, ax + ux) + radius < x0 || Math.min(ax, ax + ux) - radius > x1) return false;
  if (Math.max(ay, ay + uy) + radius < y0 || Math.min(ay, ay + uy) - radius > y1) return false;
  if (Math.max(az, az + uz) + radius < z0 || Math.min(az, az + uz) - radius > z1) return false;
  const u2 = ux * ux + uy * uy + uz * uz;
  if (u2 < 1e-8) return false;

  // Closest point by going back and forth between bone and box.
  let t = 0.5;
  let px = 0;
  let py = 0;
  let pz = 0;
  let cx = 0;
  let cy = 0;
  let cz = 0;
  for (let pass = 0; ; pass++) {
    px = ax + ux * t;
    py = ay + uy * t;
    pz = az + uz * t;
    cx = Math.max(x0, Math.min(x1, px));
    cy = Math.max(y0, Math.min(y1, py));
    cz = Math.max(z0, Math.min(z1, pz));
    if (pass === 4) break;
    t = ((cx - ax) * ux + (cy - ay) * uy + (cz - az) * uz) / u2;
    t = Math.max(0, Math.min(1, t));
  }
  if (t <= 0.02 || t >= 0.98) return false; // the end spheres know better
  hit[4] = t;
  const dx = px - cx;
  const dy = py - cy;
  const dz = pz - cz;
  const d2 = dx * dx + dy * dy + dz * dz;
  if (d2 <= 1e-10) {
    hit[0] = px;
    hit[1] = py;
    hit[2] = pz;
    boneInside(r, s, k);
    return true;
  }
  const d = Math.sqrt(d2);
  if (d >= radius) return false;
  hit[0] = dx / d;
  hit[1] = dy / d;
  hit[2] = dz / d;
  hit[3] = radius - d;
  return true;
}

const from = new Float64Array(3);

/** The bone's point in `hit` is inside the box: replaces it by the way out. */
function boneInside(r: Ragdoll, s: number, k: number): void {
  const { x, px } = r;
  const a = r.def.SEG_A[s] * 3;
  const b = r.def.SEG_B[s] * 3;
  const t = hit[4];
  for (let axis = 0; axis < 3; axis++) from[axis] = px[a + axis] * (1 - t) + px[b + axis] * t;
  let face = faceToward(r, k);
  if (face < 0) {
    for (let axis = 0; axis < 3; axis++) from[axis] = x[a + axis]; // the side of the nearer end
    face = faceToward(r, k);
  }
  if (face < 0) face = nearestFace(r, k);
  const depth = behind(r, k, face);
  hit[0] = 0;
  hit[1] = 0;
  hit[2] = 0;
  hit[face >> 1] = face & 1 ? 1 : -1;
  hit[3] = depth + r.def.SEG_R[s];
}

// Faces: -x +x -y +y -z +z. The point is in `hit`.
function behind(r: Ragdoll, k: number, face: number): number {
  const axis = face >> 1;
  const { boxes } = r.world;
  return face & 1 ? boxes[k + 3 + axis] - hit[axis] : hit[axis] - boxes[k + axis];
}

/** Of the faces that look toward `from`, the one with the least to go; -1 when `from` is inside too. */
function faceToward(r: Ragdoll, k: number): number {
  const { boxes } = r.world;
  let best = -1;
  for (let axis = 0; axis < 3; axis++) {
    const side = from[axis] < boxes[k + axis] ? 0 : from[axis] > boxes[k + 3 + axis] ? 1 : -1;
    if (side < 0) continue;
    const face = axis * 2 + side;
    if (best < 0 || behind(r, k, face) < behind(r, k, best)) best = face;
  }
  return best;
}

function nearestFace(r: Ragdoll, k: number): number {
  let best = 0;
  for (let face = 1; face < 6; face++) if (behind(r, k, face) < behind(r, k, best)) best = face;
  return best;
}

/** Moves the touched point of the bone by exactly `hit`, with the smallest moves of its ends. */
function pushBone(r: Ragdoll, s: number): void {
  const t = hit[4];
  const share = 1 / ((1 - t) * (1 - t) + t * t);
  hit[4] = share * (1 - t);
  pushEnd(r, r.def.SEG_A[s], 0);
  hit[4] = share * t;
  pushEnd(r, r.def.SEG_B[s], 0);
}

// ---- after the iterations

/**
 * Contacts only correct positions: the velocity away from whatever pushed a particle is lost. With `limpOnly` for
 * particles without muscle strength; never for gI, the particle that the drag tool holds.
 */
export function inelastic(r: Ragdoll, gI: number, limpOnly: boolean): void {
  const { x, px, k, attached, cPush } = r;
  for (let i = 0, o = 0; i < r.def.NP; i++, o += 3) {
    const nx = cPush[o];
    const ny = cPush[o + 1];
    const nz = cPush[o + 2];
    const n2 = nx * nx + ny * ny + nz * nz;
    if (n2 < 1e-14 || attached[i] || i === gI || (limpOnly && k[i] > LIMP_K)) continue;
    const out = ((x[o] - px[o]) * nx + (x[o + 1] - px[o + 1]) * ny + (x[o + 2] - px[o + 2]) * nz) / n2;
    if (out <= 0) continue;
    px[o] += nx * out;
    px[o + 1] += ny * out;
    px[o + 2] += nz * out;
  }
}

/**
 * (m/s)2, of the fastest particle: below it friction keeps a limp body in its place. Well above what a settling body
 * reaches, since its feet would twitch by half a centimetre each time that it gets faster.
 */
const SLOW = 0.3;

/**
 * Rubs what is pressed into a surface. `coul`: Coulomb friction for the whole body, `limpLive`: for its limp
 * particles. Particles with muscles stick or slide, as feet do.
 */
export function friction(r: Ragdoll, h: number, coul: boolean, limpLive: boolean): void {
  const { x, px, xs, k, contact, contactN, attached, detached, sphereHit, wPush, _vin } = r;
  const { friction: grip, muStatic, muKinetic } = S.body;
  const stick = 0.04 * h; // m/s
  const rests = !seen.anyK && seen.maxV2 < SLOW;
  let borne = rests ? 1 : -1; // -1: not yet known, and most who stand or walk never need it
  for (let i = 0, o = 0; i < r.def.NP; i++, o += 3) {
    if (contact[i] !== PRESSED || attached[i]) continue;
    const nx = contactN[o];
    const ny = contactN[o + 1];
    const nz = contactN[o + 2];
    const vx = x[o] - px[o];
    const vy = x[o + 1] - px[o + 1];
    const vz = x[o + 2] - px[o + 2];
    const vn = vx * nx + vy * ny + vz * nz;
    const tx = vx - nx * vn;
    const ty = vy - ny * vn;
    const tz = vz - nz * vn;
    const slide = Math.sqrt(tx * tx + ty * ty + tz * tz);
    let f = 1;
    let jump = 0;
    if (detached[i]) {
      _vin[i] = sphereHit[i]
        ? (xs[o] - px[o]) * nx + (xs[o + 1] - px[o + 1]) * ny + (xs[o + 2] - px[o + 2]) * nz
        : 0;
      if (slide >= stick) f = Math.min(1, (0.85 * G * h * h) / slide);
    } else if (coul || (limpLive && k[i] <= LIMP_K)) {
      if (borne < 0) borne = shareBorne(r, h);
      const load = borne * wPush[i];
      if (slide > muStatic * load) f = Math.min(1, (muKinetic * load) / slide);
      else if (rests) stay(r, i);
    } else {
      if (slide >= stick) f = grip;
      if (sphereHit[i]) jump = Math.max(0, vn - 1.2 * h); // m/s
    }
    px[o] += tx * f + nx * jump;
    px[o + 1] += ty * f + ny * jump;
    px[o + 2] += tz * f + nz * jump;
  }
}

const counted = new Float64Array(3); // mass times the way it was pushed, kg m
const given = new Float64Array(3);

/**
 * The share of all counted pushes that the world really answered: the momentum it gave the body, and at least its weight. Where
 * a joint presses a limb into the ground, the ground pushes it out again round after round: a body that slides feet first
 * would be braked as if it weighed twice as much.
 */
function shareBorne(
  { x, xs, contact, contactN, wPush, attached, detached, def }: Ragdoll,
  h: number,
): number {
  let mass = 0;
  counted.fill(0);
  given.fill(0);
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const m = def.MASS[i];
    const push = contact[i] === PRESSED ? m * wPush[i] : 0;
    mass += m;
    for (let axis = 0; axis < 3; axis++) {
      given[axis] += m * (x[o + axis] - xs[o + axis]);
      counted[axis] += push * contactN[o + axis];
    }
  }
  const all = Math.sqrt(counted[0] * counted[0] + counted[1] * counted[1] + counted[2] * counted[2]);
  if (all === 0) return 1;
  const along = (given[0] * counted[0] + given[1] * counted[1] + given[2] * counted[2]) / all;
  return Math.min(1, Math.max(along, mass * G * h * h) / all);
}

const HOLD = 0.5; // of the static friction; all of it would leave bones stretched by a centimetre

/**
 * Takes back the way that particle i was moved along its surface in this step, as far as friction can hold it. If that only
 * took speed, the corrections of every step would push a resting body on, and it would creep down stairs and over edges.
 */
function stay({ x, px, _safe, contactN, wPush }: Ragdoll, i: number): void {
  const o = i * 3;
  const nx = contactN[o];
  const ny = contactN[o + 1];
  const nz = contactN[o + 2];
  let dx = x[o] - _safe[o];
  let dy = x[o + 1] - _safe[o + 1];
  let dz = x[o + 2] - _safe[o + 2];
  const out = dx * nx + dy * ny + dz * nz;
  dx -= out * nx;
  dy -= out * ny;
  dz -= out * nz;
  const way = Math.sqrt(dx * dx + dy * dy + dz * dz);
  const most = HOLD * S.body.muStatic * wPush[i];
  const share = way > most ? most / way : 1;
  x[o] -= share * dx;
  x[o + 1] -= share * dy;
  x[o + 2] -= share * dz;
  px[o] -= share * dx;
  px[o + 1] -= share * dy;
  px[o + 2] -= share * dz;
}
