// sequences.ts: plays timed key poses as one motion: a smooth curve through all keys, on which head and chest run a
// little ahead of the common clock and hands and feet behind it.

import { Vector3 } from 'three';
import { approach, clamp, smoothstep, wrapPi } from '../../core/maths';
import { P, RADIUS, REST } from '../skeleton/particles';
import { ik, LIMB_LEN } from './limb-ik';
import type { Locomotion, Points, SeqKind, SeqNext } from './locomotion';
import { MAIN, SIDES, sided, toWorld, turnHead } from './pose-builder';
import { load, save } from './turn';

/** s by which each particle runs ahead of the clock. */
const SEQ_LEAD = new Float32Array(MAIN);
SEQ_LEAD[P.SPINE] = 0.02;
SEQ_LEAD[P.CHEST] = 0.04;
SEQ_LEAD[P.NECK] = 0.06;
SEQ_LEAD[P.HEAD] = SEQ_LEAD[P.FACE] = 0.08;
for (const side of SIDES) {
  SEQ_LEAD[sided(P.SHO_L, side)] = 0.04;
  for (const i of [P.ELB_L, P.KNEE_L]) SEQ_LEAD[sided(i, side)] = -0.02;
  SEQ_LEAD[sided(P.ANK_L, side)] = -0.04;
  for (const i of [P.WRI_L, P.HEEL_L, P.TOE_L]) SEQ_LEAD[sided(i, side)] = -0.05;
  SEQ_LEAD[sided(P.HAND_L, side)] = -0.06;
}

const TENSION = 0.85; // of the curve; 1 swings widest around the keys
const DIP = 0.08; // m, that a startled body sinks
const DIP_TIME = 0.3; // s
const TURN = 1.1; // rad, farthest that the head turns back

/** From the pose x, which the body has. */
export function seqBegin(loco: Locomotion, kind: SeqKind, x: Points, next: SeqNext): void {
  loco.mode = 'seq';
  loco.seqKind = kind;
  loco.seqNext = next;
  loco.seqLaunch = 0;
  loco.seqHeading = null;
  loco.seqDip = 0;
  loco.seqLead = 1;
  loco.seqRound = 0.06;
  loco._seqLook = 0;
  loco.seqT = 0;
  loco.seqK = 1;
  loco.seqN = 1;
  loco.seqPose[0].set(x);
  loco.seqTime[0] = 0;
  loco.seqName[0] = 'from';
  loco._blendT = 1;
}

/** Keys beyond the last buffer are dropped. */
export function seqAdd(loco: Locomotion, name: string, pose: Points | 'stand', dur: number): void {
  const { seqPose, seqTime, seqName, seqN: n } = loco;
  if (n === seqPose.length) return;
  toWorld(pose === 'stand' ? REST : pose, loco.root, loco._yaw, seqPose[n]);
  seqTime[n] = seqTime[n - 1] + dur;
  seqName[n] = name;
  loco.seqN++;
}

/** One frame. */
export function seq(loco: Locomotion, dt: number): void {
  loco.seqT += dt;
  loco.seqK = segment(loco, loco.seqT);
  followCurve(loco);
  joinLegs(loco.out);
  if (loco.seqKind === 'getup') lookBack(loco, dt);
  if (loco.seqDip > 0) dip(loco, dt);
  stayAboveFloor(loco);
  pressHands(loco);
}

/** Index of the key that the time t leads to. */
function segment({ seqTime, seqN }: Locomotion, t: number): number {
  let k = 1;
  while (k < seqN - 1 && t > seqTime[k]) k++;
  return k;
}

/** See Locomotion._seqAt. */
export function seqAt(loco: Locomotion, t: number, i: number, dst: Float32Array, o: number): void {
  when[0] = t;
  sample(loco, i, dst, o);
}

/** s, of the next sample. Handed over as an argument it would be boxed 72 times a frame. */
const when = new Float64Array(1);

/** A cubic Hermite curve through the keys, at rest at both ends. */
function sample(loco: Locomotion, i: number, dst: Float32Array, o: number): void {
  const { seqPose, seqTime, seqN } = loco;
  const at = Math.max(0, Math.min(when[0], seqTime[seqN - 1]));
  const k = segment(loco, at);
  const t0 = seqTime[k - 1];
  const t1 = seqTime[k];
  const h = Math.max(0.001, t1 - t0);
  const u = clamp((at - t0) / h, 0, 1);
  const u2 = u * u;
  const u3 = u2 * u;
  const h01 = 3 * u2 - 2 * u3;
  // Slopes at both keys, as shares of the way between their neighbours.
  const in0 = k > 1 ? ((u3 - 2 * u2 + u) * TENSION * h) / (t1 - seqTime[k - 2]) : 0;
  const in1 = k < seqN - 1 ? ((u3 - u2) * TENSION * h) / (seqTime[k + 1] - t0) : 0;
  const p0 = seqPose[k - 1];
  const p1 = seqPose[k];
  const before = k > 1 ? seqPose[k - 2] : p0;
  const after = k < seqN - 1 ? seqPose[k + 1] : p1;
  for (let n = 0, c = 3 * i; n < 3; n++, c++) {
    dst[o + n] = (1 - h01) * p0[c] + h01 * p1[c] + in0 * (p1[c] - before[c]) + in1 * (after[c] - p0[c]);
  }
}

const samples = new Float32Array(9);

/** Leads and smoothing fade in and out, so that the motion starts at the body's pose and ends on the last key. */
function followCurve(loco: Locomotion): void {
  const { out, seqT: t } = loco;
  const end = loco.seqTime[loco.seqN - 1];
  const fade = Math.min(1, t / 0.2, Math.max(0, end - t) / 0.25);
  const lead = loco.seqLead * fade;
  const round = loco.seqRound * fade;
  for (let i = 0; i < MAIN; i++) {
    const ti = t + SEQ_LEAD[i] * lead;
    for (let n = 0; n < 3; n++) {
      when[0] = ti + (n - 1) * round;
      sample(loco, i, samples, 3 * n);
    }
    for (let c = 0; c < 3; c++) {
      out[3 * i + c] = 0.25 * samples[c] + 0.5 * samples[3 + c] + 0.25 * samples[6 + c];
    }
  }
}

const BENT = 0.02; // m, of a knee before the line from hip to ankle, as in a standing leg
const hip = new Vector3();
const knee = new Vector3();
const ankle = new Vector3();
const left = new Vector3();
const front = new Vector3();
const joined = new Vector3();

/**
 * On its own way between two keys a knee may pass behind the straight leg, or so far from the ankle that the shin
 * presses the foot into the floor: bent legs are put together again, straight ones stay a little bent.
 */
function joinLegs(out: Float32Array): void {
  load(left, out, P.HIP_L);
  load(hip, out, P.HIP_R);
  left.sub(hip);
  for (let i = 0; i < 2; i++) {
    load(hip, out, P.HIP_L + i);
    load(knee, out, P.KNEE_L + i);
    load(ankle, out, P.ANK_L + i);
    front.subVectors(ankle, hip).cross(left).normalize();
    const bend = joined.subVectors(knee, hip).dot(front); // m
    if (bend < BENT) knee.addScaledVector(front, BENT - bend);
    else {
      ik(hip, ankle, LIMB_LEN.thigh, LIMB_LEN.shin, joined, joined, ankle);
      knee.lerp(joined, smoothstep(0.05, 0.15, bend));
    }
    save(knee, out, P.KNEE_L + i);
  }
}

/** Who gets up looks at the ground first, and at the threat once nearly upright. */
function lookBack(loco: Locomotion, dt: number): void {
  const { out, look } = loco;
  const neck = 3 * P.NECK;
  const upright = clamp((out[neck + 1] - out[3 * P.PELVIS + 1] - 0.25) / 0.3, 0, 1);
  let wanted = 0;
  if (loco.lookActive && upright > 0) {
    const leftX = out[3 * P.SHO_L] - out[3 * P.SHO_R];
    const leftZ = out[3 * P.SHO_L + 2] - out[3 * P.SHO_R + 2];
    const facing = Math.atan2(-leftZ, leftX);
    const toward = Math.atan2(look.x - out[neck], look.z - out[neck + 2]);
    wanted = clamp(wrapPi(toward - facing), -TURN, TURN) * upright;
  }
  loco._seqLook += (wanted - loco._seqLook) * approach(6, dt);
  if (Math.abs(loco._seqLook) > 0.001) turnHead(out, loco._seqLook);
}

/** The upper body sinks for a moment; the feet stay. */
function dip(loco: Locomotion, dt: number): void {
  const { out, root } = loco;
  loco.seqDip = Math.max(0, loco.seqDip - dt / DIP_TIME);
  const depth = DIP * Math.sin(Math.PI * (1 - loco.seqDip));
  for (let o = 1; o < 3 * MAIN; o += 3) out[o] -= depth * clamp((out[o] - root.y - 0.15) / 1.1, 0, 1);
}

function stayAboveFloor({ out, root }: Locomotion): void {
  for (let i = 0; i < MAIN; i++) out[3 * i + 1] = Math.max(out[3 * i + 1], root.y + 0.6 * RADIUS[i]);
}

/** Palms face the ground that hands press on. */
function pressHands({ out, root, palm }: Locomotion): void {
  for (let i = 0; i < 2; i++) palm[i].set(0, out[3 * (P.WRI_L + i) + 1] < root.y + 0.12 ? -1 : 0, 0);
}
