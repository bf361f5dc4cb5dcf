// decisions.ts: what a shark wants: it wanders until it smells somebody, comes near, circles, charges, bites, and comes back.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import { chance, either, uniform } from '../core/random';
import { doorPoint, goRound } from './flooded-car';
import type { Shark } from './shark';
import { isInCar } from './smell';

export const V_CRUISE = 1.4; // m/s
const V_HUNT = 3.4;
const V_CHARGE = 6.5;
const V_RAM = 5; // the last metres
const V_BITE = 3.2;

const SNIFFS_EVERY = 0.6; // s
const GULPS = 1.3; // s
const WANDERS = 30; // s to one place
const ARRIVED = 4; // m
const BACK_ASHORE = 5; // s that it ignores who sits in a dry car
const OUT_OF_REACH = 8; // s that it ignores whom it can't reach
const RAMS_FOR = 9; // s without a strike
const RAMS_FROM = 1.05; // m
const NEAR = 3; // m to a door, or to whom it charges: its mouth opens
const SLOWS = 4; // m
const BEGINS = 7; // m from which it circles
const CHARGES_FOR = 7; // s
const RADIUS = 5; // m, of its circles
const AHEAD = 0.6; // rad
const REACH = 0.4; // m from its mouth
const MOUTH_LOW = 0.13; // m below its axis

const target = new Vector3();

export function think(s: Shark, dt: number): void {
  if (s.mode === 'hold') {
    s._holdTick(dt);
    return;
  }
  if (s.mode === 'gulp') {
    gulp(s);
    return;
  }
  sniff(s, dt);
  if (s.mode === 'patrol' || !s.prey) wander(s);
  else hunt(s, s.prey);
}

function gulp(s: Shark): void {
  s.vT = V_CRUISE;
  if (s.modeT <= GULPS) return;
  if (s.prey) s.circle(uniform(1.5, 3.5));
  else s.enter('patrol');
}

function sniff(s: Shark, dt: number): void {
  s.smellT -= dt;
  if (s.smellT > 0) return;
  s.smellT = SNIFFS_EVERY;
  const found = s._smell();
  if (found === s.prey) return;
  s.prey = found;
  if (!found) {
    if (s.mode !== 'patrol') s.enter('patrol');
  } else if (s.mode === 'patrol') s.enter('approach');
}

function wander(s: Shark): void {
  s.vT = V_CRUISE;
  s.jawT = 0;
  if (s.p.distanceTo(s.goal) >= ARRIVED && s.modeT <= WANDERS) return;
  s._newWander();
  s.modeT = 0;
}

function hunt(s: Shark, prey: Creature): void {
  if (!s.game.creatures.includes(prey)) {
    s.giveUp(0);
    return;
  }
  const car = s._wetCar(prey);
  if (!car && isInCar(prey)) {
    s.giveUp(BACK_ASHORE);
    return;
  }
  const rests = s.mode === 'circle' && s.modeT <= s.circT;
  if (car && !rests && besiege(s, prey, car)) return;

  const part = s._nearestPart(prey, s.mouth, car !== null);
  if (part >= 0) target.fromArray(prey.rag.x, 3 * part);
  else if (car) {
    target.copy(car.pos).setY(s.sea - 1);
    if (s.mode !== 'circle') s.circle(2, 1);
  } else {
    s.giveUp(OUT_OF_REACH);
    return;
  }
  if (s.mode === 'approach') approach(s, prey);
  else if (s.mode === 'circle') circle(s);
  else charge(s, prey, part, car);
}

/** Strikes the shut door between them. False: there is none. */
function besiege(s: Shark, prey: Creature, car: Car): boolean {
  const door = s._preyDoor(car, prey);
  if (!door || car.doorIsOpen(door)) {
    if (s.mode === 'ram') s.enter('charge');
    return false;
  }
  doorPoint(car, door, s.goal);
  s.goal.y = Math.min(s.goal.y, s.sea - 0.2);
  const away = s.goal.distanceTo(s.mouth);
  s.mode = 'ram';
  s.vT = away < NEAR ? V_RAM : V_CHARGE;
  s.jawT = away < NEAR ? 0.7 : 0.1;
  if (away < RAMS_FROM) s._ram(car, door);
  else if (s.modeT > RAMS_FOR) s.circle(1.5);
  else goRound(s, car, door);
  return true;
}

/** `target` is the part of the prey that it is after, here and below. */
function approach(s: Shark, prey: Creature): void {
  s.goal.copy(target);
  s.vT = V_HUNT;
  if (target.distanceTo(s.mouth) >= BEGINS) return;
  const isEasy = !prey.alive || prey.sharkEaten !== undefined;
  s.circle(uniform(2.5, 5.5), either(1, -1));
  if (isEasy && chance(0.7)) s.enter('charge');
}

/** After a point of the circle that is always a little ahead. */
function circle(s: Shark): void {
  const a = Math.atan2(s.p.z - target.z, s.p.x - target.x) + AHEAD * s.circS;
  s.goal.x = target.x + RADIUS * Math.cos(a);
  s.goal.y = Math.min(target.y - 0.6, s.sea - 1);
  s.goal.z = target.z + RADIUS * Math.sin(a);
  s.vT = V_HUNT;
  s.jawT = 0;
  if (s.modeT > s.circT) s.enter('charge');
}

function charge(s: Shark, prey: Creature, part: number, car: Car | null): void {
  const away = target.distanceTo(s.mouth);
  s.goal.copy(target);
  s.goal.y += MOUTH_LOW;
  s.vT = away < SLOWS ? V_BITE : V_CHARGE;
  s.jawT = away < NEAR ? 1 : 0.15;
  const isBehind = car !== null && goRound(s, car, s._preyDoor(car, prey));
  if (part >= 0 && !isBehind && away < REACH + prey.def.RADIUS[part]) s._bite(prey, part);
  else if (s.modeT > CHARGES_FOR) s.circle(uniform(2, 4));
}
