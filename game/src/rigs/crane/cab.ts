// cab.ts: the operator's cab: its shell, its door with the ladder, and what stands inside. Its panes are put in by cab-glass.ts.

import type { Kit } from '../../world/kit';
import { DARK, STEEL, strut, WHITE, YELLOW } from './paint';

const X = [1.25, 2.95] as const;
const Y = [1.85, 4.25] as const;
const Z = [-2.85, -1.25] as const; // the outer and the inner side
const MIDDLE = { x: 2.1, z: -2.05 } as const;
const POST = 0.07; // m
const SILL = 2.42; // where the large panes begin
const LINING = 0x55595d;

/** The floor on which the operator's feet stand. */
const FLOOR = Y[0];
/** The two levers, left and right of the seat. */
export const LEVERS = { x: 2.2, y: FLOOR + 0.7, z: [MIDDLE.z - 0.4, MIDDLE.z + 0.4] } as const;

export function buildCab(k: Kit): void {
  shell(k);
  inside(k);
  bracket(k);
  platform(k);
}

export type Span = readonly [number, number];

const wall = (k: Kit, x: Span, y: Span, z: Span, color = WHITE): Kit => k.beam(x, y, z, color);

const FRONT: Span = [X[1] - 0.05, X[1]];
const INNER: Span = [Z[1] - 0.04, Z[1]];
const ROOF: Span = [Y[1] - 0.06, Y[1] + 0.06];
const WIDE = { x: [X[0] - 0.06, X[1] + 0.06], z: [Z[0] - 0.06, Z[1] + 0.06] } as const; // the roof
const HATCH = { x: [1.75, 2.85], z: [-2.7, -1.4] } as const; // the pane in it, over the operator's head

/** What is solid of it, between the panes. It stops bullets where it is drawn. */
export const SHELL: readonly (readonly [x: Span, y: Span, z: Span])[] = [
  [X, [Y[0], Y[0] + 0.06], Z],
  [[X[0], X[0] + 0.05], Y, Z], // towards the house
  [[WIDE.x[0], HATCH.x[0]], ROOF, WIDE.z],
  [[HATCH.x[1], WIDE.x[1]], ROOF, WIDE.z],
  [HATCH.x, ROOF, [WIDE.z[0], HATCH.z[0]]],
  [HATCH.x, ROOF, [HATCH.z[1], WIDE.z[1]]],
  ...[X[0], X[1] - POST].flatMap((x) =>
    [Z[0], Z[1] - POST].map((z) => [[x, x + POST], Y, [z, z + POST]] as const),
  ),
  [FRONT, [2.35, SILL], Z], // between its two windows,
  [FRONT, [Y[0], 1.97], Z], // and the edge that the lower one stands on
  [X, [Y[0], Y[0] + 0.95], [Z[0], Z[0] + 0.04]], // the door
  [X, [Y[0], SILL], INNER],
  [[X[0], 1.745], [SILL, Y[1]], INNER],
  [[2.3, 2.34], [SILL, Y[1]], INNER], // a mullion
];

function shell(k: Kit): void {
  for (const part of SHELL) wall(k, ...part);
  k.box(0.14, 0.03, 0.06, DARK, 1.5, 2.7, Z[0] - 0.03); // the door's handle
  wall(k, [X[0], X[0] + 0.06], Y, [Z[0] - 0.015, Z[0]], LINING);
  k.box(1.76, 0.02, 0.22, WHITE, MIDDLE.x, Y[1] - 0.02, WIDE.z[0] - 0.09, -0.25); // against rain
}

function inside(k: Kit): void {
  const { z } = MIDDLE;
  k.cyl(0.1, 0.3, DARK, 2, FLOOR + 0.2, z);
  k.rbox(0.5, 0.12, 0.5, 0.05, 0x2c2f33, 2, FLOOR + 0.42, z);
  k.rbox(0.11, 0.72, 0.48, 0.05, 0x2c2f33, 1.74, FLOOR + 0.82, z, 0, 0, 0.12);
  for (const lever of LEVERS.z) {
    k.rbox(0.5, 0.07, 0.16, 0.02, DARK, 2.1, FLOOR + 0.65, lever);
    k.box(0.08, 0.55, 0.08, DARK, 2, FLOOR + 0.33, lever);
  }
  k.rbox(0.22, 0.42, 0.3, 0.03, LINING, 2.78, FLOOR + 0.27, z - 0.58); // beside the window to the ground
  for (const [i, color] of [0xc8141e, 0xd8b23a, 0x3f9a4e].entries())
    k.cyl(0.022, 0.03, color, 2.78, FLOOR + 0.49, z - 0.66 + 0.08 * i, 0, 0, 0, 12);
  k.box(0.03, 0.2, 0.28, DARK, 2.74, FLOOR + 0.75, z + 0.56, 0, -0.5, -0.2);
  k.box(0.005, 0.16, 0.24, [0.05, 0.16, 0.12], 2.722, FLOOR + 0.752, z + 0.553, 0, -0.5, -0.2);
  k.box(0.02, 0.4, 0.02, DARK, 2.78, FLOOR + 0.5, z + 0.58);
}

/** From the house, under the floor. */
function bracket(k: Kit): void {
  k.box(1.6, 0.14, 1.5, STEEL, MIDDLE.x, FLOOR - 0.07, MIDDLE.z);
  for (const [x, y] of [
    [1, 1.78],
    [1.9, 1.7],
    [0.9, 3.9],
  ] as const) {
    strut(
      k,
      [Math.min(x, 0.95), y, -1.5],
      [Math.max(X[0], x), y === 3.9 ? 3.9 : FLOOR - 0.08, -1.75],
      0.1,
      STEEL,
    );
  }
}

/** Beside the door, with the ladder up from the deck. */
function platform(k: Kit): void {
  const z: Span = [-3.4, Z[0]];
  const x: Span = [1.25, 2.7];
  const y = FLOOR;
  for (let at = x[0]; at < x[1]; at += 0.08) wall(k, [at, at + 0.03], [y - 0.04, y], z, STEEL);
  for (const edge of [z[0], z[1] - 0.04]) wall(k, x, [y - 0.07, y - 0.01], [edge, edge + 0.04], STEEL);
  const rail = (a: Span, b: Span): void => {
    for (const up of [0.5, 1]) strut(k, [a[0], y + up, a[1]], [b[0], y + up, b[1]], 0.04);
  };
  rail([1.72, z[0]], [x[1], z[0]]);
  rail([x[1], z[0]], [x[1], z[1]]);
  for (const [px, pz] of [
    [1.72, z[0]],
    [x[1], z[0]],
    [x[1], z[1]],
  ] as const) {
    k.box(0.04, 1, 0.04, YELLOW, px, y + 0.5, pz);
  }

  const ladder = 1.47;
  for (const side of [-0.2, 0.2]) k.box(0.04, y + 1, 0.04, YELLOW, ladder + side, (y + 1) / 2, z[0] - 0.02);
  for (let up = 0.3; up <= y; up += 0.3)
    k.cyl(0.015, 0.4, STEEL, ladder, up, z[0] - 0.02, 0, 0, Math.PI / 2, 8);
}
