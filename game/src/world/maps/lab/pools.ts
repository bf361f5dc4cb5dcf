// pools.ts: the lab's two pools and the basins that hold their water.

import type { Pool } from '../../course';
import type { World } from '../../world';
import { block, type Span } from '../blocks';
import { PAINT } from './paint';

const LEVELS = { lip: 0.04, water: -0.12, floor: -2.35 };

/** One in the hall, and one outside that people wade into and cars drive into. */
export function digPools(W: World): void {
  const ramp = { x0: 20, x1: 36 };
  W.pool = { x0: -8, x1: -2, z0: 7, z1: 12, ...LEVELS };
  W.pool2 = { x0: 20, x1: 46, z0: -42, z1: -36, ...LEVELS, ramp };
  W.pools = [W.pool, W.pool2];
  basin(W, W.pool);
  wadingBasin(W, W.pool2, ramp);
}

const WALL = 0.35; // m, of a basin
const SLAB = 0.3; // m, its bottom

/** A bottom and four walls that stand proud of the floor as a coping. */
function basin(W: World, { x0, x1, z0, z1, floor, lip }: Pool): void {
  const up: Span = [floor - SLAB, lip];
  block(W, [x0, x1], [floor - SLAB, floor], [z0, z1], PAINT.basin);
  block(W, [x0 - WALL, x1 + WALL], up, [z0 - WALL, z0], PAINT.basinWall);
  block(W, [x0 - WALL, x1 + WALL], up, [z1, z1 + WALL], PAINT.basinWall);
  block(W, [x0 - WALL, x0], up, [z0, z1], PAINT.basinWall);
  block(W, [x1, x1 + WALL], up, [z0, z1], PAINT.basinWall);
}

/** A ramp of 5 cm steps leads from the open edge at x0 down to the deep part. The first two steps stay dry. */
function wadingBasin(W: World, { x0, x1, z0, z1, floor, lip }: Pool, ramp: NonNullable<Pool['ramp']>): void {
  const under = floor - SLAB;
  const steps = Math.round(-floor / 0.05);
  const tread = (ramp.x1 - ramp.x0) / steps;
  for (let k = 0; k < steps; k++) {
    const x = ramp.x0 + k * tread;
    block(W, [x, x + tread], [under, (floor * (k + 0.5)) / steps], [z0, z1], PAINT.ramp);
  }
  block(W, [ramp.x1, x1], [under, floor], [z0, z1], PAINT.basin);
  block(W, [x0, x1 + WALL], [under, lip], [z0 - WALL, z0], PAINT.basinWall);
  block(W, [x0, x1 + WALL], [under, lip], [z1, z1 + WALL], PAINT.basinWall);
  block(W, [x1, x1 + WALL], [under, lip], [z0, z1], PAINT.basinWall);
}
