// boarding.ts: who and what comes aboard: passengers in any seats, two pilots, the cabin's crew, and everything loose.

import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { chance, shuffled, uniform } from '../core/random';
import type { Seat } from '../world/course';
import { liesIn } from './air/bins';
import type { Airbus } from './airliner';

const PASSENGERS = 26;
const PASSENGERS_TOUCH = 12; // on a phone or a tablet
const AHEAD = Math.PI / 2; // heading to the nose
const PILOT = { shirt: 0xeceeef, pants: 0x1c2333 };
const ATTENDANT = { female: true, shirt: 0x1f2a44, pants: 0x1f2a44 };

/** Only who is missing: some may still be aboard. */
export function populate(a: Airbus): void {
  const aboard = a.game.creatures.filter(isPerson).filter(({ _abHome }) => _abHome !== undefined);
  seatPassengers(a, passengers(a.pax) - aboard.filter(({ pilot, crew }) => !pilot && !crew).length);
  seatPilots(a, aboard);
  postCrew(a, aboard);
  a._placeLoose();
}

function passengers(asked: number): number {
  if (asked) return asked;
  const touch = typeof document !== 'undefined' && document.body.classList.contains('qv-touch');
  return touch ? PASSENGERS_TOUCH : PASSENGERS;
}

function seatPassengers({ game, seats }: Airbus, n: number): void {
  const free = shuffled(seats).filter(({ by }) => !by || !game.creatures.includes(by));
  for (const seat of free.slice(0, Math.max(0, n))) {
    settle(game.spawnPop('map', seat.x, seat.z, AHEAD, 0), seat).noFlee = true;
  }
}

function seatPilots({ game, pilotSeats }: Airbus, aboard: readonly Human[]): void {
  for (const seat of pilotSeats) {
    const rank = seat.pilot + 1;
    if (aboard.some(({ pilot }) => pilot === rank)) continue;
    const h = settle(game.spawn(seat.x, seat.z, AHEAD, 0, PILOT), seat);
    h._abReact = uniform(2, 4);
    h.pilot = rank;
    h.duty = true;
  }
}

function postCrew({ game, spec }: Airbus, aboard: readonly Human[]): void {
  const there = aboard.filter(({ crew }) => crew).length;
  for (const { x, z, heading } of spec.crew.slice(there)) {
    const h = game.spawn(x, z, heading, 0, ATTENDANT);
    board(h, null);
    h._abReact = uniform(1, 2);
    h.stayPut = h.crew = true;
  }
}

/** Sits there, belted, for as long as nothing happens. */
function settle(h: Human, seat: Seat): Human {
  h.sitAt(seat, Number.POSITIVE_INFINITY);
  h.syncPose(); // or the first picture shows somebody who stands in the seat
  board(h, seat);
  return h;
}

function board(h: Human, seat: Seat | null): void {
  h._belt = h._abHome = seat;
  h._abReact = reaction();
  h._abMask = null;
  h._abSym = { vomit: chance(0.3), done: false, breathT: 0 };
}

/** s until a passenger reaches for a mask. Some never do. */
function reaction(): number {
  const r = Math.random();
  if (r < 0.55) return uniform(1, 4);
  return r < 0.87 ? uniform(8, 25) : Number.POSITIVE_INFINITY;
}

export function placeLoose(a: Airbus): void {
  const { loose, spec, bins } = a;
  if (loose.list.length) return;
  a.cart = null;
  for (const { kind, tpl, p, q, brake } of spec.items) {
    const it = loose.add(kind, p.x, p.y, p.z, { tpl, q, brake });
    if (!it) continue;
    if (kind === 'cart') a.cart ??= it;
    bins.find((b) => liesIn(b, it))?.bags.push(it);
  }
}
