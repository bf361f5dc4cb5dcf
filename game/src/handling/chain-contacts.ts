// chain-contacts.ts: ball and links lie on floors, walls and bodies, and rub. What can be near is looked for once a
// substep; the rounds of the chain then ask only that.

import type { Creature } from '../body/creature/creature';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import type { Particle } from '../body/shape/body-def';
import { touchBox } from '../world/spheres';
import type { World } from '../world/world';
import { isFirm } from './chain-pull';
import { BALL_R, type IronWeight, invMassOf, LINKS, radiusOf } from './iron-weight';

const ROLLS = 0.08; // share of speed along the ground that a touch takes from the ball
const DRAGS = 0.3; // and from a link
const STICKS = 2e-4; // m in a substep: a third of its weight doesn't pull it along
const PRESSED = 0.003; // m of overlap that wakes a sleeping body

// Numbers travel in these and not as arguments or results, which the engine would allocate.
const touch = new Float64Array(4); // unit normal and depth of a contact
const around = new Float64Array(1); // m

export function lookAround(w: IronWeight, world: World, creatures: readonly Creature[]): void {
  findBoxes(w, world);
  findBodies(w, creatures);
}

export function leaveThings(w: IronWeight, world: World): void {
  for (let k = 0; k <= LINKS; k++) leaveWorld(w, k, world);
  if (nearCount > 0) for (let k = 0; k <= LINKS; k += 2) leaveBodies(w, k);
}

// ---- the world

const AROUND = 0.1; // m that a point may move within a substep before it misses something
const boxes = new Int32Array(128);
let boxCount = 0;
const overFloor = new Uint8Array(LINKS + 1); // 0 over a pool's hole
const bounds = new Float64Array(6); // of the chain: min x y z, max x y z

function findBoxes({ p }: IronWeight, world: World): void {
  bounds.fill(Number.POSITIVE_INFINITY, 0, 3);
  bounds.fill(Number.NEGATIVE_INFINITY, 3);
  for (let q = 0; q < p.length; q++) {
    const axis = q % 3;
    if (p[q] - BALL_R - AROUND < bounds[axis]) bounds[axis] = p[q] - BALL_R - AROUND;
    if (p[q] + BALL_R + AROUND > bounds[axis + 3]) bounds[axis + 3] = p[q] + BALL_R + AROUND;
  }
  for (let k = 0, q = 0; k <= LINKS; k++, q += 3) overFloor[k] = world.inHole(p[q], p[q + 2]) ? 0 : 1;
  const found = world.boxesIn(
    Math.floor(bounds[0]), // whole metres: passing integers allocates nothing
    Math.floor(bounds[2]),
    Math.ceil(bounds[3]),
    Math.ceil(bounds[5]),
    boxes,
  );
  boxCount = 0;
  for (let n = 0; n < found; n++) {
    const b = 6 * boxes[n];
    const all = world.boxes;
    if (all[b] > bounds[3] || all[b + 1] > bounds[4] || all[b + 2] > bounds[5]) continue;
    if (all[b + 3] < bounds[0] || all[b + 4] < bounds[1] || all[b + 5] < bounds[2]) continue;
    boxes[boxCount++] = boxes[n];
  }
}

const outN = {
  set(x: number, y: number, z: number) {
    touch[0] = x;
    touch[1] = y;
    touch[2] = z;
  },
};

function leaveWorld(w: IronWeight, k: number, world: World): void {
  const { p, pp, p0 } = w;
  const q = 3 * k;
  const r = radiusOf(k);
  const y = p[q + 1];
  touch[3] = 0;
  if (overFloor[k] && y < r) {
    touch[0] = touch[2] = 0;
    touch[1] = 1;
    touch[3] = r - y;
  }
  for (let n = 0; n < boxCount; n++) {
    if (!touchBox(world.boxes, 6 * boxes[n], p[q], y, p[q + 2], r, touch)) continue;
    // Its middle is in the box: out by the way it came
    const from = [p0[q], p0[q + 1], p0[q + 2]] as const;
    touch[3] = world.sphereList(p[q], y, p[q + 2], r, outN, boxes, boxCount, ...from);
    break;
  }
  if (touch[3] <= 0) return;
  pushOut(w, k, 1);
  const dx = p[q] - p0[q];
  const dz = p[q + 2] - p0[q + 2];
  if (dx * dx + dz * dz < STICKS * STICKS) {
    p[q] = pp[q] = p0[q];
    p[q + 2] = pp[q + 2] = p0[q + 2];
    return;
  }
  const rub = k === LINKS ? ROLLS : DRAGS;
  pp[q] += rub * (p[q] - pp[q]);
  pp[q + 2] += rub * (p[q + 2] - pp[q + 2]);
}

/** Moves point k by a share of the depth along the normal. Being pushed out gives no speed. */
function pushOut({ p, pp }: IronWeight, k: number, share: number): void {
  const q = 3 * k;
  const way = touch[3] * share;
  let speed = 0; // m per substep, outwards
  for (let axis = 0; axis < 3; axis++) {
    p[q + axis] += touch[axis] * way;
    speed += touch[axis] * (p[q + axis] - pp[q + axis]);
  }
  const gained = Math.min(way, speed);
  if (gained > 0) for (let axis = 0; axis < 3; axis++) pp[q + axis] += touch[axis] * gained;
}

// ---- bodies

const NEAR = 256; // body parts that one chain can lie on
const REACH = 2.2; // m from the root, farther than any part of a whole person of size 1
const nearBody: Ragdoll[] = [];
const nearPart = new Uint8Array(NEAR);
let nearCount = 0;

/** Once a substep: asking every part of everybody in every pass would cost as much as thirteen people. */
function findBodies(w: IronWeight, creatures: readonly Creature[]): void {
  nearCount = 0;
  for (const { rag, def } of creatures) {
    const { x } = rag;
    around[0] = rag.anyCut ? Number.POSITIVE_INFINITY : REACH * Math.max(1, def.scale ?? 1);
    if (!nearBounds(x, def.ROOT)) continue;
    for (let i = 0; i < def.NP && nearCount < NEAR; i++) {
      if (rag === w.c.rag && i === w.i) continue;
      around[0] = def.RADIUS[i];
      if (!nearBounds(x, i)) continue;
      nearBody[nearCount] = rag;
      nearPart[nearCount++] = i;
    }
  }
}

/** Within the distance in `around`. */
function nearBounds(x: Float32Array, i: Particle): boolean {
  const reach = around[0];
  for (let axis = 0; axis < 3; axis++) {
    const v = x[3 * i + axis];
    if (v + reach < bounds[axis] || v - reach > bounds[axis + 3]) return false;
  }
  return true;
}

function leaveBodies(w: IronWeight, k: number): void {
  const { p } = w;
  const q = 3 * k;
  for (let n = 0; n < nearCount; n++) {
    const rag = nearBody[n];
    const i = nearPart[n];
    const { x, attached, def } = rag;
    const dx = p[q] - x[3 * i];
    const dy = p[q + 1] - x[3 * i + 1];
    const dz = p[q + 2] - x[3 * i + 2];
    const r = def.RADIUS[i] + radiusOf(k);
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 >= r * r || d2 < 1e-10) continue;
    const d = Math.sqrt(d2);
    touch[0] = dx / d;
    touch[1] = dy / d;
    touch[2] = dz / d;
    touch[3] = r - d;
    if (rag.sleeping && r - d > PRESSED) rag.wake();
    const wk = invMassOf(k);
    const wi = attached[i] || isFirm(rag) ? 0 : rag.invM[i] * give(rag, i);
    const share = wk / (wk + wi);
    pushOut(w, k, share);
    if (wi > 0) pushPart(rag, i, 1 - share);
  }
}

/** What lies on the ground hardly gives way toward it. */
function give({ contact, contactN }: Ragdoll, i: Particle): number {
  if (contact[i] !== 2) return 1;
  const o = 3 * i;
  const onto = touch[0] * contactN[o] + touch[1] * contactN[o + 1] + touch[2] * contactN[o + 2];
  return onto > 0 ? 1 - 0.9 * onto : 1;
}

function pushPart(rag: Ragdoll, i: Particle, share: number): void {
  const { x, px } = rag;
  const o = 3 * i;
  const way = touch[3] * share;
  let speed = 0; // m per substep, away from the chain
  for (let axis = 0; axis < 3; axis++) {
    x[o + axis] -= touch[axis] * way;
    speed -= touch[axis] * (x[o + axis] - px[o + axis]);
  }
  const gained = Math.min(way, speed);
  if (gained > 0) for (let axis = 0; axis < 3; axis++) px[o + axis] -= touch[axis] * gained;
}
