// gait.ts: a standing body: at rest, walking, running, limping, hopping, crouching, leaning. feet.ts steps,
// this file sets the pelvis over the feet, the torso over the pelvis, the head on top and the legs between.

import { Euler, Quaternion, Vector3 } from 'three';
import { approach, clamp, flat, smoothstep, wrapPi } from '../../core/maths';
import type { World } from '../../world/world';
import type { Particle } from '../shape/body-def';
import { P, REST } from '../skeleton/particles';
import { follow, legPhase, rollOver, STANDS_TWISTED, type Stride, stepFoot } from './feet';
import { ik, LIMB_LEN } from './limb-ik';
import type { Foot, Locomotion } from './locomotion';

const TURN = Math.PI * 2;

// How far a foot may be off its place before a body at rest steps.
const FAR = 0.17; // m
const TWISTED = 0.6; // rad

/** Rest pose: the middle of the pelvis, and the lumbar spine that the upper body turns about. */
const PELVIS = new Vector3(0, 0.96, 0);
const LUMBAR = new Vector3(0, 1, -0.02);
const PELVIS_TOP = REST[3 * P.PELVIS + 1];

const { thigh: THIGH, shin: SHIN } = LIMB_LEN;
const LEG = THIGH + SHIN - 0.002; // m, stretched

const stride: Stride = {
  speed: 0,
  moving: false,
  going: 0,
  ahead: 1,
  aside: 0,
  roll: 0,
  runB: 0,
  period: 0,
  swing: 0,
  halfWidth: 0,
  heelPitch: 0,
  advance: 0,
  legLF: 0,
  sp: 0,
  left: 0,
  bob: 0,
  sway: 0,
  list: 0,
};

/** Positive pitch tips the top forward, positive yaw turns left, positive roll tips the top to the right. */
const angles = new Euler(0, 0, 0, 'YXZ'); // roll first, then pitch, then yaw
const hips = new Quaternion();
const turned = new Quaternion();
const anchor = new Vector3();
const pivot = new Vector3();
const point = new Vector3();
const hip = new Vector3();
const goal = new Vector3();
const pole = new Vector3();
const knee = new Vector3();
const ankle = new Vector3();

/** The whole target pose of one frame. */
export function stand(loco: Locomotion, dt: number, world: World): void {
  measure(loco, dt);
  keepTime(loco, dt);
  for (let i = 0; i < 2; i++) {
    if (i === loco.hop) loco.feet[i].swing = false;
    else stepFoot(loco, i, stride, dt, world);
  }
  easeGoals(loco, dt);
  stride.legLF = stride.ahead * Math.sin(TURN * (loco.phase - stride.swing / 2));
  holdTrunk(loco, dt);
  placePelvis(loco, dt);
  placeTorso(loco);
  loco._head(hold.lean - 0.5 * loco.kneesS, dt);
  loco._legs();
  loco._arms(stride, dt);
}

const RESTS = 0.1; // m/s
const INTO_RUN = 1; // 1/s; who starts off running with both feet in the air would hang there for 0.3 s

/** Clinical timing: a walker's feet swing for 39 % of the cycle, a runner's for 63 %, so that both leave the ground. */
function measure(loco: Locomotion, dt: number): void {
  const { vel, hop, _f } = loco;
  const speed = flat(vel.x, vel.z);
  const runB = Math.min(smoothstep(2.1, 3.4, speed), loco._runB + INTO_RUN * dt);
  loco._runB = runB;
  stride.speed = speed;
  stride.moving = speed > RESTS;
  stride.going = smoothstep(RESTS, 0.8, speed);
  stride.ahead = stride.moving ? (vel.x * _f.x + vel.z * _f.z) / speed : 1;
  stride.aside = smoothstep(0.9, 0.5, Math.abs(stride.ahead));
  stride.runB = runB;
  stride.period = hop >= 0 ? 0.62 : clamp(1.22 - 0.135 * speed, 0.62, 1.22) * (1 - 0.38 * stride.aside);
  stride.swing = hop >= 0 ? 0.36 : 0.39 + 0.24 * runB;
  stride.halfWidth = 0.1 - 0.035 * runB;
  stride.roll = Math.max(0, stride.ahead);
  stride.heelPitch = stride.moving ? (-0.26 * (1 - runB) - 0.05 * runB) * stride.roll : 0;
  stride.bob = stride.sway = stride.list = 0;
}

/** Advances the phase. A body at rest finishes its step and then stands on both feet until they are off their place. */
function keepTime(loco: Locomotion, dt: number): void {
  const { moving, swing, period } = stride;
  const steps = moving || inSwing(loco, 0) || inSwing(loco, 1) || misplaced(loco, 0) || misplaced(loco, 1);
  let rate = steps ? 1 / period : 0;
  for (let i = 0; i < 2; i++) {
    // A painful leg carries for a shorter time.
    if (loco.limp[i] > 0 && legPhase(loco.phase, i) >= swing) rate *= 1 + 1.6 * loco.limp[i];
  }
  if (!moving) rate *= 1 + smoothstep(TWISTED, STANDS_TWISTED, Math.max(twist(loco, 0), twist(loco, 1)));
  stride.advance = rate * dt;
  loco.phase = (loco.phase + stride.advance) % 1;
}

const inSwing = ({ feet, phase }: Locomotion, i: number): boolean =>
  feet[i].swing || legPhase(phase, i) < stride.swing;

function misplaced(loco: Locomotion, i: number): boolean {
  if (i === loco.hop) return false;
  const { pos, side } = loco.feet[i];
  const { root, _l } = loco;
  const dx = pos.x - root.x - _l.x * side * stride.halfWidth;
  const dz = pos.z - root.z - _l.z * side * stride.halfWidth;
  return flat(dx, dz) > FAR || twist(loco, i) > TWISTED;
}

/** rad, between a foot and the body. */
const twist = ({ feet, heading }: Locomotion, i: number): number => Math.abs(wrapPi(feet[i].yaw - heading));

/** Down fast, up slowly: a goal that flickers about a threshold doesn't make the body bob. */
function easeGoals(loco: Locomotion, dt: number): void {
  loco.crouchS = ease(loco.crouchS, loco.crouch, 9, 4.5, dt);
  loco.leanFS = ease(loco.leanFS, loco.leanF, 10, 5, dt);
  loco.kneesS = ease(loco.kneesS, loco.handsOnKnees, 6, 4, dt);
  loco._blindUp = ease(loco._blindUp, loco.blind === 'up' ? 1 : 0, 6, 6, dt);
}

const ease = (x: number, to: number, up: number, down: number, dt: number): number =>
  x + (to - x) * approach(to > x ? up : down, dt);

/** How the trunk is held in this frame, before it is placed. */
const hold = {
  reel: 0, // -1..1, of a dizzy body
  shift: 0, // m, idle weight from leg to leg
  good: 0, // side of the leg that hops
  crouch: 0,
  low: 0, // 0..0.62, the crouch of the knees
  deep: 0, // 0..1, behind a wall of half a man's height
  lean: 0, // rad, forward
  side: 0, // rad, to the left
  twist: 0, // rad, to the left
  pelvisYaw: 0, // rad
  list: 0, // rad, the hip of the swinging leg drops
};

function holdTrunk(loco: Locomotion, dt: number): void {
  const { hop, rPitch, rRoll, rYaw, rCrouch, _t: t } = loco;
  const { speed, moving, going, runB, legLF } = stride;
  loco._stagT += dt * (1 + 0.5 * loco.stagger);
  hold.reel = loco.stagger * (0.6 * Math.sin(1.7 * loco._stagT) + 0.4 * Math.sin(3.1 * loco._stagT));
  hold.shift = (1 - going) * (0.018 * Math.sin(0.43 * t) + 0.008 * Math.sin(1.13 * t));
  hold.good = hop < 0 ? 0 : hop === 0 ? -1 : 1;

  const crouch = Math.max(0, loco.crouchS + rCrouch.x + 0.08 * loco.weak + 0.14 * loco.kneesS);
  hold.crouch = crouch;
  hold.low = Math.min(crouch, 0.62);
  hold.deep = clamp((crouch - 0.62) / 0.38, 0, 1);
  const sunk = 0.42 * hold.low + 0.3 * hold.deep + 0.05 * runB + 0.015 * going;
  loco.pelvisH = PELVIS_TOP - sunk + bounce(loco) - limpDip(loco);

  const bend = loco.leanFS + rPitch.x;
  const stoop = 0.35 * hold.low + 0.5 * hold.deep + 0.62 * loco.kneesS + 0.3 * loco._blindUp;
  hold.lean = 0.04 + 0.17 * runB + bend + stoop + 0.05 * loco.panic + 0.1 * loco.weak;
  hold.side = loco.leanS + 0.12 * hold.reel + rRoll.x + limpLean(loco) + 0.08 * hold.good;
  hold.twist = 0.3 * loco.headYaw + rYaw.x;
  hold.pelvisYaw = going * (0.07 + 0.05 * runB) * legLF;
  hold.list = moving ? stride.list * 0.045 * (1 - 0.5 * runB) : 0;
  loco.hipFlex += (hipShare(bend) * Math.max(0, 1 - speed / 1.1) - loco.hipFlex) * approach(10, dt);
}

function placePelvis(loco: Locomotion, dt: number): void {
  const { _f: f, _l: l, root } = loco;
  const { moving, runB, sway } = stride;
  const left =
    (moving ? sway * 0.024 * (1 - 0.7 * runB) : 0) + hold.shift + 0.05 * hold.reel + 0.03 * hold.good;
  const ahead = -0.12 * (hold.low + hold.deep) - 0.05 * loco.kneesS;
  anchor.x = root.x + l.x * left + f.x * ahead + loco.rPushX.x;
  anchor.y = root.y + loco.pelvisH - (PELVIS_TOP - PELVIS.y);
  anchor.z = root.z + l.z * left + f.z * ahead + loco.rPushZ.x;

  const pitch = 0.15 * hold.crouch + loco.hipFlex;
  const roll = -0.4 * hold.side + 1.5 * hold.shift + hold.list;
  hips.setFromEuler(angles.set(pitch, loco.heading - hold.pelvisYaw + 0.3 * hold.twist, roll));
  for (const i of HIPS) put(loco, i, anchor, hips, PELVIS);
  sinkToFeet(loco, dt);
  pivot.subVectors(LUMBAR, PELVIS).applyQuaternion(hips).add(anchor);
}

const SINKS = 14; // 1/s, walking; at rest softly: the load changes from leg to leg
const SETTLES = 4; // 1/s
const DEEPEST = 0.3; // m
const SPARE = 0.02; // m that a walker's foot may be short of its place for a moment
const STRIDE = 0.32; // m, the farthest that feet are set ahead of the hips

/**
 * As high as nearly straight legs reach: a body at rest lowers itself a little between feet that stand apart, a walker
 * goes down with the foot that reaches for a lower step.
 */
function sinkToFeet(loco: Locomotion, dt: number): void {
  const { out, feet, vel } = loco;
  const { moving } = stride;
  let deep = 0;
  for (let i = 0; i < 2; i++) {
    if (i === loco.hop) continue;
    const { cur, swing } = feet[i];
    hip.fromArray(out, 3 * (P.HIP_L + i));
    const dx = cur.x - hip.x;
    const dz = cur.z - hip.z;
    // Of a walker's foot behind the heel rises instead.
    if (moving ? dx * vel.x + dz * vel.z < 0 : swing) continue;
    const reach = Math.sqrt(LEG ** 2 - Math.min(dx * dx + dz * dz, STRIDE ** 2));
    deep = Math.max(deep, hip.y - cur.y - reach - (moving ? SPARE : 0));
  }
  loco._sunk += (Math.min(deep, DEEPEST) - loco._sunk) * approach(moving ? SINKS : SETTLES, dt);
  loco.pelvisH -= loco._sunk;
  anchor.y -= loco._sunk;
  for (const i of HIPS) out[3 * i + 1] -= loco._sunk;
}

/** Spine, chest, neck and shoulders about the lumbar pivot. */
function placeTorso(loco: Locomotion): void {
  const { out, _f, _torso } = loco;
  const yaw = loco.heading + 0.8 * hold.pelvisYaw + hold.twist;
  _torso.setFromEuler(angles.set(hold.lean, yaw, -hold.side - 0.5 * hold.list));
  for (const i of TORSO) put(loco, i, pivot, _torso, LUMBAR);

  const rate = 0.24 + 0.55 * loco.exertion; // breaths per second
  const breath = (0.004 + 0.014 * loco.exertion) * Math.sin(TURN * rate * loco._t); // m
  out[3 * P.CHEST] += 0.6 * breath * _f.x;
  out[3 * P.CHEST + 1] += breath;
  out[3 * P.CHEST + 2] += 0.6 * breath * _f.z;
  for (const i of COLLAR) out[3 * i + 1] += 0.6 * breath;
}

const HIPS = [P.PELVIS, P.HIP_L, P.HIP_R];
const COLLAR = [P.NECK, P.SHO_L, P.SHO_R];
const TORSO = [P.SPINE, P.CHEST, ...COLLAR];

/** Rest point i, turned by q about the rest point `about`, which now lies at `at`. */
function put(loco: Locomotion, i: Particle, at: Vector3, q: Quaternion, about: Vector3): void {
  point
    .fromArray(REST, 3 * i)
    .sub(about)
    .applyQuaternion(q)
    .add(at)
    .toArray(loco.out, 3 * i);
}

/** m. A walker is highest over the standing leg, a runner lowest, a hopper highest in the air. */
function bounce({ hop, phase }: Locomotion): number {
  const { moving, runB, speed, bob, swing } = stride;
  if (hop >= 0) {
    const at = legPhase(phase, 1 - hop);
    return at < swing
      ? 0.05 * Math.sin((Math.PI * at) / swing)
      : -0.03 * Math.sin((Math.PI * (at - swing)) / (1 - swing));
  }
  if (!moving) return 0;
  const walk = (0.02 + 0.012 * Math.min(1, speed / 1.5)) * (bob - 0.6);
  const run = -0.05 * (bob - 0.4);
  return walk + (run - walk) * runB;
}

/** m that the pelvis sinks over a painful leg. */
function limpDip({ limp, phase }: Locomotion): number {
  let dip = 0;
  for (let i = 0; i < 2; i++) {
    const at = legPhase(phase, i);
    if (limp[i] > 0 && at >= stride.swing) {
      dip += 0.07 * limp[i] * Math.sin((Math.PI * (at - stride.swing)) / (1 - stride.swing));
    }
  }
  return dip;
}

/** rad that the body leans over it, left positive. */
function limpLean({ limp, phase, feet }: Locomotion): number {
  let lean = 0;
  for (let i = 0; i < 2; i++) {
    if (limp[i] > 0 && legPhase(phase, i) >= stride.swing) lean += feet[i].side * 0.16 * limp[i];
  }
  return lean;
}

/** Of a slow body's lean, what the hips take over from the spine; more when it leans back. */
function hipShare(bend: number): number {
  if (bend > 0.12) return (bend - 0.12) * 0.45;
  return bend < -0.06 ? (bend + 0.06) * 0.7 : 0;
}

/** The head stays up against the torso's `lean`, and looks. */
export function head(loco: Locomotion, lean: number, dt: number): void {
  const { out, _t: t } = loco;
  point.fromArray(out, 3 * P.NECK);
  let yaw = 0.08 * Math.sin(0.37 * t) + 0.05 * Math.sin(0.91 * t);
  let pitch = -0.6 * lean + 0.25 * loco.weak;
  if (loco.lookActive) {
    goal.subVectors(loco.look, point);
    goal.y -= 0.12; // from the eyes
    yaw = clamp(wrapPi(Math.atan2(goal.x, goal.z) - loco.heading), -1.3, 1.3);
    pitch -= 0.8 * Math.atan2(goal.y, flat(goal.x, goal.z));
  }
  const u = approach(7, dt);
  loco.headYaw += (yaw - loco.headYaw) * u;
  loco.headPitch += (clamp(pitch, -0.6, 0.8) - loco.headPitch) * u;

  // The torso has taken part of the turn.
  turned.setFromEuler(angles.set(loco.headPitch, 0.7 * loco.headYaw, 0)).premultiply(loco._torso);
  pivot.copy(point);
  put(loco, P.HEAD, pivot, turned, NECK);
  put(loco, P.FACE, pivot, turned, NECK);
}

const NECK = new Vector3().fromArray(REST, 3 * P.NECK);
const ANKLES = [P.ANK_L, P.ANK_R].map((i) => new Vector3().fromArray(REST, 3 * i));

const LOWER = 0.05; // m: a foot on a lower step waits until the body has come down to it

/** From the hips to the feet, knees forward and a little out. */
export function legs(loco: Locomotion): void {
  const { out, _f, _l } = loco;
  for (let i = 0; i < 2; i++) {
    const foot = loco.feet[i];
    hip.fromArray(out, 3 * (P.HIP_L + i));
    if (i === loco.hop) dangle(loco, foot);
    else {
      rollOver(foot, hip, LEG);
      if (stride.moving && foot.pos.y > loco.root.y - LOWER) follow(foot, hip, LEG);
    }
    pole.copy(_f).addScaledVector(_l, 0.12 * foot.side);
    ik(hip, foot.cur, THIGH, SHIN, pole, knee, ankle);
    knee.toArray(out, 3 * (P.KNEE_L + i));
    ankle.toArray(out, 3 * (P.ANK_L + i));

    turned.setFromEuler(angles.set(foot.pitch, foot.yaw, 0));
    put(loco, P.HEEL_L + i, ankle, turned, ANKLES[i]);
    put(loco, P.TOE_L + i, ankle, turned, ANKLES[i]);
  }
}

/** The leg that bears no weight hangs bent, its foot behind; from there it goes on when it is sound again. */
function dangle({ _f, _l, root, heading }: Locomotion, foot: Foot): void {
  foot.cur
    .copy(hip)
    .addScaledVector(_f, -0.18)
    .addScaledVector(_l, 0.02 * foot.side);
  foot.cur.y -= 0.6;
  foot.pos.set(foot.cur.x, root.y, foot.cur.z);
  foot.yaw = heading;
  foot.at = 1;
  foot.pitch = 0.5;
}
