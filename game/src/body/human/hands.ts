// hands.ts: which hands are closed: round what they hold, to a fist, or loosely in a run.

import { flat } from '../../core/maths';
import type { ArmMode } from '../motion/locomotion';
import { closeHands } from '../shape/closed-hands';
import { P } from '../skeleton/particles';
import { armed } from './armed';
import type { Human } from './human';

const CLOSED: ReadonlySet<ArmMode> = new Set(['fight', 'bat', 'grasp']);
const RUNS = { from: 3, until: 2.2 }; // m/s

/** Once a frame. Seen through the skin all are open, since the bones of the fingers don't bend. */
export function shapeHands(h: Human): void {
  const which = h.game.xray?.enabled ? 0 : (isClosed(h, 0) ? 1 : 0) + (isClosed(h, 1) ? 2 : 0);
  if (which === h._closed) return;
  closeHands(h.mesh.geometry, h.def.BODY, h._closed, which);
  h._closed = which;
}

function isClosed(h: Human, s: 0 | 1): boolean {
  if (h.rag.detached[P.HAND_L + s]) return false;
  const { armMode, blind, carrying, mode, vel } = h.loco;
  const holds = armed(h) && !!h.wpn?.mesh; // what it has thrown has left the hand
  if (holds && s === 1) return true;
  if (mode !== 'stand') return false;
  const way = armMode[s];
  const aims = way === 'aim' && blind !== 'side'; // round a corner the left hand lies on the wall
  if (CLOSED.has(way) || (holds && (carrying || aims))) return true;
  const least = h._closed & (1 << s) ? RUNS.until : RUNS.from;
  return way === 'swing' && flat(vel.x, vel.z) > least;
}
