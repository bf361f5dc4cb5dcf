// places.ts: where paramedics appear, and where they kneel or stand to work.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, headOf, rootOf } from '../../body/creature/points';
import { freeSpot, UPRIGHT } from '../../body/mind/beside-body';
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

/** One on each side of who lies; in front of who stands or sits. */
export function workingSpot({ patient }: EmsTeam, { job }: Medic, out: Vector3): Vector3 {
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
