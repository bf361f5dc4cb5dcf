// beside-body.ts: where one kneels to somebody who lies there, and the way to that place.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Creature } from '../creature/creature';
import { headOf, rootOf } from '../creature/points';
import { P } from '../skeleton/particles';
import { isPastEdge } from './edges';
import { inCar } from './obstacles';

export const UPRIGHT = 0.3; // m at most between the head and the hips of who doesn't lie, seen from above

const root = new Vector3();
const head = new Vector3();
const way = new Vector3();
const normal = new Vector3();

const TURNS = [0.4, -0.4, 0.8, -0.8, 1.2, -1.2, 1.6, -1.6, 2, -2, 2.4, -2.4]; // rad
const FURTHER = [0, 0.2]; // m

/** `wanted`, or the nearest place round `from` where somebody can kneel and reach there. */
export function freeSpot(c: Creature, from: Vector3, wanted: Vector3, out: Vector3): Vector3 {
  return findSpot(c, from, wanted, out, canWork, FURTHER) ? out : out.copy(wanted);
}

/** The same for who asks for more of the place. False where there is none. `further`: m of each circle round `from`. */
export function findSpot(
  c: Creature,
  from: Vector3,
  wanted: Vector3,
  out: Vector3,
  suits: typeof canWork,
  further: readonly number[],
): boolean {
  if (suits(c, from, out.copy(wanted))) return true;
  const a0 = Math.atan2(wanted.x - from.x, wanted.z - from.z);
  const r0 = Math.max(0.45, Math.hypot(wanted.x - from.x, wanted.z - from.z));
  for (const more of further) {
    for (const a of TURNS) {
      const r = r0 + more;
      out.set(from.x + r * Math.sin(a0 + a), 0, from.z + r * Math.cos(a0 + a));
      if (suits(c, from, out)) return true;
    }
  }
  return false;
}

const STEP = 0.42; // m: higher up than that nobody kneels beside who lies on a bed

/** Whether nothing fills the place that somebody whose feet are at that height would take up there. */
export function isFreeFor({ world }: Creature, { x, z }: Vector3, feet: number, r: number): boolean {
  const y = world.groundAt(x, z, feet + STEP);
  return SHINS_AND_HIPS.every((over) => world.sphereDyn(x, y + over, z, r, normal) <= 0);
}

const SHINS_AND_HIPS = [0.3, 0.75]; // m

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

// ---- the way round

/** Which way round a body somebody has begun to go: who chose anew at every step would pace to and fro. */
export class Detour {
  side: 1 | -1 | 0 | null = null; // 0: over the body, since nothing else leads on
  private readonly to = new Vector3();
  private until = 0; // s of the walker's clock

  /** Forgets a way to another place. After one that has led nowhere it goes over the body. */
  begin(to: Vector3, time: number): void {
    const same = flat(to.x - this.to.x, to.z - this.to.z) < SAME;
    if (time < this.until && same) return;
    this.side = same && this.side ? 0 : null;
    this.to.copy(to);
    this.until = time + GIVES_UP;
  }
}

const SAME = 0.5; // m
const GIVES_UP = 4; // s
const NEAR = 2; // m: whoever comes from beyond a car goes round that first
const FEET = 0.05; // m that they need beside a body,
const CORNER = 0.25; // and that they keep from its corners on the way round

// Along the body and to its side, m from its root: x and z of what follows
const here = new Vector3();
const there = new Vector3();
const corner = new Vector3();
const at = new Vector3();
const box = { x0: 0, x1: 0, z0: 0, z1: 0 };

/** Nobody walks over a patient: where the straight way would, it first leads round the head or the feet. */
export function wayRound(c: Creature, from: Vector3, to: Vector3, out: Vector3, begun?: Detour): Vector3 {
  out.copy(to);
  rootOf(c, root);
  if (flat(from.x - root.x, from.z - root.z) > NEAR) return out;
  takeOutline(c);
  toBody(from, here);
  toBody(to, there);
  leaveOut(here);
  leaveOut(there);
  if (!isAcross(here, there)) return out;
  const side = begun?.side ?? shorterSide(c, from.y);
  if (begun) begun.side = side;
  if (side === 0 || findRoute(side) === Number.POSITIVE_INFINITY) return out;
  return fromBody(route.first, out);
}

function toBody({ x, z }: Vector3, p: Vector3): void {
  const dx = x - root.x;
  const dz = z - root.z;
  p.set(dx * way.x + dz * way.z, 0, dx * way.z - dz * way.x);
}

const fromBody = ({ x, z }: Vector3, p: Vector3): Vector3 =>
  p.set(root.x + x * way.x + z * way.z, p.y, root.z + x * way.z - z * way.x);

/** What somebody's feet must keep off. Arms are moved aside. */
function takeOutline(c: Creature): void {
  const { def, rag, loco } = c;
  headOf(c, head);
  way.subVectors(head, root).setY(0);
  if (way.length() < UPRIGHT) way.set(Math.sin(loco?.heading ?? 0), 0, Math.cos(loco?.heading ?? 0));
  way.normalize();
  box.x0 = box.z0 = Number.POSITIVE_INFINITY;
  box.x1 = box.z1 = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i] || (def.kind === 'human' && ARMS.has(i))) continue;
    toBody(at.fromArray(rag.x, 3 * i), at);
    const r = def.RADIUS[i] + FEET;
    box.x0 = Math.min(box.x0, at.x - r);
    box.x1 = Math.max(box.x1, at.x + r);
    box.z0 = Math.min(box.z0, at.z - r);
    box.z1 = Math.max(box.z1, at.z + r);
  }
}

/** Who kneels among bent legs stands in the outline: then that ends there. */
function leaveOut({ x, z }: Vector3): void {
  const least = Math.min(x - box.x0, box.x1 - x, z - box.z0, box.z1 - z);
  if (least <= 0) return;
  if (least === x - box.x0) box.x0 = x;
  else if (least === box.x1 - x) box.x1 = x;
  else if (least === z - box.z0) box.z0 = z;
  else box.z1 = z;
}

/** Whether the straight way from p to q leads through the outline. */
function isAcross(p: Vector3, q: Vector3): boolean {
  let enters = 0;
  let leaves = 1;
  for (const [a, b, low, high] of [
    [p.x, q.x, box.x0, box.x1],
    [p.z, q.z, box.z0, box.z1],
  ]) {
    if (a === b && (a <= low || a >= high)) return false;
    const t0 = (low - a) / (b - a);
    const t1 = (high - a) / (b - a);
    enters = Math.max(enters, Math.min(t0, t1));
    leaves = Math.min(leaves, Math.max(t0, t1));
  }
  return leaves - enters > 1e-3;
}

const MOST = 3; // corners on the way round
const route = { first: new Vector3(), last: new Vector3() }; // corners

/** The k-th corner with room beside it, counted round the outline. */
function cornerAt(k: number, p: Vector3): Vector3 {
  const n = k & 3;
  return p.set(
    n === 0 || n === 3 ? box.x0 - CORNER : box.x1 + CORNER,
    0,
    n < 2 ? box.z0 - CORNER : box.z1 + CORNER,
  );
}

/** m of the shortest way round on one side, from corner to corner. Writes the first and the last of them. */
function findRoute(side: 1 | -1): number {
  let least = Number.POSITIVE_INFINITY;
  for (let k = 0; k < 4; k++) {
    if (isAcross(here, cornerAt(k, at))) continue;
    let length = flat(at.x - here.x, at.z - here.z);
    for (let n = 0; n < MOST; n++) {
      cornerAt(k + 4 + n * side, corner);
      length += flat(corner.x - at.x, corner.z - at.z);
      at.copy(corner);
      const whole = length + flat(there.x - at.x, there.z - at.z);
      if (whole >= least || isAcross(at, there)) continue;
      least = whole;
      cornerAt(k, route.first);
      route.last.copy(at);
    }
  }
  return least;
}

/** For who stands at that height. */
function shorterSide(c: Creature, y: number): 1 | -1 | 0 {
  const [left, right] = [lengthBy(c, y, 1), lengthBy(c, y, -1)];
  if (left === Number.POSITIVE_INFINITY && right === Number.POSITIVE_INFINITY) return 0;
  return left < right ? 1 : -1;
}

/** m, Infinity where something stands in the way. */
function lengthBy(c: Creature, y: number, side: 1 | -1): number {
  const length = findRoute(side);
  const { first, last } = route;
  return isOpen(c, y, here, first) && isOpen(c, y, first, last) && isOpen(c, y, last, there)
    ? length
    : Number.POSITIVE_INFINITY;
}

const LOOKS = 0.25; // m between two places on the way

function isOpen(c: Creature, y: number, p: Vector3, q: Vector3): boolean {
  const n = Math.ceil(flat(q.x - p.x, q.z - p.z) / LOOKS);
  for (let k = 1; k <= n; k++) {
    fromBody(head.lerpVectors(p, q, k / n), head);
    if (isPastEdge(c.world, head.x, y, head.z) || inCar(c.game, head.x, head.z, 0.1)) return false;
    if (!isFreeFor(c, head, y, WALKS)) return false;
  }
  return true;
}

const WALKS = 0.22; // m, radius

// ---- off the body itself

const ARMS: ReadonlySet<number> = new Set([
  ...[P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R, P.HUM_L, P.HUM_R, P.FA_L, P.FA_R],
]);

/** m on the ground from a place to the nearest part of a body, below 0 on it. A person's arms give way. */
export function gapTo({ def, rag }: Creature, { x, z }: Vector3): number {
  const { RADIUS, kind, NP } = def;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < NP; i++) {
    if (rag.detached[i] || (kind === 'human' && ARMS.has(i))) continue;
    const dx = x - rag.x[3 * i];
    const dz = z - rag.x[3 * i + 2];
    least = Math.min(least, Math.sqrt(dx * dx + dz * dz) - RADIUS[i]);
  }
  return least;
}
