// frame-state.ts: what the parts of one frame tell each other, and what they keep for the next.

import { FRACTION } from '../core/maths';
import { createPress } from './press';

export class FrameState {
  // Clocks
  dt = FRACTION; // s of real time: hands, cameras, interface
  simDt = FRACTION; // s of world time: bodies, physics, blood, fire
  undrawn = FRACTION; // s of real time since the last picture: steps may go without one

  // Who has control, in the order in which it is decided
  menuOn = false; // the main menu shows
  running = false; // play goes on: keys and mouse are the game's
  down = false; // the player is downed
  chipView = false; // sees through a controller chip
  flying = false; // another camera than the player's own is in charge
  craning = false; // sits in the crane's cab
  wheelOpen = false;
  driving = false;
  drivable = false;
  fpDrive = false; // drives and looks out of the car
  spawning = false; // the spawn tool is open
  droneEat = false; // the drone took the input
  free = false; // the player's hands are free for a tool
  carModding = false;
  modding = false; // a modification menu is open
  aimT = FRACTION; // m from the eye to who is aimed at
  glOn = false; // the launcher under the barrel fires instead of the rifle
  following = false; // the frame began with the sniper's bullet camera

  // Kept from frame to frame
  acc = FRACTION; // s of world time that no substep has used yet
  trainT: number | null = null; // s since the last train
  engineOn = false;
  hornHold = FRACTION; // s
  honkT = FRACTION; // s
  xHold = -1; // s that the x-ray key has been down, -1 when not timing
  uiHidden = false;
  bodycamSecond = -1; // shown by the body camera's clock
  readonly iKey = createPress(); // light and laser
  readonly accKey = createPress(); // the same by a touch button
  readonly kKey = createPress(); // the launcher under the barrel
}
