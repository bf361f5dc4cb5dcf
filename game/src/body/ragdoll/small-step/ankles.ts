// ankles.ts: the small-step solver lets feet bend further than the default one: about 20 degrees up and 45 down.

import type { Ragdoll } from '../ragdoll';

/** Gives a body the ankles of the small-step solver, or its definition's back. */
export function ankleRange(r: Ragdoll, wide: boolean): void {
  const rows = r.def.ANKLE_V2;
  if (!rows || r._ank2 === wide) return;
  r._ank2 = wide;
  const { C_A, C_B, C_MIN, C_MAX, REST } = r.def;
  for (const [c, low, high] of rows) {
    const a = 3 * C_A[c];
    const b = 3 * C_B[c];
    const rest = Math.hypot(REST[a] - REST[b], REST[a + 1] - REST[b + 1], REST[a + 2] - REST[b + 2]);
    r.cMin[c] = wide ? rest * low : C_MIN[c];
    r.cMax[c] = wide ? rest * high : C_MAX[c];
  }
}
