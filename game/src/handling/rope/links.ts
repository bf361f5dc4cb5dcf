// links.ts: ropes between things that don't give way. A car tows another and shares its momentum, a wall stops it, and who
// is towed behind it slows it down.

import { Vector3 } from 'three';
import { doorOf, pullDoor } from './door-ends';
import { type BodyEnd, carOf, endAt, endSpeed, type Towed } from './ends';
import type { Rope } from './rope';
import type { Ropes } from './ropes';

const PASSES = 4;
const SNAPS = 0.5; // m that two immovable things may draw a rope out
const DRAWN_BACK = 3; // m/s, at most

const A = new Vector3();
const B = new Vector3();
const way = new Vector3();
const speedA = new Vector3();
const speedB = new Vector3();

/** After the cars have moved by h seconds. */
export function link(ropes: Ropes, h: number): void {
  const { list } = ropes;
  for (let pass = 0; pass < PASSES; pass++) {
    for (let n = list.length - 1; n >= 0; n--) {
      const rope = list[n];
      const { a, b } = rope;
      if (rope.inHand || (a.k === 'body' && b.k === 'body')) continue;
      endAt(a, A);
      endAt(b, B);
      const d = A.distanceTo(B);
      if (d <= rope.L) continue;
      way.subVectors(B, A).divideScalar(d);
      if (a.k === 'body') {
        if (pass === 0) slow(carOf(b), B, a, -h);
      } else if (b.k === 'body') {
        if (pass === 0) slow(carOf(a), A, b, h);
      } else if (doorOf(a) && carOf(b)) {
        if (pass === 0) pullDoor(ropes.game, a, A, b, B, d - rope.L, h);
      } else if (doorOf(b) && carOf(a)) {
        if (pass === 0) pullDoor(ropes.game, b, B, a, A, d - rope.L, h);
      } else if (!tow(rope, d - rope.L, h)) {
        ropes._remove(rope);
        ropes.game.audio.click(0.8);
      }
    }
  }
}

/** The body's tension for h seconds, along `way`; against it where h is negative. */
function slow(car: Towed | null, at: Vector3, { T }: BodyEnd, h: number): void {
  if (car && T > 0) car.ropePull(at.x, at.y, at.z, way.x * T * h, way.y * T * h, way.z * T * h);
}

/** Neither end can part from the other any faster. False: the rope has snapped. */
function tow({ a, b }: Rope, excess: number, h: number): boolean {
  const carA = carOf(a);
  const carB = carOf(b);
  const invA = carA?.ropeInv(A.x, A.z, way.x, way.z) ?? 0;
  const invB = carB?.ropeInv(B.x, B.z, way.x, way.z) ?? 0;
  if (invA + invB === 0) return excess <= SNAPS;
  const parting = endSpeed(b, speedB).sub(endSpeed(a, speedA)).dot(way);
  const j = (parting + Math.min(DRAWN_BACK, (0.2 * excess) / h)) / (invA + invB); // N s
  if (j <= 0) return true;
  carA?.ropePull(A.x, A.y, A.z, way.x * j, way.y * j, way.z * j);
  carB?.ropePull(B.x, B.y, B.z, -way.x * j, -way.y * j, -way.z * j);
  return true;
}
