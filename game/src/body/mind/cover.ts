// cover.ts: places behind something real, seen from the eye of who shoots, and how low one must crouch there.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { WalkArea } from '../../world/course';
import { floorAt, levelAt } from '../../world/floor';
import type { Nav } from '../../world/nav';
import { wallBefore } from '../../world/sight';
import type { Human } from '../human/human';
import type { Brain } from './brain';
import { needsSteps, stepsLead } from './edges';
import { footprint } from './footprint';
import { threatEye } from './looking';
import { inDoorway, intoCar } from './obstacles';
import { wayOffRoof } from './off-roof';
import { wayLength } from './steering';
import { LEVELS } from './tables';

export interface CoverSpot {
  x: number;
  z: number;
  level: number; // of `LEVELS`: the least crouch that hides a person here
  crouch: number; // 0..1, of that level
  low: boolean; // nobody can stand here unseen
  over: number; // level from which the foe is seen over the top, -1 none
  peek: { x: number; z: number } | null; // beside the cover's end, where the foe is seen
  score: number;
  way: number[] | null; // x, z, x, z ... round walls, when one was looked for
  detour: number; // m that the way there is at least longer than the straight line
}

export interface CoverWish {
  maxR?: number; // m; 14
  free?(x: number, z: number): boolean;
  foe?: Vector3; // chest of an enemy to fire back at
  range?: number; // m, of the own weapon
  walks?: boolean; // counts the way around walls; a place without any is out
}

// ---- sight

const from = new Vector3();
const way = new Vector3();

/** Whether the world, a closed door or the body of a parked car lies between two points. */
export function losBlocked(
  { world, doors, cars }: Game,
  ox: number,
  oy: number,
  oz: number,
  tx: number,
  ty: number,
  tz: number,
): boolean {
  from.set(ox, oy, oz);
  way.set(tx, ty, tz).sub(from);
  const d = way.length() || 1e-6;
  way.divideScalar(d);
  if (wallBefore(world, from, way, d - 0.12)) return true;
  if (doors?.occludes(from, way, d - 0.2)) return true;
  for (const car of cars) if (carSolidT(car, from, way, d - 0.1) >= 0) return true;
  return false;
}

const MOVES = 1.5; // m/s from which a car hides nobody
const local = new Vector3();
const dir = new Vector3();

const hides = ({ kind, speed }: Car): boolean => kind !== 'moto' && Math.abs(speed) <= MOVES;

/** m along a ray to the body of a car under its windows, -1 when it passes. */
function carSolidT(car: Car, o: Vector3, d: Vector3, maxT: number): number {
  if (!hides(car)) return -1;
  const { wid, len, y0, y1, bus } = car.spec;
  const sill = y0 + (y1 - y0) * (bus ? 0.25 : 0.55);
  if (car.tumble) {
    local.copy(o).applyMatrix4(car.inv);
    dir.copy(d).transformDirection(car.inv);
  } else {
    intoCar(car, o.x - car.pos.x, o.z - car.pos.z, local).y = o.y - car.pos.y;
    intoCar(car, d.x, d.z, dir).y = d.y;
  }
  span[0] = 0;
  span[1] = maxT;
  const w = wid / 2 - 0.05;
  const l = len / 2 - 0.12;
  const hit = clip(local.x, dir.x, -w, w) && clip(local.y, dir.y, 0.25, sill) && clip(local.z, dir.z, -l, l);
  return hit ? span[0] : -1;
}

const span = new Float64Array(2); // m, the stretch of a ray inside a box

/** Cuts the stretch down to where lo <= p + t d <= hi. False when nothing is left. */
function clip(p: number, d: number, lo: number, hi: number): boolean {
  if (Math.abs(d) < 1e-8) return p >= lo && p <= hi;
  const a = (lo - p) / d;
  const b = (hi - p) / d;
  span[0] = Math.max(span[0], Math.min(a, b));
  span[1] = Math.min(span[1], Math.max(a, b));
  return span[0] <= span[1];
}

const DEEPEST = LEVELS.length - 1;
const CROWN = 0.06; // m that may show
const EYES = 0.1; // m under the top of the head

/**
 * The least crouch that hides a person at (x, z) from an eye at `th`; -1 when even the deepest is seen.
 * `before`: what it was a moment ago, which two rays mostly confirm.
 */
export function hideLevel(
  G: Game,
  th: Vector3,
  x: number,
  z: number,
  y0 = floorAt(G.world, x, z),
  before = -1,
): number {
  const hidden = (level: number): boolean =>
    losBlocked(G, th.x, th.y, th.z, x, y0 + LEVELS[level].head - CROWN, z);
  if (before >= 0 && hidden(before) && (before === 0 || !hidden(before - 1))) return before;
  if (!hidden(DEEPEST)) return -1; // one ray for the many places without any cover
  for (let level = 0; level < DEEPEST; level++) if (hidden(level)) return level;
  return DEEPEST;
}

// ---- places to look at

const MOST_PLACES = 44;
const OFF = 0.45; // m from the face of a wall
const CORNER = 0.32; // m that a place at a wall's end lies inside it
const BEYOND = 0.5; // m past the end, where one peeks

/** x and z of each place, then those of its peek point or NaN. */
const places = new Float64Array(4 * MOST_PLACES);
let count = 0;

const boxes = new Int32Array(256);

function collectPlaces(h: Human, th: Vector3, maxR: number): void {
  count = 0;
  boxPlaces(h, th, maxR);
  carPlaces(h, th, maxR);
  const pos = h.loco.root;
  for (let n = 0; n < 8; n++) {
    const a = 2 * Math.PI * Math.random();
    const r = uniform(3, maxR);
    addPlace(pos, maxR, pos.x + r * Math.sin(a), pos.z + r * Math.cos(a));
  }
}

function addPlace(
  pos: Vector3,
  maxR: number,
  x: number,
  z: number,
  peekX = Number.NaN,
  peekZ = Number.NaN,
): void {
  if (count >= MOST_PLACES || flat(x - pos.x, z - pos.z) > maxR) return;
  const k = 4 * count++;
  places[k] = x;
  places[k + 1] = z;
  places[k + 2] = peekX;
  places[k + 3] = peekZ;
}

/** Around boxes that stand on the ground and are large enough to hide behind. */
function boxPlaces({ world, loco }: Human, th: Vector3, maxR: number): void {
  const { x, z } = loco.root;
  const found = world.boxesIn(x - maxR, z - maxR, x + maxR, z + maxR, boxes);
  const b = world.boxes;
  for (let i = 0; i < found; i++) {
    const k = 6 * boxes[i];
    const floor = levelAt(world, (b[k] + b[k + 3]) / 2, (b[k + 2] + b[k + 5]) / 2);
    const wide = b[k + 3] - b[k];
    const deep = b[k + 5] - b[k + 2];
    const high = b[k + 4] - Math.max(floor, b[k + 1]);
    if (b[k + 1] > floor + 0.35 || high < 0.85 || Math.max(wide, deep) < 0.45) continue;
    faces(loco.root, th, maxR, b[k] + wide / 2, b[k + 2] + deep / 2, 1, 0, wide / 2, deep / 2);
  }
}

function carPlaces(h: Human, th: Vector3, maxR: number): void {
  const pos = h.loco.root;
  for (const car of h.game.cars) {
    const { x, z, hw, hl } = footprint(car);
    if (!hides(car) || car === h.ride?.car || flat(x - pos.x, z - pos.z) > maxR + 3) continue;
    faces(pos, th, maxR, x, z, Math.cos(car.heading), -Math.sin(car.heading), hw, hl);
  }
}

/** Places along the sides of a rectangle that look away from the shooter. ha lies along the axis (ax, az). */
function faces(
  pos: Vector3,
  th: Vector3,
  maxR: number,
  cx: number,
  cz: number,
  ax: number,
  az: number,
  ha: number,
  hb: number,
): void {
  const fromX = cx - th.x;
  const fromZ = cz - th.z;
  const away = 0.15 * flat(fromX, fromZ);
  for (let side = 0; side < 4; side++) {
    const acrossA = side < 2;
    const sign = side % 2 ? -1 : 1;
    const nx = sign * (acrossA ? ax : -az);
    const nz = sign * (acrossA ? az : ax);
    if (nx * fromX + nz * fromZ <= away) continue;
    const ux = acrossA ? -az : ax;
    const uz = acrossA ? ax : az;
    const out = (acrossA ? ha : hb) + OFF;
    const half = acrossA ? hb : ha;
    const fx = cx + nx * out;
    const fz = cz + nz * out;
    const nearest = (pos.x - fx) * ux + (pos.z - fz) * uz;
    const s = Math.max(0.3 - half, Math.min(half - 0.3, nearest));
    addPlace(pos, maxR, fx + ux * s, fz + uz * s);
    if (half <= 0.45) continue;
    for (let end = 1; end >= -1; end -= 2) {
      const at = end * (half - CORNER);
      const peek = end * (half + BEYOND);
      addPlace(pos, maxR, fx + ux * at, fz + uz * at, fx + ux * peek, fz + uz * peek);
    }
  }
}

// ---- the search

export function findCover(h: Human, th: Vector3, wish: CoverWish = {}): CoverSpot | null {
  collectPlaces(h, th, wish.maxR ?? 14);
  const spots: CoverSpot[] = [];
  let least = Number.NEGATIVE_INFINITY; // what a place must be worth, when the way there doesn't matter
  for (let k = 0; k < 4 * count; k += 4) {
    const spot = judge(h, th, wish, places[k], places[k + 1], places[k + 2], places[k + 3], least);
    if (!spot) continue;
    spots.push(spot);
    if (!wish.walks) least = Math.max(least, spot.score);
  }
  return wish.walks ? bestByWay(h, spots) : mostPromising(spots);
}

/**
 * A way round walls only makes a place worse, so they are looked for from the most promising place on, until one whose way
 * is known leads: 2 paths, not 5.4. When the frame's searches are spent, the best known one will do.
 */
function bestByWay({ game: { nav }, loco: { root } }: Human, spots: CoverSpot[]): CoverSpot | null {
  const reachable = spots.filter(({ x, z }) => nav.joined(root.x, root.z, x, z));
  for (;;) {
    const spot = mostPromising(reachable);
    if (!spot || spot.way || nav.off || nav.clear(root.x, root.z, spot.x, spot.z)) return spot;
    if (nav.budget <= 0) return mostPromising(reachable.filter(({ way }) => way)) ?? spot;
    nav.budget--;
    spot.way = nav.path(root.x, root.z, spot.x, spot.z);
    learnFrom(spot, reachable, root, nav);
  }
}

const worth = ({ score, detour }: CoverSpot): number => score - PER_METRE * detour;

function mostPromising(spots: readonly CoverSpot[]): CoverSpot | null {
  let best: CoverSpot | null = null;
  for (const spot of spots) if (!best || worth(spot) > worth(best)) best = spot;
  return best;
}

/** The far side of a wall may be round the whole house, and so is all that lies beside a place there. */
function learnFrom(found: CoverSpot, spots: readonly CoverSpot[], root: Vector3, nav: Nav): void {
  const length = found.way ? wayLength(found.way, root) : Number.POSITIVE_INFINITY;
  for (const spot of spots) {
    const apart = flat(spot.x - found.x, spot.z - found.z);
    if (spot !== found && (spot.way || !nav.clear(found.x, found.z, spot.x, spot.z))) continue;
    spot.detour = Math.max(spot.detour, length - apart - flat(spot.x - root.x, spot.z - root.z));
  }
}

const TOO_NEAR = 2.2; // m from the shooter
const PER_METRE = 0.4; // score that a place loses for each m to it

function judge(
  h: Human,
  th: Vector3,
  wish: CoverWish,
  x: number,
  z: number,
  peekX: number,
  peekZ: number,
  least: number,
): CoverSpot | null {
  const { world, game, loco } = h;
  if (world.blocked(x, z, 0.32) || (wish.free && !wish.free(x, z))) return null;
  const away = flat(x - loco.root.x, z - loco.root.z);
  const fromThreat = flat(x - th.x, z - th.z);
  if (fromThreat < TOO_NEAR || (away > 1.5 && runsAtThreat(loco.root, th, x, z, away))) return null;
  const most = 12 - PER_METRE * away + 0.12 * Math.min(fromThreat, 20) + 0.8 * Math.random();
  if (most <= least) return null; // before its rays, which only make it worse
  const level = hideLevel(game, th, x, z);
  if (level < 0 || most - 1.2 * level <= least) return null;
  const spot: CoverSpot = {
    x,
    z,
    level,
    crouch: LEVELS[level].crouch,
    low: level > 0,
    over: -1,
    peek: null,
    way: null,
    detour: 0,
    score: most - 1.2 * level - 9 * claims(h, x, z),
  };
  if (wish.foe) judgeFire(h, spot, wish.foe, wish.range, peekX, peekZ);
  return spot;
}

/** Toward the threat and nearer to it. */
function runsAtThreat(pos: Vector3, th: Vector3, x: number, z: number, away: number): boolean {
  const tx = th.x - pos.x;
  const tz = th.z - pos.z;
  const d0 = flat(tx, tz) || 1;
  const cos = ((x - pos.x) * tx + (z - pos.z) * tz) / (away * d0);
  return cos > 0.35 && flat(x - th.x, z - th.z) < d0;
}

/** How many others hide there or run there to hide. */
function claims(h: Human, x: number, z: number): number {
  let n = 0;
  const { creatures } = h.game;
  for (let i = 0; i < creatures.length; i++) {
    const o = creatures[i];
    const claimed = o.brain?.coverPt;
    if (o !== h && claimed && !o.phys.dead && flat(claimed.x - x, claimed.z - z) < 1) n++;
  }
  return n;
}

/** Whether one can fire back from there, over the top or round the end. */
function judgeFire(
  h: Human,
  spot: CoverSpot,
  foe: Vector3,
  range: number | undefined,
  px: number,
  pz: number,
): void {
  const { x, z, level } = spot;
  const floor = levelAt(h.world, x, z);
  const sees = (ex: number, ez: number, stance: number): boolean =>
    !losBlocked(h.game, ex, floor + LEVELS[stance].head - EYES, ez, foe.x, foe.y, foe.z);
  for (let stance = level - 1; stance >= 0 && spot.over < 0; stance--) {
    if (sees(x, z, stance)) spot.over = stance;
  }
  const hasEnd = spot.over < 0 && !Number.isNaN(px) && !h.world.blocked(px, pz, 0.3);
  if (hasEnd && sees(px, pz, Math.min(level, 2))) spot.peek = { x: px, z: pz };
  if (spot.over < 0 && !spot.peek) spot.score -= 7;
  if (range !== undefined) spot.score -= 0.8 * Math.max(0, flat(foe.x - x, foe.z - z) - range);
}

// ---- where a frightened person runs

const NO_CLAIM = 1e9; // m, off every map
const REMEMBERS = 10; // s

const eye = new Vector3();

export function pickCover(b: Brain, pos: Vector3): void {
  threatEye(b, eye);
  const { world } = b.h;
  const free = (x: number, z: number): boolean =>
    !b._inCar(x, z) && !failedAt(b, x, z) && !inDoorway(world, x, z);
  const spot = needsSteps(world, pos) ? null : findCover(b.h, eye, { maxR: 15, free, walks: true });
  if (!spot) {
    b.coverLevel = -1;
    b.coverPt?.set(NO_CLAIM, 0, NO_CLAIM);
    pickDistance(b, pos);
    return;
  }
  const { x, z, way } = spot;
  b.dest.set(x, 0, z);
  b.hasDest = b.destCover = true;
  if (way) b.h._nav = { dx: x, dz: z, t: b.h.time, pts: way, i: 0, lookT: 0 };
  b.coverLow = spot.low;
  b.coverLevel = spot.level;
  b.coverPt ??= new Vector3();
  b.coverPt.copy(b.dest);
}

function failedAt(b: Brain, x: number, z: number): boolean {
  for (const bad of b._badCv) {
    if (b.h.time - bad.t < REMEMBERS && flat(bad.x - x, bad.z - z) < 1.5) return true;
  }
  return false;
}

/** Without cover anywhere: far from the threat, and out of its sight if that can be had. */
function pickDistance(b: Brain, pos: Vector3): void {
  const { world, game } = b.h;
  const bySteps = needsSteps(world, pos);
  b.hasDest = bySteps && wayOffRoof(b.h, pos, b.dest);
  if (b.hasDest) {
    b.coverLow = b.destCover = false;
    return;
  }
  const d0 = flat(eye.x - pos.x, eye.z - pos.z);
  let best = Number.NEGATIVE_INFINITY;
  for (let n = 0; n < 16; n++) {
    farPlace(world.walk, pos, refuge);
    const { x, z } = refuge;
    const r = flat(x - pos.x, z - pos.z);
    if (b._inCar(x, z) || inDoorway(world, x, z)) continue;
    // Nobody runs against the walls of a locked room, nor against a platform from below.
    const open = bySteps
      ? stepsLead(world, pos, x, z)
      : !world.blocked(x, z, 0.55) && game.nav.joined(pos.x, pos.z, x, z);
    if (!open) continue;
    const far = flat(x - eye.x, z - eye.z);
    const hidden = walled(b, x, 1.3, z);
    const low = !hidden && walled(b, x, 0.8, z);
    let score = 0.6 * Math.min(far, 26) - 0.25 * r + 1.5 * Math.random() + (hidden ? 10 : low ? 7 : 0);
    if (((x - pos.x) * (eye.x - pos.x) + (z - pos.z) * (eye.z - pos.z)) / (r * (d0 || 1)) > 0.2) score -= 12;
    if (far < d0 + 2) score -= 6;
    if (score <= best) continue;
    best = score;
    b.dest.set(x, 0, z);
    b.hasDest = true;
    b.coverLow = low;
    b.destCover = hidden || low;
  }
}

const FAR = 17; // m
const INSET = 0.55; // m from the walking area's edge
const refuge = new Vector3();

/** By chance around a person; inside the area where people may walk, or nearly all would lie behind a small map's walls. */
function farPlace(walk: WalkArea | null, pos: Vector3, out: Vector3): void {
  if (walk) {
    const x = uniform(Math.max(walk.x0 + INSET, pos.x - FAR), Math.min(walk.x1 - INSET, pos.x + FAR));
    out.set(x, 0, uniform(Math.max(walk.z0 + INSET, pos.z - FAR), Math.min(walk.z1 - INSET, pos.z + FAR)));
    return;
  }
  const a = 2 * Math.PI * Math.random();
  const r = uniform(4, FAR);
  out.set(pos.x + r * Math.sin(a), 0, pos.z + r * Math.cos(a));
}

/** Whether a wall hides the point y m over the floor from the threat's eye. */
function walled({ h }: Brain, x: number, y: number, z: number): boolean {
  way.set(x, floorAt(h.world, x, z) + y, z).sub(eye);
  const d = way.length();
  way.divideScalar(d || 1);
  return wallBefore(h.world, eye, way, d - 0.4);
}
