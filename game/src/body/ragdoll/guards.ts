// guards.ts: keeps muscle targets where muscles can reach, and the trunk out of the mirrored poses that its
// distances alone would allow: a pelvis folded through the hips, a chest turned inside out, a spine bent far
// backwards. The limits of the targets are tighter than those of the body, so muscles never fight a guard.

import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import { anatomy } from './anatomy-limits';
import { D2R } from './constants';
import type { Ragdoll } from './ragdoll';
import { sumOf } from './rest';
import { bodyCollide } from './self-contact';
import { broadphase } from './world-contact';

// Pelvis: the angle about the hip axis from the pelvis point to the spine, 21 degrees when standing, 0 when
// folded flat. Chest: the angle about the shoulder axis from neck to chest, 154 at rest, 206 inside out.
const LUMBAR_MIN = 7.5 * D2R; // pelvis, targets
const PELVIS_MIN = 4 * D2R; // pelvis, body
const CHEST_MAX = 190 * D2R; // a hard kick from the front may reach 179 for a moment
const SPINE_EXT_T = 30 * D2R; // backward bend at the spine particle, targets
const SPINE_EXT = 35 * D2R; // the same, body

const PELVIS = P.PELVIS * 3;
const HIP_L = P.HIP_L * 3;
const HIP_R = P.HIP_R * 3;
const SPINE = P.SPINE * 3;
const CHEST = P.CHEST * 3;
const NECK = P.NECK * 3;
const SHO_L = P.SHO_L * 3;
const SHO_R = P.SHO_R * 3;

const out = {
  x: 0,
  y: 0,
  z: 0,
  set(x: number, y: number, z: number) {
    this.x = x;
    this.y = y;
    this.z = z;
  },
};

export function sanitizeTargets(r: Ragdoll): void {
  const { T, k, around } = r;
  const { NP, RADIUS } = r.def;
  if (!Number.isFinite(sumOf(T))) dropFaults(r);
  if (r.nearCount === 0 && !around.known) broadphase(r); // its last step has looked at the boxes
  for (let i = 0; i < NP; i++) {
    if (k[i] > 0 && (r.nearCount > 0 || T[3 * i + 1] < RADIUS[i])) clearOfWorld(r, i);
  }

  const { pelvisFix, anatomicalJoints, ragdollV2 } = S.body;
  if (r.def.kind === 'human' && pelvisFix && r.k[P.SPINE] > 0) {
    lumbarTarget(r, T);
    spineHinge(r, T, SPINE_EXT_T, true);
  }
  if (anatomicalJoints) anatomy(r, T, 1, true);
  if ((anatomicalJoints || ragdollV2) && r.def.BODY_COL) bodyCollide(r, T, 1, true);
}

/** One that is no number would have every step taken back, and the body stand frozen. */
function dropFaults({ T, x }: Ragdoll): void {
  for (let o = 0; o < T.length; o++) if (!Number.isFinite(T[o])) T[o] = x[o];
}

/** Lifts a target out of the floor and the near boxes. The world is asked only about the few that can be in them. */
function clearOfWorld(r: Ragdoll, i: number): void {
  const { T, world } = r;
  const o = i * 3;
  const radius = 0.9 * r.def.RADIUS[i];
  if (T[o + 1] < radius) {
    const floor = !r.around.dry && world.inHole(T[o], T[o + 2]) ? world.pool.floor : 0;
    T[o + 1] = Math.max(T[o + 1], floor + radius);
  }
  if (r.nearCount === 0 || !isNearBox(r, i)) return;
  const depth = world.sphereList(T[o], T[o + 1], T[o + 2], radius, out, r.nearBoxes, r.nearCount);
  if (depth <= 0) return;
  T[o] += out.x * depth;
  T[o + 1] += out.y * depth;
  T[o + 2] += out.z * depth;
}

function isNearBox({ T, def, world, nearBoxes, nearCount }: Ragdoll, i: number): boolean {
  const { boxes } = world;
  const x = T[i * 3];
  const y = T[i * 3 + 1];
  const z = T[i * 3 + 2];
  const r = def.RADIUS[i];
  for (let n = 0; n < nearCount; n++) {
    const k = nearBoxes[n] * 6;
    if (x + r < boxes[k] || x - r > boxes[k + 3] || z + r < boxes[k + 2] || z - r > boxes[k + 5]) continue;
    if (y + r > boxes[k + 1] && y - r < boxes[k + 4]) return true;
  }
  return false;
}

/** Once per step: the trunk goes back from where its distances alone would let it. */
export function keepTrunk(r: Ragdoll): void {
  if (r.def.kind !== 'human' || !S.body.pelvisFix) return;
  pelvisFlip(r);
  if (S.body.chestFix) chestFlip(r);
  spineHinge(r, r.x, SPINE_EXT, false);
}

// ---- pelvis

// The hip axis a, the pelvis point's offset p from the middle of the hips with its part along the axis taken
// out, and the angle from it to the spine: ax ay az px py pz angle.
const hips = new Float64Array(7);

function measurePelvis(X: Float32Array): boolean {
  let ax = X[HIP_L] - X[HIP_R];
  let ay = X[HIP_L + 1] - X[HIP_R + 1];
  let az = X[HIP_L + 2] - X[HIP_R + 2];
  const len = Math.sqrt(ax * ax + ay * ay + az * az);
  if (len < 1e-4) return false;
  ax /= len;
  ay /= len;
  az /= len;
  const cx = (X[HIP_L] + X[HIP_R]) / 2;
  const cy = (X[HIP_L + 1] + X[HIP_R + 1]) / 2;
  const cz = (X[HIP_L + 2] + X[HIP_R + 2]) / 2;
  let px = X[PELVIS] - cx;
  let py = X[PELVIS + 1] - cy;
  let pz = X[PELVIS + 2] - cz;
  let along = px * ax + py * ay + pz * az;
  px -= ax * along;
  py -= ay * along;
  pz -= az * along;
  let sx = X[SPINE] - cx;
  let sy = X[SPINE + 1] - cy;
  let sz = X[SPINE + 2] - cz;
  along = sx * ax + sy * ay + sz * az;
  sx -= ax * along;
  sy -= ay * along;
  sz -= az * along;
  const sin = (py * sz - pz * sy) * ax + (pz * sx - px * sz) * ay + (px * sy - py * sx) * az;
  hips[0] = ax;
  hips[1] = ay;
  hips[2] = az;
  hips[3] = px;
  hips[4] = py;
  hips[5] = pz;
  hips[6] = Math.atan2(sin, px * sx + py * sy + pz * sz);
  return true;
}

const move = new Float64Array(3); // m, what a guard does to a particle

/** How far the pelvis point moves when it turns about the hip axis by the angle in hips[6]. */
function turnPelvis(): void {
  const ax = hips[0];
  const ay = hips[1];
  const az = hips[2];
  const px = hips[3];
  const py = hips[4];
  const pz = hips[5];
  const c = Math.cos(hips[6]) - 1;
  const s = Math.sin(hips[6]);
  move[0] = px * c + (ay * pz - az * py) * s;
  move[1] = py * c + (az * px - ax * pz) * s;
  move[2] = pz * c + (ax * py - ay * px) * s;
}

/** Tilts the pelvis target forward, as a real pelvis does when the back arches. */
export function lumbarTarget(r: Ragdoll, T: Float32Array): void {
  if (r.k[P.PELVIS] <= 0 || !measurePelvis(T) || hips[6] >= LUMBAR_MIN) return;
  hips[6] -= LUMBAR_MIN;
  turnPelvis();
  for (let axis = 0; axis < 3; axis++) T[PELVIS + axis] += move[axis];
}

/** Walks a folded pelvis back, a little each step. */
export function pelvisFlip(r: Ragdoll): void {
  const { detached } = r;
  if (detached[P.PELVIS] !== detached[P.SPINE] || detached[P.PELVIS] !== detached[P.HIP_L]) return;
  if (!measurePelvis(r.x) || hips[6] >= PELVIS_MIN) return;
  const arm = Math.sqrt(hips[3] ** 2 + hips[4] ** 2 + hips[5] ** 2);
  if (arm < 1e-3) return;
  hips[6] = Math.max(hips[6] - PELVIS_MIN, -0.012 / arm);
  turnPelvis();
  if (moveInelastic(r, PELVIS, HIP_L, HIP_R)) r.pelvisFixN++;
}

/**
 * Moves a particle by `move`. Its velocity against the move is lost, the rest stays, none is gained. Only what it has beyond
 * its neighbours a and b counts, or a body that is thrown with its back arched would be stopped in the air.
 */
function moveInelastic(r: Ragdoll, o: number, a: number, b: number): boolean {
  const { x, px, xs } = r;
  const len = Math.sqrt(move[0] ** 2 + move[1] ** 2 + move[2] ** 2);
  if (len < 1e-6) return false;
  let against = 0;
  for (let axis = 0; axis < 3; axis++) {
    const around = (x[a + axis] - px[a + axis] + x[b + axis] - px[b + axis]) / 2;
    against += (x[o + axis] - px[o + axis] - around) * move[axis];
  }
  against = Math.min(0, against / len);
  for (let axis = 0; axis < 3; axis++) {
    x[o + axis] += move[axis];
    xs[o + axis] += move[axis];
    px[o + axis] += move[axis] * (1 + against / len);
  }
  return true;
}

// ---- chest

/** Mirrors a chest that was turned inside out back through the plane of shoulders and neck. */
export function chestFlip(r: Ragdoll): void {
  const { x, px, xs, detached } = r;
  const piece = detached[P.CHEST];
  if (piece !== detached[P.NECK] || piece !== detached[P.SHO_L] || piece !== detached[P.SPINE]) return;
  let ax = x[SHO_L] - x[SHO_R];
  let ay = x[SHO_L + 1] - x[SHO_R + 1];
  let az = x[SHO_L + 2] - x[SHO_R + 2];
  const len = Math.sqrt(ax * ax + ay * ay + az * az);
  if (len < 1e-4) return;
  ax /= len;
  ay /= len;
  az /= len;
  const cx = (x[SHO_L] + x[SHO_R]) / 2;
  const cy = (x[SHO_L + 1] + x[SHO_R + 1]) / 2;
  const cz = (x[SHO_L + 2] + x[SHO_R + 2]) / 2;
  const nx = x[NECK] - cx;
  const ny = x[NECK + 1] - cy;
  const nz = x[NECK + 2] - cz;
  const qx = x[CHEST] - cx;
  const qy = x[CHEST + 1] - cy;
  const qz = x[CHEST + 2] - cz;
  // Normal of the plane: a x n, which has no part along a, so q may keep its own.
  let mx = ay * nz - az * ny;
  let my = az * nx - ax * nz;
  let mz = ax * ny - ay * nx;
  const sin = mx * qx + my * qy + mz * qz;
  if (sin >= 0) return; // no more than half a turn: the usual case
  const nAlong = nx * ax + ny * ay + nz * az;
  const qAlong = qx * ax + qy * ay + qz * az;
  const angle = Math.atan2(sin, nx * qx + ny * qy + nz * qz - nAlong * qAlong);
  if (angle + 2 * Math.PI <= CHEST_MAX) return;
  const m = Math.sqrt(mx * mx + my * my + mz * mz);
  if (m < 1e-4) return;
  mx /= m;
  my /= m;
  mz /= m;
  // The spine lies almost in that plane and is tied to all of them: mirrored along, no bone stretches.
  for (let o = CHEST; ; o = SPINE) {
    const d = -2 * ((x[o] - cx) * mx + (x[o + 1] - cy) * my + (x[o + 2] - cz) * mz);
    x[o] += d * mx;
    x[o + 1] += d * my;
    x[o + 2] += d * mz;
    px[o] += d * mx;
    px[o + 1] += d * my;
    px[o + 2] += d * mz;
    xs[o] += d * mx;
    xs[o + 1] += d * my;
    xs[o + 2] += d * mz;
    if (o === SPINE) break;
  }
  r.chestFixN++;
}

// ---- spine

/**
 * Pulls the spine particle back when the spine bends backwards beyond `lim`. Only toward the front: taken back with the
 * rest, a bend to the side would come out in one jump as soon as the limit is reached, again and again.
 */
export function spineHinge(r: Ragdoll, X: Float32Array, lim: number, target: boolean): void {
  const { detached } = r;
  const piece = detached[P.SPINE];
  if (!target && (piece !== detached[P.PELVIS] || piece !== detached[P.NECK])) return;
  let ax = X[SHO_L] - X[SHO_R];
  let ay = X[SHO_L + 1] - X[SHO_R + 1];
  let az = X[SHO_L + 2] - X[SHO_R + 2];
  const a = Math.sqrt(ax * ax + ay * ay + az * az);
  if (a < 1e-4) return;
  ax /= a;
  ay /= a;
  az /= a;
  const ux = X[SPINE] - X[PELVIS];
  const uy = X[SPINE + 1] - X[PELVIS + 1];
  const uz = X[SPINE + 2] - X[PELVIS + 2];
  const wx = X[NECK] - X[SPINE];
  const wy = X[NECK + 1] - X[SPINE + 1];
  const wz = X[NECK + 2] - X[SPINE + 2];
  const sin = (uy * wz - uz * wy) * ax + (uz * wx - ux * wz) * ay + (ux * wy - uy * wx) * az;
  const cos = ux * wx + uy * wy + uz * wz;
  if (sin >= 0 || Math.atan2(sin, cos) >= -lim) return;

  // f: across the line l from pelvis to neck and the shoulders, where the spine may go. It is length * height off the
  // line that way, and sin = -length * height.
  const lx = ux + wx;
  const ly = uy + wy;
  const lz = uz + wz;
  const fx = ly * az - lz * ay;
  const fy = lz * ax - lx * az;
  const fz = lx * ay - ly * ax;
  const length = Math.sqrt(fx * fx + fy * fy + fz * fz);
  if (length < 1e-3) return;
  const height = -sin / length;
  // A move d along f adds d length to sin and d (2 height - d) to cos: height h is allowed where
  // tan lim = h length / (cos + height^2 - h^2).
  const tan = Math.tan(lim);
  const room = 4 * tan * tan * Math.max(0, cos + height * height);
  const allowed = (Math.sqrt(length * length + room) - length) / (2 * tan);
  const excess = height - allowed;
  if (excess <= 0) return;
  const k = (target ? excess : Math.min(excess, 0.01)) / length;
  move[0] = fx * k;
  move[1] = fy * k;
  move[2] = fz * k;
  if (target) for (let axis = 0; axis < 3; axis++) X[SPINE + axis] += move[axis];
  else if (moveInelastic(r, SPINE, PELVIS, NECK)) r.spineFixN++;
}

const CHEST_DEPTH = 0.02; // m, of 0.05 at rest
const RIBS_HEIGHT = 0.08; // m, of 0.17 at rest, which no posture changes

/**
 * Keeps the chest in front of neck and shoulders, and the spine below chest and shoulders. Their distances alone would
 * let a hard landing or a heavy crate press either of them through to the other side, where it stays.
 */
export function chestDepth(r: Ragdoll): void {
  keepOver(r, CHEST, NECK, CHEST_DEPTH);
  keepOver(r, SPINE, CHEST, RIBS_HEIGHT);
}

/** Keeps `tip` at least `depth` m over the plane of both shoulders and `third`. */
function keepOver(r: Ragdoll, tip: number, third: number, depth: number): void {
  const { x, invM, detached } = r;
  const ax = x[SHO_L] - x[SHO_R];
  const ay = x[SHO_L + 1] - x[SHO_R + 1];
  const az = x[SHO_L + 2] - x[SHO_R + 2];
  const nx = x[third] - x[SHO_R];
  const ny = x[third + 1] - x[SHO_R + 1];
  const nz = x[third + 2] - x[SHO_R + 2];
  const mx = ay * nz - az * ny;
  const my = az * nx - ax * nz;
  const mz = ax * ny - ay * nx;
  const qx = x[tip] - x[SHO_R];
  const qy = x[tip + 1] - x[SHO_R + 1];
  const qz = x[tip + 2] - x[SHO_R + 2];
  const m2 = mx * mx + my * my + mz * mz;
  const m = Math.sqrt(m2);
  const volume = mx * qx + my * qy + mz * qz;
  if (volume >= depth * m || m < 1e-4) return;
  const piece = detached[tip / 3];
  if (piece !== detached[third / 3] || piece !== detached[P.SHO_L]) return;
  // Where the tip lies over the plane: shares of left shoulder and third, the rest is the right shoulder's.
  const left = (mx * (qy * nz - qz * ny) + my * (qz * nx - qx * nz) + mz * (qx * ny - qy * nx)) / m2;
  const share = (mx * (ay * qz - az * qy) + my * (az * qx - ax * qz) + mz * (ax * qy - ay * qx)) / m2;
  const right = 1 - left - share;
  const wt = invM[tip / 3];
  const wl = invM[P.SHO_L];
  const w3 = invM[third / 3];
  const wr = invM[P.SHO_R];
  const lambda = (depth - volume / m) / (wt + left * left * wl + share * share * w3 + right * right * wr);
  move[0] = (lambda * mx) / m;
  move[1] = (lambda * my) / m;
  move[2] = (lambda * mz) / m;
  for (let axis = 0; axis < 3; axis++) {
    const d = move[axis];
    x[tip + axis] += d * wt;
    x[SHO_L + axis] -= d * wl * left;
    x[third + axis] -= d * w3 * share;
    x[SHO_R + axis] -= d * wr * right;
  }
}
