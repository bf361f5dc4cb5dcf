// states.ts: what a person on its feet does in each state: wanders, watches, runs, hides, cowers, gives up.

import { Vector3 } from 'three';
import { clamp, clamp01, flat, wrapPi } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Brain } from './brain';
import { hideLevel } from './cover';
import { lookAt, threatEye, watchThreat } from './looking';
import { facesWay, turnAtEase } from './steering';
import { LEVELS } from './tables';

const CHEST = 0.9; // m, heights at which people look at each other
const FACE = 1.4;
const EYES = 1.5;
const HANDS_UP = 1.55;

const goal = new Vector3();
const eye = new Vector3();

/** True when the state has ended the frame. `aimed`: somebody aims at the person. */
export function playState(
  b: Brain,
  dt: number,
  pos: Vector3,
  dThreat: number,
  vmax: number,
  aimed: boolean,
): boolean {
  switch (b.h.state) {
    case 'slump':
      return b._slump(dt, pos);
    case 'tochair':
      return b._toChair(dt, pos);
    case 'burning':
      b._burning(dt, pos, vmax);
      break;
    case 'calm':
      calm(b, dt, pos, vmax);
      break;
    case 'alert':
      alert(b, dt, pos, dThreat);
      break;
    case 'surrender':
      surrender(b, dt, aimed);
      break;
    case 'cower':
      cower(b, dt);
      break;
    case 'recover':
      recover(b, dt);
      break;
    case 'hide':
      b._hide(dt, pos, dThreat);
      break;
    default:
      flee(b, dt, pos, dThreat, vmax);
  }
  return false;
}

/** Injuries and reflexes on top of what the state does. */
export function overlays(b: Brain, dt: number, pos: Vector3): void {
  const { h } = b;
  const { armMode, hop } = h.loco;
  b._brace(dt, pos);
  b._clutch();
  if (b.glareT > 0) {
    b.glareT -= dt;
    const { x, z } = h.game.player.position;
    lookAt(b, x, HANDS_UP, z);
  }
  if (b.postStagT > 0) {
    b.postStagT -= dt;
    if (h.face === null) {
      h.face = b.stagFace;
      h.faceLock = true;
    }
  }
  if (hop < 0 || h.bracing >= 0) return;
  for (let s = 0; s < 2; s++) if (armMode[s] === 'swing') armMode[s] = 'balance';
}

// ---- at peace

function calm(b: Brain, dt: number, pos: Vector3, vmax: number): void {
  const { h } = b;
  if (b.hasDest) {
    const speed = S.body.walkSpeed * b.speedMul * (b.wary > 0 ? 0.85 : 1);
    if (facesWay(b, dt, pos, b.dest) && b._steer(b.dest, speed)) {
      b.hasDest = false;
      b.idle = uniform(1.5, 5.5);
    }
  } else {
    b.idle -= dt;
    if (b.idle <= 0 && !h.stayPut && !b._wantSit(pos, vmax)) b._pickWander(pos);
  }
  const watchful = b.wary > 0 && b.knowsThreat;
  if (watchful && lookBack(b, dt, 2.5, 6.5) < 1.1) watchThreat(b, EYES);
  else b._idleGaze(dt, pos);
  if (!b.hasDest && !h.stayPut && b.gaze.y >= 0) turnToGaze(b, dt, pos);
}

const NECK_TURNS = 0.6; // rad that the head goes round alone
const LEISURE = 1.3; // rad/s

/** The feet follow a look far to the side: nobody stands for long as if nailed down. */
function turnToGaze({ h, gaze }: Brain, dt: number, pos: Vector3): void {
  const { heading } = h.loco;
  const off = wrapPi(Math.atan2(gaze.x - pos.x, gaze.z - pos.z) - heading);
  if (Math.abs(off) > NECK_TURNS) h.face = heading + Math.sign(off) * LEISURE * dt;
}

const NOWHERE = -1; // m, height of a gaze at nothing

export function idleGaze(b: Brain, dt: number, pos: Vector3): void {
  b.gazeT -= dt;
  if (b.gazeT <= 0) {
    b.gazeT = uniform(1.2, 4.2);
    if (chance(0.45)) b.gaze.y = NOWHERE;
    else pickGaze(b, pos);
  }
  if (b.gaze.y >= 0) lookAt(b, b.gaze.x, b.gaze.y, b.gaze.z);
}

/** A blind eye draws the head to its side. */
function pickGaze({ h, gaze }: Brain, pos: Vector3): void {
  const { eyeL, eyeR } = h.phys;
  const side = (eyeL < 0.5 ? 1 : 0) - (eyeR < 0.5 ? 1 : 0);
  const a = h.loco.heading + uniform(-1.1, 1.1) + side * 1.2 * Math.random();
  const r = uniform(3, 11);
  gaze.set(pos.x + r * Math.sin(a), uniform(0.8, 2), pos.z + r * Math.cos(a));
}

// ---- on guard

function alert(b: Brain, dt: number, pos: Vector3, dThreat: number): void {
  const { h, fear } = b;
  b.alertT -= dt;
  if (b.knowsThreat && h.stateT > followsLook(b)) {
    h.face = turnAtEase(h.loco.heading, toThreat(b) + 0.7 * b.faceOff, dt);
    h.faceLock = true; // backs away: nobody turns its back on a gun
  }
  watchThreat(b, EYES);
  h.loco.crouch = 0.12 + 0.15 * fear;
  if (b.alertT > 0) return;
  if (fear > 0.5) {
    h.setState('flee');
    b.repath = 0;
  } else if (b.knowsThreat && dThreat < keepsOff(b) && fear > 0.25) {
    awayFrom(b.threat, pos, 6, h.loco.heading);
    b._steer(goal, 0.8 * S.body.walkSpeed, 0.5);
  }
}

/**
 * s from a shot until the feet follow the head; by then who walked has stopped. All together they would turn like a
 * squad on command.
 */
const followsLook = ({ speedMul }: Brain): number => clamp(0.2 + 2.5 * (1.1 - speedMul), 0.2, 0.7);

/** m. The slow of step dare to stay nearer: a crowd that stops at one distance stands like a row of soldiers. */
const keepsOff = ({ speedMul }: Brain): number => clamp(10 - 10 * (1.1 - speedMul), 8, 10);

const LOWERED = 1.2; // s without a gun on it before a person takes its hands down

function surrender(b: Brain, dt: number, aimed: boolean): void {
  const { h } = b;
  const { loco } = h;
  h.face = toThreat(b) + 0.6 * b.faceOff;
  watchThreat(b, b.lowSurr ? CHEST : HANDS_UP);
  loco.armMode[0] = loco.armMode[1] = 'surrender';
  if (b.lowSurr) {
    const startled = clamp01(b.startleT / 0.6);
    const shiver = 0.6 * Math.sin(12 * h.time + h.id) + 0.4 * Math.sin(19 * h.time + h.id);
    loco.crouch = 0.48 + 0.15 * startled + 0.02 * shiver;
    loco.leanF = 0.12 + 0.12 * startled;
  }
  b.notAimedT = aimed ? 0 : b.notAimedT + dt;
  if (b.notAimedT <= LOWERED) return;
  if (b.lowSurr && b.fear > 0.35) {
    b.cowerT = uniform(1.5, 3.5);
    h.setState('cower');
  } else regainCourage(b, 0.35);
  b.lowSurr = false;
}

/** Runs while more afraid than `fear`, else watches. */
function regainCourage(b: Brain, fear: number): void {
  b.alertT = 1;
  b.repath = 0;
  b.h.setState(b.fear > fear ? 'flee' : 'alert');
}

// ---- cowering: half turned away, shivering, now and then a glance

function cower(b: Brain, dt: number): void {
  const { h } = b;
  const { loco } = h;
  b.cowerT -= dt;
  if (!b.cowerSide) b.cowerSide = either(-1, 1);
  const threatAt = toThreat(b);
  h.face = threatAt + 1.3 * b.cowerSide;
  const startled = clamp01(b.startleT / 0.6);
  const afraid = clamp01(b.fear);
  const shiver = afraid * (0.6 * Math.sin(11 * h.time + h.id) + 0.4 * Math.sin(17.3 * h.time + 2 * h.id));
  loco.crouch = 0.55 + 0.22 * startled + 0.025 * shiver;
  loco.leanS = 0.035 * shiver;
  loco.leanF = 0.08 + 0.18 * startled;
  loco.armMode[0] = loco.armMode[1] = startled > 0.25 ? 'eyes' : 'tuck';

  glance(b, dt, threatAt, afraid);
  const { root, heading } = loco;
  if (startled > 0.25) lookAt(b, root.x + 0.6 * Math.sin(heading), 0, root.z + 0.6 * Math.cos(heading));
  else if (b._cw.peek) watchThreat(b, FACE);
  else lookAt(b, b._cw.away.x, b._cw.away.y, b._cw.away.z);
  if (b.cowerT <= 0) regainCourage(b, 0.4);
}

function glance(b: Brain, dt: number, threatAt: number, afraid: number): void {
  const cw = b._cw;
  const { player } = b.h.game;
  if (b.h.stateT <= dt) lookAside(b, threatAt);
  cw.t -= dt;
  if (!cw.peek && player.aimTarget === b.h && player.ads) cw.t = Math.min(cw.t, 0.35);
  if (cw.t > 0) return;
  cw.peek = !cw.peek;
  cw.t = cw.peek ? uniform(0.3, 1.1) : uniform(0.6, 2.8) * (1.25 - 0.5 * afraid);
  if (!cw.peek) lookAside(b, threatAt);
}

/** At the ground before the feet, or somewhere off. */
function lookAside(b: Brain, threatAt: number): void {
  const { root, heading } = b.h.loco;
  const a = chance(0.55) ? heading + uniform(-0.4, 0.4) : threatAt + Math.PI + uniform(-0.8, 0.8);
  const near = chance(0.55);
  const r = near ? 0.9 : 4;
  b._cw.away.set(root.x + r * Math.sin(a), near ? 0.1 : uniform(1, 1.5), root.z + r * Math.cos(a));
}

// ---- running

function recover(b: Brain, dt: number): void {
  const { h } = b;
  h.loco.handsOnKnees = 1;
  h.loco.crouch = 0.1;
  if (lookBack(b, dt, 1.5, 4) < 0.7 && b.knowsThreat) {
    watchThreat(b, EYES);
    h.loco.handsOnKnees = 0.4;
  }
  if (b.stamina > 0.55) h.setState(b.fear > 0.3 ? 'hide' : 'calm');
}

function flee(b: Brain, dt: number, pos: Vector3, dThreat: number, vmax: number): void {
  const { h, fear } = b;
  h.loco.panic = 0.7 * clamp01(1.1 * (fear - 0.35));
  b.repath -= dt;
  if (b.dangerT > 0) {
    awayFrom(b.danger, pos, 8, h.loco.heading);
    b._steer(goal, 1.05 * vmax, 0.3);
    lookAt(b, b.danger.x, 0.2, b.danger.z);
    return;
  }
  if (b.repath <= 0 || !b.hasDest) lookForCover(b, pos);
  const speed = Math.min(vmax, S.body.runSpeed * (0.55 + 0.5 * clamp01(fear)));
  if (b.hasDest && b._steer(b.dest, speed, 0.6)) arrive(b, pos, dThreat);
  if (getsNowhere(b, pos, speed)) {
    avoid(b, b.dest);
    b.trapped = h.time;
  }
  if (lookBack(b, dt, 2, 5) < 0.6) watchThreat(b, EYES);
  const cornered = fear > 0.8 && dThreat < 3 && flat(b.dest.x - pos.x, b.dest.z - pos.z) < 2;
  if (h.stateT <= 0.6 || !(cornered || isTrapped(b))) return;
  b.cowerT = uniform(2, 4);
  h.setState('cower');
}

const SPELL = 4; // s
const LEAST = 0.5; // s: who runs freely is farther away after a spell than he runs in this time

/** Whatever is in the way: somebody who cowers in the only aisle, or a car's open door before a rail. */
function getsNowhere({ h, _ran }: Brain, { x, z }: Vector3, speed: number): boolean {
  const looked = _ran.t >= h.time - h.stateT; // in this flight
  if (looked && h.time - _ran.t < SPELL) return false;
  const came = flat(x - _ran.x, z - _ran.z);
  _ran.x = x;
  _ran.z = z;
  _ran.t = h.time;
  return looked && came < LEAST * speed;
}

const TRIES_AGAIN = 0.5; // s after it has found no place to run to

const isTrapped = ({ h, trapped }: Brain): boolean => h.time - trapped < TRIES_AGAIN;

/** When a shot frightens everybody at once, some look around a few frames later than others. */
function lookForCover(b: Brain, pos: Vector3): void {
  const { nav } = b.h.game;
  const { budget } = nav;
  if (isTrapped(b) || !nav.mayLook()) return;
  b._pickCover(pos);
  nav.pay(budget);
  b.repath = uniform(3, 4.5);
  if (gainsNothing(b, pos)) b.hasDest = false;
  if (!b.hasDest) b.trapped = b.h.time;
}

const SAFE = 24; // m
const GAINS = 1; // m

/**
 * At the end of a room without cover every other place is nearer to who shoots: there one would run up and down for
 * minutes. The turned are to be got past.
 */
function gainsNothing({ dest, destCover, seesThreat, threat, zThreat }: Brain, pos: Vector3): boolean {
  if (destCover || !seesThreat || zThreat) return false;
  const d = flat(pos.x - threat.x, pos.z - threat.z);
  return d < SAFE && flat(dest.x - threat.x, dest.z - threat.z) < d + GAINS;
}

/** Who is still watched in the open runs on. */
function arrive(b: Brain, pos: Vector3, dThreat: number): void {
  if (b.destCover || dThreat > SAFE || !b.seesThreat) {
    b.hideT = b.hlT = 0;
    b.h.setState('hide');
  } else lookForCover(b, pos);
}

// ---- hiding

const PEEK = 0.9; // s
const SETTLES = 0.6; // s in a hiding place before it can prove a bad one

export function hide(b: Brain, dt: number, pos: Vector3, dThreat: number): void {
  const { h, fear } = b;
  const { loco } = h;
  b.hideT += dt;
  h.face = toThreat(b) + 0.5 * b.faceOff;
  b.peekT -= dt;
  if (b.peekT < 0) b.peekT = uniform(2.5, 6.5);
  const peeks = b.peekT < PEEK && fear < 1.1;
  const behindSomething = b.coverLevel >= 0;
  let low = b.coverLow;
  if (behindSomething) {
    closeUp(b, pos);
    checkHidden(b, dt, pos);
    if (b.hlNow < 0 && b.hideT > SETTLES) lookAgain(b, pos); // the last look was from a step before the place
    if (b.hlNow >= 0) {
      low = b.hlNow > 0;
      duckBehind(b, dt, peeks);
    } else if (b.hideT > SETTLES) {
      giveUpCover(b, pos);
      return;
    }
  } else if (low) loco.crouch = peeks ? 0.3 : 0.62;
  else loco.crouch = cringe(fear);

  // Standing behind a wall it costs nothing to look around its corner.
  const looks = behindSomething && !low ? b.peekT < PEEK : peeks;
  if (looks || !low) watchThreat(b, FACE);
  else {
    const a = loco.heading + 1.2;
    lookAt(b, pos.x + 3 * Math.sin(a), 0.6, pos.z + 3 * Math.cos(a));
  }
  const tall = behindSomething && b.hlNow === 0;
  if (fear > 0.6 && (loco.crouch > 0.4 || tall)) loco.armMode[0] = loco.armMode[1] = 'tuck';
  if (!looks && isSpotted(b, dThreat)) {
    h.setState('flee');
    b.repath = 0;
  }
}

const LAST_STEP = 1.5; // s for it: a place on which somebody else stands is never reached

/** Running ends half a metre short of the place, and a crate hides nobody beside it: the last step. */
function closeUp(b: Brain, pos: Vector3): void {
  if (b.hideT >= LAST_STEP || flat(b.dest.x - pos.x, b.dest.z - pos.z) >= 1) return;
  b.h.faceLock = true; // where many hide, who turned for every step would spin
  b._steer(b.dest, 1.2, 0.12);
}

function isSpotted({ seesThreat, destCover, hideT }: Brain, dThreat: number): boolean {
  return seesThreat && dThreat < (destCover ? 8 : 18) && hideT > (destCover ? 1.2 : 0.4);
}

function checkHidden(b: Brain, dt: number, pos: Vector3): void {
  b.hlT -= dt;
  if (b.hlT <= 0) lookAgain(b, pos);
}

function lookAgain(b: Brain, pos: Vector3): void {
  b.hlT = 0.35;
  threatEye(b, eye);
  b.hlNow = hideLevel(b.h.game, eye, pos.x, pos.z, pos.y);
}

/** 0..1, how far somebody crouches who has no need to. */
const cringe = (fear: number): number => 0.15 + 0.2 * fear;

/** As low as need be, and a little behind what is tall; to peek, the eyes come just over the top. */
function duckBehind(b: Brain, dt: number, peeks: boolean): void {
  const level = b.hlNow;
  let crouch = level === 0 ? cringe(b.fear) : LEVELS[level].crouch;
  if (level > 0) crouch = peeks ? LEVELS[level - 1].crouch : crouch + 0.05;
  b.cCrouch = b.cCrouch < 0 ? crouch : b.cCrouch + (crouch - b.cCrouch) * Math.min(1, 5 * dt);
  b.h.loco.crouch = b.cCrouch;
}

const REMEMBERED = 4;

/** The threat has come round the cover. */
function giveUpCover(b: Brain, pos: Vector3): void {
  avoid(b, pos);
  b.h.setState('flee');
  b.repath = 0;
}

/** For a while it looks for cover elsewhere. */
function avoid({ _badCv: list, h }: Brain, { x, z }: Vector3): void {
  if (list.length >= REMEMBERED) list.shift();
  list.push({ x, z, t: h.time });
}

// ---- looking

/** rad */
const toThreat = ({ threat, h }: Brain): number =>
  Math.atan2(threat.x - h.loco.root.x, threat.z - h.loco.root.z);

/** Counts down, and begins anew with `min` to `max` s: who runs or rests looks back for its last moments. */
function lookBack(b: Brain, dt: number, min: number, max: number): number {
  b.lookT -= dt;
  if (b.lookT < 0) b.lookT = uniform(min, max);
  return b.lookT;
}

/** Writes `goal`, r m from pos and straight away from p. */
function awayFrom(p: Vector3, pos: Vector3, r: number, heading: number): void {
  const dx = pos.x - p.x;
  const dz = pos.z - p.z;
  const a = flat(dx, dz) < 0.01 ? heading : Math.atan2(dx, dz);
  goal.set(pos.x + r * Math.sin(a), 0, pos.z + r * Math.cos(a));
}
