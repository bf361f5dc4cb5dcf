// carry.ts: everybody in a car comes along, once a physics substep, right after it has moved. Their bodies keep speeds that
// are relative to it.

import { Matrix4, Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import type { CabinFloor } from '../../body/ragdoll/ragdoll';
import { wrapPi } from '../../core/maths';
import type { Car } from '../car';
import { moveAlong, ride, wakesSleepers } from './along';
import { climbOut } from './climbing';
import { eyeRides } from './eye';
import { isOpen } from './gaps';
import { dropRider, slump, unboard, unseat } from './lists';
import { isOutside, keepAboard, pullAlong } from './lying';
import { isAbout } from './player';
import type { Rider } from './records';
import { holdInSeat, keepSeated } from './seated';
import { isUnderWay } from './under-way';
import { Upholstery } from './upholstery';

const AFTER_FALL = 120; // substeps in which the car leaves a body alone that fell out of it

const before = new Matrix4(); // into its frame at the start of the substep
const l = new Vector3();

export function carry(car: Car, h: number): void {
  const { riders, aboard, cabinP } = car;
  if (riders.length === 0 && aboard.length === 0 && !cabinP) return;
  beginRide(car, wrapPi(car.heading - car.prevHeading));
  for (let k = riders.length - 1; k >= 0; k--) carrySeated(car, k, h);
  for (let k = aboard.length - 1; k >= 0; k--) carryCabin(car, k, h);
}

/** To where it was put. */
export function takeAlong(car: Car, turn: number): void {
  beginRide(car, turn);
  for (const rider of car.riders) {
    jump(rider.c);
    follow(car, rider);
  }
  for (const c of car.aboard) jump(c);
}

function jump(c: Human): void {
  moveAlong(c);
  c.rag.x0.set(c.rag.x); // it isn't drawn on its way
}

/** Writes `ride`. `_m0` still says where the car was; it has turned by `turn` rad. */
export function beginRide(car: Car, turn: number): void {
  before.copy(car._m0).invert();
  ride.step.multiplyMatrices(car.mat, before);
  ride.turn = turn;
  ride.still = car._m0.equals(car.mat);
  ride.wakes = wakesSleepers(car);
  if (car.cabinP) takePlayer(car);
}

function takePlayer(car: Car): void {
  const { player } = car.game;
  if (!isAbout(car, player, before)) {
    car.cabinP = false;
    return;
  }
  const { position } = player;
  const { y } = position;
  position.applyMatrix4(ride.step);
  eyeRides(ride.step, ride.turn);
  player.yaw += ride.turn;
  // What follows feet and view softly must not lag behind the bus
  player._feetY += position.y - y;
  if (player._eyeY !== null) player._eyeY += position.y - y;
  if (player.camYaw !== null) player.camYaw += ride.turn;
  if (player._lastYaw !== null) player._lastYaw += ride.turn;
}

export const isThere = ({ game }: Car, c: Human): boolean => game.creatures.includes(c);

// ---- in seats

function carrySeated(car: Car, k: number, h: number): void {
  const rider = car.riders[k];
  const { c } = rider;
  if (!isThere(car, c)) {
    dropRider(car, k, null);
    return;
  }
  if (hasLeft(car, c)) {
    fallOut(car, k);
    return;
  }
  if (rider.want && goes(car, rider) && car.riders[k] !== rider) return;
  if (isPulledOff(car, rider)) {
    unseat(car, k);
    return;
  }
  moveAlong(c);
  c.rag.frozen = isCalm(car, c);
  c.rag.cabinFloor = isSlumped(rider) ? rider.lies : null;
  if (!c.rag.frozen && !c.rag.sleeping) keepSeated(car, rider, h);
  follow(car, rider);
  if (c.rag.frozen || c.rag.sleeping) return;
  holdInSeat(car, rider);
}

/** The seat as the body knows it. */
function follow(car: Car, { c: { loco }, sl, ws }: Rider): void {
  if (loco.seatGroundY !== null) loco.seatGroundY = loco.root.y;
  car.seatWorld(sl, ws);
}

/** Blown out of it, or dragged. */
function hasLeft({ spec }: Car, c: Human): boolean {
  rootOf(c, l).applyMatrix4(before);
  return (
    Math.abs(l.x) > spec.wid / 2 + 0.35 ||
    Math.abs(l.z) > spec.len / 2 + 0.35 ||
    l.y > spec.y1 + 0.5 ||
    l.y < -0.6
  );
}

function fallOut(car: Car, k: number): void {
  const { c } = car.riders[k];
  dropRider(car, k, null);
  ride.keepSpeed(c.rag);
  c.rag.noCar = car;
  c.rag.noCarN = AFTER_FALL;
  slump(c);
}

/** Asks once more, now that the door is open. */
function goes(car: Car, rider: Rider): boolean {
  const { c, sl, want } = rider;
  if (!want || !c.alive || c.state !== 'sitchair' || isUnderWay(car) || !hasWayOut(car)) return false;
  const door = car._exitDoor(sl);
  if (!door || !isOpen(car, door)) return false;
  rider.want = null;
  c.setState(want);
  return true;
}

function hasWayOut(car: Car): boolean {
  for (const st of car.doorSt) if (isOpen(car, st)) return true;
  return false;
}

const TUGGED = 0.6; // m

export function isPulledOff({ game, mat }: Car, { c, sl }: Rider): boolean {
  if (c.extractPull) return true;
  const grab = c.grabbed ? game.drag?.grab : null;
  if (!grab || grab.h !== c) return false;
  return (
    l
      .set(sl.x, sl.y + 0.3, sl.z)
      .applyMatrix4(mat)
      .distanceTo(game.drag.target) > TUGGED
  );
}

const SLUMPED: ReadonlySet<HumanState> = new Set(['fallen', 'unconscious', 'dead']);

const isSlumped = ({ c, swing }: Rider): boolean => SLUMPED.has(c.state) && !swing && c.loco.mode === 'hold';

const QUIET = 2; // s
const SETTLES = 1.5; // s until the hands are where they belong
const FAR = 35; // m
const RUSHES = { v: 12, far: 15 }; // m/s and m: nobody sees more of who drives past

/** Far away, and nothing happens to it: the car moves it as one piece. */
export function isCalm({ game, crashT, tumble, burn, pos, speed }: Car, c: Human): boolean {
  const far = Math.abs(speed) > RUSHES.v ? RUSHES.far : FAR;
  return (
    c.state === 'sitchair' &&
    c.stateT > SETTLES &&
    c.alive &&
    !c._ex &&
    !tumble &&
    !burn &&
    game.simTime - crashT > QUIET &&
    c.time - c.lastHitT > QUIET &&
    c.burning === 0 &&
    game.camera.position.distanceToSquared(pos) > far * far
  );
}

// ---- on foot, or lying

const TRIES_EVERY = 1.5; // s

function carryCabin(car: Car, k: number, h: number): void {
  const c = car.aboard[k];
  if (!isThere(car, c) || c.inCab !== car) {
    unboard(car, k);
    return;
  }
  if (isOutside(car, c, before)) {
    unboard(car, k);
    ride.keepSpeed(c.rag);
    return;
  }
  moveAlong(c);
  c.rag.cabinFloor = liesOn(car, c);
  if (c.extractPull) pullAlong(c, c.extractPull);
  if (car.spec.car && climbsByItself(c, h) && climbOut(car, c, k)) return;
  if (!c.rag.sleeping) keepAboard(car, c, h);
}

/** Who is pulled out comes over the seats, not round them. */
function liesOn(car: Car, c: Human): CabinFloor {
  if (car.spec.bus || c.extractPull) return car;
  car._padding ??= Upholstery.ofCabin(car);
  return car._padding;
}

/** True each time that it tries. */
function climbsByItself(c: Human, h: number): boolean {
  const able = !c.grabbed && !c.extractPull && !c._ex && c.alive && c.phys.conscious > 0.5;
  c._cabT = able && c.state !== 'unconscious' ? (c._cabT ?? 0) + h : 0;
  if (c._cabT <= TRIES_EVERY) return false;
  c._cabT = 0;
  return true;
}
