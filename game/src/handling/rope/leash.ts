// leash.ts: how a rope feels to somebody who is tied and has no reason to fight it: it ends somewhere, and where it pulls
// one gives way.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { flat } from '../../core/maths';
import { endAt, type RopeEnd } from './ends';
import { isOnBody } from './holds';
import type { Rope } from './rope';

const STOPS = 0.35; // m before a rope's end: room for the last step and for a swinging arm
const GIVES = 0.1; // m before it, where one steps back
const STEP = 0.5; // m/s

const A = new Vector3();
const B = new Vector3();

/** Takes from a wish to walk, m/s, what a rope on the body would not allow. True when there was such a thing. */
export function leash(list: readonly Rope[], c: Creature, want: Vector3): boolean {
  let held = false;
  for (const rope of list) {
    const { a, b } = rope;
    if (isTied(a, c) && !isTied(b, c) && holdsBack(rope, a, b, want)) held = true;
    if (isTied(b, c) && !isTied(a, c) && holdsBack(rope, b, a, want)) held = true;
  }
  return held;
}

const isTied = (end: RopeEnd, c: Creature): boolean => end.k === 'body' && end.c === c && isOnBody(end);

function holdsBack({ L }: Rope, end: RopeEnd, other: RopeEnd, want: Vector3): boolean {
  const way = endAt(end, A).sub(endAt(other, B));
  const d = flat(way.x, way.z);
  if (d < 0.01) return false;
  const room = Math.sqrt(Math.max(0, L * L - way.y * way.y)) - d; // m along the ground
  if (room > STOPS) return false;
  const away = Math.max(0, (want.x * way.x + want.z * way.z) / d);
  const back = room < GIVES ? STEP * Math.min(1, 1 - room / GIVES) : 0;
  want.x -= ((away + back) * way.x) / d;
  want.z -= ((away + back) * way.z) / d;
  return away + back > 0;
}
