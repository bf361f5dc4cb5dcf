// panes.ts: glass in the outer walls of the indoor maps.

import type { PaneLook } from '../course';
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
  look?: PaneLook,
): void {
  W.windowSpecs.push({ cx, cy, cz, sx, sy, sz, look });
  W._box(cx, cy, cz, sx, sy, sz, 0xffffff, { glass: true });
}
