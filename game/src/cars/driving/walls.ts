// walls.ts: keeps a car out of the map's boxes. What reaches less far up into its underside than into its side lifts
// it instead; what hits it low and hard may roll it over.

import { Vector3 } from 'three';
import { clamp, FRACTION } from '../../core/maths';
import { chance } from '../../core/random';
import type { Hills } from '../../world/hills';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { pressEnd } from '../shell/dents';
import { findFooting, footing } from './footing';
import { comesBack, stayOnMap } from './outer-walls';
import { type Contact, contact, lieOf } from './outline';
import { overlap, overlaps, reach, rectangle } from './overlap';
import { SPIN_FADES, TURNS } from './pulls';
import { lowestOver } from './rollover-contacts';

const CLEARANCE = 0.35; // m: lower steps are the wheels' affair
const BOUNCE = 0.1;
const HARMLESS = 2.5; // m/s
export const THROWS = 0.1; // m in a substep, at most, off what a rolling car has come down on
const HEAD_ON = 0.9; // cosine between its way and a wall that presses its whole end flat
export const HIT_PAUSE = 0.12; // s between two damages

const near = new Int32Array(2048); // under a bus on a hill lie hundreds
const lie = rectangle(); // of the car
const box = rectangle();
box.fx = 1;
box.fz = 0;
const middle = new Vector3(); // from its origin to the centre of mass, while it rolls over
const came = { x: FRACTION, z: FRACTION }; // its middle before this substep
const center = new Vector3();
const v = new Vector3();
const touch: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };

// Kept here, since a number that is handed on may cost memory each time
const body = { base: FRACTION, roof: FRACTION, inside: FRACTION }; // m
let pushes = 0; // by walls, in this substep

export function meetWalls(car: Car, world: World, base = car.pos.y, roof = car.pos.y + car.spec.y1): void {
  body.base = base;
  body.roof = roof;
  if (car.tumble) middle.subVectors(car.tumble.C, car.pos);
  car._center(center);
  const r = car._ha() + 0.3;
  const [x0, z0] = [Math.floor(center.x - r), Math.floor(center.z - r)]; // whole metres cost no memory
  const [x1, z1] = [Math.ceil(center.x + r), Math.ceil(center.z + r)];
  const count = comesBack(car, world) ? 0 : world.boxesIn(x0, z0, x1, z1, near);
  pushes = 0;
  for (let i = 0; i < count; i++) meetBox(car, world, near[i] * 6);
  if (pushes > 1) settleBetween(car, world, count);
  stayOnMap(car, world);
}

/** Where it doesn't fit between two walls, each would push it into the other: it stays half in both, and turns no further. */
function settleBetween(car: Car, world: World, count: number): void {
  for (let i = 0; i < count; i++) {
    const k = near[i] * 6;
    if (!reachesInto(car, world.boxes, k) || isOverhead(car, world.boxes, k) || lifts(car, world, k))
      continue;
    car.pos.x += (overlap.nx * overlap.depth) / 2;
    car.pos.z += (overlap.nz * overlap.depth) / 2;
    if (car.tumble) car.tumble.w.y = 0;
    return;
  }
}

const LEVEL = 0.25; // m
const EDGE = 0.3; // m

/** Ground on which people walk up is no wall, however high it rises before the car: it lifts what it touches. */
function isSlope(hills: Hills, boxes: Float32Array, k: number): boolean {
  const x = clamp(center.x, boxes[k], boxes[k + 3]);
  const z = clamp(center.z, boxes[k + 2], boxes[k + 5]);
  return boxes[k + 4] < hills.at(x, z) + LEVEL && !hills.edgeNear(x, z, EDGE);
}

/** Whether it reaches into a box. Fills `overlap`, and `inside`: how far up that reaches into its underside. */
function reachesInto(car: Car, boxes: Float32Array, k: number): boolean {
  const top = boxes[k + 4];
  if (top <= lowest(car) || boxes[k + 1] >= body.roof) return false;
  lieOf(car, lie);
  if (car.tumble) rearUp(car);
  footprint(boxes, k);
  came.x = lie.x + car.prevPos.x - car.pos.x;
  came.z = lie.z + car.prevPos.z - car.pos.z;
  if (!overlaps(box, lie, came)) return false;
  body.inside = top - underside(car, boxes, k);
  return body.inside > 0;
}

/** Rolling over an end, it covers little ground while it stands on that, and its heading swings round there. */
function rearUp({ pitch, spec }: Car): void {
  lie.halfLength = lie.halfLength * Math.cos(pitch) + (spec.y1 / 2) * Math.abs(Math.sin(pitch));
}

/** What reaches less far up into its underside than into its side; and a slope, off which a rolling car keeps by itself. */
const lifts = ({ tumble }: Car, { hills, boxes }: World, k: number): boolean =>
  (!tumble && body.inside < overlap.depth) || (hills !== null && isSlope(hills, boxes, k));

function meetBox(car: Car, world: World, k: number): void {
  const { boxes } = world;
  if (!reachesInto(car, boxes, k)) return;
  if (isOverhead(car, boxes, k)) {
    car.vy = Math.min(0, car.vy);
    if (car.rocket?.active) holdBelow(car, boxes[k + 1]);
    return;
  }
  if (lifts(car, world, k)) {
    if (!car.tumble) carry(car, body.inside, world.hills || car.spec.moto ? Math.PI : car.spec.tilt);
    return;
  }
  pushes++;
  const { nx, nz } = overlap;
  const by = car.tumble ? Math.min(overlap.depth, THROWS) : overlap.depth;
  car.pos.x += nx * by;
  car.pos.z += nz * by;
  car.vel(v);
  const closing = -(v.x * nx + v.z * nz);
  if (closing <= 0) return;
  turnAlong(car, closing);
  car.setVel(v.x + (1 + BOUNCE) * closing * nx, v.z + (1 + BOUNCE) * closing * nz);
  if (closing < HARMLESS || car._hitCD > 0) return;
  car._hitCD = HIT_PAUSE;
  dent(car, boxes, k, closing);
}

/** A ceiling that a car touches as it flies is no wall. Motorbikes fly upright, and so do cars with thrusters. */
const isOverhead = ({ tumble, spec, rocket }: Car, boxes: Float32Array, k: number): boolean =>
  (tumble !== null || ((spec.moto || rocket?.active) === true && boxes[k + 1] > body.base + CLEARANCE)) &&
  body.roof - boxes[k + 1] < overlap.depth;

/** Its thrust goes on. */
function holdBelow(car: Car, ceiling: number): void {
  car.pos.y -= body.roof - ceiling;
  body.base -= body.roof - ceiling;
  body.roof = ceiling;
}

/** The corner that touches is pushed back, which turns the car along the wall, and no further. */
function turnAlong(car: Car, closing: number): void {
  const { spec } = car;
  if (car.tumble || spec.moto) return;
  const { nx, nz } = overlap;
  const { fx, fz, halfLength, halfWidth } = lie;
  const ahead = fx * nx + fz * nz;
  const left = fz * nx - fx * nz;
  const arm = halfLength * Math.abs(left) - halfWidth * Math.abs(ahead); // m that the push passes beside the middle
  const way = -Math.sign(ahead * left);
  const meets = closing - way * car.yawRate * arm; // m/s, at that corner
  if (arm <= 0 || meets <= 0) return;
  const turn = (((1 + BOUNCE) * meets * spec.mass * arm) / spec.iYaw) * TURNS;
  const most = SPIN_FADES * Math.abs(ahead * left); // rad/s that fade as it comes to lie along the wall
  const spin = way * car.spinV;
  if (spin < most) car.spinV = way * Math.min(most, spin + turn);
}

/** No box that ends lower can touch its underside, however it is tilted. */
function lowest({ pitch, roll, spec }: Car): number {
  return body.base + CLEARANCE - (Math.abs(pitch) * spec.len + Math.abs(roll) * spec.wid) / 2;
}

/** Lowest point of the underside over a box. */
function underside(car: Car, boxes: Float32Array, k: number): number {
  const { pos, tumble } = car;
  if (tumble) {
    const low = lowestOver(tumble, pos.x + middle.x, pos.z + middle.z, boxes, k);
    return (low < Number.POSITIVE_INFINITY ? low : body.base) + CLEARANCE;
  }
  if (!findFooting(car, boxes, k)) return Number.POSITIVE_INFINITY;
  return body.base + CLEARANCE + footing.over;
}

const KEEPS = 0.97; // of its rocking, in a substep on its belly

/** An edge lifts the underside by so many metres, and the car tips over it as far as `tilt` lets it. */
function carry(car: Car, by: number, tilt: number): void {
  const { mass, iPitch, iRoll, moto } = car.spec;
  const { z } = footing;
  const x = moto ? 0 : footing.x; // it leans as it is ridden
  const gives = 1 / mass + z ** 2 / iPitch + x ** 2 / iRoll; // 1/kg, there
  const falls = Math.max(0, x * car.rollV - car.vy - z * car.pitchV);
  const pitch = leanBy(car.pitch, (z / (iPitch * gives)) * by, tilt);
  const roll = leanBy(car.roll, (-x / (iRoll * gives)) * by, tilt);
  const up = by - z * pitch + x * roll;
  const k = falls / by; // its speed there is lost as the edge lifts it: upwards and turning alike
  car.pos.y += up;
  body.base += up;
  car.pitch += pitch;
  car.roll += roll;
  car.vy += k * up;
  car.pitchV = KEEPS * (car.pitchV + k * pitch);
  car.rollV = KEEPS * (car.rollV + k * roll);
}

const leanBy = (from: number, by: number, tilt: number): number => {
  const most = Math.max(tilt, Math.abs(from));
  return clamp(from + by, -most, most) - from;
};

function footprint(boxes: Float32Array, k: number): void {
  box.halfLength = (boxes[k + 3] - boxes[k]) / 2;
  box.halfWidth = (boxes[k + 5] - boxes[k + 2]) / 2;
  box.x = boxes[k] + box.halfLength;
  box.z = boxes[k + 2] + box.halfWidth;
}

function dent(car: Car, boxes: Float32Array, k: number, closing: number): void {
  const { pos, spec } = car;
  const { nx, nz } = overlap;
  const x = clamp(pos.x, boxes[k], boxes[k + 3]);
  const z = clamp(pos.z, boxes[k + 2], boxes[k + 5]);
  contact(car, x, z, -nx, -nz, touch);
  const bottom = Math.max(boxes[k + 1] - pos.y, 0.25);
  const ly = clamp(spec.hitY, bottom, Math.max(bottom, Math.min(boxes[k + 4] - pos.y, spec.y1)));
  const { fx, fz } = lie;
  const middle = (box.x - lie.x) * fz - (box.z - lie.z) * fx; // of the box, m to the car's left
  const half = reach(box, fz, -fx);
  const { nlx, nlz } = touch;
  car.crash(touch.lx, ly, touch.lz, -nlx, 0, -nlz, (0.0034 * closing ** 2) / spec.stiff, closing);
  if (Math.abs(nlz) > HEAD_ON) pressEnd(car, nlz > 0 ? 1 : -1, middle - half, middle + half);
  if (car.tumble || spec.moto || !tripsOver(car, boxes[k + 4] - body.base, closing)) return;
  car.trip(v.set(-nx * closing, 0, -nz * closing));
}

/** Only something low, and rather from the side than head-on. */
function tripsOver({ spec }: Car, height: number, closing: number): boolean {
  if (height >= spec.hcg + 0.45) return false;
  const sideways = Math.abs(touch.nlx) > 1.2 * Math.abs(touch.nlz);
  const p = sideways ? clamp((closing - 6.5) / 10, 0, 0.8) : clamp((closing - 14) / 20, 0, 0.35);
  return chance(spec.bus ? 1.4 * p : p);
}
