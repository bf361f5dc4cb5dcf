// spots.ts: where paramedics kneel or stand to work: beside their patient, and neither in him nor in each other.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { mayBeNear } from '../../body/creature/whereabouts';
import { canWork, findSpot, gapTo, isFreeFor, UPRIGHT } from '../../body/mind/beside-body';
import { isPastEdge } from '../../body/mind/edges';
import { flat, wrapPi } from '../../core/maths';
import type { EmsTeam, Medic, Place } from './records';

const root = new Vector3();
const head = new Vector3();
const base = new Vector3();
const wish = new Vector3();
const way = new Vector3();

const APART = 0.6; // m beside the body
const KEEPS = 0.5; // s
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
  const { time } = medic.h;
  const same = place.work === work && Math.abs(wrapPi(turn - place.turn)) < TURNED;
  out.set(base.x + place.dx, 0, base.z + place.dz);
  if (!same || (time > place.t + KEEPS && !isStillFree(patient, out))) {
    choose(team, medic, out);
    Object.assign(place, { work, turn, dx: out.x - base.x, dz: out.z - base.z, t: time });
  }
  place.x = out.x;
  place.z = out.z;
  return out;
}

/** No wall has come there, and no leg. */
const isStillFree = (c: Creature, at: Vector3): boolean =>
  gapTo(c, at) > 0.05 && (!!c.game.nav.aisle || canWork(c, base, at));

// ---- room

const FURTHER = [0, 0.2, 0.5]; // m
const REACHES = 0.75; // m: who is so near what comes next stays in place
const ELBOWS = 0.5; // m between the two
const KNEES = 0.2; // m from whatever lies there
const UPSTAIRS = 1.2; // m over one's own feet: not on a bed or a table

const HEELS = 0.45; // m behind who kneels there: no train may catch them
const behind = new Vector3();

let asks: Medic;
let other: Place;

function choose({ patient, medics }: EmsTeam, medic: Medic, out: Vector3): void {
  asks = medic;
  other = medics[1 - medic.job.role].job.place;
  const { aisle } = patient.game.nav;
  if (aisle) {
    standInAisle(aisle.z, patient, medic, medics[1 - medic.job.role], out);
    return;
  }
  const { root: feet } = medic.h.loco;
  if (flat(feet.x - base.x, feet.z - base.z) < REACHES && hasRoom(patient, base, out.set(feet.x, 0, feet.z)))
    return;
  if (!findSpot(patient, base, wish, out, hasRoom, FURTHER)) out.copy(wish);
}

function hasRoom(c: Creature, from: Vector3, at: Vector3): boolean {
  if (other.work && flat(other.x - at.x, other.z - at.z) < ELBOWS) return false;
  at.y = from.y;
  const { creatures } = c.game;
  for (let n = 0; n < creatures.length; n++) {
    const o = creatures[n];
    if (o === asks.h || !mayBeNear(creatures, n, at, KNEES)) continue;
    if (asks.job.team.medics.some(({ h }) => h === o)) continue;
    if (gapTo(o, at) < KNEES) return false;
  }
  at.y = 0;
  behind.subVectors(at, from).setY(0).setLength(HEELS).add(at);
  if (isPastEdge(c.world, behind.x, c.world.groundAt(from.x, from.z, from.y + 0.3), behind.z)) return false;
  const { y } = asks.h.loco.root;
  return (from.y - y > UPSTAIRS || isFreeFor(c, at, y, KNEES)) && canWork(c, from, at);
}

const IN_ROW = 0.35; // m: one on each side of the row
const STEP = 0.1; // m

/** Between rows of seats there is no other room: nobody gets past anybody else. */
function standInAisle(z: number, c: Creature, { h }: Medic, { h: mate, job }: Medic, out: Vector3): void {
  const ahead = job.place.work ? job.place.x < base.x : h.loco.root.x > mate.loco.root.x;
  const s = ahead ? 1 : -1;
  out.set(base.x + s * IN_ROW, 0, z);
  while (gapTo(c, out) < KNEES) out.x += s * STEP;
}

// ---- the best place

/** Writes what is worked on to `base`, and the best place for it to `wish`. Returns how the body lies, rad. */
function wishFor({ patient, medics }: EmsTeam, medic: Medic): number {
  const { job } = medic;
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
  const aside = stepAside(ownSide(medic, medics[1 - job.role]));
  wish.set(base.x - aside * way.z, 0, base.z + aside * way.x);
  return turn;
}

/** Of who lies: not the other one's, and on the way there they don't cross. 1 is to the left of `way`. */
function ownSide({ h }: Medic, { h: mate, job }: Medic): 1 | -1 {
  const left = job.place.work ? offWay(job.place) < 0 : offWay(h.loco.root) > offWay(mate.loco.root);
  return left ? 1 : -1;
}

/** m to the left of `way`. */
const offWay = ({ x, z }: { x: number; z: number }): number => (z - root.z) * way.x - (x - root.x) * way.z;

const OUTLYING = 0.35; // m from the middle of the body: a limb that lies there is reached from its own side

/** m to the left of `base`, seen along `way`: never onto the body. `own`: the medic's side. */
function stepAside(own: 1 | -1): number {
  const off = (base.z - root.z) * way.x - (base.x - root.x) * way.z;
  const s = Math.abs(off) > OUTLYING ? Math.sign(off) : own;
  return s * Math.max(APART, APART - s * off);
}
