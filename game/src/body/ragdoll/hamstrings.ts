// hamstrings.ts: what keeps a slack body from folding like a knife. The muscles at the back of the thigh cross hip and knee:
// stretched, they stop a hip that bends over a straight knee, and bend the knee of one that is pressed on.

import { D2R, SLACK } from './constants';
import type { Ragdoll } from './ragdoll';
import { P } from '../skeleton/particles';

// Their length grows with the bend of the hip and shrinks with that of the knee, by the lever arms there of about 6.5
// and 3.5 cm. They are taut when hip - RELIEF * knee reaches TAUT, both angles being 0 for somebody who stands.
const RELIEF = 0.55;
const TAUT = 85 * D2R;
const SHARE = 0.5; // of what is too much, per step

/** Offsets of spine, hip, knee and ankle, and how the joint's bend changes as each of them moves. */
const at = new Int32Array(4);
const way = new Float64Array(12); // 1/m

export function stretchHamstrings(rag: Ragdoll): void {
  if (rag.def.kind !== 'human') return;
  for (let s = 0; s < 2; s++) {
    const { k, severed, fractured } = rag;
    if (k[P.KNEE_L + s] > SLACK || severed[4 + s] || severed[6 + s] || fractured[4 + s] || fractured[6 + s]) continue;
    at[0] = P.SPINE * 3;
    at[1] = (P.HIP_L + s) * 3;
    at[2] = (P.KNEE_L + s) * 3;
    at[3] = (P.ANK_L + s) * 3;
    const excess = measure(rag.x);
    if (excess > 0) release(rag, excess);
  }
}

function measure(x: Float32Array): number {
  const [a, b, c, d] = at;
  const ux = x[a] - x[b];
  const uy = x[a + 1] - x[b + 1];
  const uz = x[a + 2] - x[b + 2];
  const vx = x[c] - x[b];
  const vy = x[c + 1] - x[b + 1];
  const vz = x[c + 2] - x[b + 2];
  const uv = ux * vx + uy * vy + uz * vz;
  if (uv < 0) return 0; // less than a right angle
  const wx = x[d] - x[c];
  const wy = x[d + 1] - x[c + 1];
  const wz = x[d + 2] - x[c + 2];
  const u = Math.sqrt(ux * ux + uy * uy + uz * uz);
  const v = Math.sqrt(vx * vx + vy * vy + vz * vz);
  const w = Math.sqrt(wx * wx + wy * wy + wz * wz);
  const cosHip = uv / (u * v);
  const cosKnee = (vx * wx + vy * wy + vz * wz) / (v * w);
  const hip = Math.PI - Math.acos(Math.min(1, cosHip));
  const knee = Math.acos(Math.max(-1, Math.min(1, cosKnee)));
  const excess = hip - RELIEF * knee - TAUT;
  if (excess <= 0) return 0;
  // d(angle between p and q) / dp = -(q/|q| - cos p/|p|) / (|p| sin)
  const sinHip = Math.max(0.1, Math.sqrt(1 - cosHip * cosHip));
  const sinKnee = Math.max(0.1, Math.sqrt(Math.max(0, 1 - cosKnee * cosKnee)));
  for (let i = 0; i < 3; i++) {
    const un = (x[a + i] - x[b + i]) / u;
    const vn = (x[c + i] - x[b + i]) / v;
    const wn = (x[d + i] - x[c + i]) / w;
    const ga = (vn - cosHip * un) / (u * sinHip);
    const gc = (un - cosHip * vn) / (v * sinHip);
    const kv = (RELIEF * (wn - cosKnee * vn)) / (v * sinKnee); // by the thigh's direction
    const kw = (RELIEF * (vn - cosKnee * wn)) / (w * sinKnee); // by the shin's
    way[i] = ga;
    way[3 + i] = -ga - gc - kv;
    way[6 + i] = gc + kv - kw;
    way[9 + i] = kw;
  }
  return excess;
}

/** Straightens the hip and bends the knee. It stops their motion and gives them none. */
function release({ x, px, invM }: Ragdoll, excess: number): void {
  let give = 0; // 1/(kg m2)
  let rate = 0; // rad in one step
  for (let n = 0; n < 4; n++) {
    const o = at[n];
    const w = invM[o / 3];
    for (let i = 0; i < 3; i++) {
      const g = way[3 * n + i];
      give += w * g * g;
      rate += g * (x[o + i] - px[o + i]);
    }
  }
  if (give < 1e-9) return;
  const back = (SHARE * excess) / give;
  const still = Math.max(0, back - Math.max(0, rate) / give);
  for (let n = 0; n < 4; n++) {
    const o = at[n];
    const w = invM[o / 3];
    for (let i = 0; i < 3; i++) {
      const g = way[3 * n + i] * w;
      x[o + i] -= back * g;
      px[o + i] -= still * g;
    }
  }
}
