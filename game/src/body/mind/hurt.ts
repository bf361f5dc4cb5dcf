// hurt.ts: people whom fear no longer steers: without eyes, on fire, too weak to stand, or in handcuffs.

import { Vector3 } from 'three';
import { clamp01, flat, wrapPi } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import { bodyForGait } from '../human/size';
import type { HumanState } from '../human/states';
import type { BlindWalk, Brain } from './brain';
import { lookAt, watchThreat } from './looking';
import { obstacleRay } from './obstacles';
import { diveIn, waterTarget } from './seek-water';
import type { Gait } from './steering';

const goal = new Vector3();
const normal = new Vector3();
const wall = new Vector3();

// ---- without eyes: what it knows of the way are its hand and its shins

const EYES_HELD = 30; // s

export function blind(b: Brain, dt: number, pos: Vector3, vmax: number): void {
  const { h } = b;
  const { loco } = h;
  b._bl ??= {
    dir: loco.heading,
    t: 0,
    stopT: 0,
    sitT: uniform(4, 9),
    hand: either(0, 1),
  };
  const walk = b._bl;
  walk.t += dt;
  const scared = b.fear > 0.3;
  if (scared) h.setState('flee');
  else if (h.state !== 'calm') h.setState('alert');

  loco.armMode[0] = loco.armMode[1] = 'reach';
  if (scared || walk.t < EYES_HELD) loco.armMode[walk.hand] = 'eyes';
  const listens = loco.heading + 0.9 * Math.sin(0.7 * walk.t + h.id);
  lookAt(b, pos.x + 2 * Math.sin(listens), 1.85, pos.z + 2 * Math.cos(listens));
  loco.crouch = 0.1;
  loco.stagger = Math.max(loco.stagger, 0.15);

  if (walk.stopT > 0) backOff(b, walk, dt);
  else {
    const speed = scared ? gropeAway(b, walk, dt, pos, vmax) : shuffle(b, walk, dt, pos);
    if (h.state === 'slump') return;
    if (speed > 0 && feelAhead(b, walk, pos, speed)) return;
  }
  b._brace(dt, pos, true);
}

/** Half a step back from what it touched, then another way. */
function backOff({ h }: Brain, walk: BlindWalk, dt: number): void {
  walk.stopT -= dt;
  if (walk.stopT > 0.45) h.want.set(-0.3 * Math.sin(walk.dir), 0, -0.3 * Math.cos(walk.dir));
  if (walk.stopT <= 0) walk.dir += either(-1, 1) * uniform(1.3, 2.7);
  h.face = walk.dir + Math.PI;
}

/** Away from the threat, along a wall if there is one. Returns the speed, m/s. */
function gropeAway(b: Brain, walk: BlindWalk, dt: number, pos: Vector3, vmax: number): number {
  const awayX = pos.x - b.threat.x;
  const awayZ = pos.z - b.threat.z;
  turnTo(walk, Math.atan2(awayX, awayZ), 0.5 * dt);
  walk.dir += uniform(-1.2, 1.2) * dt;
  const { x, y, z } = pos;
  if (b.h.world.nearestWall(x, y + 1.15, z, 1, y + 0.7, wall, normal, y + 0.9) < 1) {
    const side = awayX * normal.z - awayZ * normal.x >= 0 ? 1 : -1;
    turnTo(walk, Math.atan2(side * normal.z, -side * normal.x), 2 * dt);
  }
  return Math.min(vmax, 0.5 + 0.6 * clamp01(b.fear - 0.3));
}

function turnTo(walk: BlindWalk, heading: number, share: number): void {
  walk.dir += wrapPi(heading - walk.dir) * Math.min(1, share);
}

/** Mostly stands; now and then it looks for a wall to sit against. Returns the speed, m/s. */
function shuffle(b: Brain, walk: BlindWalk, dt: number, pos: Vector3): number {
  walk.sitT -= dt;
  if (walk.sitT <= 0) {
    walk.sitT = uniform(6, 12);
    if (wallToSitAt(b, pos, 4) < 4) {
      b.h.setState('slump');
      return 0;
    }
  }
  if (Math.sin(0.9 * walk.t + 3 * b.h.id) <= 0.6) return 0;
  walk.dir += uniform(-0.75, 0.75) * dt;
  return 0.3;
}

const HAND = 0.7; // m that the stretched arm reaches
const SHIN = 0.45; // m that the next step does

/** True when it trips. */
function feelAhead(b: Brain, walk: BlindWalk, pos: Vector3, speed: number): boolean {
  const { h } = b;
  const { game } = h;
  const dx = Math.sin(walk.dir);
  const dz = Math.cos(walk.dir);
  let hand = obstacleRay(game, pos.x, pos.z, dx, dz, HAND, normal, 1.1, 0.05);
  let shin = obstacleRay(game, pos.x, pos.z, dx, dz, SHIN, normal, 0.3, 0.05);
  const wallAt = hand;
  for (const o of game.creatures) {
    if (o === h) continue;
    const ox = o.rag.x[3 * o.def.ROOT] - pos.x;
    const oz = o.rag.x[3 * o.def.ROOT + 2] - pos.z;
    const ahead = ox * dx + oz * dz;
    if (ahead <= 0 || Math.abs(ox * dz - oz * dx) >= 0.4) continue;
    if (stands(o)) {
      if (ahead < 0.75) hand = 0;
    } else if (ahead < 0.5) shin = 0;
  }
  if (meets(b, walk, hand, shin, wallAt)) return true;
  h.want.set(dx * speed, 0, dz * speed);
  return false;
}

/** Stops at what hand or shins have met, m ahead. True when it was too fast and trips. */
function meets(b: Brain, walk: BlindWalk, hand: number, shin: number, wallAt: number): boolean {
  const { vel } = b.h.loco;
  const v = flat(vel.x, vel.z);
  let trips = 0;
  if (shin < 0.4 && hand >= HAND) trips = v > 0.45 ? 0.65 : 0;
  else if (hand < 0.55) trips = v > 1 && wallAt < 0.4 ? 0.35 : 0;
  else return false;
  if (!chance(trips)) {
    walk.stopT = 0.8;
    return false;
  }
  b.fallAcc = 1; // the next check of its balance drops it
  return true;
}

/** Whoever lies or sits is too low for the stretched hand. */
function stands(o: Creature): boolean {
  const gait: Gait | undefined = o.loco;
  return !o.phys.dead && gait?.mode === 'stand';
}

// ---- on fire

const TAKES_OFF = 0.9; // m from the edge of the water

export function burning(b: Brain, dt: number, pos: Vector3, vmax: number): void {
  const { h } = b;
  const { loco } = h;
  b.burnRunT += dt;
  loco.panic = 1;
  loco.armMode[0] = loco.armMode[1] = 'flail';
  if (h.burning && runsToWater(b, pos, vmax)) return;
  runAbout(b, dt, pos, vmax);
  if (!h.burning) {
    h.setState('flee');
    b.repath = 0;
  } else if (b.burnRunT > 1.5 + 4 * (1.4 - b.fitness)) h.setState('fallen');
}

function runsToWater(b: Brain, pos: Vector3, vmax: number): boolean {
  const water = waterTarget(b.h, pos);
  if (!water) return false;
  if (flat(water.ex - pos.x, water.ez - pos.z) < TAKES_OFF) diveIn(b.h, water.ix, water.iz);
  else {
    b._steer(goal.set(water.ex, 0, water.ez), Math.min(vmax, 4), 0.3);
    b.burnRunT = Math.min(b.burnRunT, 0.5); // nobody drops on the way to water
  }
  return true;
}

function runAbout(b: Brain, dt: number, pos: Vector3, vmax: number): void {
  b.repath -= dt;
  if (b.repath <= 0 || !b.hasDest) {
    b.repath = uniform(0.8, 2);
    const a = 2 * Math.PI * Math.random();
    const r = uniform(2, 6);
    goal.set(pos.x + r * Math.sin(a), 0, pos.z + r * Math.cos(a));
    if (!b.h.world.blocked(goal.x, goal.z, 0.5)) {
      b.dest.copy(goal);
      b.hasDest = true;
    }
  }
  if (b.hasDest) b._steer(b.dest, Math.min(vmax, 3.5), 0.4);
}

/** Smothers the flames on the ground. */
export function roll({ h }: Brain): void {
  if (h.grabbed || h.phys.conscious < 0.5 || h.loco.mode !== 'seq') h.setState('fallen');
}

// ---- too weak: down with the back to a wall

const WALL_REACH = 5; // m
const OFF_WALL = 0.4; // m
const LOOKS_FOR = 1; // m, height of the walls that a person chooses
const LEANS_ON = 0.8; // m, of those that a back still rests against, where a map seats people

/** Writes the wall's point and normal into the mind; returns the distance, or `reach` without a wall. */
function wallToSitAt(b: Brain, { x, y, z }: Vector3, reach: number, height = LOOKS_FOR): number {
  return b.h.world.nearestWall(x, y + 1, z, reach, y + height, b.slumpP, b.slumpN, y + 0.5);
}

export function slump(b: Brain, pos: Vector3): boolean {
  const { h, slumpP, slumpN } = b;
  const { loco, phys } = h;
  if (wallToSitAt(b, pos, WALL_REACH, LEANS_ON) >= WALL_REACH) {
    h.setState('flee');
    return false;
  }
  goal.copy(slumpP).addScaledVector(slumpN, OFF_WALL);
  const d = flat(goal.x - pos.x, goal.z - pos.z);
  if (d > 0.25) {
    b._steer(goal, Math.min(1, 0.4 + d), 0.15);
    lookAt(b, slumpP.x, 1.2, slumpP.z);
    return false;
  }
  h.face = Math.atan2(slumpN.x, slumpN.z);
  if (!turnedTo(b, h.face, 0.3)) return false;
  loco.startSlump(bodyForGait(h), slumpP, slumpN, 1 / (0.45 + 0.55 * Math.min(1, phys.motor)));
  h.setState('sitwall');
  return true;
}

const PLACED = 1.5; // m within which somebody who is put up to sit finds a wall

/** False: there is no wall to lean on, and it walks about like others. */
export function sitByWall(h: Human): boolean {
  if (wallToSitAt(h.brain, h.loco.root, PLACED, LEANS_ON) >= PLACED) return false;
  h.brain.slumpTried = true; // or it would look for a wall again once it is weak
  h.setState('slump');
  return true;
}

/** Whether it stands still and looks that way, within `most` rad. */
export function turnedTo({ h }: Brain, heading: number, most: number): boolean {
  const { loco } = h;
  return Math.abs(wrapPi(heading - loco.heading)) < most && flat(loco.vel.x, loco.vel.z) < 0.3;
}

// ---- in somebody's hands

const STAYS_DOWN: ReadonlySet<HumanState> = new Set(['fallen', 'cuffkneel', 'sitwall', 'sitchair', 'dead']);
const ON_THE_MOVE: ReadonlySet<HumanState> = new Set(['getup', 'crawl', 'roll']);

export function cuffed(b: Brain, dt: number): void {
  const { h } = b;
  const { loco } = h;
  loco.armMode[0] = loco.armMode[1] = h._restraint === 'strap' ? 'swing' : 'cuffed';
  watchThreat(b, 1.3);
  b.fear = Math.max(0.25, b.fear * Math.exp(-dt / 30));
  if (h.grabbed) h.setState('fallen'); // or it would spring back to where it knelt
  if (STAYS_DOWN.has(h.state)) return;
  if (ON_THE_MOVE.has(h.state) || loco.mode === 'hold') h.setState('fallen');
  else if (h.cuffed) h.setState('cuffkneel');
  else {
    loco.lookActive = false;
    if (!h.cuffing) return;
    const { x, z } = h.cuffing;
    h.face = Math.atan2(loco.root.x - x, loco.root.z - z);
    h.faceLock = true;
  }
}
