// gait.ts: a standing body: at rest, walking, running, limping, hopping, crouching, leaning. feet.ts steps,
// this file sets the pelvis over the feet, the torso over the pelvis, the head on top and the legs between.

import { Vector3 } from 'three';
import { approach, clamp, FRACTION, flat, setXYZ, smoothstep, wrapPi } from '../../core/maths';
import type { World } from '../../world/world';
import { P, REST } from '../skeleton/particles';
import { follow, legPhase, rollOver, STANDS_TWISTED, type Stride, stepFoot } from './feet';
import { SPRING, SPRINGS } from './hit-springs';
import { leap, touchDown } from './leap';
import { ik, LIMB_LEN } from './limb-ik';
import type { Foot, Locomotion } from './locomotion';
import { angles, carryTurn, load, newTurn, place, rigid, save, turnBy } from './turn';

const TURN = Math.PI * 2;

// How far a foot may be off its place before a body at rest steps.
const FAR = 0.17; // m
const TWISTED = 0.6; // rad

/** Rest pose: the middle of the pelvis, and the lumbar spine that the upper body turns about. */
const PELVIS = new Vector3(0, 0.96, 0);
const LUMBAR = new Vector3(0, 1, -0.02);
const WAIST = new Vector3().subVectors(LUMBAR, PELVIS);
const PELVIS_TOP = REST[3 * P.PELVIS + 1];

const restAt = (i: number) => new Vector3().fromArray(REST, 3 * i);
const HIPS = rigid([P.PELVIS, P.HIP_L, P.HIP_R], PELVIS);
const TORSO = rigid([P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R], LUMBAR);
const HEAD = rigid([P.HEAD, P.FACE], restAt(P.NECK));
const FEET = [rigid([P.HEEL_L, P.TOE_L], restAt(P.ANK_L)), rigid([P.HEEL_R, P.TOE_R], restAt(P.ANK_R))];

const { thigh: THIGH, shin: SHIN } = LIMB_LEN;
const LEG = THIGH + SHIN - 0.002; // m, stretched

const stride: Stride = {
  speed: FRACTION,
  moving: false,
  going: FRACTION,
  ahead: 1,
  aside: FRACTION,
  roll: FRACTION,
  runB: FRACTION,
  period: FRACTION,
  swing: FRACTION,
  halfWidth: FRACTION,
  heelPitch: FRACTION,
  advance: FRACTION,
  legLF: FRACTION,
  sp: FRACTION,
  left: FRACTION,
  bob: FRACTION,
  sway: FRACTION,
  list: FRACTION,
};

const turn = newTurn();
const anchor = new Vector3();
const pivot = new Vector3();
const hip = new Vector3();
const pole = new Vector3();
const knee = new Vector3();
const ankle = new Vector3();

/** The whole target pose of one frame. */
export function stand(loco: Locomotion, dt: number, world: World): void {
  measure(loco, dt);
  if (loco.airT > 0) leap(loco, stride, dt);
  else if (loco._leaps >= 0 || !standsStill(loco)) step(loco, dt, world);
  easeGoals(loco, dt);
  stride.legLF = stride.ahead * Math.sin(TURN * (loco.phase - stride.swing / 2));
  holdTrunk(loco, dt);
  placePelvis(loco, dt);
  placeTorso(loco, dt);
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

const HARDLY = { moves: 0.01, turns: 0.03 }; // m and rad: feet are set anew from 0.17 m and 0.6 rad on

/** Both feet lie flat in their place, and are left alone until the body has moved or turned over them. */
function standsStill({ feet, root, heading, _stoodX, _stoodZ, _stoodYaw }: Locomotion): boolean {
  if (stride.moving || Number.isNaN(_stoodX) || feet[0].pitch !== 0 || feet[1].pitch !== 0) return false;
  const moved = Math.abs(root.x - _stoodX) + Math.abs(root.z - _stoodZ);
  return moved < HARDLY.moves && Math.abs(heading - _stoodYaw) < HARDLY.turns;
}

function step(loco: Locomotion, dt: number, world: World): void {
  const { feet, hop, root } = loco;
  if (loco._leaps >= 0) touchDown(loco, stride);
  keepTime(loco, dt);
  for (let i = 0; i < 2; i++) {
    if (i === hop) feet[i].swing = false;
    else stepFoot(loco, i, stride, dt, world);
  }
  loco._stoodX = stride.advance === 0 && hop < 0 ? root.x : Number.NaN;
  loco._stoodZ = root.z;
  loco._stoodYaw = loco.heading;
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

function ease(x: number, to: number, up: number, down: number, dt: number): number {
  const left = to - x;
  return Math.abs(left) < THERE ? to : x + left * approach(left > 0 ? up : down, dt);
}

const THERE = 1e-5; // m, rad or share of the way, that nobody sees

const AT_REST = new Float64Array(SPRINGS);

/** How the trunk is held in this frame, before it is placed. */
const hold = {
  reel: FRACTION, // -1..1, of a dizzy body
  shift: FRACTION, // m, idle weight from leg to leg
  good: 0, // side of the leg that hops
  crouch: FRACTION,
  low: FRACTION, // 0..0.62, the crouch of the knees
  deep: FRACTION, // 0..1, behind a wall of half a man's height
  lean: FRACTION, // rad, forward
  side: FRACTION, // rad, to the left
  twist: FRACTION, // rad, to the left
  pelvisYaw: FRACTION, // rad
  list: FRACTION, // rad, the hip of the swinging leg drops
};

function holdTrunk(loco: Locomotion, dt: number): void {
  const { hop, _t: t } = loco;
  const springs = loco._shaken ? loco.springs : AT_REST;
  const { speed, moving, going, runB, legLF } = stride;
  loco._stagT += dt * (1 + 0.5 * loco.stagger);
  hold.reel = loco.stagger * (0.6 * Math.sin(1.7 * loco._stagT) + 0.4 * Math.sin(3.1 * loco._stagT));
  hold.shift = (1 - going) * (0.018 * Math.sin(0.43 * t) + 0.008 * Math.sin(1.13 * t));
  hold.good = hop < 0 ? 0 : hop === 0 ? -1 : 1;

  const crouch = Math.max(0, loco.crouchS + springs[SPRING.CROUCH] + 0.08 * loco.weak + 0.14 * loco.kneesS);
  hold.crouch = crouch;
  hold.low = Math.min(crouch, 0.62);
  hold.deep = clamp((crouch - 0.62) / 0.38, 0, 1);
  const sunk = 0.42 * hold.low + 0.3 * hold.deep + 0.05 * runB + 0.015 * going;
  loco.pelvisH = PELVIS_TOP - sunk + bounce(loco) - limpDip(loco);

  const bend = loco.leanFS + springs[SPRING.PITCH];
  const stoop = 0.35 * hold.low + 0.5 * hold.deep + 0.62 * loco.kneesS + 0.3 * loco._blindUp;
  hold.lean = 0.04 + 0.17 * runB + bend + stoop + 0.05 * loco.panic + 0.1 * loco.weak;
  hold.side = loco.leanS + 0.12 * hold.reel + springs[SPRING.ROLL] + limpLean(loco) + 0.08 * hold.good;
  hold.twist = 0.3 * loco.headYaw + springs[SPRING.YAW];
  hold.pelvisYaw = going * (0.07 + 0.05 * runB) * legLF;
  hold.list = moving ? stride.list * 0.045 * (1 - 0.5 * runB) : 0;
  loco.hipFlex += (hipShare(bend) * Math.max(0, 1 - speed / 1.1) - loco.hipFlex) * approach(10, dt);
}

function placePelvis(loco: Locomotion, dt: number): void {
  const { _f: f, _l: l, root } = loco;
  const springs = loco._shaken ? loco.springs : AT_REST;
  const { moving, runB, sway } = stride;
  const left =
    (moving ? sway * 0.024 * (1 - 0.7 * runB) : 0) + hold.shift + 0.05 * hold.reel + 0.03 * hold.good;
  const ahead = -0.12 * (hold.low + hold.deep) - 0.05 * loco.kneesS;
  anchor.x = root.x + l.x * left + f.x * ahead + springs[SPRING.PUSH_X];
  anchor.y = root.y + loco.pelvisH - (PELVIS_TOP - PELVIS.y);
  anchor.z = root.z + l.z * left + f.z * ahead + springs[SPRING.PUSH_Z];

  angles.pitch = 0.15 * hold.crouch + loco.hipFlex;
  angles.yaw = loco.heading - hold.pelvisYaw + 0.3 * hold.twist;
  angles.roll = -0.4 * hold.side + 1.5 * hold.shift + hold.list;
  turnBy(turn);
  place(HIPS, anchor, turn, loco.out);
  sinkToFeet(loco, dt);
  pivot.x = anchor.x + turn[1] * WAIST.y + turn[2] * WAIST.z;
  pivot.y = anchor.y + turn[4] * WAIST.y + turn[5] * WAIST.z;
  pivot.z = anchor.z + turn[7] * WAIST.y + turn[8] * WAIST.z;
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
    const o = 3 * (P.HIP_L + i);
    const dx = cur.x - out[o];
    const dz = cur.z - out[o + 2];
    // Of a walker's foot behind the heel rises instead.
    if (moving ? dx * vel.x + dz * vel.z < 0 : swing) continue;
    const reach = Math.sqrt(LEG ** 2 - Math.min(dx * dx + dz * dz, STRIDE ** 2));
    deep = Math.max(deep, out[o + 1] - cur.y - reach - (moving ? SPARE : 0));
  }
  loco._sunk += (Math.min(deep, DEEPEST) - loco._sunk) * approach(moving ? SINKS : SETTLES, dt);
  loco.pelvisH -= loco._sunk;
  anchor.y -= loco._sunk;
  out[3 * P.PELVIS + 1] -= loco._sunk;
  out[3 * P.HIP_L + 1] -= loco._sunk;
  out[3 * P.HIP_R + 1] -= loco._sunk;
}

/** Spine, chest, neck and shoulders about the lumbar pivot. */
function placeTorso(loco: Locomotion, dt: number): void {
  const { out, _f, _torso } = loco;
  angles.pitch = hold.lean;
  angles.yaw = loco.heading + 0.8 * hold.pelvisYaw + hold.twist;
  angles.roll = -hold.side - 0.5 * hold.list;
  turnBy(_torso);
  place(TORSO, pivot, _torso, out);

  loco._breath = (loco._breath + dt * (0.24 + 0.55 * loco.exertion)) % 1;
  const breath = (0.004 + 0.014 * loco.exertion) * Math.sin(TURN * loco._breath); // m
  out[3 * P.CHEST] += 0.6 * breath * _f.x;
  out[3 * P.CHEST + 1] += breath;
  out[3 * P.CHEST + 2] += 0.6 * breath * _f.z;
  out[3 * P.NECK + 1] += 0.6 * breath;
  out[3 * P.SHO_L + 1] += 0.6 * breath;
  out[3 * P.SHO_R + 1] += 0.6 * breath;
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
  load(pivot, out, P.NECK);
  let yaw = 0.08 * Math.sin(0.37 * t) + 0.05 * Math.sin(0.91 * t);
  let pitch = -0.6 * lean + 0.25 * loco.weak;
  if (loco.lookActive) {
    const x = loco.look.x - pivot.x;
    const y = loco.look.y - pivot.y - 0.12; // from the eyes
    const z = loco.look.z - pivot.z;
    yaw = clamp(wrapPi(Math.atan2(x, z) - loco.heading), -1.3, 1.3);
    pitch -= 0.8 * Math.atan2(y, flat(x, z));
  }
  const u = approach(7, dt);
  loco.headYaw += (yaw - loco.headYaw) * u;
  loco.headPitch += (clamp(pitch, -0.6, 0.8) - loco.headPitch) * u;

  // The torso has taken part of the turn.
  angles.pitch = loco.headPitch;
  angles.yaw = 0.7 * loco.headYaw;
  angles.roll = FRACTION;
  turnBy(turn);
  carryTurn(turn, loco._torso);
  place(HEAD, pivot, turn, out);
}

const LOWER = 0.05; // m: a foot on a lower step waits until the body has come down to it

/** From the hips to the feet, knees forward and a little out. */
export function legs(loco: Locomotion): void {
  const { out, _f, _l } = loco;
  for (let i = 0; i < 2; i++) {
    const foot = loco.feet[i];
    load(hip, out, P.HIP_L + i);
    if (i === loco.hop) dangle(loco, foot);
    else {
      rollOver(foot, hip, LEG);
      if (stride.moving && foot.pos.y > loco.root.y - LOWER) follow(foot, hip, LEG);
    }
    const aside = 0.12 * foot.side;
    setXYZ(pole, _f.x + aside * _l.x, _f.y, _f.z + aside * _l.z);
    ik(hip, foot.cur, THIGH, SHIN, pole, knee, ankle);
    save(knee, out, P.KNEE_L + i);
    save(ankle, out, P.ANK_L + i);

    angles.pitch = foot.pitch;
    angles.yaw = foot.yaw;
    angles.roll = FRACTION;
    turnBy(turn);
    place(FEET[i], ankle, turn, out);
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
