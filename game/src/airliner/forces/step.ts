// step.ts: what everybody and everything aboard feels of the flight, in every substep.

import type { Creature } from '../../body/creature/creature';
import { isAnimal, isPerson } from '../../body/human/person';
import { pull as gravity } from '../../core/gravity';
import { clamp01 } from '../../core/maths';
import { uniform } from '../../core/random';
import type { LooseItem } from '../../world/loose/loose';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import type { CabinWindow } from '../records';
import { pull } from './suction';

const CALM = 0.3; // m/s2: the gusts of a calm cruise stay below it, and must wake nobody
const UNFELT = 0.02; // m2/s4, of what acts on a single particle
const STEADY = { until: 1, lost: 3.5 }; // m/s2 in which people on their feet keep them
const PART = 0.022; // m2, drag area of a particle
const AROUND = 5; // m from a hole, within which a body is asked about every particle
const ARMRESTS = 0.35; // share of the pull for who holds on to them
const LEANS_OUT = 0.03; // m beyond the skin, from where the wind outside takes hold
const WIND = { astern: 600, outwards: 80, share: 0.15 }; // m/s2, and of the first in the second
const IMPACT = { lasts: 0.25, ahead: 190, up: 30, aside: 40 }; // s and m/s2, of the ground

/** Of this substep. */
const now = {
  size: 0, // m/s2, of what is felt everywhere
  pulls: false, // some hole does
  airIn: 0, // kg/m3
  wind: 0, // N/m2 x the drag coefficient of a limb, outside
  windows: [] as CabinWindow[], // without their glass
};

export function step(a: Airbus, h: number): void {
  a._simAcc += h;
  feelAir(a);
  const { creatures } = a.game;
  // From the end: who is thrown out leaves the list
  for (let i = creatures.length - 1; i >= 0; i--) if (!creatures[i]._abOut) act(a, creatures[i], h);
  a.loose.step(h, a.acc, (p, out, it) => a._suckItem(p, out, it));
  for (const it of a.loose.list) if (!it.out && hasLeft(a, it)) a._ejectItem(it);
  if (a.crashT >= 0 && a.crashT < IMPACT.lasts) for (const c of creatures) hurl(c, h);
}

function feelAir({ acc, cab, alt, V, _pullOn }: Airbus): void {
  now.size = acc.length();
  now.pulls = _pullOn && cab.holes.length > 0;
  now.windows.length = 0;
  for (const { o } of cab.holes) if (o.kind === 'win') now.windows.push(o);
  now.airIn = rho(cab.alt);
  now.wind = 0.5 * rho(alt) * V * V * 0.9;
}

function act(a: Airbus, c: Creature, h: number): void {
  const { x } = c.rag;
  const o = 3 * c.def.ROOT;
  const near = now.pulls && a._nearHole(x[o], x[o + 1], x[o + 2], AROUND);
  if (isOutside(a, c)) {
    a._eject(c);
    return;
  }
  if (a.acc.y > gravity() && isPerson(c) && keepsFooting(c)) c.setState('fallen'); // weightless
  if (near || now.size >= CALM) pushParticles(a, c, near);
  a._belt(c, h);
}

function isOutside({ noseX }: Airbus, { rag: { x }, def }: Creature): boolean {
  const o = 3 * def.CORE;
  if (Math.abs(x[o + 2]) > AB.SKIN + 0.3 || x[o + 1] < -1.2 || x[o] < AB.X0 - 1.5) return true;
  return x[o] > noseX + 0.3 && x[o + 1] > 0.9;
}

function hasLeft({ noseX }: Airbus, { p }: LooseItem): boolean {
  return Math.abs(p.z) > AB.SKIN + 0.12 || p.y < -0.8 || (p.x > noseX + 0.15 && p.y > 1);
}

// ---- on a body

/** As forces: an impulse would make all its contacts elastic, and people would tremble in their seats. */
function pushParticles(a: Airbus, c: Creature, near: boolean): void {
  const { rag, def } = c;
  const { x, detached } = rag;
  const felt = keepsFooting(c) ? onFeet(now.size) : 1;
  const hold = holdsOn(c) ? ARMRESTS : 1;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (detached[i]) continue;
    const m = def.MASS[i];
    pull.set(0, 0, 0);
    if (near) a._suckAt(x[o], x[o + 1], x[o + 2], pull, now.airIn, (PART / m) * hold, hold);
    pull.addScaledVector(a.acc, felt);
    if (reachesOut(a, x, o)) feelWind(x[o + 2], m);
    const isTrunk = i !== def.HEAD && !def.EXTREMITY?.has(i);
    if (now.windows.length > 0 && isTrunk) a._winStop(rag, i, now.windows);
    if (pull.lengthSq() >= UNFELT) rag.force(i, m * pull.x, m * pull.y, m * pull.z);
  }
}

/** Share of `size` m/s2 that moves who stands. */
export const onFeet = (size: number): number => clamp01((size - STEADY.until) / (STEADY.lost - STEADY.until));

function keepsFooting(c: Creature): boolean {
  if (c.phys.dead || c.phys.conscious <= 0.6 || c.state === 'sitchair') return false;
  return (isPerson(c) || isAnimal(c)) && c.loco.mode === 'stand';
}

const holdsOn = (c: Creature): boolean =>
  isPerson(c) && !!c._belt && c.state === 'sitchair' && c.phys.conscious > 0.5;

function reachesOut({ noseX }: Airbus, x: Float32Array, o: number): boolean {
  if (x[o] > noseX + LEANS_OUT && x[o + 1] > 1) return true;
  return Math.abs(x[o + 2]) > AB.SKIN + LEANS_OUT && x[o] > AB.X0 - 1 && x[o] < AB.NOSE;
}

function feelWind(z: number, m: number): void {
  const drag = (now.wind * PART) / m; // m/s2
  pull.x -= Math.min(WIND.astern, drag);
  pull.z += Math.sign(z) * Math.min(WIND.outwards, WIND.share * drag);
}

/** Against whatever is ahead. */
function hurl({ rag, def }: Creature, h: number): void {
  for (let i = 0; i < def.NP; i++) {
    const J = def.MASS[i] * h;
    rag.impulse(
      i,
      J * IMPACT.ahead,
      J * IMPACT.up * uniform(-0.3, 0.7),
      J * IMPACT.aside * uniform(-0.5, 0.5),
      h,
    );
  }
}
