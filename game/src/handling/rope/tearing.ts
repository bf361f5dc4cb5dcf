// tearing.ts: what a rope's pull does to a body besides moving it. It hurts, splits the skin, breaks the bone and at last
// pulls the part off.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { BodyDef, Cut, Particle } from '../../body/shape/body-def';
import { uniform } from '../../core/random';
import { type RopeEnd, retie } from './ends';
import type { Rope } from './rope';

/** N that hold up to each cut point of an adult of 70 kg. Hanging takes about 600. */
const TEAR: Readonly<Record<string, number>> = {
  forearm: 4200,
  humerus: 5500,
  foreleg: 5000,
  tibia: 7500,
  hindleg: 7500,
  femur: 10000,
  neck: 9000,
  torso: 15000,
};
const OTHER = 6000; // N

// Shares of that force
const HURTS = 0.35;
const SPLITS = 0.5;
const BREAKS = 0.75;
const PARTS = 1;

const BEARS = 300; // N, below which a loop does no harm
const BREAKS_IN = 0.2; // s
const PARTS_IN = 0.12; // s: a rope that snaps taut tears nothing off
const MOST_SPLITS = 4; // of the skin at one place, in a whole life
const NEAR = 0.25; // of a long bone, from its near end: where it gives

/** One cut point, as ropes see it. */
interface TearPoint {
  cut: Cut;
  force: number; // N
  from: Particle; // stays with the body
  to: Particle;
  share: number; // of the way between them
  far: Uint8Array; // 1 = comes off there
  chin: Particle; // a noose there pulls at the head; -1 for other points
}

/** What a body's cut points have suffered so far. */
interface Suffered {
  load: Float32Array; // of its strength, now
  dose: Float32Array; // towards the next split of the skin
  breakT: Float32Array; // s
  partT: Float32Array; // s
  splits: Uint8Array;
}

const points = new WeakMap<BodyDef, readonly TearPoint[]>();
const suffered = new WeakMap<Creature, Suffered>();

/** Once a frame of dt seconds of world time. */
export function tear(list: readonly Rope[], creatures: readonly Creature[], dt: number): void {
  for (const c of creatures) {
    if (!c.invuln && isLoaded(list, c)) tearBody(list, c, dt);
  }
}

function isLoaded(list: readonly Rope[], c: Creature): boolean {
  for (const { a, b } of list) if (bears(a, c) || bears(b, c)) return true;
  return false;
}

const bears = (end: RopeEnd, c: Creature): boolean => end.k === 'body' && end.c === c && end.T > BEARS;

function tearBody(list: readonly Rope[], c: Creature, dt: number): void {
  const harm = sufferedBy(c);
  const all = pointsOf(c.def);
  let worst = -1;
  let most = 0;
  for (let ci = 0; ci < all.length; ci++) {
    if (c.rag.severed[ci]) continue;
    measureLoad(list, c, all[ci], harm.load, ci);
    const q = harm.load[ci];
    if (q < HURTS) {
      harm.breakT[ci] = harm.partT[ci] = 0;
      continue;
    }
    hurt(c, q, dt);
    split(c, all[ci], q, harm, ci, dt);
    harm.breakT[ci] = q > BREAKS ? harm.breakT[ci] + dt : 0;
    if (harm.breakT[ci] > BREAKS_IN) breakBone(c, all[ci].cut);
    harm.partT[ci] = q >= PARTS ? harm.partT[ci] + dt : 0;
    if (harm.partT[ci] <= PARTS_IN || q <= most) continue;
    worst = ci;
    most = q;
  }
  // Only the weakest gives: it takes the load off all others.
  if (worst >= 0) partAt(list, c, worst, harm);
}

// ---- the force

const load = new Vector3(); // N, through the cut point measured last
const total = new Vector3();

/**
 * Writes the share of its strength that a cut point bears to `out[ci]`: returned, it would be put on the heap. Both sides accelerate together, so what passes through is the pull on
 * the far side less that side's part in moving the whole: L = F_far - m_far / m (F_far + F_near).
 */
function measureLoad(
  list: readonly Rope[],
  c: Creature,
  point: TearPoint,
  out: Float32Array,
  ci: number,
): void {
  const { def, rag } = c;
  const { from, far, force } = point;
  const piece = rag.detached[from];
  let mass = 0;
  let farMass = 0;
  for (let i = 0; i < def.NP; i++) {
    if (rag.attached[i] || rag.detached[i] !== piece) continue;
    mass += def.MASS[i];
    if (far[i]) farMass += def.MASS[i];
  }
  out[ci] = 0;
  if (farMass === 0) return;
  load.setScalar(0);
  total.setScalar(0);
  for (const { a, b } of list) {
    addPull(a, c, piece, point);
    addPull(b, c, piece, point);
  }
  const k = farMass / mass;
  load.x -= k * total.x;
  load.y -= k * total.y;
  load.z -= k * total.z;
  out[ci] = Math.sqrt(load.x * load.x + load.y * load.y + load.z * load.z) / force;
}

function addPull(end: RopeEnd, c: Creature, piece: number, { far, chin }: TearPoint): void {
  if (end.k !== 'body' || !bears(end, c) || c.rag.detached[end.i] !== piece) return;
  const { T, nx, ny, nz } = end;
  total.x += T * nx;
  total.y += T * ny;
  total.z += T * nz;
  if (!far[end.i] && end.i !== chin) return;
  load.x += T * nx;
  load.y += T * ny;
  load.z += T * nz;
}

// ---- the harm

const place = new Vector3();
const bone = new Vector3();
const out = new Vector3();
const along = new Vector3();

function hurt(c: Creature, q: number, dt: number): void {
  c.phys.pain = Math.min(3, c.phys.pain + 3 * (q - HURTS) * dt);
  c.phys.scare(q * dt);
  c.flinch = Math.max(c.flinch, Math.min(0.8, 0.5 * q));
}

function split(
  c: Creature,
  point: TearPoint,
  q: number,
  { dose, splits }: Suffered,
  ci: number,
  dt: number,
): void {
  if (q <= SPLITS || splits[ci] === MOST_SPLITS) return;
  dose[ci] += 6 * (q - SPLITS) * dt;
  while (dose[ci] >= 1 && splits[ci] < MOST_SPLITS) {
    dose[ci]--;
    splits[ci]++;
    tearSkin(c, point, q);
  }
}

/** Stretched skin splits across the limb. */
function tearSkin(c: Creature, { from, to, share }: TearPoint, q: number): void {
  const { x } = c.rag;
  const { RADIUS } = c.def;
  bone
    .fromArray(x, 3 * to)
    .sub(place.fromArray(x, 3 * from))
    .normalize();
  placeOf(c, from, to, share);
  out.set(Math.abs(bone.y) < 0.9 ? 0 : 1, Math.abs(bone.y) < 0.9 ? 1 : 0, 0);
  out
    .cross(bone)
    .normalize()
    .applyAxisAngle(bone, uniform(0, 2 * Math.PI));
  place.addScaledVector(out, (RADIUS[from] + RADIUS[to]) / 2);
  along.crossVectors(out, bone);
  const half = 0.025 + uniform(0, 0.03) + 0.02 * (q - SPLITS);
  const gape = 0.006 + Math.min(0.012, 0.01 * (q - SPLITS));
  const skin = c.nearestBone(place.x, place.y, place.z);
  const wound = c.gash(skin, place.x, place.y, place.z, out.x, out.y, out.z, along, half, gape);
  c.phys.addBleed('tissue', 'a.laceration', 0.5 + 0.8 * q, false, wound, 0.4);
  c.structVer++;
}

function placeOf({ rag: { x } }: Creature, from: Particle, to: Particle, share: number): Vector3 {
  return place.fromArray(x, 3 * from).lerp(out.fromArray(x, 3 * to), share);
}

function breakBone(c: Creature, { long }: Cut): void {
  const { rag, def } = c;
  if (long < 0 || rag.fractured[long]) return;
  const { mid, id } = def.LONG_BONES[long];
  if (rag.detached[mid]) return;
  c._sndPart = mid; // before the injury, which sounds there
  if (rag.fracture(long, NEAR)) c.phys.addPlain('fracture', `a.${id}`, 1.1);
}

function partAt(list: readonly Rope[], c: Creature, ci: number, { partT, load: q }: Suffered): void {
  const point = pointsOf(c.def)[ci];
  measureLoad(list, c, point, q, ci);
  partT.fill(0);
  const at = placeOf(c, point.from, point.to, point.share);
  if (!c.sever(ci, load.normalize(), Math.min(6, 1.5 * q[ci]), at)) return;
  c.phys.scare(1);
  c.rag.wake();
  if (ci !== c.def.CUT_NECK) return;
  for (const { a, b } of list) {
    keepHead(a, c);
    keepHead(b, c);
  }
}

/** A noose stays under the chin: the trunk falls out of it. */
function keepHead(end: RopeEnd, c: Creature): void {
  if (end.k === 'body' && end.c === c && end.i === c.def.NECK) retie(end, c.def.HEAD);
}

// ---- what is known of bodies

function sufferedBy(c: Creature): Suffered {
  let harm = suffered.get(c);
  if (!harm) {
    const n = c.def.CUTS.length;
    const times = () => new Float32Array(n);
    harm = { load: times(), dose: times(), breakT: times(), partT: times(), splits: new Uint8Array(n) };
    suffered.set(c, harm);
  }
  return harm;
}

function pointsOf(def: BodyDef): readonly TearPoint[] {
  let known = points.get(def);
  if (!known) {
    const mass = def.MASS.reduce((sum, m) => sum + m, 0);
    const size = (mass / 70) ** (2 / 3); // strength grows with the section
    known = def.CUTS.map((cut, ci) => tearPoint(def, cut, ci, size));
    points.set(def, known);
  }
  return known;
}

function tearPoint(def: BodyDef, cut: Cut, ci: number, size: number): TearPoint {
  const force = size * (TEAR[cut.id.replace(/_[lr]$/, '')] ?? OTHER);
  const far = new Uint8Array(def.NP);
  for (const i of cut.piece) far[i] = 1;
  if (cut.long >= 0) {
    const { prox, dist } = def.LONG_BONES[cut.long];
    return { cut, force, from: prox, to: dist, share: NEAR, far, chin: -1 };
  }
  if (ci !== def.CUT_NECK) return { cut, force, from: def.ROOT, to: def.CORE, share: 0.5, far, chin: -1 };
  return { cut, force, from: def.NECK, to: def.HEAD, share: 0.5, far, chin: def.NECK };
}
