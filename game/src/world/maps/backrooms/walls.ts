// walls.ts: where the maze has walls, doorways and pillars, and the blocks of which they are built.

import type { Color } from 'three';
import type { BoxSpec } from '../../course';
import type { World } from '../../world';
import { builtCells, CEILING, CELL, CELLS, hash, mod, ZONE_CELLS } from './hash';
import { isOpen, kindOfCell } from './zones';

export const WALL = 0xcdb85e;
export const STAINED = 0xbfa94f; // also columns
export const ROWS = 3; // of blocks, one above the other
export const COLUMNS = CELL; // of 1 m, in a wall as long as a cell
export const THICK = 0.16; // m, of a wall
export const BLOCK = CEILING / ROWS; // m, height of one
const PILLAR = 0.5; // m

/** Each cell owns its east side, 0, and its south side, 1. A pillar stands on its north-west corner. */
export type EdgeSide = 0 | 1;
export const PILLAR_EDGE = 2;

/** A piece of wall that breaks as a whole. All its copies share their key. */
export interface BlockSpec {
  readonly ref: BoxSpec;
  readonly key: string; // periodic cell, edge, column and row
  readonly row: number; // from the floor
  readonly col: number; // from the north or west end
  readonly edge: EdgeSide | typeof PILLAR_EDGE;
}

/** Null where there is no wall; `door` is the column that is left out, -1 in a solid one. */
export function edgeOf(wi: number, wj: number, e: EdgeSide): { door: number } | null {
  if (hash(wi, wj, e) > 0.37) return null;
  const inside = mod(e === 0 ? wi : wj, ZONE_CELLS) < ZONE_CELLS - 1;
  if (inside && isOpen(kindOfCell(wi, wj))) return null;
  const door = hash(wi, wj, e + 5) < 0.45 ? Math.floor(COLUMNS * hash(wi, wj, e + 9)) : -1;
  return { door };
}

export function pillarAt(wi: number, wj: number): boolean {
  if (hash(wi, wj, 3) >= 0.1) return false;
  const inside = mod(wi, ZONE_CELLS) > 0 && mod(wj, ZONE_CELLS) > 0;
  return !(inside && isOpen(kindOfCell(wi, wj)));
}

export function blockKey(wi: number, wj: number, edge: number, col: number, row: number): string {
  return `${mod(wi, CELLS)},${mod(wj, CELLS)},${edge === PILLAR_EDGE ? 'p' : edge},${col},${row}`;
}

export function buildWalls(W: World): BlockSpec[] {
  const blocks: BlockSpec[] = [];
  for (const [wi, wj] of builtCells()) {
    for (const e of [0, 1] as const) {
      const wall = edgeOf(wi, wj, e);
      if (!wall) continue;
      for (let col = 0; col < COLUMNS; col++) {
        if (col !== wall.door) blocks.push(...stack(W, wi, wj, e, col));
      }
    }
    if (pillarAt(wi, wj)) blocks.push(...stack(W, wi, wj, PILLAR_EDGE, 0));
  }
  return blocks;
}

function stack(W: World, wi: number, wj: number, edge: BlockSpec['edge'], col: number): BlockSpec[] {
  const west = CELL * wi;
  const north = CELL * wj;
  const along = col + 0.5;
  const [x, z, sx, sz] =
    edge === 0
      ? [west + CELL, north + along, THICK, 1]
      : edge === 1
        ? [west + along, north + CELL, 1, THICK]
        : [west, north, PILLAR, PILLAR];
  return Array.from({ length: ROWS }, (_, row) => {
    const stain = hash(Math.floor(7 * x), Math.floor(7 * z), row + 11);
    const ref = W._box(x, BLOCK * (row + 0.5), z, sx, BLOCK, sz, stain < 0.12 ? STAINED : WALL);
    age(ref.color, stain, row);
    return { ref, key: blockKey(wi, wj, edge, col, row), row, col, edge };
  });
}

/** No two are quite alike, and damp creeps up from the floor. */
function age(color: Color, stain: number, row: number): void {
  color.multiplyScalar((0.94 + 0.08 * stain) * (row === 0 ? 0.95 : 1));
}
