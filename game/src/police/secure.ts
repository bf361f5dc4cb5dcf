// secure.ts: an officer takes the weapon of somebody who is down or has given up, and restrains him.

import { Vector3 } from 'three';
import { chestOf, groundBetween, headOf, rootOf } from '../body/creature/points';
import { layHand, leanTo } from '../body/human/handwork';
import type { Human } from '../body/human/human';
import { freeSpot, wayRound } from '../body/mind/beside-body';
import type { Brain } from '../body/mind/brain';
import { inCar, standOutsideCar } from '../body/mind/obstacles';
import { P } from '../body/skeleton/particles';
import { flat } from '../core/maths';
import { bothArms, lookAt, stand, turnTo } from '../factions/goals';
import { lowReady } from '../weapons/carried/holding';
import type { NpcWeapon } from '../weapons/carried/record';
import { aimAt, hold, holdDown, holster, shout, take } from './drill';
import type { CopState } from './officer';
import { armsCuffable, confiscate, restrain } from './restrain';
import { lies, weaponNear, weaponPos } from './suspects';
import { armsMeet, bendArms } from './wrists';

const TAKES_WEAPON = 0.8; // s
const RESTRAINS = 2; // s
const TAKES_HOLD = 0.4; // s of that

const work = new Vector3(); // what the hands go to
const place = new Vector3(); // from where
const at = new Vector3();

export function secure(h: Human, cop: CopState, b: Brain, s: Human, dt: number, vmax: number): void {
  const anew = take(cop, 'secure', s);
  const weapon = weaponNear(s);
  findWork(s, weapon);
  if (anew) cop.side = sideOf(h, s);
  const reach = findPlace(h, cop, s, weapon);
  const { root } = h.loco;
  const d = flat(place.x - root.x, place.z - root.z);
  const near = groundBetween(h, s) < STAYS || flat(work.x - root.x, work.z - root.z) < STAYS;
  const stays = near && (cop.jobT > 0 || b.stuckN > 0); // there may be no way to the very place
  if (d > reach && !stays) {
    cop.jobT = 0;
    hold(h, cop, 'glock');
    walkUp(h, cop, b, s, d > 5 ? Math.min(vmax, 3.4) : 1.8, dt);
    return;
  }
  cop.jobT += dt;
  stand(h);
  turnTo(h, work);
  lookAt(h, work);
  holster(h);
  cop.at = lies(s) || !!weapon;
  layHands(h, s, weapon);
  keepHim(h, cop, s);
  if (!weapon) bind(h, cop, s);
  else if (cop.jobT >= TAKES_WEAPON) {
    confiscate(s);
    cop.jobT = 0;
  }
}

/** On the ground, or with his back to the officer. */
function keepHim({ loco: { root } }: Human, cop: CopState, s: Human): void {
  if (lies(s)) {
    holdDown(s, 0.5);
    return;
  }
  s.cuffing = root;
  cop.cuffingS = s;
}

function bind(h: Human, cop: CopState, s: Human): void {
  const bends = lies(s) && armsCuffable(s);
  if (bends) bendArms(s, cop.jobT - TAKES_HOLD);
  if (cop.jobT < RESTRAINS || (bends && !armsMeet(s, cop.jobT - RESTRAINS))) return;
  restrain(s);
  take(cop, 'idle', null);
  h.game.scenario?.onCuffed?.(s, h);
}

// ---- where

const STAYS = 1.15; // m: nobody gets up again for every bit that the body moves
const BESIDE = 0.62; // m from the middle of the body
const WAIST = 0.4; // of the way from the hips to the chest

/** The weapon, the wrists, or the ankles where only they can be bound. */
function findWork(s: Human, weapon: NpcWeapon | null): void {
  if (weapon) {
    weaponPos(weapon, work);
    return;
  }
  const i = 3 * (armsCuffable(s) ? P.WRI_L : P.ANK_L);
  const { x } = s.rag;
  work.set(x[i] + x[i + 3], x[i + 1] + x[i + 4], x[i + 2] + x[i + 5]).multiplyScalar(0.5);
}

const LEANS_OVER = 1.3; // m to the work beside a car

/** Returns how near he must get to it, m. */
function findPlace({ game, loco }: Human, { side }: CopState, s: Human, weapon: NpcWeapon | null): number {
  const { x, z } = weapon ? work : rootOf(s, at);
  if (standOutsideCar(game, x, z, 0.45, place)) {
    return flat(work.x - loco.root.x, work.z - loco.root.z) < LEANS_OVER ? 0.9 : 0.5; // something may keep him from the very place
  }
  if (weapon || !lies(s)) {
    place.set(x, 0, z);
    return 0.75;
  }
  if (armsCuffable(s)) at.lerp(chestOf(s, place), WAIST);
  else at.copy(work);
  alongOf(s);
  stepBeside(side);
  if (inCar(game, place.x, place.z, STRIP)) stepBeside(-side);
  freeSpot(s, at, place, place);
  return 0.2;
}

const STRIP = 0.45; // m between a body and a car, where nobody gets in

/** Of the body's part `at`. */
function stepBeside(side: number): void {
  place.set(at.x + side * BESIDE * along.z, at.y, at.z - side * BESIDE * along.x);
}

const along = new Vector3(); // from the hips to the head, over the ground
const hips = new Vector3();

const alongOf = (s: Human): Vector3 => headOf(s, along).sub(rootOf(s, hips)).setY(0).normalize();

/** Of the body, on which the officer comes. */
function sideOf({ loco: { root } }: Human, s: Human): 1 | -1 {
  alongOf(s);
  return (root.x - hips.x) * along.z - (root.z - hips.z) * along.x > 0 ? 1 : -1;
}

const GUARDS = 6; // m
const via = new Vector3();

function walkUp(h: Human, cop: CopState, b: Brain, s: Human, speed: number, dt: number): void {
  const { root } = h.loco;
  rootOf(s, at);
  const guards = lies(s) && s.alive && flat(at.x - root.x, at.z - root.z) < GUARDS;
  if (guards) {
    aimAt(h, at);
    holdDown(s, 0.6);
  } else lowReady(h, place);
  cop.detour.begin(place, h.time);
  b._steer(wayRound(s, root, place, via, cop.detour).setY(0), speed, 0.15);
  shout(h, cop, dt, guards ? 'staydown' : null, 8);
}

// ---- hands at work

const UP = new Vector3(0, 1, 0);

const LEANS = 0.5; // rad

/** Each on the wrist or ankle on its side; the right one alone takes a weapon. */
function layHands(h: Human, s: Human, weapon: NpcWeapon | null): void {
  const { loco } = h;
  loco.leanF = Math.min(LEANS, leanTo(loco, work, weapon ? 1 : 0));
  bothArms(h, 'swing');
  if (weapon) {
    layHand(h, 1, work, UP);
    return;
  }
  const { x } = s.rag;
  const i = armsCuffable(s) ? P.WRI_L : P.ANK_L;
  const [l, r] = [3 * i, 3 * i + 3];
  const crossed = (x[l] - x[r]) * Math.cos(loco.heading) - (x[l + 2] - x[r + 2]) * Math.sin(loco.heading) < 0;
  layHand(h, 0, at.fromArray(x, crossed ? r : l), UP);
  layHand(h, 1, at.fromArray(x, crossed ? l : r), UP);
}
