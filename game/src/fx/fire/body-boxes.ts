// body-boxes.ts: the box around each body, taken once a frame: hundreds of drops and patches then ask only the few bodies
// that they may reach, whatever their size and however far their pieces lie.

import type { Creature } from '../../body/creature/creature';

let boxes = new Float32Array(6 * 64); // m: least x, y, z, then most x, y, z of each

export function measureBodies(creatures: readonly Creature[]): void {
  if (boxes.length < 6 * creatures.length) boxes = new Float32Array(12 * creatures.length);
  for (let n = 0; n < creatures.length; n++) measure(creatures[n], 6 * n);
}

function measure({ def: { NP, RADIUS }, rag: { x } }: Creature, b: number): void {
  for (let k = 0; k < 3; k++) {
    let least = Number.POSITIVE_INFINITY;
    let most = Number.NEGATIVE_INFINITY;
    for (let i = 0; i < NP; i++) {
      const at = x[3 * i + k];
      const r = RADIUS[i];
      if (at - r < least) least = at - r;
      if (at + r > most) most = at + r;
    }
    boxes[b + k] = least;
    boxes[b + 3 + k] = most;
  }
}

const place = new Float64Array(6); // m, as the boxes

/** Of which `isThere` tells whether a body reaches into it: handed over for each body, its sides would all be allocated. */
export function lookInto(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number): void {
  place[0] = x0;
  place[1] = y0;
  place[2] = z0;
  place[3] = x1;
  place[4] = y1;
  place[5] = z1;
}

/** Whether the n-th body reaches into the place. */
export function isThere(n: number): boolean {
  const b = 6 * n;
  return (
    boxes[b] <= place[3] &&
    boxes[b + 3] >= place[0] &&
    boxes[b + 2] <= place[5] &&
    boxes[b + 5] >= place[2] &&
    boxes[b + 1] <= place[4] &&
    boxes[b + 4] >= place[1]
  );
}

/** Whether the n-th and the m-th body come within `gap` m of each other. */
export function comeNear(n: number, m: number, gap: number): boolean {
  const b = 6 * m;
  for (let k = 0; k < 3; k++) {
    place[k] = boxes[b + k] - gap;
    place[3 + k] = boxes[b + 3 + k] + gap;
  }
  return isThere(n);
}
