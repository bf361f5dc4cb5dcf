// seats.ts: everybody goes back to a seat once it is calm.

import { groundTo } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isFree } from '../../body/human/on-seat';
import { isPerson } from '../../body/human/person';
import { type HumanState, isLiveZombie } from '../../body/human/states';
import { inTeamFight } from '../../body/mind/fights';
import { flat } from '../../core/maths';
import type { Seat } from '../../world/course';
import type { Airbus } from '../airliner';

const TICK = 0.25; // s between two looks at everybody
const HELPLESS = 3; // s on the floor after which somebody pulls themselves into a seat
const BESIDE = 1.2; // m
const AROUND = 4; // m, within which another seat will do
const AFRAID = 0.3;
const BLOCKED = 25; // s on the way after which any seat near will do: two who meet in the aisle can't pass
const AT_POST = 0.7; // m

const DOWN: ReadonlySet<HumanState> = new Set(['fallen', 'crawl', 'getup']);
const AT_EASE: ReadonlySet<HumanState> = new Set(['calm', 'alert', 'recover']);

/** Once a frame of dt s of world time. */
export function homes(a: Airbus, dt: number): void {
  a._homeT -= dt;
  if (a._homeT > 0) return;
  a._homeT = TICK;
  for (const c of a.game.creatures) {
    if (!isPerson(c) || !c._abHome || !isFreeToGo(c)) continue;
    if (c.pilot) a._pilotHome(c);
    else goHome(a, c);
  }
}

/** Nobody and nothing holds it or leads it, and it has no fight to win. */
function isFreeToGo(h: Human): boolean {
  const { phys, grabbed, pinned, cuffed, possessed, script, _abOut } = h;
  const isHeld = grabbed || pinned || cuffed || possessed || script;
  return !isHeld && !_abOut && !phys.dead && !isLiveZombie(h) && !inTeamFight(h);
}

function goHome(a: Airbus, h: Human): void {
  const { brain, phys, rag, state } = h;
  if (state === 'sitchair') {
    h._abWay = 0;
    buckleUp(h);
    if (h.crew) h.duty = false;
    return;
  }
  if (phys.conscious < 0.7 || !brain.canStand()) return;
  const { x, z } = h.pelvis;
  if (secondsDown(h) > 0) {
    if (h._abDown! < HELPLESS || state === 'getup' || rag.severed.includes(1)) return;
    const seat = a._freeSeat(h, x, z, BESIDE);
    if (seat) sitDown(h, seat);
    return;
  }
  const isOnWay = state === 'tochair';
  if (!(isOnWay || AT_EASE.has(state)) || brain.fear > AFRAID || !h._abHome) return;
  h._abWay = (h._abWay ?? 0) + TICK;
  const isBlocked = h._abWay > BLOCKED;
  if (isOnWay && !isBlocked) return;
  if (isBlocked) h._abWay = 0;
  const seat = !isBlocked && a._seatFree(h._abHome, h) ? h._abHome : a._freeSeat(h, x, z, AROUND);
  if (seat) walkTo(h, seat);
}

// ---- shared with the pilots

/** For as long as nothing throws it out. */
export function buckleUp(h: Human): void {
  h.brain.sitFor = Number.POSITIVE_INFINITY;
  h._belt = h.brain.seat;
  h._abDown = 0;
}

/** At once. */
export function sitDown(h: Human, seat: Seat): void {
  h.sitAt(seat, Number.POSITIVE_INFINITY);
  h._belt = seat;
}

export function walkTo(h: Human, seat: Seat): void {
  const { seat: left } = h.brain;
  if (left?.by === h) left.by = null;
  seat.by = h;
  h.brain.seat = seat;
  h.brain.seatT = 0;
  h.setState('tochair');
}

/** Counts on while somebody is on the floor, and from 0 the next time. */
export function secondsDown(h: Human): number {
  h._abDown = DOWN.has(h.state) ? (h._abDown ?? 0) + TICK : 0;
  return h._abDown;
}

// ---- which seat

/** A pilot who stands where he belongs while his seat is taken. */
export function atPost({ posts }: Airbus, h: Human): boolean {
  const post = postOf(posts, h);
  if (!post || h.state !== 'calm' || h.loco.mode !== 'stand') return false;
  return groundTo(h, post.x, post.z) < AT_POST;
}

export const postOf = <T>(posts: readonly T[], { pilot = 1 }: Human): T | undefined =>
  posts[(pilot - 1) % posts.length];

export const seatFree = (s: Seat, c: Human): boolean => (s.by === c ? !s.player : isFree(c, s));

export function freeSeat(a: Airbus, c: Human, x: number, z: number, r: number, pilot: boolean): Seat | null {
  let nearest: Seat | null = null;
  let best = r;
  for (const seat of pilot ? a.pilotSeats : a.seats) {
    const d = flat(seat.x - x, seat.z - z);
    if (d >= best || !a._seatFree(seat, c)) continue;
    best = d;
    nearest = seat;
  }
  return nearest;
}
