// in-vehicle.ts: a seated pose in a vehicle: it leans with it, and who is too tall for its roof slides down.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { SeatHold } from '../../world/course';
import { P, RADIUS } from '../skeleton/particles';
import { MAIN, type Pose, rotX, SIT_UPPER, shift, TORSO_ALL, tipHead } from './pose-builder';

const HIPS = 0.09; // m over the seat's top, while nobody's weight is on it
const CUSHION = 0.03; // m that it gives way
const SKULL = 0.02; // m and hair, past the head's sphere
const MOST_BACK = 0.75; // rad
const STAYS = 0.65; // share of the lean by which the pelvis goes forward, so that the back stays at the seat's
const BOWS = 0.5; // x the lean: the head stays upright

/** Works on a pose in the body's own axes. */
export function duckUnderRoof(pose: Pose, hold: SeatHold): void {
  shift(pose, SEATED, 0, -CUSHION, 0);
  const y = pose[3 * P.PELVIS + 1];
  const z = pose[3 * P.PELVIS + 2];
  const up = pose[3 * P.HEAD + 1] - y;
  const behind = z - pose[3 * P.HEAD + 2];
  const top = pose[3 * P.HIP_L + 1] + CUSHION - HIPS + hold.roof - SKULL; // of the head, over the root
  const room = (top - y) / hold.size - RADIUS[P.HEAD];
  hold.back = hold.slide = 0;
  if (room >= up) return;
  const long = Math.sqrt(up * up + behind * behind);
  const leans = Math.atan2(behind, up);
  hold.back = Math.min(MOST_BACK, Math.acos(clamp(room / long, 0, 1)) - leans);
  hold.slide = STAYS * (Math.sin(leans + hold.back) * long - behind);
  rotX(pose, SIT_UPPER, y, z, hold.back);
  shift(pose, TORSO_ALL, 0, 0, hold.slide);
  tipHead(pose, -BOWS * hold.back);
}

const SEATED = [...new Set([...TORSO_ALL, ...SIT_UPPER])];

const arm = new Vector3();

/** Turns a pose in the world about its root as the vehicle leans. */
export function leanAlong(out: Float32Array, root: Vector3, { lean }: SeatHold): void {
  if (lean.w > 0.999999) return;
  for (let o = 0; o < 3 * MAIN; o += 3) {
    arm.fromArray(out, o).sub(root).applyQuaternion(lean).add(root).toArray(out, o);
  }
}
