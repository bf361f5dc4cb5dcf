// loose.ts: limbs that nothing holds. A limp body comes to rest as a whole, but an arm over an edge or a leg in the air still
// has to fall: its weight may give it speed while all other motion dies down, and nobody falls asleep meanwhile.

import { S } from '../../core/settings';
import { G } from './constants';
import type { Ragdoll } from './ragdoll';

/** What the fall of loose limbs sets free in this step, J. Of a limb within another one the whole counts. */
export function looseWork(r: Ragdoll): number {
  const { x, _safe } = r;
  const { CUTS, MASS } = r.def;
  let most = 0; // kg m
  for (let c = 0; c < CUTS.length; c++) {
    const { piece } = CUTS[c];
    if (!isLoose(r, piece)) continue;
    let fall = 0;
    for (let k = 0; k < piece.length; k++) {
      const o = piece[k] * 3 + 1;
      fall += MASS[piece[k]] * (_safe[o] - x[o]);
    }
    if (fall > most) most = fall;
  }
  return most * G * S.body.gravityK * S.debug.gravity;
}

/** Whether a loose limb hangs more than `most` m lower than it did at the positions `since`. */
export function isSinking(r: Ragdoll, since: Float32Array, most: number): boolean {
  const { CUTS } = r.def;
  for (let c = 0; c < CUTS.length; c++) {
    const { piece } = CUTS[c];
    if (!isLoose(r, piece)) continue;
    for (let k = 0; k < piece.length; k++) {
      const o = piece[k] * 3 + 1;
      if (since[o] - r.x[o] > most) return true;
    }
  }
  return false;
}

function isLoose({ contact, touchP }: Ragdoll, piece: ArrayLike<number>): boolean {
  for (let k = 0; k < piece.length; k++) if (contact[piece[k]] || touchP[piece[k]]) return false;
  return true;
}
