// places.ts: where paramedics appear, and where they kneel or stand to work.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { canWork, freeSpot, UPRIGHT } from '../../body/mind/beside-body';
import { isPastEdge } from '../../body/mind/edges';
import { inCar } from '../../body/mind/obstacles';
import { wrapPi } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { floorAt, levelAt } from '../../world/floor';
import { isInWater, isLockedIn, leadsTo } from './reach';
import type { EmsTeam, Medic } from './records';

const root = new Vector3();
const head = new Vector3();
const base = new Vector3();
const wish = new Vector3();
const way = new Vector3();
const normal = new Vector3();

const APART = 0.6; // m beside the body

const TRIES = 96;
const SIGHT = 18; // of them in sight of the patient, if that can be had
const NEAR = 24; // of them at the usual distance,
const NEARER = 48; // and as many beside the patient: raised ground is often small

/** Free ground from which one can walk to the patient. False where there is none. */
export function spawnPoint(c: Creature, out: Vector3): boolean {
  const { world } = c;
  rootOf(c, root);
  const floor = floorAt(world, root.x, root.z);
  const level = levelAt(world, root.x, root.z);
  if (isInWater(c) || floor < level) return shore(c, level, out);
  if (isLockedIn(c.game, base.copy(root).setY(floor))) return false;
  const ground = world.groundAt(root.x, root.z, root.y + 0.3);
  return near(c, ground, out) || (ground !== floor && near(c, floor, out)); // who sits has a chair under them
}

function near(c: Creature, ground: number, out: Vector3): boolean {
  for (let n = 0; n < TRIES; n++) {
    const r = n < NEAR ? uniform(3, 5.5) : n < NEARER ? uniform(1, 3) : uniform(3, 12);
    if (!tryAt(c, ground, r, out) || (n < SIGHT && !sees(c, out))) continue;
    if (walksTo(c, out) && walksTo(c, second)) return true;
  }
  return false;
}

/** In sight of who swims, or is on a track, where the next train would take them as well. */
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

function sees({ world }: Creature, at: Vector3): boolean {
  way.subVectors(at, root).setY(0);
  const d = way.length();
  way.divideScalar(d);
  return world.raycast(root.x, at.y + 0.6, root.z, way.x, 0, way.z, d, normal) > d - 0.1;
}

const LEAVES = 30; // m
const FIRM = 20; // m, as far as they get
const WAYS = 16; // directions

/** Where they go off to from `at`: on in the direction `away`, or as near to it as no edge lies in the way. */
export function exitFrom({ world }: Game, at: Vector3, away: Vector3): Vector3 {
  const out = new Vector3();
  let best = Number.NEGATIVE_INFINITY;
  for (let k = 0; k <= WAYS; k++) {
    const a = (2 * Math.PI * k) / WAYS;
    if (k === WAYS) way.copy(away);
    else way.set(Math.sin(a), 0, Math.cos(a));
    let firm = 0;
    while (firm < FIRM && !isPastEdge(world, at.x + firm * way.x, at.y, at.z + firm * way.z)) firm++;
    const good = firm + way.dot(away);
    if (good <= best) continue;
    best = good;
    out.copy(at).addScaledVector(way, LEAVES);
  }
  return out;
}

const TURNED = 0.5; // rad that the body may turn before the place is chosen anew
const BEYOND = 0.65; // m past the head of who is given air: nearer, and one's own knees are in the hands' way

/**
 * One on each side of who lies; in front of who stands or sits. Once chosen, the side is kept for as long as somebody can
 * work there.
 */
export function workingSpot(team: EmsTeam, medic: Medic, out: Vector3): Vector3 {
  const { patient } = team;
  const { act, place } = medic.job;
  const turn = wishFor(team, medic);
  const work = act?.at ? act : act?.name === 'bvm' ? 'bvm' : 'body';
  const keeps = place.work === work && Math.abs(wrapPi(turn - place.turn)) < TURNED;
  if (keeps && canWork(patient, base, out.set(base.x + place.dx, 0, base.z + place.dz))) return out;
  freeSpot(patient, base, wish, out);
  Object.assign(place, { work, turn, dx: out.x - base.x, dz: out.z - base.z });
  return out;
}

/** Writes what is worked on to `base`, and the best place for it to `wish`. Returns how the body lies, rad. */
function wishFor({ patient }: EmsTeam, { job }: Medic): number {
  const { loco } = patient;
  rootOf(patient, root);
  headOf(patient, head);
  way.subVectors(head, root).setY(0);
  const lies = way.length() >= UPRIGHT;
  const s = job.role === 0 ? 1 : -1;
  const chest = chestOf(patient, base);
  if (!lies) {
    const a = loco?.heading ?? 0;
    const [fx, fz] = [Math.sin(a), Math.cos(a)];
    base.x += 0.15 * fx;
    base.z += 0.15 * fz;
    wish.set(base.x + 0.4 * (fx + s * fz), 0, base.z + 0.4 * (fz - s * fx));
    return a;
  }
  way.normalize();
  const turn = Math.atan2(way.x, way.z);
  if (job.act?.at) base.copy(job.act.at);
  else if (job.role === 1) base.copy(chest).add(root).multiplyScalar(0.5);
  if (job.act?.name === 'bvm') {
    base.copy(head).addScaledVector(way, BEYOND);
    wish.copy(base);
    return turn;
  }
  const aside = stepAside(s);
  wish.set(base.x - aside * way.z, 0, base.z + aside * way.x);
  return turn;
}

const OUTLYING = 0.35; // m from the middle of the body: a limb that lies there is reached from its own side

/** m to the left of `base`, seen along `way`: never onto the body. `own`: the medic's side. */
function stepAside(own: 1 | -1): number {
  const off = (base.z - root.z) * way.x - (base.x - root.x) * way.z;
  const s = Math.abs(off) > OUTLYING ? Math.sign(off) : own;
  return s * Math.max(APART, APART - s * off);
}
