// places.ts: where paramedics appear, and where they kneel or stand to work.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { inCar } from '../../body/mind/obstacles';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { EmsTeam, Medic } from './records';

const root = new Vector3();
const head = new Vector3();
const base = new Vector3();
const wish = new Vector3();
const way = new Vector3();
const normal = new Vector3();

/** Free ground 3 to 5.5 m from the patient, on the patient's height, and in sight for as long as that can be had. */
export function spawnPoint(c: Creature, out: Vector3): Vector3 {
  const { world } = c;
  rootOf(c, root);
  const ground = world.groundAt(root.x, root.z, root.y + 0.3);
  for (let n = 0; n < 48; n++) {
    const a = uniform(0, 2 * Math.PI);
    const r = n < 24 ? uniform(3, 5.5) : uniform(1, 3); // raised ground is often small
    out.set(root.x + r * Math.sin(a), ground, root.z + r * Math.cos(a));
    if (roomForTwo(c.game, out, ground) && (n >= 18 || sees(c, out))) return out;
  }
  return out.set(root.x + 1.5, ground, root.z);
}

/** Of the second medic to the first. */
export const BESIDE = new Vector3(0.7, 0, 0.3);

/** Whether a crew can appear there, on ground of that height. */
export const roomForTwo = (game: Game, at: Vector3, ground: number): boolean =>
  isFree(game, at, ground) && isFree(game, second.copy(at).add(BESIDE), ground);

const second = new Vector3();

function isFree(game: Game, at: Vector3, ground: number): boolean {
  const { world } = game;
  if (world.inHole(at.x, at.z) || inCar(game, at.x, at.z, 0.8)) return false;
  const f = world.floorRect;
  if (f && (at.x < f.x0 + 0.3 || at.x > f.x1 - 0.3 || at.z < f.z0 + 0.3 || at.z > f.z1 - 0.3)) return false;
  if (Math.abs(world.groundAt(at.x, at.z, ground + 0.5) - ground) > 0.3) return false;
  return world.sphere(at.x, ground + 0.9, at.z, 0.35, normal) <= 0;
}

function sees({ world }: Creature, at: Vector3): boolean {
  way.subVectors(at, root).setY(0);
  const d = way.length();
  way.divideScalar(d);
  return world.raycast(root.x, at.y + 0.6, root.z, way.x, 0, way.z, d, normal) > d - 0.1;
}

const APART = 0.6; // m beside the body
const LOW = 0.3; // m between head and hips of somebody upright, seen from above

/** One on each side of who lies; in front of who stands or sits. */
export function workingSpot({ patient }: EmsTeam, { job }: Medic, out: Vector3): Vector3 {
  const { loco } = patient;
  rootOf(patient, root);
  headOf(patient, head);
  way.subVectors(head, root).setY(0);
  const lies = way.length() >= LOW;
  const s = job.role === 0 ? 1 : -1;
  const chest = chestOf(patient, base);
  if (!lies) {
    const a = loco?.heading ?? 0;
    const [fx, fz] = [Math.sin(a), Math.cos(a)];
    base.x += 0.15 * fx;
    base.z += 0.15 * fz;
    wish.set(base.x + 0.4 * (fx + s * fz), 0, base.z + 0.4 * (fz - s * fx));
    return freeSpot(patient, base, wish, out);
  }
  way.normalize();
  if (job.act?.at) base.copy(job.act.at);
  else if (job.role === 1) base.copy(chest).add(root).multiplyScalar(0.5);
  if (job.act?.name === 'bvm') {
    base.copy(head).addScaledVector(way, 0.45);
    return freeSpot(patient, base, base, out);
  }
  const beside = stepAside(s);
  wish.set(base.x - beside * way.z, 0, base.z + beside * way.x);
  return freeSpot(patient, base, wish, out);
}

const OUTLYING = 0.35; // m from the middle of the body: a limb that lies there is reached from its own side

/** m to the left of `base`, seen along `way`: never onto the body. `own`: the medic's side. */
function stepAside(own: 1 | -1): number {
  const off = (base.z - root.z) * way.x - (base.x - root.x) * way.z;
  const s = Math.abs(off) > OUTLYING ? Math.sign(off) : own;
  return s * Math.max(APART, APART - s * off);
}

const TURNS = [0.4, -0.4, 0.8, -0.8, 1.2, -1.2, 1.6, -1.6]; // rad

function freeSpot(c: Creature, from: Vector3, wanted: Vector3, out: Vector3): Vector3 {
  if (canWork(c, from, out.copy(wanted))) return out;
  const a0 = Math.atan2(wanted.x - from.x, wanted.z - from.z);
  const r0 = Math.max(0.45, Math.hypot(wanted.x - from.x, wanted.z - from.z));
  for (const r of [r0, r0 + 0.2]) {
    for (const a of TURNS) {
      out.set(from.x + r * Math.sin(a0 + a), 0, from.z + r * Math.cos(a0 + a));
      if (canWork(c, from, out)) return out;
    }
  }
  return out.copy(wanted);
}

const side = new Vector3();

function canWork({ world, game }: Creature, from: Vector3, at: Vector3): boolean {
  const ground = world.groundAt(from.x, from.z, from.y + 0.3);
  if (world.inHole(at.x, at.z) || inCar(game, at.x, at.z, 0.3)) return false;
  if (world.sphere(at.x, ground + 0.75, at.z, 0.26, normal) > 0) return false;
  side.subVectors(at, from).setY(0);
  const d = side.length();
  if (d < 0.05) return true;
  side.divideScalar(d);
  return world.raycast(from.x, ground + 0.35, from.z, side.x, 0, side.z, d, normal) > d - 0.05;
}

const feet = new Vector3();
const LEG = 1; // m from the hips to the feet
const ROUND = 0.55; // m past either end
const BERTH = 0.35; // m past either end that nobody steps on

/** Nobody walks over a patient: where the straight way would, it first leads round the head or the feet. */
export function wayRound(c: Creature, from: Vector3, to: Vector3, out: Vector3): Vector3 {
  rootOf(c, root);
  headOf(c, head);
  way.subVectors(head, root).setY(0);
  if (way.length() < LOW) return out.copy(to);
  way.normalize();
  feet.copy(root).addScaledVector(way, -LEG);
  head.addScaledVector(way, BERTH);
  feet.addScaledVector(way, -BERTH);
  if (!crosses(from, to, head, feet)) return out.copy(to);
  head.addScaledVector(way, ROUND - BERTH);
  feet.addScaledVector(way, BERTH - ROUND);
  const over = (end: Vector3) =>
    Math.hypot(end.x - from.x, end.z - from.z) + Math.hypot(end.x - to.x, end.z - to.z);
  return out.copy(over(head) < over(feet) ? head : feet);
}

/** Whether two stretches meet, seen from above. */
function crosses(a: Vector3, b: Vector3, c: Vector3, d: Vector3): boolean {
  const turn = (p: Vector3, q: Vector3, r: Vector3) => (q.x - p.x) * (r.z - p.z) - (q.z - p.z) * (r.x - p.x);
  return turn(a, b, c) * turn(a, b, d) < 0 && turn(c, d, a) * turn(c, d, b) < 0;
}
