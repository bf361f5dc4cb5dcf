// rifle-marks.ts: the rifle drone's reticle and its magazine, which empties from the top.

import { element } from '../../../ui/elements';
import type { DroneTool } from '../drone';
import { MAG, RELOAD_MAG } from '../kinds';
import { Mark, markLayer, place, Readout, svg } from './drawing';

const SEGMENTS = 6;

export class RifleMarks {
  private readonly text = new Readout('7.62');
  private readonly segs: readonly SVGElement[]; // the bottom one first
  /**
   * No count of segments equals -1, so the first update sets every segment.
   */
  private shown = -1;

  constructor(root: HTMLElement) {
    const { icon, segs } = magazine();
    this.segs = segs;
    const holder = element('span', '');
    holder.append(icon);
    root.append(
      markLayer(new Mark(reticle())),
      place(holder, 95.8, 49, 'right'),
      place(this.text.el, 95.8, 59, 'right'),
    );
  }

  update({ reloadT, ammo, t }: DroneTool): void {
    const reloads = reloadT > 0;
    // Loading rounds down, so a segment lights when its sixth is complete: half way gives 3, and
    // the last waits for the end. Firing rounds up, so one round left still shows a segment; with
    // 30 in a full magazine, 26 rounds show 6 and 25 show 5.
    const n = reloads
      ? Math.floor(SEGMENTS * (1 - reloadT / RELOAD_MAG))
      : Math.ceil((SEGMENTS * ammo) / MAG);
    if (n !== this.shown) {
      this.shown = n;
      for (const [i, seg] of this.segs.entries()) seg.style.opacity = i < n ? '1' : '0';
    }
    // Swaps at every third of a unit of `t`, beginning with [R].
    const empty = Math.floor(3 * t) % 2 ? 'EMPTY' : '[R]';
    this.text.write(reloads ? 'RELOAD' : ammo > 0 ? '7.62' : empty);
  }
}

/** Four corners around the middle. */
function reticle(): string {
  let d = '';
  for (const [sx, sy] of [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ]) {
    // For the upper left corner x = 491 and y = 484, giving M496 484H491V492: both arms point
    // towards the middle. The layer stretches with the window, so 9 across and 16 down are equal
    // lengths at 16:9.
    const [x, y] = [500 + 9 * sx, 500 + 16 * sy];
    d += `M${x - 5 * sx} ${y}H${x}V${y - 8 * sy}`;
  }
  return d;
}

/** Curved forward, as a rifle's is. u: 0 top .. 1 bottom. */
const edge = (u: number, x: number) => `${(x + 7 * u * u).toFixed(1)},${(2 + 40 * u).toFixed(1)}`;
const LEFT = 3;
const RIGHT = 13;

function magazine(): { icon: SVGElement; segs: SVGElement[] } {
  const icon = svg('svg', { viewBox: '0 0 24 44' });
  icon.style.cssText = `width:4.6vh;height:8.4vh;
    filter:drop-shadow(1px 1px 0 #000) drop-shadow(-1px -1px 0 #000)`;
  const down = Array.from({ length: 9 }, (_, i) => i / 8);
  // Down the left side and back up the right, so that the polygon does not cross itself.
  const outline = [...down.map((u) => edge(u, LEFT)), ...down.toReversed().map((u) => edge(u, RIGHT))];
  icon.append(
    svg('polygon', { points: outline.join(' '), fill: 'none', stroke: '#fff', 'stroke-width': 1.6 }),
  );
  const segs: SVGElement[] = [];
  // Counts from the bottom up, since `update` lights the first n of the list; the other way round
  // the magazine would empty from below.
  for (let j = SEGMENTS - 1; j >= 0; j--) {
    // The 0.012 at both ends leaves a gap of 0.024 × 40, about one unit, between neighbours.
    const [a, b] = [j / SEGMENTS + 0.012, (j + 1) / SEGMENTS - 0.012];
    const points = [edge(a, LEFT), edge(a, RIGHT), edge(b, RIGHT), edge(b, LEFT)];
    segs.push(svg('polygon', { points: points.join(' '), fill: '#fff' }));
  }
  icon.append(...segs);
  return { icon, segs };
}
