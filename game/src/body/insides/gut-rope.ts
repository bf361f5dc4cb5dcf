// gut-rope.ts: how a loop of intestine moves: a chain of nodes that is fed out of the wound, held by its mesentery, and
// lies on the body, on the ground and on itself.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { clamp, setXYZ } from '../../core/maths';
import type { World } from '../../world/world';
import type { Creature } from '../creature/creature';
import { offBody } from './body-outline';

export const SEG = 0.032; // m between two nodes
export const RAD = 0.015; // m, radius of the gut

/** Nodes from `out` on are still inside. */
export interface Rope {
  readonly n: number;
  readonly x: Float64Array; // m, 3 a node
  readonly px: Float64Array; // where they were a substep earlier
  readonly tether: number; // m that the mesentery allows
  out: number;
  outF: number; // the same as a real number: its fraction is how much of the first segment is out
  readonly loose: boolean; // its end hangs free; else both ends are in the wound
}

/** What the rope lies on in this frame. */
export interface Surroundings {
  c: Creature;
  boxes: Int32Array; // of the world
  boxCount: number;
  calm: boolean; // the wound is where it was
}

const KEPT = 0.163; // of its speed after a second
const PASSES = 3;
const STICKS = 0.6; // of its speed that wet gut loses on what it touches, in each pass
const COIL = 1.1; // segments: two nodes with one between them come no closer
const COILED = COIL * SEG; // m
const TOUCHING = 1.9 * RAD; // m between the middles of two loops that lie on each other

const SETTLES = 0.2; // share of a push that is followed while the body lies calm

const ground = new Float64Array(64); // m, under each node
const touches = new Uint8Array(64); // 1 = the node met something in this substep
const was = new Float64Array(3 * 64); // m, each node at the start of the substep

/** One more node leaves the belly. It follows the others, which keep their order. */
export function feed(rope: Rope): void {
  const { x, px } = rope;
  for (const p of [x, px]) p.copyWithin(6, 3, 3 * rope.out);
  for (let k = 0; k < 3; k++) x[3 + k] = px[3 + k] = x[k];
  rope.out++;
}

/**
 * One substep of h seconds; the one before took `before`. The rope comes out of `root`, a point inside the skin, and goes
 * back in at `back`.
 */
export function stepRope(
  rope: Rope,
  root: Vector3,
  back: Vector3,
  near: Surroundings,
  h: number,
  before: number,
): void {
  const { n, x } = rope;
  const { c } = near;
  was.set(x);
  touches.fill(0);
  fall(rope, h, before);
  hold(rope, 0, root);
  for (let i = ownEnd(rope) + 1; i < n; i++) hold(rope, i, back);
  const end = ownEnd(rope);
  findGround(x, end, c.world);
  for (let pass = 0; pass < PASSES; pass++) {
    keepLength(rope);
    holdByMesentery(rope);
    for (let i = 2; i <= end; i++) {
      offItself(rope, i);
      setXYZ(met, x[3 * i], x[3 * i + 1], x[3 * i + 2]);
      offBody(x, 3 * i, RAD);
      offWorld(rope, i, near);
      deaden(rope, i);
    }
  }
  if (near.calm) settle(rope);
}

/** By itself: beside the other loops the engine would no longer inline the question, and put each number on the heap. */
function findGround(x: Float64Array, end: number, world: World): void {
  for (let i = 2; i <= end; i++) ground[i] = world.groundAt(x[3 * i], x[3 * i + 2], x[3 * i + 1]);
}

/** Gut that a body presses onto the ground finds no place that suits both, and would leap from one to the next. */
function settle(rope: Rope): void {
  const { x, px } = rope;
  const end = 3 * ownEnd(rope) + 3;
  for (let o = 6; o < end; o++) {
    if (touches[Math.floor(o / 3)]) px[o] = x[o] = was[o] + SETTLES * (x[o] - was[o]);
  }
}

/** The last node that moves by itself. */
const ownEnd = ({ out, loose }: Rope) => (loose ? out - 1 : out - 2);

function hold({ x, px }: Rope, i: number, at: Vector3): void {
  const o = 3 * i;
  x[o] = px[o] = at.x;
  x[o + 1] = px[o + 1] = at.y;
  x[o + 2] = px[o + 2] = at.z;
}

function fall({ x, px, out }: Rope, h: number, before: number): void {
  const keep = KEPT ** h * (h / before);
  const drop = G * h * h;
  for (let o = 3; o < 3 * out; o++) {
    const way = keep * (x[o] - px[o]);
    px[o] = x[o];
    x[o] += way;
    if (o % 3 === 1) x[o] -= drop;
  }
}

/** Segments keep their length, and loops coil without folding flat. */
function keepLength(rope: Rope): void {
  const { n, out, outF } = rope;
  const first = out === n ? SEG : SEG * clamp(outF - out, 0.05, 1);
  if (out > 1) apart(rope, 0, 1, first, true);
  for (let i = 1; i + 1 < out; i++) apart(rope, i, i + 1, SEG, true);
  if (out > 2) apart(rope, 0, 2, COIL * 0.5 * (first + SEG), false);
  for (let i = 2; i + 1 < out; i++) apart(rope, i - 1, i + 1, COILED, false);
}

/** Moves two nodes to `length` from each other, `exactly` or only if they are closer. What is held stays where it is. */
function apart(rope: Rope, i: number, j: number, length: number, exactly: boolean): void {
  const { x } = rope;
  const a = 3 * i;
  const b = 3 * j;
  const dx = x[b] - x[a];
  const dy = x[b + 1] - x[a + 1];
  const dz = x[b + 2] - x[a + 2];
  const d = Math.sqrt(dx * dx + dy * dy + dz * dz);
  if (d < 1e-6 || (!exactly && d >= length)) return;
  const k = (length - d) / d;
  const end = ownEnd(rope);
  const own = i === 0 ? 0 : exactly && j > end ? k : 0.5 * k;
  const other = j > end ? 0 : exactly && i === 0 ? k : 0.5 * k;
  x[a] -= own * dx;
  x[a + 1] -= own * dy;
  x[a + 2] -= own * dz;
  x[b] += other * dx;
  x[b + 1] += other * dy;
  x[b + 2] += other * dz;
}

/** The first nodes stay close to the wound; from the middle of the rope on they hang as far as the tether reaches. */
function holdByMesentery(rope: Rope): void {
  const { n, x, tether } = rope;
  const end = ownEnd(rope);
  for (let i = 1; i <= end; i++) {
    const most = tether * (0.3 + 0.7 * Math.min(1, i / (0.5 * n)));
    const o = 3 * i;
    const dx = x[o] - x[0];
    const dy = x[o + 1] - x[1];
    const dz = x[o + 2] - x[2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 <= most * most) continue;
    const k = most / Math.sqrt(d2);
    x[o] = x[0] + k * dx;
    x[o + 1] = x[1] + k * dy;
    x[o + 2] = x[2] + k * dz;
  }
}

/** Every other node is enough: the gut is as thick as they lie apart. */
function offItself(rope: Rope, i: number): void {
  const { x, out } = rope;
  const a = 3 * i;
  for (let j = i + 3; j < out; j += 2) {
    const b = 3 * j;
    if (Math.abs(x[b] - x[a]) >= TOUCHING || Math.abs(x[b + 2] - x[a + 2]) >= TOUCHING) continue; // as nearly all
    apart(rope, i, j, TOUCHING, false);
  }
}

const met = new Vector3(); // where the node at hand met body or world

/** Wet flesh is not thrown back by what it meets, and sticks to it. */
function deaden({ x, px }: Rope, i: number): void {
  const o = 3 * i;
  const pushed = Math.abs(x[o] - met.x) + Math.abs(x[o + 1] - met.y) + Math.abs(x[o + 2] - met.z);
  if (pushed < 1e-7) return;
  touches[i] = 1;
  for (let k = o; k < o + 3; k++) px[k] += STICKS * (x[k] - px[k]);
}

const normal = new Vector3();

function offWorld({ x }: Rope, i: number, { c: { world }, boxes, boxCount }: Surroundings): void {
  const o = 3 * i;
  const floor = ground[i] + RAD;
  if (x[o + 1] < floor) x[o + 1] = floor;
  if (!isAtBox(x, o, world.boxes, boxes, boxCount)) return;
  const depth = world.sphereList(x[o], x[o + 1], x[o + 2], RAD, normal, boxes, boxCount);
  if (depth <= 0) return;
  x[o] += depth * normal.x;
  x[o + 1] += depth * normal.y;
  x[o + 2] += depth * normal.z;
}

/** Whether a node may touch one of the boxes. */
function isAtBox(x: Float64Array, o: number, all: Float32Array, near: Int32Array, count: number): boolean {
  for (let n = 0; n < count; n++) {
    const k = 6 * near[n];
    if (x[o] < all[k] - RAD || x[o] > all[k + 3] + RAD) continue;
    if (x[o + 2] < all[k + 2] - RAD || x[o + 2] > all[k + 5] + RAD) continue;
    if (x[o + 1] >= all[k + 1] - RAD && x[o + 1] <= all[k + 4] + RAD) return true;
  }
  return false;
}
