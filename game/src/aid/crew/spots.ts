// spots.ts: where paramedics kneel or stand to work: beside their patient, and neither in him nor in each other.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { mayBeNear } from '../../body/creature/whereabouts';
import { canWork, findSpot, gapTo, isFreeFor, UPRIGHT } from '../../body/mind/beside-body';
import { isPastEdge } from '../../body/mind/edges';
import { flat, wrapPi } from '../../core/maths';
import type { FloorPoint } from '../../world/course';
import { type EmsTeam, isAble, type Medic } from './records';

const root = new Vector3();
const head = new Vector3();
const base = new Vector3(); // what is worked on
const wish = new Vector3();
const way = new Vector3(); // from the patient's hips to the head

const TURNED = 0.5; // rad that the body may turn before the place is chosen anew
const STAYS = 0.5; // s in any place, or both would pace about while a body slides
const TOUCHES = 0.05; // m: a leg that comes so near drives one away

/**
 * One on each side of who lies; in front of who stands or sits. Once chosen, the side is kept for as long as somebody can
 * work there.
 */
export function workingSpot(team: EmsTeam, medic: Medic, out: Vector3): Vector3 {
  const { patient } = team;
  const { act, place } = medic.job;
  const turn = wishFor(team, medic);
  const work = act?.at ? act : act?.name === 'bvm' ? 'bvm' : 'body';
  const { time } = medic.h;
  const keeps = place.work === work && Math.abs(wrapPi(turn - place.turn)) < TURNED;
  out.set(base.x + place.dx, 0, base.z + place.dz);
  if (!keeps || (time > place.t + STAYS && !isStillFree(patient, out))) {
    choose(team, medic, out);
    Object.assign(place, { work, turn, dx: out.x - base.x, dz: out.z - base.z, t: time });
  }
  place.x = out.x;
  place.z = out.z;
  return out;
}

const isStillFree = (c: Creature, at: Vector3): boolean =>
  gapTo(c, at) > TOUCHES && (isInRow(c) || canWork(c, base, at));

// ---- room

const REACHES = 0.75; // m: who is so near what comes next stays in place
const FURTHER = [0, 0.2, 0.5]; // m: the last circle leaves the hands just within reach
const ELBOWS = 0.5; // m between two of them
const KNEES = 0.2; // m from whoever lies there
const HEELS = 0.45; // m behind who kneels: no train may catch them
const UPSTAIRS = 1.2; // m over one's own feet: the ground there is not to be seen from here

let asks: Medic;
let others: readonly Medic[]; // of all crews
const heels = new Vector3();

function choose({ patient, medics }: EmsTeam, medic: Medic, out: Vector3): void {
  if (isInRow(patient)) {
    standInAisle(patient, medic, medics[1 - medic.job.role], out);
    return;
  }
  asks = medic;
  others = patient.game.firstAid.teams.flatMap((team) => team.medics).filter((m) => m !== medic && isAble(m));
  const { x, z } = medic.h.loco.root;
  const reaches = flat(x - base.x, z - base.z) < REACHES;
  if (reaches && hasRoom(patient, base, out.set(x, 0, z))) return;
  if (!findSpot(patient, base, wish, out, hasRoom, FURTHER)) out.copy(wish);
}

function hasRoom(c: Creature, from: Vector3, at: Vector3): boolean {
  const { game, world } = c;
  if (others.some(({ job: { place } }) => place.work && flat(place.x - at.x, place.z - at.z) < ELBOWS))
    return false;
  if (isTaken(game.creatures, from.y, at)) return false;
  heels.subVectors(at, from).setY(0).setLength(HEELS).add(at);
  if (isPastEdge(world, heels.x, world.groundAt(from.x, from.z, from.y + 0.3), heels.z)) return false;
  const feet = asks.h.loco.root.y;
  return (from.y > feet + UPSTAIRS || isFreeFor(c, at, feet, KNEES)) && canWork(c, from, at);
}

/** By the patient, or by anybody else who lies or stands there. */
function isTaken(creatures: readonly Creature[], y: number, at: Vector3): boolean {
  at.y = y;
  const taken = creatures.some((c, n) => {
    if (c === asks.h || others.some(({ h }) => h === c)) return false;
    return mayBeNear(creatures, n, at, KNEES) && gapTo(c, at) < KNEES;
  });
  at.y = 0;
  return taken;
}

// ---- between rows of seats

const BESIDE_ROW = 0.35; // m
const STEP = 0.1; // m

/** There nobody gets past anybody else: one stands on each side of the row. */
function isInRow({ game }: Creature): boolean {
  const { aisle } = game.nav;
  return aisle !== null && base.x > aisle.x0 && base.x < aisle.x1;
}

function standInAisle(c: Creature, { h }: Medic, mate: Medic, out: Vector3): void {
  const { place } = mate.job;
  const isAhead = place.work ? place.x < base.x : h.loco.root.x > mate.h.loco.root.x;
  const side = isAhead ? 1 : -1;
  out.set(base.x + side * BESIDE_ROW, 0, c.game.nav.aisle?.z ?? 0);
  while (gapTo(c, out) < KNEES) out.x += side * STEP;
}

// ---- the best place

const APART = 0.6; // m beside the body
const BEYOND = 0.65; // m past the head of who is given air: nearer, and one's own knees are in the hands' way

/** Writes what is worked on to `base`, and the best place for it to `wish`. Returns how the body lies, rad. */
function wishFor({ patient, medics }: EmsTeam, medic: Medic): number {
  const { job } = medic;
  rootOf(patient, root);
  headOf(patient, head);
  way.subVectors(head, root).setY(0);
  const lies = way.length() >= UPRIGHT;
  const chest = chestOf(patient, base);
  if (!lies) {
    const s = job.role === 0 ? 1 : -1;
    const a = patient.loco?.heading ?? 0;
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
  const aside = stepAside(ownSide(medic, medics[1 - job.role]));
  wish.set(base.x - aside * way.z, 0, base.z + aside * way.x);
  return turn;
}

/** m to the left of the patient's middle, seen along `way`. */
const toLeft = ({ x, z }: FloorPoint): number => (z - root.z) * way.x - (x - root.x) * way.z;

/** 1 is the left. Not the other one's, and on the way there they don't cross. */
function ownSide({ h }: Medic, { h: other, job: { place } }: Medic): 1 | -1 {
  const isLeft = place.work ? toLeft(place) < 0 : toLeft(h.loco.root) > toLeft(other.loco.root);
  return isLeft ? 1 : -1;
}

const OUTLYING = 0.35; // m from the middle of the body: a limb that lies there is reached from its own side

/** m to the left of `base`: never onto the body. `own`: the medic's side. */
function stepAside(own: 1 | -1): number {
  const off = toLeft(base);
  const s = Math.abs(off) > OUTLYING ? Math.sign(off) : own;
  return s * Math.max(APART, APART - s * off);
}
