// arms.ts: the arms of a standing body. arm-modes.ts and weapon-arms.ts say where a hand wants to be; this file
// solves the arm, adds the blow that flings it, and moves softly from one mode to the next.

import { Vector3 } from 'three';
import { FRACTION, flat, setXYZ, smooth } from '../../core/maths';
import { P } from '../skeleton/particles';
import { type Arm, MODES } from './arm-modes';
import type { Stride } from './feet';
import { ik, LIMB_LEN } from './limb-ik';
import type { ArmMode, Locomotion } from './locomotion';
import { load, save } from './turn';

const { upper: UPPER, fore: FORE, hand: HAND } = LIMB_LEN;
const CHANGE = 0.3; // s, from one mode to the next

const arm: Arm = {
  i: 0,
  side: 1,
  dt: FRACTION,
  legLF: FRACTION,
  runB: FRACTION,
  going: FRACTION,
  speed: FRACTION,
  shoulder: new Vector3(),
  wrist: new Vector3(),
  pole: new Vector3(),
  fingers: new Vector3(),
};
const elbow = new Vector3();
const hand = new Vector3();
const joints = [elbow, arm.wrist, hand];
const JOINTS = [P.ELB_L, P.WRI_L, P.HAND_L];

/** Runs last, so that hands find this frame's shoulders and knees. */
export function arms(loco: Locomotion, stride: Stride, dt: number): void {
  arm.dt = dt;
  arm.legLF = stride.legLF;
  arm.runB = stride.runB;
  arm.going = stride.going;
  arm.speed = stride.speed;
  loco.carrying = carries(loco, arm.speed);
  if (loco.carrying) loco.aimRifle = true;
  loco.lowReady = false;
  for (let i = 0; i < 2; i++) {
    arm.i = i;
    arm.side = i === 0 ? 1 : -1;
    pose(loco, modeOf(loco, i));
  }
}

/** A long gun that isn't aimed is carried in both hands, at low ready only by who runs. */
function carries({ rifleHeld, mode, armMode, aimRifle, lowReady }: Locomotion, speed: number): boolean {
  if (!rifleHeld || mode !== 'stand') return false;
  return armMode[1] === 'swing' || (armMode[1] === 'aim' && aimRifle && lowReady && speed > 2.3);
}

function modeOf({ carrying, armMode, kneesS }: Locomotion, i: number): ArmMode {
  if (carrying) return 'aim';
  return armMode[i] === 'swing' && kneesS > 0.5 ? 'knees' : armMode[i];
}

function pose(loco: Locomotion, mode: ArmMode): void {
  const { i, shoulder, wrist, pole, fingers } = arm;
  load(shoulder, loco.out, P.SHO_L + i);
  setXYZ(loco.palm[i], 0, 0, 0);
  if (mode !== 'brace') {
    loco.bracePlanted[i] = false;
    loco.braceSwing[i] = -1;
  }
  setXYZ(fingers, 0, 0, 0);
  MODES[mode](loco, arm);
  if (loco._shaken) wrist.add(loco.armKick[i]);
  ik(shoulder, wrist, UPPER, FORE, pole, elbow, wrist);
  let { x, y, z } = fingers;
  if (x === 0 && y === 0 && z === 0) {
    x = (wrist.x - elbow.x) / FORE;
    y = (wrist.y - elbow.y) / FORE - 0.3;
    z = (wrist.z - elbow.z) / FORE;
  }
  const reach = HAND / (flat(flat(x, y), z) || 1);
  setXYZ(hand, wrist.x + reach * x, wrist.y + reach * y, wrist.z + reach * z);
  write(loco, mode);
}

/** While the mode changes, the arm travels with the shoulder from where it was. */
function write(loco: Locomotion, mode: ArmMode): void {
  const { out, _armFrom, _armBlend, _armPrev, _shoPrev } = loco;
  const { i, dt, shoulder } = arm;
  const from = _armFrom[i];
  if (mode !== _armPrev[i]) {
    for (let j = 0; j < 3; j++) {
      const o = 3 * (JOINTS[j] + i);
      for (let c = 0; c < 3; c++) from[3 * j + c] = out[o + c] - _shoPrev[3 * i + c];
    }
    _armBlend[i] = 0;
    _armPrev[i] = mode;
  }
  if (_armBlend[i] < 1) {
    _armBlend[i] = Math.min(1, _armBlend[i] + dt / CHANGE);
    const u = smooth(_armBlend[i]);
    for (let j = 0; j < 3; j++) joints[j].lerpVectors(was.fromArray(from, 3 * j).add(shoulder), joints[j], u);
  }
  save(elbow, out, P.ELB_L + i);
  save(arm.wrist, out, P.WRI_L + i);
  save(hand, out, P.HAND_L + i);
}

const was = new Vector3();
