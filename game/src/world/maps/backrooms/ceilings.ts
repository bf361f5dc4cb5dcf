// ceilings.ts: what lies overhead, what bears it, and the barrier around the one open floor.

import type { World } from '../../world';
import { about, block, post, type Span } from '../blocks';
import { builtZones, CEILING, CELL, HALF, hash, ZONE, ZONE_CELLS } from './hash';
import { STAINED } from './walls';
import { OPEN, ZDOWN, type ZoneKind, zoneKind, zoneNumber } from './zones';

const CEIL = 0xf4f0da;
const RAIL = 0x8e8a7c;
/**
 * The slab lies on top of the room's height, so its underside is the ceiling that is seen.
 */
const SLAB: Span = [CEILING, CEILING + 0.1];
const HALL_COLUMN = 0.9; // m
const ATRIUM_COLUMN = 0.8;
const NO_SHADOW = { shadow: false };

/** A ring of four slabs around an atrium's opening, from the zone's corner: two across, two between them. */
export const RING: readonly (readonly [x: Span, z: Span])[] = [
  [
    [0, ZONE],
    [0, OPEN[0]],
  ],
  [
    [0, ZONE],
    [OPEN[1], ZONE],
  ],
  [[0, OPEN[0]], OPEN],
  [[OPEN[1], ZONE], OPEN],
];

/**
 * All pairs of the opening's two bounds: with 4 and 12 these are (4, 4), (4, 12), (12, 4) and (12,
 * 12).
 */
export const CORNERS = OPEN.flatMap((x) => OPEN.map((z) => [x, z] as const));

/**
 * Works zone by zone, with spans counted from the zone's corner and moved into the world by
 * `from`. An atrium gets the ring, which leaves its middle open; any other kind gets one slab over
 * the whole zone.
 */
export function buildCeilings(W: World): void {
  for (const [zx, zz] of builtZones()) {
    const kind = zoneKind(zx, zz);
    const [x0, z0] = [ZONE * zx, ZONE * zz];
    const slabs =
      kind === 'atrium'
        ? RING
        : [
            [
              [0, ZONE],
              [0, ZONE],
            ] as const,
          ];
    for (const [x, z] of slabs) ceiling(W, from(x0, x), from(z0, z));
    columns(W, kind, x0, z0);
    if (zoneNumber(zx, zz) === ZDOWN) barrier(W, x0, z0);
  }
}

const from = (corner: number, [a, b]: Span): Span => [corner + a, corner + b];

function ceiling(W: World, x: Span, z: Span): void {
  const [cx, cz] = [clipped(x), clipped(z)];
  // Zones may reach past the built square. What is left of a slab after clipping must be at least
  // 1 cm wide; one wholly outside comes out of `clipped` with a negative width and is dropped here
  // too.
  if (Math.min(cx[1] - cx[0], cz[1] - cz[0]) >= 0.01) block(W, cx, SLAB, cz, CEIL, NO_SHADOW);
}

const clipped = ([a, b]: Span): Span => [Math.max(a, -HALF), Math.min(b, HALF)];

function columns(W: World, kind: ZoneKind, x0: number, z0: number): void {
  if (kind === 'hall') {
    // Starting from 1 keeps columns off the zone's border: four cells a side give 3 by 3 columns.
    for (let i = 1; i < ZONE_CELLS; i++) {
      for (let j = 1; j < ZONE_CELLS; j++) column(W, x0 + CELL * i, z0 + CELL * j, HALL_COLUMN);
    }
  }
  if (kind === 'atrium') for (const [x, z] of CORNERS) column(W, x0 + x, z0 + z, ATRIUM_COLUMN);
}

function column(W: World, x: number, z: number, side: number): void {
  if (Math.abs(x) <= HALF && Math.abs(z) <= HALF) post(W, x, z, side, [0, CEILING], STAINED);
}

/** With a gap on one side: the way in on foot. */
function barrier(W: World, x0: number, z0: number): void {
  // Hashed from the zone's number, not its position, so that all copies have their gap on the same
  // side.
  const open = Math.floor(4 * hash(ZDOWN, 0, 90));
  for (let side = 0; side < 4; side++) {
    // Sides 0 and 1 run along X, 2 and 3 along Z; even ones stand at the opening's lower bound,
    // odd ones at the upper. The rail's middle is 5 cm outside the hole: 3.95 or 12.05.
    const across = about(side % 2 === 0 ? OPEN[0] - 0.05 : OPEN[1] + 0.05, 0.1);
    // Rails run from 4.4 to 11.6, between the faces of columns 0.8 m wide at 4 and 12. The gap
    // from 7.3 to 8.7 is 1.4 m wide, in the middle of the side.
    const pieces: Span[] =
      side === open
        ? [
            [4.4, 7.3],
            [8.7, 11.6],
          ]
        : [[4.4, 11.6]];
    for (const along of pieces) {
      const [x, z] = side < 2 ? [along, across] : [across, along];
      block(W, from(x0, x), [0, 1.05], from(z0, z), RAIL);
    }
  }
}
