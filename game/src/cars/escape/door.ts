// door.ts: somebody in a seat pulls the handle of a door. When it is jammed they tug at it and ram it with the shoulder.

import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { npcPush } from '../water/pressure';
import { fails, point } from './attempts';
import { gapMiddle, letsOut } from './openings';
import type { EscapeAction, EscapeState } from './records';

const FINDS_HANDLE = 0.35; // s
const TIRES = 0.09; // 1/s
const RAM = 9; // N s

/**
 * Called each step of an attempt; act.t is advanced by the caller. The handle is tried once, after
 * FINDS_HANDLE, and what follows depends on whether the door gives, stays shut or outlasts act.T.
 */
export function tryDoor(
  car: Car,
  c: Human,
  e: EscapeState,
  act: EscapeAction,
  st: DoorState,
  h: number,
): void {
  const { brain } = c;
  reachForHandle(car, e, act, st);
  if (!act.tried && act.t > FINDS_HANDLE) {
    act.tried = true;
    if (car.doorJammed(st)) car._jamRattle(st);
    else car.toggleDoor(st, true, npcPush(c));
  }
  if (act.tried && letsOut(st)) {
    e.act = null; // the next step finds the way open
    return;
  }
  // act.hit starts at 0, so the first blow with the shoulder falls in the same step as the failed
  // try, the next ones 0.5 to 0.9 s apart. Tugging for 2 s costs 0.18 of stamina.
  if (act.tried && (st.latched || car.doorJammed(st))) {
    brain.stamina = Math.max(0, brain.stamina - TIRES * h);
    car._jamRattle(st);
    act.hit -= h;
    if (act.hit <= 0) {
      act.hit = uniform(0.5, 0.9);
      ram(car, c, st.d.sg, h);
    }
  }
  if (act.t >= act.T) fails(e);
}

function reachForHandle(car: Car, e: EscapeState, act: EscapeAction, st: DoorState): void {
  const { cab } = car.spec;
  if (!cab) return;
  const { sg } = st.d;
  const z = gapMiddle(st);
  // Moves the hand 5 cm to and fro, about 2.7 times a second, while the door is jammed.
  const tug = act.tried && car.doorJammed(st) ? 0.05 * Math.sin(17 * act.t) : 0;
  const hand = sg > 0 ? 0 : 1;
  point(car, e.arm[hand], sg * (cab.hw - 0.06 - tug), cab.floor + 0.48, z + 0.2);
  e.arm[1 - hand].on = false;
  point(car, e.look, 1.5 * sg, 1, z);
  e.lean = 0.8 * sg;
}

function ram(car: Car, c: Human, side: number, h: number): void {
  const { elements: m } = car.mat;
  // Length of the car's sideways axis on the ground plane. Dividing by it keeps the push at 9 N s
  // when the car leans: at 60 degrees the axis shrinks to 0.5 and j grows to 18. If the axis
  // stands upright, the 1 avoids dividing by zero.
  const long = Math.sqrt(m[0] * m[0] + m[2] * m[2]) || 1;
  const j = (side * RAM) / long;
  c.rag.impulse(P.CHEST, j * m[0], 0, j * m[2], h);
  car.game.audio.thud(2.5, 0, car.pos);
}
