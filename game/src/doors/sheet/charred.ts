// charred.ts: holes that were burnt into a panel. Fire eats on evenly: they have no corners, whatever cells they took.

import { BURNT } from './melted';
import type { Sheet } from './sheet';

const SOFT = 4; // px to each side over which the mask goes from wood to hole
const WEIGHTS = Array.from(
  { length: 2 * SOFT + 1 },
  (_, k) => (SOFT + 1 - Math.abs(k - SOFT)) / (SOFT + 1) ** 2,
);

let across = new Float32Array(0); // the mask, soft along its rows

/** Writes how solid the mask is around all cells that fire took. */
export function roundBurns(S: Sheet, burnt: Uint8Array, solid: Uint8Array): void {
  const { pix, alive, TW, TH } = S;
  const [x0, y0, x1, y1] = pixelsAround(S, burnt);
  if (across.length < pix.length) across = new Float32Array(pix.length);
  const low = Math.max(0, y0 - SOFT);
  const high = Math.min(TH - 1, y1 + SOFT);
  for (let y = low; y <= high; y++) {
    for (let x = x0; x <= x1; x++) {
      let sum = 0;
      for (let k = -SOFT; k <= SOFT; k++) {
        const at = Math.min(TW - 1, Math.max(0, x + k));
        if (alive[pix[y * TW + at]]) sum += WEIGHTS[k + SOFT];
      }
      across[y * TW + x] = sum;
    }
  }
  for (let y = y0; y <= y1; y++) {
    for (let x = x0; x <= x1; x++) {
      let sum = 0;
      for (let k = -SOFT; k <= SOFT; k++) {
        sum += WEIGHTS[k + SOFT] * across[Math.min(TH - 1, Math.max(0, y + k)) * TW + x];
      }
      solid[y * TW + x] = Math.round(255 * sum);
    }
  }
}

/** Left, lowest, right, highest. */
function pixelsAround({ nu, nv, TW, TH }: Sheet, burnt: Uint8Array): [number, number, number, number] {
  let [i0, j0, i1, j1] = [nu, nv, -1, -1];
  for (let c = 0; c < burnt.length; c++) {
    if (burnt[c] !== BURNT) continue;
    const i = c % nu;
    const j = (c - i) / nu;
    i0 = Math.min(i0, i);
    i1 = Math.max(i1, i);
    j0 = Math.min(j0, j);
    j1 = Math.max(j1, j);
  }
  const [px, py] = [TW / nu, TH / nv];
  return [
    Math.max(0, (i0 - 1) * px),
    Math.max(0, (j0 - 1) * py),
    Math.min(TW - 1, (i1 + 2) * px - 1),
    Math.min(TH - 1, (j1 + 2) * py - 1),
  ];
}
