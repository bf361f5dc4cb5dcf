// enrol.ts: somebody begins to fight their way out, and has done with it.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Car } from '../car';
import { escapeHook } from './hook';
import type { EscapeState, Reach } from './records';

/** From now on the car leads this person, step by step. `delay`: s until the first. */
export function enrol(car: Car, c: Human, panic: number, delay: number): EscapeState {
  const e: EscapeState = {
    car,
    t: 0,
    act: null,
    fails: 0,
    panic,
    last: '',
    tries: new Map(),
    delay,
    mode: 'seat',
    script: c.script,
    restored: false,
    arm: [reach(), reach()],
    lean: 0,
    look: reach(),
    rest: 0,
    sl: null,
    ways: [],
    pull: { x: 0, y: 0, z: 0, legs: { x: 0, y: 0, z: 0 }, self: true },
    mv: null,
    sw: null,
    rs: null,
  };
  c._ex = e;
  c.script = escapeHook;
  car.escapers ??= new Set();
  car.escapers.add(c);
  return e;
}

const reach = (): Reach => ({ on: false, at: new Vector3() });

/** Its hands do nothing more. */
export function handsOff({ arm, look }: EscapeState): void {
  arm[0].on = arm[1].on = look.on = false;
}

export function endEscape(car: Car, c: Human): void {
  car.escapers?.delete(c);
  const e = c._ex;
  if (!e) return;
  giveScriptBack(c, e);
  c._ex = null;
  const rider = car.riders.find((r) => r.c === c);
  if (rider) rider.swing = null;
  c.loco.sitLean = c.loco.handPtR = null;
  c.rag.rideOut = c.rag.rideGap = null;
  letGoOfPull(c);
  if (e.mode === 'move' || e.mode === 'flip') c.getupWait = undefined;
}

/** A car made whole is no wreck: nobody fights their way out of it any longer. */
export function forgetEscapes(car: Car): void {
  for (const c of [...(car.escapers ?? [])]) endEscape(car, c);
  for (const rider of car.riders) rider.react = undefined;
  car._escPt.length = 0;
  car.busRel.clear();
  car.busWin.clear();
}

/** Outside: it lies a moment, then its own mind gets it up. */
export function getClear(car: Car, c: Human, e: EscapeState): void {
  letGoOfPull(c);
  const k = car.aboard.indexOf(c);
  if (k >= 0) car._unboard(k);
  c.getupWait = c.stateT + 0.3 + 0.9 * Math.random();
  giveScriptBack(c, e);
  c.loco.sitLean = c.loco.handPtR = null;
  c._bus = null;
  e.mode = 'out';
  e.mv = null;
  e.t = 0;
}

function giveScriptBack(c: Human, e: EscapeState): void {
  if (!e.restored && c.script === escapeHook) c.script = e.script;
  e.restored = true;
}

export function letGoOfPull(c: Human): void {
  if (c.extractPull?.self) c.extractPull = null;
}
