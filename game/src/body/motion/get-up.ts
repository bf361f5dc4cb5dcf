// get-up.ts: the ways up from the ground and from seats, and down onto both. Each `start` sets where the body goes
// and lines up the key poses that sequences.ts plays.

import { Vector3 } from 'three';
import { clamp, wrapPi } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import type { Seat } from '../../world/course';
import type { Particle } from '../shape/body-def';
import { P, REST } from '../skeleton/particles';
import type { Locomotion, Points, Sides } from './locomotion';
import { FIRE_ROLL, ROLL } from './lying-poses';
import { emptyPose, layArm, MAIN, type Pose, SIDES } from './pose-builder';
import { CAR_SEAT_H, MOTO_SEAT_H, POSES, SEAT_H, SIT_WALL_D } from './poses';

const FLEE = 0.4; // of panic, above which a body that gets up fast runs off
const SCRAMBLE = 0.4; // of rush
const MOST_TURN = 1.75; // rad, that a body turns while it gets up
const LUNGE = 0.42; // s
const SEAT_AHEAD = 0.02; // m, of a seated root before the seat's middle

/** Turns the body and the keys that follow. */
function face(loco: Locomotion, heading: number): void {
  loco.heading = loco._yaw = heading;
  loco._f.set(Math.sin(heading), 0, Math.cos(heading));
  loco._l.set(loco._f.z, 0, -loco._f.x);
}

/**
 * Moves the root so that particle i stays on its place when the key `pose` follows: a hand, knee or foot that carries
 * the body doesn't slide.
 */
function stayOn(loco: Locomotion, i: Particle, pose: Points): void {
  const { root, _yaw, seqPose, seqN } = loco;
  const last = seqPose[seqN - 1];
  const x = pose[3 * i];
  const z = pose[3 * i + 2];
  root.x = last[3 * i] - x * Math.cos(_yaw) - z * Math.sin(_yaw);
  root.z = last[3 * i + 2] + x * Math.sin(_yaw) - z * Math.cos(_yaw);
}

function advance({ root }: Locomotion, yaw: number, distance: number): void {
  root.x += Math.sin(yaw) * distance;
  root.z += Math.cos(yaw) * distance;
}

// ---- how the body lies

type Lying = 'back' | 'face' | 'right side' | 'left side';

/** By the height of the chest's front and of its left side. */
function lying(frames: Points, bChest: number): Lying {
  const front = frames[16 * bChest + 9];
  if (front > 0.45) return 'back';
  if (front < -0.45) return 'face';
  return frames[16 * bChest + 1] > 0 ? 'right side' : 'left side';
}

/** Onto the front; from the back with the better arm on top, which reaches over to push. */
function rollOver(loco: Locomotion, how: Lying, armCap: Sides<number>, dur: () => number): void {
  if (how === 'face') return;
  const leftUp = how === 'back' ? armCap[0] >= armCap[1] : how === 'right side';
  const rolls = ROLL[leftUp ? 1 : -1];
  for (let k = how === 'back' ? 0 : 1; k < rolls.length; k++) loco._seqAdd('roll', rolls[k], dur());
}

// ---- up from the ground

/** See Locomotion.startGetup. */
export function startGetup(
  loco: Locomotion,
  x: Points,
  frames: Points,
  bChest: number,
  legSup: Sides<number>,
  armCap: Sides<number>,
  slow: number,
  weakPause: number,
  panic: number,
  awayYaw: number | null,
  rush: number,
): void {
  face(loco, loco.heading);
  loco._seqBegin('getup', x, 'stand');
  loco.seqLead = 1 + 0.6 * rush;
  loco.seqRound = 0.07 + 0.07 * rush;
  const k = slow * (1 - 0.5 * rush);
  const scrambles = rush > SCRAMBLE;
  // Who scrambles up does it in fits and starts.
  const uneven = (seconds: number) => seconds * k * (scrambles ? uniform(0.8, 1.2) : 1);

  start.copy(loco.root);
  rollOver(loco, lying(frames, bChest), armCap, () => uneven(0.34));
  loco._seqAdd('pushUp', POSES.pushUp, uneven(0.5));
  stayOn(loco, P.WRI_L, POSES.allFours);
  loco._seqAdd('allFours', POSES.allFours, uneven(0.6) * (1 - 0.3 * rush));
  if (!scrambles) {
    loco._seqAdd('kneel', POSES.kneel, 0.55 * k);
    if (weakPause > 0) loco._seqAdd('kneel', POSES.kneel, weakPause);
  }

  leadWithStrongerLeg(loco, legSup);
  const flees = scrambles && panic > FLEE;
  const turn = flees ? turnAway(loco, awayYaw) : 0;
  loco._yaw = loco._gYaw0 + 0.55 * turn;
  stepOntoFoot(loco, uneven(0.65));
  if (scrambles && chance(0.18 * rush + 0.8 * (1 - Math.min(...legSup)))) {
    const half = lead(loco, 'halfKneel');
    loco._seqAdd('slip', stumble(half), 0.24 * k);
    loco._seqAdd('halfKneel', half, 0.3 * k);
  }
  if (flees) lungeOff(loco, loco._gYaw0 + turn, panic, LUNGE * k);
  else standUp(loco, 0.8 * slow * (1 - 0.45 * rush));
  loco.root.copy(start);
}

const start = new Vector3();
const slipped = emptyPose();

/** Halfway back down to all fours. */
function stumble(half: Pose): Pose {
  for (let o = 0; o < 3 * MAIN; o++) slipped[o] = (half[o] + POSES.allFours[o]) / 2;
  return slipped;
}

function leadWithStrongerLeg(loco: Locomotion, legSup: Sides<number>): void {
  loco._gRight = legSup[1] >= legSup[0];
  loco._gYaw0 = loco.heading;
}

/** The pose in which the leading leg is ahead. */
const lead = ({ _gRight }: Locomotion, pose: 'stepUp' | 'halfKneel' | 'rise' | 'lunge'): Pose =>
  _gRight ? POSES[pose] : POSES[`${pose}M`];

const leadingFoot = ({ _gRight }: Locomotion): Particle => (_gRight ? P.ANK_R : P.ANK_L);

/** From both knees: the leading foot swings ahead, the other knee stays. */
function stepOntoFoot(loco: Locomotion, dur: number): void {
  const half = lead(loco, 'halfKneel');
  stayOn(loco, loco._gRight ? P.KNEE_L : P.KNEE_R, half);
  loco._seqAdd('halfKneel', lead(loco, 'stepUp'), 0.5 * dur);
  loco._seqAdd('halfKneel', half, 0.5 * dur);
}

/** Over the leading foot, beside which the other one comes down. */
function standUp(loco: Locomotion, dur: number): void {
  loco._seqAdd('stand', lead(loco, 'rise'), 0.5 * dur);
  stayOn(loco, leadingFoot(loco), REST);
  loco._seqAdd('stand', 'stand', 0.5 * dur);
}

const turnAway = ({ _gYaw0 }: Locomotion, awayYaw: number | null): number =>
  awayYaw === null ? 0 : clamp(wrapPi(awayYaw - _gYaw0), -MOST_TURN, MOST_TURN);

/** The last key of a flight: a long step into the run. */
function lungeOff(loco: Locomotion, away: number, panic: number, dur: number): void {
  const lunge = lead(loco, 'lunge');
  loco._yaw = away;
  stayOn(loco, leadingFoot(loco), lunge);
  loco._seqAdd('stand', lunge, dur);
  loco.seqHeading = away;
  loco.seqLaunch = 1.6 + 1.6 * panic;
}

/** See Locomotion.rushGetup. */
export function rushGetup(loco: Locomotion, f: number, panic: number, awayYaw: number | null): void {
  if (loco.mode !== 'seq' || loco.seqKind !== 'getup') return;
  skipPauses(loco);
  hurry(loco, f);
  if (panic > FLEE && loco.seqLaunch === 0) breakIntoRun(loco, f, panic, awayYaw);
  loco.seqLead = Math.max(loco.seqLead, 1.6);
  loco.seqRound = Math.max(loco.seqRound, 0.14);
  loco.seqDip = 1;
}

/** Whoever hasn't begun to straighten up lunges instead. */
function breakIntoRun(loco: Locomotion, f: number, panic: number, awayYaw: number | null): void {
  const { seqName, seqTime, seqK } = loco;
  const first = seqName.indexOf('stand');
  if (first <= seqK) return;
  const dur = Math.min(seqTime[loco.seqN - 1] - seqTime[first - 1], LUNGE * f * 1.6);
  loco.seqN = first;
  start.copy(loco.root);
  lungeOff(loco, loco._gYaw0 + turnAway(loco, awayYaw), panic, dur);
  loco.root.copy(start);
}

/** Takes out the breathing pauses still ahead: a kneeling key after another one. */
function skipPauses(loco: Locomotion): void {
  const { seqName, seqTime, seqPose } = loco;
  for (let k = loco.seqN - 1; k > loco.seqK; k--) {
    if (seqName[k] !== 'kneel' || seqName[k - 1] !== 'kneel') continue;
    const pause = seqTime[k] - seqTime[k - 1];
    for (let j = k; j < loco.seqN - 1; j++) {
      seqName[j] = seqName[j + 1];
      seqTime[j] = seqTime[j + 1] - pause;
      seqPose[j].set(seqPose[j + 1]);
    }
    loco.seqN--;
  }
}

/** Shrinks what is left of the time to the share f; the body keeps its place on the curve. */
function hurry({ seqTime, seqN, seqT, seqK }: Locomotion, f: number): void {
  let was = seqTime[seqK - 1];
  const length = seqTime[seqK] - was;
  const u = clamp((seqT - was) / Math.max(0.001, length), 0, 1);
  seqTime[seqK - 1] = seqT - u * length * f;
  for (let k = seqK; k < seqN; k++) {
    const dur = seqTime[k] - was;
    was = seqTime[k];
    seqTime[k] = seqTime[k - 1] + dur * f;
  }
}

/**
 * See Locomotion.startGetupFromSit. From a wall up along it, the feet drawn in; off a seat over the feet that lie ahead;
 * who kneels already steps up on the spot.
 */
export function startGetupFromSit(loco: Locomotion, x: Points, legSup: Sides<number>, slow: number): void {
  const { sitPose } = loco;
  face(loco, loco.heading);
  loco._seqBegin('getup', x, 'stand');
  leadWithStrongerLeg(loco, legSup);
  if (sitPose === POSES.sitWall || sitPose === null) {
    loco._seqAdd('squat', POSES.tuckWall, 0.6 * slow);
    loco._seqAdd('squat', POSES.squatWall, 0.6 * slow);
    loco._seqAdd('stand', POSES.leaveWall, 0.5 * slow);
    stayOn(loco, P.ANK_R, REST);
    loco._seqAdd('stand', 'stand', 0.7 * slow);
    return;
  }
  if (sitPose !== POSES.kneel) {
    advance(loco, loco.heading, 0.5);
    loco._seqAdd('kneel', POSES.kneel, 0.9 * slow);
  }
  stepOntoFoot(loco, 0.7 * slow);
  standUp(loco, 0.8 * slow);
}

// ---- rolling on the ground

/** See Locomotion.startRollToProne. */
export function startRollToProne(
  loco: Locomotion,
  x: Points,
  frames: Points,
  bChest: number,
  armCap: Sides<number>,
): void {
  face(loco, loco.heading);
  loco._seqBegin('roll', x, 'crawl');
  rollOver(loco, lying(frames, bChest), armCap, () => 0.4);
  loco._seqAdd('prone', POSES.prone, 0.4);
}

const FIRE_START: Record<Lying, number> = { face: 0, 'right side': 2, back: 4, 'left side': 6 };
const FIRE_TURNS = 11; // eighths; with the start the sequence is full

/** See Locomotion.startFireRoll. */
export function startFireRoll(loco: Locomotion, x: Points, frames: Points, bChest: number): void {
  face(loco, loco.heading);
  loco._seqBegin('fireroll', x, 'hold');
  const d = either(1, -1); // over the right side, or over the left
  let k = FIRE_START[lying(frames, bChest)];
  for (let n = 0; n < FIRE_TURNS; n++) {
    k = (k + d + 8) % 8;
    loco.root.addScaledVector(loco._l, -0.1 * d); // m that the trunk rolls through
    loco._seqAdd('roll', FIRE_ROLL[k], 0.17);
  }
}

// ---- down

/** See Locomotion.startSlump. */
export function startSlump(loco: Locomotion, x: Points, wallP: Vector3, wallN: Vector3, slow: number): void {
  loco.sitPose = POSES.sitWall;
  face(loco, Math.atan2(wallN.x, wallN.z));
  loco.root.x = wallP.x + SIT_WALL_D * wallN.x;
  loco.root.z = wallP.z + SIT_WALL_D * wallN.z;
  loco._seqBegin('slump', x, 'sit');
  // First back, then down: with the knees far ahead of them, the feet would roll outward.
  loco._seqAdd('squat', POSES.leanWall, 0.4 * slow);
  loco._seqAdd('squat', POSES.squatWall, 0.6 * slow);
  loco._seqAdd('sit', POSES.sitWall, slow);
}

/** See Locomotion.startKneelCuff. One knee after the other: the left foot steps back, the right one follows. */
export function startKneelCuff(loco: Locomotion, x: Points): void {
  loco.sitPose = POSES.kneel;
  face(loco, loco.heading);
  loco._seqBegin('slump', x, 'sit');
  stayOn(loco, P.ANK_R, POSES.rise);
  loco._seqAdd('kneel', POSES.rise, 0.45);
  loco._seqAdd('kneel', POSES.halfKneel, 0.45);
  loco._seqAdd('kneel', POSES.stepUp, 0.3);
  stayOn(loco, P.KNEE_L, POSES.kneel);
  loco._seqAdd('kneel', POSES.kneel, 0.4);
}

const palmsBack = new Vector3();
const elbows = new Vector3();
const wrist = new Vector3();

/** See Locomotion._cuffArmsOut. */
export function cuffArmsOut({ _f, _l }: Locomotion, out: Float32Array): void {
  for (const side of SIDES) {
    wrist
      .fromArray(out, 3 * P.PELVIS)
      .addScaledVector(_f, -0.17)
      .addScaledVector(_l, 0.055 * side);
    wrist.y += 0.02;
    elbows
      .copy(_f)
      .multiplyScalar(-0.7)
      .addScaledVector(_l, 0.5 * side);
    elbows.y -= 0.25;
    palmsBack.copy(_f).multiplyScalar(-0.5);
    palmsBack.y -= 0.75;
    layArm(out, side, wrist, elbows, palmsBack, 1);
  }
}

// ---- seats

/** Puts the root under the seat, so that the pose's own seat, `height` above it, meets the real one. */
function takeSeat(
  loco: Locomotion,
  { x, y, z, fx, fz, brace, hold, lean }: Seat,
  groundY: number,
  height: number,
): void {
  loco.sitBrace = brace ?? null;
  loco.sitHold = hold ?? null;
  loco.sitLeanBack = lean ?? 0;
  face(loco, Math.atan2(fx, fz));
  loco.seatGroundY = groundY;
  loco.root.set(x + SEAT_AHEAD * fx, y - height, z + SEAT_AHEAD * fz);
}

/** See Locomotion.startSitChair. */
export function startSitChair(loco: Locomotion, x: Points, seat: Seat, groundY: number, slow: number): void {
  loco.sitPose = POSES.sitChair;
  takeSeat(loco, seat, groundY, SEAT_H);
  loco._sitLeaned = 0;
  loco._seqBegin('chair', x, 'sit');
  loco._seqAdd('lower', POSES.chairLower, 0.75 * slow);
  loco._seqAdd('sit', POSES.sitChair, 0.65 * slow);
}

/** See Locomotion.snapSitChair. */
export function snapSitChair(loco: Locomotion, seat: Seat, groundY: number): void {
  loco.sitPose = seatedPose(seat);
  takeSeat(loco, seat, groundY, seat.low === 3 ? MOTO_SEAT_H : seat.low ? CAR_SEAT_H : SEAT_H);
  loco.vel.set(0, 0, 0);
  loco._blendT = 1;
  loco.mode = 'sit';
  loco.headYaw = 0;
  loco._sitLeaned = loco.sitLeanBack;
  loco._sit(0);
}

function seatedPose({ low, ride, rail }: Seat): Pose {
  if (low === 3) return ride ? POSES.rideMoto : rail ? POSES.sitMotoR : POSES.sitMoto;
  if (low === 2) return POSES.sitCarB;
  return low ? POSES.sitCar : POSES.sitChair;
}

const STANDS = 0.24; // m that somebody who stands takes up before them

/** At most so far before the seat: pushed out of the back in front, they would step onto the cushion behind them. */
function keepBehind({ root }: Locomotion, { x, z, fx, fz }: Seat, most: number): void {
  const over = (root.x - x) * fx + (root.z - z) * fz - most;
  if (over <= 0) return;
  root.x -= over * fx;
  root.z -= over * fz;
}

/** See Locomotion.startStandFromChair. Who leaves a burning car counts on the sum of both times. */
export function startStandFromChair(
  loco: Locomotion,
  x: Points,
  slow: number,
  panic: number,
  seat: Seat | null,
): void {
  face(loco, loco.heading);
  const rush = seat?.brace ? 0 : panic; // between two rows, under the lockers, nobody jumps up and runs ahead
  const k = slow * (1 - 0.45 * rush);
  loco._seqBegin('chairup', x, 'stand');
  loco._seqAdd('lean', POSES.chairLean, 0.55 * k);
  if (seat?.ex !== undefined) {
    loco.root.x += seat.ex;
    loco.root.z += seat.ez ?? 0;
  } else if (seat?.out) {
    loco.root.x = seat.out.x;
    loco.root.z = seat.out.z;
  } else stayOn(loco, P.ANK_L, REST);
  if (seat?.brace) keepBehind(loco, seat, seat.brace.d - STANDS);
  if (loco.seatGroundY !== null) loco.root.y = loco.seatGroundY;
  loco._seqAdd('stand', 'stand', 0.7 * k);
  loco.seqLaunch = rush > FLEE ? 1.2 * rush : 0;
}
