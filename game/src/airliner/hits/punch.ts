// punch.ts: fists and the bat on what is aboard.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import type { Airbus } from '../airliner';
import type { Bin, PlaneHit } from '../records';
import { wear } from './glass';
import { passes } from './sphere';

const at = new Vector3();
const STICK = 0.06; // m, radius in which it is struck
const LEVER = 0.05;
const BUTTON = 0.05;
const GLASS = 2; // blows that count as much as a bullet
const COUNTS = 0.35; // chance of a blow on glass

/** True when it met something. */
export function punch(a: Airbus, o: Vector3, d: Vector3, reach: number, bat: boolean): boolean {
  // Controls come first, and the ray is cast only if none of them was struck, so one blow never
  // does both.
  return strikeControls(a, o, d, reach, bat) || strikeThings(a, a.ray(o, d, reach), o, d, bat);
}

/**
 * Sticks go before levers and levers before buttons; within a kind the first in the list that is
 * passed counts, not the nearest.
 */
function strikeControls(a: Airbus, o: Vector3, d: Vector3, reach: number, bat: boolean): boolean {
  const stick = a.sticks.find(({ top }) => passes(o, d, reach, top, STICK) >= 0);
  if (stick) {
    const kick = bat ? 30 : 14; // 1/s
    // The same axes as in moveStick: z moves the stick sideways, x forwards with the sign turned.
    // Adding keeps what speed it has.
    stick.vx += kick * d.z;
    stick.vy -= kick * d.x;
    return true;
  }
  const lever = a.levers.find(({ top }) => passes(o, d, reach, top, LEVER) >= 0);
  if (lever) {
    const way = (bat ? 0.25 : 0.12) * (d.x < 0 ? -1 : 1);
    lever.ang = clamp(lever.ang + way, lever.min, lever.max);
    // As when a lever is dragged: its return is called off and the autopilot goes, or they would
    // work against the blow.
    a.levRet = false;
    a.apOff(true);
    return true;
  }
  const button = a.buttons.find((b) => passes(o, d, reach, at.set(b.x, b.y, b.z), BUTTON) >= 0);
  if (button) a.press(button, 'player');
  return button !== undefined;
}

function strikeThings(a: Airbus, hit: PlaneHit | null, o: Vector3, d: Vector3, bat: boolean): boolean {
  if (!hit) return false;
  at.copy(o).addScaledVector(d, hit.t);
  if (hit.kind === 'screen') a.screens.hit(hit.s, hit.u, hit.v, 'blunt', bat ? 0.9 : 0.3);
  else if (hit.kind === 'bin') strikeLid(hit.b, bat);
  else if (hit.kind === 'item') {
    const J = bat ? 30 : 12; // N s
    a.loose.impulse(hit.it, at, J * d.x, J * (d.y + 0.2), J * d.z);
  } else if (hit.kind === 'win' && bat) {
    a._crack(hit.o, hit.layer, at, 0.08);
    // The chance comes first, so only 35 % of blows wear the glass. With perLayer 1 a layer takes
    // 2 that count, about 6 swings on average; the sound marks its loss.
    if (chance(COUNTS) && wear(a, hit.o, GLASS * (hit.o.perLayer ?? 1))) a.game.audio.glassCrack(at, 0.5);
  } else return false;
  return true;
}

function strikeLid(b: Bin, bat: boolean): void {
  b.latch = 0;
  b.vel = 5;
  if (!bat) return;
  // Only the bat wears the lid down; a fist just springs it open.
  b.hp--;
  if (b.hp <= 0) b.bent = 0.3;
}
