// pilots.ts: what the two do who fly: they take care of a stall, of a fire and of thin air, and switch the autopilot on
// again.

import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { clamp } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Airbus } from '../airliner';
import type { Engine, PushButton, SideStick } from '../records';

const THIN = { breathes: 4000, alarms: 3500 }; // m, of the cabin's air
const SAFE = 3000; // m
const LEVEL_OFF = 3200; // m
const IDLE = -0.1; // rad, of a thrust lever
const BOTTLES = [10, 40]; // s after the fire's drill has begun
const PUSH = -0.7; // of the stick's way, out of a stall
const PRESSES_AGAIN = 10; // s

/** Once a frame of dt s of world time. */
export function pilots(a: Airbus, dt: number): void {
  const flies = whoFlies(a);
  descend(a, flies);
  for (const e of a.eng) fightFire(a, e, flies);
  a._pilotFly(flies, dt);
}

function whoFlies(a: Airbus): Human | null {
  for (const c of a.game.creatures) if (isPerson(c) && c.pilot && isAble(a, c)) return c;
  return null;
}

function isAble(a: Airbus, h: Human): boolean {
  if (h.phys.dead || h.phys.conscious <= 0.6) return false;
  if (!h._abMask && a.cab.alt >= THIN.breathes) return false;
  return seatOf(a, h) !== undefined || a._atPost(h);
}

const seatOf = ({ pilotSeats }: Airbus, { state, brain }: Human) =>
  state === 'sitchair' ? pilotSeats.find((seat) => seat === brain.seat) : undefined;

// ---- thin air

function descend(a: Airbus, flies: Human | null): void {
  const { pilotT, cab, mode, alt } = a;
  if (mode === 'emer') {
    if (a.ap && alt <= LEVEL_OFF) Object.assign(a, { mode: 'crz', altT: SAFE });
    return;
  }
  if (!flies || cab.alt <= THIN.alarms || alt <= THIN.alarms) return;
  if (pilotT.descend < 0) pilotT.descend = a.time + uniform(8, 12);
  if (a.time < pilotT.descend) return;
  Object.assign(a, { mode: 'emer', altT: SAFE });
  if (!a.ap) a.apOn();
}

// ---- fire

function fightFire(a: Airbus, e: Engine, flies: Human | null): void {
  const { fire } = a.pilotT;
  if (!flies || e.fire <= 0) {
    fire[e.i] = -1;
    return;
  }
  if (fire[e.i] < 0) fire[e.i] = a.time + uniform(6, 9);
  const since = a.time - fire[e.i];
  if (since < 0) return;
  if (!e.pushed) {
    if (a.levers[e.i]) a.levers[e.i].ang = IDLE;
    pressAs(a, ({ kind, eng }) => kind === 'fire' && eng === e.i);
  }
  BOTTLES.forEach((wait, bottle) => {
    if (since < wait || !e.bottles[bottle]) return;
    pressAs(a, ({ kind, eng, n }) => kind === 'agent' && eng === e.i && n === bottle);
  });
}

function pressAs(a: Airbus, which: (b: PushButton) => boolean): void {
  const button = a.buttons.find(which);
  if (button) a.press(button, 'pilot');
}

// ---- flying

/** `h`: who flies, if anybody can. */
export function pilotFly(a: Airbus, h: Human | null, _dt: number): void {
  const stick = h && a.crashT < 0 ? stickOf(a, h) : undefined;
  for (const each of a.sticks) if (each.pilot && !(a.stall && each === stick)) letGo(each);
  if (a.stall && stick && (stick.pilot || !stick.held)) pushOut(a, stick);
  if (!h || a.crashT >= 0 || a.stall || a.ap) a.pilotAp = -1;
  else if (a.pilotAp < 0) a.pilotAp = a.time + uniform(3, 6);
  else if (a.time >= a.pilotAp) {
    pressAs(a, ({ kind }) => kind === 'ap');
    a.pilotAp = a.time + PRESSES_AGAIN;
  }
}

function stickOf(a: Airbus, h: Human): SideStick | undefined {
  const { sticks } = a;
  return sticks[seatOf(a, h)?.pilot ?? (h.pilot ?? 1) - 1] ?? sticks[0];
}

function letGo(stick: SideStick): void {
  stick.held = stick.pilot = false;
}

/** The nose down, the wings level. */
function pushOut({ phi }: Airbus, stick: SideStick): void {
  const roll = clamp(-1.2 * phi, -0.6, 0.6);
  Object.assign(stick, { held: true, pilot: true, ix: roll, iy: PUSH, vx: 0, vy: 0 });
}
