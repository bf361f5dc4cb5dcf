// motion.ts: how boxes move on, come to rest, and wake each other.

import { type Matrix3, Quaternion, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp } from '../../core/maths';
import type { ContainerBody } from './body';
import type { Containers } from './containers';
import { isFree } from './solver';

const GAP = 0.03; // m
const LEFT = 0.02; // m that a roof has moved below a box
const FASTEST_STEP = 0.06; // m: further moves are made in parts, or a falling box would pass through a thin roof
const MOST_PARTS = 8;
const STILL = 0.05; // m/s and rad/s
const SLEEPS_AFTER = 0.6; // s
const ABYSS = -30; // m

/** Who moves wakes who lies on it or leans against it. */
export function wakeNeighbours({ list, wake }: Containers): void {
  for (const b of list) {
    if (b.asleep && b.car && (b.car.hoist || roofOf(b.car).distanceTo(b.carAt) > LEFT)) wake(b);
    if (b.asleep || (b.sleep > 0 && !b.holdBy)) continue;
    for (const o of list) if (o.asleep && touches(b, o)) wake(o);
  }
}

const roof = new Vector3();

/** Where it is, by as much as it was pressed in: a repair lifts it. */
function roofOf({ pos, roofCrush }: Car): Vector3 {
  return roof.set(pos.x, pos.y - roofCrush, pos.z);
}

function touches({ pos, half, R }: ContainerBody, o: ContainerBody): boolean {
  for (let i = 0; i < 3; i++) {
    const away = Math.abs(pos.getComponent(i) - o.pos.getComponent(i));
    if (away >= reach(half, R, i) + reach(o.half, o.R, i) + GAP) return false;
  }
  return true;
}

/** Along one of the world's axes. */
function reach({ x, y, z }: Vector3, { elements: e }: Matrix3, i: number): number {
  return x * Math.abs(e[i]) + y * Math.abs(e[i + 3]) + z * Math.abs(e[i + 6]);
}

/** Into how many a substep is cut by the fastest of them. */
export function partsOf(list: readonly ContainerBody[], h: number): number {
  let fastest = 0;
  for (const b of list) {
    if (isFree(b)) fastest = Math.max(fastest, b.vel.length() + b.angVel.length() * b.rad);
  }
  return clamp(Math.ceil((fastest * h) / FASTEST_STEP), 1, MOST_PARTS);
}

const axis = new Vector3();
const turn = new Quaternion();

export function move(b: ContainerBody, h: number): void {
  const { pos, quat, vel, angVel } = b;
  pos.addScaledVector(vel, h);
  const spin = angVel.length();
  if (spin > 1e-7) {
    quat.premultiply(turn.setFromAxisAngle(axis.copy(angVel).divideScalar(spin), spin * h)).normalize();
    b.turn();
  }
  if (pos.y >= ABYSS) return;
  pos.y = ABYSS;
  vel.set(0, 0, 0);
}

/** Sleeps after a while without motion, unless it floats: water still comes in. */
export function rest(b: ContainerBody, h: number): void {
  const { vel, angVel } = b;
  const still = vel.lengthSq() < STILL ** 2 && angVel.lengthSq() < STILL ** 2;
  b.sleep = still ? b.sleep + h : 0;
  if (b.sleep <= SLEEPS_AFTER || (b.wet && b.flood < 1)) return;
  b.asleep = true;
  if (b.car) b.carAt.copy(roofOf(b.car));
  vel.set(0, 0, 0);
  angVel.set(0, 0, 0);
}
