// falling.ts: loose pieces fall, tip over, lie still, and shatter when they are of glass.

import { Quaternion, Vector3 } from 'three';
import { G } from '../core/gravity';
import { either } from '../core/random';
import type { World } from '../world/world';
import type { Doors } from './doors';
import type { DoorPiece, FreeBody } from './records';

const FASTEST = 25; // m/s: slivers weigh next to nothing, and would be flung about without bound
const SPIN = 30; // rad/s
const ABYSS = -40; // m

const GRID = 0.22; // m between contact points
const POINTS = 128; // that may touch at once
const ROUNDS = 12; // touches answered in a substep, always the hardest
const BOUNCE = 0.15; // share of the speed
const RUB = 0.55; // friction
const GRIP = 0.25; // share of the sliding that one touch may stop
const ALLOWED = 0.002; // m that it may sink in: pushed right out, it would tremble for good

const ASLEEP = 1.5; // s of lying still
const AWAKE = 0.5; // s of it after which a push must be worth waking for,
const STIRS = 0.3; // m/s

const LOUD = 2.5; // m/s
const SLAM_GAP = 0.15; // s
const BRITTLE = 2.2; // m/s that glass survives

const TOPPLE = 1.3; // rad/s of a leaf that comes off its hinges
const LEANS = 0.15; // m/s

const near = new Int32Array(4096); // boxes of the world
const touched = new Float64Array(6 * POINTS); // from the middle to each touch, and the way out there
const r = new Vector3();
const n = new Vector3();
const u = new Vector3();
const J = new Vector3();
const turn = new Vector3();
const out = new Vector3();
const at = new Vector3();
const back = new Quaternion();
const bit = new Quaternion();

/** With the pose and the motion of the piece that it was part of. */
export function makeFree(D: Doors, e: DoorPiece, src: DoorPiece): void {
  const pos = e.com.clone().applyMatrix4(src.M);
  const v = D.pointVel(src, pos, new Vector3());
  const w = new Vector3();
  if (src.free) w.copy(src.free.w);
  else if (!src.fixed) w.y = src.om;
  e.free = { pos, q: D._rotQ(src, new Quaternion()).clone(), v, w, rest: 0 };
  e.fixed = e.latched = false;
  e.target = null;
  e.om = 0;
  e.hingeMask = 0;
  spreadPoints(e);
  D._relist();
}

/** Where it meets the world: a grid over its rectangles, in its plane. */
export function spreadPoints(e: DoorPiece): void {
  const pts: number[] = [];
  e.brad = 0;
  for (const [x0, y0, x1, y1] of e.rects) {
    const nx = Math.max(1, Math.ceil((x1 - x0) / GRID));
    const ny = Math.max(1, Math.ceil((y1 - y0) / GRID));
    for (let j = 0; j <= ny; j++) {
      for (let i = 0; i <= nx; i++) {
        const x = x0 + ((x1 - x0) * i) / nx - e.com.x;
        const y = y0 + ((y1 - y0) * j) / ny - e.com.y;
        pts.push(x, y);
        e.brad = Math.max(e.brad, Math.sqrt(x * x + y * y));
      }
    }
  }
  e.pts = new Float32Array(pts);
  e.prad = Math.max(0.006, e.t / 2);
}

/** A whole leaf that has just come off: its foot stays where it is, and the rest falls the way it was pushed last. */
export function topple(D: Doors, e: DoorPiece): void {
  const { free, sheet, com, M } = e;
  if (!free || e.cells.length < sheet.nu * sheet.nv * 0.5) return;
  const side = e.pushSide || either(-1, 1);
  turn.set(TOPPLE * side, 0, 0).applyQuaternion(free.q);
  free.w.add(turn);
  r.copy(free.pos).sub(at.set(com.x, e.by0, 0).applyMatrix4(M));
  free.v.add(turn.cross(r)).add(at.set(0, 0, LEANS * side).applyQuaternion(free.q));
  D.game.audio.door('break', e.handle, e.kind, 3);
}

/** One substep of h seconds. True when the piece is gone. */
export function fall(D: Doors, e: DoorPiece, free: FreeBody, h: number): boolean {
  if (free.rest > ASLEEP) return false;
  fly(free, h);
  const { pos, v, w } = free;
  const reach = e.brad + e.prad + 0.3;
  const { world } = D.game;
  const boxes = world.boxesIn(pos.x - reach, pos.z - reach, pos.x + reach, pos.z + reach, near);
  const touches = feel(e, free, world, boxes);
  const hard = land(D, e, free, touches); // m/s
  if (e.glassFrac > 0.5 && hard > BRITTLE) {
    D._shatter(e);
    return true;
  }
  if (pos.y < ABYSS) {
    for (const c of e.cells) e.sheet.alive[c] = 0; // or the next break would bring them back
    D._remove(e);
    return true;
  }
  if (touches > 0) settle(free, h);
  else free.rest = 0;
  if (free.rest > ASLEEP) {
    v.set(0, 0, 0);
    w.set(0, 0, 0);
  }
  return false;
}

function fly({ pos, q, v, w }: FreeBody, h: number): void {
  v.clampLength(0, FASTEST);
  w.clampLength(0, SPIN);
  v.y -= G * h;
  pos.addScaledVector(v, h);
  const spin = w.length();
  if (spin < 1e-5) return;
  q.premultiply(bit.setFromAxisAngle(at.copy(w).divideScalar(spin), spin * h)).normalize();
}

/** All its points against the world: writes those that touch to `touched`, and pushes it out. */
function feel({ pts, prad }: DoorPiece, { pos, q }: FreeBody, world: World, boxes: number): number {
  let count = 0;
  let deepest = 0;
  for (let k = 0; k < pts.length && count < POINTS; k += 2) {
    r.set(pts[k], pts[k + 1], 0).applyQuaternion(q);
    const depth = world.sphereList(pos.x + r.x, pos.y + r.y, pos.z + r.z, prad, n, near, boxes);
    if (depth <= 0) continue;
    r.addScaledVector(n, -prad).toArray(touched, 6 * count);
    n.toArray(touched, 6 * count + 3);
    count++;
    if (depth <= deepest) continue;
    deepest = depth;
    out.copy(n);
  }
  if (deepest > ALLOWED) pos.addScaledVector(out, (deepest - ALLOWED) / 2);
  return count;
}

/**
 * Stops what moves into the world; m/s of the hardest touch. The hardest comes first: in the order of the points, a leaf
 * that slapped down flat was thrown up by its foot, a metre high.
 */
function land(D: Doors, e: DoorPiece, free: FreeBody, touches: number): number {
  let hard = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const into = hardest(free, touches);
    if (into <= 0) break;
    hard = Math.max(hard, into);
    if (into > LOUD && e.glassFrac < 0.5) slam(D, e, at.copy(free.pos).add(r), into);
    const j = ((1 + BOUNCE) * into) / (1 / e.mass + yielding(e, free));
    push(e, free, J.copy(n).multiplyScalar(j));
    // What slides is held by friction
    u.crossVectors(free.w, r).add(free.v);
    u.addScaledVector(n, -u.dot(n));
    const slides = u.length();
    if (slides > 1e-4) {
      push(e, free, J.copy(u).multiplyScalar(-Math.min(RUB * j, slides * e.mass * GRIP) / slides));
    }
  }
  return hard;
}

/** Its speed into the world, and `r` and `n`. */
function hardest({ v, w }: FreeBody, touches: number): number {
  let most = 0;
  let which = 0;
  for (let k = 0; k < 6 * touches; k += 6) {
    r.fromArray(touched, k);
    const into = -u
      .crossVectors(w, r)
      .add(v)
      .dot(n.fromArray(touched, k + 3));
    if (into <= most) continue;
    most = into;
    which = k;
  }
  r.fromArray(touched, which);
  n.fromArray(touched, which + 3);
  return most;
}

/** How readily it turns away from a push along `n` at `r`, 1/kg. */
function yielding(e: DoorPiece, { q }: FreeBody): number {
  return spinOf(e, q, turn.crossVectors(r, n)).cross(r).dot(n);
}

/** The impulse J at `r`. */
function push(e: DoorPiece, { q, v, w }: FreeBody, impulse: Vector3): void {
  v.addScaledVector(impulse, 1 / e.mass);
  w.add(spinOf(e, q, turn.crossVectors(r, impulse)));
}

/** Turns an angular momentum L into the spin that it gives, as of a solid box. */
function spinOf({ ext, mass }: DoorPiece, q: Quaternion, L: Vector3): Vector3 {
  const twelfth = mass / 12;
  const x = ext.x * ext.x;
  const y = ext.y * ext.y;
  const z = ext.z * ext.z;
  L.applyQuaternion(back.copy(q).conjugate());
  L.set(L.x / (twelfth * (y + z)), L.y / (twelfth * (x + z)), L.z / (twelfth * (x + y)));
  return L.applyQuaternion(q);
}

function slam(D: Doors, e: DoorPiece, pos: Vector3, speed: number): void {
  const { audio, simTime } = D.game;
  if (simTime - e.sndT < SLAM_GAP) return;
  e.sndT = simTime;
  audio.door('slam', pos, e.kind === 'steel' ? 'steel' : 'wood', speed * Math.min(1, e.mass / 15));
}

/** On the ground, sliding and rocking die out. */
function settle(free: FreeBody, h: number): void {
  const { v, w } = free;
  const slow = v.lengthSq() < 0.09;
  w.multiplyScalar(Math.exp(-(slow ? 9 : 2) * h));
  const glide = Math.exp(-(slow ? 5 : 1.5) * h);
  v.x *= glide;
  v.z *= glide;
  free.rest = v.lengthSq() < 0.02 && w.lengthSq() < 1 ? free.rest + h : 0;
}

/** An impulse in N s at a world point. One too weak to wake a sleeper is lost, or they would all wait for the next. */
export function pushFree(
  e: DoorPiece,
  free: FreeBody,
  x: number,
  y: number,
  z: number,
  jx: number,
  jy: number,
  jz: number,
): void {
  J.set(jx, jy, jz);
  if (free.rest > AWAKE && J.length() > STIRS * e.mass) free.rest = 0;
  if (free.rest > ASLEEP) return;
  r.set(x, y, z).sub(free.pos);
  push(e, free, J);
}
