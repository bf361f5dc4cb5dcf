// choice.ts: through what somebody in a seat could leave now, and what they try next.

import { uniform } from '../../core/random';
import type { Car } from '../car';
import type { CarSeat } from '../specs/spec';
import {
  doorUsable,
  inReach,
  isFront,
  letsOut,
  passable,
  REAR_WINDOW,
  WINDSCREEN,
  windowUsable,
} from './openings';
import type { EscapeAction, EscapeState, Exit } from './records';

/** The nearest open way out, or null. */
export function openExit(car: Car, e: EscapeState, sl: CarSeat): Exit | null {
  if (e.sl !== sl) {
    e.sl = sl;
    e.ways = car._seatDoors(sl.x, sl.z, true);
  }
  let best = Number.POSITIVE_INFINITY;
  let door = -1;
  let window = -1;
  for (let n = 0; n < e.ways.length; n++) {
    const st = e.ways[n];
    const far = Math.abs(st.d.zc - sl.z);
    if (far >= best || !letsOut(st) || !doorUsable(car, st)) continue;
    best = far;
    door = n;
  }
  const { spec } = car;
  for (let i = 0; i < spec.windows.length; i++) {
    const far = Math.abs(spec.windows[i].o.z - sl.z) + 0.5; // m: a door is easier
    if (far >= best || !inReach(spec, i, sl) || !windowUsable(car, i) || !passable(car, i)) continue;
    best = far;
    window = i;
  }
  if (window >= 0) return { k: 'win', i: window };
  return door >= 0 ? { k: 'door', st: e.ways[door] } : null;
}

export interface Option {
  readonly exit: Exit;
  readonly key: string;
  readonly w: number; // weight
}

/** What it tries next: first the handle of its own door, later anything but what it has just tried. */
export function nextAttempt(car: Car, e: EscapeState, sl: CarSeat): EscapeAction | null {
  const options = [...doorOptions(car, e, sl), ...windowOptions(car, e, sl), ...seatOptions(car, e, sl)];
  const handles = options.filter(({ exit, key }) => exit.k === 'door' && !e.tries.has(key));
  const list = e.fails === 0 && handles.length > 0 ? handles : options.filter(({ key }) => key !== e.last);
  const chosen = draw(list.length > 0 ? list : options);
  if (!chosen) return null;
  e.last = chosen.key;
  e.tries.set(chosen.key, triesOf(e, chosen.key) + 1);
  const T = chosen.exit.k === 'door' ? uniform(1.6, 3.2) : uniform(2.2, 4.8);
  return attempt(car, chosen, T);
}

const triesOf = ({ tries }: EscapeState, key: string): number => tries.get(key) ?? 0;

function doorOptions(car: Car, e: EscapeState, sl: CarSeat): Option[] {
  return car
    ._seatDoors(sl.x, sl.z, false)
    .filter((st) => !st.off && doorUsable(car, st))
    .map((st) => {
      const key = `d${car.doorSt.indexOf(st)}`;
      return { exit: { k: 'door', st }, key, w: 3 / (1 + 1.5 * triesOf(e, key)) };
    });
}

const CRACKED = 0.99; // share of glass left

function windowOptions(car: Car, e: EscapeState, sl: CarSeat): Option[] {
  return car.spec.windows.flatMap((_, i): Option[] => {
    if (!inReach(car.spec, i, sl) || !windowUsable(car, i)) return [];
    const key = `w${i}`;
    const ease = i === WINDSCREEN || i === REAR_WINDOW ? 0.45 : 1;
    const cracked = car.glassLeft(i) < CRACKED ? 2.2 : 1;
    return [
      { exit: { k: 'win', i }, key, w: ((ease + 1.6 * e.panic) * cracked) / (1 + 0.4 * triesOf(e, key)) },
    ];
  });
}

/** Moves over to a free seat; to the other row only after several failures. */
function seatOptions(car: Car, e: EscapeState, own: CarSeat): Option[] {
  const { panic, fails } = e;
  return car.seats.flatMap((sl, i): Option[] => {
    if (sl === own || seatTaken(car, sl)) return [];
    const sameRow = isFront(sl.z) === isFront(own.z);
    const key = sl.driver ? 'sD' : `s${i}`;
    let w = 0;
    if (sl.driver) w = sameRow ? 0.3 + panic : 0;
    else if (sameRow) w = 0.25 + 0.9 * panic + (fails > 1 ? 0.5 : 0);
    else if (fails > 2) w = 0.35 + 0.8 * panic;
    return w > 0 ? [{ exit: { k: 'seat', sl }, key, w: w / (1 + triesOf(e, key)) }] : [];
  });
}

/** By somebody alive, or by the player at the wheel. */
export function seatTaken({ game, driver }: Car, { by, driver: atWheel }: CarSeat): boolean {
  if (atWheel && driver) return true;
  return !!by?.alive && game.creatures.includes(by);
}

export function draw(options: readonly Option[]): Option | null {
  const sum = options.reduce((total, { w }) => total + w, 0);
  if (sum <= 0) return null;
  let left = uniform(0, sum);
  const chosen = options.find(({ w }) => {
    left -= w;
    return left <= 0;
  });
  return chosen ?? options[options.length - 1];
}

const SPREAD = 0.03; // share of the pane, between two blows of one person and another's

/** Everybody strikes a window at the same spot, so that the cracks add up. */
export function attempt(car: Car, { exit, key }: Option, T: number): EscapeAction {
  const spot = exit.k === 'win' ? strikePoint(car, exit.i) : null;
  return {
    exit,
    key,
    t: 0,
    T,
    hit: 0,
    rises: 0,
    tried: false,
    u: (spot?.u ?? 0) + uniform(-SPREAD, SPREAD),
    v: (spot?.v ?? 0) + uniform(-SPREAD, SPREAD),
    per: uniform(0.5, 0.8),
    n: -1,
  };
}

function strikePoint(car: Car, window: number): { readonly u: number; readonly v: number } {
  car._escPt[window] ??= { u: uniform(0.3, 0.7), v: uniform(0.25, 0.6) };
  return car._escPt[window];
}
