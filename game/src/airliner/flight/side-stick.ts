// side-stick.ts: the player flies: keys or a thumb move the stick, and what the aircraft makes of it.

import { MathUtils } from 'three';
import { clamp } from '../../core/maths';
import { keysReachPlayer } from '../../player/seats';
import type { Airbus } from '../airliner';
import type { SideStick } from '../records';
import { indicated, VMO } from './aircraft';
import type { Moment } from './moment';

const { degToRad } = MathUtils;
const KEY = 0.7; // of the stick's way
const DEAD = 0.15; // of a thumb's
const ROLL = degToRad(15); // 1/s
const LEVELS = { bank: degToRad(33), rate: degToRad(5) }; // a stick that is let go returns to that bank
const BANK = degToRad(67);
const [UP, DOWN] = [degToRad(30), degToRad(-15)]; // of the nose

// ---- the player's hand

/** Once a frame of dt s, also in a pause. */
export function playerFly(a: Airbus, dt: number): void {
  const stick = stickOf(a);
  if (a._flown !== stick) letGo(a);
  if (!stick) return;
  const [right, back] = wish(a);
  if (!right && !back) {
    letGo(a);
    return;
  }
  a._flown = stick;
  Object.assign(stick, { held: true, pilot: false, vx: 0, vy: 0 });
  const k = Math.min(1, 4 * dt);
  stick.ix += (right - stick.ix) * k;
  stick.iy += (back - stick.iy) * k;
}

/** Of the seat in which the player sits. */
function stickOf({ game, pilotSeats, sticks, fall, blackT }: Airbus): SideStick | null {
  const seat = pilotSeats.find((each) => each === game.sitdown?.seat);
  return seat && !fall && blackT < 0 ? sticks[seat.pilot] : null;
}

function letGo(a: Airbus): void {
  if (a._flown && !a._flown.pilot) a._flown.held = false;
  a._flown = null;
}

/** Where the player wants the stick. */
function wish({ game }: Airbus): [right: number, back: number] {
  if (!keysReachPlayer(game)) return [0, 0];
  const { input, touch } = game;
  if (touch && touch.stick.id >= 0) {
    const { x, y } = touch.stick;
    return [past(input.mirror ? -x : x), past(y)];
  }
  const key = (code: string) => (input.down(code) ? KEY : 0);
  return [key('KeyD') - key('KeyA'), key('KeyS') - key('KeyW')];
}

/** Beyond the dead middle, -1..1. */
function past(v: number): number {
  return Math.abs(v) < DEAD ? 0 : clamp((v - Math.sign(v) * DEAD) / (1 - DEAD), -1, 1);
}

// ---- what the aircraft makes of it

/** The computers keep bank, pitch and speed in bounds, for as long as an engine gives them power. */
export function bySideStick(a: Airbus, now: Moment): void {
  now.load = Math.cos(a.gam) / Math.max(0.3, Math.cos(a.phi)) + 1.5 * now.back;
  now.roll = ROLL * now.right;
  if (a.law === 'normal') {
    boundBank(a, now);
    boundPitch(a, now);
    if (indicated(a.V, now.air) > 1.06 * VMO) now.load = Math.max(now.load, 1.25);
  }
  now.load = clamp(now.load, -1, 2.5);
}

function boundBank({ phi }: Airbus, now: Moment): void {
  const bank = Math.abs(phi);
  if (Math.abs(now.right) < 0.05 && bank > LEVELS.bank) now.roll = -Math.sign(phi) * LEVELS.rate;
  if (bank > BANK && now.roll * phi > 0) now.roll = 0;
}

function boundPitch({ theta }: Airbus, now: Moment): void {
  if (theta > UP && now.load > 1) now.load = 1 - 3 * (theta - UP);
  if (theta < DOWN && now.load < 1) now.load = 1 + 3 * (DOWN - theta);
}
