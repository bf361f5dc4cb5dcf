// mover-contacts.ts: how a body meets moving colliders. Within each ragdoll step the particles are
// pushed out of the movers; after the solve they take on the mover's velocity, so that a train throws
// a person instead of squeezing them slowly aside.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import type { BodyDef, Particle } from '../body/shape/body-def';
import { G } from '../core/gravity';
import type { Mover, Movers } from './movers';
import { bear } from './roofs';

const ROOM = 1.2; // x the reach of a body
const MARGIN = 0.15; // m around a mover's bounding cube
const DRAG = 0.35; // share of the mover's sliding speed that a touching particle takes on at most
const FRICTION = 0.5; // x the push and the weight that press it on: who lies on a bonnet slides off when it brakes
const HARMLESS = 1.5; // m/s of an impact that a light mover absorbs
const PARKED = 0.4; // m/s of a mover that counts as standing
const TOUCH = 0.5; // m/s: a softer impact is not told to the mover
const SCRAPE = 5; // m/s above which an impact leaves a mark
const LIMB = 0.75; // x the speed of a limb's blow, where a vehicle strikes several parts,
const END = 0.5; // and of a hand's or a foot's
const CARRIES = 0.5; // least height of a push's normal
const THIN = 0.06; // m, half of what a fast limb passes in one step

export function near({ solid, solids }: Movers, rag: Ragdoll): boolean {
  for (let n = 0; n < solids; n++) if (!solid[n].still && reaches(solid[n], rag)) return true;
  return false;
}

export function comes({ moving, movings }: Movers, rag: Ragdoll): boolean {
  for (let n = 0; n < movings; n++) if (reaches(moving[n], rag)) return true;
  return false;
}

function reaches(m: Mover, { x, base, def, rideCar }: Ragdoll): boolean {
  if (!m.active || m.ghost || (m.owner && m.owner === rideCar)) return false;
  const i = base * 3;
  const dx = x[i] - m.pos.x;
  const dy = x[i + 1] - m.pos.y;
  const dz = x[i + 2] - m.pos.z;
  const far = m.rad + ROOM * def.reach;
  return dx * dx + dy * dy + dz * dz < far * far;
}

const low = new Float64Array(3);
const high = new Float64Array(3);

export function prep(movers: Movers, rag: Ragdoll): number {
  const found = rag._mvCand;
  const before = found.length;
  while (found.length > 0) found.pop(); // keeps the list's store
  if (rag.noCarN > 0) rag.noCarN--;
  const { solid, solids, spheres } = movers;
  const { x, def } = rag;
  const scattered = rag.anyCut || rag.gone !== null;
  const i = def.ROOT * 3;
  const rx = x[i];
  const ry = x[i + 1];
  const rz = x[i + 2];
  const room = 2 * MARGIN + ROOM * def.reach;
  let measured = false;
  for (let n = 0, o = 0; n < solids; n++, o += 4) {
    const dx = rx - spheres[o];
    const dy = ry - spheres[o + 1];
    const dz = rz - spheres[o + 2];
    const far = spheres[o + 3] + room;
    if (dx * dx + dy * dy + dz * dz > far * far && !scattered) continue;
    const m = solid[n];
    if (!m.active || (m.owner && !pushes(m, m.owner, rag))) continue;
    if (!measured) boundsOf(rag.placesLeft);
    measured = true;
    if (meetsBounds(m)) found.push(m);
  }
  if (found.length && !rag.mvHit) {
    rag.mvHit = new Int32Array(def.NP);
    rag.mvN = new Float32Array(def.NP * 3);
  }
  if (before > 0 || found.length > 0) rag.mvHit?.fill(0);
  return found.length;
}

function pushes(m: Mover, owner: object, { rideCar, rideOut, rideGap, noCar, noCarN }: Ragdoll): boolean {
  if (owner === rideCar) return rideOut !== null && m !== rideGap;
  return noCarN <= 0 || owner !== noCar;
}

function boundsOf(x: Float32Array): void {
  for (let axis = 0; axis < 3; axis++) {
    let least = x[axis];
    let most = least;
    for (let o = axis + 3; o < x.length; o += 3) {
      const v = x[o];
      if (v < least) least = v;
      else if (v > most) most = v;
    }
    low[axis] = least;
    high[axis] = most;
  }
}

function meetsBounds(m: Mover): boolean {
  const r = m.rad + MARGIN;
  const { x, y, z } = m.pos;
  return (
    x - r <= high[0] &&
    x + r >= low[0] &&
    y - r <= high[1] &&
    y + r >= low[1] &&
    z - r <= high[2] &&
    z + r >= low[2]
  );
}

const turn = new Float64Array(9); // world to mover, row by row
const normal = new Float64Array(3); // of the last push, in the mover's axes
const push = new Float64Array(4); // from the mover's centre to a sphere's, and how deep that is in, m

export function collide(rag: Ragdoll): void {
  const { x, attached, through, mvHit, mvN, def } = rag;
  if (!mvHit || !mvN) return;
  for (const m of rag._mvCand) {
    setTurn(m);
    const thin = thinAxis(m);
    const out = m.owner && m.owner === rag.rideCar ? rag.rideOut : null;
    for (let i = 0; i < def.NP; i++) {
      if (attached[i] || through[i] || (out && !out[i])) continue;
      const r = def.RADIUS[i];
      const k = i * 3;
      const dx = x[k] - m.pos.x;
      const dy = x[k + 1] - m.pos.y;
      const dz = x[k + 2] - m.pos.z;
      if (dx * dx + dy * dy + dz * dz > (m.rad + r) * (m.rad + r)) continue;
      push[0] = dx;
      push[1] = dy;
      push[2] = dz;
      if (thin < 0 || !isBehind(m, rag, i, thin)) findDepth(m, def, i);
      const depth = push[3];
      if (depth <= 0) continue;
      const nx = turn[0] * normal[0] + turn[3] * normal[1] + turn[6] * normal[2];
      const ny = turn[1] * normal[0] + turn[4] * normal[1] + turn[7] * normal[2];
      const nz = turn[2] * normal[0] + turn[5] * normal[1] + turn[8] * normal[2];
      if (m.noDown && ny < -0.7 && m.crush?.(rag, i) !== false) continue;
      x[k] += nx * depth;
      x[k + 1] += ny * depth;
      x[k + 2] += nz * depth;
      mvHit[i] = m.idx + 1;
      mvN[k] = nx;
      mvN[k + 1] = ny;
      mvN[k + 2] = nz;
    }
  }
}

// The rotation matrix of `inv`: one for each mover instead of a quaternion product for each particle.
function setTurn(m: Mover): void {
  const { x, y, z, w } = m.inv;
  turn[0] = 1 - 2 * (y * y + z * z);
  turn[1] = 2 * (x * y - w * z);
  turn[2] = 2 * (x * z + w * y);
  turn[3] = 2 * (x * y + w * z);
  turn[4] = 1 - 2 * (x * x + z * z);
  turn[5] = 2 * (y * z - w * x);
  turn[6] = 2 * (x * z - w * y);
  turn[7] = 2 * (y * z + w * x);
  turn[8] = 1 - 2 * (x * x + y * y);
}

/** Completes `push` for a particle's sphere and sets `normal`. The depth is 0 when they don't touch. */
function findDepth(m: Mover, { RADIUS }: BodyDef, i: Particle): void {
  const r = RADIUS[i];
  const dx = push[0];
  const dy = push[1];
  const dz = push[2];
  push[3] = 0;
  const lx = turn[0] * dx + turn[1] * dy + turn[2] * dz;
  const ly = turn[3] * dx + turn[4] * dy + turn[5] * dz;
  const lz = turn[6] * dx + turn[7] * dy + turn[8] * dz;
  const gx = m.half.x - Math.abs(lx);
  const gy = m.half.y - Math.abs(ly);
  const gz = m.half.z - Math.abs(lz);
  if (gx < -r || gy < -r || gz < -r) return;
  const ex = gx < 0 ? -gx : 0;
  const ey = gy < 0 ? -gy : 0;
  const ez = gz < 0 ? -gz : 0;
  const e2 = ex * ex + ey * ey + ez * ez;
  if (e2 > 1e-10) {
    const e = Math.sqrt(e2);
    if (e >= r) return;
    normal[0] = (lx < 0 ? -ex : ex) / e;
    normal[1] = (ly < 0 ? -ey : ey) / e;
    normal[2] = (lz < 0 ? -ez : ez) / e;
    push[3] = r - e;
    return;
  }
  // The centre is inside: out of the nearest face
  normal.fill(0);
  if (gx <= gy && gx <= gz) {
    normal[0] = lx < 0 ? -1 : 1;
    push[3] = gx + r;
  } else if (gy <= gz) {
    normal[1] = ly < 0 ? -1 : 1;
    push[3] = gy + r;
  } else {
    normal[2] = lz < 0 ? -1 : 1;
    push[3] = gz + r;
  }
}

function thinAxis({ half: { x, y, z } }: Mover): number {
  const least = Math.min(x, y, z);
  if (least > THIN) return -1;
  return z === least ? 2 : y === least ? 1 : 0;
}

/**
 * Whether a particle has crossed the middle of a thin mover in this step: a hand at 8 m/s would leave a door on the other
 * side. Then it goes back to where it came from, by `push` and `normal`.
 */
function isBehind(m: Mover, { px, _h, def }: Ragdoll, i: Particle, axis: number): boolean {
  const k = i * 3;
  const dx = push[0];
  const dy = push[1];
  const dz = push[2];
  const row = 3 * axis;
  const now = turn[row] * dx + turn[row + 1] * dy + turn[row + 2] * dz;
  // Where it would be if it had only moved with the mover
  const { vel: v, angVel: w } = m;
  const ox = px[k] - m.pos.x + (v.x + w.y * dz - w.z * dy) * _h;
  const oy = px[k + 1] - m.pos.y + (v.y + w.z * dx - w.x * dz) * _h;
  const oz = px[k + 2] - m.pos.z + (v.z + w.x * dy - w.y * dx) * _h;
  const then = turn[row] * ox + turn[row + 1] * oy + turn[row + 2] * oz;
  if (then * now >= 0) return false;
  for (let a = 0; a < 3; a++) {
    const off = turn[3 * a] * dx + turn[3 * a + 1] * dy + turn[3 * a + 2] * dz;
    if (a !== axis && Math.abs(off) > m.half.getComponent(a)) return false;
  }
  normal.fill(0);
  normal[axis] = Math.sign(then);
  push[3] = m.half.getComponent(axis) + def.RADIUS[i] + Math.abs(now);
  return true;
}

export function velocity(movers: Movers, rag: Ragdoll, h: number, creature: Creature | null): void {
  const { mvHit, mvN, def } = rag;
  if (!mvHit || !mvN) return;
  let mass = 0; // of all touching particles, kg
  let worst = 0; // m/s
  let felt = 0; // m/s, by which the worst is chosen
  let particle = -1;
  for (let i = 0; i < def.NP; i++) {
    if (!mvHit[i]) continue;
    mass += def.MASS[i];
    const m = movers.list[mvHit[i] - 1];
    if (m.roof && mvN[3 * i + 1] > CARRIES) bear(movers, m);
    const speed = pushParticle(m, rag, i, mvN, h);
    const feels = speed * shareFelt(m, def, i);
    if (feels > felt) {
      worst = speed;
      felt = feels;
      particle = i;
    }
  }
  if (particle < 0) return;

  const m = movers.list[mvHit[particle] - 1];
  const up = mvN[particle * 3 + 1];
  if (m.vel.length() < PARKED && stands(creature)) {
    // On a parked car all of the speed is the person's own step; beside it, also the arm's swing, most of it.
    if (isUpOn(m, creature)) worst = 0;
    else if (Math.abs(up) < 0.5) worst /= 2;
  }
  const before = rag.hitImpact > 0 ? rag.hitImpact * shareFelt(m, def, rag.hitPart) : 0;
  if (worst * m.impK * shareFelt(m, def, particle) > before && !(up > CARRIES && fallsOver(m, rag))) {
    rag.hitImpact = worst * m.impK;
    rag.hitPart = particle;
    rag.hitStands = m.impK < 1 || m.vel.length() < PARKED; // a door that somebody opens attacks nobody
  }
  if (worst > TOUCH) m.onHit?.(creature, worst, mass, particle);
  if (worst > SCRAPE) movers.onImpact?.(m, creature, particle, worst);
}

/** Limbs give way: of all that a vehicle meets at nearly the same speed, trunk or head takes the blow. */
function shareFelt({ owner, vel }: Mover, def: BodyDef, i: Particle): number {
  if (!owner || vel.lengthSq() < PARKED * PARKED) return 1;
  const { ROOT, CORE, CHEST, NECK, HEAD, MOUTH, EXTREMITY } = def;
  if (i === ROOT || i === CORE || i === CHEST || i === NECK || i === HEAD || i === MOUTH) return 1;
  return EXTREMITY?.has(i) ? END : LIMB;
}

const ALONG = 2; // m/s
const own = new Vector3();

/**
 * On the roof that carries it: that hurts no more than on the ground, and a deep fall counts by itself. Not who is run over:
 * a bonnet slides along under him.
 */
function fallsOver({ laden, vel }: Mover, rag: Ragdoll): boolean {
  if (laden === 0 || rag.tumbleHit || vel.y > ALONG) return false;
  rag.comVel(own);
  return (own.x - vel.x) ** 2 + (own.z - vel.z) ** 2 < ALONG * ALONG;
}

/** Only people have a way of moving that tells. */
interface Walker {
  loco?: { heading: number; mode?: string; root?: Vector3 };
}

const stands = (walker: Walker | null): boolean => walker?.loco?.mode === 'stand';

/** On its roof or its bonnet, not on the ground beside it. */
const isUpOn = ({ laden, pos, half }: Mover, walker: Walker | null): boolean =>
  laden > 0 && (walker?.loco?.root?.y ?? 0) > pos.y - half.y;

/** Gives one particle the mover's speed and returns the speed of the impact, m/s. */
function pushParticle(m: Mover, rag: Ragdoll, i: number, mvN: Float32Array, h: number): number {
  const { x, px, def } = rag;
  const k = i * 3;
  const nx = mvN[k];
  const ny = mvN[k + 1];
  const nz = mvN[k + 2];
  const dx = x[k] - m.pos.x;
  const dy = x[k + 1] - m.pos.y;
  const dz = x[k + 2] - m.pos.z;
  const ux = m.vel.x + m.angVel.y * dz - m.angVel.z * dy;
  const uy = m.vel.y + m.angVel.z * dx - m.angVel.x * dz;
  const uz = m.vel.z + m.angVel.x * dy - m.angVel.y * dx;
  let vx = (x[k] - px[k]) / h;
  let vy = (x[k + 1] - px[k + 1]) / h;
  let vz = (x[k + 2] - px[k + 2]) / h;
  const un = ux * nx + uy * ny + uz * nz;
  let vn = vx * nx + vy * ny + vz * nz;
  let speed = 0;
  let pressed = G * h; // m/s
  if (vn < un) {
    let gain = un - vn;
    pressed += gain;
    if (m.light) gain *= m.mass / (m.mass + def.MASS[i]);
    speed = m.light ? Math.max(0, gain - HARMLESS) : gain;
    vx += nx * gain;
    vy += ny * gain;
    vz += nz * gain;
    vn += gain;
    const j = -gain * def.MASS[i];
    m.react?.(x[k], x[k + 1], x[k + 2], nx * j, ny * j, nz * j);
  }
  const sx = ux - nx * un - (vx - nx * vn);
  const sy = uy - ny * un - (vy - ny * vn);
  const sz = uz - nz * un - (vz - nz * vn);
  const slides = Math.sqrt(sx * sx + sy * sy + sz * sz);
  const takes = slides > 0 ? Math.min(DRAG, (FRICTION * pressed) / slides) : 0;
  vx += takes * sx;
  vy += takes * sy;
  vz += takes * sz;
  px[k] = x[k] - vx * h;
  px[k + 1] = x[k + 1] - vy * h;
  px[k + 2] = x[k + 2] - vz * h;
  return speed;
}
