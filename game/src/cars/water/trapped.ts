// trapped.ts: people in a flooding car get themselves out: by an open door or a broken window, or by their own door once
// they can push it open against the water.

import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { WindowFrame } from '../shell/frames';
import { winBroken } from './openings';
import { npcPush } from './pressure';
import type { WaterEscape, WaterExit } from './records';
import { waterOut } from './way-out';

const AWAKE = 0.45; // of consciousness
const PATIENT = 6; // pushes, after which it also tries what is across the car
const PUSHES = 0.7; // s
const TIRES = 0.05; // of its stamina, by a push in vain
const PASSES = 0.35; // share of a window that must be open
const AJAR = 0.5; // rad

/** One substep of everybody in the cabin who is awake. */
export function waterRiders(car: Car, h: number): void {
  if (!car.spec.car) return;
  const { riders, aboard } = car;
  // Backwards: who gets out leaves the list
  for (let k = riders.length - 1; k >= 0; k--) struggle(car, riders[k].c, riders[k].sl.x, riders[k].sl.z, h);
  for (let k = aboard.length - 1; k >= 0; k--) {
    const c = aboard[k];
    const { x, y, z } = c.pelvis;
    const e = car.inv.elements;
    const lx = e[0] * x + e[4] * y + e[8] * z + e[12];
    struggle(car, c, lx, e[2] * x + e[6] * y + e[10] * z + e[14], h);
  }
}

/** (x, z): where it is in the car's frame. */
function struggle(car: Car, c: Human, x: number, z: number, h: number): void {
  if (!c.alive || c.phys.conscious < AWAKE || c.state === 'unconscious') return;
  c._esc ??= { t: 0, belt: uniform(0.8, 3), tryT: 0.2, n: 0, st: null, pushT: 0 };
  const esc = c._esc;
  esc.t += h;
  c.brain.fear = Math.max(c.brain.fear, 0.6 + 0.4 * car.flood);
  if (esc.t < esc.belt) return;
  esc.tryT -= h;
  if (esc.st && esc.pushT > 0) strain(car, c, esc, esc.st, h);
  if (esc.tryT > 0) return;
  esc.tryT = uniform(0.9, 1.7);
  const desperate = esc.n >= PATIENT;
  const doors = car._seatDoors(x, z, desperate);
  const exit = waterExitFor(car, x, z, doors, desperate);
  if (exit) waterOut(car, c, exit);
  else push(car, c, esc, doors);
}

/** Both hands against the door. */
function strain({ mat }: Car, { rag }: Human, esc: WaterEscape, { d }: DoorState, h: number): void {
  esc.pushT -= h;
  const e = mat.elements;
  const k = d.sg * (0.5 + 0.04 * Math.sin(18 * esc.t)); // N s
  for (const hand of [P.HAND_L, P.HAND_R]) rag.impulse(hand, e[0] * k, 0.1, e[2] * k, h);
}

function push(car: Car, c: Human, esc: WaterEscape, doors: readonly DoorState[]): void {
  const attached = doors.filter(({ off }) => !off);
  if (attached.length === 0) return;
  const st = attached[esc.n % attached.length];
  esc.st = st;
  esc.pushT = PUSHES;
  esc.n++;
  const gives = car.toggleDoor(st, true, npcPush(c)) && !car.doorJammed(st);
  if (!gives) c.brain.stamina = Math.max(0, c.brain.stamina - TIRES);
}

/** The nearest way out for somebody at (x, z) of the car's frame; doors come a little before windows. */
export function waterExitFor(
  car: Car,
  x: number,
  z: number,
  doors: readonly DoorState[],
  desperate: boolean,
): WaterExit | null {
  let exit: WaterExit | null = null;
  let least = Number.POSITIVE_INFINITY;
  const side = x < 0 ? -1 : 1;
  for (const st of doors) {
    const { d, off, latched, a } = st;
    if (!off && (latched || a <= AJAR)) continue;
    const far = Math.abs(d.zc - z) + (d.sg === side ? 0 : 1.2);
    if (far >= least) continue;
    least = far;
    exit = { st };
  }
  const seat = Math.abs(x) < 0.15 ? 0 : side;
  car.spec.windows.forEach((window, win) => {
    if (winBroken(car, win) < PASSES) return;
    const at = sideOf(window);
    const across = at !== 0 && at !== seat;
    if (across && seat !== 0 && !desperate) return;
    const far = Math.abs(middleOf(window) - z) + (across ? 1.6 : 0.4);
    if (far >= least) return;
    least = far;
    exit = { win };
  });
  return exit;
}

/** 0: windscreen or rear window. */
const sideOf = ({ Z }: WindowFrame): number => (Math.abs(Z.x) > 0.5 ? Math.sign(Z.x) : 0);
const middleOf = ({ o, X, u0, u1 }: WindowFrame): number => o.z + (X.z * (u0 + u1)) / 2;
