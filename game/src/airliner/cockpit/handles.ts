// handles.ts: side sticks spring back when nobody holds them; they and the thrust levers stand as they are set.

import { Euler, Quaternion } from 'three';
import { clamp } from '../../core/maths';
import type { Airbus } from '../airliner';
import type { SideStick, ThrustLever } from '../records';
import { CL_DETENT } from '../state';

const TILT = 0.3; // rad, of a stick that is pushed all the way
const STIFF = 120; // 1/s2, of its spring
const DAMP = 14; // 1/s
const STEP = 1 / 60; // s: in longer steps the spring would swing up

const turn = new Quaternion();
const angles = new Euler();

/** Once a frame of dt s. */
export function handles({ sticks, levers }: Airbus, dt: number): void {
  for (const stick of sticks) {
    if (!stick.held) for (let r = dt; r > 1e-6; r -= STEP) springBack(stick, Math.min(STEP, r));
    angles.set(TILT * stick.ix, 0, TILT * stick.iy);
    pose(stick);
  }
  for (const lever of levers) {
    angles.set(0, 0, CL_DETENT - lever.ang);
    pose(lever);
  }
}

function springBack(stick: SideStick, dt: number): void {
  stick.vx -= (STIFF * stick.ix + DAMP * stick.vx) * dt;
  stick.vy -= (STIFF * stick.iy + DAMP * stick.vy) * dt;
  stick.ix = clamp(stick.ix + stick.vx * dt, -1, 1);
  stick.iy = clamp(stick.iy + stick.vy * dt, -1, 1);
}

/** Turned by `angles` from where it rests in the model. */
function pose({ g, rest, v0, top, x, y, z }: SideStick | ThrustLever): void {
  turn.setFromEuler(angles);
  g.quaternion.copy(rest).premultiply(turn);
  top.copy(v0).applyQuaternion(turn);
  top.x += x;
  top.y += y;
  top.z += z;
}
