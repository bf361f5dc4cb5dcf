// controls.ts: the side sticks, the thrust levers and the buttons, and how the autopilot is switched.

import { Vector3 } from 'three';
import type { HandleRecord } from '../../world/maps/airliner/model/records';
import type { Airbus } from '../airliner';
import type { SideStick } from '../records';

const STEP = 30; // m, in which the height to hold is chosen
const LOWEST = 1500; // m
const SAFE = 3000; // m, with air to breathe: where an emergency descent ends

export function buildCockpit(a: Airbus): void {
  const { sticks, levers, buttons } = a.spec;
  const top = ({ x, y, z, v0 }: HandleRecord) => new Vector3(x, y, z).add(v0);
  const released = { ix: 0, iy: 0, vx: 0, vy: 0, held: false, pilot: false };
  a.sticks = sticks.map((s) => ({ ...s, ...released, top: top(s) }));
  a.levers = levers.map((L) => ({ ...L, top: top(L) }));
  a.buttons = buttons.map((b) => ({ ...b }));
}

/** It goes on as the aircraft flies now. False when it is on already, or after the crash. */
export function apOn(a: Airbus): boolean {
  if (a.ap || a.crashT >= 0) return false;
  a.ap = a.athr = a.levRet = true;
  a.apT = a.apBad = 0;
  a.altT = a.mode === 'emer' ? SAFE : Math.max(LOWEST, Math.round(a.alt / STEP) * STEP);
  a.hdgT = a.psi;
  for (const stick of a.sticks) if (stick.pilot || !stick.held) centre(stick);
  a.game.audio.click(0.3);
  return true;
}

function centre(stick: SideStick): void {
  Object.assign(stick, { ix: 0, iy: 0, vx: 0, vy: 0, held: false, pilot: false });
}

export function apOff(a: Airbus, involuntary: boolean): void {
  if (!a.ap) return;
  a.ap = a.levRet = false;
  a.snd.cavalry(a.ckPos, involuntary ? 2 : 1);
  a.cavT = involuntary ? 6 : 1.6;
}
