// sitting.ts: a seated or kneeling body that breathes, looks around and uses its arms: ducking, braced for a crash,
// aiming or reaching out of a window, hands up. Every action fades in and out.

import { Vector3 } from 'three';
import { approach, clamp, smooth } from '../../core/maths';
import { P } from '../skeleton/particles';
import { duckUnderRoof, leanAlong } from './in-vehicle';
import { REACH } from './limb-ik';
import type { Locomotion } from './locomotion';
import {
  emptyPose,
  HEADS,
  layArm,
  MAIN,
  rotX,
  rotY,
  SIDES,
  SIT_UPPER,
  shift,
  sided,
  tipHead,
  toWorld,
  turnHead,
  UPPER,
} from './pose-builder';
import { POSES } from './poses';
import { holdWheel } from './steering-hands';

const TURN = Math.PI * 2;
const IDLE = 0.001; // weights up to this change nothing

/** The body of this frame in its own axes. */
const local = emptyPose();

const wrist = new Vector3();
const pole = new Vector3();
const fingers = new Vector3();

/** One frame. */
export function sit(loco: Locomotion, dt: number): void {
  const { out, armMode } = loco;
  const pose = loco.sitPose ?? POSES.sitWall;
  for (let o = 0; o < 3 * MAIN; o++) local[o] = pose[o];
  loco._sitActs ||= armMode[0] !== 'swing' || armMode[1] !== 'swing';
  if (loco._sitActs) takeUp(loco, dt);
  const duck = smooth(loco._sitDuck);
  const brace = smooth(loco._sitBrace);
  if (duck > IDLE) rotX(local, SIT_UPPER, local[3 * P.PELVIS + 1], local[3 * P.PELVIS + 2], -0.6 * duck);
  loco._sitLeaned += (loco.sitLeanBack - loco._sitLeaned) * approach(3, dt);
  if (pose === POSES.sitChair) leanBack(loco._sitLeaned * (1 - duck) * (1 - brace));
  if (loco._sitActs) leanOut(loco);
  breathe(loco, dt);
  moveHead(loco, pose === POSES.sitWall || pose === POSES.kneel, brace, dt);
  if (brace > IDLE) loco._braceLoc(brace);
  const { sitHold } = loco;
  if (sitHold) duckUnderRoof(local, sitHold);
  if (sitHold?.wheel) holdWheel(local, sitHold, (1 - duck) * (1 - brace));
  toWorld(local, loco.root, loco._yaw, out);
  if (sitHold) leanAlong(out, loco.root, sitHold);

  if (loco._sitActs) {
    aim(loco);
    reachOut(loco);
    if (duck > IDLE) coverHead(loco, duck);
    if (armMode[0] === 'cuffed') loco._cuffArmsOut(out);
    handsUp(loco);
  }
  turnPalms(loco, pose !== POSES.kneel && pose !== POSES.sitMoto);
}

const REACH_TIME = [0.45, 0.25]; // s, left and right

/** Fades all actions in and out; whoever has finished them is left in peace. */
function takeUp(loco: Locomotion, dt: number): void {
  const { armMode, _sitHand } = loco;
  loco._sitDuck = fade(loco._sitDuck, armMode[0] === 'duck', dt / 0.4);
  loco._sitBrace = fade(loco._sitBrace, armMode[0] === 'brace', dt / 0.5);
  loco._sitAim = fade(loco._sitAim, armMode[1] === 'aim', dt / 0.25);
  loco._sitArm = fade(loco._sitArm, armMode[0] === 'surrender', dt / 0.35);
  for (let i = 0; i < 2; i++) _sitHand[i] = fade(_sitHand[i], armMode[i] === 'hand', dt / REACH_TIME[i]);
  const left = loco._sitDuck + loco._sitBrace + loco._sitAim + loco._sitArm + _sitHand[0] + _sitHand[1];
  loco._sitActs = left > 0 || armMode[0] !== 'swing' || armMode[1] !== 'swing';
}

/** Moves a weight by `step` toward 1 or back to 0. */
const fade = (weight: number, on: boolean, step: number): number => clamp(weight + (on ? step : -step), 0, 1);

// ---- the body

const HANDS_FOLLOW = 0.4; // m, that hands on the lap draw in for each rad

/** By a rad against the seat's back. The head stays upright, the hands on the lap. */
function leanBack(a: number): void {
  if (a <= IDLE) return;
  rotX(local, UPPER, local[3 * P.PELVIS + 1], local[3 * P.PELVIS + 2], a);
  tipHead(local, -a);
  for (const s of SIDES) {
    wrist.fromArray(local, 3 * sided(P.WRI_L, s));
    wrist.z -= HANDS_FOLLOW * a;
    layArm(local, s, wrist, pole.set(s, -0.3, -0.6), fingers.set(-0.05 * s, -0.25, 1), 1);
  }
}

/** Toward the window or the door that a hand reaches for. */
function leanOut({ _sitHand, sitLean }: Locomotion): void {
  const h = smooth(Math.max(_sitHand[0], _sitHand[1]));
  if (h <= IDLE) return;
  const side = sitLean ?? 1;
  const ahead = side === 0 ? 2.2 : 1;
  shift(local, SIT_UPPER, 0.11 * h * side, 0, 0.05 * h * ahead);
  shift(local, SPINE, -0.06 * h * side, 0, -0.03 * h * ahead); // it bends less far
}

const SPINE = [P.SPINE];
const CHEST = [P.CHEST];
const AROUND_CHEST = [P.SHO_L, P.SHO_R, P.NECK];

function breathe(loco: Locomotion, dt: number): void {
  const { exertion } = loco;
  loco._breath = (loco._breath + dt * (0.3 + 0.45 * exertion)) % 1;
  const rise = (0.005 + 0.012 * exertion) * Math.sin(TURN * loco._breath);
  shift(local, CHEST, 0, rise, 0);
  shift(local, AROUND_CHEST, 0, 0.6 * rise, 0);
}

/** A weak head sinks back against a seat, and onto the chest without one. Who braces looks straight ahead. */
function moveHead(loco: Locomotion, onFloor: boolean, brace: number, dt: number): void {
  tipHead(local, onFloor ? 0.1 - 0.5 * loco.weak : 0.5 * loco.weak);
  const idle = 0.15 * Math.sin(0.3 * loco._t);
  const wanted = clamp(loco.lookActive ? loco._lookYawLocal() : idle, -1.1, 1.1) * (1 - brace);
  loco.headYaw += (wanted - loco.headYaw) * approach(3, dt);
  rotY(local, UPPER, local[3 * P.PELVIS], local[3 * P.PELVIS + 2], TWIST * loco.headYaw);
  turnHead(local, (1 - TWIST) * loco.headYaw);
}

const TWIST = 0.3; // of the turn, that the trunk takes off the neck

// ---- the crash position

const GAP = 0.17; // m, between the middle of the head and the seat back

/** See Locomotion._braceLoc. Works on the pose of the frame that is being made. */
export function braceLoc({ sitBrace }: Locomotion, k: number): void {
  const py = local[3 * P.PELVIS + 1];
  const pz = local[3 * P.PELVIS + 2];
  const hy = local[3 * P.HEAD + 1] - py;
  const hz = local[3 * P.HEAD + 2] - pz;
  const r = Math.hypot(hy, hz) || 1;
  const lean = sitBrace ? Math.asin(clamp((sitBrace.d - GAP - pz) / r, 0, 0.95)) : 0.95;
  rotX(local, SIT_UPPER, py, pz, -Math.max(0, lean - Math.atan2(hz, hy)) * k);
  rotX(local, HEADS, local[3 * P.NECK + 1], local[3 * P.NECK + 2], -0.35 * k);

  const headY = local[3 * P.HEAD + 1];
  const headZ = local[3 * P.HEAD + 2];
  for (const s of SIDES) {
    if (sitBrace) {
      // On the top edge of the seat back, one hand over the other.
      const top = Math.min(sitBrace.top - 0.03, headY) + (s > 0 ? 0.03 : 0);
      wrist.set(0.12 * s, top, sitBrace.d - 0.05);
      pole.set(0.5 * s, -1, -0.2);
      fingers.set(-s, 0, 0.15);
    } else {
      wrist.set(local[3 * P.HEAD] + 0.07 * s, headY + 0.05, headZ - 0.06);
      pole.set(0.4 * s, -0.3, 1);
      fingers.set(-s, -0.3, 0);
    }
    layArm(local, s, wrist, pole, fingers, k);
  }
}

// ---- the arms, in the world

/** Sets v to a direction in the body's axes. */
function body({ _f, _l }: Locomotion, v: Vector3, left: number, up: number, ahead: number): Vector3 {
  v.copy(_l).multiplyScalar(left).addScaledVector(_f, ahead);
  v.y += up;
  return v;
}

/** Sets the wrist on the way from the shoulder to a point, at most `most` m off; the fingers point the same way. */
function toward({ out }: Locomotion, i: number, point: Vector3, most: number): void {
  wrist.fromArray(out, 3 * (P.SHO_L + i));
  fingers.subVectors(point, wrist);
  pole.copy(fingers).clampLength(0, most);
  wrist.add(pole);
}

/** A pistol out of the window. */
function aim(loco: Locomotion): void {
  const k = smooth(loco._sitAim);
  if (k <= IDLE) return;
  toward(loco, 1, loco.aimPt, REACH - 0.03);
  wrist.y += 0.03;
  fingers.subVectors(loco.aimPt, wrist);
  loco.barrel.copy(fingers).normalize();
  layArm(loco.out, -1, wrist, body(loco, pole, -0.6, -0.8, 0), fingers, k);
}

/** The back of the hand up, the fingers toward who takes or gives. */
function reachOut(loco: Locomotion): void {
  for (let i = 0; i < 2; i++) {
    const k = smooth(loco._sitHand[i]);
    if (k <= IDLE) continue;
    toward(loco, i, i === 1 && loco.handPtR ? loco.handPtR : loco.handPt, REACH - 0.04);
    fingers.y = 0;
    layArm(loco.out, SIDES[i], wrist, body(loco, pole, 0.3 * SIDES[i], -0.9, 0), fingers, k);
  }
}

/** Hands on the back of the head, the elbows beside the face. */
function coverHead(loco: Locomotion, k: number): void {
  for (const s of SIDES) {
    body(loco, wrist, 0.075 * s, 0.07, -0.03);
    for (let c = 0; c < 3; c++) wrist.setComponent(c, wrist.getComponent(c) + loco.out[3 * P.HEAD + c]);
    body(loco, pole, 0.45 * s, -0.2, 0.8);
    layArm(loco.out, s, wrist, pole, body(loco, fingers, -0.6 * s, 0.4, -0.5), k);
  }
}

/** Resting on something, or held out, the back of the hand is up. */
function turnPalms({ armMode, palm }: Locomotion, resting: boolean): void {
  for (let i = 0; i < 2; i++) {
    const flat = armMode[i] === 'hand' || (armMode[i] === 'swing' && resting);
    palm[i].set(0, flat ? -1 : 0, 0);
  }
}

/** Beside the head, trembling out of step. */
function handsUp(loco: Locomotion): void {
  const k = smooth(loco._sitArm);
  if (k <= IDLE) return;
  for (let i = 0; i < 2; i++) {
    const s = SIDES[i];
    const tremor = 0.0018 * Math.sin(9 * loco._t + 2 * i);
    body(loco, fingers, 0.27 * s, 0.22 + tremor, 0.08);
    wrist.fromArray(loco.out, 3 * (P.SHO_L + i)).add(fingers);
    layArm(loco.out, s, wrist, body(loco, pole, s, -0.55, 0.45), fingers.set(0, 1, 0), k);
  }
}
