// glass.ts: how the windows' glass breaks, layer by layer, until the cabin is open.

import type { Airbus } from '../airliner';
import type { Pane } from '../records';

const OPEN = 0.85; // of an opening's width by its height

/** A blow on the layer that is met now. It goes after `lasts` of them; true when it does. */
export function wear(a: Airbus, o: Pane, lasts: number): boolean {
  o.hits++;
  if (o.hits < lasts) return false;
  o.hits = 0;
  loseLayer(a, o);
  return true;
}

export function loseLayer(a: Airbus, o: Pane): void {
  o.layers--;
  if (o.layers <= 0) a._breach(o, OPEN * o.w * o.h);
}
