// flight.ts: the aircraft as one point with wings: forces, speed, path and attitude, and what all of it feels like aboard.

import { G } from '../../core/gravity';
import { clamp, clamp01 } from '../../core/maths';
import type { Airbus } from '../airliner';
import type { Engine } from '../records';
import { CL_DETENT } from '../state';
import { LIFT_SLOPE, MASS, MOST_LIFT, THRUST, WING } from './aircraft';
import { rho } from './atmosphere';
import { byAutopilot, watchAutopilot } from './autopilot';
import type { Moment } from './moment';
import { bySideStick } from './side-stick';
import { enterStall, fallAsLeaf } from './stall';

const WEIGHT = MASS * G; // N
const SEA = 1.225; // kg/m3, air at sea level
const SLOWEST = 45; // m/s
const [STEEPEST_DOWN, STEEPEST_UP] = [-1.2, 0.6]; // rad, of the path
const MOST_BANK = 1.4; // rad
const TRIM_TIME = 5; // s that the rudder takes to make up for a lost engine
const IN_DETENT = 0.045; // rad
const AIR_BRAKES = 0.02; // drag coefficient: without them an emergency descent takes eight minutes instead of five

const now: Moment = { air: 0, speed: 0, wing: 0, most: 0, right: 0, back: 0, load: 0, roll: 0 };
const thrust: [number, number] = [0, 0]; // N

/** One step of at most 0.02 s. */
export function flight(a: Airbus, dt: number): void {
  if (a.crashT >= 0) {
    lie(a, dt);
    return;
  }
  feelAir(a);
  watchAutopilot(a, now, dt);
  push(a);
  a.law = isPowerless(a) || a.stall ? 'alt' : 'normal';
  steer(a, dt);
  a.n += (now.load - a.n) * Math.min(1, 2.5 * dt);
  a.nAct = a.n + gust(a, dt);
  const forward = (thrust[0] + thrust[1] - drag(a)) / MASS; // m/s2
  move(a, forward, dt);
  pitch(a);
  feelAboard(a, forward);
  a.athr = !isPowerless(a) && a.levers.every((lever) => a.eng[lever.i].state !== 'run' || isInDetent(lever));
  if (a.alt <= 0) {
    a.alt = 0;
    a._crash();
  }
}

/** It meets the ground. */
export function crash(a: Airbus): void {
  const { audio, player } = a.game;
  a.crashT = 0;
  audio.boom(0, player.position, { size: 6 });
  audio.crash(30, player.position);
  player.addShake(3);
  a.blackT = 0;
  a._endTo = 'airbus';
  a._endFlash = true;
}

function lie(a: Airbus, dt: number): void {
  a.crashT += dt;
  a.acc.set(0, 0, 0);
  a.V = 0;
}

function feelAir({ alt, V, sticks }: Airbus): void {
  now.air = rho(alt);
  now.speed = Math.max(40, V);
  now.wing = 0.5 * now.air * now.speed ** 2 * WING;
  now.most = (MOST_LIFT * now.wing) / WEIGHT;
  let [right, back] = [0, 0]; // the two sticks act together
  for (const { ix, iy } of sticks) {
    right += ix;
    back += iy;
  }
  now.right = clamp(right, -1, 1);
  now.back = clamp(back, -1, 1);
}

/** Thinner air feeds an engine less, by a little less than its density. */
const fed = (): number => (now.air / SEA) ** 0.8;

function push({ eng }: Airbus): void {
  for (const { i, state, n1, surge } of eng) {
    const share = state === 'run' ? clamp01((n1 - 0.22) / 0.8) ** 1.5 : 0;
    thrust[i] = THRUST * fed() * share * (1 - 0.6 * surge);
  }
}

const isPowerless = ({ eng }: Airbus): boolean => eng[0].state !== 'run' && eng[1].state !== 'run';

const isInDetent = ({ ang }: { ang: number }): boolean => Math.abs(ang - CL_DETENT) < IN_DETENT;

/** Whoever flies asks for a load factor and a roll. Only without engines can that stall the wings. */
function steer(a: Airbus, dt: number): void {
  if (a.stall) {
    fallAsLeaf(a, now, dt);
    return;
  }
  if (a.ap) byAutopilot(a, now);
  else bySideStick(a, now);
  if (a.law === 'normal') now.load = Math.min(now.load, 0.9 * now.most);
  else if (now.load > now.most) enterStall(a);
}

/** Change of the load factor by rough air. */
function gust({ turb }: Airbus, dt: number): number {
  turb.t += dt;
  const { t } = turb;
  const level = turb.base + turb.burst;
  turb.burst = Math.max(0, turb.burst - 0.05 * dt);
  const swell = 0.5 * Math.sin(2.7 * t) + 0.3 * Math.sin(6.3 * t + 1.7) + 0.2 * Math.sin(11.1 * t + 4.2);
  return level * (swell + 0.4 * (Math.random() - 0.5));
}

function liftOf({ n }: Airbus): number {
  return (n * WEIGHT) / now.wing;
}

/** N. Lift costs drag with its square. */
function drag(a: Airbus): number {
  const out = (a.stall ? 0.12 : 0) + (a.ap && a.mode === 'emer' ? AIR_BRAKES : 0);
  const coefficient = 0.024 + 0.045 * liftOf(a) ** 2 + out + 0.3 * Math.abs(a.beta);
  return now.wing * coefficient + windmill(a.eng[0]) + windmill(a.eng[1]);
}

/** N, of a dead engine's fan. */
function windmill({ state }: Engine): number {
  if (state === 'run') return 0;
  return (state === 'destroyed' ? 14000 : 9000) * (now.air / SEA) * (now.speed / 120) ** 2;
}

/** Forward Euler: each line uses what the ones above have left. */
function move(a: Airbus, forward: number, dt: number): void {
  const { speed } = now;
  a.V = Math.max(SLOWEST, a.V + (forward - G * Math.sin(a.gam)) * dt);
  a.gam += (G / speed) * (a.n * Math.cos(a.phi) - Math.cos(a.gam)) * dt;
  a.gam = clamp(a.gam, STEEPEST_DOWN, STEEPEST_UP);
  a.phi += now.roll * dt;
  slip(a, dt);
  a.phi = clamp(a.phi + 0.9 * a.beta * dt, -MOST_BANK, MOST_BANK);
  const turn = (G * a.n * Math.sin(a.phi)) / (speed * Math.cos(a.gam));
  a.psi += (turn + 0.3 * a.beta) * dt;
  a.alt += speed * Math.sin(a.gam) * dt;
}

/** A dead engine draws the nose to its side, until the rudder is trimmed for it. */
function slip(a: Airbus, dt: number): void {
  const uneven = (thrust[0] - thrust[1]) / (THRUST * fed() + 1);
  a.comp += (uneven - a.comp) * Math.min(1, dt / TRIM_TIME);
  a.beta += (0.18 * (uneven - a.comp) - a.beta) * Math.min(1, 1.2 * dt);
}

function pitch(a: Airbus): void {
  a.alpha = a.stall
    ? 0.3 + 0.05 * Math.sin(3 * a.leafT) + 0.15 * Math.min(0, now.back)
    : liftOf(a) / LIFT_SLOPE;
  a.theta = a.gam + a.alpha * Math.cos(a.phi);
}

/** Besides the earth's pull. Thrust presses people into their seats, a push on the stick lifts them out. */
function feelAboard(a: Airbus, forward: number): void {
  a.fx = forward;
  a.fz = (-0.9 * now.wing * a.beta) / MASS;
  a.acc.set(-a.fx, (1 - a.nAct) * G, -a.fz);
}
