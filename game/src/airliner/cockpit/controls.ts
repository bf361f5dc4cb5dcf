// controls.ts: the side sticks, the thrust levers and the buttons, and how the autopilot is switched.

import { Vector3 } from 'three';
import type { Airbus } from '../airliner';

export function buildCockpit(a: Airbus): void {
  const { sticks, levers, buttons } = a.spec;
  const head = ({ x, y, z, v0 }: (typeof sticks)[number]) => new Vector3(x, y, z).add(v0);
  a.sticks = sticks.map((s) => ({
    ...s,
    ix: 0,
    iy: 0,
    vx: 0,
    vy: 0,
    held: false,
    pilot: false,
    top: head(s),
  }));
  a.levers = levers.map((L) => ({ ...L, top: head(L) }));
  a.buttons = buttons.map((b) => ({ ...b }));
}

export function apOn(_a: Airbus): boolean {
  return false;
}

export function apOff(_a: Airbus, _involuntary: boolean): void {}
