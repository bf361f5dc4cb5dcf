// fire-escape.ts: the iron stairs before a house's windows. Nobody can climb them.

import { every, type Span } from '../blocks';
import { type Building, before, GROUND, onFront, STOREY } from './facade';
import type { Site } from './site';

const IRON = 0x34373b;
const FRAME = 0x2c2f33;
const HALF = 1.3; // m of a platform to both sides of its column
const OUT = 1; // m from the wall to its outer edge
const INNER = 0.47; // m, where the walkway ends and the stairs' lane begins
const FLOOR = 0.04; // m thick
const STEPS = 15;

/** `z` is the middle of the windows before which it stands. */
export function fireEscape(site: Site, b: Building, z: number): void {
  for (let i = 0; i < b.floors; i++) {
    const top = GROUND + STOREY * i + 0.075;
    platform(site, b, z, top, i === 0);
    railing(site, b, z, top);
    if (i + 1 < b.floors) stair(site, b, z, top);
  }
  ladder(site, b, z - 0.92, GROUND + 0.075);
}

/** A bar from one point to another, each as [m before the wall, height, z]. */
function bar({ things }: Site, { side }: Building, a: Point3, b: Point3, thick: number): void {
  things.seg(before(side, a[0]), a[1], a[2], before(side, b[0]), b[1], b[2], thick, FRAME);
}

type Point3 = readonly [out: number, y: number, z: number];

/** A grating of bars. The stair from below arrives through the gap in its outer lane. */
function platform(site: Site, b: Building, z: number, top: number, lowest: boolean): void {
  const floor: Span = [top - FLOOR, top];
  const grating = (out: Span, along: Span): void => {
    for (const at of every(0.09, out[0] + 0.03, out[1]))
      onFront(site, b.side, [at, at + 0.03], floor, along, IRON);
    for (const at of every(0.6, along[0], along[1])) {
      onFront(site, b.side, out, [top - FLOOR - 0.02, top - 0.01], [at, at + 0.03], FRAME);
    }
  };
  grating([0.1, INNER], [z - HALF, z + HALF]);
  grating([INNER, OUT], [z + (lowest ? -0.55 : 0.5), z + HALF]);
  const frame: Span = [top - 0.1, top - 0.008];
  onFront(site, b.side, [OUT - 0.04, OUT], frame, [z - HALF, z + HALF], FRAME);
  for (const end of [-HALF, HALF])
    onFront(site, b.side, [0, OUT], frame, [z + end - 0.02, z + end + 0.02], FRAME);
  // Under the lowest one hangs the shop's sign
  const [from, below] = lowest ? [0.17, 0.28] : [0.1, 0.62];
  for (const end of [-1.2, 1.2]) {
    bar(site, b, [from, top - below, z + end], [0.95, top - 0.08, z + end], 0.035);
  }
}

function railing(site: Site, { side }: Building, z: number, top: number): void {
  const rail = (out: Span, y: number, along: Span): void => {
    onFront(site, side, out, [top + y - 0.015, top + y + 0.015], along, IRON);
  };
  const baluster = (out: number, at: number): void => {
    onFront(site, side, [out - 0.01, out + 0.01], [top, top + 0.95], [at - 0.01, at + 0.01], IRON);
  };
  for (const y of [0.5, 0.95]) {
    rail([OUT - 0.03, OUT], y, [z - HALF, z + HALF]);
    for (const end of [-HALF, HALF]) rail([0.02, OUT], y, [z + end - 0.015, z + end + 0.015]);
  }
  for (const at of every(0.3, z - 1.28, z + HALF)) baluster(OUT - 0.015, at);
  for (const end of [-HALF, HALF]) for (const out of [0.4, 0.7]) baluster(out, z + end);
}

/** Climbs southwards to the next platform, in the outer lane. */
function stair(site: Site, b: Building, z: number, top: number): void {
  const [from, to] = [z + 1.2, z - 1.1];
  const [rise, run] = [STOREY / STEPS, (to - from) / STEPS];
  const lane: Span = [INNER, 0.97];
  for (const out of [lane[0] + 0.02, lane[1] - 0.02]) {
    bar(site, b, [out, top - 0.09, from], [out, top + STOREY - 0.09, to], 0.04);
    bar(site, b, [out, top + 0.9, from], [out, top + STOREY + 0.9, to], 0.025);
    bar(site, b, [out, top, from], [out, top + 0.9, from], 0.025);
  }
  const middle = (lane[0] + lane[1]) / 2;
  const tread: Span = [before(b.side, middle - 0.22), before(b.side, middle + 0.22)];
  for (let i = 1; i < STEPS; i++) {
    const [y, at] = [top + rise * i, from + run * i];
    site.things.beam(tread, [y - 0.02, y], [at - 0.2, at], IRON);
  }
}

/** Drawn up: it doesn't reach the ground. */
function ladder(site: Site, b: Building, z: number, top: number): void {
  const out = 0.73;
  for (const end of [-0.2, 0.2]) bar(site, b, [out, top - 0.6, z + end], [out, top + 0.9, z + end], 0.03);
  for (const y of every(0.3, top - 0.5, top + 0.9)) bar(site, b, [out, y, z - 0.2], [out, y, z + 0.2], 0.02);
}
