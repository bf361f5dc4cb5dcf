// motion.ts: one substep of a loose thing: gravity, flight and rushing air pull at it, it meets what is in its way, moves
// and bounces.

import { Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import type { Game } from '../../game';
import { type Contact, contacts, found } from './contacts';
import type { LooseItem, Suction } from './loose';

const CART = { rolls: 0.05, brakes: 0.9, lies: 0.5 }; // friction
const UPRIGHT = 0.8; // least upward part of its own Y: leaning further, a trolley falls over
const RIGHTS = 1.5; // rad/s that a leaning one gains in a substep, x its lean
const ROLLING = 0.08; // resistance of a can on carpet, of its weight
const ROUNDS = 8; // at most, in which the contacts agree
const AGREED = 0.0005; // m/s that the last one still changed
const OUT = 0.6; // share of its depth that a thing leaves in one substep
const BOUNCES = 1; // m/s: a slower contact is dead
const TROLLEY_DRAWN = 0.4; // of the suction

const way = new Vector3();
const next = new Vector3();
const nextQ = new Quaternion();
const turn = new Quaternion();

/** h s under the acceleration `a` besides gravity. */
export function move(
  { world }: Game,
  it: LooseItem,
  h: number,
  a: Readonly<Vector3>,
  suction: Suction,
): void {
  const { p, q, v, w } = it;
  v.addScaledVector(a, h);
  v.y -= pull() * h;
  if (suction(p, way, it)) v.addScaledVector(way, it.kind === 'cart' ? TROLLEY_DRAWN * h : h);
  const n = contacts(world, it, next.copy(p).addScaledVector(v, h), turned(q, w, h, nextQ));
  for (let i = 0; i < n; i++) {
    const c = found[i];
    c.v0 = meeting(it, c).dot(c.n);
    c.wanted = -Math.max(0, c.gap) / h; // as near as there is room
  }
  agree(it, n);
  p.addScaledVector(v, h);
  q.copy(turned(q, w, h, nextQ));
  if (n === 0) return;
  comeOut(it, n);
  if (bounces(it, n)) agree(it, n);
  for (let i = 0; i < n; i++) pushBack(it, found[i]);
  slowDown(it, h, n);
}

function turned(q: Quaternion, w: Vector3, h: number, out: Quaternion): Quaternion {
  const spin = w.length();
  out.copy(q);
  if (spin <= 1e-6) return out;
  return out.premultiply(turn.setFromAxisAngle(way.copy(w).divideScalar(spin), spin * h)).normalize();
}

// ---- contacts

const over = new Vector3();
const lever = new Vector3();
const slide = new Vector3();

/** How fast the thing moves over what it touches there, m/s. */
function meeting({ p, v, w }: LooseItem, { r, m }: Contact): Vector3 {
  over.crossVectors(w, r).add(v);
  if (!m) return over;
  lever.addVectors(p, r).sub(m.pos);
  return over.sub(m.vel).sub(lever.crossVectors(m.angVel, lever));
}

function strike({ m, iInv, v, w }: LooseItem, { r }: Contact, J: Vector3): void {
  v.addScaledVector(J, 1 / m);
  w.addScaledVector(lever.crossVectors(r, J), iInv);
}

function agree(it: LooseItem, n: number): void {
  for (let round = 0; round < ROUNDS; round++) {
    let change = 0;
    for (let i = 0; i < n; i++) change = Math.max(change, press(it, found[i]));
    if (change < AGREED * it.m) return;
  }
}

/** What presses it on also holds it. Returns by how many N s that has changed. */
function press(it: LooseItem, c: Contact): number {
  const before = c.jn;
  c.jn = Math.max(0, before + (c.wanted - meeting(it, c).dot(c.n)) / c.k);
  strike(it, c, slide.copy(c.n).multiplyScalar(c.jn - before));

  slide.copy(meeting(it, c));
  slide.addScaledVector(c.n, -slide.dot(c.n));
  const speed = slide.length();
  if (speed <= 1e-6) return Math.abs(c.jn - before);
  lever.crossVectors(c.r, slide).divideScalar(speed);
  const k = 1 / it.m + it.iInv * lever.lengthSq() + (c.m ? 1 / c.m.mass : 0);
  way
    .copy(c.jt)
    .addScaledVector(slide, -1 / k)
    .clampLength(0, friction(it) * c.jn);
  slide.subVectors(way, c.jt);
  c.jt.copy(way);
  strike(it, c, slide);
  return Math.abs(c.jn - before) + slide.length();
}

function friction({ kind, brake, K, q }: LooseItem): number {
  if (kind !== 'cart') return K.friction;
  if (brake) return CART.brakes;
  return isUpright(q) ? CART.rolls : CART.lies;
}

const isUpright = ({ x, z }: Quaternion): boolean => 1 - 2 * (x * x + z * z) > UPRIGHT;

/** Out of what it is in already. */
function comeOut({ p }: LooseItem, n: number): void {
  way.set(0, 0, 0);
  for (let i = 0; i < n; i++) {
    const { n: towards, gap } = found[i];
    const deep = -gap - way.dot(towards);
    if (deep > 0) way.addScaledVector(towards, OUT * deep);
  }
  p.add(way);
}

/** Whether any contact was fast enough, once it has got there. */
function bounces({ K }: LooseItem, n: number): boolean {
  let any = false;
  for (let i = 0; i < n; i++) {
    const c = found[i];
    if (c.jn <= 0 || c.v0 >= -BOUNCES) continue;
    c.wanted = -K.bounce * c.v0;
    any = true;
  }
  return any;
}

/** A door leaf gives way. */
function pushBack({ p }: LooseItem, { m, r, n, jn }: Contact): void {
  if (jn > 0) m?.react?.(p.x + r.x, p.y + r.y, p.z + r.z, -jn * n.x, -jn * n.y, -jn * n.z);
}

/** What touches something loses its spin. A trolley that is knocked comes back onto its wheels. */
function slowDown(it: LooseItem, h: number, n: number): void {
  const { K, half, q, w, m, iInv } = it;
  if (K.round) {
    const spin = w.length();
    const lost = ROLLING * m * pull() * half.x * iInv * h;
    w.multiplyScalar(spin > lost ? 1 - lost / spin : 0);
  } else if (isOnWheels(it, n)) {
    w.set(0.45 * w.x, 0.9 * w.y, 0.45 * w.z);
    w.x -= RIGHTS * 2 * (q.y * q.z + q.w * q.x);
    w.z += RIGHTS * 2 * (q.x * q.y - q.w * q.z);
  } else w.multiplyScalar(0.97);
}

/** Upright, and some corner of it touches: balancing on a rail is no standing. */
function isOnWheels({ kind, q, half }: LooseItem, n: number): boolean {
  if (kind !== 'cart' || !isUpright(q)) return false;
  for (let i = 0; i < n; i++) {
    const { r } = found[i];
    if (r.y < 0 && r.lengthSq() > 0.8 * half.lengthSq()) return true;
  }
  return false;
}
