// on-seat.ts: who is on a seat, and who may take it.

import { flat } from '../../core/maths';
import type { Seat } from '../../world/course';
import type { Human } from './human';
import { isPerson } from './person';

const TAKEN: ReadonlySet<string> = new Set(['tochair', 'sitchair', 'getup']);

/** Nobody sits there, nor walks there to sit. Who faints stays in the belt. */
export function isFree({ game }: Human, seat: Seat): boolean {
  const { by, player } = seat;
  const isTaken = by && (TAKEN.has(by.state) || (isPerson(by) && by._belt === seat));
  return !player && !(isTaken && game.creatures.includes(by));
}

const ASIDE = 0.42; // m from the seat's middle to the pelvis
const UNDER = 0.05; // m

/** False once it was pushed off. */
export function isOn({ pelvis: { x, y, z } }: Human, seat: Seat): boolean {
  return flat(x - seat.x, z - seat.z) <= ASIDE && y >= seat.y - UNDER;
}

const LIES = 0.3; // m over the seat: whoever is higher lies on the desk before it

/** The nearest seat that somebody lies on and may take. */
export function seatUnder(h: Human): Seat | null {
  const { x, y, z } = h.pelvis;
  let nearest: Seat | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (const seat of h.world.seats) {
    const d = flat(x - seat.x, z - seat.z);
    if (d >= best || y > seat.y + LIES || !isOn(h, seat) || !(seat.by === h || isFree(h, seat))) continue;
    best = d;
    nearest = seat;
  }
  return nearest;
}
