// on-movers.ts: blood on things that move. It is painted in their own coordinates, so it travels and turns with them.
// Drops land there with their speed against the thing, wet bodies smear, and who is hit hard leaves a scrape.

import { type Matrix4, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { pull } from '../../core/gravity';
import { setXYZ, toRow } from '../../core/maths';
import { S } from '../../core/settings';
import type { Point } from '../../world/course';
import type { Mover } from '../../world/movers';
import { SHARE } from '../../world/rays';
import type { BloodBody, MeshHit } from '../paint/bodies';
import { BR } from '../paint/brushes';
import { wipe } from '../paint/painting';
import type { BloodFX } from './blood-fx';
import { anyWay, rnd } from './chances';
import type { Drops } from './drops';
import { land, landing } from './landing';
import { mark } from './mark';
import { BITS, firstOf, markNear, newMetres } from './near';
import type { BodyWetness } from './wet-bodies';

const meshHit = (): MeshHit => ({
  p: new Vector3(),
  rest: new Vector3(),
  n: new Vector3(),
  rn: new Vector3(),
  tri: -1,
  on: null,
});

const tried = meshHit();

/** A direction in the coordinates that the matrix leads to; not normalised. */
function toLocalDir({ elements: e }: Matrix4, x: number, y: number, z: number, out: Vector3): Vector3 {
  return out.set(
    e[0] * x + e[4] * y + e[8] * z,
    e[1] * x + e[5] * y + e[9] * z,
    e[2] * x + e[6] * y + e[10] * z,
  );
}

/** The way back, of a matrix that does not scale. */
function fromLocalDir({ elements: e }: Matrix4, x: number, y: number, z: number, out: Vector3): Vector3 {
  return out.set(
    e[0] * x + e[1] * y + e[2] * z,
    e[4] * x + e[5] * y + e[6] * z,
    e[8] * x + e[9] * y + e[10] * z,
  );
}

// ---- drops in flight

/** What the last drop met; valid until the next one is asked for. */
export const met = {
  mover: null as Mover | null,
  blood: null as BloodBody | null, // takes its paint
  normal: new Vector3(), // in the world
  precise: false, // met the real mesh, at ...
  rest: new Vector3(), // ... in the body's coordinates
  restNormal: new Vector3(),
};

const inReach: Mover[] = []; // of any drop in this step
export const moversNear = newMetres(); // those of them

/** Gathers the movers that a drop could reach in dt: maps hold dozens of them, and most are far from all blood. */
export function findMovers({ drops, world }: BloodFX, dt: number): void {
  inReach.length = 0;
  moversNear.fill(0);
  const fastest = boundDrops(drops);
  const reach = (fastest + Math.abs(pull()) * dt) * dt;
  for (const m of world.movers.list) {
    if (!stopsBlood(m)) continue;
    const dx = Math.max(low.x - m.pos.x, 0, m.pos.x - high.x);
    const dy = Math.max(low.y - m.pos.y, 0, m.pos.y - high.y);
    const dz = Math.max(low.z - m.pos.z, 0, m.pos.z - high.z);
    const around = m.rad + reach;
    if (dx * dx + dy * dy + dz * dz > around * around) continue;
    const { x, z } = m.pos;
    const i = inReach.push(m) - 1;
    markNear(
      moversNear,
      i,
      Math.floor(x - around),
      Math.floor(z - around),
      Math.floor(x + around),
      Math.floor(z + around),
    );
  }
}

/** What is heavy enough to crush is a container, and only some of them can be painted. */
const stopsBlood = ({ active, blood, pane, crush }: Mover): boolean =>
  active && (blood !== null || pane || crush !== null);

const low = new Vector3(); // corners of the box around all drops
const high = new Vector3();

/** Writes the box around all drops and returns the largest speed among them. */
function boundDrops({ n, pos, vel }: Drops): number {
  let x0 = pos[0];
  let y0 = pos[1];
  let z0 = pos[2];
  let x1 = x0;
  let y1 = y0;
  let z1 = z0;
  let most = 0;
  for (let k = 0; k < 3 * n; k += 3) {
    const x = pos[k];
    const y = pos[k + 1];
    const z = pos[k + 2];
    if (x < x0) x0 = x;
    if (x > x1) x1 = x;
    if (y < y0) y0 = y;
    if (y > y1) y1 = y;
    if (z < z0) z0 = z;
    if (z > z1) z1 = z;
    const v2 = vel[k] * vel[k] + vel[k + 1] * vel[k + 1] + vel[k + 2] * vel[k + 2];
    if (v2 > most) most = v2;
  }
  low.set(x0, y0, z0);
  high.set(x1, y1, z1);
  return Math.sqrt(most);
}

const MISSED = 2;

// Numbers that a drop's step needs lie in arrays: as arguments and results the engine would allocate them
const a = new Float64Array(3); // the step's start and way in the mover's frame
const e = new Float64Array(3);
const half = new Float64Array(3); // of its box
const n = new Vector3();
const hit = new Float64Array(1); // share of the step
const turned = new Vector3();

/** Where `way` holds, after its ends and `SHARE`, how many s the step takes. */
export const STEP = SHARE + 1;

const ALL = -1;

/**
 * Whether the step from way[0..2] to way[3..5] meets a mover of `mask` before way[SHARE], which it lowers. `met` tells
 * which.
 */
export function meetMovers(way: Float64Array, mask: number): boolean {
  met.mover = null;
  const dx = way[3] - way[0];
  const dy = way[4] - way[1];
  const dz = way[5] - way[2];
  const length = Math.sqrt(dx * dx + dy * dy + dz * dz);
  for (let left = mask; left !== 0; left &= left - 1) {
    for (let i = firstOf(left); i < inReach.length; i += BITS) {
      const m = inReach[i];
      const x = way[0] - m.pos.x;
      const y = way[1] - m.pos.y;
      const z = way[2] - m.pos.z;
      const reach = m.rad + length;
      if (x * x + y * y + z * z > reach * reach) continue;
      setXYZ(turned, x, y, z);
      toRow(turned.applyQuaternion(m.inv), a, 0);
      setXYZ(turned, dx, dy, dz);
      toRow(turned.applyQuaternion(m.inv), e, 0);
      meetMover(m, way);
    }
  }
  return met.mover !== null;
}

/** With the step in `a` and `e`. */
function meetMover(m: Mover, way: Float64Array): void {
  if (m.sphere > 0) meetBall(m);
  else meetBox(m);
  if (hit[0] === MISSED) return;
  const precise = m.blood?.precise;
  if (m.blood && precise) meetMesh(m, m.blood, way);
  else n.applyQuaternion(m.quat);
  if (!(hit[0] >= 0 && hit[0] < way[SHARE])) return;
  way[SHARE] = hit[0];
  met.mover = m;
  met.blood = (precise && tried.on) || m.blood;
  met.normal.copy(n);
  met.precise = Boolean(precise);
  met.rest.copy(tried.rest);
  met.restNormal.copy(tried.rn);
}

// |a + t e| = R. A start inside hits at once.
function meetBall({ sphere: R }: Mover): void {
  const A = e[0] * e[0] + e[1] * e[1] + e[2] * e[2];
  const B = a[0] * e[0] + a[1] * e[1] + a[2] * e[2];
  const C = a[0] * a[0] + a[1] * a[1] + a[2] * a[2] - R * R;
  const root = B * B - A * C;
  hit[0] = MISSED;
  if (C >= 0 && (root < 0 || A < 1e-12)) return;
  hit[0] = C >= 0 ? (-B - Math.sqrt(root)) / A : 0;
  const t = hit[0];
  setXYZ(n, a[0] + t * e[0], a[1] + t * e[1], a[2] + t * e[2]);
  n.normalize();
}

const HOLE = 0.14; // m: blood dries out on the edges of a bullet's hole instead of passing it

function meetBox({ half: size, pane }: Mover): void {
  toRow(size, half, 0);
  if (pane) {
    // A broken pane's colliders leave its holes free, and lie in its plane
    half[0] += HOLE / 2;
    half[1] += HOLE / 2;
  }
  hit[0] = MISSED;
  let enters = Number.NEGATIVE_INFINITY;
  let leaves = Number.POSITIVE_INFINITY;
  let face = -1;
  for (let k = 0; k < 3; k++) {
    const along = e[k];
    if (Math.abs(along) < 1e-9) {
      if (Math.abs(a[k]) > half[k]) return;
      continue;
    }
    const side = along > 0 ? -1 : 1; // where it comes from
    const near = (side * half[k] - a[k]) / along;
    leaves = Math.min(leaves, (-side * half[k] - a[k]) / along);
    if (near > enters) {
      enters = near;
      face = k;
    }
    if (enters > leaves) return;
  }
  if (leaves < 0 || face < 0) return;
  if (enters < 0) face = nearestFace();
  const side = enters < 0 ? a[face] >= 0 : e[face] < 0;
  n.set(0, 0, 0).setComponent(face, side ? 1 : -1);
  hit[0] = Math.max(0, enters);
}

/** For a drop that the thing has moved over: where it would have come in lies on the far side. */
function nearestFace(): number {
  let best = 0;
  for (let k = 1; k < 3; k++) if (half[k] - Math.abs(a[k]) < half[best] - Math.abs(a[best])) best = k;
  return best;
}

const from = new Vector3();
const to = new Vector3();

/** Against the thing's real mesh: the start moves with it, so that a drop it runs over meets its front. */
function meetMesh(m: Mover, body: BloodBody, way: Float64Array): void {
  const { vel } = m;
  const s = way[STEP];
  setXYZ(from, way[0] + s * vel.x, way[1] + s * vel.y, way[2] + s * vel.z);
  setXYZ(to, way[3], way[4], way[5]);
  from.applyMatrix4(body.inv);
  to.applyMatrix4(body.inv).sub(from);
  tried.on = null;
  const t = body.precise?.(from.x, from.y, from.z, to.x, to.y, to.z, 1, tried) ?? -1;
  if (t >= 0) fromLocalDir(body.inv, tried.n.x, tried.n.y, tried.n.z, n).normalize();
  hit[0] = t < 0 ? MISSED : t;
}

const spin = new Vector3();

/** The drop in `landing` ends on the mover in `met`. */
export function landOnMover(fx: BloodFX): void {
  const { mover, blood } = met;
  met.mover = null;
  if (!mover || !blood) return;
  const { at, v, n: normal } = landing;
  spin.copy(at).sub(mover.pos);
  v.sub(mover.vel).sub(spin.crossVectors(mover.angVel, spin));
  land(fx, toBody(fx, blood, at, normal, v));
}

/** Takes what was met to the body's own coordinates, and returns its face there. */
function toBody({ surf }: BloodFX, body: BloodBody, at: Vector3, normal: Vector3, dir: Vector3): number {
  const { inv } = body;
  toLocalDir(inv, dir.x, dir.y, dir.z, dir);
  if (met.precise) {
    at.copy(met.rest);
    normal.copy(met.restNormal);
  } else {
    at.applyMatrix4(inv);
    toLocalDir(inv, normal.x, normal.y, normal.z, normal).normalize();
  }
  return surf.bodyFace(body, normal.x, normal.y, normal.z);
}

// ---- the mop

const ray = new Float64Array(8);

/** m along d to the first moving thing within maxT, then its normal is in `out`; Infinity where there is none. */
export function moverAhead({ world }: BloodFX, o: Vector3, d: Vector3, maxT: number, out: Vector3): number {
  inReach.length = 0;
  for (const m of world.movers.list) if (stopsBlood(m)) inReach.push(m);
  o.toArray(ray);
  spot.copy(o).addScaledVector(d, maxT).toArray(ray, 3);
  ray[SHARE] = 1;
  if (!meetMovers(ray, ALL)) return Number.POSITIVE_INFINITY;
  out.copy(met.normal);
  return ray[SHARE] * maxT;
}

/** Strokes over what `moverAhead` has just met at p; see `BloodFX.wipe`. */
export function wipeMover(fx: BloodFX, at: Vector3, R: number, k: number, d: Vector3, seed: number): void {
  const body = met.mover && met.blood;
  if (!body) return;
  touch.copy(at);
  back.copy(d);
  const face = toBody(fx, body, touch, off.copy(met.normal), back);
  wipe(fx.surf, touch.x, touch.y, touch.z, R, k, back.x, back.y, back.z, seed, face);
}

// ---- bodies

const OUTSIDE = 0.6; // m from which the real surface is looked for

/**
 * The point w with the outward normal `out`, both of the world, on the thing's surface and in its coordinates. Returns
 * what is painted there.
 */
function bodyPoint(body: BloodBody, w: Vector3, out: Point, p: Vector3, pn: Vector3): BloodBody {
  toLocalDir(body.inv, out.x, out.y, out.z, pn).normalize();
  p.copy(w).applyMatrix4(body.inv);
  if (!body.precise) return body;
  tried.on = null;
  from.set(out.x, out.y, out.z).multiplyScalar(OUTSIDE).add(w).applyMatrix4(body.inv);
  const t = body.precise(from.x, from.y, from.z, -pn.x, -pn.y, -pn.z, OUTSIDE + 0.8, tried);
  if (t < 0) return body;
  p.copy(tried.rest);
  pn.copy(tried.rn);
  return tried.on ?? body;
}

const SCRAPES = 3.5; // m/s
const PAUSE = 0.2; // s between two scrapes of one body

const touch = new Vector3(); // where body and thing meet
const off = new Vector3(); // from the thing to the body
const p = new Vector3(); // the same in the thing's coordinates
const pn = new Vector3();
const back = new Vector3(); // against its motion
const spot = new Vector3();

/** Something that moves strikes particle `part` of a body at v m/s. */
export function moverImpact(fx: BloodFX, m: Mover, c: Creature | null, part: number, v: number): void {
  const { blood: body, vel } = m;
  const { mvN } = c?.rag ?? {};
  if (!body || !c || !mvN || !S.fx.blood || v < SCRAPES) return;
  if (fx.time < (fx.scrapes.get(c) ?? 0)) return;
  fx.scrapes.set(c, fx.time + PAUSE);
  const k = Math.min(1, (v - SCRAPES) / 12);
  const r = c.def.RADIUS[part];
  off.fromArray(mvN, 3 * part);
  touch.fromArray(c.rag.x, 3 * part).addScaledVector(off, -r);
  const on = bodyPoint(body, touch, off, p, pn);
  toLocalDir(body.inv, -vel.x, -vel.y, -vel.z, back);
  const face = fx.surf.bodyFace(on, pn.x, pn.y, pn.z);
  mark(fx.surf, face, BR.MIST, p, pn, back, r * (1.8 + 1.5 * k), r * (1.3 + k), 0.7 + 0.8 * k);
  const dots = 5 + Math.round(16 * k);
  for (let i = 0; i < dots; i++) {
    const angle = anyWay();
    const far = r * (0.3 + 2.2 * rnd());
    beside(pn, far * Math.cos(angle), far * Math.sin(angle), spot.copy(p));
    const s = 0.004 + 0.009 * rnd() * (0.5 + k);
    mark(fx.surf, face, BR.DROP, spot, pn, back, s * (1 + k), s, 0.5 + 0.5 * k, rnd(), 0.3 * k, 0.4 * k, 0.3);
  }
  if (k > 0.1) throwDrops(fx, c, vel, v, k);
  const { wet } = fx._body(c);
  wet[part] = Math.min(1, wet[part] + 0.3 + 0.6 * k);
}

/** Moves q along the two axes that lie in the face with the normal n. */
function beside(n: Vector3, u: number, w: number, q: Vector3): void {
  const [x, y, z] = [Math.abs(n.x), Math.abs(n.y), Math.abs(n.z)];
  if (y >= x && y >= z) {
    q.x += u;
    q.z += w;
  } else if (z >= x) {
    q.x += u;
    q.y += w;
  } else {
    q.z += u;
    q.y += w;
  }
}

/** The thing carries them along. */
function throwDrops(fx: BloodFX, c: Creature, vel: Vector3, v: number, k: number): void {
  const drops = Math.round(12 + 45 * k);
  spot.copy(touch).addScaledVector(off, 0.02);
  for (let i = 0; i < drops; i++) {
    const j = 0.4 + 0.8 * rnd();
    const vx = vel.x * j + off.x * 0.15 * v + 2 * (rnd() - 0.5);
    const vy = vel.y * j + 1 + 2 * rnd();
    const vz = vel.z * j + off.z * 0.15 * v + 2 * (rnd() - 0.5);
    fx.spawn(spot.x, spot.y, spot.z, vx, vy, vz, 0.002 + 0.004 * rnd(), 0.12, 0, c.id + 1);
  }
}

/** Particle i of a body slides along the mover that it touches. */
export function moverSmear(fx: BloodFX, c: Creature, b: BodyWetness, i: number): void {
  const { x, mvHit, mvN } = c.rag;
  const touched = mvHit?.[i] ?? 0;
  const body = fx.world.movers.list[touched - 1]?.blood;
  if (!body || !mvN) {
    b.mh[i] = 0;
    return;
  }
  const r = c.def.RADIUS[i];
  const k = 3 * i;
  setXYZ(off, mvN[k], mvN[k + 1], mvN[k + 2]);
  setXYZ(touch, x[k] - r * off.x, x[k + 1] - r * off.y, x[k + 2] - r * off.z);
  const on = bodyPoint(body, touch, off, p, pn);
  setXYZ(spot, b.ml[k], b.ml[k + 1], b.ml[k + 2]); // where the last stroke ended
  const far = p.distanceTo(spot);
  if (b.mh[i] !== touched || far > 0.8) {
    b.mh[i] = touched;
    toRow(p, b.ml, k);
    return;
  }
  const wet = b.wet[i];
  if (far < 0.03 || wet < 0.04) return;
  const face = fx.surf.bodyFace(on, pn.x, pn.y, pn.z);
  const keep = Math.exp(-far / 0.9);
  const wide = r * (0.5 + 0.3 * wet);
  const overlap = Math.min(0.03, wide / 2, far / 2);
  back.copy(p).sub(spot);
  spot.add(p).multiplyScalar(0.5);
  const long = far / 2 + overlap + 0.001;
  mark(
    fx.surf,
    face,
    BR.SMEAR,
    spot,
    pn,
    back,
    long,
    wide,
    0.03 + 0.3 * wet,
    b.seed[i],
    b.sl[i],
    keep,
    1,
    overlap,
  );
  b.sl[i] += far;
  b.wet[i] *= keep;
  toRow(p, b.ml, k);
}
