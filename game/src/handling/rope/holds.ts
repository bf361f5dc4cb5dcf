// holds.ts: how a taut rope carries bodies: each substep their ragdoll gets a hold with a limited force toward the point
// to which the rope lets them go.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { pieceMass } from '../../body/ragdoll/integrate';
import { S } from '../../core/settings';
import { type BodyEnd, endAt, endSpeed, type RopeEnd } from './ends';
import type { Rope } from './rope';

export const F_ROPE = 6000; // N, the most that a rope pulls with
const CARRIES = 0.01; // m too far apart, from which the body hangs in the rope instead of standing
const STILL = 0.05 ** 2; // (m/s)2
const REEL = 0.75; // m/s: two notches at once would toss a hanging body up
const EASY = 1000; // N, up to which it reels so fast; beyond, limbs shall have time to tear
const STUCK = 50_000; // N against which nothing is reeled in
const FOLLOWS = 1.04; // x the way to the hand, and
const SLACK = 0.1; // m more, for a rope that is paid out

const A = new Vector3();
const B = new Vector3();
const speed = new Vector3();

/** A rope in the hand that was never reeled follows it; others run toward the length that was chosen. */
export function reel(rope: Rope, h: number): void {
  const { L, want } = rope;
  if (rope.inHand && !rope.reel) {
    rope.setLength(endAt(rope.a, A).distanceTo(endAt(rope.b, B)) * FOLLOWS + SLACK);
  } else if (want > L) {
    rope.L = Math.min(want, L + REEL * h);
  } else if (want < L) {
    const load = Math.max(EASY, tensionAt(rope.a), tensionAt(rope.b));
    if (load < STUCK) rope.L = Math.max(want, L - REEL * (EASY / load) ** 2 * h);
  }
}

export const tensionAt = (end: RopeEnd): number => (end.k === 'body' ? end.T : 0);

/** Before the body's own step. */
export function pull(list: readonly Rope[], c: Creature): void {
  for (const rope of list) {
    const { a, b } = rope;
    if (a.k === 'body' && a.c === c) pullEnd(rope, a, b);
    if (b.k === 'body' && b.c === c) pullEnd(rope, b, a);
  }
}

function pullEnd({ L, want }: Rope, end: BodyEnd, other: RopeEnd): void {
  endAt(end, A);
  endAt(other, B);
  const d = A.distanceTo(B);
  if (d <= L) return;
  const { hold } = end;
  const { rag } = end.c;
  A.sub(B)
    .multiplyScalar(L / d)
    .add(B)
    .toArray(hold.t);
  endSpeed(other, speed).toArray(hold.v);
  // Corpses that hang still may sleep: a dozen of them would cost as much as a crowd.
  if (want !== L || speed.lengthSq() > STILL || endSpeed(end, speed).lengthSq() > STILL) rag.wake();
  hold.f = strongest(other);
  hold.share = shareOf(end, other);
  rag.hold.push(hold);
  if ((d - L) * hold.share > CARRIES && isOnBody(end)) rag.held = true;
}

/** False on a severed limb: who has lost it stands on, however high it hangs. */
export const isOnBody = ({ c, i }: BodyEnd): boolean => c.rag.detached[i] === 0;

/**
 * Between two bodies the pull is as strong as the lighter one can bear, on both sides: else a severed hand would pull a
 * person down with ten times its weight.
 */
function shareOf(end: BodyEnd, other: RopeEnd): number {
  return other.k === 'body' ? Math.min(1, massAt(other) / massAt(end)) : 1;
}

/** kg that weigh on the end's particle. */
export const massAt = ({ c: { rag, def }, i }: BodyEnd): number =>
  Math.max(def.MASS[i], pieceMass(rag, i) * S.drag.anchor);

/** N. A rope in the hand pulls as hard as the wand does. */
export const strongest = (other: RopeEnd): number => (other.k === 'wand' ? S.drag.maxForce : F_ROPE);
