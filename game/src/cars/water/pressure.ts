// pressure.ts: how hard water holds a car's door shut, and how hard people push it.

import type { Human } from '../../body/human/human';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { LIFT } from './immersion';
import { rise } from './levels';

const LEVER = 0.5; // water presses on the middle of the leaf, people push at its edge

/** N at its handle. */
export function doorPushNeed(car: Car, { d, off }: DoorState): number {
  const { spec, bilge } = car;
  if (!car.cabWet || !spec.cab || off || d.bus !== undefined) return 0;
  const low = spec.cab.floor - 0.05;
  const top = spec.y1 - 0.08;
  const up = rise(bilge, (d.sg * spec.wid) / 2, (d.gap[0] + d.gap[1]) / 2);
  const net = columns(car.oLy + up, low, top) - columns(car.wLy + up, low, top);
  return Math.max(0, LIFT * (d.gap[1] - d.gap[0]) * net * LEVER);
}

/** m2: the water over each point from `low` to `top`, summed over that height. */
function columns(level: number, low: number, top: number): number {
  if (level <= low) return 0;
  const to = Math.min(level, top);
  return level * (to - low) - (to ** 2 - low ** 2) / 2;
}

/** N with which somebody can push a door now. */
export function npcPush(c: Human): number {
  c._push ??= uniform(250, 500);
  const { conscious, motor } = c.phys;
  const fresh = 0.55 + 0.45 * c.brain.stamina;
  return c._push * fresh * Math.min(1, 1.2 * conscious) * (0.6 + 0.4 * Math.min(1, motor));
}
