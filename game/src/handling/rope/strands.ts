// strands.ts: the shape in which a rope is seen. It sags, swings and lies over what stands in its way, and goes straight
// when it is taut. Nothing but its picture: what it pulls at never feels it.

import { Vector3 } from 'three';
import type { Capsule } from '../../body/shape/body-def';
import { G } from '../../core/gravity';
import type { World } from '../../world/world';
import type { RopeEnd } from './ends';
import { NV, ROPE_R, type Rope } from './rope';

const KEEPS = 0.97; // of its speed, each frame
const PASSES = 10;
const MEETS_WORLD = 6; // the pass in which it is pushed out: a few more straighten it again
const HANGS_FREE = 0.02; // m of slack, without which a rope runs straight
const BROAD = 0.85; // of a pick capsule's radius: the skin
const LAST = 3 * (NV - 1);

const out = new Vector3();

/** From a to b, with `slack` m more than the straight way. `h`: s that have passed; 0 while time stands still. */
export function layStrand(rope: Rope, a: Vector3, b: Vector3, slack: number, h: number, world: World): void {
  const { nodes } = rope;
  if (!rope.init) layOut(rope, a, b, slack);
  if (h > 0) swing(rope, h);
  a.toArray(nodes, 0);
  b.toArray(nodes, LAST);
  straighten(nodes, a, b, slack);
  const spacing = (a.distanceTo(b) + slack) / (NV - 1);
  for (let pass = 0; pass < PASSES; pass++) {
    for (let o = 0; o < LAST; o += 3) shorten(nodes, o, spacing);
    if (pass !== MEETS_WORLD || h === 0) continue;
    pushOut(rope, world);
    if (slack > HANGS_FREE) {
      pushOffBody(rope, rope.a);
      pushOffBody(rope, rope.b);
    }
  }
}

function layOut(rope: Rope, a: Vector3, b: Vector3, slack: number): void {
  const { nodes, prev } = rope;
  for (let i = 0; i < NV; i++) {
    const u = i / (NV - 1);
    out.lerpVectors(a, b, u);
    out.y -= 0.5 * slack * Math.sin(Math.PI * u);
    out.toArray(nodes, 3 * i);
  }
  prev.set(nodes);
  rope.init = true;
}

function swing({ nodes, prev }: Rope, h: number): void {
  const fall = G * h * h;
  for (let o = 3; o < LAST; o++) {
    const now = nodes[o];
    nodes[o] += KEEPS * (now - prev[o]) - (o % 3 === 1 ? fall : 0);
    prev[o] = now;
  }
}

/** The segment at o is never longer than `most`; the rope's ends stay where they are. */
function shorten(p: Float32Array, o: number, most: number): void {
  const x = p[o + 3] - p[o];
  const y = p[o + 4] - p[o + 1];
  const z = p[o + 5] - p[o + 2];
  const length = Math.sqrt(x * x + y * y + z * z);
  if (length <= most) return;
  const off = 1 - most / length;
  const first = o === 0 ? 0 : o + 3 === LAST ? off : off / 2;
  const second = o + 3 === LAST ? 0 : off - first;
  p[o] += x * first;
  p[o + 1] += y * first;
  p[o + 2] += z * first;
  p[o + 3] -= x * second;
  p[o + 4] -= y * second;
  p[o + 5] -= z * second;
}

/**
 * The passes leave a taut rope sagging. With `slack` s, a point at the share u of the length L lies no farther off the
 * straight way than the tip of a triangle with the sides uL and (1 - u)L: about sqrt(2 u (1 - u) s L).
 */
function straighten(p: Float32Array, a: Vector3, b: Vector3, slack: number): void {
  const length = a.distanceTo(b) + slack;
  for (let i = 1; i < NV - 1; i++) {
    const u = i / (NV - 1);
    const most = Math.sqrt(2 * u * (1 - u) * slack * length) + slack;
    const o = 3 * i;
    const x = a.x + (b.x - a.x) * u;
    const y = a.y + (b.y - a.y) * u;
    const z = a.z + (b.z - a.z) * u;
    const off = Math.sqrt((p[o] - x) ** 2 + (p[o + 1] - y) ** 2 + (p[o + 2] - z) ** 2);
    if (off <= most) continue;
    const k = most / off;
    p[o] = x + (p[o] - x) * k;
    p[o + 1] = y + (p[o + 1] - y) * k;
    p[o + 2] = z + (p[o + 2] - z) * k;
  }
}

const near = new Int32Array(64); // boxes round the rope; some of a very long one's may be missed
const bounds = new Float64Array(4); // x and z, m

/** What lies on something also drags on it. */
function pushOut({ nodes, prev }: Rope, world: World): void {
  const r = 2 * ROPE_R;
  bounds.fill(Infinity, 0, 2);
  bounds.fill(-Infinity, 2);
  for (let o = 3; o < LAST; o += 3) {
    bounds[0] = Math.min(bounds[0], nodes[o] - r);
    bounds[1] = Math.min(bounds[1], nodes[o + 2] - r);
    bounds[2] = Math.max(bounds[2], nodes[o] + r);
    bounds[3] = Math.max(bounds[3], nodes[o + 2] + r);
  }
  const count = world.boxesIn(bounds[0], bounds[1], bounds[2], bounds[3], near);
  for (let o = 3; o < LAST; o += 3) {
    if (nodes[o + 1] > r && !isAtBox(nodes, o, r, world.boxes, count)) continue;
    const depth = world.sphereList(nodes[o], nodes[o + 1], nodes[o + 2], r, out, near, count);
    if (depth <= 0) continue;
    nodes[o] += out.x * depth;
    nodes[o + 1] += out.y * depth;
    nodes[o + 2] += out.z * depth;
    prev[o] += (nodes[o] - prev[o]) / 2;
    prev[o + 2] += (nodes[o + 2] - prev[o + 2]) / 2;
  }
}

/** Spares most points the call, which puts its numbers on the heap. */
function isAtBox(p: Float32Array, o: number, r: number, boxes: Float32Array, count: number): boolean {
  for (let n = 0; n < count; n++) {
    const k = 6 * near[n];
    if (p[o] < boxes[k] - r || p[o] > boxes[k + 3] + r) continue;
    if (p[o + 1] < boxes[k + 1] - r || p[o + 1] > boxes[k + 4] + r) continue;
    if (p[o + 2] >= boxes[k + 2] - r && p[o + 2] <= boxes[k + 5] + r) return true;
  }
  return false;
}

/** A loose rope falls over the body that it is tied to, not through it. */
function pushOffBody(rope: Rope, end: RopeEnd): void {
  if (end.k !== 'body') return;
  const { def, rag } = end.c;
  for (let n = 0; n < def.PICK_CAPSULES.length; n++) {
    const capsule = def.PICK_CAPSULES[n];
    if (capsule[0] === end.i || capsule[1] === end.i || rag.pickOff[n]) continue; // the limb in the loop
    for (let o = 3; o < LAST; o += 3) pushOffLimb(rope, o, rag.x, capsule);
  }
}

function pushOffLimb(
  { nodes, prev }: Rope,
  o: number,
  x: Float32Array,
  { 0: a, 1: b, 2: radius }: Capsule, // as a list, each radius would be put on the heap
): void {
  const r = BROAD * radius + ROPE_R;
  const i = 3 * a;
  const j = 3 * b;
  const wx = nodes[o] - x[i];
  const wy = nodes[o + 1] - x[i + 1];
  const wz = nodes[o + 2] - x[i + 2];
  const ux = x[j] - x[i];
  const uy = x[j + 1] - x[i + 1];
  const uz = x[j + 2] - x[i + 2];
  const u2 = ux * ux + uy * uy + uz * uz;
  const s = u2 > 0 ? Math.min(1, Math.max(0, (wx * ux + wy * uy + wz * uz) / u2)) : 0;
  const gx = wx - s * ux;
  const gy = wy - s * uy;
  const gz = wz - s * uz;
  const gap2 = gx * gx + gy * gy + gz * gz;
  if (gap2 >= r * r || gap2 === 0) return;
  const out = r / Math.sqrt(gap2) - 1;
  nodes[o] += gx * out;
  nodes[o + 1] += gy * out;
  nodes[o + 2] += gz * out;
  prev[o] += gx * out;
  prev[o + 1] += gy * out;
  prev[o + 2] += gz * out;
}
