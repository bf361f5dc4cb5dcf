// riding.ts: a motorbike moves on by one physics substep: it steers and leans like a bicycle, and lies down when its tyres
// are asked for more than they hold.

import { G, pull } from '../../core/gravity';
import { clamp, flat } from '../../core/maths';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import { reachOf } from '../../fx/fuel/trails';
import type { World } from '../../world/world';
import { hang } from '../driving/carried';
import { slip } from '../driving/edges';
import { footing } from '../driving/footing';
import { parkIfStill, staysParked } from '../driving/parked';
import { loseAir } from '../driving/step';
import { beginStep, coolDown } from '../driving/step-parts';
import { findGround, stayInWorld } from '../driving/suspension';
import { fuelPower } from '../fire/tank';
import { immerse } from '../water/immersion';
import type { Moto } from './moto';
import { remember } from './pose';

const FRONT = 0; // wheels
const REAR = 2;

const BRAKE = 9; // m/s2, of both brakes together
const TYRES = 1.1; // x gravity that they push or brake with, at most
const UNRIDDEN = 6; // m/s2, of a bike with nobody on it

const ASKS = 0.85; // of the grip, with full lock
const LEAST_GRAVITY = 0.05; // x, or no tyre would hold
const LOCKED = 0.5; // x the grip, of a front wheel that brakes in a lean
const LEANS = 0.35; // rad
const ON_FUEL = 0.45; // x the grip, of each wheel

const TOO_MUCH = 1.15; // x the grip
const STAYS_UP = 7; // m/s below which no slip throws it
const SLIPS = 0.4; // s until it lies

const MOST_LEAN = 0.9; // rad
const FEET_DOWN = 1.5; // m/s below which the rider's feet hold it up
export const ON_STAND = 0.17; // rad

const SCRAPES = 6.5; // m/s2, metal on the road
const LIES = 1.36; // rad
const SPARKS = 3; // m/s
const SIDE_FRICTION = 8.5; // m/s2, of upright tyres

const HANGS = 0.4; // m that the ground under one wheel may lie lower: past that it carries nothing
const TIPS = 2; // m/s downwards, at most
const RUNS_OVER = 4; // m/s from which it flies off before it could tip
const TIPS_BY = 2; // rad/s
const STEEPEST = 0.8; // rad
const SLIPS_OFF = 1.5; // m/s
const BALANCES = 0.15; // m
const RUBS = 10; // m/s2 that its frame loses as it scrapes along,
const STICKS = 0.05; // and at most so much of its speed in a substep
const LANDS_HARD = 6; // m/s
const PUSHES_OFF = 0.57; // m/s that its springs give it, as a car's do, when it weighs nothing
const DROWNS = 0.3; // m under water

export function ride(m: Moto, h: number): void {
  remember(m);
  if (m.hoist) {
    hang(m, m.hoist, h);
    return;
  }
  if (staysParked(m)) {
    m._carry(h);
    m._fuelStep(h);
    m._thrownStep(h);
    return;
  }
  beginStep(m);
  loseAir(m, h);
  if (m.down) slide(m, h);
  else drive(m, h);
  move(m, h);
  coolDown(m, h);
  const { world } = m.game;
  const { y } = m.pos;
  m._walls(world);
  const lies = m.pos.y > y && !world.hills; // on its frame
  if (lies) slideOff(m, h);
  standOn(m, h, world, lies);
  m._water(h, world);
  if (!m.down && isRidden(m) && m._over > SLIPS) m._crashDown(0.45 * Math.abs(m.speed));
  m._syncMover();
  m._carry(h);
  m._fuelStep(h);
  m._thrownStep(h);
  parkIfStill(m, h);
}

/** By the player, by somebody in the traffic, or from afar. */
export const isRidden = ({ driver, npcDrive }: Moto): boolean => driver !== null || npcDrive;

const towardsZero = (v: number, by: number): number => Math.sign(v) * Math.max(0, Math.abs(v) - by);

// ---- upright

function drive(m: Moto, h: number): void {
  const g = G * Math.max(LEAST_GRAVITY, S.debug.gravity);
  push(m, h, g);
  const turn = steer(m, h, g);
  m.yawRate = turn + m.spinV;
  m.heading += m.yawRate * h;
  m.spinV *= Math.exp(-3 * h);
  lean(m, h, Math.atan((m.speed * turn) / g));
}

function push(m: Moto, h: number, g: number): void {
  const { ctl, dmg } = m;
  const before = m.speed;
  let v = before + engine(m) * h;
  if (ctl.brake) v = towardsZero(v, BRAKE * h);
  v = clamp(v, before - TYRES * g * h, before + TYRES * g * h);
  m.acc = (v - before) / h;
  let drag = 0.3 + 0.0024 * v * v + 1.5 * (dmg.w[FRONT].flat + dmg.w[REAR].flat);
  if (ctl.throttle === 0) drag += 0.5;
  if (!isRidden(m)) drag += UNRIDDEN;
  m.speed = towardsZero(v, drag * h);
}

/** m/s2 by the throttle; backwards it brakes first. */
function engine(m: Moto): number {
  const { ctl, speed, spec, dmg, driver } = m;
  if (!isRidden(m) || ctl.throttle === 0) return 0;
  const E = dmg.engine * fuelPower(m);
  if (ctl.throttle > 0) {
    if (speed < -0.3) return spec.brake;
    const k = driver ? S.debug.carSpeed : 1;
    const most = spec.vmax * (0.55 + 0.45 * E) * k;
    return E > 0 ? spec.accel * (0.35 + 0.65 * E) * k * Math.max(0, 1 - speed / most) : 0;
  }
  if (speed > 0.3) return -spec.brake;
  return E > 0 ? -spec.rev * Math.max(0, 1 + speed / 3) : 0;
}

/** rad/s that the front wheel turns it by, as far as the tyres hold. Counts how long they don't. */
function steer(m: Moto, h: number, g: number): number {
  const { spec, speed, ctl, dmg } = m;
  const v = Math.max(1, Math.abs(speed));
  // Sideways pull v^2 tan(angle) / wb = its share of the grip
  const grips = Math.atan((ASKS * spec.latG * g * spec.wb) / (v * v));
  const lock = Math.min(spec.maxSteer / (1 + 0.12 * Math.abs(speed)), grips);
  m.steer += (ctl.steer * lock - m.steer) * Math.min(1, 5 * h);
  const pulls = 0.02 * (dmg.w[FRONT].flat - dmg.w[REAR].flat);
  const turn = (speed * Math.tan(m.steer + pulls)) / spec.wb;
  const most = ((spec.latG * g) / v) * m._gripK();
  const slips = Math.abs(turn) > TOO_MUCH * most && Math.abs(speed) > STAYS_UP;
  m._over = Math.max(0, m._over + (slips ? h : -2 * h));
  return clamp(turn, -most, most);
}

/** 0..1, what is left of its grip. */
export function gripK(m: Moto): number {
  const { dmg, ctl, roll } = m;
  let k = 1 - 0.25 * (dmg.w[FRONT].flat + dmg.w[REAR].flat);
  if (ctl.brake && Math.abs(roll) > LEANS) k *= LOCKED;
  if (isOnFuel(m, FRONT)) k *= ON_FUEL;
  if (isOnFuel(m, REAR)) k *= ON_FUEL;
  return k;
}

function isOnFuel({ game, pos, heading, spec }: Moto, wheel: number): boolean {
  const list = game.fuel?.list;
  if (!list || list.length === 0) return false;
  const z = spec.W[wheel][1];
  const x = pos.x + Math.sin(heading) * z;
  const y = pos.z + Math.cos(heading) * z;
  for (const spot of list) if (flat(spot.x - x, spot.z - y) < reachOf(spot)) return true;
  return false;
}

/** `balance`: the angle at which nothing pulls the rider to a side. */
function lean(m: Moto, h: number, balance: number): void {
  const v = Math.abs(m.speed);
  let to = balance * Math.min(1, v / FEET_DOWN);
  if (!isRidden(m) && v < 0.3) to = ON_STAND;
  m.roll += (clamp(to, -MOST_LEAN, MOST_LEAN) - m.roll) * Math.min(1, 6 * h);
}

// ---- on its side

function slide(m: Moto, h: number): void {
  const v = Math.hypot(m.speed, m.slide.x, m.slide.y);
  const keeps = v > 0 ? Math.max(0, v - SCRAPES * h) / v : 0;
  m.speed *= keeps;
  m.slide.multiplyScalar(keeps);
  m.acc = 0;
  m.steer *= Math.exp(-4 * h);
  m.yawRate = m.spinV;
  m.heading += m.spinV * h;
  m.spinV *= Math.exp(-2.5 * h);
  m.roll += (m.downSide * LIES - m.roll) * Math.min(1, 7 * h);
  if (v > SPARKS && chance(4 * v * h)) m._sparks();
}

// ---- over the ground

function move(m: Moto, h: number): void {
  const { pos, heading, slide } = m;
  pos.x += (Math.sin(heading) * m.speed + slide.x) * h;
  pos.z += (Math.cos(heading) * m.speed + slide.y) * h;
  if (m.down) return;
  const v = flat(slide.x, slide.y);
  if (v > 0) slide.multiplyScalar(Math.max(0, v - SIDE_FRICTION * h) / v);
}

function standOn(m: Moto, h: number, world: World, lies: boolean): void {
  const { sp, spec } = m;
  findGround(m, world, FRONT);
  findGround(m, world, REAR);
  const front = sp[FRONT].g;
  const rear = sp[REAR].g;
  const high = Math.max(front, rear);
  const hangs = !lies && front !== rear && isOver(m, world, front < rear ? spec.zf : spec.zr, high);
  m.pitchV = 0; // edges under it turn it at once
  const slow = Math.abs(m.speed) < RUNS_OVER && m.vy > -TIPS;
  if (hangs && slow && !m.down && isOver(m, world, 0, high)) {
    tipOver(m, h, high, front > rear ? spec.zf : spec.zr);
    return;
  }
  settle(m, h, lies ? Math.min(front, rear) : hangs ? high : (front + rear) / 2);
  stayInWorld(m, world);
  const slope = hangs || m.down ? 0 : Math.atan2(front - rear, spec.wb);
  m.pitch += (slope - m.pitch) * Math.min(1, 10 * h);
}

/** It stays only on what is right under its middle. */
function slideOff(m: Moto, h: number): void {
  const { x, z } = footing;
  const away = flat(x, z);
  if (away > BALANCES) slip(m, -x / away, -z / away, h);
  const keeps = 1 - Math.min(STICKS, (RUBS * h) / flat(m.speed, m.slide.length()));
  m.speed *= keeps;
  m.slide.multiplyScalar(keeps);
}

/** Whether the ground `z` m ahead of its middle lies more than a step under `high`: nothing there carries it. */
function isOver({ pos, heading }: Moto, world: World, z: number, high: number): boolean {
  const x = pos.x + z * Math.sin(heading);
  return world.groundAt(x, pos.z + z * Math.cos(heading), pos.y + HANGS) < high - HANGS;
}

function settle(m: Moto, h: number, ground: number): void {
  const { pos } = m;
  if (pos.y <= ground + 0.02 && m.vy <= 0) {
    land(m, ground);
    if (m.vy === 0) return;
  }
  m.vy -= pull() * h;
  pos.y += m.vy * h;
  if (pos.y <= ground) land(m, ground);
}

/** Its middle is past an edge: it tips about the wheel at `z` that still stands, and slips off. */
function tipOver(m: Moto, h: number, ground: number, z: number): void {
  const { pos, heading } = m;
  const way = -Math.sign(z);
  m.pitch = clamp(m.pitch - way * TIPS_BY * h, -STEEPEST, STEEPEST);
  pos.y = ground - z * Math.tan(m.pitch);
  m.vy = -Math.abs(z) * TIPS_BY; // as it will fall on
  pos.x += way * SLIPS_OFF * h * Math.sin(heading);
  pos.z += way * SLIPS_OFF * h * Math.cos(heading);
}

function land(m: Moto, ground: number): void {
  const v = -m.vy;
  m.pos.y = ground;
  m.vy = pull() > 0 ? 0 : PUSHES_OFF;
  const burst = m.fuel?.done === true; // its tank has thrown it up
  if (v > (burst ? TIPS : LANDS_HARD) && !m.down) m._crashDown(0.7 * v);
}

/** It sinks, and its engine is done for. */
export function sink(m: Moto, world: World): void {
  const { pos } = m;
  const over = world.inHole(pos.x, pos.z);
  immerse(m, world, over);
  if (over && pos.y < world.pool.water - DROWNS) m.dmg.engine = 0;
}
