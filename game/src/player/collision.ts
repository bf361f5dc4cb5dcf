// collision.ts: the player's cylinder against everything solid. One pass a move: ceiling, ground, vehicles,
// moving colliders, doors, then the static boxes, so that walls win; people come last and give way.

import { Vector3 } from 'three';
import { clamp } from '../core/maths';
import { S } from '../core/settings';
import { STEP } from '../world/floor';
import type { DynamicSet, World } from '../world/world';
import { type Bystander, PUSH, pushThrough } from './bystanders';
import type { Player } from './player';

const CONTACT = 0.06; // m: lower steps down keep the feet on the ground
const ROUNDING = 1e-5; // m: box edges are 32-bit numbers
const PASSES = 4; // of pushing out of the boxes: the first out of faces alone, the last out of high ones
const HEAD = 0.7; // x of the radius: how wide the head is
const SHOULDERS = 0.2; // m below the top of the head: as wide as the rest
const SQUEEZE = 0.01; // m by which somebody may be too wide for a gap
const AROUND = 16; // places around the feet where loose objects are felt for
const WALKS_OVER = 0.3; // m above a walker's feet up to which loose objects don't push

const from = new Vector3(); // where the player stood before a push
const way = new Vector3(); // of that push
const spot = new Vector3();
const noVelocity = new Vector3();
const came = new Vector3(); // velocity before the pushes
const normal = new Vector3(); // of a push, and of the one before it
const last = new Vector3();
const buffer = new Int32Array(1024);
let near: Int32Array = buffer; // boxes of the last `nearBoxes`

export function collide(P: Player, humans: readonly Bystander[]): void {
  grow(P);
  const r = radiusOf(P);
  const tall = tallness(P);
  keepUnderCeiling(P, r, tall);
  standOnGround(P, r);
  P._prevHead = P.position.y + tall;
  from.copy(P.position);
  const cabin = meetCars(P, r);
  meetMovers(P, r, cabin);
  meetBoxes(P, r, P.position.y + tall);
  meetPeople(P, humans);
}

export function meetPeople(P: Player, humans: readonly Bystander[]): void {
  if (humans.length === 0) return;
  const r = radiusOf(P);
  const head = P.position.y + tallness(P);
  for (let i = 0; i < humans.length; i++) pushThrough(P, humans[i], r, head);
}

// ---- how large the cylinder is

/** m */
export const radiusOf = (P: Player): number => S.player.radius * filled(P) * (P.world.playerRadiusK ?? 1);

/** m, standing. */
export const heightOf = (P: Player): number => S.player.height * filled(P);

/** m, at this moment. */
const tallness = (P: Player): number => heightOf(P) * (1 - 0.35 * P.crouch);

/** Share of the size that the player has chosen. */
const filled = ({ _size }: Player): number => _size / S.debug.playerSize;

/**
 * Somebody larger than before, or put elsewhere, only fills the room that there is. Walls would else push a giant out of a
 * bedroom, and whoever shrinks again would stand behind them.
 */
function grow(P: Player): void {
  const size = S.debug.playerSize;
  if (P._prevHead === null) P._size = Math.min(P._size, 1);
  if (P._size > size || (P._size < size && findRoom(P))) P._size = size;
}

/** Steps away from what would be too near, where nothing is in the way. */
function findRoom(P: Player): boolean {
  const { position: p, world } = P;
  const r = S.player.radius * (world.playerRadiusK ?? 1);
  const head = p.y + S.player.height;
  pushOut(P, spot.copy(p), noVelocity.set(0, 0, 0), r, p.y + STEP, head);
  if (!isFree(world, spot, r - SQUEEZE, p.y + STEP, head) || !canReach(P, spot)) return false;
  p.copy(spot);
  return true;
}

function canReach(P: Player, { x, z }: Vector3): boolean {
  const { position: p, world } = P;
  const r = radiusOf(P);
  const steps = Math.ceil(Math.hypot(x - p.x, z - p.z) / r);
  for (let i = 1; i <= steps; i++) {
    way.set(p.x + ((x - p.x) * i) / steps, p.y, p.z + ((z - p.z) * i) / steps);
    if (!isFree(world, way, r - SQUEEZE, p.y + STEP, p.y + Math.max(heightOf(P), 2 * STEP))) return false;
  }
  return true;
}

/** Lists the boxes near a rectangle in ascending order, so that the grid has no say in the result. */
function nearBoxes(W: World, x0: number, z0: number, x1: number, z1: number): number {
  const count = W.boxesIn(x0, z0, x1, z1, buffer);
  if (count >= buffer.length) {
    near = W._allIdx;
    return W.boxCount;
  }
  near = buffer;
  for (let i = 1; i < count; i++) {
    const box = buffer[i];
    let k = i - 1;
    for (; k >= 0 && buffer[k] > box; k--) buffer[k + 1] = buffer[k];
    buffer[k + 1] = box;
  }
  return count;
}

// ---- up and down

function keepUnderCeiling(P: Player, r: number, tall: number): void {
  const { position: p, velocity } = P;
  const standing = p.y + heightOf(P);
  const ceiling = lowestCeiling(P, r, standing, P._prevHead ?? p.y + tall);
  // It begins on the ground alone, but a hop under a beam doesn't end it: the eye would rise through the beam.
  P._lowCeil = (P.onGround || P._lowCeil) && ceiling < standing;
  if (p.y + tall <= ceiling) return;
  p.y = ceiling - tall - 0.001;
  if (P._eyeY !== null) P._eyeY = Math.min(P._eyeY, p.y); // no gentle way down for an eye under a lintel
  velocity.y = Math.min(0, velocity.y);
}

function lowestCeiling(P: Player, r: number, standing: number, prevHead: number): number {
  const { position: p, world } = P;
  const { boxes } = world;
  const chest = p.y + Math.max(STEP, 0.5 * heightOf(P));
  const reach = HEAD * r;
  let ceiling = Number.POSITIVE_INFINITY;
  for (let i = 0, n = nearBoxes(world, p.x - r, p.z - r, p.x + r, p.z + r); i < n; i++) {
    const k = near[i] * 6;
    const bottom = boxes[k + 1];
    if (bottom >= ceiling || bottom >= standing + 0.02) continue;
    // What the head reached up to before without being under it is a wall, not a ceiling: a desk brushed in passing
    // would duck the view. A thin slab that the head crossed in one frame was still above it.
    const outside = p.x < boxes[k] || p.x > boxes[k + 3] || p.z < boxes[k + 2] || p.z > boxes[k + 5];
    if ((bottom <= chest || outside) && bottom < prevHead - 0.02) continue;
    if (p.x < boxes[k] - reach || p.x > boxes[k + 3] + reach) continue;
    if (p.z < boxes[k + 2] - reach || p.z > boxes[k + 5] + reach) continue;
    ceiling = bottom;
  }
  return ceiling;
}

function standOnGround(P: Player, r: number): void {
  const { position: p, velocity, world } = P;
  let ground = world.groundAt(p.x, p.z, p.y + STEP);
  if (world.doors) ground = world.doors.groundAt(p.x, p.z, p.y + STEP, ground);
  const sinks = velocity.y <= 0;
  if (sinks && p.y > ground) ground = narrowGap(P, r, ground);
  const touches = p.y <= ground + 0.001 || (P.onGround && p.y - ground < CONTACT);
  P.onGround = sinks && touches;
  if (!P.onGround) return;
  p.y = ground;
  velocity.y = 0;
}

/**
 * The height at which the player stands with both edges of a gap underfoot that is too narrow to fall into, as
 * between two crates, or a shelf and a wall. Who sank into one was pressed through the crate, or never got out.
 */
function narrowGap(P: Player, r: number, ground: number): number {
  const { position: p, world } = P;
  const { boxes, dyn } = world;
  let edge = dyn ? looseEdge(dyn, p, r, ground) : Number.POSITIVE_INFINITY; // the first that the feet come to
  for (let i = 0, n = nearBoxes(world, p.x - r, p.z - r, p.x + r, p.z + r); i < n; i++) {
    const k = near[i] * 6;
    const top = boxes[k + 4];
    if (top >= edge || top < p.y || top > p.y + STEP || top - ground <= STEP) continue;
    if (overlaps(boxes, k, p, r)) edge = top;
  }
  if (edge === Number.POSITIVE_INFINITY) return ground;
  const below = edge - CONTACT;
  const head = edge + heightOf(P);
  pushOut(P, spot.copy(p), noVelocity.set(0, 0, 0), r, below, head);
  spot.y = below - WALKS_OVER;
  dyn?.pushCircle(spot, r);
  const free = isFree(world, spot, r - SQUEEZE, below, head) && !dyn?.pushCircle(spot, r - SQUEEZE);
  return free ? ground : edge;
}

/** The lowest top of a large loose object that the feet sink past. */
function looseEdge(dyn: DynamicSet, p: Vector3, r: number, ground: number): number {
  let edge = Number.POSITIVE_INFINITY;
  for (let i = 0; i < AROUND; i++) {
    const a = (i * 2 * Math.PI) / AROUND;
    const top = dyn.groundAt(p.x + r * Math.sin(a), p.z + r * Math.cos(a), p.y + STEP, ground);
    if (top < edge && top >= p.y && top - ground > STEP) edge = top;
  }
  return edge;
}

// ---- what moves

/** Open doors push; returns the car in whose cabin the player stands. Motorbikes have neither. */
function meetCars(P: Player, r: number): object | null {
  P.eyeCap = Number.POSITIVE_INFINITY;
  const { cars } = P.world;
  if (!cars) return null;
  for (let i = 0; i < cars.length; i++) cars[i].doorPlayer?.(P, r, P._dt);
  for (let i = 0; i < cars.length; i++) {
    const car = cars[i];
    if (!car.cabinPlayer?.(P, r)) continue;
    if (car.spec?.cab) P.eyeCap = car.spec.cab.eye;
    if (P.eyeCap < 1) P._lowCeil = true;
    return car;
  }
  return null;
}

function meetMovers(P: Player, r: number, cabin: object | null): void {
  const { position, velocity } = P;
  const { movers, doors } = P.world;
  movers.pushPlayer(position, velocity, r, heightOf(P), 0, cabin);
  doors?.pushPlayer(position, velocity, r, heightOf(P), P._dt);
  if (movers.playerHit <= 0) return;
  P.shake = Math.max(P.shake, Math.min(1.5, movers.playerHit / 10));
  P.onGround = false;
  movers.playerHit = 0;
}

// ---- what stands

/**
 * Who sinks beside an edge, as on the ramp along a pool's wall, is suddenly in its way by up to a whole radius. What
 * the eye looks over then pushes at a walking pace, on top of all that the player and others moved in this frame.
 */
function meetBoxes(P: Player, r: number, head: number): void {
  const { position: p, _dt } = P;
  const dx = p.x - from.x;
  const dz = p.z - from.z;
  const moved = Math.sqrt(dx * dx + dz * dz);
  from.copy(p);
  pushBoxes(P, p, r, p.y + STEP, head);
  if (!P.onGround && P.velocity.y < 0) slideOffLedges(P, r);
  way.subVectors(p, from);
  const pushed = way.length();
  if (pushed < 1e-6) return;
  const most = moved + (PUSH + Math.max(0, -came.dot(way) / pushed)) * _dt;
  if (pushed <= most) return;
  p.copy(from).addScaledVector(way, most / pushed);
  pushBoxes(P, p, r, head, head);
}

/**
 * Faces come first. A wall is often a row of boxes, and whoever slides along it would catch on the next
 * box's corner: measured at 30 frames/s, a sprint nearly straight at such a wall stood still at a seam.
 * What reaches over the head comes last: a table would else press the eye into the wall behind the player.
 */
export function pushBoxes(P: Player, p: Vector3, r: number, yLo: number, head: number): void {
  pushOut(P, p, P.velocity, r, yLo, head);
}

function pushOut(P: Player, p: Vector3, v: Vector3, r: number, yLo: number, head: number): void {
  const { world: W } = P;
  const { boxes } = W;
  const reach = r + 0.5; // also where earlier pushes of the same pass may lead
  came.copy(v).setY(0);
  last.set(0, 0, 0);
  let count = 0;
  let x = Number.NaN; // of p when the boxes were listed
  let z = Number.NaN;
  for (let pass = 0; pass < PASSES; pass++) {
    if (p.x !== x || p.z !== z) count = nearBoxes(W, p.x - reach, p.z - reach, p.x + reach, p.z + reach);
    x = p.x;
    z = p.z;
    for (let i = 0; i < count; i++) {
      const k = near[i] * 6;
      const lowest = pass === PASSES - 1 ? head : yLo + ROUNDING;
      if (boxes[k + 4] <= lowest || boxes[k + 1] >= head) continue;
      const dx = p.x - clamp(p.x, boxes[k], boxes[k + 3]);
      const dz = p.z - clamp(p.z, boxes[k + 2], boxes[k + 5]);
      if (pass === 0 && dx && dz) continue;
      const d2 = dx * dx + dz * dz;
      const wide = girth(r, head - boxes[k + 1]);
      if (d2 >= wide * wide) continue;
      if (d2 < 1e-8) {
        leaveBox(boxes, k, p, r, heightOf(P));
        continue;
      }
      const d = Math.sqrt(d2);
      pushAway(p, v, dx, dz, d, wide);
      normal.set(dx / d, 0, dz / d);
      if (isNotch(last, normal)) v.x = v.z = 0;
      last.copy(normal);
    }
  }
}

/**
 * The player's radius at the height of a box's lower edge, so far below the top of the head. Who jumps beside a lintel
 * is led past it: as a plain cylinder they were thrown back by 8 cm in one frame.
 */
function girth(r: number, below: number): number {
  return r * Math.min(1, HEAD + ((1 - HEAD) * below) / SHOULDERS);
}

/**
 * Who steps off an edge by a hand's breadth, or jumps at one that is a little too high, sinks beside it. As soon
 * as it is higher than a step it would throw them aside by up to a whole radius. So they slide there in the time
 * that is left, unless they get away, or onto it, by themselves.
 */
function slideOffLedges({ position: p, velocity: v, world, _dt }: Player, r: number): void {
  const { boxes } = world;
  const ground = world.groundAt(p.x, p.z, p.y);
  const count = nearBoxes(world, p.x - r, p.z - r, p.x + r, p.z + r);
  for (let i = 0; i < count; i++) {
    const k = near[i] * 6;
    const top = boxes[k + 4];
    const left = p.y + STEP - top; // m to sink until the edge pushes
    if (top <= p.y || left <= 0 || top - ground <= STEP) continue;
    const dx = p.x - clamp(p.x, boxes[k], boxes[k + 3]);
    const dz = p.z - clamp(p.z, boxes[k + 2], boxes[k + 5]);
    const d = Math.hypot(dx, dz);
    if (d < 1e-4 || d >= r) continue;
    const time = (v.y + Math.sqrt(v.y * v.y + 2 * S.player.gravity * left)) / S.player.gravity;
    const then = d + ((v.x * dx + v.z * dz) / d) * (time - _dt); // a frame earlier, or the edge is met first
    const aside = (r - Math.max(d, then)) * Math.min(1, _dt / time);
    if (then > 0 && then < r) pushAway(p, v, dx, dz, d, d + aside);
  }
}

function pushAway(p: Vector3, v: Vector3, dx: number, dz: number, d: number, r: number): void {
  const nx = dx / d;
  const nz = dz / d;
  p.x += nx * (r - d);
  p.z += nz * (r - d);
  const into = v.x * nx + v.z * nz;
  if (into >= 0) return;
  v.x -= nx * into;
  v.z -= nz * into;
}

/**
 * True when two edges hold who `came`: to slide off either leads into the other. Freed of one after the other, the
 * player would tremble between them.
 */
function isNotch(m: Vector3, n: Vector3): boolean {
  const intoM = came.dot(m);
  const intoN = came.dot(n);
  const cos = m.dot(n);
  return intoM - intoN * cos < -1e-6 && intoN - intoM * cos < -1e-6;
}

/** Out through the nearest side. What hangs overhead is the ceiling's business. */
function leaveBox(boxes: Float32Array, k: number, p: Vector3, r: number, tall: number): void {
  if (boxes[k + 1] > p.y + 0.5 * tall) return;
  const west = p.x - boxes[k];
  const east = boxes[k + 3] - p.x;
  const north = p.z - boxes[k + 2];
  const south = boxes[k + 5] - p.z;
  const least = Math.min(west, east, north, south);
  if (west === least) p.x = boxes[k] - r;
  else if (east === least) p.x = boxes[k + 3] + r;
  else if (north === least) p.z = boxes[k + 2] - r;
  else p.z = boxes[k + 5] + r;
}

/** True when no box of the layer from yLo to head reaches into the circle. */
function isFree(W: World, p: Vector3, r: number, yLo: number, head: number): boolean {
  const { boxes } = W;
  for (let i = 0, n = nearBoxes(W, p.x - r, p.z - r, p.x + r, p.z + r); i < n; i++) {
    const k = near[i] * 6;
    const wide = girth(r, head - boxes[k + 1]);
    if (boxes[k + 4] > yLo && boxes[k + 1] < head && overlaps(boxes, k, p, wide)) return false;
  }
  return true;
}

function overlaps(boxes: Float32Array, k: number, { x, z }: Vector3, r: number): boolean {
  const dx = x - clamp(x, boxes[k], boxes[k + 3]);
  const dz = z - clamp(z, boxes[k + 2], boxes[k + 5]);
  return dx * dx + dz * dz < r * r;
}

export function roomAt(P: Player, x: number, y: number, z: number, r: number): boolean {
  const { world: W } = P;
  const { boxes } = W;
  for (let i = 0, n = nearBoxes(W, x - r, z - r, x + r, z + r); i < n; i++) {
    const k = near[i] * 6;
    if (boxes[k + 4] <= y + 0.05 || boxes[k + 1] >= y + heightOf(P)) continue;
    if (x <= boxes[k] - r || x >= boxes[k + 3] + r) continue;
    if (z <= boxes[k + 2] - r || z >= boxes[k + 5] + r) continue;
    return false;
  }
  return true;
}
