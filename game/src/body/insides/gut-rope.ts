// gut-rope.ts: how a loop of intestine moves: a chain of nodes that is fed out of the wound, held by its mesentery, and
// lies on the body, on the ground and on itself.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { clamp } from '../../core/maths';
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
  for (let i = 2; i <= end; i++) ground[i] = c.world.groundAt(x[3 * i], x[3 * i + 2], x[3 * i + 1]);
  for (let pass = 0; pass < PASSES; pass++) {
    keepLength(rope);
    holdByMesentery(rope);
    for (let i = 2; i <= end; i++) {
      offItself(rope, i);
      met.fromArray(x, 3 * i);
      offBody(x, 3 * i, RAD);
      offWorld(rope, i, near);
      deaden(rope, i);
    }
  }
  if (near.calm) settle(rope);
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
  for (let i = 0; i + 1 < out; i++) apart(rope, i, i + 1, i === 0 ? first : SEG, true);
  for (let i = 1; i + 1 < out; i++) {
    apart(rope, i - 1, i + 1, COIL * (i === 1 ? 0.5 * (first + SEG) : SEG), false);
  }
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
  for (let j = i + 3; j < rope.out; j += 2) apart(rope, i, j, 1.9 * RAD, false);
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
  if (boxCount === 0) return;
  const depth = world.sphereList(x[o], x[o + 1], x[o + 2], RAD, normal, boxes, boxCount);
  if (depth <= 0) return;
  x[o] += depth * normal.x;
  x[o + 1] += depth * normal.y;
  x[o + 2] += depth * normal.z;
}
