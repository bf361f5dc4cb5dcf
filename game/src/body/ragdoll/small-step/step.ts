// step.ts: the small-step solver, the other way to advance a body by one physics step. It cuts the step into substeps. In each
// it moves the body by its velocities, puts it once where a body can be, and takes the next velocities from that. So bones
// hardly stretch, whatever tears at them, and muscles carry nobody who touches nothing.

import { S } from '../../../core/settings';
import { anatomy } from '../anatomy-limits';
import { MAX_ACC, SETTLED } from '../constants';
import { packLinks, seatMids, solveLinks, splint, syncAttached } from '../distance';
import { gripDamp, measureAfterMotion, measureBefore, onlyLoseEnergy } from '../energy';
import { holdBack } from '../fast';
import { idleOnes } from '../gone';
import { chestDepth, keepTrunk } from '../guards';
import {
  feelWater,
  isFree,
  letGo,
  pull,
  pullAgain,
  seen,
  submerge,
  takeHold,
  water,
  weight,
} from '../integrate';
import { cones, hinges } from '../joint-limits';
import { keepPosture } from '../posture';
import { holdProps, lieStill, rubProps, setOut } from '../props';
import type { Ragdoll } from '../ragdoll';
import { countAir, fallAsleep, finite, isPassive, isShoved, judgeFall, standsOnMover } from '../rest';
import { bodyCollide, pieceCollide, selfCollide } from '../self-contact';
import { setSwitches } from '../switches';
import { headTwist, limbTwist } from '../twist-limits';
import { broadphase, clearContacts, collide, collideSegs } from '../world-contact';
import { ankleRange } from './ankles';
import { answerContacts } from './contacts';
import { calmLimbs, jointDamp } from './joint-damping';
import { findSupport, muscles } from './support';
import {
  backToMark,
  gainSpeed,
  hasMoved,
  listParts,
  onlyStop,
  onlyStopWithin,
  parts,
  setMark,
  v,
  weighParts,
} from './velocities';

/** What kind of step the body at work takes; one runs after another. */
const now = {
  handled: false, // hands or ropes hold it
  free: false, // its muscles have nothing to push against
  gate: false, // and else only what it touches
  movers: false, // something that moves is near
  fast: false, // a joint may leave its range between two substeps
  slack: false, // limp, on the ground, and left alone
  propped: false, // other bodies hold it up
  inHeap: false, // and it is nearly at rest
  lies: false, // there, or at rest for a while
};

export function step2(r: Ragdoll, h: number): void {
  const substeps = Math.min(16, Math.max(1, Math.trunc(S.sim.iterations)));
  begin(r, h);
  lookAround(r, h);
  r._v2 = true;
  prepare(r);
  r._ih = substeps / h;
  for (let s = 0; s < substeps; s++) {
    move(r, s === 0);
    solve(r, s);
    meetOthers(r, s % 2 === 0 || s === substeps - 1);
    r._h = 0; // timers and movers have counted the whole step
  }
  r._v2 = false;
  r._h = h;
  r._ih = 1 / h;
  end(r, h, substeps);
  if (!finite(r)) return;
  judgeFall(r, h);
  countAir(r, now.movers);
  if (seen.anyExt) r._still = r._wait = 0; // whom something pushes stays awake
  fallAsleep(r);
}

// ---- once, before the substeps

function begin(r: Ragdoll, h: number): void {
  setSwitches();
  r._h = h;
  r._ih = 1 / h;
  ankleRange(r, true);
  listParts(r);
  r.wet = submerge(r, idleOnes(r));
  readVelocities(r);
  clearContacts(r);
  countTouches(r);
}

function readVelocities({ x, px, k, ext, detached, _ih }: Ragdoll): void {
  const { count, list } = parts;
  v.fill(0, 0, x.length); // what doesn't move by itself may hold another body's
  seen.anyK = false;
  let maxV2 = 0;
  let maxV2b = 0;
  for (let n = 0; n < count; n++) {
    const i = list[n];
    const o = 3 * i;
    const vx = (x[o] - px[o]) * _ih;
    const vy = (x[o + 1] - px[o + 1]) * _ih;
    const vz = (x[o + 2] - px[o + 2]) * _ih;
    v[o] = vx;
    v[o + 1] = vy;
    v[o + 2] = vz;
    const v2 = vx * vx + vy * vy + vz * vz;
    maxV2 = Math.max(maxV2, v2);
    if (detached[i]) continue;
    maxV2b = Math.max(maxV2b, v2);
    if (k[i] > 0) seen.anyK = true;
  }
  seen.maxV2 = maxV2;
  seen.maxV2b = maxV2b;
  seen.anyExt = false;
  for (let o = 0; o < ext.length && !seen.anyExt; o++) seen.anyExt = ext[o] !== 0;
}

function countTouches(r: Ragdoll): void {
  const { _cAge, _prevC, touchP } = r;
  for (let i = 0; i < _cAge.length; i++) {
    if (_prevC[i] || touchP[i] || standsOnMover(r, i)) _cAge[i] = 0;
    else if (_cAge[i] < 255) _cAge[i]++;
  }
}

const FAST = 9; // (m/s)2

/** The world is asked once for the whole way: at 60 m/s that is half a metre. */
function lookAround(r: Ragdoll, h: number): void {
  const { x, props } = r;
  const { count, list } = parts;
  setMark(r);
  for (let n = 0; n < count; n++) for (let o = 3 * list[n], end = o + 3; o < end; o++) x[o] += v[o] * h;
  broadphase(r, true);
  now.movers = r.world.movers.prep(r) > 0;
  backToMark(r);
  now.handled = r.grabI >= 0 || r.hold.length > 0;
  now.free = r._climbs === 0 && isFree(r);
  now.fast = seen.maxV2 > FAST;
  now.slack = !seen.anyK && !now.handled && !now.free;
  now.propped = props.count > 0 && seen.maxV2 < 1; // (m/s)2; who falls faster hits the others
  now.inHeap = props.count > 0 && r._settle > 0;
  now.lies = now.inHeap || r._settle > SETTLED;
}

/** What acts once, and what holds for all substeps. */
function prepare(r: Ragdoll): void {
  if (now.slack) {
    measureBefore(r);
    measureAfterMotion(r);
  }
  if (now.handled) takeHold(r);
  weighParts(r);
  packLinks(r);
  r._violent = now.free || seen.maxV2b > 4; // (m/s)2
  r.xs.set(r.x);
  splint(r);
  if (S.body.anatomicalJoints) anatomy(r, r.x, 0.3, false);
  keepPosture(r);
  keepTrunk(r);
  if (now.lies) setOut(r);
  if (hasMoved(r)) {
    for (let pass = 0; pass < 2; pass++) solveLinks(r);
    onlyStopWithin(r, now.free);
  }
  now.gate = S.body.supportGate && !r.rideCar && r._climbs === 0 && r.wet < 3;
  if (now.gate && !now.free) findSupport(r);
}

// ---- in every substep

const A = new Float64Array(3 * 256); // m/s2, of the muscles

/** Gives each particle the speed of all that pulls on it, and moves it on. */
function move(r: Ragdoll, first: boolean): void {
  const hs = 1 / r._ih; // s; handed over, it would be allocated in each substep
  const { x, px, ext, invM, sub, detached, grabI, _holdMap, _holdA } = r;
  const { count, list } = parts;
  const { MASS } = r.def;
  const { anyExt } = seen;
  const { lightness } = S.body;
  const fall = weight();
  if (now.handled && !first) {
    setPast(r, hs);
    pullAgain(r);
  }
  const helped = muscles(r, v, A, now.gate, now.free);
  for (let n = 0; n < count; n++) {
    const i = list[n];
    const o = 3 * i;
    let ax = 0;
    let ay = -fall;
    let az = 0;
    if (i === grabI) {
      ax = pull[0];
      ay = pull[1];
      az = pull[2];
    } else if (_holdMap[i] >= 0) {
      const slot = _holdMap[i] * 3;
      ax = _holdA[slot];
      ay = _holdA[slot + 1];
      az = _holdA[slot + 2];
    } else if (helped && !detached[i]) {
      ax = A[o];
      ay += A[o + 1];
      az = A[o + 2];
    }
    if (anyExt) {
      const e = lightness * invM[i];
      ax += ext[o] * e;
      ay += ext[o + 1] * e;
      az += ext[o + 2] * e;
    }
    let keep = 1;
    if (sub[i] > 0) {
      feelWater(r, i);
      const own = invM[i] * MASS[i]; // less than 1 for a part that bears a share of the body for the hand that holds it
      ay += own * water[0];
      const speed = Math.sqrt(v[o] * v[o] + v[o + 1] * v[o + 1] + v[o + 2] * v[o + 2]);
      keep = Math.exp(-0.35 * sub[i] * hs) / (1 + own * water[1] * speed * hs);
    }
    const a2 = ax * ax + ay * ay + az * az;
    const t = a2 > MAX_ACC * MAX_ACC ? (hs * MAX_ACC) / Math.sqrt(a2) : hs;
    v[o] = (v[o] + ax * t) * keep;
    v[o + 1] = (v[o + 1] + ay * t) * keep;
    v[o + 2] = (v[o + 2] + az * t) * keep;
    px[o] = x[o];
    px[o + 1] = x[o + 1];
    px[o + 2] = x[o + 2];
    x[o] += v[o] * hs;
    x[o + 1] += v[o + 1] * hs;
    x[o + 2] += v[o + 2] * hs;
  }
  syncAttached(r);
  r.xs.set(x);
}

/** Bones keep their lengths and joints their ranges, and a body doesn't pass through itself. */
function solve(r: Ragdoll, s: number): void {
  const { free, slack } = now;
  setMark(r);
  solveLinks(r);
  if (r._buried > 0 || (slack && r._settle > 0)) onlyStopWithin(r, free);
  else gainSpeed(r);

  setMark(r);
  const fresh = s === 0 || now.fast;
  if (r.def.kind === 'human' && S.body.chestFix) chestDepth(r);
  hinges(r, fresh, false);
  cones(r, fresh, false);
  headTwist(r, fresh);
  if (r.def.TWISTS) limbTwist(r, fresh, false);
  seatMids(r);
  selfCollide(r, 0.35, fresh);
  if (r.anyCut) pieceCollide(r, 0.5);
  if (r.def.BODY_COL && s % 2 === 0) bodyCollide(r, r.x, 0.5, false);
  if (!hasMoved(r)) return;
  solveLinks(r); // else what the limits bent would straighten as speed in the next substep
  seatMids(r);
  onlyStopWithin(r, free);
}

const THROUGH = 20 ** 2; // (m/s)2, from which a substep may lead through a board of 3 cm

function meetOthers(r: Ragdoll, bones: boolean): void {
  if (now.propped) {
    setMark(r);
    holdProps(r);
    onlyStop(r);
  }
  setMark(r);
  r.wPush.fill(0);
  if (bones && r.nearCount > 0) collideSegs(r);
  if (seen.maxV2 > THROUGH) holdBack(r);
  collide(r, true);
  syncAttached(r);
  answerContacts(r);
  if (now.movers) leaveMovers(r);
}

/**
 * They have made their whole step at once. What they push out of their way, and what hangs on it, gets no speed from that: at
 * the end of the step their own pass gives it, and tells from what was missing how hard they struck.
 */
function leaveMovers(r: Ragdoll): void {
  setMark(r);
  r.world.movers.collide(r);
  if (hasMoved(r)) for (let pass = 0; pass < 4; pass++) solveLinks(r);
  syncAttached(r);
}

// ---- once, after the substeps

function end(r: Ragdoll, h: number, substeps: number): void {
  const { props } = r;
  jointDamp(r, v, h);
  if (now.slack) calmLimbs(r, v, h);
  setPast(r, h);
  if (seen.anyExt) r.ext.fill(0);
  if (r.grabI >= 0) gripDamp(r);
  props.weigh(substeps); // each of them pressed only its own share of the weight onto them
  rubProps(r);
  if (now.slack && !(now.movers && isShoved(r))) settle(r);
  if (now.movers) r.world.movers.velocity(r, h, r.owner);
  syncAttached(r);
  letGo(r);
  if (r._kick > 0) r._kick--;
  if (r._climbs > 0) r._climbs--;
}

/** A limp body that only its weight moves comes to rest. */
function settle(r: Ragdoll): void {
  if (!isPassive(r, now.inHeap)) return;
  onlyLoseEnergy(r);
  if (now.lies) lieStill(r);
}

/** Writes the velocities into the body, as its way in h seconds. */
function setPast({ x, px }: Ragdoll, h: number): void {
  const { count, list } = parts;
  for (let n = 0; n < count; n++) {
    for (let o = 3 * list[n], end = o + 3; o < end; o++) px[o] = x[o] - v[o] * h;
  }
}
