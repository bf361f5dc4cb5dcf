// arm-modes.ts: what an empty hand does in each mode: where its wrist goes, which way the elbow and the fingers
// point, and the palm when it matters. The two hands tremble out of step.

import { Vector3 } from 'three';
import { setXYZ } from '../../core/maths';
import { P } from '../skeleton/particles';
import { bracingHand } from './bracing-hand';
import { closeRound } from './close-round';
import { LIMB_LEN, REACH } from './limb-ik';
import type { ArmMode, Locomotion } from './locomotion';
import { applyTurn } from './turn';
import { aim, bat, throwing } from './weapon-arms';

/** One arm in one frame. A mode writes the last three. */
export interface Arm {
  i: number; // 0 left, 1 right
  side: number; // 1 left, -1 right
  dt: number; // s
  legLF: number; // -1..1, how far forward the left leg is
  runB: number; // 0 walking .. 1 running
  going: number; // 0 at rest .. 1 from a stroll on
  speed: number; // m/s
  shoulder: Vector3;
  wrist: Vector3; // target
  pole: Vector3; // the way the elbow bulges
  fingers: Vector3; // the way the hand points, any length; zero = on from the forearm, drooping
}

type Pose = (loco: Locomotion, arm: Arm) => void;

const v = new Vector3();

/** Sets out to a vector in the body's axes: up, forward, and away from the midline on the arm's side. */
function body(
  out: Vector3,
  loco: Locomotion,
  arm: Arm,
  up: number,
  forward: number,
  outward: number,
): Vector3 {
  out
    .copy(loco._f)
    .multiplyScalar(forward)
    .addScaledVector(loco._l, arm.side * outward);
  out.y += up;
  return out;
}

/** From the shoulder, m. */
const wrist = (loco: Locomotion, arm: Arm, up: number, forward: number, outward: number): Vector3 =>
  body(arm.wrist, loco, arm, up, forward, outward).add(arm.shoulder);
const elbow = (loco: Locomotion, arm: Arm, up: number, forward: number, outward: number): Vector3 =>
  body(arm.pole, loco, arm, up, forward, outward);
const fingers = (loco: Locomotion, arm: Arm, up: number, forward: number, outward: number): Vector3 =>
  body(arm.fingers, loco, arm, up, forward, outward);
const palm = (loco: Locomotion, arm: Arm, up: number, forward: number, outward: number): Vector3 =>
  body(loco.palm[arm.i], loco, arm, up, forward, outward).normalize();

// Gravity pulls the weak arms down, so hands held out aim a little higher than they shall be. And no hand goes
// straight overhead: there the shoulder's range flips over and the arm would shake.

/** Each arm swings with the other leg: relaxed when walking, bent at a right angle when running. */
const swing: Pose = (loco, arm) => {
  const { i, side: s, legLF, runB, going } = arm;
  const { sty, panic, _t: t } = loco;
  const sw = i === 0 ? -legLF : legLF;
  const pace = Math.min(1, arm.speed / 1.4);
  const wobble = 0.6 * Math.sin(0.9 * t + sty.p + 2.1 * i) + 0.4 * Math.sin(2.3 * t + 1.7 * sty.p + i);
  const habit = sty.arm * (1 + sty.asym * s) * (1 + (0.06 + 0.1 * panic) * wobble);
  const amplitude = going * ((0.36 + 0.3 * runB) * (0.45 + 0.55 * pace) + 0.12 * panic) * habit;

  const a = sw * amplitude + 0.05 * runB + 0.02 * (1 - going) * Math.sin(0.5 * t + i); // shoulder, forward
  const bent =
    0.27 +
    0.26 * Math.max(0, sw) * (1 - runB) * pace +
    runB * (1.15 + sty.elb + 0.3 * sw + 0.08 * wobble) +
    0.25 * panic +
    0.3 * loco.crouchS;
  const away = 0.07 + sty.abd + 0.06 * runB + panic * (0.1 + 0.05 * wobble);
  const down = Math.cos(a + bent);
  const ahead = Math.sin(a + bent);

  // In the torso's axes. A runner's hand crosses toward the midline in front.
  const cross = 0.03 - (0.22 + sty.cross) * runB * Math.max(0, sw);
  const fore = LIMB_LEN.fore / Math.sqrt(1 + cross * cross);
  const upper = LIMB_LEN.upper * Math.cos(away);
  setXYZ(
    arm.wrist,
    s * (cross * fore + LIMB_LEN.upper * Math.sin(away)),
    -down * fore - upper * Math.cos(a),
    ahead * fore + upper * Math.sin(a),
  );
  applyTurn(arm.wrist, loco._torso);
  arm.wrist.add(arm.shoulder);
  setXYZ(arm.pole, 0.25 * s, -0.2, -1);
  applyTurn(arm.pole, loco._torso);
  // The relaxed hand curls in; a runner makes a loose fist.
  setXYZ(arm.fingers, s * (0.04 - 0.4 * runB), -down - 0.3 - 0.45 * runB, ahead * (1 - 0.4 * runB));
  applyTurn(arm.fingers, loco._torso);
  const tilt = -0.15 - 0.25 * runB;
  const turned = 0.1 * (1 - runB);
  const unit = 1 / Math.sqrt(1 + tilt * tilt + turned * turned);
  setXYZ(loco.palm[i], -s * unit, tilt * unit, turned * unit);
  applyTurn(loco.palm[i], loco._torso);
};

/** Shoulders up, elbows against the ribs, hands before chest and chin. */
const flinch: Pose = (loco, arm) => {
  const shake = 0.004 * Math.sin(17 * loco._t + 2.3 * arm.i);
  wrist(loco, arm, -0.14 + shake + 0.025 * arm.i, 0.15, -0.13 - 0.02 * arm.i);
  elbow(loco, arm, -1, -0.25, 0.12);
  fingers(loco, arm, 0.45, 0.08, -0.75);
  palm(loco, arm, 0, -1, 0);
};

/** Cowers, forearms before the chest. */
const tuck: Pose = (loco, arm) => {
  const t = loco._t;
  const uneven = 0.05 * arm.i;
  const shake = 0.006 * Math.sin(19 * t + 2.3 * arm.i) + 0.003 * Math.sin(31 * t + arm.i);
  wrist(loco, arm, -0.3 + uneven + shake, 0.19 + 0.4 * uneven, -0.05 - 0.4 * uneven);
  elbow(loco, arm, -1, -0.35, 0.15);
  fingers(loco, arm, 0.55, 0.45, -0.5);
};

/** Pinned down: yanks the arms down and out by turns. */
const struggle: Pose = (loco, arm) => {
  const p = 5.2 * loco._t + 2.1 * arm.i;
  const a = Math.sin(p);
  const b = Math.sin(0.63 * p + 1.7 * arm.i);
  const back = Math.max(0, -a);
  wrist(loco, arm, -0.22 - 0.22 * back + 0.08 * a, 0.3 * Math.max(0, a) - 0.12 * back, 0.16 + 0.12 * b);
  elbow(loco, arm, -0.1, -0.5, 0.8);
  fingers(loco, arm, -0.8, 0.2, 0.3);
};

/** Hands up beside the head; the elbows stay forward, off the end of the shoulder's range. */
const surrender: Pose = (loco, arm) => {
  wrist(loco, arm, 0.22 + 0.0018 * Math.sin(9 * loco._t + 2 * arm.i), 0.08, 0.27);
  elbow(loco, arm, -0.55, 0.45, 1);
  fingers(loco, arm, 1, 0, 0);
  palm(loco, arm, 0, 1, 0);
};

/** Dazzled: palms over the eyes. */
const eyes: Pose = (loco, arm) => {
  wrist(loco, arm, 0.1 + 0.006 * Math.sin(13 * loco._t + 2.1 * arm.i) + 0.02 * arm.i, 0.19, -0.13);
  elbow(loco, arm, -0.8, 0.15, 0.45);
  fingers(loco, arm, 0.85, -0.15, -0.35);
  palm(loco, arm, 0, -1, 0);
};

/** Wrists together behind the waist. */
const cuffed: Pose = (loco, arm) => {
  wrist(loco, arm, -0.45, -0.19, -0.12);
  elbow(loco, arm, -0.25, -0.7, 0.5);
  fingers(loco, arm, -0.75, -0.5, 0);
};

/** Both arms held out: groping in the dark, pushing a door. */
const reach: Pose = (loco, arm) => {
  const p = 1.7 * loco._t + 1.9 * arm.i;
  wrist(loco, arm, 0.05 * Math.sin(1.3 * p) - 0.04 * arm.i, 0.46 + 0.04 * Math.sin(p), 0.05);
  elbow(loco, arm, -0.7, 0, 0.5);
  fingers(loco, arm, -0.35, 1, 0);
};

/** Hanging and swinging loosely, the left one a little raised. */
const zhang: Pose = (loco, arm) => {
  const p = 1.9 * loco._t + 2.6 * arm.i;
  const lift = arm.i === 0 ? 0.1 : 0.02;
  wrist(loco, arm, -0.5 + lift + 0.04 * Math.sin(0.7 * p), 0.1 + 1.6 * lift + 0.09 * Math.sin(p), 0.06);
  elbow(loco, arm, -0.3, -0.4, 0.6);
  fingers(loco, arm, -1, 0.2, 0);
};

/** Claws forward at the height of the shoulders. */
const zclaw: Pose = (loco, arm) => {
  const p = 7.5 * loco._t + 2.3 * arm.i;
  const a = Math.sin(p);
  const b = Math.sin(0.55 * p + 1.4 * arm.i);
  wrist(loco, arm, 0.02 + 0.13 * b - 0.05 * arm.i, 0.36 + 0.14 * a, 0.12 - 0.05 * a);
  elbow(loco, arm, -0.5, -0.2, 0.7);
  fingers(loco, arm, -0.25 + 0.4 * Math.max(0, -a), 1, -0.15);
};

const sign: Pose = (loco, arm) => {
  wrist(loco, arm, -0.13, 0.3, -0.06);
  elbow(loco, arm, -0.7, 0, 0.7);
  fingers(loco, arm, 0.8, 0.3, 0);
};

/** Both hands hold something round before the belly. */
const cradle: Pose = (loco, arm) => {
  wrist(loco, arm, -0.3, 0.3, -0.04);
  elbow(loco, arm, -0.6, 0, 0.7);
  fingers(loco, arm, 0.1, 1, -0.35);
  palm(loco, arm, 0.6, 0, -1);
};

const BEAT = 0.55; // s

/** One hand points up and out, the other rests at the waist, by turns. */
const dance: Pose = (loco, arm) => {
  const u = Math.max(0, Math.sin(Math.PI * (loco._t / BEAT + arm.i)));
  wrist(loco, arm, -0.32 + 0.6 * u, 0.2 - 0.04 * u, 0.1 + 0.24 * u);
  elbow(loco, arm, -0.6, 0.1, 0.7);
  fingers(loco, arm, 0.3 + 0.7 * u, 0.5 * (1 - u), 0.4 * u);
};

/** Arms thrown out. */
const balance: Pose = (loco, arm) => {
  wrist(loco, arm, -0.3, 0.12, 0.38);
  elbow(loco, arm, -0.4, -1, 0);
};

/** On fire: beats and slaps at the body. */
const flail: Pose = (loco, arm) => {
  const p = loco._t * (6.5 + 1.7 * arm.i) + 2 * arm.i;
  const out = 0.12 + 0.14 * Math.sin(1.3 * p) - 0.2 * Math.max(0, Math.cos(0.9 * p));
  wrist(loco, arm, -0.05 + 0.3 * Math.sin(p), 0.28 + 0.14 * Math.cos(0.7 * p), out);
  elbow(loco, arm, -0.5, 0, 1);
};

const PALM = 0.045; // m, from the wrist's middle to the skin that the palm presses

/** Flat on the wound, the wrist on the shoulder's side of it, so that the fingers cover it. */
const clutch: Pose = (loco, arm) => {
  const wound = loco.armTarget[arm.i];
  const skin = loco.armNormal[arm.i];
  v.subVectors(arm.shoulder, wound);
  v.addScaledVector(skin, -v.dot(skin));
  if (v.length() < 0.001) v.set(0, 1, 0);
  else v.normalize();
  arm.wrist
    .copy(wound)
    .addScaledVector(skin, PALM)
    .addScaledVector(v, 0.55 * LIMB_LEN.hand);
  elbow(loco, arm, -0.4, -0.6, 0.8);
  arm.fingers.copy(v).negate();
  loco.palm[arm.i].copy(skin).negate();
};

/** Hand in hand with a partner. */
const hold: Pose = (loco, arm) => {
  toward(loco.armTarget[arm.i], arm, REACH - 0.06);
  elbow(loco, arm, -0.8, 0, 0.35);
  fingers(loco, arm, -0.7, 0.45, 0);
  palm(loco, arm, 0, 0, -1);
};

const grasp: Pose = (loco, arm) => {
  closeRound(loco, arm, loco.armTarget[arm.i], loco.armNormal[arm.i]);
  elbow(loco, arm, -0.8, -0.3, 0.5);
};

/** Fists before the chin, the lead one further out; a punch goes from there to the target. */
const fight: Pose = (loco, arm) => {
  const { guard } = loco;
  const e = loco.punch[arm.i];
  const lead = arm.i === loco.leadArm ? 1 : 0;
  toward(loco.armTarget[arm.i], arm, REACH - 0.015);
  v.copy(arm.wrist);
  v.y += 0.04;
  wrist(loco, arm, 0.03 + 0.08 * guard - 0.03 * lead, 0.2 + 0.09 * lead - 0.03 * guard, -0.07 - 0.03 * guard);
  if (e > 0) arm.wrist.lerp(v, e);
  elbow(loco, arm, -0.85 + 0.35 * e, -0.15, 0.4 + 0.25 * e);
  fingers(loco, arm, 1.1 - 1.15 * e, 0.55 + 0.45 * e, -0.15); // in line with the forearm
};

/** The wrist goes to the point, or as near as `reach` (m) allows. */
function toward(point: Vector3, { shoulder, wrist }: Arm, reach: number): void {
  wrist.subVectors(point, shoulder).clampLength(0, reach).add(shoulder);
}

/** Bent over, hands on the thighs. */
const knees: Pose = (loco, arm) => {
  v.fromArray(loco.out, 3 * (P.KNEE_L + arm.i));
  body(arm.wrist, loco, arm, 0.1, 0.02, 0.015).add(v);
  elbow(loco, arm, 0, -0.4, 0.7);
  fingers(loco, arm, -1, 0.5, 0);
  loco.palm[arm.i].set(0, -1, 0);
};

export const MODES: Record<ArmMode, Pose> = {
  swing,
  flinch,
  tuck,
  struggle,
  surrender,
  eyes,
  cuffed,
  reach,
  zhang,
  zclaw,
  sign,
  cradle,
  dance,
  balance,
  flail,
  clutch,
  hold,
  grasp,
  fight,
  knees,
  brace: bracingHand,
  aim,
  bat,
  throw: throwing,
  duck: swing,
  hand: swing,
};
