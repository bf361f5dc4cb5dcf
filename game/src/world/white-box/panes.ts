// panes.ts: glass in the outer walls of the indoor maps.

import type { World } from '../world';

/**
 * A window by centre and sizes; the thinnest is its normal. It cracks and never breaks: what stops people is an unseen
 * box, so nobody leaves the map through it.
 */
export function glass(
  W: World,
  cx: number,
  cy: number,
  cz: number,
  sx: number,
  sy: number,
  sz: number,
): void {
  W.windowSpecs.push({ cx, cy, cz, sx, sy, sz });
  W._box(cx, cy, cz, sx, sy, sz, 0xffffff, { glass: true });
}
