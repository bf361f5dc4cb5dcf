// chairs.ts: people who sit: on chairs that they walk to, in vehicles, and on the floor with their back to a wall.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Seat } from '../../world/course';
import type { Human } from '../human/human';
import { isFree, isOn } from '../human/on-seat';
import { bodyForGait } from '../human/size';
import type { Brain } from './brain';
import { turnedTo } from './hurt';
import { lookAt, watchThreat } from './looking';
import { facesWay, turnAtEase } from './steering';
import { inFlames } from './voice';

const spot = new Vector3();
const aisle = new Vector3();

// ---- taking a seat

const NEAR = 9; // m
const CHAIR = 0.45; // m, of a seat over its floor

/** Now and then, and more often when tired, a person at peace sits down. */
export function wantSit(b: Brain, pos: Vector3, vmax: number): boolean {
  const { h } = b;
  const { seats } = h.world;
  if (!seats.length || b.wary > 0 || b.fear > 0.12 || h.pinned || vmax < 0.3) return false;
  if (!chance(isTired(b) ? 0.85 : 0.3)) return false;
  const seat = nearestFree(h, seats, pos);
  if (!seat) return false;
  seat.by = h;
  b.seat = seat;
  b.seatT = 0;
  h.setState('tochair');
  return true;
}

function isTired({ h, stamina }: Brain): boolean {
  const { limp } = h.loco;
  return h.phys.vf < 0.85 || stamina < 0.5 || limp[0] > 0.2 || limp[1] > 0.2 || h.phys.perceivedPain > 0.5;
}

function nearestFree(h: Human, seats: readonly Seat[], pos: Vector3): Seat | null {
  let nearest: Seat | null = null;
  let best = NEAR;
  for (const seat of seats) {
    const d = flat(seat.x - pos.x, seat.z - pos.z);
    if (d >= best || Math.abs(seat.y - CHAIR - pos.y) >= 0.4 || !isFree(h, seat)) continue;
    best = d;
    nearest = seat;
  }
  return nearest;
}

// ---- walking there

const PATIENCE = 25; // s
const ARRIVED = 0.2; // m
const PAST = 0.08; // m up the aisle from the way into a row: farther on, the next row's backs are before it
const SHORT = 0.2; // m down the aisle: those backs push who goes in so far
const BACKS_IN = 0.9; // m: a foot that turned nearer to a chair would be caught between its legs

export function toChair(b: Brain, dt: number, pos: Vector3): boolean {
  const { h, seat } = b;
  if (!seat || seat.by !== h) {
    h.setState('calm');
    return false;
  }
  b.seatT += dt;
  if (b.seatT > PATIENCE || seat.player) {
    if (!seat.player) b.idle = 2;
    release(b, seat);
    return false;
  }
  const d = flat(seat.x - pos.x, seat.z - pos.z);
  if (seat.stand && d < (seat.snap ?? 0.35)) {
    takePost(b, seat);
    return true;
  }
  if (d < (seat.snap ?? 0) || (seat.snapLate && b.seatT > 5 && d < 1.2)) {
    h.sitAt(seat, b.sitFor || 60);
    return true;
  }
  if (walksToSeat(b, dt, seat, pos)) return false;
  h.face = Math.atan2(seat.fx, seat.fz);
  if (!turnedTo(b, h.face, 0.25)) return false;
  h.loco.startSitChair(bodyForGait(h), seat, pos.y, 1 / (0.55 + 0.45 * Math.min(1, h.phys.motor)));
  b.sitFor = uniform(20, 100);
  h.setState('sitchair');
  return true;
}

function release(b: Brain, seat: Seat): void {
  seat.by = null;
  b.seat = null;
  b.h.setState('calm');
}

/** A place to stand at, once all pilots' seats are taken. */
function takePost(b: Brain, post: Seat): void {
  release(b, post);
  b.hasDest = false;
  b.h.stayPut = true;
  b.h.face = Math.atan2(post.fx, post.fz);
}

/** False once it stands right before the seat. */
function walksToSeat(b: Brain, dt: number, seat: Seat, pos: Vector3): boolean {
  const { x, z, fx, fz, ex, ez, via } = seat;
  if (ex === undefined && ez === undefined) spot.set(x + 0.36 * fx, 0, z + 0.36 * fz);
  else spot.set(x + (ex ?? 0), 0, z + (ez ?? 0)); // at a desk from the side
  const ahead = (pos.x - spot.x) * fx + (pos.z - spot.z) * fz;
  const upAisle = !!via && (ahead > PAST || ahead < -SHORT);
  const target = upAisle ? aisle.set(via.x, 0, via.z) : spot;
  const d = flat(target.x - pos.x, target.z - pos.z);
  if (d <= ARRIVED && !upAisle) return false;
  const backsIn = d < BACKS_IN && !upAisle;
  if (d < BACKS_IN || facesWay(b, dt, pos, target)) {
    const near = upAisle ? PAST / 2 : ARRIVED;
    b._steer(target, Math.min(S.body.walkSpeed * b.speedMul, 0.35 + (backsIn ? 0.4 : 1) * d), near);
  }
  if (backsIn) {
    b.h.face = turnAtEase(b.h.loco.heading, Math.atan2(fx, fz), dt);
    b.h.faceLock = true;
  }
  lookAt(b, x, 0.5, z);
  return true;
}

// ---- sitting

export function sitchair(b: Brain, dt: number): void {
  const { h, seat } = b;
  const { loco } = h;
  if (h.grabbed || !seat || isOff(h, seat)) {
    h.setState('fallen');
    return;
  }
  b.seatT += dt;
  if (b.knowsThreat && b.fear > 0.15) watchThreat(b, 1.3);
  else b._idleGaze(dt, loco.root);
  if (loco.mode === 'seq') return;
  // Standing up would look like an attack.
  if (b._aimed(10) && b._canSurrender('calm')) {
    loco.armMode[0] = loco.armMode[1] = 'surrender';
    watchThreat(b, 1.55);
    b.fear = Math.min(b.fear, 0.3);
    return;
  }
  const scared = wantsAway(b, seat);
  if (!canRise(h) || !(scared || hasSatEnough(b))) return;
  h.setState('getup');
  b.lag = 0;
  b.idle = uniform(1.5, 4.5);
}

/** Pushed off the seat, or no longer in a sitting pose. */
function isOff(h: Human, seat: Seat): boolean {
  const { mode } = h.loco;
  if (mode !== 'sit') return mode !== 'seq';
  if (h._belt || (h._rocketHold ?? 0) > h.time) return false;
  return !isOn(h, seat);
}

export const canRise = ({ phys, caps }: Human): boolean =>
  phys.conscious > 0.7 && caps.legSup[0] > 0.5 && caps.legSup[1] > 0.5;

function hasSatEnough({ h, seatT, sitFor, fear }: Brain): boolean {
  const hurt = h.phys.vf < 0.75 || h.phys.perceivedPain > 1.2;
  return fear < 0.1 && seatT > sitFor * (hurt ? 2.5 : 1);
}

function wantsAway(b: Brain, seat: Seat): boolean {
  const { h } = b;
  const hit = h.time - h.lastHitT;
  let scared = b.fear > 0.35 || hit < 0.5;
  if (b.knowsThreat && b.seesThreat && b.threatDist < 6 && b.fear > 0.2) scared = true;
  if (h.ride) scared = leavesVehicle(b, h.ride.car, scared, hit < 0.5);
  if (inFlames(h)) return true; // from every seat: no belt and no duty hold it there
  if (seat.belt || h._belt) {
    braceForCrash(b, hit);
    return false;
  }
  return scared && !h.duty;
}

/** Shots elsewhere frighten a passenger, who stays; only a bus with the threat beside it is left. */
function leavesVehicle(b: Brain, car: Car, scared: boolean, hit: boolean): boolean {
  if (vehicleInDanger(car)) {
    b.fear = Math.max(b.fear, 0.8);
    b.danger.copy(car.pos);
    b.dangerT = Math.max(b.dangerT, 5);
    return !car.spec.bus; // its passengers rise one by one (cars/escape/bus.ts)
  }
  return hit || (scared && !!car.spec.bus && b.threatDist < 8 && b.fear > 0.35);
}

export function vehicleInDanger({ burn, batt, fuel, flameHeat }: Car): boolean {
  return !!burn || !!batt?.run || (batt?.fuse ?? 0) > 0 || (fuel?.heat ?? 0) > 1 || flameHeat > 5;
}

function braceForCrash(b: Brain, sinceHit: number): void {
  const { loco, duty } = b.h;
  b.seatBrace = !duty && (b.fear > 0.55 || sinceHit < 1.5 || (b.seatBrace && b.fear > 0.3));
  if (!b.seatBrace) return;
  loco.armMode[0] = loco.armMode[1] = 'brace';
  loco.lookActive = false;
}

// ---- against a wall

export function sitwall(b: Brain, dt: number): void {
  const { h } = b;
  const { mode, root } = h.loco;
  if (h.grabbed || (mode !== 'sit' && mode !== 'seq')) {
    h.setState('fallen');
    return;
  }
  watchThreat(b, 1.3);
  if (!b.knowsThreat || mode !== 'sit' || h.stateT <= 6 || !chance(0.3 * dt)) return;
  const { phys, caps } = h;
  const able = phys.vf > 0.7 && phys.conscious > 0.8 && Math.max(caps.legSup[0], caps.legSup[1]) > 0.6;
  if (!able || flat(b.threat.x - root.x, b.threat.z - root.z) >= 4) return;
  h.setState('getup');
  b.lag = 0;
}
