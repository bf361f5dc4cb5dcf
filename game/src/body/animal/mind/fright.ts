// fright.ts: how an animal runs: away from what it fears, at who has hurt it, or blindly, on fire.

import { Vector3 } from 'three';
import { clamp01, flat, wrapPi } from '../../../core/maths';
import { chance, either, uniform } from '../../../core/random';
import { kick } from '../../biting/kick';
import type { Creature } from '../../creature/creature';
import { rootOf } from '../../creature/points';
import { inCar } from '../../mind/obstacles';
import { diveIn, waterTarget } from '../../mind/seek-water';
import type { Animal } from '../animal';
import type { AnimalBrain } from './animal-brain';
import { lookOver } from './goals';

const AWAY = 8; // m
const SAFE = 8; // m from the threat

export function flee(b: AnimalBrain, dt: number, vmax: number): void {
  const { a, danger, threat } = b;
  const { root } = a.loco;
  b.repath -= dt;
  if (b.dangerT > 0) runFrom(b, danger);
  else if (b.repath <= 0 || !b.hasDest) {
    pickRefuge(b);
    b.repath = uniform(2, 4);
  }
  if (b._steer(b.dest, vmax * (0.4 + 0.6 * clamp01(b.fear)), 0.8)) b.repath = 0;
  else if (b.dangerT <= 0 && b.knowsThreat && leadsPast(b)) b.repath = Math.min(b.repath, RETHINKS);
  const far = !b.knowsThreat || flat(root.x - threat.x, root.z - threat.z) > SAFE;
  if (b.fear >= 0.2 || !far) return;
  a.setState('alert'); // stops and looks back
  b.alertT = uniform(2, 4);
  b.fear = 0.15;
}

function runFrom(b: AnimalBrain, { x, z }: Vector3): void {
  const { root, heading } = b.a.loco;
  const dx = root.x - x;
  const dz = root.z - z;
  const d = flat(dx, dz);
  const same = d < 0.01; // it stands on it
  const ux = same ? Math.sin(heading) : dx / d;
  const uz = same ? Math.cos(heading) : dz / d;
  b.dest.set(root.x + AWAY * ux, 0, root.z + AWAY * uz);
  b.hasDest = true;
}

const TRIES = 14;
const BACK_TO = 6; // m that it comes nearer to the threat again

/** Far from the threat, not too far from here, anywhere that people walk; else straight away. */
function pickRefuge(b: AnimalBrain): void {
  const { a, threat } = b;
  const { game, world } = a;
  const { root } = a.loco;
  const side = world.half - 2;
  const area = world.walk ?? { x0: -side, x1: side, z0: -side, z1: side };
  const here = b.knowsThreat ? flat(root.x - threat.x, root.z - threat.z) : 0;
  const worst = b.knowsThreat ? 0 : Number.NEGATIVE_INFINITY;
  let best = worst;
  for (let n = 0; n < TRIES; n++) {
    const x = uniform(area.x0, area.x1);
    const z = uniform(area.z0, area.z1);
    if (world.blocked(x, z, 0.8) || inCar(game, x, z, 0.8)) continue;
    const far = b.knowsThreat ? flat(x - threat.x, z - threat.z) : 0;
    if (far < here - BACK_TO) continue;
    const score = far - pastThreat(b, x, z) - 0.3 * flat(x - root.x, z - root.z) + uniform(0, 2);
    if (score <= best) continue;
    best = score;
    b.dest.set(x, 0, z);
    b.hasDest = true;
  }
  if (best > worst) return;
  if (here < SAFE) runFrom(b, threat);
  else b.dest.copy(root);
}

const WIDE = 5; // m between the way and the threat

/** m that a place is worth less for lying behind the threat. */
function pastThreat({ a, threat }: AnimalBrain, x: number, z: number): number {
  const { root } = a.loco;
  const gap = toLine(threat, root.x, root.z, x, z);
  const near = Math.min(WIDE, flat(threat.x - root.x, threat.z - root.z));
  return (100 * Math.max(0, near - gap)) / WIDE;
}

const RETHINKS = 0.15; // s

/** Whether the way round walls, once it is known, comes nearer to the threat. */
function leadsPast({ a, threat }: AnimalBrain): boolean {
  const { root } = a.loco;
  const plan = a._nav;
  if (!plan?.pts) return false;
  const near = Math.min(WIDE, flat(threat.x - root.x, threat.z - root.z) - 1);
  let { x, z } = root;
  for (let o = 2 * plan.i; o < plan.pts.length; o += 2) {
    const nextX = plan.pts[o];
    const nextZ = plan.pts[o + 1];
    if (toLine(threat, x, z, nextX, nextZ) < near) return true;
    x = nextX;
    z = nextZ;
  }
  return false;
}

/** m in the plane from p to the line between two points. */
function toLine(p: Vector3, ax: number, az: number, bx: number, bz: number): number {
  const dx = bx - ax;
  const dz = bz - az;
  const along = clamp01(((p.x - ax) * dx + (p.z - az) * dz) / (dx * dx + dz * dz || 1));
  return flat(ax + along * dx - p.x, az + along * dz - p.z);
}

// ---- a charge

const goal = new Vector3();
const way = new Vector3();

const FACES = 0.5; // rad
const TURNS = 2; // s at most, before the rush

/** A short rush at who has hurt it. */
export function charge(b: AnimalBrain, dt: number, vmax: number): void {
  const { a, threatBy: by } = b;
  const { root, heading } = a.loco;
  if (by && by !== 'player') rootOf(by, goal);
  else goal.copy(a.game.player.position);
  const aside = Math.abs(wrapPi(Math.atan2(goal.x - root.x, goal.z - root.z) - heading));
  if (aside < FACES || a.stateT > TURNS) b.chargeT -= dt;
  b._steer(goal, 0.9 * vmax, 0.3);
  lookOver(a, goal, 1.2);
  a.loco.crouch = 0.3;
  if (touches(a, goal)) {
    if (by && by !== 'player') throwBody(a, by);
    else throwPlayer(a);
    b.fear = 1.2;
    a.setState('flee');
  } else if (b.chargeT <= 0) a.setState(either('flee', 'alert'));
}

const BODY = 0.3; // m, radius of who is met

/** With any part from the loins to the muzzle, which is far ahead of them. */
function touches({ def, rag: { x } }: Animal, p: Vector3): boolean {
  const loins = 3 * def.ROOT;
  const muzzle = 3 * def.MOUTH;
  return toLine(p, x[loins], x[loins + 2], x[muzzle], x[muzzle + 2]) < def.bodyR + BODY;
}

const BACK = 6; // m/s
const UP = 2.5; // m/s

function throwPlayer(a: Animal): void {
  const { player } = a.game;
  rootOf(a, way).sub(player.position).setY(0).normalize();
  player.velocity.addScaledVector(way, -BACK);
  player.velocity.y += UP;
  player.onGround = false;
  player.addShake(2);
}

function throwBody(a: Animal, c: Creature): void {
  rootOf(a, way).sub(rootOf(c, goal)).setY(0).normalize();
  for (const i of [c.def.CHEST, c.def.CORE, c.def.HEAD]) kick(c, i, -BACK * way.x, UP, -BACK * way.z);
  if (c.alive) c.setState('fallen');
  c.rag.wake();
}

// ---- on fire

const COLLAPSES = 0.15; // chance/s
const BURNT = 0.8;

export function burn(b: AnimalBrain, dt: number, vmax: number): void {
  const { a } = b;
  const { root } = a.loco;
  b.fear = Math.max(BURNT, b.fear); // it runs on when its fur has burnt off
  const pool = a.burning > 0 ? waterTarget(a, root) : null;
  if (pool) {
    const { ex, ez, ix, iz } = pool;
    b._steer(goal.set(ex, 0, ez), vmax, 0.3);
    if (flat(root.x - ex, root.z - ez) < 0.9) diveIn(a, ix, iz);
    return;
  }
  b.repath -= dt;
  if (b.repath <= 0) {
    b._wander(root, 6);
    b.repath = uniform(0.7, 1.7);
  }
  b._steer(b.dest, vmax, 0.3);
  if (a.burning === 0) a.setState('flee');
  else if (chance(COLLAPSES * dt)) a.setState('fallen');
}
