// escape.ts: who gets out of a wreck step by step, and how each step is led: dazed first, they try doors and windows in
// turn, rest, and leave by the first way that opens.

import type { Human } from '../../body/human/human';
import { type HumanState, isLiveZombie } from '../../body/human/states';
import { uniform } from '../../core/random';
import type { Rider } from '../aboard/records';
import { isUnderWay } from '../aboard/under-way';
import type { Car } from '../car';
import { rests } from './attempts';
import { busStep } from './bus';
import { nextAttempt, openExit } from './choice';
import { crawlStep, startCrawl, stopCrawl } from './crawl';
import { tryDoor } from './door';
import { endEscape, enrol, handsOff } from './enrol';
import { flippedStep } from './flipped';
import { isFlipped, isTilted } from './openings';
import type { EscapeAction, EscapeState } from './records';
import { runFromFire } from './run-from-fire';
import { sitUp } from './sit-up';
import { canStep, riseStep, startStep, turnStep } from './stepping-out';
import { tryWindow } from './window';

const SHAKEN = 90; // s after a crash, in which nobody simply steps out
const FRESH = 30; // s
const AWAKE = 0.45;

/** Whether somebody who wants to leave the seat has to fight their way out. */
export function escapeOK(car: Car, c: Human): boolean {
  if (!car.spec.car || car.cabWet) return false;
  if (c._ex) return true;
  const crashed = car.game.simTime - car.crashT < SHAKEN;
  const wrecked = crashed || !!car.tumble || !!car.burn || isTilted(car);
  return wrecked || car.doorSt.some((st) => car.doorJammed(st)) || losesPatience(c);
}

const WAITS = 3; // s

/** The turned don't sit for ever behind a door that a wall or another car blocks. */
const losesPatience = (c: Human): boolean => isLiveZombie(c) && c.stateT > WAITS;

/** Begins it. False: the person stays in the seat for now. */
export function startEscape(car: Car, { c }: Rider, _want: HumanState | null): false {
  if (c._ex) return false;
  const crashed = car.game.simTime - car.crashT < FRESH;
  if (!crashed) {
    enrol(car, c, 0, uniform(0.15, 0.45));
    return false;
  }
  const hard = Math.min(1, car.crashV / 20);
  c.brain.stamina *= 0.5 + uniform(0, 0.25) - 0.2 * hard;
  enrol(car, c, 0.25, uniform(0.6, 1.6) + 2.5 * hard);
  return false;
}

const now: Human[] = []; // who escapes in this substep: each may be done with it

/** One physics substep of h s. */
export function escapeStep(car: Car, h: number): void {
  if (car.escapers?.size) {
    now.length = 0;
    for (const c of car.escapers) now.push(c);
    for (const c of now) personStep(car, c, h);
    now.length = 0;
  }
  if (car.spec.bus) busStep(car, h);
}

function personStep(car: Car, c: Human, h: number): void {
  const e = c._ex;
  if (!e || !car.game.creatures.includes(c)) endEscape(car, c);
  else if (e.mode === 'out') lieOutside(car, c, e, h);
  else if (e.mode === 'rise') riseStep(car, c, e, h);
  else if (!c.alive || c.phys.conscious < AWAKE || c.state === 'unconscious') {
    if (e.mode === 'move') stopCrawl(car, c, e);
    endEscape(car, c);
  } else if (e.mode === 'move') crawlStep(car, c, e, h);
  else if (e.mode === 'step') turnStep(car, c, e, h);
  else if (e.mode === 'flip' || isFlipped(car)) flippedStep(car, c, e, h);
  else seatStep(car, c, e, h);
}

const LIES = 8; // s: then its own mind decides

function lieOutside(car: Car, c: Human, e: EscapeState, h: number): void {
  e.t += h;
  if (c.state === 'fallen' && e.t <= LIES) return;
  c.getupWait = undefined;
  if (car.burn && c.state === 'getup' && e.t <= LIES) return; // it can't run yet
  endEscape(car, c);
  if (!car.burn || c.loco.mode !== 'stand') return;
  runFromFire(car, c);
  c.setState('flee');
}

function seatStep(car: Car, c: Human, e: EscapeState, h: number): void {
  const k = riderOf(car, c);
  if (k < 0) {
    endEscape(car, c);
    return;
  }
  const rider = car.riders[k];
  if (c.state === 'fallen') {
    handsOff(e);
    if (c.stateT > (c.getupWait ?? 1.5) && c.phys.conscious > 0.6) {
      c.getupWait = undefined;
      sitUp(c, rider.ws);
      e.delay = uniform(0.3, 0.8);
    }
    return;
  }
  if (e.delay > 0) {
    e.delay -= h;
    handsOff(e);
    return;
  }
  if (isUnderWay(car)) {
    e.act = null; // after a crash that didn't stop it; who can't stand would crawl out of a door at full speed
    e.lean = 0;
    handsOff(e);
    return;
  }
  const exit = openExit(car, e, rider.sl);
  if (exit) {
    if (exit.k === 'door' && canStep(car, c)) startStep(car, c, e, rider, exit.st);
    else startCrawl(car, c, e, exit, k);
    return;
  }
  if (rests(e, c.brain, h)) return;
  e.act ??= nextAttempt(car, e, rider.sl);
  if (!e.act) e.rest = uniform(2, 4);
  else act(car, c, e, e.act, k, h);
}

function riderOf({ riders }: Car, c: Human): number {
  for (let k = 0; k < riders.length; k++) if (riders[k].c === c) return k;
  return -1;
}

function act(car: Car, c: Human, e: EscapeState, attempt: EscapeAction, k: number, h: number): void {
  const { exit } = attempt;
  attempt.t += h;
  if (exit.k === 'door') tryDoor(car, c, e, attempt, exit.st, h);
  else if (exit.k === 'win') tryWindow(car, c, e, attempt, exit.i, h);
  else startCrawl(car, c, e, exit, k);
}
