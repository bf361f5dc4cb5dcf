// whereabouts.ts: everybody as a ball, in one row of numbers. Bodies lie all over the memory: to ask each of thirty where it
// is, for the player who runs into one and for the crosshair on another, took 0.3 R in every frame.

import type { Vector3 } from 'three';
import type { Creature } from './creature';

const MOVES = 1; // m that somebody gets on until the next frame looks, thrown or run over

/** Middle and radius, m, in the order of the game's list. Nobody knows yet where somebody new is: an endless ball. */
export let balls = new Float64Array(4 * 64);
const whose: Creature[] = [];

/** Once a frame. */
export function noteWhereabouts(creatures: readonly Creature[]): void {
  if (balls.length < 4 * creatures.length) balls = new Float64Array(8 * creatures.length);
  whose.length = creatures.length;
  for (let i = 0; i < creatures.length; i++) {
    const ball = creatures[i].mesh.boundingSphere;
    whose[i] = creatures[i];
    balls[4 * i + 3] = ball ? ball.radius : Number.POSITIVE_INFINITY;
    if (!ball) continue;
    balls[4 * i] = ball.center.x;
    balls[4 * i + 1] = ball.center.y;
    balls[4 * i + 2] = ball.center.z;
  }
}

/** Whether the i-th of them may be within `reach` m of p. For who asks for many places: a list would be made anew for each. */
export function mayBeNear(creatures: readonly Creature[], i: number, p: Vector3, reach: number): boolean {
  const dx = balls[4 * i] - p.x;
  const dy = balls[4 * i + 1] - p.y;
  const dz = balls[4 * i + 2] - p.z;
  const r = balls[4 * i + 3] + MOVES + reach;
  return creatures[i] !== whose[i] || !(dx * dx + dy * dy + dz * dz > r * r);
}

const near: Creature[] = [];

/** Everybody who may be within `reach` m of p, and perhaps a few more. One list for all: read it before the next call. */
export function whoIsNear(creatures: readonly Creature[], p: Vector3, reach: number): readonly Creature[] {
  let n = 0;
  for (let i = 0; i < creatures.length; i++) if (mayBeNear(creatures, i, p, reach)) near[n++] = creatures[i];
  near.length = n;
  return near;
}

/** The same for those whom a ray from o along the unit vector d may meet. */
export function whoIsAhead(creatures: readonly Creature[], o: Vector3, d: Vector3): readonly Creature[] {
  let n = 0;
  for (let i = 0; i < creatures.length; i++) {
    const dx = balls[4 * i] - o.x;
    const dy = balls[4 * i + 1] - o.y;
    const dz = balls[4 * i + 2] - o.z;
    const r = balls[4 * i + 3] + MOVES;
    const along = Math.max(0, dx * d.x + dy * d.y + dz * d.z);
    const aside = dx * dx + dy * dy + dz * dz - along * along; // m2
    if (creatures[i] !== whose[i] || !(aside > r * r)) near[n++] = creatures[i];
  }
  near.length = n;
  return near;
}
