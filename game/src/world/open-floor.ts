// open-floor.ts: where there is nothing but bare floor. Walkers and their feet ask a hundred times in a frame what stands in
// their way and how high the ground is there, and 95 times nothing does: then one look at a table answers.

import { boxesIn } from './box-grid';
import type { World } from './world';

const CELL = 0.5; // m, side of a cell
const OPEN = 1;
const TAKEN = 2; // 0: nobody has come there yet

/** m that are free around all of an open cell. */
export const ROOM = 0.5;
/** m: whose feet are so near to the floor meets what stands on it, and nothing else. */
export const LOW = 0.3;
const OVERHEAD = 2; // m over the floor: what begins higher is out of the way of everybody so low
const THICK = 0.1; // m, of a door

const near = new Int32Array(1024); // boxes

export function makeOpenFloor(W: World): void {
  W._openN = Math.ceil((2 * W.half) / CELL);
  W._open = new Uint8Array(W._openN * W._openN);
}

/** Whether no box, pool, door or edge of the field lies within ROOM m of a place. What moves is not asked. */
export function isOpen(W: World, x: number, z: number): boolean {
  const n = W._openN;
  const i = Math.floor((x + W.half) / CELL);
  const j = Math.floor((z + W.half) / CELL);
  if (!(i >= 0 && j >= 0 && i < n && j < n)) return false;
  const known = W._open[j * n + i];
  return known === 0 ? explore(W, i, j) : known === OPEN;
}

function explore(W: World, i: number, j: number): boolean {
  const x0 = i * CELL - W.half - ROOM;
  const z0 = j * CELL - W.half - ROOM;
  const side = CELL + 2 * ROOM;
  const open = isBare(W, x0, z0, x0 + side, z0 + side);
  W._open[j * W._openN + i] = open ? OPEN : TAKEN;
  return open;
}

function isBare(W: World, x0: number, z0: number, x1: number, z1: number): boolean {
  const { half, doorSpecs, _boxList } = W;
  if (Math.min(x0, z0) < -half || Math.max(x1, z1) > half || !W.isFloor(x0, z0, x1, z1)) return false;
  for (const { x, z, w } of doorSpecs) {
    const reach = w + THICK; // a leaf swings about its hinge, a pane begins there
    if (x + reach > x0 && x - reach < x1 && z + reach > z0 && z - reach < z1) return false;
  }
  const count = boxesIn(W, x0, z0, x1, z1, near, near.length);
  if (count === near.length) return false;
  for (let n = 0; n < count; n++) {
    const { min, max } = _boxList[near[n]]; // also of one that is gone: it may come back
    if (max[1] <= 0 || min[1] > OVERHEAD) continue;
    if (max[0] > x0 && min[0] < x1 && max[2] > z0 && min[2] < z1) return false;
  }
  return true;
}
