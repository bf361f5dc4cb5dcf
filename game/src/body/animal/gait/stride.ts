// stride.ts: which gait an animal uses, and how often and how long its paws touch the ground. All numbers are those of an
// animal 1 m high: lengths grow with the height, times and speeds with its root, so that two sizes move alike.

import { G } from '../../../core/gravity';
import { approach, clamp, flat, wrapPi } from '../../../core/maths';
import type { Leg, QuadLoco } from './quad-loco';

export type Gait = 'walk' | 'trot' | 'gallop';

/** Where in the cycle each leg lifts off: it swings while (phase + offset) mod 1 is less than the share in the air. */
export const OFFSETS: Readonly<Record<Gait, readonly number[]>> = {
  walk: [0.75, 0.25, 0, 0.5], // hind left, front left, hind right, front right: a hind paw comes down where the forepaw has left
  trot: [0, 0.5, 0.5, 0], // diagonal pairs
  gallop: [0.5, 0.62, 0, 0.12], // hind pair, front pair, and then none touches the ground
};

/** One frame of the gait; the record is shared by all animals. */
export interface Stride {
  speed: number; // m/s
  pace: number; // m/s, of the fastest paw over the ground; a body that turns on the spot steps, too
  moving: boolean;
  period: number; // s, of a cycle
  air: number; // share of it that a paw swings
  stance: number; // s that it stands
  reach: number; // m, farthest that a paw comes down ahead of its place under the body
  advance: number; // of the phase in this frame
  bob: number; // 0..1, how upright the leg is that stands most upright
}

const stride: Stride = {
  speed: 0,
  pace: 0,
  moving: false,
  period: 1,
  air: 0.3,
  stance: 0.7,
  reach: 0.3,
  advance: 0,
  bob: 0,
};

const MOVES = 0.08; // m/s

/** By the Froude number, at which all legged animals change their gait. */
function gaitAt(speed: number, H: number): Gait {
  const froude = speed ** 2 / (G * H);
  return froude < 0.3 ? 'walk' : froude < 1.3 ? 'trot' : 'gallop';
}

/** Each gait: shares of the cycle on the ground, half the way over a standing paw, and the quickest cycle. */
const GROUND: Readonly<Record<Gait, number>> = { walk: 0.7, trot: 0.52, gallop: 0.36 };
const REACH: Readonly<Record<Gait, number>> = { walk: 0.3, trot: 0.33, gallop: 0.4 }; // m
const QUICKEST: Readonly<Record<Gait, number>> = { walk: 0.55, trot: 0.45, gallop: 0.38 }; // s

export function strideOf(loco: QuadLoco, dt: number): Stride {
  const { H } = loco.Z;
  const rootH = Math.sqrt(H);
  const speed = flat(loco.vel.x, loco.vel.z);
  const pace = Math.max(speed, Math.abs(loco.turn) * flat(loco.feet[0].restX, loco.feet[0].restZ));
  const gait = gaitAt(speed, H);
  loco.gait = gait;
  stride.speed = speed;
  stride.pace = pace;
  stride.moving = pace > MOVES;

  // A leg can only stand while it reaches: then faster steps, and at last a shorter time on the ground.
  const v = Math.max(0.05, pace / rootH);
  const reach = REACH[gait];
  const easy = clamp(1.6 - 0.35 * v, 0.45, 1.6);
  const period = clamp((2 * reach) / (v * GROUND[gait]), QUICKEST[gait], Math.max(easy, QUICKEST[gait]));
  const ground = Math.min(GROUND[gait], (2 * reach) / (v * period));
  const follows = approach(7 / rootH, dt);
  const hurries = period * rootH < loco._period; // who sets off at a run steps fast at once
  loco._period += (period * rootH - loco._period) * (hurries ? approach(25 / rootH, dt) : follows);
  loco._air += (1 - ground - loco._air) * follows;
  loco._gallop += ((gait === 'gallop' ? 1 : 0) - loco._gallop) * follows;

  stride.period = loco._period;
  stride.air = loco._air;
  stride.stance = (1 - stride.air) * stride.period;
  stride.reach = reach * H;
  stride.bob = 0;
  const steps = stride.moving || mustStep(loco);
  if (steps && loco._rests) setOut(loco);
  loco._rests = !steps;
  stride.advance = steps ? dt / stride.period : 0;
  loco.phase = (loco.phase + stride.advance) % 1;
  shiftLegs(loco, gait, stride.advance);
  return stride;
}

/** The first leg lifts at once, in a turn the foreleg on its inner side: the other one would cross it. */
function setOut(loco: QuadLoco): void {
  const first = loco.turn > 0 ? 0 : loco.turn < 0 ? 1 : 2;
  loco.phase = (1 - loco._off[first]) % 1;
}

function mustStep(loco: QuadLoco): boolean {
  for (let i = 0; i < 4; i++) if (loco.feet[i].swing || isAway(loco, loco.feet[i], i)) return true;
  return false;
}

/** No leg's cycle jumps when the gait changes: it runs a little faster or slower until the legs are in the new order. */
function shiftLegs({ _off, feet }: QuadLoco, gait: Gait, advance: number): void {
  const to = OFFSETS[gait];
  for (let i = 0; i < 4; i++) {
    const off = wrapPi(2 * Math.PI * (to[i] - _off[i])) / (2 * Math.PI);
    const shift = clamp(off, -0.5 * advance, 0.5 * advance);
    _off[i] = (_off[i] + shift + 1) % 1;
    if (feet[i].swing) feet[i].at += advance + shift;
  }
}

export const legPhase = ({ phase, _off }: QuadLoco, i: number): number => (phase + _off[i]) % 1;

const AWAY = 0.18; // x the height, that a paw may stand beside its place

/** A standing body sets a paw under itself again. */
export function isAway(loco: QuadLoco, leg: Leg, i: number): boolean {
  if (loco.carry[i] > 0.5 || loco.drag[i]) return false;
  const { root, _f, _l, Z } = loco;
  const dx = root.x + leg.restX * _l.x + leg.restZ * _f.x - leg.pos.x;
  const dz = root.z + leg.restX * _l.z + leg.restZ * _f.z - leg.pos.z;
  return flat(dx, dz) > AWAY * Z.H;
}

/** m, peak height of a swinging paw of an animal 1 m high; a body at rest sets its paws with less. */
export const clearance = ({ _gallop }: QuadLoco, { moving }: Stride): number =>
  0.14 * (moving ? 1 : 0.6) + 0.12 * _gallop;
