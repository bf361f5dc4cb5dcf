// solver.ts: gives boxes the impulses that keep them out of what they touch, contact by contact, several times over.

import { Vector3 } from 'three';
import type { ContainerBody } from './body';
import type { BoxContact, ContactList } from './contacts';

const ITER = 6;
const SLOP = 0.008; // m that touching boxes stay in each other, or they would part and meet again and again
const OUT = 0.25; // of what is deeper, in each substep,
const OUT_MOST = 0.5; // m/s: after a hard landing the way out must not fling a box up
const BOUNCE = 0.12;
const ROOF_BOUNCE = 0.02;
const BOUNCE_FROM = 1.5; // m/s
const GIVES = 0.15; // of a car's lightness: its roof yields, the car itself doesn't move
const ROOF_KEEPS = 0.6; // of its speed a box keeps that breaks a roof in

const v = new Vector3();
const t = new Vector3();
const turn = new Vector3();
const carVel = new Vector3();

export const isFree = ({ asleep, holdBy }: ContainerBody): boolean => !asleep && holdBy === null;

export function solve({ all, count }: ContactList, h: number): void {
  for (let i = 0; i < count; i++) prepare(all[i]);
  for (let pass = 0; pass < ITER; pass++) for (let i = 0; i < count; i++) solveOne(all[i], h);
}

function prepare(c: BoxContact): void {
  c.kN = lightness(c, c.n);
  relative(c);
  c.vn0 = v.dot(c.n);
}

function solveOne(c: BoxContact, h: number): void {
  rub(c);
  relative(c);
  const jn = Math.max(0, c.jn + (parting(c, h) - v.dot(c.n)) / c.kN);
  push(c, c.n, jn - c.jn);
  c.jn = jn;
}

/** Friction so far and what would stop it now, together no more than the normal force allows. */
function rub(c: BoxContact): void {
  const { n, jt, mu, jn } = c;
  if (jn === 0) return;
  relative(c);
  t.copy(v).addScaledVector(n, -v.dot(n));
  const slides = t.length();
  if (slides < 1e-6) return;
  t.divideScalar(slides);
  const { x, y, z } = jt;
  jt.addScaledVector(t, -slides / lightness(c, t)).clampLength(0, mu * jn);
  push(c, t.set(jt.x - x, jt.y - y, jt.z - z), 1);
}

/** m/s at which the two part. */
function parting({ pen, vn0, gives, car }: BoxContact, h: number): number {
  if (pen < 0) return gives ? Math.min(pen / h, ROOF_KEEPS * vn0) : pen / h;
  const out = Math.min(OUT_MOST, (Math.max(0, pen - SLOP) * OUT) / h);
  if (vn0 > -BOUNCE_FROM) return out;
  return gives ? ROOF_KEEPS * vn0 : Math.max(out, -(car ? ROOF_BOUNCE : BOUNCE) * vn0);
}

/** m/s of the touching places, into `v`. */
function relative({ a, o, car, rA, rB }: BoxContact): void {
  v.crossVectors(a.angVel, rA).add(a.vel);
  if (o) v.sub(o.vel).sub(turn.crossVectors(o.angVel, rB));
  else if (car) v.sub(car.vel(carVel));
}

/** By how much an impulse of 1 N s along a unit direction changes the speed of the touching places, 1/kg. */
function lightness({ a, o, car, rA, rB }: BoxContact, d: Vector3): number {
  return ofBox(a, rA, d) + (o ? ofBox(o, rB, d) : car ? GIVES / car.mass : 0);
}

function ofBox(b: ContainerBody, r: Vector3, d: Vector3): number {
  if (!isFree(b)) return 0;
  turn.crossVectors(r, d).applyMatrix3(b.Iw).cross(r);
  return b.invM + turn.dot(d);
}

function push({ a, o, rA, rB }: BoxContact, d: Vector3, J: number): void {
  if (isFree(a)) impulse(a, rA, d, J);
  if (o && isFree(o)) impulse(o, rB, d, -J);
}

/** J N s along d, at r from its middle. Its inertia must be up to date. */
export function impulse(b: ContainerBody, r: Readonly<Vector3>, d: Readonly<Vector3>, J: number): void {
  b.vel.addScaledVector(d, J * b.invM);
  b.angVel.addScaledVector(turn.crossVectors(r, d).applyMatrix3(b.Iw), J);
}
