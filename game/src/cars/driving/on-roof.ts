// on-roof.ts: a car that comes down on another one presses its roof in, and slides off it.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Car } from '../car';
import { flattenRoof } from '../damage/flat-roof';
import { lieOf } from './outline';
import { overlap, reach, rectangle } from './overlap';
import { HIT_PAUSE } from './walls';

const LOWEST = 0.4; // m between the two: with less, they stand beside each other
const REACHES = 0.5; // m into a roof, at most: what is lower runs into its side
const HARMLESS = 2; // m/s
const LIGHT = 1400; // kg: what weighs less presses a roof in by less than half
const SLIPS = 3; // m/s
const GAINS = 0.03; // share of that speed in a substep
const STARTS = 0.1; // m/s

const lieHigh = rectangle();
const lieLow = rectangle();
const v = new Vector3();

/** Whether of two whose outlines overlap one is on top of the other. `overlap` has their shortest way apart on the ground. */
export const liesOn = (A: Car, B: Car): boolean =>
  bottom(A) > bottom(B) ? settleOn(A, B, -1) : settleOn(B, A, 1);

/** `way`: 1 where the upper one leaves along `overlap`, -1 where against it. */
function settleOn(high: Car, low: Car, way: 1 | -1): boolean {
  const base = bottom(high);
  if (base - bottom(low) < LOWEST || low.spec.moto) return false;
  const inside = top(low, high) - base;
  if (inside >= Math.min(REACHES, overlap.depth)) return false;
  if (inside <= 0 || high.hoist) return true; // the crane holds its load off by itself
  high.pos.y += inside;
  if (high.tumble) {
    high.tumble.C.y += inside;
    high.tumble.rest = 0; // it would hang there when the other drives away
  }
  const falls = low.vy - high.vy;
  if (falls > 0) high.vy = low.vy;
  if (falls >= HARMLESS && low._hitCD <= 0) hurtBoth(high, low, falls);
  slip(high, overlap.nx * way, overlap.nz * way);
  high._syncMover();
  return true;
}

/** m, of what it stands on, or of whatever is down while it rolls over. */
const bottom = (car: Car): number => (car.tumble ? middle(car) - halfHeight(car) : car.pos.y);

/** m: of its roof, or of its bonnet or boot where the other is over nothing else. */
function top(low: Car, high: Car): number {
  if (low.tumble) return middle(low) + halfHeight(low);
  const { spec, roofCrush, pos } = low;
  const { cabin, hoodY, y1 } = spec;
  const roof = pos.y + y1 - roofCrush;
  if (!cabin || hoodY === undefined) return roof;
  lieOf(high, lieHigh);
  const { fx, fz } = lieOf(low, lieLow);
  const along = (lieHigh.x - pos.x) * fx + (lieHigh.z - pos.z) * fz;
  const half = reach(lieHigh, fx, fz);
  return along + half > cabin[0] && along - half < cabin[1] ? roof : Math.min(roof, pos.y + hoodY);
}

/** m, height of the middle of its body */
const middle = ({ pos, mat, spec }: Car): number => pos.y + (mat.elements[5] * spec.y1) / 2;

/** m that its body reaches over and under that, however it is turned. */
function halfHeight({ mat: { elements: e }, spec: { wid, y1, len } }: Car): number {
  return (Math.abs(e[1]) * wid + Math.abs(e[5]) * y1 + Math.abs(e[9]) * len) / 2;
}

function hurtBoth(high: Car, low: Car, falls: number): void {
  high._hitCD = low._hitCD = HIT_PAUSE;
  if (!high.tumble) high._land(falls);
  if (low.tumble) return;
  const felt = falls * Math.sqrt(high.mass / (high.mass + LIGHT)); // m/s
  low.crash(0, low.spec.y1, 0, 0, -1, 0, (0.0034 * felt ** 2) / low.spec.stiff, felt);
  low._roofHit(felt);
  flattenRoof(low);
}

/** Nothing but the ground holds a car for long. It goes on as it came: the shortest way may change at every look. */
function slip(car: Car, x: number, z: number): void {
  const { x: vx, z: vz } = car.vel(v);
  const speed = flat(vx, vz);
  const more = GAINS * Math.max(0, SLIPS - speed);
  if (speed < STARTS) car.push(x * more, z * more);
  else car.push((vx / speed) * more, (vz / speed) * more);
}
