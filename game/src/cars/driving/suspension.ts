// suspension.ts: four wheels on springs carry the body: its height, its pitch and its roll.

import { G, pull } from '../../core/gravity';
import { clamp, FRACTION } from '../../core/maths';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { heft } from '../water/immersion';
import { touches } from './step-parts';

const DROOP = 0.1; // m that a wheel hangs down before it leaves the ground
const BUMP = 0.12; // m to the bump stop
const SQUEEZE = 0.02; // m by which a wheel at its stop lifts the car in a substep: a kerb is a ramp, not a blow
const STEP_UP = 0.4; // m above its base that a wheel climbs
const FLAT = 0.12; // of the wheel's radius that a flat tyre loses
const STERN = 0.35; // m behind the middle, where water carries a level car: its nose sinks first
const HARD = 4; // m/s of a landing that does harm
const RIGHTS = 2; // rad/s, of a car that fell into a pool on its side or roof: there it floats upright again
const DEEPEST = -3; // m, beside pools
const ABYSS = -12; // m, in pools
export const LOST = -39; // m, in a hole without water: nobody sees it any more, and the shaft's sides still keep it

/** Places along the tread that feel the ground, in wheel radii, and how much higher the tyre is there. */
const TREAD = [-0.9, -0.5, 0, 0.5, 0.9].map((z) => ({ z, arc: 1 - Math.sqrt(1 - z * z) }));

const load = { up: FRACTION, pitch: FRACTION, roll: FRACTION }; // N and N m on the body

export function suspension(car: Car, h: number, world: World): void {
  const flew = !touches(car);
  const fell = -car.vy;
  springs(car, h, world);
  const floats = car._water(h, world);
  load.up += floats;
  load.pitch -= STERN * floats * (1 + car.pitch / deepest(car));
  const stands = touches(car);
  car.afloat = floats > 0 && !stands;
  shiftWeight(car);
  integrate(car, h);
  if (world.hills) limitOnSlope(car);
  else limitTilt(car, h);
  stayInWorld(car, world);
  if (flew && stands && fell > HARD && car.game.simTime >= car._softLandT) car._land(fell);
}

/** rad by which the nose is down when water carries both ends alike: deeper as the car fills. */
const deepest = ({ flood, spec: { tilt } }: Car): number => tilt * (0.6 + 0.35 * flood);

function springs(car: Car, h: number, world: World): void {
  const { spec, sp, dmg } = car;
  const lifts = car._crush(h);
  load.up = load.pitch = load.roll = 0;
  for (let i = 0; i < 4; i++) {
    findGround(car, world, i);
    sp[i].g += lifts[i] - dmg.w[i].flat * spec.wr * FLAT;
    spring(car, i);
  }
}

/** The highest ground that the tread rests on: a wheel rolls up an edge, it doesn't jump onto it. */
export function findGround({ pos, heading, pitch, spec, sp }: Car, world: World, i: number): void {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const lx = spec.W[i][0];
  const lz = spec.W[i][1];
  const up = world.hills ? Math.max(0, lz * Math.sin(pitch)) : 0; // on a slope its uphill wheels stand far over its middle
  let highest = Number.NEGATIVE_INFINITY;
  for (let n = 0; n < TREAD.length; n++) {
    const { z, arc } = TREAD[n];
    const along = lz + z * spec.wr;
    const x = pos.x + lx * c + along * s;
    const top = world.groundAt(x, pos.z - lx * s + along * c, pos.y + up + STEP_UP) - arc * spec.wr;
    if (top > highest) highest = top;
  }
  sp[i].g = highest;
}

/** One wheel pushes the body up. It never pulls. */
function spring(car: Car, i: number): void {
  const { spec, pos } = car;
  const wheel = car.sp[i];
  const lx = spec.W[i][0];
  const lz = spec.W[i][1];
  const off = lz * Math.sin(car.pitch) - lx * Math.sin(car.roll); // of the spring's upper end over the car's base
  const rises = car.vy + lz * car.pitchV - lx * car.rollV;
  let c = wheel.g - pos.y - off;
  wheel.ground = c >= -DROOP;
  if (!wheel.ground) {
    wheel.c = -DROOP;
    wheel.rel = off - DROOP;
    return;
  }
  if (c > BUMP) {
    pos.y += Math.min(SQUEEZE, (c - BUMP) / 2);
    if (car.vy < 0) car.vy *= 0.3;
    c = BUMP;
  }
  wheel.c = c;
  wheel.rel = wheel.g - pos.y;
  const f = Math.max(0, (spec.mass * G) / 4 + spec.kSp * c - spec.cSp * rises); // N
  load.up += f;
  load.pitch += f * lz;
  load.roll -= f * lx;
}

/** Throttle lifts the nose, brakes dip it, and in a curve the body leans outwards. Anti-roll bars hold against it. */
function shiftWeight(car: Car): void {
  const { mass, hcg, kRoll, cRoll } = car.spec;
  load.pitch += mass * car.acc * hcg;
  load.roll -= mass * car.speed * (car.yawRate - car.spinV) * hcg;
  load.roll -= kRoll * car.roll + cRoll * car.rollV;
}

function integrate(car: Car, h: number): void {
  const { mass, iPitch, iRoll } = car.spec;
  car.vy += ((load.up / mass - pull()) / heft(car.sub)) * h;
  car.pos.y += car.vy * h;
  car.pitchV += (load.pitch / iPitch) * h;
  car.rollV += (load.roll / iRoll) * h;
  car.pitch += car.pitchV * h;
  car.roll += car.rollV * h;
}

const STEEPEST = 0.6; // sine of the slope: beyond it some wheels hang in the air

/** On a hill the springs give as far, from how the ground leans under the wheels. */
function limitOnSlope(car: Car): void {
  const { W, tilt } = car.spec;
  const { sp } = car;
  const middle = (W[0][1] + W[1][1] + W[2][1] + W[3][1]) / 4;
  let [ahead, aside, long, wide] = [0, 0, 0, 0];
  for (let i = 0; i < 4; i++) {
    const lx = W[i][0];
    const lz = W[i][1] - middle;
    ahead += lz * sp[i].g;
    aside -= lx * sp[i].g;
    long += lz * lz;
    wide += lx * lx;
  }
  const pitch = Math.asin(clamp(ahead / long, -STEEPEST, STEEPEST));
  const roll = Math.asin(clamp(aside / wide, -STEEPEST, STEEPEST));
  if (Math.abs(car.pitch - pitch) > tilt) {
    car.pitch = clamp(car.pitch, pitch - tilt, pitch + tilt);
    car.pitchV = 0;
  }
  if (Math.abs(car.roll - roll) > tilt) {
    car.roll = clamp(car.roll, roll - tilt, roll + tilt);
    car.rollV = 0;
  }
}

function limitTilt(car: Car, h: number): void {
  const { tilt, hcg } = car.spec;
  const pitch = car.pitch - car.pitchV * h; // a substep ago
  const roll = car.roll - car.rollV * h;
  const mostPitch = Math.max(tilt, Math.abs(pitch) - RIGHTS * h);
  const mostRoll = Math.max(tilt, Math.abs(roll) - RIGHTS * h);
  if (mostPitch > tilt || Math.abs(car.pitch) > tilt) {
    car.pitch = Math.sign(car.pitch) * mostPitch;
    car.pitchV = 0;
  }
  if (mostRoll > tilt || Math.abs(car.roll) > tilt) {
    car.roll = Math.sign(car.roll) * mostRoll;
    car.rollV = 0;
  }
  if (mostPitch === tilt && mostRoll === tilt) return;
  car.pos.y -= hcg * (Math.cos(car.pitch) * Math.cos(car.roll) - Math.cos(pitch) * Math.cos(roll)); // about its middle
}

export function stayInWorld(car: Car, world: World): void {
  const { pos } = car;
  if (pos.y < DEEPEST && !world.inHole(pos.x, pos.z)) {
    pos.y = DEEPEST;
    car.vy = 0;
    car.speed *= 0.9;
  }
  const lowest = world.pool.water < ABYSS ? LOST : ABYSS;
  if (pos.y < lowest) {
    pos.y = lowest;
    car.vy = Math.max(0, car.vy);
    car.speed *= 0.9;
  }
}
