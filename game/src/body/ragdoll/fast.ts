// fast.ts: keeps fast bodies on their side of thin walls. Thrown by a machine or a blast, a body flies further in one
// step than a wall is thick: its parts would end behind it, or inside with no way back.

import type { Ragdoll } from './ragdoll';

const FAST2 = 144; // (m/s)2: from 12 m/s on, 10 cm a step
const FLUNG2 = 100; // (m/s)2 of the body as a whole. At a gallop only the paws are fast, and find their own way over things
const BEFORE = 0.005; // m that a particle keeps from the face it came upon
const CORNER = 3; // faces that can stop it one after another

/** `maxV2` is the square of its fastest particle's speed, (m/s)2; `awake` whether its muscles act. */
export function isFast(r: Ragdoll, maxV2: number, awake: boolean): boolean {
  if (maxV2 < FAST2) return false;
  if (!awake) return true;
  const { xs, px, _ih } = r;
  const o = 3 * r.def.ROOT;
  const [x, y, z] = [xs[o] - px[o], xs[o + 1] - px[o + 1], xs[o + 2] - px[o + 2]];
  return (x * x + y * y + z * z) * _ih * _ih >= FLUNG2;
}

/** Every particle whose way since the start of the step leads into a box goes back before the face that it entered by. */
export function holdBack(r: Ragdoll): void {
  for (let i = 0; i < r.def.NP; i++) {
    if (r.attached[i]) continue;
    for (let n = 0; n < CORNER && goesBack(r, 3 * i); n++);
  }
}

const way = { axis: 0, face: 0, t: 0 }; // to the first face

function goesBack(r: Ragdoll, o: number): boolean {
  const { nearBoxes, nearCount } = r;
  const { boxes } = r.world;
  way.t = 2;
  for (let n = 0; n < nearCount; n++) meet(r, o, boxes, nearBoxes[n] * 6);
  if (way.t > 1) return false;
  const side = r._safe[o + way.axis] < way.face ? -1 : 1;
  r.x[o + way.axis] = way.face + side * BEFORE;
  return true;
}

/** Keeps the face of the box at offset k by which the particle entered it, when none was met earlier on its way. */
function meet({ x, _safe }: Ragdoll, o: number, boxes: Float32Array, k: number): void {
  let enter = -1;
  let leave = 1;
  let axis = 0;
  let face = 0;
  for (let a = 0; a < 3; a++) {
    const from = _safe[o + a];
    const move = x[o + a] - from;
    const min = boxes[k + a];
    const max = boxes[k + 3 + a];
    if (from <= min ? from + move <= min : from >= max && from + move >= max) return;
    if (from > min && from < max) {
      if (move !== 0) leave = Math.min(leave, ((move > 0 ? max : min) - from) / move);
      continue;
    }
    const near = from <= min ? min : max;
    const t = (near - from) / move;
    if (t > enter) {
      enter = t;
      axis = a;
      face = near;
    }
    leave = Math.min(leave, ((near === min ? max : min) - from) / move);
  }
  if (enter < 0 || enter > leave || enter >= way.t) return; // began inside, or passes by
  way.t = enter;
  way.axis = axis;
  way.face = face;
}
