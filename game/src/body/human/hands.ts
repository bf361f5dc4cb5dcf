// hands.ts: which hands are closed: round what they hold, to a fist, or loosely in a run.

import { flat } from '../../core/maths';
import type { ArmMode } from '../motion/locomotion';
import { closeHands } from '../shape/closed-hands';
import type { Human } from './human';

const CLOSED: ReadonlySet<ArmMode> = new Set(['fight', 'bat', 'grasp']);
const RUNS = { from: 3, until: 2.2 }; // m/s

/** Once a frame. */
export function shapeHands(h: Human): void {
  const which = (isClosed(h, 0) ? 1 : 0) + (isClosed(h, 1) ? 2 : 0);
  if (which === h._closed) return;
  closeHands(h.mesh.geometry, h.def.BODY, h._closed, which);
  h._closed = which;
}

function isClosed({ loco, wpn, _closed }: Human, s: 0 | 1): boolean {
  const { armMode, carrying, mode, vel } = loco;
  const armed = !!wpn?.mesh && !wpn.dropped;
  if (armed && s === 1) return true;
  if (mode !== 'stand') return false;
  const way = armMode[s];
  if (CLOSED.has(way) || (armed && (carrying || way === 'aim'))) return true;
  const least = _closed & (1 << s) ? RUNS.until : RUNS.from;
  return way === 'swing' && flat(vel.x, vel.z) > least;
}
