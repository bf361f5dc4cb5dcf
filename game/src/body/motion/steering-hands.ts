// steering-hands.ts: the hands of who drives hold the steering wheel, and turn with it as far as they can without letting go.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { SeatHold } from '../../world/course';
import { P } from '../skeleton/particles';
import { layArm, type Pose, SIDES } from './pose-builder';

const TURNS = 0.7; // rad
const PALM = 0.08; // m from the wrist to the rim
const CUSHION_TO_HIPS = 0.06; // m, see in-vehicle.ts

const wrist = new Vector3();
const fingers = new Vector3();
const elbow = new Vector3();

/** Works on a pose in the body's own axes; `k`: 0 the arms are needed elsewhere .. 1. */
export function holdWheel(pose: Pose, { wheel, size, slide }: SeatHold, k: number): void {
  if (!wheel || wheel.k * k < 0.001) return;
  const y = pose[3 * P.PELVIS + 1];
  const z = pose[3 * P.PELVIS + 2];
  const seat = pose[3 * P.HIP_L + 1] - CUSHION_TO_HIPS;
  const turn = clamp(wheel.turn, -TURNS, TURNS);
  for (const s of SIDES) {
    const rise = -s * wheel.r * Math.sin(turn);
    const up = seat + wheel.y + rise * Math.cos(wheel.tilt);
    const ahead = z - slide + PELVIS_BEHIND + wheel.z + rise * Math.sin(wheel.tilt);
    // Poses are scaled about the pelvis
    wrist.set((s * wheel.r * Math.cos(turn)) / size, y + (up - y) / size, z + (ahead - z) / size);
    wrist.y -= 0.3 * PALM;
    wrist.z -= PALM;
    fingers.set(-0.35 * s, 0.5, 1);
    elbow.set(0.5 * s, -1, -0.1);
    layArm(pose, s, wrist, elbow, fingers, wheel.k * k);
  }
}

const PELVIS_BEHIND = 0.05; // m that the pelvis is behind the seat's middle
