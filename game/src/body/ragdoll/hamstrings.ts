// hamstrings.ts: what keeps a slack body from folding like a knife. The muscles at the back of the thigh run from the seat to
// the shin: stretched, they stop a hip that bends over a straight knee, and slacken as the knee bends.

import { P } from '../skeleton/particles';
import { D2R } from './constants';
import type { Ragdoll } from './ragdoll';

const TAUT = 75 * D2R; // bend of the hip at which they stop it over a straight knee
const RELIEF = 0.2; // rad more for each rad that the knee is bent
const LEAN = 15 * D2R; // of the line from hips to spine, backwards, for somebody who stands
const SHARE = 0.3; // of what is too much, per step

// The hip at hand: spine, hip and knee; how its bend changes as each of them moves, 1/m; and the bend beyond what the
// hamstrings allow, rad.
const parts = new Uint8Array([P.SPINE, 0, 0]);
const way = new Float64Array(9);
const excess = new Float64Array(1);

export function stretchHamstrings(rag: Ragdoll): void {
  const { def, detached, fractured } = rag;
  if (def.kind !== 'human') return;
  for (let s = 0; s < 2; s++) {
    const whole = !fractured[4 + s] && !fractured[6 + s] && detached[P.ANK_L + s] === detached[P.SPINE];
    if (!whole) continue;
    parts[1] = P.HIP_L + s;
    parts[2] = P.KNEE_L + s;
    if (isStretched(rag.x, parts[1] * 3, parts[2] * 3, (P.ANK_L + s) * 3)) unbend(rag);
  }
}

const SPINE = P.SPINE * 3;
const FAR = Math.cos(60 * D2R) ** 2; // a hip bent less than that is far from its limit

function isStretched(x: Float32Array, hip: number, knee: number, ankle: number): boolean {
  const ux = x[SPINE] - x[hip];
  const uy = x[SPINE + 1] - x[hip + 1];
  const uz = x[SPINE + 2] - x[hip + 2];
  const vx = x[knee] - x[hip];
  const vy = x[knee + 1] - x[hip + 1];
  const vz = x[knee + 2] - x[hip + 2];
  const uv = ux * vx + uy * vy + uz * vz;
  const u2 = ux * ux + uy * uy + uz * uz;
  const v2 = vx * vx + vy * vy + vz * vz;
  if (uv < 0 && uv * uv > FAR * u2 * v2) return false;
  const wx = x[ankle] - x[knee];
  const wy = x[ankle + 1] - x[knee + 1];
  const wz = x[ankle + 2] - x[knee + 2];
  const uLength = Math.sqrt(u2);
  const vLength = Math.sqrt(v2);
  const wLength = Math.sqrt(wx * wx + wy * wy + wz * wz);
  const cos = uv / (uLength * vLength);
  const cosKnee = (vx * wx + vy * wy + vz * wz) / (vLength * wLength);
  const bend = Math.PI - Math.acos(Math.min(1, cos)) + LEAN;
  excess[0] = bend - TAUT - RELIEF * Math.acos(Math.max(-1, Math.min(1, cosKnee)));
  if (!(excess[0] > 0)) return false;

  // Across each of the two lines, in their plane
  const sin = Math.max(0.1, Math.sqrt(1 - cos * cos));
  const across = 1 / (uLength * vLength * sin);
  const alongU = cos / (u2 * sin);
  const alongV = cos / (v2 * sin);
  way[0] = across * vx - alongU * ux;
  way[1] = across * vy - alongU * uy;
  way[2] = across * vz - alongU * uz;
  way[6] = across * ux - alongV * vx;
  way[7] = across * uy - alongV * vy;
  way[8] = across * uz - alongV * vz;
  for (let axis = 0; axis < 3; axis++) way[3 + axis] = -way[axis] - way[6 + axis];
  return true;
}

/** Opens the hip by a share of the excess. That stops its bending, and gives it no speed the other way. */
function unbend({ x, px, invM }: Ragdoll): void {
  let ease = 0; // 1/(kg m2)
  let rate = 0; // rad by which the hip bends in this step
  for (let n = 0; n < 9; n++) {
    const i = parts[(n / 3) | 0];
    const o = i * 3 + (n % 3);
    ease += invM[i] * way[n] * way[n];
    rate += way[n] * (x[o] - px[o]);
  }
  const back = SHARE * excess[0];
  const still = back - Math.min(back, Math.max(0, rate)); // what moves without speed
  for (let n = 0; n < 9; n++) {
    const i = parts[(n / 3) | 0];
    const o = i * 3 + (n % 3);
    const push = (invM[i] * way[n]) / ease;
    x[o] -= push * back;
    px[o] -= push * still;
  }
}
