// gamepad.ts: the sticks that fly a drone: those under the thumbs on the glass, or a gamepad's, which goes first.

import { clamp } from '../../core/maths';

/** Two sticks on the glass, each -1..1. */
export interface TouchPad {
  yaw: number; // to the right
  thr: number; // up
  side: number; // to the right
  fwd: number;
}

/** Sticks -1..1, to the right and pulled back; triggers 0..1. */
export interface Pad {
  lx: number;
  ly: number;
  rx: number;
  ry: number;
  lt: number;
  rt: number;
  a: boolean; // has just gone down
  ah: boolean; // is held
  b: boolean;
  x: boolean;
}

/** What the last frame has seen held: a press counts once. */
export interface PadBefore {
  a: boolean;
  x: boolean;
}

// The standard layout of gamepads
const AXES = { lx: 0, ly: 1, rx: 2, ry: 3 } as const;
const BUTTONS = { a: 0, b: 1, x: 2, lt: 6, rt: 7 } as const;
const DEAD = 0.1; // of a stick's way

const pad: Pad = { lx: 0, ly: 0, rx: 0, ry: 0, lt: 0, rt: 0, a: false, ah: false, b: false, x: false };

/** While nobody has the remote control, no gamepad is asked. What is held by then counts as pressed already. */
export function restPad(before: PadBefore): void {
  before.a = before.x = true;
}

/** Each frame, also while nothing flies, or a button held since then would count as pressed. The record is shared. */
export function readPad(touch: TouchPad | null, before: PadBefore): Readonly<Pad> {
  pad.rx = touch?.yaw ?? 0;
  pad.rt = Math.max(0, touch?.thr ?? 0);
  pad.lt = Math.max(0, -(touch?.thr ?? 0));
  pad.lx = touch?.side ?? 0;
  pad.ly = -(touch?.fwd ?? 0);
  pad.ry = 0;
  const device = connected();
  if (device) readSticks(device);
  const a = isDown(device, BUTTONS.a);
  const x = isDown(device, BUTTONS.x);
  pad.a = a && !before.a;
  pad.x = x && !before.x;
  pad.ah = a;
  pad.b = isDown(device, BUTTONS.b);
  before.a = a;
  before.x = x;
  return pad;
}

/** A page that may not ask is told so by an error. */
function connected(): Gamepad | null {
  try {
    for (const device of navigator.getGamepads?.() ?? []) if (device?.connected) return device;
  } catch {
    // Refused: as if there were none.
  }
  return null;
}

function readSticks(device: Gamepad): void {
  pad.lx = axis(device, AXES.lx);
  pad.ly = axis(device, AXES.ly);
  pad.rx = axis(device, AXES.rx);
  pad.ry = axis(device, AXES.ry);
  pad.lt = clamp(finite(device.buttons[BUTTONS.lt]?.value), 0, 1);
  pad.rt = clamp(finite(device.buttons[BUTTONS.rt]?.value), 0, 1);
}

/** A stick at rest never stands quite in the middle; pushed all the way it still gives 1. */
function axis({ axes }: Gamepad, i: number): number {
  const v = clamp(finite(axes[i]), -1, 1);
  return Math.abs(v) < DEAD ? 0 : (v - Math.sign(v) * DEAD) / (1 - DEAD);
}

const isDown = (device: Gamepad | null, i: number): boolean => device?.buttons[i]?.pressed ?? false;

/** Old and odd devices lack axes and buttons, or report nothing for them. */
const finite = (v: number | undefined): number => (v !== undefined && Number.isFinite(v) ? v : 0);
