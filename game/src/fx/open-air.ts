// open-air.ts: whether a small thing in flight could meet anything in its next step. Most of them are in open air, and to
// ask the world costs more than this.

import { SHARE } from '../world/rays';
import type { Out3, World } from '../world/world';

const MISSED = 2; // share of the way, as the world says it

/** `World.alongWay`, for what is seldom near anything. */
export function meetWorld(world: World, way: Float64Array, normal: Out3): void {
  way[SHARE] = MISSED;
  if (mayMeet(world, way, 0)) world.alongWay(way, normal);
}

/** Whether the floor or a box lies within `margin` m of the way from way[0..2] to way[3..5]. */
export function mayMeet(world: World, way: Float64Array, margin: number): boolean {
  if (way[4] < margin) return true;
  const { boxes, _gridN, _cellStart, _cellItems } = world;
  const x0 = Math.min(way[0], way[3]) - margin;
  const y0 = Math.min(way[1], way[4]) - margin;
  const z0 = Math.min(way[2], way[5]) - margin;
  const x1 = Math.max(way[0], way[3]) + margin;
  const y1 = Math.max(way[1], way[4]) + margin;
  const z1 = Math.max(way[2], way[5]) + margin;
  const lastColumn = world._cell(x1);
  const lastRow = world._cell(z1);
  for (let row = world._cell(z0); row <= lastRow; row++) {
    for (let column = world._cell(x0); column <= lastColumn; column++) {
      const cell = row * _gridN + column;
      for (let c = _cellStart[cell]; c < _cellStart[cell + 1]; c++) {
        const b = 6 * _cellItems[c];
        if (x1 < boxes[b] || y1 < boxes[b + 1] || z1 < boxes[b + 2]) continue;
        if (x0 <= boxes[b + 3] && y0 <= boxes[b + 4] && z0 <= boxes[b + 5]) return true;
      }
    }
  }
  return false;
}
