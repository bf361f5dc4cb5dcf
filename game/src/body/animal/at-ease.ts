// at-ease.ts: a calm animal that stands there, or walks where nobody sees it, lives in every second frame, by as much as in
// two. Whatever happens to it ends that in the same frame.

import { flat } from '../../core/maths';
import { wasHandled } from '../ragdoll/pace';
import type { Animal } from './animal';

const LONGEST = 0.04; // s that a body may move on at once
const WALKS = 1.6; // m/s
const CALM = 0.1; // of fear

/** Whether this frame is left out; the next one makes up for it. */
export function leavesOut(a: Animal, dt: number): boolean {
  a._frame++;
  if (a._owed > 0 || (a._frame + a.id) % 2 === 0 || 2 * dt > LONGEST || !isAtEase(a)) return false;
  a._owed = dt;
  a.loco.stepEvent = -1; // has been heard
  return true;
}

function isAtEase(a: Animal): boolean {
  if (a.state !== 'calm' || a.stateT < 1 || a.flinch > 0 || a.burning > 0 || a.inWater || a._dropV > 0)
    return false;
  if (a.grabbed || a.pinned || a.possessed || a.tz || a.zombie || a.team || a.brain.fear > CALM) return false;
  const { vel, turn, _rests, _blendT } = a.loco;
  if (_blendT < 1 || wasHandled(a.rag)) return false;
  const speed = flat(vel.x, vel.z);
  return a.unseen ? speed < WALKS : _rests && speed === 0 && turn === 0;
}
