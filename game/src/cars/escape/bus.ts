// bus.ts: people leave a bus whose driver keeps the doors shut, or which is in danger: each by an exit of their own.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import { vehicleInDanger } from '../../body/mind/chairs';
import { inFlames } from '../../body/mind/voice';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Rider } from '../aboard/records';
import { isUnderWay } from '../aboard/under-way';
import type { Car } from '../car';
import { pickExit } from './bus-choice';
import { openDoor, openWindow, release } from './bus-jobs';
import { enrol } from './enrol';
import { isFlipped, isTilted } from './openings';
import type { BusExitRecord } from './records';
import { runFromFire } from './run-from-fire';

const SHAKEN = 60; // s after a crash
const THERE = 0.7; // m
const DOORSTEP = 1.5; // m before the place outside an open door

/** 2: it burns or lies askew; 1: it has crashed. In water other rules hold. */
function emergency(car: Car): 0 | 1 | 2 {
  if (car.cabWet) return 0;
  if (car.burn || car.tumble || isTilted(car)) return 2;
  return car.game.simTime - car.crashT < SHAKEN ? 1 : 0;
}

/** One physics substep of h s. */
export function busStep(car: Car, h: number): void {
  const { riders, aboard } = car;
  if (riders.length + aboard.length === 0) return;
  if (isFlipped(car)) {
    for (const { c } of riders) struggles(car, c);
    for (const c of aboard) struggles(car, c);
    return;
  }
  const level = emergency(car);
  if (level > 0 || (!car.cabWet && vehicleInDanger(car))) {
    for (let k = riders.length - 1; k >= 0; k--) getsUp(car, riders[k]);
  }
  if (aboard.length === 0) return;
  countHeads(car);
  for (let k = aboard.length - 1; k >= 0; k--) passenger(car, aboard[k], level, h);
}

/** Gets out of a bus on its side or roof as out of any car. */
function struggles(car: Car, c: Human): void {
  const isHelped = c.extractPull && !c.extractPull.self;
  if (c._ex || isHelped || !c.alive || c.phys.conscious < 0.5) return;
  release(c);
  enrol(car, c, 0.3, uniform(0.8, 2.5));
}

const ASKS_AGAIN = 0.5; // s

/** Each after a moment of their own, or all would rise as one. */
function getsUp(car: Car, rider: Rider): void {
  const { c, sl } = rider;
  if (sl.driver || c.state !== 'sitchair' || !c.alive || c.phys.conscious < 0.6) return;
  const now = car.game.simTime;
  rider.react ??= now + uniform(0.5, 3);
  if (now < rider.react) return;
  rider.react = now + ASKS_AGAIN;
  c.brain.fear = Math.max(c.brain.fear, 0.6);
  c.setState('flee');
}

function countHeads({ aboard, _busCnt }: Car): void {
  _busCnt.clear();
  for (const { _bus } of aboard) if (_bus?.ex) _busCnt.set(_bus.ex.key, (_busCnt.get(_bus.ex.key) ?? 0) + 1);
}

/** From the floor, too, one gets at a door's valve and pushes. */
const ABLE: ReadonlySet<HumanState> = new Set(['calm', 'alert', 'flee', 'cower', 'crawl', 'zwalk']);

const target = new Vector3();

function passenger(car: Car, c: Human, inBus: 0 | 1 | 2, h: number): void {
  if (!c.alive || c.onBus !== car || c._ex) return;
  const level = inFlames(c) ? 2 : inBus;
  c._bus ??= newcomer();
  const b = c._bus;
  if (!ABLE.has(c.state) || isUnderWay(car)) {
    gives(c, b);
    return;
  }
  if (!b.job) {
    b.pickT -= h;
    if (b.pickT <= 0) {
      b.pickT = uniform(1.2, 2);
      pickExit(car, c, b, level);
    }
  }
  const open = car.busExitTarget(c, target);
  const { x, z } = c.pelvis;
  if (open && flat(x - target.x, z - target.z) < DOORSTEP) runFromFire(car, c);
  if (open || !b.ex || flat(x - target.x, z - target.z) > THERE) {
    gives(c, b);
    return;
  }
  b.wait += h;
  if (b.ex.k === 'door') openDoor(car, c, b, b.ex.dk, level, h);
  else openWindow(car, c, b, b.ex.i, level, h);
}

function gives(c: Human, b: BusExitRecord): void {
  b.wait = 0;
  release(c);
}

const newcomer = (): BusExitRecord => ({
  pickT: 0,
  ex: null,
  job: null,
  t: 0,
  T: 0,
  wait: 0,
  hitT: 0,
  patience: uniform(4, 7),
  prev: null,
});
