// step.ts: one fixed physics step of a body, in the order in which it happens. Integration moves the particles,
// several rounds of constraints put them back where a body can be, and what the solver made up is taken out
// of the velocities. Who moves what matters: constraints, limits and contacts move `x`; damping and friction
// move `px`; only the ride of the glued mid particles sets both.

import { S } from '../../core/settings';
import { anatomy } from './anatomy-limits';
import {
  dampLinks,
  distalDamp,
  muscleDamping,
  neutralMuscles,
  packLinks,
  seatMids,
  solveLinks,
  splint,
  syncAttached,
} from './distance';
import { slideDrawn } from './drawn-pose';
import {
  adaptiveDamp,
  calm,
  capCorrection,
  gripDamp,
  keepLimpDown,
  measureAfterMotion,
  measureBefore,
  onlyLoseEnergy,
} from './energy';
import { holdBack, isFast } from './fast';
import { chestDepth, keepTrunk } from './guards';
import { integrate, isFree, letGo, seen, takeHold } from './integrate';
import { cones, hinges } from './joint-limits';
import { hardlyMoves, judgePace, leavesOut, makesUp, shrink, stretch, wasHandled } from './pace';
import { keepPosture } from './posture';
import { holdProps, lieStill, rubProps, setOut } from './props';
import type { Ragdoll } from './ragdoll';
import { countAir, fallAsleep, finite, isPassive, isShoved, judgeFall } from './rest';
import { bodyCollide, pieceBounce, pieceCollide, selfCollide } from './self-contact';
import { ankleRange } from './small-step/ankles';
import { step2 } from './small-step/step';
import { ADAPTIVE_DAMPING, MORE_ITERATIONS, NEW, OPTM, setSwitches } from './switches';
import { headTwist, limbTwist } from './twist-limits';
import { broadphase, clearContacts, collide, collideSegs, friction, inelastic } from './world-contact';

/** What kind of step the body at work takes; one runs after another. */
const now = {
  corpse: false, // corpse physics are on
  movers: false, // something that moves is near
  touched: false, // another body pushed it since the last one
  slack: false, // neither muscles nor grips
  yields: false, // slack, and by corpse physics its joints give way
  inHeap: false, // nearly at rest on or under others
  fast: false, // may pass a thin wall in one step
};

export function step(r: Ragdoll, h: number): void {
  if (r._slides > 0) r._slides--;
  if (!S.body.ragdollV2 && leavesOut(r)) return;
  if (r._late !== r._spread) slideDrawn(r);
  r._safe.set(r.x);
  const times = makesUp(r);
  r._spread = r._late;
  r._late = 0;
  if (r.frozen || restsOn(r)) {
    r.ext.fill(0);
    r.hold.length = 0;
    return;
  }
  if (S.body.ragdollV2) {
    step2(r, h);
  } else if (times > 1) {
    stretch(r, times);
    takeStep(r, times * h);
    shrink(r, times);
    r._h = h;
    r._ih = 1 / h;
  } else takeStep(r, h);
  r.speed2 = seen.maxV2;
}

function takeStep(r: Ragdoll, h: number): void {
  begin(r, h);
  move(r, h);
  lookAround(r);
  guard(r);
  solve(r);
  settleVelocities(r, h);
  actAfterwards(r, h);
  syncAttached(r);
  letGo(r);
  if (!finite(r)) return;
  judgeFall(r, h);
  countAir(r, now.movers);
  judgePace(r);
  fallAsleep(r);
}

/** Whether the body sleeps on. A mover that comes near wakes it, and so do its own muscles after a faint. */
function restsOn(r: Ragdoll): boolean {
  if (!r.sleeping) return false;
  if (isLimp(r) && !r.world.movers.near(r)) return true;
  r.wake();
  return false;
}

function isLimp({ k, attached, detached }: Ragdoll): boolean {
  for (let i = 0; i < k.length; i++) if (k[i] > 0 && !attached[i] && detached[i] === 0) return false;
  return true;
}

// ---- motion

function begin(r: Ragdoll, h: number): void {
  setSwitches();
  if (r._ank2) ankleRange(r, false);
  r._h = h;
  r._ih = 1 / h;
  now.corpse = S.body.anatomicalJoints || S.body.corpsePhysics !== false;
  if (isLimp(r)) measureBefore(r);
}

function move(r: Ragdoll, h: number): void {
  const free = isFree(r);
  if (free) neutralMuscles(r, r._ih);
  if (r.grabI >= 0 || r.hold.length > 0) takeHold(r);
  integrate(r, h, free);
  syncAttached(r);
  r.xs.set(r.x);
}

/** What the body may touch, and by which rules it will. */
function lookAround(r: Ragdoll): void {
  now.fast = isFast(r, seen.maxV2, seen.anyK);
  broadphase(r, now.fast);
  now.touched = clearContacts(r);
  now.movers = r.world.movers.prep(r) > 0;
  now.slack = !seen.anyK && r.hold.length === 0;
  now.yields = now.corpse && now.slack && !now.movers;
  now.inHeap = r.props.count > 0 && r._settle > 0;
  if (now.slack) measureAfterMotion(r);
}

// ---- constraints

/** What acts once, before the rounds. */
function guard(r: Ragdoll): void {
  splint(r);
  if (now.corpse) {
    watchViolence(r);
    if (S.body.anatomicalJoints && r._ajOn) anatomy(r, r.x, 0.3, false);
  }
  keepPosture(r);
  keepTrunk(r);
}

/**
 * The anatomical limits act from a violent moment until the body has nearly come to rest. The two speeds lie far
 * apart: with one threshold a sagging limb would switch them on and off for ever.
 */
function watchViolence(r: Ragdoll): void {
  r._violent = isFree(r) || seen.maxV2b > 4;
  if (r._violent || seen.anyK) r._ajOn = true;
  const quiet = !r._violent && !seen.anyK && seen.maxV2b < 0.09;
  r._ajQuiet = quiet ? r._ajQuiet + 1 : 0;
  if (r._ajQuiet > 30) r._ajOn = false;
}

function solve(r: Ragdoll): void {
  const passive = now.yields && NEW;
  let rounds = countRounds(r);
  const half = rounds >> 1;
  const legs = r.def.TWISTS !== undefined && (!passive || r._ajOn);
  const volume = S.body.anatomicalJoints && r.def.BODY_COL !== undefined;
  const propped = r.props.count > 0 && seen.maxV2 < 1; // (m/s)2; who falls faster hits the others
  if (now.inHeap) setOut(r);
  packLinks(r);
  for (let round = 0; round < rounds; round++) {
    const first = round === 0;
    const even = round % 2 === 0;
    solveLinks(r);
    if (r.def.kind === 'human' && S.body.chestFix) chestDepth(r);
    hinges(r, first, passive);
    cones(r, first, passive);
    headTwist(r, first);
    if (legs) limbTwist(r, first, passive);
    seatMids(r);
    if (first || round === half) {
      selfCollide(r, 0.45, first);
      if (r.anyCut) pieceCollide(r, 0.5);
    }
    if (volume && even) bodyCollide(r, r.x, 0.5, false);
    if (r.nearCount > 0 && (even || round === rounds - 1)) collideSegs(r);
    if (now.fast) holdBack(r);
    collide(r, first);
    if (propped) holdProps(r);
    if (now.movers) r.world.movers.collide(r);
    if (round === rounds - 1 && now.movers && isPushed(r)) rounds = Math.max(rounds, S.sim.iterations);
  }
  if (now.fast) holdBack(r);
  syncAttached(r);
}

function countRounds(r: Ragdoll): number {
  const { iterations } = S.sim;
  const free = isFreeToMove(r);
  const carried = free ? r.gc[r.def.ROOT] : 0;
  if (carried > STANDS || (free && r.steady && hardlyMoves(r))) return Math.ceil(iterations / 2);
  if (carried > CRAWLS) return Math.ceil((2 * iterations) / 3);
  const hard = !seen.anyK || seen.maxV2b > 4; // (m/s)2
  return OPTM & MORE_ITERATIONS && hard ? Math.min(16, iterations * 2) : iterations;
}

/** By something that moves, or a parked car: then those who stand take all rounds, too. */
function isPushed({ mvHit }: Ragdoll): boolean {
  if (mvHit) for (let i = 0; i < mvHit.length; i++) if (mvHit[i]) return true;
  return false;
}

// Share of its weight that a body's limbs carry, at least
const STANDS = 0.5;
// On its arms; four rounds keep its bones as well as six do. Steps of twice the length don't: a leg that is caught behind a box
// got a fifth longer.
const CRAWLS = 0.41;

/**
 * Whether nothing but its muscles moves the body. These want nothing impossible: of those who stand no bone is off by more
 * than 0.5 % after three rounds, and by 0.2 after six. Who lies or falls is pressed against the ground until the last.
 */
function isFreeToMove(r: Ragdoll): boolean {
  if (!seen.anyK || seen.anyExt || r._air > 0 || r._kick > 0) return false;
  if (now.fast || now.touched || r.anyCut || r.tethers.length > 0) return false;
  return !wasHandled(r) && !r.tends; // hands on a patient must be where they work
}

// ---- velocities

/** Corrections became velocity; a body doesn't keep it. */
function settleVelocities(r: Ragdoll, h: number): void {
  const soft = softParts(r);
  if (soft !== 'none') inelastic(r, r.grabI, soft === 'limp');
  dampLinks(r, 0.25);
  muscleDamping(r);
  if (now.yields && NEW) distalDamp(r, 0.08);
  friction(r, h, soft === 'all', soft === 'limp');
  rubProps(r);
  capCorrection(r, h);
  if (!seen.anyK) settleLimp(r, soft);
  else if (liesThere(r) && r.grabI < 0) keepLimpDown(r);
}

type SoftParts = 'none' | 'limp' | 'all';

/** The parts that lose what a contact would throw back. A body that was just hit is thrown. */
function softParts(r: Ragdoll): SoftParts {
  if (!NEW || r._kick > 0) return 'none';
  return now.yields ? 'all' : 'limp';
}

/** On solid ground, and nobody carries it. */
const liesThere = (r: Ragdoll): boolean => r._air === 0 && r.wet === 0 && !r.held;

/** A body without muscles: the less moves it, the more it only comes to rest. */
function settleLimp(r: Ragdoll, soft: SoftParts): void {
  const alone = isLeftAlone(r);
  if (alone && soft === 'limp' && r._settle > 0 && liesThere(r)) calm(r);
  if (OPTM & ADAPTIVE_DAMPING && isFlung(r)) adaptiveDamp(r);
  if (NEW ? alone && isPassive(r, now.inHeap) : now.yields) onlyLoseEnergy(r);
  if (now.inHeap) lieStill(r);
}

/** Neither hands nor machines move it. Corpse physics know what a hand gave. */
function isLeftAlone(r: Ragdoll): boolean {
  const handled = r.hold.length > 0 || (r.grabI >= 0 && !now.corpse);
  return !handled && !(now.movers && isShoved(r));
}

/** Whether nothing acts that an excess of speed could come from. */
const isFlung = (r: Ragdoll): boolean => !seen.anyExt && r._kick === 0 && r.grabI < 0 && r.hold.length === 0;

/** What adds speed again, or must have the last word on it. */
function actAfterwards(r: Ragdoll, h: number): void {
  if (r._kick > 0) r._kick--;
  if (now.corpse && r.grabI >= 0) gripDamp(r);
  if (r.anyCut) pieceBounce(r, h);
  if (now.movers) r.world.movers.velocity(r, h, r.owner);
}
