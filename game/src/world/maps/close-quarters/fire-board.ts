// fire-board.ts: what hangs on a column in case of fire: an extinguisher, a call point and a bell.

import type { Kit } from '../../kit';
import { about } from '../blocks';
import { EAVE, printed, type Site } from './site';

const RED = 0xc0161e;
const STEEL = 0x8d9399;
const WHITE = 0xf0f0ee;
const BLACK = 0x1a1b1d;
const FRONT = 0.156; // m from the column's middle to the plate's

/** `inward`: to which side of Z the hall lies. */
export function fireBoard(site: Site, x: number, z: number, inward: 1 | -1): void {
  const k = site.things;
  const face = z + inward * (FRONT + 0.006);
  const out = (d: number) => face + inward * d;
  const ry = inward > 0 ? 0 : Math.PI;
  k.box(0.3, 1.75, 0.012, 0xc9cdd1, x, 1.33, z + inward * FRONT);
  for (const dx of [-0.13, 0.13]) {
    for (const dy of [-0.85, 0.85])
      k.cyl(0.007, 0.006, STEEL, x + dx, 1.33 + dy, out(0.003), Math.PI / 2, 0, 0, 8);
  }
  callPoint(k, x, out);
  printed(
    site,
    { text: 'FIRE', fg: '#c0161e', bg: '#f2f2f2', weight: 900 },
    [0.12, 0.04],
    [x, 1.7, out(0.067)],
    ry,
  );
  bell(k, x, out);
  extinguisher(k, x, out(0.11), inward);
  const words = { text: 'FIRE EXTINGUISHER', fg: '#ffffff', bg: '#c0161e' };
  printed(site, words, [0.28, 0.08], [x, 2.14, out(0.002)], ry);
}

/** z so many m before the plate. */
type Out = (d: number) => number;

function callPoint(k: Kit, x: number, out: Out): void {
  k.rbox(0.17, 0.24, 0.06, 0.012, RED, x, 1.62, out(0.03));
  k.box(0.11, 0.09, 0.004, WHITE, x, 1.59, out(0.061));
  k.box(0.1, 0.08, 0.003, 0xdfe8ea, x, 1.59, out(0.0645));
  k.cyl(0.017, 0.008, RED, x, 1.585, out(0.069), Math.PI / 2, 0, 0, 12);
}

/** Its cable runs up the edge of the column's flange. */
function bell(k: Kit, x: number, out: Out): void {
  k.cyl(0.075, 0.045, RED, x, 1.93, out(0.03), Math.PI / 2, 0, 0, 20);
  k.cyl(0.014, 0.012, STEEL, x, 1.93, out(0.058), Math.PI / 2, 0, 0, 10);
  const edge = x + 0.14;
  k.seg(x + 0.07, 1.93, out(0.01), edge, 1.93, out(0.01), 0.016, STEEL);
  k.beam(about(edge, 0.016), [1.93, EAVE], about(out(0.002), 0.016), STEEL);
}

function extinguisher(k: Kit, x: number, z: number, inward: 1 | -1): void {
  const foot = 0.62; // m
  const top = foot + 0.37;
  const back = z - 0.09 * inward;
  k.box(0.09, 0.3, 0.02, STEEL, x, foot + 0.2, back);
  k.box(0.1, 0.02, 0.09, STEEL, x, foot - 0.01, z - 0.05 * inward);
  k.cyl(0.075, 0.37, RED, x, foot + 0.185, z, 0, 0, 0, 20);
  k.cyl(0.077, 0.018, BLACK, x, foot + 0.29, z, 0, 0, 0, 20);
  k.cyl(0.0757, 0.12, 0xeee6cf, x, foot + 0.18, z, 0, 0, 0, 20);
  k.cone(0.075, 0.022, 0.05, RED, x, top + 0.025, z, 0, 0, 0, 20);
  k.cyl(0.018, 0.03, 0xb08d3f, x, top + 0.062, z, 0, 0, 0, 12);
  k.box(0.036, 0.035, 0.04, BLACK, x, top + 0.092, z);

  // Handle below, lever above, both reaching into the hall
  k.box(0.02, 0.01, 0.11, BLACK, x, top + 0.1, z + 0.06 * inward);
  k.box(0.02, 0.008, 0.12, BLACK, x, top + 0.135, z + 0.055 * inward, -0.18 * inward);
  k.cyl(0.014, 0.012, WHITE, x - 0.024, top + 0.092, z, 0, 0, Math.PI / 2, 12);
  k.torus(0.012, 0.002, 0xe8c62a, x + 0.026, top + 0.118, z + 0.02 * inward, 0, Math.PI / 2, 0, 10);

  // The hose hangs down the side, its nozzle in a clip
  const side = x + 0.095;
  const hose = (y0: number, x0: number, y1: number, x1: number) => k.seg(x0, y0, z, x1, y1, z, 0.016, BLACK);
  hose(top + 0.09, x + 0.02, top + 0.07, side - 0.01);
  hose(top + 0.07, side - 0.01, top - 0.02, side);
  hose(top - 0.02, side, foot + 0.14, side);
  k.cone(0.016, 0.009, 0.1, BLACK, side, foot + 0.09, z, 0, 0, 0, 10);
  k.box(0.035, 0.012, 0.024, STEEL, x + 0.08, foot + 0.12, z);
}
