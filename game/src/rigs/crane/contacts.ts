// contacts.ts: what the magnet and its load run into: the ground and walls, containers, cars. The whole rig is pushed back,
// and whatever was struck hard keeps the marks.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import type { ContainerBody } from '../containers/body';
import { inCar } from '../containers/cars';
import { inBox } from '../containers/contacts';
import type { Crane } from './crane';
import { isSlack } from './hook';
import { type HeldCar, poseLoad } from './load';
import { MAGNET, poseMagnet } from './pose';

const PASSES = 2;
const HOOK_MASS = 2600; // kg, with its magnet
const SKIN = 0.04; // m around a point
const MOST_BOXES = 256; // of the world
const WAY_BACK = 0.5; // m: further than any point sinks in
const HARD = 2; // m/s: from here on it bounces, dents and is heard
const BOUNCE = 0.1;
const RUB = 6; // 1/s
const HIT_PAUSE = 0.12; // s of world time
const WEIGHT = 9.81; // N/kg
const SLIPS = 0.8; // m/s

/** The deepest of all, in one pass. */
interface Contact {
  depth: number; // m
  readonly n: Vector3; // out of what was struck
  readonly p: Vector3;
  box: ContainerBody | null; // that was struck,
  car: Car | null; // or this, or neither: the world
}

/** The points with which the rig touches things. */
export class Touches {
  readonly at: number[] = []; // x y z of each
  readonly from: number[] = []; // where each came from: which way is out of a thin roof goes by that
  count = 0; // of numbers in `at`
  known = 0; // and in `from`
  readonly deepest: Contact = { depth: 0.5, n: new Vector3(), p: new Vector3(), box: null, car: null };
  readonly min = new Vector3(); // m, around all of them
  readonly max = new Vector3();

  add(p: Vector3): void {
    this.min.min(p);
    this.max.max(p);
    this.at[this.count++] = p.x;
    this.at[this.count++] = p.y;
    this.at[this.count++] = p.z;
  }
}

const p = new Vector3();
const n = new Vector3();
const near = new Int32Array(MOST_BOXES);

/** Pushes the rig out of what it is in, and takes its speed towards it. In a substep of h seconds. */
export function touchAround(C: Crane, h: number): void {
  for (let pass = 0; pass < PASSES; pass++) {
    poseMagnet(C.now);
    if (C.load) poseLoad(C, C.load, 0);
    placePoints(C);
    findDeepest(C);
    const { deepest } = C.touches;
    if (deepest.depth <= 0) return;
    C.now.H.addScaledVector(deepest.n, deepest.depth);
    stop(C, deepest, h);
  }
}

// ---- the points

/** Of the magnet's face: by its corners alone it would come down on both sides of a car. */
const ALONG = [-1, -0.5, 0, 0.5, 1];
const ACROSS = [-1, 0, 1];

function placePoints({ now, load, touches }: Crane): void {
  touches.count = 0;
  touches.min.setScalar(Number.POSITIVE_INFINITY);
  touches.max.setScalar(Number.NEGATIVE_INFINITY);
  for (const x of ALONG) {
    for (const z of ACROSS) {
      p.set(x * MAGNET.x, -MAGNET.y, z * MAGNET.z);
      touches.add(p.applyQuaternion(now.magQ).add(now.magPos));
    }
  }
  if (load?.kind === 'box') {
    const { pts, pos } = load.o;
    for (let i = 0; i < pts.length; i += 3) touches.add(p.fromArray(pts, i).applyQuaternion(load.Q).add(pos));
  } else if (load) placeCarPoints(touches, load);
  if (touches.known !== touches.count) {
    touches.from.length = touches.count;
    touches.from.fill(Number.NaN);
  }
  touches.known = touches.count;
}

/** Around its body at two heights, and under each wheel. */
function placeCarPoints(touches: Touches, { o, hoist, Q }: HeldCar): void {
  const { spec, ext } = o;
  const put = (x: number, y: number, z: number) =>
    touches.add(p.set(x, y, z).applyQuaternion(Q).add(hoist.pos));
  for (const y of HEIGHTS) {
    for (const side of SIDES) {
      put((side * spec.wid) / 2, spec.y0 + y, -ext.b);
      put((side * spec.wid) / 2, spec.y0 + y, 0);
      put((side * spec.wid) / 2, spec.y0 + y, ext.f);
    }
  }
  for (const wheel of spec.W) put(wheel[0], SKIN, wheel[1]);
}

const HEIGHTS = [0.05, 0.5]; // m over its underside
const SIDES = [-1, 1];

// ---- what they are in

function findDeepest(C: Crane): void {
  const { touches, game, load } = C;
  const { at, from, deepest, count } = touches;
  deepest.depth = 0;
  const boxes = boxesAround(C);
  for (let i = 0; i < count; i += 3) {
    p.fromArray(at, i);
    const depth = game.world.sphereList(
      p.x,
      p.y,
      p.z,
      SKIN,
      n,
      near,
      boxes,
      from[i],
      from[i + 1],
      from[i + 2],
    );
    if (depth > 0) keep(deepest, depth, null, null);
    // From where it touches now, it will have come from outside
    const back = depth > 0 ? WAY_BACK : 0;
    from[i] = p.x + back * n.x;
    from[i + 1] = p.y + back * n.y;
    from[i + 2] = p.z + back * n.z;
    for (const box of game.containers?.list ?? NONE) {
      if (box === load?.o || p.distanceToSquared(box.pos) > (box.rad + 0.1) ** 2) continue;
      keep(deepest, inBox(box, p, n), box, null);
    }
    for (const car of game.cars) {
      if (car === load?.o || p.distanceToSquared(car.pos) > (0.6 * car.spec.len + 3) ** 2) continue;
      keep(deepest, inCar(car, p, n), null, car);
    }
  }
}

const NONE: readonly ContainerBody[] = [];

function keep(deepest: Contact, depth: number, box: ContainerBody | null, car: Car | null): void {
  if (depth <= deepest.depth) return;
  deepest.depth = depth;
  deepest.n.copy(n);
  deepest.p.copy(p);
  deepest.box = box;
  deepest.car = car;
}

/** Fills `near` with the world's boxes that the rig may touch: high up there are none. */
function boxesAround({ game: { world }, touches: { min, max } }: Crane): number {
  const found = world.boxesIn(min.x - SKIN, min.z - SKIN, max.x + SKIN, max.z + SKIN, near);
  const { boxes } = world;
  let count = 0;
  for (let i = 0; i < found; i++) {
    const k = near[i] * 6;
    if (boxes[k + 1] < max.y + SKIN && boxes[k + 4] > min.y - SKIN) near[count++] = near[i];
  }
  return count;
}

// ---- what comes of it

function stop(C: Crane, c: Contact, h: number): void {
  const { vel } = C;
  const mass = HOOK_MASS + C.loadMass;
  const into = -vel.dot(c.n);
  if (into > 0) {
    if (c.box) shove(C, c, c.box, mass, into);
    else vel.addScaledVector(c.n, into > HARD ? (1 + BOUNCE) * into : into);
    const along = vel.dot(c.n);
    vel
      .addScaledVector(c.n, -along)
      .multiplyScalar(1 - Math.min(1, RUB * h))
      .addScaledVector(c.n, along);
  }
  if (into > HARD) strike(C, c, mass, into);
  else if (c.car && (C.load || into <= 0) && isSlack(C)) press(C, c.car, c.p, mass, mass * WEIGHT * h, 0, h);
  if (c.box && c.n.y > UPWARDS) slipOff(C, c.box, h);
}

const UPWARDS = 0.7;
const beside = new Vector3();

/** What is caught on the edge of a stack, with its middle beyond that, slides off: or no box beside one could be lifted. */
function slipOff({ now }: Crane, { pos, half, R }: ContainerBody, h: number): void {
  for (const i of [0, 2]) {
    beside.fromArray(R.elements, 3 * i);
    const out = beside.dot(arm.subVectors(now.H, pos));
    if (Math.abs(out) > half.getComponent(i)) now.H.addScaledVector(beside, Math.sign(out) * SLIPS * h);
  }
}

const arm = new Vector3();
const turn = new Vector3();

/** Two heavy things share the blow. */
function shove(C: Crane, { n, p }: Contact, box: ContainerBody, mass: number, into: number): void {
  const { containers } = C.game;
  const j = ((1 + BOUNCE) * into) / (1 / mass + box.invM);
  C.vel.addScaledVector(n, j / mass);
  containers?.wake(box);
  containers?._inertia(box);
  box.vel.addScaledVector(n, -j * box.invM);
  arm.subVectors(p, box.pos);
  box.angVel.add(turn.crossVectors(arm, n).multiplyScalar(-j).applyMatrix3(box.Iw));
}

const inward = new Vector3();

function strike(C: Crane, { n, p, box, car }: Contact, mass: number, speed: number): void {
  const { game, load } = C;
  if (game.simTime < C._hitT) return;
  C._hitT = game.simTime + HIT_PAUSE;
  const deep = Math.min(0.35, 0.00022 * Math.sqrt(0.5 * mass * speed * speed));
  const wide = 0.5 + 2 * deep;
  if (load?.kind === 'box') game.containers?.dent(load.o, p, n, deep, wide);
  else if (load) crash(load.o, p, n, speed);
  inward.copy(n).negate();
  if (box) game.containers?.dent(box, p, inward, 0.8 * deep, wide);
  if (car) press(C, car, p, mass, mass * speed, -speed, 1 / 120);
  const heard = load && game.audio.crash(Math.min(30, 1.6 * speed), p);
  if (!heard) game.audio.clank(Math.min(1, speed / 10), p);
}

const LANDS_HARD = 6; // m/s from which tyres burst
const into = new Vector3();

function crash(car: Car, at: Vector3, n: Vector3, speed: number): void {
  const { spec, inv, dmg } = car;
  const { x, y, z } = arm.copy(at).applyMatrix4(inv);
  into.copy(n).transformDirection(inv);
  const deep = Math.min(spec.maxCrush, 0.0016 * speed * speed);
  car.crash(x, clamp(y, spec.y0, spec.y1), z, into.x, into.y, into.z, deep, speed);
  if (n.y < 0.6 || speed < LANDS_HARD) return;
  for (const wheel of dmg.w) if (chance((speed - LANDS_HARD) / 10)) wheel.flat = 1;
}

/** On its roof. `jn`: N s in h seconds; `vn0`: m/s, below 0 while it comes down. */
function press({ game }: Crane, o: Car, p: Vector3, mass: number, jn: number, vn0: number, h: number): void {
  game.containers?._pressCar({ o, a: { mass }, p, jn, vn0 }, h);
}
