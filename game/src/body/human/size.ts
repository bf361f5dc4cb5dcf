// size.ts: the gait makes poses for people of 1.75 m; this brings them to the size of others, and back.

import { NP, P } from '../skeleton/particles';
import type { Human } from './human';

/** All keep their feet on the ground, or their seat on the chair. */
export function scaleTargets(h: Human, T: Float32Array): void {
  const size = h.def.scale ?? 1;
  if (size === 1) return;
  const { mode, root } = h.loco;
  const seated = mode === 'sit';
  const x = seated ? T[3 * P.PELVIS] : root.x;
  const y = seated ? T[3 * P.PELVIS + 1] : root.y;
  const z = seated ? T[3 * P.PELVIS + 2] : root.z;
  for (let o = 0; o < 3 * h.def.NP; o += 3) {
    T[o] = x + size * (T[o] - x);
    T[o + 1] = y + size * (T[o + 1] - y);
    T[o + 2] = z + size * (T[o + 2] - z);
  }
}

const standard = new Float32Array(3 * NP);

/** The body as it is, at the size that the gait thinks in: the next target pose brings it back to its own. */
export function bodyForGait({ def: { scale = 1 }, loco: { root }, rag: { x } }: Human): Float32Array {
  if (scale === 1) return x;
  for (let o = 0; o < standard.length; o += 3) {
    standard[o] = root.x + (x[o] - root.x) / scale;
    standard[o + 1] = root.y + (x[o + 1] - root.y) / scale;
    standard[o + 2] = root.z + (x[o + 2] - root.z) / scale;
  }
  return standard;
}

const JUMP = 0.3; // m a frame: it was put somewhere else

/** Poses are scaled about the root: a foot that stands would slide along with it. */
export function keepFeetPlanted({ def: { scale = 1 }, loco: { root, feet }, _rootAt }: Human): void {
  if (scale === 1) return;
  const dx = root.x - _rootAt.x;
  const dz = root.z - _rootAt.z;
  _rootAt.copy(root);
  if (Math.abs(dx) + Math.abs(dz) > JUMP) return;
  const share = 1 - 1 / scale;
  for (const { swing, pos } of feet) {
    if (swing) continue;
    pos.x += share * dx;
    pos.z += share * dz;
  }
}
