// beside-body.ts: where one kneels to somebody who lies there, and the way to that place.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Creature } from '../creature/creature';
import { headOf, rootOf } from '../creature/points';
import { isPastEdge } from './edges';
import { inCar } from './obstacles';

export const UPRIGHT = 0.3; // m at most between the head and the hips of who doesn't lie, seen from above

const root = new Vector3();
const head = new Vector3();
const way = new Vector3();
const normal = new Vector3();

const TURNS = [0.4, -0.4, 0.8, -0.8, 1.2, -1.2, 1.6, -1.6, 2, -2, 2.4, -2.4]; // rad

/** `wanted`, or the nearest place round `from` where somebody can kneel and reach there. */
export function freeSpot(c: Creature, from: Vector3, wanted: Vector3, out: Vector3): Vector3 {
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

const KNEELS = 0.26; // m, radius
const side = new Vector3();
const low = new Vector3();

/** Whether somebody can kneel there and reach the part of the body that lies at `from`. */
export function canWork({ world, game }: Creature, from: Vector3, at: Vector3): boolean {
  const ground = world.groundAt(from.x, from.z, from.y + 0.3);
  if (isPastEdge(world, at.x, ground, at.z) || inCar(game, at.x, at.z, 0.3)) return false;
  if (world.sphereDyn(at.x, ground + 0.75, at.z, KNEELS, normal) > 0) return false;
  if (game.doors?.blocks(at.x, at.z, KNEELS)) return false;
  side.subVectors(at, from).setY(0);
  const d = side.length();
  if (d < 0.05) return true;
  side.divideScalar(d);
  low.set(from.x, ground + 0.35, from.z);
  if (world.raycast(low.x, low.y, low.z, side.x, 0, side.z, d, normal) <= d - 0.05) return false;
  return !game.doors?.raycast(low, side, d);
}

const feet = new Vector3();
const LEG = 1; // m from the hips to the feet
const ROUND = 0.55; // m past either end
const BERTH = 0.35; // m past either end that nobody steps on
const NEAR = 2; // m: whoever comes from beyond a car goes round that first

/** Which way round a body somebody has begun to go: who chose anew at every step would pace to and fro. */
export class Detour {
  end: 'head' | 'feet' | null = null;
  past = false; // that end
  private readonly to = new Vector3();
  private until = 0; // s of the walker's clock

  /** Forgets a way to another place, and one that leads nowhere. */
  begin(to: Vector3, time: number): void {
    if (time < this.until && flat(to.x - this.to.x, to.z - this.to.z) < SAME) return;
    this.end = null;
    this.past = false;
    this.to.copy(to);
    this.until = time + GIVES_UP;
  }
}

const SAME = 0.5; // m
const GIVES_UP = 6; // s
const REACHED = 0.3; // m

/** Nobody walks over a patient: where the straight way would, it first leads round the head or the feet. */
export function wayRound(c: Creature, from: Vector3, to: Vector3, out: Vector3, begun?: Detour): Vector3 {
  rootOf(c, root);
  headOf(c, head);
  way.subVectors(head, root).setY(0);
  if (way.length() < UPRIGHT || begun?.past) return out.copy(to);
  way.normalize();
  feet.copy(root).addScaledVector(way, -LEG);
  head.addScaledVector(way, BERTH);
  feet.addScaledVector(way, -BERTH);
  const isFar = flat(from.x - root.x, from.z - root.z) > NEAR;
  if (!begun?.end && (isFar || !crosses(from, to, head, feet))) return out.copy(to);
  head.addScaledVector(way, ROUND - BERTH);
  feet.addScaledVector(way, BERTH - ROUND);
  const end = begun?.end ?? shorterWay(c, from, to);
  if (!end) return out.copy(to);
  out.copy(end === 'head' ? head : feet);
  if (!begun) return out;
  begun.end = end;
  begun.past = flat(out.x - from.x, out.z - from.z) < REACHED;
  return begun.past ? out.copy(to) : out;
}

/** Round the head or the feet; null where both lie against a wall. */
function shorterWay(c: Creature, from: Vector3, to: Vector3): 'head' | 'feet' | null {
  const over = (end: Vector3) =>
    hasRoom(c, end)
      ? Math.hypot(end.x - from.x, end.z - from.z) + Math.hypot(end.x - to.x, end.z - to.z)
      : Number.POSITIVE_INFINITY;
  const [byHead, byFeet] = [over(head), over(feet)];
  if (byHead === byFeet) return null;
  return byHead < byFeet ? 'head' : 'feet';
}

function hasRoom({ world, game }: Creature, { x, z }: Vector3): boolean {
  const ground = world.groundAt(root.x, root.z, root.y + 0.3);
  if (isPastEdge(world, x, ground, z) || inCar(game, x, z, 0.1)) return false;
  return world.sphereDyn(x, ground + 0.75, z, 0.26, normal) <= 0;
}

/** Whether two stretches meet, seen from above. */
function crosses(a: Vector3, b: Vector3, c: Vector3, d: Vector3): boolean {
  const turn = (p: Vector3, q: Vector3, r: Vector3) => (q.x - p.x) * (r.z - p.z) - (q.z - p.z) * (r.x - p.x);
  return turn(a, b, c) * turn(a, b, d) < 0 && turn(c, d, a) * turn(c, d, b) < 0;
}
