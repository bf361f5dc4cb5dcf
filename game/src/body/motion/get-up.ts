// get-up.ts: the ways up from the ground and from seats, and down onto both. Each `start` sets where the body goes
// and lines up the key poses that sequences.ts plays.

import { Vector3 } from 'three';
import { clamp, wrapPi } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import type { Seat } from '../../world/course';
import { P } from '../skeleton/particles';
import type { Locomotion, Points, Sides } from './locomotion';
import { emptyPose, layArm, MAIN, type Pose, SIDES } from './pose-builder';
import { CAR_SEAT_H, FIRE_ROLL, MOTO_SEAT_H, POSES, ROLL, SEAT_H, SIT_WALL_D } from './poses';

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

  rollOver(loco, lying(frames, bChest), armCap, () => uneven(0.34));
  loco._seqAdd('pushUp', POSES.pushUp, uneven(0.5));
  loco._seqAdd('allFours', POSES.allFours, uneven(0.6) * (1 - 0.3 * rush));
  if (!scrambles) {
    loco._seqAdd('kneel', POSES.kneel, 0.55 * k);
    if (weakPause > 0) loco._seqAdd('kneel', POSES.kneel, weakPause);
  }

  leadWithStrongerLeg(loco, legSup);
  const flees = scrambles && panic > FLEE;
  const turn = flees ? turnAway(loco, awayYaw) : 0;
  const away = loco._gYaw0 + turn;
  loco._yaw = loco._gYaw0 + 0.55 * turn;
  start.copy(loco.root);
  if (flees) advance(loco, away, 0.1);

  const half = halfKneel(loco);
  loco._seqAdd('halfKneel', half, uneven(0.65));
  if (scrambles && chance(0.18 * rush + 0.8 * (1 - Math.min(...legSup)))) {
    loco._seqAdd('slip', stumble(half), 0.24 * k);
    loco._seqAdd('halfKneel', half, 0.3 * k);
  }
  loco.root.copy(start);
  if (flees) lungeOff(loco, away, panic, LUNGE * k);
  else loco._seqAdd('stand', 'stand', 0.8 * slow * (1 - 0.45 * rush));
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

const halfKneel = ({ _gRight }: Locomotion): Pose => (_gRight ? POSES.halfKneel : POSES.halfKneelM);

const turnAway = ({ _gYaw0 }: Locomotion, awayYaw: number | null): number =>
  awayYaw === null ? 0 : clamp(wrapPi(awayYaw - _gYaw0), -MOST_TURN, MOST_TURN);

/** The last key of a flight: a long step into the run. */
function lungeOff(loco: Locomotion, away: number, panic: number, dur: number): void {
  start.copy(loco.root);
  loco._yaw = away;
  advance(loco, away, 0.28);
  loco._seqAdd('stand', loco._gRight ? POSES.lunge : POSES.lungeM, dur);
  loco.root.copy(start);
  loco.seqHeading = away;
  loco.seqLaunch = 1.6 + 1.6 * panic;
}

/** See Locomotion.rushGetup. */
export function rushGetup(loco: Locomotion, f: number, panic: number, awayYaw: number | null): void {
  if (loco.mode !== 'seq' || loco.seqKind !== 'getup') return;
  skipPauses(loco);
  hurry(loco, f);
  const last = loco.seqN - 1;
  const standsStill = loco.seqLaunch === 0 && loco.seqName[last] === 'stand';
  if (panic > FLEE && standsStill && loco.seqK < last) {
    const dur = Math.min(loco.seqTime[last] - loco.seqTime[last - 1], LUNGE * f * 1.6);
    loco.seqN--;
    lungeOff(loco, loco._gYaw0 + turnAway(loco, awayYaw), panic, dur);
  }
  loco.seqLead = Math.max(loco.seqLead, 1.6);
  loco.seqRound = Math.max(loco.seqRound, 0.14);
  loco.seqDip = 1;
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

/** See Locomotion.startGetupFromSit. Off the floor, over the feet that lie ahead. */
export function startGetupFromSit(loco: Locomotion, x: Points, legSup: Sides<number>, slow: number): void {
  face(loco, loco.heading);
  advance(loco, loco.heading, 0.5);
  loco._seqBegin('getup', x, 'stand');
  leadWithStrongerLeg(loco, legSup);
  loco._seqAdd('kneel', POSES.kneel, 0.9 * slow);
  loco._seqAdd('halfKneel', halfKneel(loco), 0.7 * slow);
  loco._seqAdd('stand', 'stand', 0.8 * slow);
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
  loco._seqAdd('squat', POSES.squatWall, 0.9 * slow);
  loco._seqAdd('sit', POSES.sitWall, 1.1 * slow);
}

/** See Locomotion.startKneelCuff. */
export function startKneelCuff(loco: Locomotion, x: Points): void {
  loco.sitPose = POSES.kneel;
  face(loco, loco.heading);
  loco._seqBegin('slump', x, 'sit');
  loco._seqAdd('kneel', POSES.kneel, 1.1);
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
function takeSeat(loco: Locomotion, { x, y, z, fx, fz, brace }: Seat, groundY: number, height: number): void {
  loco.sitBrace = brace ?? null;
  face(loco, Math.atan2(fx, fz));
  loco.seatGroundY = groundY;
  loco.root.set(x + SEAT_AHEAD * fx, y - height, z + SEAT_AHEAD * fz);
}

/** See Locomotion.startSitChair. */
export function startSitChair(loco: Locomotion, x: Points, seat: Seat, groundY: number, slow: number): void {
  loco.sitPose = POSES.sitChair;
  takeSeat(loco, seat, groundY, SEAT_H);
  loco._seqBegin('chair', x, 'sit');
  loco._seqAdd('lower', POSES.chairLower, 0.75 * slow);
  loco._seqAdd('sit', POSES.sitChair, 0.65 * slow);
}

/** See Locomotion.snapSitChair. */
export function snapSitChair(loco: Locomotion, seat: Seat, groundY: number): void {
  loco.sitPose = seatedPose(seat);
  takeSeat(loco, seat, groundY, seat.low === 3 ? MOTO_SEAT_H : seat.low ? CAR_SEAT_H : SEAT_H);
  loco.vel.set(0, 0, 0);
  loco.mode = 'sit';
  loco.headYaw = 0;
  loco._sit(0);
}

function seatedPose({ low, ride, rail }: Seat): Pose {
  if (low === 3) return ride ? POSES.rideMoto : rail ? POSES.sitMotoR : POSES.sitMoto;
  if (low === 2) return POSES.sitCarB;
  return low ? POSES.sitCar : POSES.sitChair;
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
  const k = slow * (1 - 0.45 * panic);
  loco._seqBegin('chairup', x, 'stand');
  loco._seqAdd('lean', POSES.chairLean, 0.55 * k);
  if (seat?.ex !== undefined) {
    loco.root.x += seat.ex;
    loco.root.z += seat.ez ?? 0;
  } else advance(loco, loco.heading, 0.3);
  if (loco.seatGroundY !== null) loco.root.y = loco.seatGroundY;
  loco._seqAdd('stand', 'stand', 0.7 * k);
  loco.seqLaunch = panic > FLEE ? 1.2 * panic : 0;
}
