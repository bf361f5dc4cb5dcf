// weapon-arms.ts: both arms around a weapon: aimed, carried, fired blindly from cover, swung or thrown. The right
// hand holds the grip. Whoever places the weapon's model reads the same goals.

import { Vector3 } from 'three';
import { clamp, flat, setXYZ, smooth, wrapPi } from '../../core/maths';
import { P } from '../skeleton/particles';
import type { Arm } from './arm-modes';
import { closeRound } from './close-round';
import type { Locomotion } from './locomotion';

/** rad, the widest angle between the way a body faces and the way it aims: the shoulder's range. */
const AIM_YAW_MAX = 1.15;

const BEHIND = 2; // rad, from here on the muzzle goes down
const HEAVY = 0.04; // m, by which the hands aim higher, since gravity pulls them down

const UP = new Vector3(0, 1, 0);
const chest = new Vector3(); // between the shoulders
const right = new Vector3();
const barrel = new Vector3();
const v = new Vector3();

/** Adds the axes f, r and up, scaled. */
function add(out: Vector3, f: Vector3, forward: number, toRight: number, up: number): Vector3 {
  out.x += forward * f.x + toRight * right.x;
  out.y += forward * f.y + toRight * right.y + up;
  out.z += forward * f.z + toRight * right.z;
  return out;
}

export function aim(loco: Locomotion, arm: Arm): void {
  // The right arm comes after the left one, which has found out where the gun points.
  if (arm.i === 0 || pointedBy !== loco || loco.blind) point(loco);
  pointedBy = arm.i === 0 ? loco : null;
  if (loco.carrying) carry(loco, arm);
  else {
    if (loco.blind === 'up') fireOver(loco, arm);
    else if (loco.blind === 'side') fireAround(loco, arm);
    else if (loco.aimRifle) shoulderGun(loco, arm);
    else pistol(loco, arm);
    setXYZ(loco.barrel, barrel.x, barrel.y, barrel.z);
  }
  if (arm.i === 0 && loco.supportOn && loco.blind !== 'side') {
    closeRound(loco, arm, loco.supportPt, loco.carrying ? loco.carryDir : barrel); // which has moved with the gun
  } else arm.wrist.y += loco.gunLift - SINKS * raised;
  arm.wrist.y += HEAVY;
}

const SINKS = 0.32; // m, a gun whose muzzle points up
let raised = 0; // 0..1, of the one at hand
let pointedBy: Locomotion | null = null; // whose left arm has just done so

function point(loco: Locomotion): void {
  findChest(loco);
  raised = 0;
  if (!loco.carrying) {
    setBarrel(loco);
    return;
  }
  add(loco.carryDir.set(0, 0, 0), loco._f, 0.7, -0.42, -0.45).normalize();
  drawIn(loco, loco.carryDir);
}

/** Before a wall the muzzle goes down or up, and reaches less far ahead. */
function drawIn({ aimWay, gunIn, gunUp }: Locomotion, way: Vector3): void {
  aimWay.copy(way);
  const ahead = 1 - gunIn;
  const aside = gunUp * Math.sqrt(1 - ahead * ahead);
  way.multiplyScalar(ahead);
  way.y += aside;
  way.normalize();
  raised = Math.max(raised, aside);
}

function findChest({ out, _l }: Locomotion): void {
  const left = 3 * P.SHO_L;
  const r = 3 * P.SHO_R;
  setXYZ(chest, (out[left] + out[r]) / 2, (out[left + 1] + out[r + 1]) / 2, (out[left + 2] + out[r + 2]) / 2);
  setXYZ(right, -_l.x, -_l.y, -_l.z);
}

/** A long gun across the chest, muzzle down to the left. It bobs with the chest, the hands don't swing. */
function carry(loco: Locomotion, arm: Arm): void {
  const { _f: f, carryDir } = loco;
  if (arm.i === 1) add(arm.wrist.copy(chest), f, Math.max(0.19, 0.7 * loco.stock - 0.02), 0.12, -0.25);
  else add(arm.wrist.copy(chest), f, 0.4, -0.08, -0.38);
  add(arm.pole.set(0, 0, 0), f, -0.15, arm.i === 1 ? 0.75 : -0.55, -0.8);
  arm.fingers.copy(carryDir);
}

/** Where the gun points, and its right. */
function setBarrel(loco: Locomotion): void {
  const { _f: f } = loco;
  barrel.subVectors(loco.aimPt, chest);
  barrel.y -= 0.1;
  if (barrel.length() < 0.01) barrel.copy(f);
  barrel.normalize();
  keepInFront(loco);
  if (loco.tight && !loco.blind) {
    raised = Math.max(0, loco.gunUp);
    add(barrel.set(0, 0, 0), f, 0.4, 0, 0.92 * loco.gunUp).normalize();
  }
  drawIn(loco, barrel);
  if (v.crossVectors(barrel, UP).lengthSq() >= 1e-4) right.copy(v).normalize();
}

/** A body that hasn't turned to its target yet doesn't point over its shoulder. */
function keepInFront({ heading }: Locomotion): void {
  const level = flat(barrel.x, barrel.z);
  if (level <= 0.001) return;
  const off = wrapPi(Math.atan2(barrel.x, barrel.z) - heading);
  if (Math.abs(off) <= AIM_YAW_MAX) return;
  const yaw = heading + Math.sign(off) * AIM_YAW_MAX;
  barrel.x = Math.sin(yaw) * level;
  barrel.z = Math.cos(yaw) * level;
  if (Math.abs(off) > BEHIND) barrel.y = Math.min(barrel.y, -0.6 * level);
  barrel.normalize();
}

/** Behind low cover, the gun over the head: only the gun shows. */
function fireOver(loco: Locomotion, arm: Arm): void {
  barrel.y = clamp(barrel.y, -0.12, 0.06);
  barrel.normalize();
  add(arm.wrist.copy(chest), barrel, 0.25, 0.04, 0.3);
  if (arm.i === 0) {
    if (!loco.aimRifle) add(arm.wrist, barrel, 0, -0.04, -0.02);
    else add(arm.wrist, barrel, 0.26, -0.06, 0);
  }
  add(arm.pole.set(0, 0, 0), barrel, -0.1, arm.i === 1 ? 0.8 : -0.8, -0.25);
  arm.fingers.copy(barrel);
}

/** Against a wall, the gun arm stretched around its corner, the other palm on the wall. */
function fireAround(loco: Locomotion, arm: Arm): void {
  const { _f: f, _l: l } = loco;
  const corner = loco.blindSide || 1;
  right.copy(l).multiplyScalar(corner); // toward the corner from here on
  if (arm.i === 1) {
    add(arm.wrist.copy(chest), f, 0.56, 0.06, -0.03);
    add(arm.pole.set(0, 0, 0), f, 0, -0.3, -0.9);
    arm.fingers.copy(barrel);
  } else {
    add(arm.wrist.copy(chest), f, 0.3, 0.24, -0.08);
    add(arm.pole.set(0, 0, 0), f, 0, 0.6, -0.7);
    add(arm.fingers.set(0, 0, 0), f, 1, 0, 0.4);
    loco.palm[0].copy(right);
  }
}

/** The stock at the right shoulder, the left hand on the fore-end. */
function shoulderGun(loco: Locomotion, arm: Arm): void {
  const grip = Math.max(0.2, Math.min(0.32, loco.stock - 0.02)); // the butt stays in the shoulder
  add(arm.wrist.copy(chest), barrel, arm.i === 1 ? grip : 0.47, 0.12, -0.06);
  if (arm.i === 0) arm.wrist.addScaledVector(right, -0.1);
  elbowsOut(loco, arm);
  if (arm.i === 0) add(loco.palm[0], barrel, 0, 0, 2).normalize(); // under the fore-end
}

/** In both hands, the arms forward. */
function pistol(loco: Locomotion, arm: Arm): void {
  add(arm.wrist.copy(chest), barrel, loco.tight ? 0.3 : 0.48, arm.i === 1 ? 0.01 : -0.015, -0.07);
  if (loco.tight) arm.wrist.addScaledVector(loco._f, 0.12);
  elbowsOut(loco, arm);
}

/** Both palms close on the grip. */
function elbowsOut(loco: Locomotion, arm: Arm): void {
  const side = arm.i === 1 ? 1 : -1;
  add(arm.pole.set(0, 0, 0), barrel, 0, 0.7 * side, -0.8);
  loco.palm[arm.i].copy(right).multiplyScalar(-side);
  arm.fingers.copy(barrel);
}

/** Two hands on a bat: from the right shoulder back, then through to the front left, and home. */
export function bat(loco: Locomotion, arm: Arm): void {
  findChest(loco);
  const { _f: f, swing: e } = loco;
  const ready = e < 0;
  if (ready) add(arm.wrist.copy(chest), f, 0.13, 0.17, -0.06);
  else if (loco.swingDown) {
    const angle = chopAngle(e); // from forward to above
    add(arm.wrist.copy(chest), f, 0.45 * Math.cos(angle), 0.03, 0.45 * Math.sin(angle));
  } else {
    const angle = batAngle(e); // from forward to the right
    add(arm.wrist.copy(chest), f, 0.42 * Math.cos(angle), 0.42 * Math.sin(angle), batHeight(e) - 0.12);
  }
  if (arm.i === 0) {
    // One fist below the right hand.
    if (ready) arm.wrist.addScaledVector(add(v.set(0, 0, 0), f, -0.55, 0.3, 1).normalize(), -0.08);
    else {
      v.subVectors(arm.wrist, chest);
      if (!loco.swingDown) v.setY(0);
      arm.wrist.addScaledVector(v.normalize(), -0.07);
      arm.wrist.y -= 0.03;
    }
  }
  add(arm.pole.set(0, 0, 0), f, -0.2, arm.i === 1 ? 0.6 : -0.4, -0.8);
  arm.fingers.subVectors(arm.wrist, chest);
  arm.wrist.y += HEAVY;
}

// The swing's stages end at these shares of it.
const WOUND = 0.3;
const THROUGH = 0.6;

function batAngle(e: number): number {
  if (e < WOUND) return 1.25 + 0.75 * smooth(e / WOUND);
  if (e < THROUGH) return 2 - 3.1 * smooth((e - WOUND) / (THROUGH - WOUND));
  return -1.1 + 2.35 * smooth((e - THROUGH) / (1 - THROUGH));
}

/** From the shoulder up over the head, down before the feet, and home. */
function chopAngle(e: number): number {
  if (e < WOUND) return 0.3 + 1.4 * smooth(e / WOUND);
  if (e < THROUGH) return 1.7 - 2.7 * smooth((e - WOUND) / (THROUGH - WOUND));
  return -1 + 1.3 * smooth((e - THROUGH) / (1 - THROUGH));
}

function batHeight(e: number): number {
  if (e < WOUND) return 0.08 + 0.1 * smooth(e / WOUND);
  if (e < THROUGH) return 0.18 - 0.28 * smooth((e - WOUND) / (THROUGH - WOUND));
  return -0.1 + 0.18 * smooth((e - THROUGH) / (1 - THROUGH));
}

// The same for the throw.
const DRAWN = 0.45;
const RELEASED = 0.62;

/** Overarm with the right hand, while the left points at the target. */
export function throwing(loco: Locomotion, arm: Arm): void {
  findChest(loco);
  const { _f: f } = loco;
  const e = Math.max(0, loco.throwT);
  arm.wrist.copy(chest);
  if (arm.i === 0) {
    add(arm.wrist, f, 0.45, -0.15, 0.08 * (1 - 2 * Math.max(0, e - 0.5)));
    add(arm.pole.set(0, 0, 0), f, 0, -0.7, -0.6);
  } else {
    if (e < DRAWN) {
      const u = smooth(e / DRAWN);
      add(arm.wrist, f, 0.1 - 0.35 * u, 0.2, 0.05 + 0.2 * u);
    } else if (e < RELEASED) {
      const u = smooth((e - DRAWN) / (RELEASED - DRAWN));
      add(arm.wrist, f, -0.25 + 0.75 * u, 0.2 - 0.12 * u, 0.25 - 0.1 * u);
    } else {
      const u = smooth((e - RELEASED) / (1 - RELEASED));
      add(arm.wrist, f, 0.5 - 0.1 * u, 0.08 - 0.12 * u, 0.15 - 0.45 * u);
    }
    add(arm.pole.set(0, 0, 0), f, 0, 0.7, -0.5);
  }
  arm.fingers.subVectors(arm.wrist, arm.shoulder);
  arm.wrist.y += HEAVY;
}
