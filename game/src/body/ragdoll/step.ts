// step.ts: one fixed physics step of a body, in the order in which it happens. Integration moves the particles,
// several rounds of constraints put them back where a body can be, and what the solver made up is taken out
// of the velocities. Who moves what matters: constraints, limits and contacts move `x`; damping and friction
// move `px`; only the ride of the glued mid particles sets both.

import { S } from '../../core/settings';
import { anatomy } from './anatomy-limits';
import { AIRBORNE, SETTLED } from './constants';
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
import { chestDepth, chestFlip, pelvisFlip, SPINE_EXT, spineHinge } from './guards';
import { integrate, letGo, seen, takeHold } from './integrate';
import { cones, hinges } from './joint-limits';
import { isSinking } from './loose';
import { keepPosture } from './posture';
import { holdProps, lieStill, rubProps, setOut } from './props';
import type { Ragdoll } from './ragdoll';
import { bodyCollide, pieceBounce, pieceCollide, selfCollide } from './self-contact';
import { ADAPTIVE_DAMPING, MORE_ITERATIONS, NEW, OPTM, setSwitches } from './switches';
import { headTwist, limbTwist } from './twist-limits';
import { broadphase, collide, collideSegs, friction, inelastic } from './world-contact';

/** What kind of step the body at work takes; one runs after another. */
const now = {
  corpse: false, // corpse physics are on
  movers: false, // something that moves is near
  slack: false, // neither muscles nor grips
  yields: false, // slack, and by corpse physics its joints give way
  inHeap: false, // nearly at rest on or under others
  fast: false, // may pass a thin wall in one step
};

export function step(r: Ragdoll, h: number): void {
  r._safe.set(r.x);
  if (r.frozen || restsOn(r)) {
    r.ext.fill(0);
    r.hold.length = 0;
    return;
  }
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
  countAir(r);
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
  r._h = h;
  r._ih = 1 / h;
  now.corpse = S.body.anatomicalJoints || S.body.corpsePhysics !== false;
  if (isLimp(r)) measureBefore(r);
}

function move(r: Ragdoll, h: number): void {
  const free = r.held || isGrabbed(r) || r._air > AIRBORNE;
  if (free) neutralMuscles(r, r._ih);
  if (r.grabI >= 0 || r.hold.length > 0) takeHold(r);
  integrate(r, h, free);
  syncAttached(r);
  r.xs.set(r.x);
}

/** Itself, and not a limb that has come off it. */
const isGrabbed = ({ grabI, detached }: Ragdoll): boolean => grabI >= 0 && detached[grabI] === 0;

/** What the body may touch, and by which rules it will. */
function lookAround(r: Ragdoll): void {
  now.fast = isFast(r, seen.maxV2, seen.anyK);
  broadphase(r, now.fast);
  clearContacts(r);
  now.movers = r.world.movers.prep(r) > 0;
  now.slack = !seen.anyK && r.hold.length === 0;
  now.yields = now.corpse && now.slack && !now.movers;
  now.inHeap = r.props.count > 0 && r._settle > 0;
  if (now.slack) measureAfterMotion(r);
}

function clearContacts(r: Ragdoll): void {
  r._prevC.set(r.contact);
  r.touchP.set(r.touchO);
  r.touchO.fill(0);
  r.contact.fill(0);
  r.sphereHit.fill(0);
  r.cPush.fill(0);
  r.wPush.fill(0);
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
  if (r.def.kind !== 'human' || !S.body.pelvisFix) return;
  pelvisFlip(r);
  if (S.body.chestFix) chestFlip(r);
  spineHinge(r, r.x, SPINE_EXT, false);
}

/**
 * The anatomical limits act from a violent moment until the body has nearly come to rest. The two speeds lie far
 * apart: with one threshold a sagging limb would switch them on and off for ever.
 */
function watchViolence(r: Ragdoll): void {
  r._violent = r.held || isGrabbed(r) || r._air > AIRBORNE || seen.maxV2b > 4;
  if (r._violent || seen.anyK) r._ajOn = true;
  const quiet = !r._violent && !seen.anyK && seen.maxV2b < 0.09;
  r._ajQuiet = quiet ? r._ajQuiet + 1 : 0;
  if (r._ajQuiet > 30) r._ajOn = false;
}

function solve(r: Ragdoll): void {
  const passive = now.yields && NEW;
  const rounds = countRounds();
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
  }
  if (now.fast) holdBack(r);
  syncAttached(r);
}

function countRounds(): number {
  const { iterations } = S.sim;
  const hard = !seen.anyK || seen.maxV2b > 4; // (m/s)2
  return OPTM & MORE_ITERATIONS && hard ? Math.min(16, iterations * 2) : iterations;
}

/** Whether something that moves pushed the body in this step; a parked car is as good as a wall. */
function isShoved({ mvHit, world }: Ragdoll): boolean {
  if (!mvHit) return false;
  for (let i = 0; i < mvHit.length; i++) {
    if (mvHit[i] === 0) continue;
    const { vel, angVel } = world.movers.list[mvHit[i] - 1];
    if (vel.lengthSq() + angVel.lengthSq() > 1e-4) return true;
  }
  return false;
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
  if (NEW ? alone && isPassive(r) : now.yields) onlyLoseEnergy(r);
  if (now.inHeap) lieStill(r);
}

/** Neither hands nor machines move it. Corpse physics know what a hand gave. */
function isLeftAlone(r: Ragdoll): boolean {
  const handled = r.hold.length > 0 || (r.grabI >= 0 && !now.corpse);
  return !handled && !(now.movers && isShoved(r));
}

/** Whether nothing acts that an excess of speed could come from. */
const isFlung = (r: Ragdoll): boolean => !seen.anyExt && r._kick === 0 && r.grabI < 0 && r.hold.length === 0;

const FALLS = 3e-4; // m in one step: a limb that falls, not one that sags

/** Whether only its weight moves it. A limb that falls from a body at rest would be held up. */
function isPassive(r: Ragdoll): boolean {
  if (seen.anyExt || r.wet > 0) return false;
  return now.inHeap || r._settle <= SETTLED || !isSinking(r, r._safe, FALLS);
}

/** What adds speed again, or must have the last word on it. */
function actAfterwards(r: Ragdoll, h: number): void {
  if (r._kick > 0) r._kick--;
  if (now.corpse && r.grabI >= 0) gripDamp(r);
  if (r.anyCut) pieceBounce(r, h);
  if (now.movers) r.world.movers.velocity(r, h, r.owner);
}

export function finite(r: Ragdoll): boolean {
  const { x, px, _safe } = r;
  let sum = 0; // a single bad number spoils it
  for (let o = 0; o < x.length; o++) sum += x[o] + px[o];
  if (Number.isFinite(sum)) return true;
  x.set(_safe);
  px.set(_safe);
  if (r.nanCount === 0) console.warn('ragdoll: 數值爆掉，退回上一步', r.owner?.id);
  r.nanCount++;
  return false;
}

// ---- what the step meant for the body

const HARD_FALL = -4; // m/s

/**
 * A landing: most of the fall speed is lost at once. Sliding down a wall or into water is none. The peak counts before a
 * slow body forgets it: who lands flat stops within one step.
 */
function judgeFall(r: Ragdoll, h: number): void {
  if (r.wet > 0) {
    r._peakVy = 0;
    return;
  }
  const vy = sinkSpeed(r);
  if (vy < r._peakVy) {
    r._peakVy = vy;
    r._peakT = 0;
  } else if (vy < 0.85 * r._peakVy) {
    r._peakT = 0;
  } else {
    r._peakT += h;
  }
  const landed = r._peakVy < HARD_FALL && vy > 0.3 * r._peakVy;
  if (landed && r._peakT < 0.12) r.fallImpact = Math.max(r.fallImpact, -r._peakVy);
  if (landed || vy > -0.5) r._peakVy = 0;
}

/** Vertical velocity of the main body's centre of mass, m/s. */
function sinkSpeed({ x, px, detached, def, _ih }: Ragdoll): number {
  let m = 0;
  let moved = 0;
  for (let i = 0, o = 1; i < def.NP; i++, o += 3) {
    if (detached[i]) continue;
    m += def.MASS[i];
    moved += def.MASS[i] * (x[o] - px[o]);
  }
  return (moved / m) * _ih;
}

const FLOOR = 0.5; // least height of the normal of what carries a body
const RESTS = 0.4 ** 2; // (m/s)2 of something that moves, below which it carries like the ground

/** By a fallen door, or a parked car: muscles have something to push against. */
function isCarried({ mvHit, mvN, world }: Ragdoll): boolean {
  if (!mvHit || !mvN) return false;
  for (let i = 0; i < mvHit.length; i++) {
    if (mvHit[i] === 0 || mvN[3 * i + 1] < FLOOR) continue;
    if (world.movers.list[mvHit[i] - 1].vel.lengthSq() < RESTS) return true;
  }
  return false;
}

function countAir(r: Ragdoll): void {
  let touches = r.wet > 0 || (now.movers && isCarried(r));
  for (let i = 0; i < r.contact.length && !touches; i++) touches = r.contact[i] > 0;
  r._air = touches ? 0 : r._air + 1;
}

function fallAsleep(r: Ragdoll): void {
  const limp = !seen.anyK;
  r._settle = limp && seen.maxV2 < 0.03 ? r._settle + 1 : 0; // slower than 0.17 m/s
  r._still = limp && seen.maxV2 < 0.004 && r.wet === 0 ? r._still + 1 : 0; // slower than 0.06 m/s
  if (r._still === 1) r._stillX.set(r.x);
  if (r._still > 60 && isSinking(r, r._stillX, 0.01)) r._still = 0;
  const idle = limp && r.wet === 0 && !r.held;
  if (!idle) r._wait = 0;
  if (r._still <= 60 && !(idle && goesNowhere(r))) return;
  r.sleeping = true;
  r.px.set(r.x);
}

/**
 * Some bodies are wedged, or lie in a heap, so that they tremble on the spot: after two seconds in which they got no
 * further than a still body may, they sleep too.
 */
function goesNowhere(r: Ragdoll): boolean {
  const { x, _waitX } = r;
  if (r._wait++ === 0) _waitX.set(x);
  if (r._wait <= 240) return false;
  r._wait = 0;
  for (let o = 0; o < x.length; o++) if (Math.abs(x[o] - _waitX[o]) > 0.08) return false; // m
  return true;
}
