// on-roof.ts: a car that comes down on another one presses its roof in, and slides off it.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { flattenRoof } from '../damage/flat-roof';
import { lieOf } from './outline';
import { overlap, type Rectangle, reach, rectangle } from './overlap';
import { HIT_PAUSE } from './walls';

const LOWEST = 0.4; // m between the two: with less, they stand beside each other
const REACHES = 0.5; // m into a roof, at most: what is lower runs into its side
const TOUCHES = 0.01; // m
const HARMLESS = 2; // m/s
const PROUD = 0.1; // m that a roof may stand over what strikes the car
const LIGHT = 1400; // kg: what weighs less presses a roof in by less than half
const SLANT = 0.5; // m that a windscreen rises in a metre
const SLIPS = 3; // m/s
const GAINS = 0.04; // share of that speed in a substep
const KNOCKS = 1; // m/s: a load that the crane sets down is faster
const SLIDES_OUT = 5; // m/s

const lieA = rectangle();
const lieB = rectangle();
const at = new Vector3(); // on the ground, where the two overlap
const v = new Vector3();

/** Whether of two whose outlines overlap one is over the other, or on top of it. `overlap` has their shortest way apart on the ground. */
export function liesOn(A: Car, B: Car): boolean {
  lieOf(A, lieA);
  lieOf(B, lieB);
  at.set(lieA.x, 0, lieA.z);
  moveInto(lieB);
  moveInto(lieA);
  return bottom(A) > bottom(B) ? settleOn(A, lieA, B, lieB, -1) : settleOn(B, lieB, A, lieA, 1);
}

/** To the nearest point of a rectangle. */
function moveInto({ x, z, fx, fz, halfLength, halfWidth }: Rectangle): void {
  const dx = at.x - x;
  const dz = at.z - z;
  const ahead = clamp(dx * fx + dz * fz, -halfLength, halfLength);
  const left = clamp(dx * fz - dz * fx, -halfWidth, halfWidth);
  at.x = x + ahead * fx + left * fz;
  at.z = z + ahead * fz - left * fx;
}

/** `way`: 1 where the upper one leaves along `overlap`, -1 where against it. */
function settleOn(high: Car, lieHigh: Rectangle, low: Car, lieLow: Rectangle, way: 1 | -1): boolean {
  const base = bottom(high);
  const ground = bottom(low);
  const inside = top(low, lieLow, lieHigh) - base;
  if (inside < -TOUCHES) return true;
  if (base - ground < LOWEST || inside >= Math.min(REACHES, overlap.depth)) return false;
  if (low.spec.moto) {
    knockOver(low, low.vy - high.vy, -overlap.nx * way, -overlap.nz * way);
    return false;
  }
  if (high.hoist) return true; // the crane holds its load off by itself
  const lifts = Math.max(0, inside);
  high.pos.y += lifts;
  if (high.tumble) {
    high.tumble.C.y += lifts;
    high.tumble.rest = 0; // it would hang there when the other drives away
  }
  const falls = low.vy - high.vy;
  if (falls > 0) high.vy = low.vy;
  if (falls >= HARMLESS && low._hitCD <= 0) hurtBoth(high, low, falls, base + lifts - ground);
  // Nothing but the ground holds a car for long, unless a wall keeps it up there
  hurry(high, overlap.nx * way, overlap.nz * way, SLIPS, GAINS);
  high._syncMover();
  return true;
}

/** A motorbike has no roof to lie on: it slides out from below, to (x, z). */
function knockOver(bike: Car, falls: number, x: number, z: number): void {
  if (falls < KNOCKS || bike._hitCD > 0) return;
  bike._hitCD = HIT_PAUSE;
  hurry(bike, x, z, SLIDES_OUT, 1);
  bike.crash(0, bike.spec.y1, 0, 0, -1, 0, 0, falls + SLIDES_OUT);
}

/** In any way, so that what is down may be its roof. */
const rolls = ({ tumble, rocket }: Car): boolean => tumble !== null || rocket?.active === true;

/** m, of what it stands on, at `at`: on a slope its ends are far from level. Or of whatever is down while it rolls over. */
function bottom(car: Car): number {
  if (rolls(car)) return middle(car) - halfHeight(car);
  const { pos, heading, pitch, roll, spec } = car;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const dx = at.x - pos.x;
  const dz = at.z - pos.z;
  const ahead = pitch * (dx * s + dz * c);
  return pos.y + (spec.moto ? ahead : ahead - roll * (dx * c - dz * s)); // a motorbike leans about its tyres
}

/** m, there: of its roof, or of its bonnet or boot where the other is over nothing else. Between them are slanted windows. */
function top(low: Car, { fx, fz }: Rectangle, lieHigh: Rectangle): number {
  if (rolls(low)) return middle(low) + halfHeight(low);
  const { spec, roofCrush, pos } = low;
  const { cabin, hoodY, y1 } = spec;
  const base = bottom(low);
  const roof = base + y1 - roofCrush;
  if (!cabin || hoodY === undefined) return roof;
  const along = (lieHigh.x - pos.x) * fx + (lieHigh.z - pos.z) * fz;
  const half = reach(lieHigh, fx, fz);
  const away = Math.max(0, cabin[0] - along - half, along - half - cabin[1]); // m, from the roof
  return Math.max(roof - SLANT * away, Math.min(roof, base + hoodY));
}

/** m, height of the middle of its body */
const middle = ({ pos, mat, spec }: Car): number => pos.y + (mat.elements[5] * spec.y1) / 2;

/** m that its body reaches over and under that, however it is turned. */
function halfHeight({ mat: { elements: e }, spec: { wid, y1, len } }: Car): number {
  return (Math.abs(e[1]) * wid + Math.abs(e[5]) * y1 + Math.abs(e[9]) * len) / 2;
}

/** `y`: m over the ground of the lower one where it is struck. */
function hurtBoth(high: Car, low: Car, falls: number, y: number): void {
  high._hitCD = low._hitCD = HIT_PAUSE;
  if (!high.tumble) high._land(falls);
  if (low.tumble) return;
  const felt = falls * Math.sqrt(high.mass / (high.mass + LIGHT)); // m/s
  const { x, z } = v.copy(at).setY(low.pos.y).applyMatrix4(low.inv);
  low.crash(x, y, z, 0, -1, 0, (0.0034 * felt ** 2) / low.spec.stiff, felt);
  if (y < low.spec.y1 - low.roofCrush - PROUD) return; // on its bonnet or boot
  low._roofHit(felt);
  flattenRoof(low);
}

/** To (x, z): it gains a share of what it lacks of that speed, m/s. */
function hurry(car: Car, x: number, z: number, speed: number, share: number): void {
  const { x: vx, z: vz } = car.vel(v);
  const more = share * Math.max(0, speed - vx * x - vz * z);
  car.push(x * more, z * more);
}
