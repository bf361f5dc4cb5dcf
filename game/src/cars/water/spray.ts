// spray.ts: water that shoots into a cabin through its openings, runs out of it again, and drips from the body ashore.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { chance, either, uniform } from '../../core/random';
import type { Car } from '../car';
import type { Cabin } from '../specs/spec';
import { rise } from './levels';
import type { Jet } from './records';

export const WETS = 22; // s for which a car drips

const STIRS = 3; // 1/s in which the cabin's surface follows what pours in

const at = new Vector3();
const way = new Vector3();

/** Water shoots in through the openings, and stirs up what is in the cabin already. */
export function jets(car: Car, h: number): void {
  const { bilge } = car;
  let total = 0; // m3/s
  for (let i = 0; i < bilge.jetN; i++) {
    const jet = bilge.jets[i];
    total += jet.q;
    spout(car, jet, h);
    if (jet.sub && chance(h * (6 + 40 * jet.q))) foam(car, jet);
  }
  stir(car, 1.5 * total, h);
}

function spout(car: Car, { x, z, ya, yb, q, v, w, nx, nz }: Jet, h: number): void {
  const wide = Math.min(w, 1.1);
  const alongZ = Math.abs(nx) > 0.5;
  const sheet = Math.min(0.08, yb - ya + 0.01);
  for (let n = drops(Math.min(500, 1500 * q) * h, 12); n > 0; n--) {
    const aside = uniform(-0.5, 0.5) * wide;
    at.set(
      x + (alongZ ? 0 : aside) + 0.03 * nx,
      yb - uniform(0, sheet),
      z + (alongZ ? aside : 0) + 0.03 * nz,
    );
    spit(car, nx, -0.2, nz, v * uniform(0.6, 1.1));
  }
}

/** It takes air down with it. */
function foam({ game, mat, wLy, cabWY, bilge }: Car, { x, z, ya, nx, nz }: Jet): void {
  const y = Math.max(ya, wLy + rise(bilge, x, z) - 0.25);
  at.set(x + 0.25 * nx, y, z + 0.25 * nz).applyMatrix4(mat);
  game.water.bubbles(at.x, Math.min(at.y, cabWY - 0.04), at.z, 3, 0.02);
}

function stir(car: Car, k: number, h: number): void {
  car.churn += (Math.min(1, k) - car.churn) * Math.min(1, STIRS * h);
}

/** Ashore it runs out under the doors, over the sills of open ones, and through the floor. */
export function drain(car: Car, cab: Cabin, h: number): void {
  const { spec, bilge, wLy } = car;
  const out = Math.max(0, -bilge.inflow); // m3/s
  bilge.draining = out > 0.002;
  stir(car, 3 * out, h);
  if (!bilge.draining) return;
  const head = Math.max(0.02, wLy - cab.floor);
  const v = Math.sqrt(2 * G * head);
  for (const { d, off, latched, a } of car.doorSt) {
    const { sg, gap } = d;
    const open = off !== null || (!latched && a > 0.1);
    const x = sg * (spec.wid / 2 + 0.03);
    const rate = (out * (open ? 2600 : 700) * h) / spec.doors.length;
    for (let n = drops(rate, open ? 14 : 5); n > 0; n--) {
      const z = (gap[0] + gap[1]) / 2 + uniform(-0.5, 0.5) * 0.85 * (gap[1] - gap[0]);
      at.set(x, cab.floor + (open ? uniform(0, Math.min(head, 0.35)) : 0.01), z);
      spit(car, sg, open ? -0.15 : -0.6, 0, v * (open ? 0.75 : 0.3) + 0.2);
    }
  }
  for (let n = drops(out * 900 * h, 6); n > 0; n--) {
    at.set(uniform(-0.3, 0.3) * spec.wid, spec.y0 + 0.05, uniform(cab.z0, cab.z1));
    fall(car, 0.3);
  }
}

/** From its ends and sills, less and less. */
export function drip(car: Car, h: number): void {
  const { spec, ext, bilge } = car;
  bilge.dripT -= h;
  const k = Math.max(0, bilge.dripT / WETS);
  for (let n = drops(90 * h * k * k); n > 0; n--) {
    if (chance(0.25)) {
      at.set(uniform(-0.5, 0.5) * spec.wid, spec.y0 + 0.15, 0.97 * (chance(0.5) ? ext.f : -ext.b));
    } else {
      const sill = 0.98 * (spec.wid / 2);
      at.set(either(sill, -sill), spec.y0 + uniform(0.12, 0.22), uniform(-ext.b, ext.f));
    }
    fall(car, 0.05);
  }
}

/** A whole number that is `mean` on average. */
const drops = (mean: number, most = Number.POSITIVE_INFINITY): number =>
  Math.min(most, Math.floor(mean + Math.random()));

/** One drop from `at`, both in the car's frame. */
function spit({ game, mat }: Car, dx: number, dy: number, dz: number, v: number): void {
  at.applyMatrix4(mat);
  way.set(dx, dy, dz).transformDirection(mat);
  game.water.spit(at.x, at.y, at.z, way.x, way.y, way.z, 1, v);
}

/** The same straight down, whatever the car's attitude. */
function fall({ game, mat }: Car, v: number): void {
  at.applyMatrix4(mat);
  game.water.spit(at.x, at.y, at.z, 0, -1, 0, 1, v);
}
