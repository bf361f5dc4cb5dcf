// opening.ts: the leaf round a pane of glass.

import type { KitColor } from '../../world/kit';
import type { LeafKit } from './leaf-kit';
import type { GlassRect } from './shape';

/** Two stiles of the leaf's full height, and the rails between them. */
export function aroundGlass(
  k: LeafKit,
  w: number,
  h: number,
  tk: number,
  [x0, y0, x1, y1]: GlassRect,
  color: KitColor,
): void {
  k.box(x0, h, tk, color, x0 / 2, h / 2, 0);
  k.box(w - x1, h, tk, color, (w + x1) / 2, h / 2, 0);
  k.box(x1 - x0, y0, tk, color, (x0 + x1) / 2, y0 / 2, 0);
  k.box(x1 - x0, h - y1, tk, color, (x0 + x1) / 2, (h + y1) / 2, 0);
}
