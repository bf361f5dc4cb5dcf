// stall.ts: the aircraft falls like a leaf, from one wing to the other, until somebody pushes the stick for long enough.

import { MathUtils } from 'three';
import { clamp } from '../../core/maths';
import type { Airbus } from '../airliner';
import type { Moment } from './moment';

const { degToRad } = MathUtils;
const SWING = 6.5; // s from one wing to the other and back
const PUSH = -0.4; // of the stick's way, that helps
const RECOVERY = { push: 2.5, speed: 95, alpha: 0.3 }; // s, m/s, rad

export function enterStall(a: Airbus): void {
  a.stall = true;
  a.leafT = 0;
  a.leafDir = a.phi > 0 ? 1 : -1;
  a.apOff();
  a.turb.burst = Math.max(a.turb.burst, 0.3);
}

export function fallAsLeaf(a: Airbus, now: Moment, dt: number): void {
  a.leafT += dt;
  const phase = (a.leafT * 2 * Math.PI) / SWING;
  const pushed = now.back < PUSH;
  const bank = a.leafDir * Math.sin(phase) * degToRad(40 + 15 * Math.sin(0.37 * phase));
  now.roll = clamp(1.4 * (bank - a.phi), -0.5, 0.5) + 0.3 * now.right;
  now.load = now.most * (0.62 + 0.25 * Math.sin(2.1 * phase)) - 0.3 * now.back;
  a.gam += (-0.62 + 0.18 * Math.sin(1.3 * phase) - a.gam) * Math.min(1, 0.5 * dt);
  a.V += (88 + 10 * Math.sin(phase) + (pushed ? 30 : 0) - a.V) * Math.min(1, 0.25 * dt);
  recover(a, pushed, dt);
}

function recover(a: Airbus, pushed: boolean, dt: number): void {
  a.leafRec = pushed && a.alpha < RECOVERY.alpha ? a.leafRec + dt : 0;
  if (a.leafRec <= RECOVERY.push || a.V <= RECOVERY.speed) return;
  a.stall = false;
  a.leafRec = 0;
}
