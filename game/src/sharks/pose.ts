// pose.ts: a shark's body follows what it does: its tail beats, it bends into turns, opens its mouth and shakes its head.

import { LEN, MOUTH } from './profile';
import type { Shark } from './shark';

const GAPE = 0.62; // rad
const SHAKE = 17; // rad/s
const ROLL = 0.63; // rad, by which it rolls as it shakes
/**
 * And turns. It turns about its middle: by more than this the jaws, 1.7 m ahead of it, would leave behind what they hold.
 */
const TURN = 0.15;
const LIFT = 0.25; // rad, as it swallows
const LIFT_TIME = 0.6; // s

/** -1..1, to and fro. */
const shake = ({ modeT }: Shark): number => Math.sin(SHAKE * modeT);

/** 1 while it swings toward its +X side, else -1. */
export const swing = ({ modeT }: Shark): 1 | -1 => (Math.cos(SHAKE * modeT) >= 0 ? 1 : -1);

export function animate(s: Shark, dt: number): void {
  const { U, v, thrash, yawRate, jawT } = s;
  s.phase += dt * (2.4 + 1.6 * v + 10 * thrash);
  U.uPhase.value = s.phase;
  U.uAmp.value = 0.06 + 0.02 * v + 0.1 * thrash;
  U.uCurve.value += (-0.22 * yawRate - U.uCurve.value) * Math.min(1, 5 * dt);
  s.jaw += (GAPE * jawT - s.jaw) * Math.min(1, (jawT > s.jaw ? 10 : 5) * dt);
  U.uJaw.value = s.jaw;
}

/** Puts the mesh there, and notes where its mouth and its axis are. */
export function pose(s: Shark): void {
  const { mesh, p, yaw, pitch, thrash, mode, modeT, mouth, ax0, ax1 } = s;
  const k = thrash * shake(s);
  const lift = mode === 'gulp' ? LIFT * Math.sin(Math.PI * Math.min(1, modeT / LIFT_TIME)) : 0;
  mesh.position.copy(p);
  mesh.rotation.set(-(pitch + lift), yaw + TURN * k, ROLL * k, 'YXZ');
  mesh.updateMatrixWorld();
  mouth.copy(MOUTH).applyMatrix4(mesh.matrixWorld);
  ax0.set(0, 0, -LEN / 2).applyMatrix4(mesh.matrixWorld);
  ax1.set(0, 0, LEN / 2 - 0.1).applyMatrix4(mesh.matrixWorld);
}
