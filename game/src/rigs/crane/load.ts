// load.ts: what hangs on the magnet: how it is caught, carried, thrown off and shouted about.

import { Quaternion, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { attitude } from '../../cars/driving/attitude';
import type { Hoist } from '../../cars/parts';
import { clamp } from '../../core/maths';
import type { ContainerBody } from '../containers/body';
import type { Crane } from './crane';
import { faceOf } from './pose';

const HEAVIEST = 45000; // kg
const BOX = { from: -0.1, to: 0.15, x: 0.2, z: 0.1 }; // m: gap over its top, and how far inside its edges
const CAR = { from: -0.15, to: 1.2, x: 0.15, z: 0.6 };
const CLOSES = 4; // m/s at which what is caught comes up to the magnet
const SPIN_KEPT = 0.8; // of the crane's turning, by a car that is let go

interface Held {
  readonly mass: number; // kg
  readonly at: Vector3; // where the magnet holds it, in its own frame
  lift: number; // m still between the two
  readonly Q: Quaternion; // how it hangs
}

export interface HeldBox extends Held {
  readonly kind: 'box';
  readonly o: ContainerBody;
  readonly rel: Quaternion; // from the magnet to the box
}

export interface HeldCar extends Held {
  readonly kind: 'car';
  readonly o: Car;
  readonly dh: number; // rad, its heading from the crane's
  readonly hoist: Hoist;
}

export type CraneLoad = HeldBox | HeldCar;

const face = new Vector3(); // middle of the magnet's lower face
const local = new Vector3();
const turned = new Quaternion();

// ---- catching

/** The first container, or else the first car, whose top lies under the magnet. */
export function grab(C: Crane): void {
  faceOf(C.now, face);
  C.load = grabBox(C) ?? grabCar(C);
  if (!C.load) return;
  C.game.audio.clank(0.8, C.now.magPos);
  C.game.player.addShake(0.05);
}

function grabBox(C: Crane): HeldBox | null {
  const { containers } = C.game;
  if (!containers) return null;
  for (const o of containers.list) {
    const { half, pos, quat, mass } = o;
    if (o.holdBy || mass > HEAVIEST || pos.distanceTo(face) > o.rad + 1) continue;
    local.subVectors(face, pos).applyQuaternion(turned.copy(quat).conjugate());
    const gap = local.y - half.y;
    if (gap < BOX.from || gap > BOX.to) continue;
    if (Math.abs(local.x) > half.x - BOX.x || Math.abs(local.z) > half.z - BOX.z) continue;
    o.holdBy = C;
    containers.wake(o);
    return {
      kind: 'box',
      o,
      mass,
      rel: C.now.magQ.clone().conjugate().multiply(quat),
      at: new Vector3(local.x, half.y, local.z),
      lift: Math.max(0, gap),
      Q: quat.clone(),
    };
  }
  return null;
}

function grabCar(C: Crane): HeldCar | null {
  for (const o of C.game.cars) {
    const { spec, ext, pos, heading } = o;
    if (o.hoist || spec.mass > HEAVIEST) continue;
    local.copy(face).applyMatrix4(o.inv);
    const roof = spec.y1 - o.roofCrush;
    const gap = local.y - roof;
    if (gap < CAR.from || gap > CAR.to || Math.abs(local.x) > spec.wid / 2 - CAR.x) continue;
    if (local.z < CAR.z - ext.b || local.z > ext.f - CAR.z) continue;
    const hoist = { pos: pos.clone(), heading, pitch: 0, roll: 0, vel: new Vector3(), yawRate: 0 };
    o.hoist = hoist;
    o.tumble = null; // or it would be back where it lay when it is let go
    if (o.driver) o.ctl.throttle = 0;
    return {
      kind: 'car',
      o,
      hoist,
      mass: spec.mass,
      dh: heading - C.now.theta,
      at: new Vector3(local.x, roof, local.z),
      lift: Math.max(0, gap),
      Q: new Quaternion(),
    };
  }
  return null;
}

// ---- carrying

/** Somebody has put it elsewhere. */
export function isGone(C: Crane, load: CraneLoad): boolean {
  return load.kind === 'box' ? load.o.holdBy !== C : load.o.hoist !== load.hoist;
}

/** Under the magnet as it is posed now. In a substep of h seconds. */
export function poseLoad(C: Crane, load: CraneLoad, h: number): void {
  load.lift = Math.max(0, load.lift - CLOSES * h);
  faceOf(C.now, face).addScaledVector(C.now.up, -load.lift);
  if (load.kind === 'box') poseBox(C, load);
  else poseCar(C, load, h);
}

function poseBox({ now, vel, om, game }: Crane, { o, rel, at, Q }: HeldBox): void {
  Q.multiplyQuaternions(now.magQ, rel);
  o.quat.copy(Q);
  o.pos.copy(face).sub(local.copy(at).applyQuaternion(Q));
  o.vel.copy(vel);
  o.angVel.set(0, om, 0);
  game.containers?.wake(o);
}

/** It follows in its own next substep: so it is told where the magnet will be by then. */
function poseCar({ now, vel, om }: Crane, { o, hoist, dh, at, Q }: HeldCar, h: number): void {
  const { up, theta } = now;
  const { tilt } = o.spec;
  const heading = theta + dh;
  const [s, c] = [Math.sin(heading), Math.cos(heading)];
  hoist.heading = heading + om * h;
  hoist.pitch = clamp(Math.asin(clamp(-(up.x * s + up.z * c), -1, 1)), -tilt, tilt);
  hoist.roll = clamp(Math.asin(clamp(up.x * c - up.z * s, -1, 1)), -tilt, tilt);
  hoist.vel.copy(vel);
  hoist.yawRate = om;
  attitude(hoist, Q);
  hoist.pos.copy(face).sub(local.copy(at).applyQuaternion(Q)).addScaledVector(vel, h);
}

// ---- letting go

/** It flies on with the hook's speed, and goes on turning with the crane. */
export function letGo(C: Crane): void {
  const { load, vel, om, game } = C;
  C.load = null;
  if (!load || isGone(C, load)) return;
  if (load.kind === 'box') {
    load.o.holdBy = null;
    game.containers?.wake(load.o);
    return;
  }
  const { o } = load;
  o.hoist = null;
  o.vy = vel.y;
  o.setVel(vel.x, vel.z);
  o.spinV = SPIN_KEPT * om;
}

// ---- who stands below

const WARNS = { every: 0.3, over: 2.2, speed: 0.8 }; // s, m over the ground, m/s

/** Nobody minds a load that hangs still close to the ground. */
export function warn(C: Crane, h: number): void {
  const { load, vel, game } = C;
  C._warnT -= h;
  if (!load || C._warnT > 0) return;
  C._warnT = WARNS.every;
  const { pos } = load.o;
  const speed = vel.length();
  const high = pos.y - game.world.groundAt(pos.x, pos.z, pos.y) > WARNS.over;
  if (!high && speed <= WARNS.speed) return;
  const wide = (load.kind === 'box' ? load.o.half.x : load.o.spec.len / 2) + 2.5;
  for (const { brain } of game.creatures) {
    if (brain?.onOverhead) brain.onOverhead(pos, wide + 0.8 * speed, false);
    else brain?.onDanger(pos, wide, 2);
  }
}
