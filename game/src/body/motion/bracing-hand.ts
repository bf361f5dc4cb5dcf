// bracing-hand.ts: a palm on a wall or a top surface, as an injured person walks along it. The hand sticks, then
// slides along, and only lifts to find a new spot.

import { Vector3 } from 'three';
import { smooth } from '../../core/maths';
import { P } from '../skeleton/particles';
import type { Arm } from './arm-modes';
import { REACH } from './limb-ik';
import type { Locomotion } from './locomotion';

const STICK = 0.06; // m, the hand lags before it slides
const SLIDE = 0.9; // m/s
const MOVE = 0.3; // s, to a new spot
const BEHIND = 0.3; // m, behind the shoulder

const v = new Vector3();

export function bracingHand(loco: Locomotion, arm: Arm): void {
  const { i, side } = arm;
  const normal = loco.armNormal[i];
  const onTop = normal.y > 0.7;
  if (loco.braceSwing[i] < 0 && !holds(loco, arm)) liftHand(loco, i);
  moveHand(loco, i, arm.dt);

  const anchor = loco.braceAnc[i];
  arm.wrist.copy(loco._braceW);
  if (onTop) {
    // Palm flat, fingers pointing away.
    arm.wrist.y += 0.03;
    arm.fingers.subVectors(anchor, arm.shoulder).setY(0);
    if (arm.fingers.lengthSq() < 1e-6) arm.fingers.copy(loco._f);
  } else {
    // Fingers up and a little ahead along the wall.
    arm.wrist.addScaledVector(normal, 0.02);
    arm.wrist.y -= 0.06;
    arm.fingers.copy(loco.braceTan[i]).multiplyScalar(0.35);
    arm.fingers.y += 0.9;
    arm.fingers.addScaledVector(normal, -arm.fingers.dot(normal));
  }
  loco.palm[i].copy(normal).negate();
  // The elbow never folds into the wall.
  arm.pole
    .copy(normal)
    .multiplyScalar(0.5)
    .addScaledVector(loco._l, 0.5 * side);
  arm.pole.y -= 0.6;
}

/** Slides the planted hand along; false when it must find a new spot. */
function holds(loco: Locomotion, { i, dt, shoulder }: Arm): boolean {
  if (!loco.bracePlanted[i]) return false;
  const anchor = loco.braceAnc[i];
  const wanted = loco.armTarget[i];
  const lag = anchor.distanceTo(wanted);
  if (loco.braceN[i].dot(loco.armNormal[i]) < 0.8 || lag > 0.7) return false;
  if (lag > STICK) anchor.lerp(wanted, Math.min(lag - STICK, SLIDE * dt) / lag);
  v.subVectors(anchor, shoulder);
  return v.length() <= 0.99 * REACH && v.dot(loco._f) >= -BEHIND;
}

function liftHand(loco: Locomotion, i: number): void {
  if (loco.bracePlanted[i]) loco.braceFrom[i].copy(loco.braceAnc[i]);
  else loco.braceFrom[i].fromArray(loco.out, 3 * (P.WRI_L + i));
  loco.braceAnc[i].copy(loco.armTarget[i]);
  loco.braceN[i].copy(loco.armNormal[i]);
  loco.braceSwing[i] = 0;
  loco.bracePlanted[i] = false;
}

/** In an arc off the surface to the new spot, where the palm is pressed on. */
function moveHand(loco: Locomotion, i: number, dt: number): void {
  const at = loco._braceW.copy(loco.braceAnc[i]);
  if (loco.braceSwing[i] < 0) return;
  const u = Math.min(1, loco.braceSwing[i] + dt / MOVE);
  loco.braceSwing[i] = u;
  at.lerpVectors(loco.braceFrom[i], loco.braceAnc[i], smooth(u));
  at.addScaledVector(loco.armNormal[i], 0.08 * Math.sin(Math.PI * u));
  if (u < 1) return;
  loco.braceSwing[i] = -1;
  loco.bracePlanted[i] = true;
  loco.braceEvent = i;
}
