// places.ts: where paramedics appear, and where they go off to.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { freeSpot } from '../../body/mind/beside-body';
import { isPastEdge } from '../../body/mind/edges';
import { inCar } from '../../body/mind/obstacles';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { floorAt, levelAt } from '../../world/floor';
import { isCutOff, isLockedIn, isOverhead, leadsTo } from './reach';

const root = new Vector3();
const base = new Vector3();
const wish = new Vector3();
const way = new Vector3();
const normal = new Vector3();

const APART = 0.6; // m beside the body

const TRIES = 96;
const NEAR = 24; // of them at the usual distance,
const NEARER = 48; // and as many beside the patient: raised ground is often small. All these in sight of him

/** Free ground from which one can walk to the patient. False where there is none. */
export function spawnPoint(c: Creature, out: Vector3): boolean {
  const { world } = c;
  rootOf(c, root);
  const floor = floorAt(world, root.x, root.z);
  const level = levelAt(world, root.x, root.z);
  if (isCutOff(c)) return shore(c, level, out);
  if (isOverhead(c) || isLockedIn(c.game, base.copy(root).setY(floor))) return false;
  const ground = world.groundAt(root.x, root.z, root.y + 0.3);
  return near(c, ground, out) || (ground !== floor && near(c, floor, out)); // who sits has a chair under them
}

function near(c: Creature, ground: number, out: Vector3): boolean {
  for (let n = 0; n < TRIES; n++) {
    const r = n < NEAR ? uniform(3, 5.5) : n < NEARER ? uniform(1, 3) : uniform(3, 12);
    if (!tryAt(c, ground, r, out) || (n < NEARER && !sees(c, out))) continue;
    if (walksTo(c, out) && walksTo(c, second)) return true;
  }
  return false;
}

/** In sight of who swims, or is on a track. */
function shore(c: Creature, ground: number, out: Vector3): boolean {
  for (let n = 0; n < TRIES; n++) {
    if (tryAt(c, ground, n < NEAR ? uniform(3, 5.5) : uniform(3, 12), out) && sees(c, out)) return true;
  }
  return false;
}

function tryAt({ game }: Creature, ground: number, r: number, out: Vector3): boolean {
  const a = uniform(0, 2 * Math.PI);
  out.set(root.x + r * Math.sin(a), ground, root.z + r * Math.cos(a));
  return roomForTwo(game, out, ground);
}

/** To a place beside the body, which may lie against a wall or a door. */
function walksTo(c: Creature, from: Vector3): boolean {
  wish.subVectors(from, root).setY(0).setLength(APART).add(root);
  return leadsTo(c.game, from, freeSpot(c, root, wish, beside).setY(from.y));
}

const beside = new Vector3();

/** Of the second medic to the first. */
export const BESIDE = new Vector3(0.7, 0, 0.3);

/** Whether a crew can appear there, on ground of that height. */
export const roomForTwo = (game: Game, at: Vector3, ground: number): boolean =>
  isFree(game, at, ground) && isFree(game, second.copy(at).add(BESIDE), ground);

const second = new Vector3();

function isFree(game: Game, at: Vector3, ground: number): boolean {
  const { world } = game;
  if (isPastEdge(world, at.x, ground, at.z) || inCar(game, at.x, at.z, 0.8)) return false;
  const f = world.inHole(at.x, at.z) ? null : world.floorRect; // a pier has a floor of its own
  if (f && (at.x < f.x0 + 0.3 || at.x > f.x1 - 0.3 || at.z < f.z0 + 0.3 || at.z > f.z1 - 0.3)) return false;
  if (Math.abs(world.groundAt(at.x, at.z, ground + 0.5) - ground) > 0.3) return false;
  return world.sphereDyn(at.x, ground + 0.9, at.z, 0.35, normal) <= 0;
}

/** Over furniture: in the same room. */
function sees({ world }: Creature, at: Vector3): boolean {
  way.subVectors(at, root).setY(0);
  const d = way.length();
  way.divideScalar(d);
  return EYES.some((y) => world.raycast(root.x, at.y + y, root.z, way.x, 0, way.z, d, normal) > d - 0.1);
}

const EYES = [0.6, 1.3]; // m

const LEAVES = 30; // m
const FIRM = 20; // m, as far as they get
const WAYS = 16; // directions

/** Where they go off to from `at`: on in the direction `away`, or as near to it as one gets far, and over no edge. */
export function exitFrom(game: Game, at: Vector3, away: Vector3): Vector3 {
  const out = new Vector3();
  let best = Number.NEGATIVE_INFINITY;
  for (let k = 0; k <= WAYS; k++) {
    const a = (2 * Math.PI * k) / WAYS;
    if (k === WAYS) way.copy(away);
    else way.set(Math.sin(a), 0, Math.cos(a));
    const far = reachAlong(game, at);
    const good = Math.min(far, firmAlong(game, at)) + way.dot(away);
    if (good <= best) continue;
    best = good;
    out.copy(at).addScaledVector(way, far);
  }
  return out;
}

/** m along `way` until an edge, FIRM at most. */
function firmAlong({ world }: Game, at: Vector3): number {
  let firm = 0;
  while (firm < FIRM && !isPastEdge(world, at.x + firm * way.x, at.y, at.z + firm * way.z)) firm++;
  return firm;
}

/** m to the farthest place along `way` to which one gets at all, if only round some walls. */
function reachAlong({ nav }: Game, at: Vector3): number {
  const leadsOn = (r: number) => nav.joined(at.x, at.z, at.x + r * way.x, at.z + r * way.z, 1);
  if (!leadsOn(0)) return LEAVES; // on a roof, whose ways nobody knows
  let r = LEAVES;
  while (!leadsOn(r)) r--;
  return r;
}
