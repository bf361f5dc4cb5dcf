// riders.ts: people on a motorbike: held to their seats, they lean with it; and how they get off.

import { Matrix4, Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { type HumanState, WATER_STATES } from '../../body/human/states';
import { POSES } from '../../body/motion/poses';
import { pull } from '../../core/gravity';
import { wrapPi } from '../../core/maths';
import { chance } from '../../core/random';
import type { SeatPoint } from '../../ports';
import { moveAlong, ride } from '../aboard/along';
import { beginRide, isCalm, isPulledOff, isThere } from '../aboard/carry';
import { isFreeBeside } from '../aboard/driver-exit';
import { layDown } from '../aboard/exits';
import { slump } from '../aboard/lists';
import { pullAlong } from '../aboard/lying';
import type { Rider } from '../aboard/records';
import { holdsItself, seatSpring } from '../aboard/seated';
import { leanWith } from '../aboard/seats';
import { moves } from '../aboard/under-way';
import type { SeatSlot } from '../specs/spec';
import type { Moto } from './moto';
import { thrownRec } from './thrown';

const PEGS = 0.5; // m under the seat

const at = new Vector3();
const inv = new Matrix4(); // into the bike's frame before it moved

// ---- seats

export function seatWorld<T extends SeatPoint>(m: Moto, sl: SeatSlot, out: T): T {
  const { mat, heading } = m;
  at.set(sl.x, sl.y, sl.z).applyMatrix4(mat);
  out.x = at.x;
  out.y = at.y;
  out.z = at.z;
  out.fx = Math.sin(heading);
  out.fz = Math.cos(heading);
  out.low = 3;
  out.ride = sl.driver === true;
  out.rail = m.driver === null;
  if (out.hold) leanWith(m, out.hold); // and no roof over it
  out.floorY = at.set(sl.x, sl.y - PEGS, sl.z).applyMatrix4(mat).y;
  return out;
}

const SEAT_AHEAD = 0.02; // m, see MOTO_SEAT_H

/** Who sits down does so on an upright seat. This one may lean. */
export function settle(m: Moto, c: Human, { x, y, z }: SeatSlot): void {
  const { root } = c.loco;
  at.set(x, y - PEGS, z + SEAT_AHEAD)
    .applyMatrix4(m.mat)
    .sub(root);
  ride.step.makeTranslation(at);
  ride.turn = 0;
  ride.still = ride.wakes = false;
  moveAlong(c);
}

// ---- the ride

const APART = 1; // m from the seat, and it has left it
const HELD = { kp: 300, most: 2400, limp: 700 }; // at the pelvis; the last two in N
const UPRIGHT = { kp: 60, most: 420 }; // at the chest
const SITS = 0.08; // m over the seat, the pelvis
const SLIDES_OFF = { lean: 0.45, jerk: 6, rate: 3 }; // rad, m/s2, 1/s

export function carry(m: Moto, h: number): void {
  const { riders, aboard } = m;
  if (riders.length === 0 && aboard.length === 0) return;
  beginRide(m, wrapPi(m.heading - m.prevHeading));
  inv.copy(m._m0).invert();
  for (let k = riders.length - 1; k >= 0; k--) carryRider(m, k, h);
  for (let k = aboard.length - 1; k >= 0; k--) carryLifted(m, k);
}

/** Off the seat, in the hands of others who lift them down. */
function carryLifted(m: Moto, k: number): void {
  const c = m.aboard[k];
  if (!isThere(m, c) || c.inCab !== m || !c.extractPull || m.down) {
    m._unboard(k);
    return;
  }
  moveAlong(c);
  pullAlong(c, c.extractPull);
}

function carryRider(m: Moto, k: number, h: number): void {
  const rider = m.riders[k];
  const { c, sl, ws } = rider;
  const { rag, loco } = c;
  if (!isThere(m, c)) {
    m._dropRider(k);
    return;
  }
  if (isOff(c, sl) || isPulledOff(m, rider)) {
    m._dropRider(k);
    ride.keepSpeed(rag);
    slump(c);
    m.thrown.push(thrownRec(m, c, m.vel(at).length())); // or the bike would kick the leg that it had between its own
    return;
  }
  if (WATER_STATES.has(c.state)) {
    m._dropRider(k);
    ride.keepSpeed(rag);
    leaveAlone(m, c); // it would fall over who swims off
    return;
  }
  if (rider.want && getsOff(m, rider)) return;
  if (rag.sleeping && !ride.still) rag.wake();
  moveAlong(c);
  if (loco.seatGroundY !== null) loco.seatGroundY = loco.root.y;
  seatWorld(m, sl, ws);
  takeHold(m, c);
  rag.frozen = isCalm(m, c);
  if (rag.frozen || rag.sleeping) return;
  feelLean(m, c, h);
  if (holdsItself(c)) sitUp(m, c, sl);
  else if (slidesOff(m, h)) fallOff(m, k);
  else spring(m, c, sl, HELD.limp);
}

/** `inv` takes where it was before the bike moved to the bike. */
function isOff(c: Human, { x, y, z }: SeatSlot): boolean {
  rootOf(c, at).applyMatrix4(inv);
  return (at.x - x) ** 2 + (at.y - y) ** 2 + (at.z - z) ** 2 > APART ** 2;
}

/** Asks once more, now that the bike may stand. */
function getsOff(m: Moto, rider: Rider): boolean {
  const { c, want } = rider;
  if (!want || !c.alive || c.state !== 'sitchair' || moves(m)) return false;
  rider.want = null;
  c.setState(want);
  return !m.riders.includes(rider);
}

/** On the rear seat: round the waist of who sits in front, or on the rails. */
function takeHold(m: Moto, { loco }: Human): void {
  if (loco.sitPose !== POSES.sitMoto && loco.sitPose !== POSES.sitMotoR) return;
  const front = m.riders.some(({ c, sl }) => sl.driver && c.alive);
  loco.sitPose = m.driver || front ? POSES.sitMoto : POSES.sitMotoR;
}

/** In a curve, weight and the pull outwards press a rider straight into the seat. */
function feelLean({ mat }: Moto, { rag }: Human, h: number): void {
  const { px } = rag;
  const e = mat.elements;
  const by = pull() * h * h; // m: px' = px - g h^2 (up - the bike's up)
  const x = -by * e[4];
  const y = by * (1 - e[5]);
  const z = -by * e[6];
  for (let o = 0; o < px.length; o += 3) {
    px[o] -= x;
    px[o + 1] -= y;
    px[o + 2] -= z;
  }
}

function sitUp(m: Moto, c: Human, sl: SeatSlot): void {
  const { rag, def } = c;
  const { ROOT, CHEST, REST } = def;
  spring(m, c, sl, HELD.most);
  if (CHEST < 0) return;
  const up = SITS + REST[3 * CHEST + 1] - REST[3 * ROOT + 1];
  at.set(sl.x, sl.y + up, sl.z + 0.05).applyMatrix4(m.mat);
  seatSpring(rag, def, CHEST, at.x, at.y, at.z, UPRIGHT.kp, UPRIGHT.most);
  if (c.state === 'sitchair') rag._air = 1; // its muscles push against the seat, see holdInSeat
}

function spring(m: Moto, { rag, def }: Human, { x, y, z }: SeatSlot, most: number): void {
  at.set(x, y + SITS, z).applyMatrix4(m.mat);
  seatSpring(rag, def, def.ROOT, at.x, at.y, at.z, HELD.kp, most);
}

const slidesOff = ({ roll, acc }: Moto, h: number): boolean =>
  (Math.abs(roll) > SLIDES_OFF.lean || Math.abs(acc) > SLIDES_OFF.jerk) && chance(SLIDES_OFF.rate * h);

function fallOff(m: Moto, k: number): void {
  const { c } = m.riders[k];
  const v = m.vel(at).length();
  m._dropRider(k, at);
  slump(c);
  m.thrown.push(thrownRec(m, c, v));
}

// ---- getting off

const BESIDE = 0.8; // m

/** False: it goes too fast, and they ask again when it stands. */
export function exitRider(m: Moto, c: Human, want: HumanState | null): boolean {
  const rider = m.riders.find((one) => one.c === c);
  if (!rider) return true;
  if (moves(m)) {
    rider.want = want;
    return false;
  }
  stepOff(m, c);
  return true;
}

/** On the left, or else on the right. */
function stepOff(m: Moto, c: Human): void {
  const k = m.riders.findIndex((one) => one.c === c);
  if (k >= 0) m._dropRider(k);
  const { rag, loco } = c;
  if (!isFreeBeside(m, BESIDE, 0, at)) isFreeBeside(m, -BESIDE, 0, at);
  const { x, y, z } = at;
  rag.reset(x, y, z, m.heading);
  loco.place(x, y, z, m.heading);
  loco.mode = 'stand';
  c.prevT.set(rag.T);
  leaveAlone(m, c);
}

const LEAVES_ALONE = 72; // substeps in which the bike doesn't push

function leaveAlone(m: Moto, { rag }: Human): void {
  rag.noCar = m;
  rag.noCarN = LEAVES_ALONE;
}

/** At any speed, and whether they want to or not. */
export function forceOut(m: Moto, c: Human): void {
  const k = m.aboard.indexOf(c);
  if (k >= 0) m._unboard(k);
  stepOff(m, c);
  layDown(m, c);
}

/** Before it is put elsewhere: on their feet, or lying where they can't stand. */
export function leaveBehind(m: Moto): void {
  for (let k = m.riders.length - 1; k >= 0; k--) {
    const { c } = m.riders[k];
    stepOff(m, c);
    if (c.state === 'sitchair') c.setState('calm');
    else layDown(m, c);
  }
}
