// beside-body.ts: where one kneels to somebody who lies there, and the way to that place.

import { Vector3 } from 'three';
import { FRACTION, flat } from '../../core/maths';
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

const TURNS = [0.4, -0.4, 0.8, -0.8, 1.2, -1.2, 1.6, -1.6, 2, -2, 2.4, -2.4, 2.8, -2.8]; // rad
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

const STEP = 0.2; // m: nobody kneels on a seat or on the frame of a bed
const SHINS = 0.3; // m
const HIPS = 0.75;

/** Whether nothing fills the place that somebody whose feet are at the height y takes up there. */
export function isFreeFor({ world }: Creature, { x, z }: Vector3, y: number, r: number): boolean {
  const ground = world.groundAt(x, z, y + STEP);
  return (
    world.sphereDyn(x, ground + SHINS, z, r, normal) <= 0 &&
    world.sphereDyn(x, ground + HIPS, z, r, normal) <= 0
  );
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

const ARMS: ReadonlySet<number> = new Set([
  ...[P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R, P.HUM_L, P.HUM_R, P.FA_L, P.FA_R],
]);

/** Arms are moved aside. */
const givesWay = ({ def, rag }: Creature, i: number): boolean =>
  rag.detached[i] !== 0 || (def.kind === 'human' && ARMS.has(i));

/** m on the ground from a place to the nearest part of a body, below 0 on it. */
export function gapTo(c: Creature, { x, z }: Vector3): number {
  const { rag, def } = c;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < def.NP; i++) {
    if (givesWay(c, i)) continue;
    least = Math.min(least, flat(x - rag.x[3 * i], z - rag.x[3 * i + 2]) - def.RADIUS[i]);
  }
  return least;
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

/** Nobody walks over a patient: where the straight way would, it first leads round the head or the feet. */
export function wayRound(c: Creature, from: Vector3, to: Vector3, out: Vector3, begun?: Detour): Vector3 {
  rootOf(c, root);
  if (flat(from.x - root.x, from.z - root.z) > NEAR) return out.copy(to);
  takeOutline(c);
  toBody(from, here);
  toBody(to, there);
  leaveOut(here);
  leaveOut(there);
  if (!isAcross(here, there)) return out.copy(to);
  const side = begun?.side ?? shorterSide(c, from.y);
  if (begun) begun.side = side;
  return side !== 0 && findRoute(side) < Number.POSITIVE_INFINITY ? fromBody(first, out) : out.copy(to);
}

// The outline, and places as seen from the body: x m from the hips towards the head, z to its side
const outline = { x0: FRACTION, x1: FRACTION, z0: FRACTION, z1: FRACTION };
const here = new Vector3();
const there = new Vector3();
const at = new Vector3();
const next = new Vector3();

const FEET = 0.05; // m that they need beside a body,
const CORNER = 0.25; // and that they keep more from the corners of its outline on the way round

function toBody({ x, z }: Vector3, out: Vector3): void {
  const dx = x - root.x;
  const dz = z - root.z;
  out.set(dx * way.x + dz * way.z, 0, dx * way.z - dz * way.x);
}

const fromBody = ({ x, z }: Vector3, out: Vector3): Vector3 =>
  out.set(root.x + x * way.x + z * way.z, 0, root.z + x * way.z - z * way.x);

function takeOutline(c: Creature): void {
  const { def, rag, loco } = c;
  way.subVectors(headOf(c, head), root).setY(0);
  if (way.length() < UPRIGHT) way.set(Math.sin(loco?.heading ?? 0), 0, Math.cos(loco?.heading ?? 0));
  way.normalize();
  outline.x0 = outline.z0 = Number.POSITIVE_INFINITY;
  outline.x1 = outline.z1 = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < def.NP; i++) {
    if (givesWay(c, i)) continue;
    toBody(at.fromArray(rag.x, 3 * i), at);
    const r = def.RADIUS[i] + FEET;
    outline.x0 = Math.min(outline.x0, at.x - r);
    outline.x1 = Math.max(outline.x1, at.x + r);
    outline.z0 = Math.min(outline.z0, at.z - r);
    outline.z1 = Math.max(outline.z1, at.z + r);
  }
}

/** Who kneels among bent legs is in the outline: then it ends there. */
function leaveOut({ x, z }: Vector3): void {
  const { x0, x1, z0, z1 } = outline;
  const least = Math.min(x - x0, x1 - x, z - z0, z1 - z);
  if (least <= 0) return;
  if (least === x - x0) outline.x0 = x;
  else if (least === x1 - x) outline.x1 = x;
  else if (least === z - z0) outline.z0 = z;
  else outline.z1 = z;
}

const within = { from: FRACTION, to: FRACTION }; // 0..1 of the way from one place to another

/** Whether the straight way from p to q leads through the outline. */
function isAcross(p: Vector3, q: Vector3): boolean {
  within.from = 0;
  within.to = 1;
  narrow(p.x, q.x, outline.x0, outline.x1);
  narrow(p.z, q.z, outline.z0, outline.z1);
  return within.to - within.from > 0.001;
}

/** To where a coordinate that goes from a to b lies between two others. */
function narrow(a: number, b: number, low: number, high: number): void {
  if (a === b) {
    if (a <= low || a >= high) within.to = 0;
    return;
  }
  const t0 = (low - a) / (b - a);
  const t1 = (high - a) / (b - a);
  within.from = Math.max(within.from, Math.min(t0, t1));
  within.to = Math.min(within.to, Math.max(t0, t1));
}

const MOST = 3; // corners on the way
const first = new Vector3(); // of them
const last = new Vector3();

/** Of the four, counted round the outline. */
function cornerAt(k: number, out: Vector3): Vector3 {
  const n = k & 3;
  const { x0, x1, z0, z1 } = outline;
  return out.set(n === 0 || n === 3 ? x0 - CORNER : x1 + CORNER, 0, n < 2 ? z0 - CORNER : z1 + CORNER);
}

/** m of the shortest way from corner to corner on one side, Infinity without any. Writes the first and the last corner. */
function findRoute(side: 1 | -1): number {
  let least = Number.POSITIVE_INFINITY;
  for (let k = 0; k < 4; k++) {
    if (isAcross(here, cornerAt(k, at))) continue;
    let length = at.distanceTo(here);
    for (let n = 0; n < MOST; n++) {
      cornerAt(k + 4 + n * side, next);
      length += next.distanceTo(at);
      at.copy(next);
      const whole = length + at.distanceTo(there);
      if (whole >= least || isAcross(at, there)) continue;
      least = whole;
      cornerAt(k, first);
      last.copy(at);
    }
  }
  return least;
}

/** For who stands at the height y. */
function shorterSide(c: Creature, y: number): 1 | -1 | 0 {
  const left = lengthBy(c, y, 1);
  const right = lengthBy(c, y, -1);
  if (left === Number.POSITIVE_INFINITY && right === left) return 0;
  return left < right ? 1 : -1;
}

/** m, Infinity where something stands in the way. */
function lengthBy(c: Creature, y: number, side: 1 | -1): number {
  const length = findRoute(side);
  if (length === Number.POSITIVE_INFINITY) return length;
  const open = isOpen(c, y, here, first) && isOpen(c, y, first, last) && isOpen(c, y, last, there);
  return open ? length : Number.POSITIVE_INFINITY;
}

const LOOKS = 0.25; // m between two of them
const SHOULDERS = 0.22; // m, radius

function isOpen(c: Creature, y: number, p: Vector3, q: Vector3): boolean {
  const n = Math.ceil(p.distanceTo(q) / LOOKS);
  for (let k = 1; k <= n; k++) {
    fromBody(at.lerpVectors(p, q, k / n), at);
    if (isPastEdge(c.world, at.x, y, at.z) || inCar(c.game, at.x, at.z, 0.1)) return false;
    if (!isFreeFor(c, at, y, SHOULDERS)) return false;
  }
  return true;
}
