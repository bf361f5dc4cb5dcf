// loose-contacts.ts: what a loose weapon lies on and strikes: floors, walls and bodies.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import type { Capsule } from '../../body/shape/body-def';
import { P } from '../../body/skeleton/particles';
import { clamp01, flat } from '../../core/maths';
import { hasFallen } from './grip';
import type { LooseWeapon } from './loose';

const MU = 0.42; // friction on floors
const REST_E = 0.25; // of a bounce
const STEEP = 0.6; // y of a normal from which a surface is a floor
const FASTEST = 50; // m/s

const n = new Vector3();
const d = new Vector3();
const v = new Vector3();

/** One end, which has moved from o to p. True: it stands on a floor. */
export function againstWorld(
  { game }: Human,
  L: LooseWeapon,
  p: Vector3,
  o: Vector3,
  speed: Vector3,
  r: number,
  h: number,
  sound: string,
): boolean {
  const { world, audio } = game;
  const falls = speed.y;
  const wall = stopAtWall(world, p, o, r);
  const ground = world.groundAt(p.x, p.z, Math.max(p.y, o.y) + 0.3);
  const floor = Number.isFinite(ground) && p.y < ground + r;
  if (floor) p.y = ground + r;
  speed.subVectors(p, o).divideScalar(h);
  let loud = false;
  if (floor) {
    if (falls < -1.2) speed.y = -falls * REST_E;
    else speed.y = Math.max(0, speed.y);
    loud = falls < -2;
    rub(speed, MU * Math.max(0, speed.y - falls));
  } else if (wall) {
    const into = speed.dot(n);
    if (into < 0) speed.addScaledVector(n, -into * (1 + REST_E)).multiplyScalar(0.8);
    loud = into < -2;
  }
  speed.clampLength(0, FASTEST);
  if (loud && L.sndT <= 0) {
    L.sndT = 0.12;
    audio.impact(wall && !floor ? 'metal' : sound, v.copy(p));
  }
  return floor;
}

function rub(speed: Vector3, loss: number): void {
  const level = flat(speed.x, speed.z);
  const k = level > 0 ? Math.max(0, level - loss) / level : 0;
  speed.x *= k;
  speed.z *= k;
}

/** Only the level move is tested: one that slides never takes the floor for a wall. Writes `n`. */
function stopAtWall(world: Human['world'], p: Vector3, o: Vector3, r: number): boolean {
  const far = flat(p.x - o.x, p.z - o.z);
  if (far < 1e-6) return false;
  d.set((p.x - o.x) / far, 0, (p.z - o.z) / far);
  const t = world.raycast(o.x, o.y, o.z, d.x, 0, d.z, far + r, n);
  if (t > far + r || n.y >= STEEP) return false;
  const back = Math.max(0, t - r);
  p.x = o.x + d.x * back + 0.002 * n.x;
  p.z = o.z + d.z * back + 0.002 * n.z;
  return true;
}

// ---- a weapon that sticks in a floor, or through a wall

/** As it leaves the hand: its lower end swings up onto the floor. Lifted straight out, it would shoot into the air. */
export function offFloor({ world }: Human, { A, B }: LooseWeapon, len: number, r: number): void {
  const low = A.y < B.y ? A : B;
  const high = low === A ? B : A;
  const floor = world.groundAt(low.x, low.z, high.y + 0.3) + r;
  if (!Number.isFinite(floor) || low.y >= floor) return;
  high.y = Math.max(high.y, floor);
  const rise = high.y - floor;
  d.subVectors(low, high).setY(0);
  if (d.lengthSq() < 1e-6) d.set(1, 0, 0);
  low
    .copy(high)
    .add(d.setLength(Math.sqrt(Math.max(0, len * len - rise * rise))))
    .setY(floor);
}

/** Its far end swings back to the side on which its holder is. Pushed straight back, it would shoot across the room. */
export function offWalls(h: Human, L: LooseWeapon, len: number, r: number): void {
  const { A, B, vA, vB } = L;
  if (!between(h, A, B)) return;
  const holderSide = d.subVectors(h.pelvis, v).dot(n) >= 0; // its normal points to A
  if (holderSide) swingOnto(A, B, vA, vB, len, r);
  else if (between(h, B, A)) swingOnto(B, A, vB, vA, len, r);
}

/** Whether a wall stands between them. Writes its normal, and its place to `v`. */
function between({ world }: Human, p: Vector3, q: Vector3): boolean {
  d.subVectors(q, p);
  const length = d.length();
  if (length < 1e-6) return false;
  d.divideScalar(length);
  const t = world.raycast(p.x, p.y, p.z, d.x, d.y, d.z, length, n);
  v.copy(p).addScaledVector(d, t);
  return t < length && n.y <= STEEP;
}

function swingOnto(kept: Vector3, far: Vector3, vKept: Vector3, vFar: Vector3, len: number, r: number): void {
  const off = d.subVectors(kept, v).dot(n); // m of the kept end from the wall
  d.subVectors(far, kept);
  d.addScaledVector(n, -d.dot(n));
  if (d.length() < 0.05 * len) d.set(0, -1, 0).addScaledVector(n, n.y);
  d.normalize()
    .multiplyScalar(len)
    .addScaledVector(n, Math.max(0, r - off))
    .setLength(len);
  far.copy(kept).add(d);
  vFar.copy(vKept);
}

// ---- bodies

const OWN_ARMS: ReadonlySet<number> = new Set([P.HAND_R, P.WRI_R, P.FA_R, P.HAND_L, P.WRI_L, P.FA_L]);
const JUST_LET_GO = 0.35; // s, in which the hands that held it don't strike it; nor does a body whose shoulder held the butt
const mid = new Vector3();

export function againstBodies(h: Human, L: LooseWeapon, r: number): void {
  mid.addVectors(L.A, L.B).multiplyScalar(0.5);
  const upright = !hasFallen(h);
  const { creatures } = h.game;
  for (let n = 0; n < creatures.length; n++) {
    const c = creatures[n];
    const letGo = c === h && L.age < JUST_LET_GO;
    if (letGo && upright) continue;
    const { x, anyCut, pickOff, sleeping } = c.rag;
    if (sleeping && L.rest) continue; // neither will stir the other
    const o = 3 * c.def.ROOT;
    const near =
      Math.abs(x[o] - mid.x) <= 1.7 && Math.abs(x[o + 2] - mid.z) <= 1.7 && Math.abs(x[o + 1] - mid.y) <= 2;
    if (!near && !anyCut) continue;
    const capsules = c.def.PICK_CAPSULES;
    for (let i = 0; i < capsules.length; i++) {
      const [a, b] = capsules[i];
      if (pickOff[i] || (letGo && (OWN_ARMS.has(a) || OWN_ARMS.has(b)))) continue;
      if (Math.abs(x[3 * a] - mid.x) > 1.2 && Math.abs(x[3 * b] - mid.x) > 1.2) continue;
      againstCapsule(c, L, capsules[i], r);
    }
  }
}

const DEEPEST = 0.02; // m that it is pushed out at once

/** In plain numbers up to where they touch: few do, and passed from call to call each fraction would be put on the heap. */
function againstCapsule(c: Creature, L: LooseWeapon, { 0: a, 1: b, 2: radius }: Capsule, r: number): void {
  const { x } = c.rag;
  const { A, B } = L;
  const i = 3 * a;
  const j = 3 * b;
  const wx = A.x - x[i]; // from the capsule's beginning to end A
  const wy = A.y - x[i + 1];
  const wz = A.z - x[i + 2];
  const ux = B.x - A.x;
  const uy = B.y - A.y;
  const uz = B.z - A.z;
  const vx = x[j] - x[i];
  const vy = x[j + 1] - x[i + 1];
  const vz = x[j + 2] - x[i + 2];
  // Where the two come nearest: the shares s along the weapon and t along the capsule
  const uu = ux * ux + uy * uy + uz * uz;
  const vv = vx * vx + vy * vy + vz * vz;
  const uw = ux * wx + uy * wy + uz * wz;
  const vw = vx * wx + vy * wy + vz * wz;
  let s = clamp01(-uw / uu);
  let t = 0;
  if (vv >= 1e-10) {
    const uv = ux * vx + uy * vy + uz * vz;
    const apart = uu * vv - uv * uv; // 0 side by side
    const free = apart > 1e-12 ? clamp01((uv * vw - uw * vv) / apart) : 0;
    t = (uv * free + vw) / vv;
    if (t > 1) s = clamp01((uv - uw) / uu);
    else if (t >= 0) s = free;
    t = clamp01((uv * s + vw) / vv);
  }
  const nx = wx + ux * s - vx * t;
  const ny = wy + uy * s - vy * t;
  const nz = wz + uz * s - vz * t;
  const rr = 0.9 * radius + r;
  const far2 = nx * nx + ny * ny + nz * nz;
  if (far2 >= rr * rr) return;

  const far = Math.sqrt(far2);
  if (far > 1e-6) n.set(nx / far, ny / far, nz / far);
  else n.set(0, 1, 0);
  if (n.y < -0.5) return; // the body lies on it
  const depth = Math.min(rr - far, DEEPEST);
  const wA = 1 - s;
  const share = depth / (wA * wA + s * s);
  A.addScaledVector(n, share * wA);
  B.addScaledVector(n, share * s);
  slow(L.vA, wA);
  slow(L.vB, s);
  if (n.y <= LIES) return;
  if (s < 0.65) L.cA = true;
  if (s > 0.35) L.cB = true;
}

const LIES = 0.4; // y of a normal from which it lies on the body

/** Clothes and skin hold it harder than a floor, but not up: it slides down a flank. `w`: the end's share of the touch. */
function slow(speed: Vector3, w: number): void {
  const into = speed.dot(n);
  if (into < 0) speed.addScaledVector(n, -into * w * (1 + REST_E));
  const along = speed.dot(n);
  const k = n.y > LIES ? 1 - Math.min(1, 0.55 * w) : 1;
  speed.multiplyScalar(k).addScaledVector(n, along * (1 - k));
}
