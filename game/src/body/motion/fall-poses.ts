// fall-poses.ts: where a falling or writhing body wants its limbs, in the axes of its own chest: so the targets stay
// right while it tumbles.

import { Vector3 } from 'three';
import type { Human } from '../human/human';
import { draw, move } from '../human/pull';
import type { Particle } from '../shape/body-def';
import { LONG, P } from '../skeleton/particles';
import type { ReflexState } from './fall-reflexes';
import { hangsBy, isHeld } from './handholds';

// The chest faces `front`, `up` runs along the trunk to the neck, `left` to the body's left.
const front = new Vector3();
const up = new Vector3();
const left = new Vector3();

export function readAxes({ rag, def }: Human): void {
  const chest = 16 * def.CHEST_BONE;
  left.fromArray(rag.frames, chest);
  up.fromArray(rag.frames, chest + 4);
  front.fromArray(rag.frames, chest + 8);
}

const HEAD: readonly Particle[] = [P.HEAD, P.FACE];
const CAN_MOVE = 0.3; // ability of a limb that takes part

const joint = new Vector3();
const end = new Vector3();
const point = new Vector3();

/** Strengths that the muscles get at least, in this frame. */
function strain(h: Human, eu: ReflexState, arm: number, leg: number, neck: number, trunk: number): void {
  const { least } = eu;
  least.arm = arm;
  least.leg = leg;
  least.neck = neck;
  least.trunk = trunk;
  h._euK = least;
}

/** An arm that hangs from a ledge has something better to do. */
const isFree = (h: Human, s: number): boolean => h.caps.arm[s] >= CAN_MOVE && !hangsBy(h, s);

const legBroken = ({ rag }: Human, s: number): boolean =>
  !!(rag.fractured[LONG.FEMUR_L + s] || rag.fractured[LONG.TIBIA_L + s]);

// ---- in the air

/** The arms beat, the legs pedal. */
export function flail(h: Human, eu: ReflexState): void {
  const turn = 2 * Math.PI * (eu.t + eu.ph);
  for (let s = 0; s < 2; s++) {
    if (isFree(h, s) && !isHeld(eu.grab[s])) beatArm(h, s, 1.8 * turn + 2.2 * s);
    if (h.caps.legMot[s] >= CAN_MOVE && !legBroken(h, s)) pedal(h, s, 1.6 * turn + Math.PI * s);
  }
  strain(h, eu, 0.5, 0.32, 0.45, 0.3);
}

/** Up and down in front and to the side, never behind the back. */
function beatArm({ rag }: Human, s: number, phase: number): void {
  const { x, T } = rag;
  const side = s === 0 ? 1 : -1;
  const shoulder = joint.fromArray(x, 3 * (P.SHO_L + s));
  const way = end
    .copy(front)
    .multiplyScalar(0.35 + 0.3 * Math.sin(phase))
    .addScaledVector(up, 0.75 * Math.cos(phase))
    .addScaledVector(left, 0.8 * side)
    .normalize();
  along(shoulder, way, 0.52).toArray(T, 3 * (P.WRI_L + s));
  along(shoulder, way, 0.68).toArray(T, 3 * (P.HAND_L + s));
  along(shoulder, way, 0.27)
    .addScaledVector(left, 0.06 * side)
    .toArray(T, 3 * (P.ELB_L + s));
}

const along = (from: Vector3, way: Vector3, length: number): Vector3 =>
  point.copy(from).addScaledVector(way, length);

function pedal({ rag }: Human, s: number, phase: number): void {
  const { x, T } = rag;
  const sin = Math.sin(phase);
  const cos = Math.cos(phase);
  const knee = joint
    .fromArray(x, 3 * (P.HIP_L + s))
    .addScaledVector(front, 0.16 + 0.14 * sin)
    .addScaledVector(up, -0.36 + 0.06 * cos);
  const ankle = end
    .copy(knee)
    .addScaledVector(front, -0.08 + 0.16 * cos)
    .addScaledVector(up, -0.38);
  knee.toArray(T, 3 * (P.KNEE_L + s));
  ankle.toArray(T, 3 * (P.ANK_L + s));
  along(ankle, front, -0.05)
    .addScaledVector(up, -0.05)
    .toArray(T, 3 * (P.HEEL_L + s));
  along(ankle, front, 0.15)
    .addScaledVector(up, -0.04)
    .toArray(T, 3 * (P.TOE_L + s));
}

// ---- before the ground

const way = new Vector3(); // of the fall, horizontal; zero when it goes straight down

/** Hands out to where the body falls, knees soft, the face kept off the ground or the chin on the chest. */
export function catchFall(h: Human, eu: ReflexState, vel: Vector3, speed: number): void {
  const { caps, rag, world } = h;
  const { x, T } = rag;
  fallDirection(x, vel, speed);
  const forward = front.x * way.x + front.z * way.z;
  const chest = 3 * P.CHEST;
  const floor = world.footingAt(x[chest], x[chest + 2], x[chest + 1]);
  const ground = Number.isFinite(floor) ? floor : 0;
  const reach = forward > -0.2 ? 0.48 : 0.32; // m: backward, the hands stay close to the body
  for (let s = 0; s < 2; s++) {
    if (isFree(h, s) && !eu.grab[s]) putOutHand(x, T, s, reach, ground);
    if (caps.legMot[s] < CAN_MOVE) continue;
    const knee = P.KNEE_L + s;
    move(T, knee, 0.05 * front.x, 0.05 * front.y, 0.05 * front.z);
  }
  for (const i of HEAD) {
    if (forward < 0.2) draw(rag, i, 0.18, P.CHEST);
    else move(T, i, 0, 0.04, 0);
  }
  // Arms that already touch give way under the falling body instead of holding it up in the air.
  const yields = vel.y < -0.8 && handTouches(rag.contact);
  strain(h, eu, yields ? 0.2 : 0.6, 0.16, 0.5, 0.18);
}

function fallDirection(x: Float32Array, vel: Vector3, speed: number): void {
  if (speed >= 0.4) {
    way.set(vel.x / speed, 0, vel.z / speed);
    return;
  }
  // The way that the body leans or lies.
  way
    .fromArray(x, 3 * P.NECK)
    .sub(point.fromArray(x, 3 * P.PELVIS))
    .setY(0)
    .normalize();
}

function putOutHand(x: Float32Array, T: Float32Array, s: number, reach: number, ground: number): void {
  const out = s === 0 ? 0.08 : -0.08; // m
  const shoulder = joint.fromArray(x, 3 * (P.SHO_L + s));
  const wrist = end.copy(shoulder).addScaledVector(way, reach);
  wrist.x += left.x * out;
  wrist.z += left.z * out;
  wrist.y = Math.max(ground + 0.05, shoulder.y - 0.42);
  wrist.toArray(T, 3 * (P.WRI_L + s));
  const hand = along(wrist, way, 0.15);
  hand.y -= 0.03;
  hand.toArray(T, 3 * (P.HAND_L + s));
  const elbow = point.lerpVectors(shoulder, wrist, 0.5).addScaledVector(way, -0.04);
  elbow.y += 0.04;
  elbow.toArray(T, 3 * (P.ELB_L + s));
}

const handTouches = (contact: Uint8Array): boolean =>
  !!(contact[P.WRI_L] || contact[P.WRI_R] || contact[P.HAND_L] || contact[P.HAND_R]);

// ---- on the ground

/** Draws up one leg and pushes out the other, rolls the shoulders, lifts the head now and then. `w`: 0..1. */
export function writhe(h: Human, eu: ReflexState, w: number): void {
  const { caps, rag } = h;
  const { T } = rag;
  const { wr } = eu;
  for (let s = 0; s < 2; s++) {
    if (caps.legMot[s] < 0.25 || legBroken(h, s)) continue;
    const knee = P.KNEE_L + s;
    const ankle = P.ANK_L + s;
    const out = 0.5 + 0.5 * Math.sin(1.3 * wr + Math.PI * s);
    draw(rag, knee, 0.14 * w * (1 - out), P.CHEST);
    draw(rag, ankle, -0.2 * w * out, knee);
  }
  const roll = 0.07 * w * Math.sin(0.45 * wr); // m
  for (const i of ROLLS) move(T, i, roll * left.x, roll * left.y, roll * left.z);
  if (Math.sin(0.33 * wr + 1) > 0.55) {
    const lift = point
      .copy(up)
      .multiplyScalar(0.4)
      .addScaledVector(front, 0.6)
      .multiplyScalar(0.06 * w);
    for (const i of HEAD) move(T, i, lift.x, lift.y, lift.z);
  }
  strain(h, eu, 0, 0.22 * w, 0.3 * w, 0.16 * w);
}

const ROLLS: readonly Particle[] = [P.SHO_L, P.SHO_R, P.CHEST];
