// rollover-start.ts: what makes a car roll over: an edge at its side, or tyres that dig in while it slides.

import { Matrix3, Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import type { Tumble } from '../parts';
import { attitude } from './attitude';
import { isCarried } from './pulls';
import { liftWheels } from './step-parts';

const EDGE = 0.15; // m over the ground. About anything higher than its centre of mass a car would stop dead
const YAW = 0.3; // share of the turn about the upright axis

const pivot = new Vector3();
const edge = new Vector3(); // along it, level
const arm = new Vector3();
const kick = new Vector3();

/** The car becomes a rigid body, with the motion that it has. */
export function begin(car: Car): Tumble {
  const { spec, pos, pitchV, rollV, yawRate } = car;
  const Q = attitude(car, new Quaternion());
  const C = new Vector3(0, spec.hcg, 0).applyQuaternion(Q).add(pos);
  const w = new Vector3(-pitchV, 0, -rollV).applyQuaternion(Q);
  w.y += yawRate;
  const still = { rest: 0, sleep: false, hitT: 0, scrapeT: 0 };
  const Iw = new Matrix3().multiplyScalar(0); // until its first substep a rope can't turn it
  const tumble = { Q, C, V: car.vel(new Vector3()), w, Iw, ...still };
  car.tumble = tumble;
  car.pitchV = car.rollV = car.spinV = 0;
  liftWheels(car);
  return tumble;
}

export function trip(car: Car, vIn: Vector3): void {
  const v = Math.sqrt(vIn.x ** 2 + vIn.z ** 2);
  if (car.tumble || isCarried(car) || v < 0.5) return;
  const nx = vIn.x / v;
  const nz = vIn.z / v;
  const tumble = begin(car);
  const { V, C, w } = tumble;
  edgeTowards(car, nx, nz);
  arm.subVectors(C, pivot);
  kick.set(vIn.x, 0, vIn.z).projectOnPlane(edge); // turned over its end, too, a bus would fly metres high
  kick.crossVectors(arm, kick).multiplyScalar((0.8 * uniform(0.85, 1.15)) / arm.lengthSq());
  kick.y *= YAW;
  w.add(kick);

  // From now on the centre of mass circles about the edge.
  const against = V.x * nx + V.z * nz;
  V.x -= against * nx;
  V.z -= against * nz;
  V.add(kick.crossVectors(w, arm));
  V.y = clamp(V.y, 0.4, 5);
  car.vy = V.y;
  car.setVel(V.x, V.z);
  car.game.audio.crash(Math.min(18, 1.2 * v), C);
}

/** Puts `pivot` on the middle of the underside's `edge` that lies that way: a long side, or an end. */
function edgeTowards({ heading, pos, spec }: Car, nx: number, nz: number): void {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const aside = nx * c - nz * s;
  const ahead = nx * s + nz * c;
  const bySide = Math.abs(aside) > 0.8 * Math.abs(ahead);
  if (bySide) edge.set(s, 0, c);
  else edge.set(c, 0, -s);
  const lx = bySide ? (Math.sign(aside) * spec.wid) / 2 : 0;
  const lz = bySide ? 0 : Math.sign(ahead) * 0.9 * (spec.len / 2);
  pivot.set(pos.x + lx * c + lz * s, pos.y + EDGE, pos.z + lz * c - lx * s);
}

const DIGS_IN = 0.9; // flatness at which a rim digs into the ground
const GOES_ON = 0.35; // share of the slide
const SEDAN = 1.56; // static stability: half the track over the height of the centre of mass

/** By chance, while it slides at v m/s. Sound tyres hold out much longer. */
export function slideTrip(car: Car, v: number, h: number): void {
  const { slide, heading, spec, dmg, wheelEq } = car;
  const side = slide.x * Math.cos(heading) - slide.y * Math.sin(heading) < 0 ? -1 : 1;
  let flat = 0;
  if (wheelEq.rf === 0) {
    for (let i = 0; i < 4; i++) if (spec.W[i][0] * side > 0) flat = Math.max(flat, dmg.w[i].flat);
  }
  const rate = flat > DIGS_IN ? (v - 6) / 2 : 0.12 * Math.max(0, v - 10.5); // 1/s
  const stability = spec.tr / (2 * spec.hcg);
  if (chance(((rate * SEDAN) / stability) * h)) rollAlong(car);
}

/** Tyres hold less than an edge: the car doesn't turn over on the spot, but rolls on along its way. */
export function rollAlong(car: Car): void {
  const { x, y } = car.slide;
  car.trip(kick.set(x, 0, y));
  if (car.tumble) car.push(GOES_ON * x, GOES_ON * y);
}
