// mount.ts: the foot of every sight: it grips an accessory rail from both sides.

import { bar, block, type Corner, cut, gap, rod, row, type Solid } from '../guns/shapes';

export interface Foot {
  from: number;
  to: number;
  top: number;
  half?: number; // mm to either side
}

/** Its jaw stands open below: the rail's top lies in it. */
export function foot({ from, to, top, half = 12.6 }: Foot): Solid {
  const section: Corner[] = [
    [-half, 0],
    [half, 0],
    [half, top - 2],
    [half - 3, top],
    [3 - half, top],
    [-half, top - 2],
  ];
  const grooves = row(
    gap([from + 6, -1, -20], [from + 8, 1, 20]),
    Math.floor((to - from - 8) / 10),
    [10, 0, 0],
  );
  return cut(bar(section, from, to, 0.8), grooves);
}

/** The screw that closes it: a slotted nut on the right, its end on the left. */
export function crossBolt(x: number, y: number, half = 12.6): Solid[] {
  const nut = rod(-0.5, 4, 4.6, { facets: 12, edge: 0.8 });
  const slot = gap([3, -6, -0.7], [5, 6, 0.7]);
  const end = rod(-0.5, 1.4, 2.8, { facets: 12, edge: 0.5 });
  return [
    cut(nut, slot).rotate(0, -90, 0).translate(x, y, half),
    end.rotate(0, 90, 0).translate(x, y, -half),
  ];
}

/** A lever that locks it, folded forward along the left side. */
export function lever(from: number, to: number, y: number, half = 12.6): Solid {
  return block([from, y - 2.6, -half - 2.8], [to, y + 2.6, -half + 0.4], 0.9);
}
