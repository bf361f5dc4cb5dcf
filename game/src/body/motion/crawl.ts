// crawl.ts: moving without standing: on the front, dragged along by the forearms, or on the back, pushed by the
// feet toward the head. Both tire the body, which then lies still for a while.

import { Vector3 } from 'three';
import { approach, clamp, FRACTION, smooth, wrapPi } from '../../core/maths';
import { uniform } from '../../core/random';
import type { World } from '../../world/world';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import { LIMB_LEN } from './limb-ik';
import type { Locomotion, Points } from './locomotion';
import {
  emptyPose,
  layArm,
  placeLeg,
  put,
  rotX,
  rotZ,
  SIDES,
  shift,
  sided,
  tipHead,
  toWorld,
  turnHead,
  UPPER,
} from './pose-builder';
import { POSES, SCOOT_HIP } from './poses';
import { load } from './turn';

const REACHING = 0.38; // of a hand's cycle; the rest pulls
const WEAK_ARM = 0.25; // capacity, up to which an arm is no use
const WEAK_LEG = 0.35; // and below which a leg lies still
const PALM_H = 0.035; // m, wrist of a hand on the ground

/** The body of this frame in its own axes. */
const local = emptyPose();

/** See Locomotion.startCrawl. */
export function startCrawl(loco: Locomotion, x: Points): void {
  const { cr } = loco;
  loco.mode = 'crawl';
  cr.t = cr.rest = cr.restB = 0;
  for (let i = 0; i < 2; i++) {
    cr.hand[i].fromArray(x, 3 * (P.WRI_L + i));
    cr.reaching[i] = false;
  }
  loco.blendFrom(x, 0.5);
}

/** See Locomotion.startScoot. */
export function startScoot(loco: Locomotion, x: Points): void {
  loco.mode = 'scoot';
  loco.cr.t = loco.cr.fat = loco.cr.rest = 0;
  loco.blendFrom(x, 0.7);
}

/** See Locomotion._lookYawLocal. */
export function lookYawLocal(loco: Locomotion): number {
  return clamp(bearing(loco), -1.25, 1.25);
}

/** rad, from the heading to what the person looks at. */
const bearing = ({ look, root, heading }: Locomotion): number =>
  wrapPi(Math.atan2(look.x - root.x, look.z - root.z) - heading);

// ---- crawling

/** The arms of one frame, left and right. */
const arms = {
  usable: [true, true],
  count: 2,
  strength: FRACTION, // 0..1
  phase: new Float64Array(2), // of each hand's cycle
  reach: new Float64Array(2), // 0..1..0 while the hand reaches
  pull: new Float64Array(2), // 0..1..0 while it pulls
  drive: FRACTION, // 0..1, of the body
};

/** One frame. */
export function crawl(loco: Locomotion, dt: number, world: World): void {
  const { cr } = loco;
  judgeArms(loco);
  const resting = tire(loco, dt);
  keepHandsInTurn(cr.t);
  poseCrawl(loco, dt);
  toWorld(local, loco.root, loco._yaw, loco.out);

  arms.drive = FRACTION;
  for (let i = 0; i < 2; i++) {
    if (!arms.usable[i]) hang(loco, i);
    else {
      if (arms.phase[i] < REACHING && !resting) reach(loco, i, world);
      else hold(loco, i, resting, dt, world);
      drawArm(loco, i);
    }
  }
  const { crawlLeg } = loco;
  const legs = 1 + 0.15 * (Number(crawlLeg[0] > WEAK_LEG) + Number(crawlLeg[1] > WEAK_LEG));
  const speed = 1.55 * arms.drive * (0.5 + 0.5 * arms.strength) * legs * (1 - 0.35 * loco.weak);
  loco.root.addScaledVector(loco._f, loco.crawlSpeed * speed * dt);
}

function judgeArms({ crawlArm }: Locomotion): void {
  for (let i = 0; i < 2; i++) arms.usable[i] = crawlArm[i] > WEAK_ARM;
  arms.count = Number(arms.usable[0]) + Number(arms.usable[1]);
  const least = Math.min(crawlArm[0], crawlArm[1]);
  const most = Math.max(crawlArm[0], crawlArm[1]);
  arms.strength = arms.count === 2 ? (least + most) / 2 : most;
}

/** Moves the cycle on, or lies still; returns which. */
function tire(loco: Locomotion, dt: number): boolean {
  const { cr, weak } = loco;
  if (cr.rest > 0) {
    cr.rest -= dt;
    cr.fat = Math.max(0, cr.fat - 0.2 * dt);
  } else if (cr.fat > 1) cr.rest = uniform(1.4, 3.6) + 2 * weak;
  cr.restB += (Number(cr.rest > 0) - cr.restB) * approach(3, dt);
  if (cr.rest > 0 || !loco.crawlMove) return true;

  const cycle = (arms.count === 2 ? 1.25 : 1.7) / (0.45 + 0.55 * arms.strength); // s
  cr.t += dt / (cycle * (1 + 0.3 * cr.fat + 0.5 * weak));
  cr.fat += (dt * (0.05 + 0.15 * weak)) / (0.4 + arms.strength);
  return false;
}

/** Two hands go half a cycle apart. */
function keepHandsInTurn(t: number): void {
  for (let i = 0; i < 2; i++) {
    const phase = arms.count === 2 ? (t + 0.5 * i) % 1 : t % 1;
    arms.phase[i] = phase;
    arms.reach[i] = arms.usable[i] && phase < REACHING ? Math.sin((Math.PI * phase) / REACHING) : 0;
    const pulled = (phase - REACHING) / (1 - REACHING);
    arms.pull[i] = arms.usable[i] && pulled >= 0 ? Math.sin(Math.PI * pulled) : 0;
  }
}

const RAISED: readonly Particle[] = [P.CHEST, P.NECK, P.SHO_L, P.SHO_R];
const SPINE: readonly Particle[] = [P.SPINE];
const SWAYING: readonly Particle[] = [P.PELVIS, P.HIP_L, P.HIP_R, P.SPINE];

/** All but the hands: propped on the forearms, rolling toward the hand that reaches. */
function poseCrawl(loco: Locomotion, dt: number): void {
  const { restB } = loco.cr;
  local.set(POSES.prone);
  const prop = (1 - restB) * (0.55 + 0.45 * arms.strength);
  shift(local, RAISED, 0, 0.1 * prop, 0);
  shift(local, SPINE, 0, 0.04 * prop, 0);
  tipHead(local, 0.9 * prop + 0.15);

  // Who rests lays a cheek on the ground.
  const wanted = loco.lookActive ? loco._lookYawLocal() : 0;
  loco.headYaw += (wanted + (1.1 - wanted) * restB - loco.headYaw) * approach(4, dt);
  turnHead(local, loco.headYaw);

  const roll = (arms.reach[0] - arms.reach[1]) * (arms.count === 2 ? 0.14 : 0.24) * (1 - restB);
  rotZ(local, UPPER, 0, 0.15, roll);
  shift(local, SWAYING, 0.03 * (arms.pull[0] - arms.pull[1]), 0, 0);
  for (let i = 0; i < 2; i++) drawUpLeg(i, loco.crawlLeg[i], 1 - restB);
}

/** On the side of the hand that reaches. A body that stops keeps its legs as they are, and stretches in a rest. */
function drawUpLeg(i: number, capacity: number, awake: number): void {
  if (capacity < WEAK_LEG) return;
  const e = arms.reach[i] * capacity * awake;
  const out = 0.2 * e * SIDES[i];
  shift(local, KNEES[i], out, -0.02 * e, 0.26 * e);
  shift(local, FEET[i], out, 0, 0.22 * e);
}

const KNEES: readonly (readonly Particle[])[] = [[P.KNEE_L], [P.KNEE_R]];
const FEET: readonly (readonly Particle[])[] = [
  [P.ANK_L, P.HEEL_L, P.TOE_L],
  [P.ANK_R, P.HEEL_R, P.TOE_R],
];

const shoulder = new Vector3();
const goal = new Vector3();
const pole = new Vector3();
const fingers = new Vector3();

/** A useless arm lies along the body. */
function hang({ cr, out, palm }: Locomotion, i: number): void {
  load(cr.hand[i], out, P.WRI_L + i);
  cr.reaching[i] = false;
  palm[i].set(0, 0, 0);
}

/** The hand flies to a spot ahead of the shoulder, wherever that has moved by then. */
function reach({ cr, out, _f, _l }: Locomotion, i: number, world: World): void {
  const hand = cr.hand[i];
  const from = cr.from[i];
  load(shoulder, out, P.SHO_L + i);
  goal
    .copy(shoulder)
    .addScaledVector(_f, 0.4)
    .addScaledVector(_l, 0.13 * SIDES[i]);
  goal.y = world.footingAt(goal.x, goal.z, shoulder.y) + PALM_H;
  const u = smooth(arms.phase[i] / REACHING);
  const arc = 0.09 * Math.sin(Math.PI * u);
  if (!cr.reaching[i]) {
    cr.reaching[i] = true;
    // After a stop the reach goes on in its middle: from where it would have begun to pass this point now.
    from.copy(hand);
    from.y -= arc;
    const passed = Math.min(u, 0.9);
    from.addScaledVector(goal, -passed).divideScalar(1 - passed);
  }
  hand.lerpVectors(from, goal, u);
  hand.y += arc;
}

/** The hand stays where it is planted, and adds to the drive. */
function hold(loco: Locomotion, i: number, resting: boolean, dt: number, world: World): void {
  const { cr, out, _f } = loco;
  const hand = cr.hand[i];
  if (cr.reaching[i]) {
    cr.reaching[i] = false;
    loco.handPlant = i;
  }
  load(shoulder, out, P.SHO_L + i);
  hand.y = Math.max(world.footingAt(hand.x, hand.z, shoulder.y) + PALM_H, hand.y - 0.6 * dt);
  if (resting) return;
  const total = Math.max(arms.drive, arms.pull[i]);
  const passed = shoulder.sub(hand).dot(_f) > 0.12; // m; an arm this far back can't pull any more
  arms.drive = passed ? Math.min(total, 0.2) : total;
}

function drawArm({ cr, out, palm, _f, _l }: Locomotion, i: number): void {
  pole.copy(_l).multiplyScalar(SIDES[i]).addScaledVector(_f, -0.3);
  pole.y -= 0.25;
  fingers.copy(_f).multiplyScalar(LIMB_LEN.hand);
  fingers.y -= 0.01;
  layArm(out, SIDES[i], cr.hand[i], pole, fingers, 1);
  palm[i].set(0, -1, 0);
}

// ---- scooting

/** One frame. */
export function scoot(loco: Locomotion, dt: number): void {
  const { cr, weak } = loco;
  const strength = Math.max(loco.crawlLeg[0], loco.crawlLeg[1]);
  if (cr.rest > 0) cr.rest -= dt;
  else if (cr.fat > 1) {
    cr.rest = uniform(1, 3);
    cr.fat = 0.3;
  }
  const moves = cr.rest <= 0 && loco.crawlMove;
  cr.restB += (Number(!moves) - cr.restB) * approach(6, dt);
  if (moves) {
    const cycle = (1.5 / (0.4 + 0.6 * strength)) * (1 + 0.6 * weak); // s
    cr.t += dt / cycle;
    cr.fat += dt * (0.05 + 0.12 * weak);
  }

  const u = cr.t % 1;
  const push = u < DRAW_IN ? 0 : Math.sin((Math.PI * (u - DRAW_IN)) / (1 - DRAW_IN));
  local.set(POSES.scoot);
  for (let i = 0; i < 2; i++) {
    if (loco.crawlLeg[i] >= WEAK_LEG) pedal(i, u, cr.restB);
    loco.palm[i].set(0, -1, 0);
  }
  rotX(local, UPPER, SCOOT_HIP.y, SCOOT_HIP.z, 0.08 * push * (1 - cr.restB));

  // It faces along its body, toward the feet.
  const wanted = loco.lookActive ? clamp(wrapPi(bearing(loco) - Math.PI), -0.9, 0.9) : 0;
  loco.headYaw += (wanted - loco.headYaw) * approach(4, dt);
  turnHead(local, loco.headYaw);
  toWorld(local, loco.root, loco._yaw, loco.out);

  if (!moves) return;
  const speed = 1.1 * push * strength * (1 - 0.4 * weak);
  loco.root.addScaledVector(loco._f, loco.crawlSpeed * speed * dt);
}

const DRAW_IN = 0.4; // of the cycle; the rest pushes

/** Both feet draw in together, then push. u: of the cycle; `still`: 0..1, how far they have come to rest. */
function pedal(i: number, u: number, still: number): void {
  const e = smooth(u / DRAW_IN);
  const drawn = e - smooth((u - DRAW_IN) / (1 - DRAW_IN)); // 0 stretched .. 1 drawn in
  const lift = 0.04 * Math.sin(Math.PI * e) * (1 - still);
  const offset = (-0.8 + 0.42 * drawn) * (1 - still) - 0.55 * still; // m, from the hips toward the head
  const side = SIDES[i];
  const out = -side; // on the back, the left side lies at -X
  const x = local[3 * (P.HIP_L + i)] + 0.03 * out;
  placeLeg(local, side, x, 0.085 + lift, SCOOT_HIP.z + offset, pole.set(0.2 * out, 1, 0));
  const o = 3 * (P.ANK_L + i);
  put(local, sided(P.HEEL_L, side), local[o], local[o + 1] - 0.05, local[o + 2] + 0.055);
  put(local, sided(P.TOE_L, side), local[o] + 0.01 * out, local[o + 1] - 0.055, local[o + 2] - 0.175);
}
