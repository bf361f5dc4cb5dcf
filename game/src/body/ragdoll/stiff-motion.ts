// stiff-motion.ts: how a body moves as a whole: the velocities that its particles would have if no joint gave way.

import type { Ragdoll } from './ragdoll';
import { addSpin, clearSpin, solveSpin, turn } from './spin';

const middle = { x: 0, y: 0, z: 0 };
const mean = {
  x: 0,
  y: 0,
  z: 0,
  set(x: number, y: number, z: number) {
    mean.x = x;
    mean.y = y;
    mean.z = z;
  },
};

/** Writes x, y, z in m/s for every particle. */
export function stiffMotion(rag: Ragdoll, out: Float32Array): void {
  const { x, px, attached, detached, _ih: ih } = rag;
  const { MASS, NP } = rag.def;
  rag.com(middle);
  rag.comVel(mean);
  clearSpin();
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (attached[i] || detached[i]) continue;
    const vx = (x[o] - px[o]) * ih - mean.x;
    const vy = (x[o + 1] - px[o + 1]) * ih - mean.y;
    const vz = (x[o + 2] - px[o + 2]) * ih - mean.z;
    addSpin(MASS[i], x[o] - middle.x, x[o + 1] - middle.y, x[o + 2] - middle.z, vx, vy, vz);
  }
  if (!solveSpin()) turn.fill(0);
  for (let o = 0; o < out.length; o += 3) {
    const rx = x[o] - middle.x;
    const ry = x[o + 1] - middle.y;
    const rz = x[o + 2] - middle.z;
    out[o] = mean.x + turn[1] * rz - turn[2] * ry;
    out[o + 1] = mean.y + turn[2] * rx - turn[0] * rz;
    out[o + 2] = mean.z + turn[0] * ry - turn[1] * rx;
  }
}
