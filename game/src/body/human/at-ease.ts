// at-ease.ts: who stands or sits there in peace thinks and moves on in every second frame, by as much as in two, and the
// muscles' targets pass evenly between the poses. Whatever disturbs somebody ends that in the same frame.

import { NP } from '../skeleton/particles';
import type { Human } from './human';
import type { HumanState } from './states';

const AFTER = 60; // frames in which nothing has happened
const LONGEST = 0.05; // s that a body may move on at once
const PEACEFUL: ReadonlySet<HumanState> = new Set(['calm', 'tochair', 'sitchair']);

const before = new Float32Array(3 * NP);

/** Brings the person forward by dt seconds; `live` does so now. */
export function liveAtEase(h: Human, dt: number, live: (h: Human, dt: number) => void): void {
  const undisturbed = isUndisturbed(h);
  const ahead = h._ahead;
  h._ahead = false;
  h._ease = undisturbed ? h._ease + 1 : 0;
  if (undisturbed && ahead && isNear(h.prevT, h.rag.T)) {
    arrive(h);
    return;
  }
  // Half of a crowd lives in the odd frames.
  if (h._ease < AFTER + (h.id & 1) || 2 * dt > LONGEST) {
    live(h, dt);
    return;
  }
  before.set(h.prevT);
  live(h, 2 * dt);
  const { T } = h.rag;
  if (!isUndisturbed(h) || !isNear(before, T)) return;
  h._ahead = true;
  for (let o = 0; o < T.length; o++) T[o] = (before[o] + T[o]) / 2;
}

/** Whether nobody has put the person elsewhere between two poses. */
const isNear = (a: Float32Array, b: Float32Array): boolean =>
  Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) + Math.abs(a[2] - b[2]) < MOVED;

const MOVED = 0.5; // m, of the pelvis

/** The second of the two frames. */
function arrive({ rag, prevT, loco }: Human): void {
  rag.T.set(prevT);
  loco.stepEvent = -1; // has been heard
}

/** Nobody and nothing but its own mind has to do with it. */
function isUndisturbed(h: Human): boolean {
  if (!PEACEFUL.has(h.state) || h.flinch > 0 || h.burning > 0 || h.inWater || h.air > 0) return false;
  if (h.grabbed || h.pinned || h.ride || h.grip || h.tz || h.zombie || h.possessed || h.puppet) return false;
  if (h.script || h.medic || h.cop || h.couple || h.cuffed || h.cuffing || h.team || h.occupant) return false;
  const { shockT, stagT, fallAcc, fear } = h.brain;
  return shockT <= 0 && stagT <= 0 && fallAcc === 0 && fear < CALM && staysThere(h);
}

/** Not even a foot is on its way: steps need every frame, or soles slide. */
function staysThere({ loco: { mode, vel, feet }, want }: Human): boolean {
  if (mode === 'sit') return true;
  const walks = vel.x !== 0 || vel.z !== 0 || want.x !== 0 || want.z !== 0;
  return mode === 'stand' && !walks && !feet[0].swing && !feet[1].swing;
}

const CALM = 0.15;
