// pools.ts: a custom map's pools, and what keeps bodies in them. The floor plane has a hole there, so without walls and a
// bottom whoever falls in sinks for ever.

import type { Pool, Rect } from '../../course';
import type { Box } from './bake';
import { BOX_NUMBERS, type CompiledMap, type MapPool } from './format';

const LIP = 0.04; // m
const SHALLOWEST = 0.2; // m
const THICK = 0.5; // m, of hidden walls and bottoms

/** `basins` are for the world to hide: they stand behind the map's own walls, and in their place where it has none. */
export function poolsOf(map: CompiledMap): { pools: Pool[]; basins: Box[] } {
  const { level, pools: given } = map.water;
  const pools = given.map(({ x0, x1, z0, z1, floor }): Pool => {
    const bottom = Math.min(floor, level - SHALLOWEST, lowestIn(map, { x0, x1, z0, z1, floor }));
    return { x0, x1, z0, z1, lip: LIP, water: level, floor: bottom };
  });
  return { pools, basins: pools.flatMap((pool) => basin(pool, pools)) };
}

/** Of the map's own boxes in a pool: often its water is but a sheet, and says nothing of its depth. */
function lowestIn({ boxes, water }: CompiledMap, { x0, x1, z0, z1 }: MapPool): number {
  let lowest = water.level;
  for (let k = 0; k < boxes.length; k += BOX_NUMBERS) {
    const isIn = boxes[k] < x1 && boxes[k + 3] > x0 && boxes[k + 2] < z1 && boxes[k + 5] > z0;
    if (isIn) lowest = Math.min(lowest, boxes[k + 4]);
  }
  return lowest;
}

function basin(pool: Pool, all: readonly Pool[]): Box[] {
  const { x0, x1, z0, z1, floor } = pool;
  const under = floor - THICK;
  const [west, east, north, south] = [x0 - THICK, x1 + THICK, z0 - THICK, z1 + THICK];
  const sides: Rect[] = [
    { x0: west, x1: x0, z0: north, z1: south },
    { x0: x1, x1: east, z0: north, z1: south },
    { x0, x1, z0: north, z1: z0 },
    { x0, x1, z0: z1, z1: south },
  ];
  const walls = sides.flatMap((side) => banks(side, all));
  return [
    [x0, under, z0, x1, floor, z1],
    ...walls
      .filter(({ top }) => top > floor)
      .map((wall): Box => [wall.x0, under, wall.z0, wall.x1, wall.top, wall.z1]),
  ];
}

/** A strip beside a pool reaches up to the ground, or to the bottom of another pool. */
function banks(side: Rect, pools: readonly Pool[]): (Rect & { top: number })[] {
  const dry = pools.reduce((parts, pool) => parts.flatMap((part) => without(part, pool)), [side]);
  const wet = pools.map((pool) => ({ ...common(side, pool), top: pool.floor }));
  return [...dry.map((part) => ({ ...part, top: 0 })), ...wet].filter(
    (part) => part.x1 > part.x0 && part.z1 > part.z0,
  );
}

const common = (a: Rect, b: Rect): Rect => ({
  x0: Math.max(a.x0, b.x0),
  x1: Math.min(a.x1, b.x1),
  z0: Math.max(a.z0, b.z0),
  z1: Math.min(a.z1, b.z1),
});

function without(from: Rect, hole: Rect): Rect[] {
  const cut = common(from, hole);
  if (cut.x0 >= cut.x1 || cut.z0 >= cut.z1) return [from];
  return [
    { ...from, x1: cut.x0 },
    { ...from, x0: cut.x1 },
    { ...cut, z0: from.z0, z1: cut.z0 },
    { ...cut, z0: cut.z1, z1: from.z1 },
  ].filter((part) => part.x1 > part.x0 && part.z1 > part.z0);
}
