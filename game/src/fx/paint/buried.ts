// buried.ts: sides of boxes that nobody can see, because another box lies against them. Modelled ground is baked into
// columns by the ten thousand, and nearly all of their sides are such: they would take the room that the others need.

import type { World } from '../../world/world';

const MANY = 4000; // boxes: a built-in map has fewer, and room for all
const TOUCHES = 0.01; // m
const RISER = 0.06; // m of a side that may show: between two columns of a slope

const near = new Int32Array(1024);

/** For each box a bit for each of its sides: +y -y +z -z +x -x. Null on a map that has room for all. */
export function buriedSides(world: World): Uint8Array | null {
  const { boxes, boxCount } = world;
  if (boxCount < MANY) return null;
  const buried = new Uint8Array(boxCount);
  for (let b = 0; b < boxCount; b++) {
    const k = 6 * b;
    const found = world.boxesIn(boxes[k], boxes[k + 2], boxes[k + 3], boxes[k + 5], near);
    if (found === near.length) continue;
    if (boxes[k + 1] < TOUCHES && !world.inHole(boxes[k], boxes[k + 2])) buried[b] |= 0b10;
    for (let side = 2; side < 6; side++) if (isCovered(boxes, k, side, found)) buried[b] |= 1 << side;
  }
  return buried;
}

/** Whether boxes stand along the whole side, nearly as high as the side itself. */
function isCovered(boxes: Float32Array, k: number, side: number, found: number): boolean {
  const across = side < 4 ? 2 : 0; // axis of its normal
  const along = 2 - across;
  const beyond = side % 2 === 0 ? boxes[k + 3 + across] + TOUCHES : boxes[k + across] - TOUCHES;
  const lowest = boxes[k + 1] + TOUCHES;
  const highest = boxes[k + 4] - RISER;
  const end = boxes[k + 3 + along] - TOUCHES;
  let reached = boxes[k + along];
  while (reached < end) {
    let next = reached;
    for (let i = 0; i < found; i++) {
      const o = 6 * near[i];
      if (boxes[o + across] > beyond || boxes[o + 3 + across] < beyond) continue;
      if (boxes[o + 1] > lowest || boxes[o + 4] < highest) continue;
      if (boxes[o + along] <= reached + TOUCHES) next = Math.max(next, boxes[o + 3 + along]);
    }
    if (next <= reached) return false;
    reached = next;
  }
  return true;
}
