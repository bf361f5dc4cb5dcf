// steering.ts: how a person walks to a point: along the grid's way, round what the grid doesn't know, and past others.

import { Vector3 } from 'three';
import { clamp, flat, setXYZ, wrapPi } from '../../core/maths';
import { either, uniform } from '../../core/random';
import { floorAt } from '../../world/floor';
import type { NavPlan } from '../../world/nav';
import type { Creature } from '../creature/creature';
import { mayBeNear } from '../creature/whereabouts';
import type { Human } from '../human/human';
import { isPerson } from '../human/person';
import { isLiveZombie, staysPut } from '../human/states';
import type { Brain } from './brain';
import { backAlongCar, carDetour } from './car-detour';
import { cornerSpeed } from './cornering';
import { hasEdges, keepFromEdge, needsSteps, offFloor, stairSpeed, stepsLead } from './edges';
import { inDoorway, KNEES, obstacleRay } from './obstacles';
import { isOnCar, wayOffRoof } from './off-roof';

const goal = new Vector3();
const round = new Vector3();
const way = new Vector3(); // the direction of this frame
const normal = new Vector3(); // of the last obstacle

export function steer(b: Brain, dest: Vector3, speed: number, arrive: number): boolean {
  const { h } = b;
  const pos = h.loco.root;
  if (staysPut(h) && h.state !== 'slump') {
    h.want.set(0, 0, 0);
    return true;
  }
  const dist = flat(dest.x - pos.x, dest.z - pos.z);
  if (dist < arrive) {
    b.stuckN = 0;
    return true;
  }
  if (isStuck(b, dest, dist) && givesUp(b, dest)) {
    h.want.set(0, 0, 0);
    return false;
  }
  const high = offFloor(h.world, pos);
  const straight = high && stepsLead(h.world, pos, dest.x, dest.z);
  const next = head(b, pos, dest, straight);
  // Who stands higher would feel for obstacles inside the ground.
  if (!straight && pos.y < floorAt(h.world, pos.x, pos.z) + KNEES) {
    if (!isWayFree(b, pos, dist)) slideAlongWall(b, pos);
  }
  // Who has come no farther pushes past: somebody cowers in the only aisle.
  if (!h.zombie && b.stuckN === 0) passOthers(b, pos);
  // People ease in and slow down for bends; the turned run into their victim.
  way.normalize();
  const most = high ? Math.min(speed, surefooted(h, pos)) : speed;
  const pace = isLiveZombie(h) ? most : Math.min(most, 0.6 + 1.5 * dist, cornerSpeed(h, pos, next));
  setXYZ(h.want, way.x * pace, 0, way.z * pace);
  if (heedsEdges(h, pos)) keepFromEdge(h, pos);
  return false;
}

const CLAMBERS = 1.4; // m/s over a car: a runner would shrink from the drop before he sees the bonnet in front of it

/** m/s at which one may go on up there. */
const surefooted = (h: Human, pos: Vector3): number =>
  isOnCar(h, pos) ? CLAMBERS : stairSpeed(h.world, pos, way.x, way.z);

/** Who burns doesn't. On a pier the turned go into the water after their victim. */
const heedsEdges = (h: Human, pos: Vector3): boolean =>
  h.state !== 'burning' && (hasEdges(h.world, pos) || (h.world.inHole(pos.x, pos.z) && !isLiveZombie(h)));

export function obstacle({ h }: Brain, px: number, pz: number, dx: number, dz: number, maxT: number): number {
  return obstacleRay(h.game, px, pz, dx, dz, maxT, normal);
}

// ---- setting off

const SIDEWAYS = 0.35; // rad
const TURNS = 2.6; // rad/s
const SETS_OFF = 0.2; // m/s

/** Who is in no hurry turns round, feet and all, before the first step. */
export function facesWay({ h }: Brain, dt: number, pos: Vector3, dest: Vector3): boolean {
  const { heading, vel, feet } = h.loco;
  if (staysPut(h) || flat(vel.x, vel.z) > SETS_OFF) return true;
  const next = h.game.nav.waypoint(h, pos, dest, goal);
  const off = wrapPi(Math.atan2(next.x - pos.x, next.z - pos.z) - heading);
  if (Math.abs(off) < SIDEWAYS) return !feet[0].swing && !feet[1].swing;
  h.face = turnAtEase(heading, heading + off, dt);
  return false;
}

/** rad, the next heading of somebody in no hurry. */
export function turnAtEase(heading: number, to: number, dt: number): number {
  return heading + clamp(wrapPi(to - heading), -TURNS * dt, TURNS * dt);
}

// ---- stuck

const PROGRESS = 0.3; // m
const PATIENCE = 2.5; // s without any
const PAUSE = 0.5; // s of standing, after which it begins anew
const DETOUR = 1.2; // s
const ASIDE = 1.2; // rad, off the way
const STROLL = 1; // m/s, at least

/** The way round walls to a destination, when the person has one. */
function wayTo({ _nav: plan }: Human, dest: Vector3): NavPlan | null {
  return plan?.pts && flat(plan.dx - dest.x, plan.dz - dest.z) < 1 ? plan : null;
}

/** m from `pos` along the points x, z, x, z ... from the i-th on. */
export function wayLength(pts: readonly number[], pos: { x: number; z: number }, i = 0): number {
  let length = 0;
  let { x, z } = pos;
  for (let o = 2 * i; o < pts.length; o += 2) {
    length += flat(pts[o] - x, pts[o + 1] - z);
    x = pts[o];
    z = pts[o + 1];
  }
  return length;
}

/** True once for each time that the person has come no nearer for a while. */
function isStuck(b: Brain, dest: Vector3, straight: number): boolean {
  const now = b.h.time;
  const plan = wayTo(b.h, dest);
  // Round a wall one comes nearer without the straight line growing shorter.
  const dist = plan?.pts ? wayLength(plan.pts, b.h.loco.root, plan.i) : straight;
  b._stk ??= { x: 1e9, z: 1e9, best: 1e9, planned: false, t: now, asked: now };
  const watch = b._stk;
  const setsOff = now - watch.asked > PAUSE; // who has stood still wasn't stuck
  watch.asked = now;
  if (setsOff || flat(watch.x - dest.x, watch.z - dest.z) > 1) {
    watch.x = dest.x;
    watch.z = dest.z;
    watch.best = dist;
    watch.planned = !!plan;
    watch.t = now;
    b.stuckN = 0;
  } else if (dist < watch.best - PROGRESS) {
    watch.best = dist;
    watch.t = now;
  } else if (plan && !watch.planned) {
    watch.best = dist; // until now it was the straight line through the wall
    watch.planned = true;
  }
  if (now - watch.t <= PATIENCE || now <= b.detourEnd) return false;
  watch.best = dist;
  watch.t = now;
  b.stuckN++;
  return true;
}

/** Goes aside instead, now left, now right. Only a destination of the mind's own is ever given up. */
function givesUp(b: Brain, dest: Vector3): boolean {
  if (b.stuckN >= 3 && dest === b.dest) {
    b.hasDest = false;
    b.repath = b.stuckN = 0;
    return true;
  }
  const { h } = b;
  const pos = h.loco.root;
  b._backs = !h.zombie && backAlongCar(h, pos, h.game.nav.waypoint(h, pos, dest, goal), b._back);
  if (b._backs) {
    b._carDet = null; // and then round the other side
    b.detourEnd = h.time + flat(b._back.x - pos.x, b._back.z - pos.z) / STROLL;
    return false;
  }
  if (b.detourSide) b.detourSide = b.detourSide > 0 ? -1 : 1;
  else b.detourSide = either(-1, 1);
  b.detourEnd = h.time + DETOUR;
  return false;
}

// ---- the way

/** Points `way` at the next point to go to, and returns that. */
function head(b: Brain, pos: Vector3, dest: Vector3, straight: boolean): Vector3 {
  const { h } = b;
  if (straight) h._nav = null;
  let next = straight ? dest : h.game.nav.waypoint(h, pos, dest, goal);
  const detours = h.time < b.detourEnd;
  const back = detours && b._backs && flat(b._back.x - pos.x, b._back.z - pos.z) > PROGRESS;
  if (back) next = b._back;
  else if (detours && b._backs) b.detourEnd = 0;
  else if (!h.zombie) next = carDetour(b, h, pos, next, round);
  way.subVectors(next, pos).setY(0).normalize();
  if (detours && !b._backs) turn(way, b.detourSide * ASIDE);
  return next;
}

/** Turns a direction by a rad to its left. */
function turn(v: Vector3, a: number): void {
  const c = Math.cos(a);
  const s = Math.sin(a);
  setXYZ(v, v.x * c + v.z * s, 0, v.z * c - v.x * s);
}

const FEELS = 2.2; // m
const HEEDS = 1.8; // m
const BETTER = 0.2; // m that another direction must be freer
const TOUCHES = 0.5; // m
const KEEPS = 1; // s that a person keeps to the side on which it goes round
const SIDES = [0.55, -0.55, 1.1, -1.1, 1.6, -1.6, 2.2, -2.2]; // rad

/** Else turns the way to a side that is freer. */
function isWayFree(b: Brain, pos: Vector3, dist: number): boolean {
  const free = freeAt(b, pos, 0);
  const ahead = Math.min(free, dist + 0.3);
  if (ahead >= Math.min(HEEDS, dist)) return free >= TOUCHES;
  const { time } = b.h;
  const remembered = time - b.avoidT < KEEPS && freeAt(b, pos, b.avoidA) > ahead + BETTER;
  const side = remembered ? b.avoidA : freestSide(b, pos, ahead);
  if (!side) return false;
  b.avoidA = side;
  b.avoidT = time;
  turn(way, side);
  return false;
}

function freestSide(b: Brain, pos: Vector3, ahead: number): number {
  let side = 0;
  let freest = ahead;
  for (const a of SIDES) {
    const free = freeAt(b, pos, a);
    if (free > freest + BETTER) {
      side = a;
      freest = free;
    }
    if (free >= FEELS) break;
  }
  return side;
}

/** m without an obstacle, a rad to the left of the way. */
function freeAt(b: Brain, pos: Vector3, a: number): number {
  const c = Math.cos(a);
  const s = Math.sin(a);
  return b._obstacle(pos.x, pos.z, way.x * c + way.z * s, way.z * c - way.x * s, FEELS);
}

function slideAlongWall(b: Brain, pos: Vector3): void {
  if (b._obstacle(pos.x, pos.z, way.x, way.z, TOUCHES) >= TOUCHES) return;
  const into = way.dot(normal);
  if (into < 0) way.addScaledVector(normal, -1.15 * into); // and a little away from it
}

// ---- others

const SEES = 3; // m ahead
const WIDTH = 0.8; // m to each side
const ROOM = 0.9; // m that people keep from each other
const ANIMAL_ROOM = 1.4; // m

/** Of any creature: people and animals also say how they move. */
export interface Gait {
  readonly heading: number;
  readonly mode?: string;
  readonly vel?: Vector3;
}

const heading = new Vector3(); // of the way before others bend it

/** Keeps off everybody near, the fallen too, and steps aside early for who stands or walks ahead. */
function passOthers({ h }: Brain, pos: Vector3): void {
  heading.copy(way);
  let aside = 0; // to the left
  const partner = h.couple?.a === h ? h.couple.b : h.couple?.a;
  const { creatures } = h.game;
  for (let n = 0; n < creatures.length; n++) {
    if (!mayBeNear(creatures, n, pos, SEES)) continue;
    const o = creatures[n];
    if (o === h || o === partner || h.medic?.ignores?.includes(o) || isBuckledUp(o)) continue;
    const dx = o.rag.x[3 * o.def.ROOT] - pos.x;
    const dz = o.rag.x[3 * o.def.ROOT + 2] - pos.z;
    const r2 = dx * dx + dz * dz;
    if (r2 > SEES * SEES) continue;
    const r = Math.sqrt(r2);
    const room = o.def.kind === 'human' ? ROOM : ANIMAL_ROOM;
    if (r > 0 && r < room) {
      way.x -= (dx / r) * (room - r);
      way.z -= (dz / r) * (room - r);
    }
    const ahead = dx * heading.x + dz * heading.z;
    const left = dx * heading.z - dz * heading.x;
    if (ahead < 0.2 || Math.abs(left) > WIDTH) continue;
    const step = sidestep(o, ahead, left);
    if (Math.abs(step) > Math.abs(aside)) aside = step;
  }
  way.x += heading.z * aside;
  way.z -= heading.x * aside;
}

/** Beside an aisle, which would be closed to who kept off them. */
const isBuckledUp = (o: Creature): boolean => o.state === 'sitchair' && isPerson(o) && !!o._belt;

/** For somebody `ahead` m before the walker and `left` m to its left. */
function sidestep(o: Creature, ahead: number, left: number): number {
  const gait: Gait | undefined = o.loco;
  if (o.state === 'dead' || gait?.mode === 'hold') return 0;
  const drift = gait?.vel ? gait.vel.x * heading.z - gait.vel.z * heading.x : 0; // m/s
  let side = -1; // two who meet keep right and pass
  if (Math.abs(left) > 0.08) side = -Math.sign(left);
  else if (Math.abs(drift) > 0.2) side = -Math.sign(drift);
  return side * 1.6 * (1 - ahead / SEES) * (1 - Math.abs(left) / WIDTH);
}

// ---- wandering

export function pickWander(b: Brain, pos: Vector3): void {
  const { world, game } = b.h;
  const high = needsSteps(world, pos);
  if (high && wayOffRoof(b.h, pos, b.dest)) {
    b.hasDest = true;
    return;
  }
  for (let n = 0; n < 10; n++) {
    const a = 2 * Math.PI * Math.random();
    const r = high ? uniform(0.5, 6) : uniform(2, 9);
    const x = pos.x + r * Math.sin(a);
    const z = pos.z + r * Math.cos(a);
    const open = high
      ? stepsLead(world, pos, x, z)
      : !world.blocked(x, z, 0.5) && game.nav.joined(pos.x, pos.z, x, z);
    if (!open || b._inCar(x, z) || inDoorway(world, x, z)) continue;
    b.dest.set(x, 0, z);
    b.hasDest = true;
    return;
  }
}
