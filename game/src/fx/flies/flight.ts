// flight.ts: one fly about a corpse. It darts about a spot of the body in a broken line, lands on the skin, crawls in short
// runs and takes off again.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, rootOf } from '../../body/creature/points';
import type { Particle } from '../../body/shape/body-def';
import { FRACTION, setXYZ } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { chooseSpot, isOpen } from './corpse';
import { crawl, findSeat, layAlong, newSeat, type Seat, seatDir, seatPoint, takeSeat } from './seat';

export type Mode = 'fly' | 'land' | 'scat' | 'leave';

export interface Fly {
  mode: Mode;
  t: number; // s left in this mode, below 0 when it is overdue
  next: number; // s until the next target, or the next run on the skin
  readonly p: Vector3; // m
  readonly v: Vector3; // m/s
  readonly to: Vector3; // m, target
  heading: number; // rad
  readonly cruise: number; // m/s
  spot: Particle; // what it is after
  landing: boolean; // on its way to the seat
  readonly seat: Seat;
}

const HASTE = 3; // m/s, of who flees
const STRENGTH = 25; // m/s2
const TOUCH = 0.03; // m from its seat within which it has landed
const REACH = 0.3; // m, more than lies over any particle of a body
const STEP = 0.02; // m that the skin may rise or fall in one run
const OVERDUE = 4; // s

const want = new Vector3();
const up = new Vector3();
const ahead = new Vector3();

/** Comes from a few metres away. */
export function newFly(c: Creature): Fly {
  const a = uniform(0, 2 * Math.PI);
  const r = uniform(3, 6);
  const p = rootOf(c, new Vector3());
  p.x += r * Math.cos(a);
  p.y += uniform(1, 2.5);
  p.z += r * Math.sin(a);
  return {
    mode: 'fly',
    t: uniform(2, 6),
    next: FRACTION,
    p,
    v: new Vector3(),
    to: p.clone(),
    heading: FRACTION,
    cruise: uniform(1.4, 2.5),
    spot: chooseSpot(c),
    landing: false,
    seat: newSeat(),
  };
}

/** `t`: s after which it wants to land, or is gone. */
export function takeOff(f: Fly, mode: 'fly' | 'leave', t: number): void {
  f.mode = mode;
  f.t = t;
  f.next = 0;
  f.landing = false;
  setXYZ(f.v, uniform(-0.75, 0.75), uniform(0.8, 1.8), uniform(-0.75, 0.75));
}

export function scatter(f: Fly, t: number): void {
  f.mode = 'scat';
  f.t = t;
  f.next = 0;
  f.landing = false;
  f.v.x += uniform(-1.5, 1.5);
  f.v.y += uniform(1, 2.5);
  f.v.z += uniform(-1.5, 1.5);
}

/** `calm`: it may land. False when it has left for good. */
export function stepFly(f: Fly, c: Creature, dt: number, calm: boolean): boolean {
  f.t -= dt;
  f.next -= dt;
  if (f.mode === 'land') {
    sit(f, c, dt);
    return true;
  }
  if (f.next <= 0) {
    f.next = uniform(0.2, 0.8);
    retarget(f, c, calm);
  }
  if (f.landing) seatPoint(f.seat, c, f.seat.goal, f.to);
  const d = steer(f, dt);
  if (f.landing && d < TOUCH) touchDown(f, c);
  else if (f.mode === 'leave') return f.t > 0;
  else if (f.mode === 'scat' && f.t <= 0) {
    f.mode = 'fly';
    f.t = uniform(1, 4);
    f.spot = chooseSpot(c);
  } else if (f.mode === 'fly' && f.t < -OVERDUE) {
    f.landing = false;
    f.spot = chooseSpot(c);
    f.t = uniform(1, 3);
  }
  return true;
}

/** How it is turned, for drawing: the nose a little up in flight. */
export function poseFly(f: Fly, c: Creature, outAhead: Vector3, outUp: Vector3): void {
  if (f.mode === 'land') {
    seatDir(f.seat, c, f.seat.ahead, outAhead);
    seatDir(f.seat, c, f.seat.up, outUp);
    return;
  }
  const s = Math.sin(f.heading);
  const k = Math.cos(f.heading);
  setXYZ(outAhead, s * NOSE_OUT, NOSE_UP, k * NOSE_OUT);
  setXYZ(outUp, -s * NOSE_UP, NOSE_OUT, -k * NOSE_UP);
}

const NOSE_UP = Math.sin(0.15);
const NOSE_OUT = Math.cos(0.15);

// ---- on the skin

function touchDown(f: Fly, c: Creature): void {
  seatDir(f.seat, c, f.seat.up, up);
  setXYZ(ahead, Math.sin(f.heading), 0, Math.cos(f.heading));
  takeSeat(f.seat, c, f.p, layAlong(ahead, up));
  f.landing = false;
  f.mode = 'land';
  f.t = uniform(2, 9);
  f.next = 0.5;
  setXYZ(f.v, 0, 0, 0);
}

function sit(f: Fly, c: Creature, dt: number): void {
  if (f.next <= 0) {
    f.next = uniform(0.4, 1.6);
    if (chance(0.5)) run(f, c);
  }
  crawl(f.seat, dt);
  seatPoint(f.seat, c, f.seat.at, f.p);
  if (f.t > 0) return;
  seatDir(f.seat, c, f.seat.ahead, ahead);
  f.heading = Math.atan2(ahead.x, ahead.z);
  takeOff(f, 'fly', uniform(1.5, 5.5));
}

/** Turns and runs on for up to a centimetre or two. At an edge it only turns. */
function run({ seat, p }: Fly, c: Creature): void {
  seatDir(seat, c, seat.up, up);
  seatDir(seat, c, seat.ahead, ahead).applyAxisAngle(up, uniform(-1, 1));
  want.copy(p).addScaledVector(ahead, uniform(0.003, 0.016));
  if (findSeat(seat, c, want, up, STEP)) seatDir(seat, c, seat.up, up);
  takeSeat(seat, c, p, layAlong(ahead, up));
}

// ---- in the air

function retarget(f: Fly, c: Creature, calm: boolean): void {
  const { def, rag } = c;
  if (f.mode === 'leave') {
    setXYZ(f.to, f.p.x + uniform(-3, 3), f.p.y + uniform(1, 3), f.p.z + uniform(-3, 3));
    return;
  }
  if (f.mode === 'scat') {
    chestOf(c, f.to);
    fleeFrom(f.to, f.p);
    return;
  }
  if (f.landing) return;
  f.to.fromArray(rag.x, 3 * f.spot);
  if (f.t <= 0 && calm && isOpen(c, f.spot)) {
    setXYZ(want, uniform(-0.5, 0.5), uniform(0.4, 1), uniform(-0.5, 0.5));
    f.landing = findSeat(f.seat, c, f.to, want.normalize(), REACH * (def.scale ?? 1));
    if (f.landing) return;
  }
  const r = uniform(0.12, 0.52);
  f.to.x += uniform(-r, r);
  f.to.y += uniform(0, 1.2 * r);
  f.to.z += uniform(-r, r);
}

/** From the middle of the swarm outwards, past the fly at p. */
function fleeFrom(middle: Vector3, p: Vector3): void {
  let x = p.x - middle.x;
  let z = p.z - middle.z;
  let d = Math.sqrt(x * x + z * z);
  if (d < 0.01) {
    const a = uniform(0, 2 * Math.PI);
    x = Math.cos(a);
    z = Math.sin(a);
    d = 1;
  }
  const far = uniform(1.5, 2.5) / d;
  setXYZ(middle, middle.x + far * x, middle.y + uniform(0.6, 1.6), middle.z + far * z);
}

/** Returns how far from its target it was. Of its changes of mind comes the broken line. */
function steer(f: Fly, dt: number): number {
  const { p, v, to, landing, cruise } = f;
  want.subVectors(to, p);
  const d = want.length();
  const speed = f.mode !== 'fly' ? HASTE : landing ? Math.min(cruise, 0.3 + 4 * d) : cruise;
  const jitter = landing ? (d > 0.15 ? 1 : 0.15) : 3; // m/s either way
  want.multiplyScalar(d > 0 ? speed / d : 0).sub(v);
  want.x += uniform(-jitter, jitter);
  want.y += uniform(-jitter, jitter);
  want.z += uniform(-jitter, jitter);
  v.add(want.clampLength(0, STRENGTH * dt));
  p.addScaledVector(v, dt);
  if (v.x * v.x + v.z * v.z > 0.01) f.heading = Math.atan2(v.x, v.z);
  return d;
}
