// tied.ts: who is tied and at ease stays where the ropes let him, instead of walking on until they throw him down.

import { uniform } from '../../core/random';
import type { HumanState } from '../human/states';
import type { Brain } from './brain';

/** Whoever is afraid pulls at the rope. */
const AT_EASE: ReadonlySet<HumanState> = new Set(['calm', 'alert', 'tochair']);

/** Once the mind has said where it wants to go. */
export function heedRopes(b: Brain): void {
  const { h } = b;
  if (!AT_EASE.has(h.state) || !h.game.ropes?.leash(h, h.want)) return;
  h.face ??= h.loco.heading;
  h.faceLock = true; // steps back without turning
  b.seatT = Number.POSITIVE_INFINITY; // no chair is in reach there
  if (!b.hasDest) return;
  b.hasDest = false;
  b.idle = uniform(1.5, 5.5);
}
